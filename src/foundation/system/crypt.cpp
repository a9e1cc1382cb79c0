#include "foundation/system/crypt.h"

#include "foundation/files/checked_files.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/encodings.h"
#include "foundation/text/hex_text.h"

#include <QBuffer>
#include <QCryptographicHash>
#include <array>
#include <functional>
#include <gcrypt.h>
#include <memory>

namespace {

constexpr qsizetype blockSize = 8;
constexpr qsizetype portionSize = 64 * 1024;

void Check(gcry_error_t error)
{
    if (error != 0)
        throw NqException(QString::fromLocal8Bit(gcry_strerror(error)));
}

bool StartLibrary()
{
    if (!gcry_control(GCRYCTL_INITIALIZATION_FINISHED_P)) {
        gcry_check_version(nullptr);
        gcry_control(GCRYCTL_DISABLE_SECMEM, 0);
        gcry_control(GCRYCTL_INITIALIZATION_FINISHED, 0);
    }
    return true;
}

// TCipher: enciphers or deciphers data portion by portion. Its end wipes the key from the memory.
class TCipher
{
public:
    TCipher(gcry_cipher_algos algorithm, gcry_cipher_modes mode, const TCipherKey& key)
        : m_takesWholeBlocks(mode == GCRY_CIPHER_MODE_ECB || mode == GCRY_CIPHER_MODE_CBC)
    {
        StartCipherLibrary();
        gcry_cipher_hd_t handle = nullptr;
        Check(gcry_cipher_open(&handle, algorithm, mode, 0));
        m_handle.reset(handle);
        Check(gcry_cipher_setkey(handle, key.key.constData(), size_t(key.key.size())));
        Check(gcry_cipher_setiv(handle, key.vector.constData(), size_t(key.vector.size())));
    }

    QByteArray Encrypt(QByteArray data) { return Run(gcry_cipher_encrypt, std::move(data)); }
    QByteArray Decrypt(QByteArray data) { return Run(gcry_cipher_decrypt, std::move(data)); }

private:
    QByteArray Run(decltype(gcry_cipher_encrypt)& operation, QByteArray data)
    {
        const qsizetype rest = m_takesWholeBlocks ? data.size() % blockSize : 0;
        const qsizetype whole = data.size() - rest;
        Check(operation(m_handle.get(), data.data(), size_t(whole), nullptr, 0));
        if (rest > 0) {
            // Zeros, chained to the last cipher block, give what cipher feedback would add to the rest.
            std::array<char, blockSize> feedback = {};
            Check(gcry_cipher_encrypt(m_handle.get(), feedback.data(), blockSize, nullptr, 0));
            for (qsizetype i = 0; i < rest; ++i)
                data[whole + i] = char(data[whole + i] ^ feedback[size_t(i)]);
        }
        return data;
    }

    std::unique_ptr<gcry_cipher_handle, decltype(&gcry_cipher_close)> m_handle{nullptr, gcry_cipher_close};
    bool m_takesWholeBlocks;
};

TCipher BlowfishCipher(TCipherMode mode, const TCipherKey& key)
{
    constexpr std::array modes = {GCRY_CIPHER_MODE_ECB, GCRY_CIPHER_MODE_CBC, GCRY_CIPHER_MODE_CFB,
                                  GCRY_CIPHER_MODE_OFB};
    return TCipher(GCRY_CIPHER_BLOWFISH, modes[size_t(mode)], key);
}

TCipher PassPhraseCipher(const QString& passPhrase)
{
    const QByteArray digest = QCryptographicHash::hash(WideToCp1252(passPhrase), QCryptographicHash::Sha1);
    const TCipherKey key{digest.left(16), QByteArray(blockSize, '\0')};
    const QByteArray vector =
        TCipher(GCRY_CIPHER_IDEA, GCRY_CIPHER_MODE_ECB, key).Encrypt(QByteArray(blockSize, '\xFF'));
    return TCipher(GCRY_CIPHER_IDEA, GCRY_CIPHER_MODE_CFB8, {key.key, vector});
}

// Zeros up to the end of the block; the last one is replaced by their number.
QByteArray PaddingFor(qsizetype size)
{
    const qsizetype count = blockSize - size % blockSize;
    return QByteArray(count - 1, '\0') + char(count);
}

bool RemovePadding(QByteArray& data)
{
    if (data.isEmpty() || data.size() % blockSize != 0)
        return false;
    const qsizetype count = uchar(data.back());
    if (count < 1 || count > blockSize || !data.endsWith(PaddingFor(blockSize - count)))
        return false;
    data.chop(count);
    return true;
}

[[noreturn]] void ThrowErrorOf(const QIODevice& device)
{
    const auto* file = qobject_cast<const QFileDevice*>(&device);
    throw NqException((file ? file->fileName() + ": " : QString()) + device.errorString());
}

QByteArray ReadPortion(QIODevice& source)  // a full one unless the source ends
{
    QByteArray portion(portionSize, Qt::Uninitialized);
    qint64 size = 0;
    qint64 count = 0;
    do {
        size += count;
        count = source.read(portion.data() + size, portionSize - size);
    } while (count > 0);
    if (count < 0)
        ThrowErrorOf(source);
    portion.truncate(size);
    return portion;
}

void WritePortion(QIODevice& target, const QByteArray& portion)
{
    if (target.write(portion) != portion.size())
        ThrowErrorOf(target);
}

TCrypt DocumentCrypt(const QString& password)
{
    TCipherKey key = GetBuiltInKeys().document;
    key.vector = WideToCp1252(password).leftJustified(blockSize, '\0', true);
    TCrypt crypt;
    crypt.SetKey(key);
    return crypt;
}

using TConversion = std::function<bool(QIODevice& source, QIODevice& target)>;  // false: damaged source

TConversion EncryptionWith(const QString& password)
{
    return [password](QIODevice& source, QIODevice& target) {
        EncryptStreamWithPassword(source, target, password);
        return true;
    };
}

TConversion DecryptionWith(const QString& password)
{
    return [password](QIODevice& source, QIODevice& target) {
        return DecryptStreamWithPassword(source, target, password);
    };
}

NqException DamagedText() { return NqException("!!Der verschlüsselte Text ist beschädigt."); }

std::optional<QByteArray> ConvertBytes(QByteArray data, const TConversion& convert)
{
    QBuffer source(&data);
    source.open(QIODevice::ReadOnly);
    QBuffer target;
    target.open(QIODevice::WriteOnly);
    return convert(source, target) ? std::optional(target.data()) : std::nullopt;
}

bool ConvertFile(const QString& sourcePath, const QString& targetPath, const TConversion& convert)
{
    TSourceFile source(sourcePath);
    TTargetFile target(targetPath);
    if (!convert(source, target))
        return false;
    target.Commit();
    return true;
}

bool ConvertToNewFile(const QString& source, const QString& target, const TConversion& convert)
{
    const QString sourcePath = FindFileIgnoringCase(source);
    if (sourcePath.isEmpty() || !FindFileIgnoringCase(target).isEmpty())
        return false;
    return ConvertFile(sourcePath, target, convert);
}

}  // namespace

