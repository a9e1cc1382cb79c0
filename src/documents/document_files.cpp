/*
 * Tells from a name what kind of document it is, reads documents into memory and words the
 * messages about them. GetDocumentPassword supplies what ReadDocumentBytes needs for deciphering;
 * an empty password makes it return the bytes as stored. WithUtf8Escapes prepares the addresses in
 * links for QUrl, which takes escapes as UTF-8.
 */
#include "documents/document_files.h"

#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/file_types.h"
#include "foundation/files/paths.h"
#include "foundation/system/crypt.h"
#include "foundation/system/errors.h"
#include "foundation/text/encodings.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "foundation/text/urls.h"

#include <QRegularExpression>
#include <QUrl>

QString GetDocumentPassword(const TArvConfig& config)
{
    // What decides is whether the key exists, not what it holds. Only without it does the password
    // of the tables serve for the documents too.
    return config.ReadEncryptedString(config.KeyExists(keys::DocumentPassword) ? keys::DocumentPassword
                                                                               : keys::AdsTablePassword);
}

QByteArray ReadDocumentBytes(const QString& fileName, const QString& password)
{
    TSourceFile file(fileName);
    // The blocks are joined first, because DecryptWithPassword gets the file as a whole.
    QByteArray stored;
    for (QByteArray block; file.ReadBlock(block);)
        stored += block;
    if (password.isEmpty())
        return stored;
    // Whenever deciphering yields nothing, the caller is told that the file is damaged, whatever
    // the reason was.
    if (std::optional<QByteArray> plain = DecryptWithPassword(stored, password))
        return *plain;
    throw NqException(DocumentDamagedText(fileName));
}

TDocumentKind GetDocumentKind(const QString& fileName)
{
    if (IsHttpUrl(fileName) || !CanShowDocumentEmbedded(fileName))
        return TDocumentKind::Other;
    const QString extension = WideUpperCase(ExtractExtNoDot(fileName));
    if (extension == "PDF")
        return TDocumentKind::Pdf;
    if (extension == "TXT")
        return TDocumentKind::Text;
    // Whatever else CanShowDocumentEmbedded lets through counts as a picture, so a new kind that
    // it accepts needs a case of its own above.
    return extension.startsWith("HTM") ? TDocumentKind::Html : TDocumentKind::Picture;
}

bool DocumentFileExists(const QString& fileName) { return IsHttpUrl(fileName) || SafeFileExists(fileName); }

QString WithUtf8Escapes(const QString& address)
{
    // Takes whole runs of escapes from %80 up, since the bytes of a UTF-8 letter are valid only
    // together: %C3%B6 stays as it is. Escapes of ASCII such as %20 don't match.
    static const QRegularExpression letters("(?:%[89a-f][0-9a-f])+",
                                            QRegularExpression::CaseInsensitiveOption);
    QString result = address;
    // Matches are counted in address, while result gets longer. In "a%F6b%E4" the first match
    // grows from 3 to 6 characters, so the second, at 5, is replaced at 5 + 3 = 8.
    qsizetype growth = 0;
    for (const QRegularExpressionMatch& match : letters.globalMatch(address)) {
        const QByteArray bytes = QByteArray::fromPercentEncoding(match.captured().toLatin1());
        if (bytes.isValidUtf8())
            continue;
        const QByteArray escaped = QUrl::toPercentEncoding(Cp1252ToWide(bytes));
        result.replace(match.capturedStart() + growth, match.capturedLength(), QString::fromLatin1(escaped));
        growth += escaped.size() - match.capturedLength();
    }
    return result;
}

QString DocumentNotFoundText(const QString& fileName)
{
    return WideFormat(TranslateText("!!Datei: %s wurde nicht gefunden"), {fileName});
}

QString DocumentDamagedText(const QString& fileName)
{
    return WideFormat(TranslateText("!!Die Datei %s ist beschädigt"), {fileName});
}

QString DocumentProtectedText(const QString& fileName)
{
    return WideFormat(TranslateText("!!Datei %s ist mit einem Passwort geschützt"), {fileName});
}

QString DocumentForBrowserText(const QString& fileName)
{
    return WideFormat(TranslateText("!!Nur ein Browser kann die Datei %s zeigen"), {fileName});
}

QString DocumentTooLargeText(const QString& fileName)
{
    return WideFormat(TranslateText("!!Die Datei %s ist zu groß, um sie hier zu zeigen"), {fileName});
}
