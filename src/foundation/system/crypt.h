// Enciphering: TCrypt (Blowfish), documents under a password, the older cipher of settings, Base64.
#pragma once

#include "foundation/system/built_in_keys.h"

#include <QByteArray>
#include <QString>
#include <optional>

class QIODevice;

void StartCipherLibrary();  // for those who call libgcrypt themselves

enum class TCipherMode
{
    ElectronicCodebook,
    CipherBlockChaining,
    CipherFeedback,
    OutputFeedback
};

// TCrypt: begins with the built-in document key, chained blocks and padding. Every operation starts anew from
// the key and its vector.
class TCrypt
{
public:
    void SetKey(const TCipherKey& key) { m_key = key; }
    void SetCipherMode(TCipherMode mode) { m_mode = mode; }
    // No padding at all: the result is as long as the data.
    void SetZeroPadding(bool on) { m_keepsLength = on; }
    // Data that fill their last block get no padding, and what is deciphered keeps the padding it has.
    void SetNoExtraPadBlock(bool on) { m_noExtraPadBlock = on; }

    // Streams that fail are an NqException.
    void EncryptStream(QIODevice& source, QIODevice& target) const;
    bool DecryptStream(QIODevice& source, QIODevice& target) const;  // false: the data are damaged
    QByteArray Encrypt(const QByteArray& data) const;

    // The UTF-16 of a text, enciphered, as hexadecimal digits.
    QString EncryptWideToHex(const QString& text) const;
    QString DecryptHexToWide(const QString& hex) const;

private:
    TCipherKey m_key = GetBuiltInKeys().document;
    TCipherMode m_mode = TCipherMode::CipherBlockChaining;
    bool m_keepsLength = false;
    bool m_noExtraPadBlock = false;
};

// Documents. Only the first eight characters of the password count, and a wrong one spoils no more than the
// first eight bytes: whoever knows how the document must begin has to look. Damaged documents give false or
// nothing.
void EncryptStreamWithPassword(QIODevice& source, QIODevice& target, const QString& password);
bool DecryptStreamWithPassword(QIODevice& source, QIODevice& target, const QString& password);
QByteArray EncryptWithPassword(const QByteArray& data, const QString& password);
std::optional<QByteArray> DecryptWithPassword(const QByteArray& data, const QString& password);
void EncryptFileInPlace(const QString& path, const QString& password);  // a missing file is left alone
// False, and no target, when the source is missing or damaged or the target exists already.
bool EncryptFileToFile(const QString& source, const QString& target, const QString& password);
bool DecryptFileToFile(const QString& source, const QString& target, const QString& password);

// IDEA under a pass phrase: older enciphered settings, and the checksums of their sections.
QByteArray EncryptWithPassPhrase(const QByteArray& data, const QString& passPhrase);
QByteArray DecryptWithPassPhrase(const QByteArray& data, const QString& passPhrase);

QString EncodeBase64(const QByteArray& bytes);
QByteArray DecodeBase64(const QString& text);  // NqException when it is none