void StartCipherLibrary() { [[maybe_unused]] static const bool isStarted = StartLibrary(); }

void TCrypt::EncryptStream(QIODevice& source, QIODevice& target) const
{
    TCipher cipher = BlowfishCipher(m_mode, m_key);
    bool isLast = false;
    while (!isLast) {
        QByteArray portion = ReadPortion(source);
        isLast = portion.size() < portionSize;
        const bool isFull = portion.size() % blockSize == 0;
        if (isLast && !m_keepsLength && !(m_noExtraPadBlock && isFull))
            portion += PaddingFor(portion.size());
        WritePortion(target, cipher.Encrypt(std::move(portion)));
    }
}

bool TCrypt::DecryptStream(QIODevice& source, QIODevice& target) const
{
    const bool hasPadding = !m_keepsLength && !m_noExtraPadBlock;
    TCipher cipher = BlowfishCipher(m_mode, m_key);
    QByteArray next = ReadPortion(source);
    bool isLast = false;
    while (!isLast) {
        QByteArray portion = cipher.Decrypt(std::move(next));
        next = ReadPortion(source);
        isLast = next.isEmpty();
        if (isLast && hasPadding && !RemovePadding(portion))
            return false;
        WritePortion(target, portion);
    }
    return true;
}

QByteArray TCrypt::Encrypt(const QByteArray& data) const
{
    const auto encrypt = [this](QIODevice& source, QIODevice& target) {
        EncryptStream(source, target);
        return true;
    };
    return ConvertBytes(data, encrypt).value();
}

QString TCrypt::EncryptWideToHex(const QString& text) const
{
    if (text.isEmpty())
        return {};
    return StrToHex(Encrypt(WideToUtf16(text)));
}

QString TCrypt::DecryptHexToWide(const QString& hex) const
{
    if (hex.isEmpty())
        return {};
    const QByteArray digits = hex.left(hex.size() / 2 * 2).toLatin1();
    const QByteArray data = QByteArray::fromHex(digits);  // overlooks what is no digit
    if (data.toHex() != digits.toLower())
        throw DamagedText();
    const auto codeUnits = ConvertBytes(
        data, [this](QIODevice& source, QIODevice& target) { return DecryptStream(source, target); });
    if (!codeUnits)
        throw DamagedText();
    return Utf16ToWide(*codeUnits);
}

void EncryptStreamWithPassword(QIODevice& source, QIODevice& target, const QString& password)
{
    DocumentCrypt(password).EncryptStream(source, target);
}

bool DecryptStreamWithPassword(QIODevice& source, QIODevice& target, const QString& password)
{
    return DocumentCrypt(password).DecryptStream(source, target);
}

QByteArray EncryptWithPassword(const QByteArray& data, const QString& password)
{
    return DocumentCrypt(password).Encrypt(data);
}

std::optional<QByteArray> DecryptWithPassword(const QByteArray& data, const QString& password)
{
    return ConvertBytes(data, DecryptionWith(password));
}

void EncryptFileInPlace(const QString& path, const QString& password)
{
    const QString found = FindFileIgnoringCase(path);
    if (!found.isEmpty())
        ConvertFile(found, found, EncryptionWith(password));
}

bool EncryptFileToFile(const QString& source, const QString& target, const QString& password)
{
    return ConvertToNewFile(source, target, EncryptionWith(password));
}

bool DecryptFileToFile(const QString& source, const QString& target, const QString& password)
{
    return ConvertToNewFile(source, target, DecryptionWith(password));
}

QByteArray EncryptWithPassPhrase(const QByteArray& data, const QString& passPhrase)
{
    return PassPhraseCipher(passPhrase).Encrypt(data);
}

QByteArray DecryptWithPassPhrase(const QByteArray& data, const QString& passPhrase)
{
    return PassPhraseCipher(passPhrase).Decrypt(data);
}

QString EncodeBase64(const QByteArray& bytes) { return QString::fromLatin1(bytes.toBase64()); }

QByteArray DecodeBase64(const QString& text)
{
    const auto result =
        QByteArray::fromBase64Encoding(text.toLatin1(), QByteArray::AbortOnBase64DecodingErrors);
    if (text.size() % 4 != 0 || !result)
        throw NqException("Base64: Incorrect string format");
    return *result;
}
