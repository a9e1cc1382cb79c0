/*
 * Keeps each registry root in a text file of its own under the user's configuration folder.
 * Readers get a shared, unchanging snapshot of the parsed keys, cached by the file's time of
 * change. Writers take a file lock, read the file afresh, change the keys and write the whole file
 * back. Paths are cleaned before each lookup, and names are compared without regard to case.
 */
#include "foundation/system/registry_store.h"

#include "foundation/files/checked_files.h"
#include "foundation/files/file_lock.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/encodings.h"
#include "foundation/text/text.h"

#include <QDateTime>
#include <QFileInfo>
#include <QMutex>
#include <QStandardPaths>
#include <array>
#include <functional>
#include <map>
#include <memory>

namespace {

// Orders both maps, so "Name" and "NAME" are one entry; the spelling that came first stays when
// the value is overwritten.
struct TIgnoringCase
{
    bool operator()(const QString& a, const QString& b) const { return WideCompareText(a, b) < 0; }
};

using TValues = std::map<QString, TRegistryValue, TIgnoringCase>;
using TKeys = std::map<QString, TValues, TIgnoringCase>;

QString FileName(TRegistryRoot root)
{
    // The number of the root is the index here, so the order must match that of TRegistryRoot.
    static const std::array names = {"classes_root", "current_config", "current_user",
                                     "dyn_data",     "local_machine",  "users"};
    return QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + "/orvane/registry/" +
           QString::fromLatin1(names.at(size_t(root))) + ".ini";
}

// Drops leading, trailing and doubled backslashes: "\A\\B\" becomes "A\B". The root itself becomes
// the empty string.
QString CleanPath(const QString& path) { return path.split(u'\\', Qt::SkipEmptyParts).join(u'\\'); }

// The file holds lines of [path], name="text" and name=number. What would end a line or a name is escaped.
QByteArray Escape(const QString& text)
{
    // The percent sign must go first, or the ones that the other replacements insert would be
    // escaped again. "a=b%" becomes "a%3Db%25".
    return WideToUtf8(text).replace("%", "%25").replace("\n", "%0A").replace("=", "%3D");
}

QString Unescape(const QByteArray& bytes) { return Utf8ToWide(QByteArray::fromPercentEncoding(bytes)); }

QByteArray ToBytes(const TKeys& keys)
{
    QByteArray content;
    for (const auto& [path, values] : keys) {
        content += '[' + Escape(path) + "]\n";
        for (const auto& [name, value] : values) {
            const auto* text = std::get_if<QString>(&value);
            content += Escape(name) + '=';
            content += text ? '"' + Escape(*text) + '"' : QByteArray::number(std::get<quint32>(value));
            content += '\n';
        }
    }
    return content;
}

TKeys FromBytes(const QByteArray& content)
{
    TKeys keys;
    // Points into the map, whose entries do not move when others are added. Until the first [path]
    // line it is null, and value lines are skipped.
    TValues* values = nullptr;
    for (const QByteArray& line : content.split('\n')) {
        const qsizetype equals = line.indexOf('=');
        // Equals signs inside names and paths are escaped, so a line with a bare one is a value,
        // even if its name begins with a bracket.
        if (equals < 0 && line.startsWith('[')) {
            values = &keys[Unescape(line.mid(1, line.size() - 2))];
        } else if (equals >= 0 && values) {
            const QByteArray value = line.mid(equals + 1);
            TRegistryValue& target = (*values)[Unescape(line.left(equals))];
            // The opening quote tells a text from a number. Only the outer pair is cut off, so
            // quotes within the text need no escaping.
            if (value.startsWith('"'))
                target = Unescape(value.mid(1, value.size() - 2));
            else
                target = value.toUInt();
        }
    }
    return keys;
}

// Nothing when the file is there and cannot be read: then nobody may write over it.
std::optional<TKeys> ReadFile(const QString& fileName)
{
    if (!QFileInfo::exists(fileName))
        return TKeys();
    try {
        return FromBytes(TSourceFile(fileName).readAll());
    } catch (const NqException&) {
        return std::nullopt;
    }
}

// The keys of the root, read again only when the file has changed.
std::shared_ptr<const TKeys> KeysOf(TRegistryRoot root)
{
    struct TCache
    {
        QDateTime changed;
        std::shared_ptr<const TKeys> keys = std::make_shared<const TKeys>();
    };
    static std::map<QString, TCache> caches;
    static QMutex mutex;

    // Guards the map and its entries, also while the file is being read.
    const QMutexLocker guard(&mutex);
    const QString fileName = FileName(root);
    TCache& cache = caches[fileName];
    // Taken before the file is read: if it changes during the reading, the next call sees a newer
    // time and reads again.
    const QDateTime changed = QFileInfo(fileName).lastModified();
    if (changed.isValid() && changed == cache.changed)
        return cache.keys;
    // A file that cannot be read leaves the keys as they were, and the next call tries again.
    if (std::optional<TKeys> keys = ReadFile(fileName)) {
        // Some file systems count in steps of two seconds: a file that has just changed may change again
        // without a new time.
        const bool isSettled = changed.msecsTo(QDateTime::currentDateTime()) > 3000;
        // A new object replaces the old one, so callers that still hold the earlier keys are not
        // disturbed. If the file changed 2 s ago, no time is stored and the next call reads it
        // again; after 5 s the time is kept.
        cache.keys = std::make_shared<const TKeys>(std::move(*keys));
        cache.changed = isSettled ? changed : QDateTime();
    }
    return cache.keys;
}

bool ChangeKeys(TRegistryRoot root, const std::function<void(TKeys&)>& change)
{
    const QString fileName = FileName(root);
    // Held from the reading to the end of the writing, so that two programs cannot overwrite each
    // other's changes. For the same reason the keys come from the file and not from the cache.
    const TFileLock lock(fileName, std::chrono::seconds(10));
    if (!lock.IsLocked())
        return false;
    std::optional<TKeys> keys = ReadFile(fileName);
    if (!keys)
        return false;
    change(*keys);
    try {
        WriteTextToFile(fileName, ToBytes(*keys));
        return true;
    } catch (const NqException& error) {
        LogFailure(error);
        return false;
    }
}

}  // namespace

