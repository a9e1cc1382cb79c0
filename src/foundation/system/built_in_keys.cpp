#include "foundation/system/built_in_keys.h"

#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QFile>
#include <QJsonDocument>
#include <QJsonObject>
#include <mutex>
#include <optional>

namespace {

// The local document server deciphers in a thread of its own.
std::mutex lock;
QString chosenFile;
std::optional<TBuiltInKeys> loadedKeys;

TBuiltInKeys ReadKeys(const QString& path)
{
    QFile file(path);
    const QByteArray content = file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    const QJsonObject texts = QJsonDocument::fromJson(content).object();

    const auto check = [&](bool isSound) {
        if (!isSound)
            throw NqException(
                WideFormat(TranslateText("!!Die Schlüsseldatei %s fehlt oder ist beschädigt."), {path}));
    };
    const auto text = [&](const QString& name) {
        const QString value = texts[name].toString();
        check(!value.isEmpty());
        return value;
    };
    const auto bytes = [&](const QString& name, qsizetype size) {
        const QByteArray digits = text(name).toLatin1();
        const QByteArray value = QByteArray::fromHex(digits);  // overlooks what is no digit
        check(value.size() == size && value.toHex() == digits.toLower());
        return value;
    };
    const auto key = [&](const QString& name) {
        return TCipherKey{bytes(name + "Key", 16), bytes(name + "Vector", 8)};
    };
    return {
        .document = key("document"),
        .valueSalt = text("valueSalt"),
        .valuePassPhrase = text("valuePassPhrase"),
        .value = key("value"),
        .checksumText = text("checksumText"),
        .checksumPassPhrase = text("checksumPassPhrase"),
        .checksum = key("checksum"),
    };
}

}  // namespace

bool IsKeysFileWhole(const QString& path)
{
    try {
        ReadKeys(path);
        return true;
    } catch (const NqException&) {
        return false;
    }
}

TBuiltInKeys GetBuiltInKeys()
{
    const std::lock_guard guard(lock);
    if (!loadedKeys)
        loadedKeys =
            ReadKeys(chosenFile.isEmpty() ? GetProgramDir() + "/keys.json" : ToNativePath(chosenFile));
    return *loadedKeys;
}

void SetBuiltInKeysFile(const QString& path)
{
    const std::lock_guard guard(lock);
    chosenFile = path;
    loadedKeys.reset();
}
