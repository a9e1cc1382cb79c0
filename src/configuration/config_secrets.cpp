/*
 * Stores single values enciphered and reads them back. The attribute "Version" beside a value
 * names its scheme, and reading picks the method by it. Both schemes take their keys from
 * GetBuiltInKeys.
 */
#include "configuration/config.h"

#include "foundation/system/crypt.h"
#include "foundation/system/errors.h"
#include "foundation/text/encodings.h"

namespace {

// The schemes of the attribute "Version" beside an enciphered value.
enum TScheme
{
    PassPhraseAndSalt = 0,
    KeyOfItsOwn = 1
};

// Encipher and Decipher treat whatever isn't KeyOfItsOwn as the pass phrase scheme. Without this
// check a 7 would be handled like a 0.
void CheckScheme(int scheme)
{
    if (scheme != PassPhraseAndSalt && scheme != KeyOfItsOwn)
        throw NqException("Unknown Version-ID for Encryption");
}

// Shared by both directions, so that key, mode and padding agree. Changing one of them makes
// stored values of this scheme unreadable.
TCrypt ValueCrypt()
{
    TCrypt crypt;
    crypt.SetKey(GetBuiltInKeys().value);
    crypt.SetCipherMode(TCipherMode::CipherFeedback);
    crypt.SetZeroPadding(true);
    return crypt;
}

QString Encipher(const QString& value, int scheme)
{
    if (scheme == KeyOfItsOwn)
        return ValueCrypt().EncryptWideToHex(value);
    const TBuiltInKeys builtIn = GetBuiltInKeys();
    return EncodeBase64(
        EncryptWithPassPhrase(WideToCp1252(builtIn.valueSalt + value), builtIn.valuePassPhrase));
}

QString Decipher(const QString& stored, int scheme)
{
    if (scheme == KeyOfItsOwn)
        return ValueCrypt().DecryptHexToWide(stored);
    const TBuiltInKeys builtIn = GetBuiltInKeys();
    const QByteArray salted = DecryptWithPassPhrase(DecodeBase64(stored), builtIn.valuePassPhrase);
    // Cuts off the salt that Encipher put in front.
    return Cp1252ToWide(salted).mid(builtIn.valueSalt.size());
}

}  // namespace

QString TArvConfig::ReadEncryptedString(const QString& key, const QString& defaultValue) const
{
    const int scheme = ReadAttributeInt(key, "Version");
    CheckScheme(scheme);
    const QString stored = ReadString(key, defaultValue);
    // The default is plain text and must not be deciphered.
    return stored == defaultValue ? defaultValue : Decipher(stored, scheme);
}

void TArvConfig::WriteEncryptedString(const QString& key, const QString& value, int scheme)
{
    // Checked first, so an unknown scheme throws before anything is written.
    CheckScheme(scheme);
    TUpdateGuard update(*this);  // the value never stands beside the scheme of another
    WriteString(key, Encipher(value, scheme));
    WriteAttributeInt(key, "Version", scheme);
    update.Commit();
}