bool RegistryKeyExistsWide(TRegistryRoot root, const QString& path)
{
    const QString key = CleanPath(path);
    // A key also exists when only something below it is stored. With just "A\B\C" in the file,
    // "A\B" is found by its first successor; the trailing backslash keeps "A\BC" from counting as
    // a child of "A\B".
    const QString start = key + u'\\';
    const auto keys = KeysOf(root);
    const auto below = keys->lower_bound(start);
    return key.isEmpty() || keys->contains(key) ||
           (below != keys->end() && WideCompareText(below->first.left(start.size()), start) == 0);
}

QStringList ListRegistryKeys(TRegistryRoot root, const QString& path)
{
    const QString parent = CleanPath(path);
    const QString start = parent.isEmpty() ? QString() : parent + u'\\';
    QStringList names;
    for (const auto& [key, values] : *KeysOf(root)) {
        // Takes the one part after the parent: under "A", the key "A\B\C" gives "B". Several keys
        // below "B" would repeat it, hence the test for duplicates.
        const QString name = key.mid(start.size()).section(u'\\', 0, 0);
        if (WideCompareText(key.left(start.size()), start) == 0 && !name.isEmpty() &&
            !names.contains(name, Qt::CaseInsensitive))
            names += name;
    }
    return names;
}

QStringList ListRegistryValues(TRegistryRoot root, const QString& path)
{
    const auto keys = KeysOf(root);
    QStringList names;
    if (const auto key = keys->find(CleanPath(path)); key != keys->end())
        for (const auto& [name, value] : key->second)
            names += name;
    return names;
}

std::optional<TRegistryValue> ReadRegistryValue(TRegistryRoot root, const QString& path, const QString& name)
{
    // Holding the snapshot keeps the iterators valid, even if another thread renews the cache
    // meanwhile.
    const auto keys = KeysOf(root);
    const auto key = keys->find(CleanPath(path));
    if (key == keys->end())
        return std::nullopt;
    const auto value = key->second.find(name);
    return value == key->second.end() ? std::nullopt : std::optional(value->second);
}

bool CreateRegistryKey(TRegistryRoot root, const QString& path)
{
    return RegistryKeyExistsWide(root, path) ||
           ChangeKeys(root, [&](TKeys& keys) { keys.try_emplace(CleanPath(path)); });
}

bool WriteRegistryValue(TRegistryRoot root, const QString& path, const QString& name,
                        const TRegistryValue& value)
{
    // An equal value needs neither lock nor writing. A missing one, or one of the other type, is
    // never equal; the change then makes the key too if necessary.
    return ReadRegistryValue(root, path, name) == value ||
           ChangeKeys(root, [&](TKeys& keys) { keys[CleanPath(path)][name] = value; });
}

bool RemoveRegistryValue(TRegistryRoot root, const QString& path, const QString& name)
{
    // A value that is not there counts as removed. Its key stays, even without any values left.
    return !ReadRegistryValue(root, path, name) ||
           ChangeKeys(root, [&](TKeys& keys) { keys[CleanPath(path)].erase(name); });
}
