/*
 * Copies a document together with the files it links to, and enciphers, deciphers or keeps their
 * bytes on the way. The three copying functions differ only in the TCopyWay they fill in: each
 * asks IsThere first and leaves the work to CopyDocument. That one copies the document itself,
 * then parses the source for links and sends these through one callback. An NqException on the way
 * ends there, as a log entry and a message that names the file.
 */
#include "documents/document_copies.h"

#include "documents/document_files.h"
#include "documents/linked_files.h"
#include "foundation/files/file_search.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/file_types.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "foundation/text/urls.h"

#include <QScopeGuard>
#include <QUuid>
#include <qpdf/qpdf-c.h>

namespace {

// The two passwords are apart because reading the source and writing the copy are separate
// matters. An import reads plain files and enciphers them, so only password is set; an update is
// parsed with sourcePassword, while its bytes are copied without a cipher.
struct TCopyWay
{
    TCopyCipher cipher = TCopyCipher::None;
    QString password = {};        // of the cipher
    QString sourcePassword = {};  // with which the source is read
    bool protectsPdf = false;
    std::function<bool(const QString& link)> isKnown = {};  // whether a file may be missing
};

void CopyOne(const QString& source, const QString& target, const TCopyWay& way)
{
    // Protection comes instead of the cipher, not on top of it: the callers set protectsPdf only
    // when password is empty.
    if (way.protectsPdf && IsExtensionInList(QFileInfo(source).suffix(), {u"PDF"}))
        ProtectPdfFile(source, target);
    else
        CopyWithCipher(source, target, way.cipher, way.password);
}

bool CopyDocument(const QString& source, const QString& target, QStringList* messages, const TCopyWay& way)
{
    const QFileInfo document(ToDiskPath(source));
    const QString targetFolder = QFileInfo(ToDiskPath(target)).path();
    // The lambda moves this on from file to file, so the handler below names the linked file that
    // failed rather than the document.
    QString current = document.filePath();
    const auto copy = [&](const QString& file, const QString& place) {
        current = file;
        CopyWithCipher(file, place, way.cipher, way.password);
    };
    try {
        // A program has no links to parse, so the whole folder goes along. The files keep their
        // own names; of target, only the folder counts here.
        if (IsExecutableExtension(document.suffix())) {
            for (const QString& file : ListFiles(document.path(), "*.*"))
                copy(file, targetFolder + u'/' + QFileInfo(file).fileName());
            return false;
        }
        CopyOne(document.filePath(), ToDiskPath(target), way);
        if (IsIndexableFileExtension(document.suffix())) {
            // It is the source that is parsed, since sourcePassword fits only that; the copy may
            // have been enciphered or deciphered by now.
            TNqFileParser parser;
            parser.Parse(document.filePath(), way.sourcePassword);
            parser.CopyLinkedFiles(document.path(), targetFolder, copy);
            // A missing linked file costs a message, but the answer stays true. Without isKnown,
            // every missing file is reported.
            for (const QString& file : parser.Missing)
                if (messages && !(way.isKnown && way.isKnown(file)))
                    *messages += DocumentNotFoundText(file);
        }
        return true;
    } catch (const NqException& error) {
        LogFailure(current, error);
        if (messages)
            *messages += WideFormat(TranslateText("!!Datei %s kann nicht kopiert werden"), {current});
        return false;
    }
}

bool IsThere(const QString& source, QStringList* messages)
{
    // A web address has no file to copy. The answer is false without a message, and the && of the
    // callers stops there.
    if (IsHttpUrl(source))
        return false;
    const bool isThere = FileExistsNoWildcard(source);
    if (!isThere && messages)
        *messages += WideFormat(TranslateText("!!Kann Datei %s nicht finden"), {source});
    return isThere;
}

}  // namespace

bool CopyImportDocument(const QString& source, const QString& target, QStringList* messages,
                        const QString& password, bool isPlainCopy)
{
    return IsThere(source, messages) && CopyDocument(source, target, messages,
                                                     {.cipher = TCopyCipher::Encipher,
                                                      .password = password,
                                                      .protectsPdf = password.isEmpty() && !isPlainCopy});
}

bool CopyDocumentFiles(const QString& source, const QString& target, QStringList* messages,
                       const QString& password, bool isPlainCopy)
{
    return IsThere(source, messages) && CopyDocument(source, target, messages,
                                                     {.cipher = TCopyCipher::Decipher,
                                                      .password = password,
                                                      .sourcePassword = password,
                                                      .protectsPdf = password.isEmpty() && !isPlainCopy});
}

QStringList FindFilesInTheWay(const QString& source, const QString& target, const QString& password)
{
    QStringList found;
    if (!IsIndexableFileExtension(QFileInfo(source).suffix()))
        return found;
    TNqFileParser parser;
    parser.Parse(source, password);
    // The same walk over the links as in CopyDocument, but this callback copies nothing and only
    // looks whether the place is taken. That keeps the list in step with what a real copy would
    // write.
    parser.CopyLinkedFiles(QFileInfo(ToDiskPath(source)).path(), QFileInfo(ToDiskPath(target)).path(),
                           [&](const QString&, const QString& place) {
                               if (SafeFileExists(place) && place != ToDiskPath(target))
                                   found += place;
                           });
    return found;
}

bool CopyUpdatedDocument(const QString& source, const QString& target, QStringList* messages,
                         const QString& password, const std::function<bool(const QString& link)>& isKnown)
{
    return IsThere(source, messages) &&
           CopyDocument(source, target, messages, {.sourcePassword = password, .isKnown = isKnown});
}

void ProtectPdfFile(const QString& source, const QString& target)
{
    qpdf_data pdf = qpdf_init();
    // The buffer from qpdf_get_buffer belongs to pdf, so the cleanup has to wait until
    // WriteTextToFile is through. The guard sees to that on each way out.
    const auto end = qScopeGuard([&] { qpdf_cleanup(&pdf); });
    qpdf_set_suppress_warnings(pdf, QPDF_TRUE);
    // The code is a set of bits, 1 for warnings and 2 for errors. A PDF with mere warnings gives 1
    // & 2 = 0 and counts as done; 2 or 3 leads to the unchanged copy at the end.
    const auto isDone = [](QPDF_ERROR_CODE code) { return (code & QPDF_ERRORS) == 0; };
    if (isDone(qpdf_read(pdf, QFile::encodeName(ToDiskPath(source)).constData(), nullptr)) &&
        isDone(qpdf_init_write_memory(pdf))) {
        // Nobody needs the owner's password again.
        const QByteArray password = QUuid::createUuid().toByteArray();
        // These belong between qpdf_init_write_memory and qpdf_write. As the result goes to
        // memory, target isn't touched before the whole PDF is ready.
        qpdf_set_r6_encryption_parameters2(pdf, "", password.constData(), QPDF_TRUE, QPDF_FALSE, QPDF_FALSE,
                                           QPDF_FALSE, QPDF_FALSE, QPDF_FALSE, qpdf_r3p_full, QPDF_TRUE);
        if (isDone(qpdf_write(pdf))) {
            const auto* bytes = reinterpret_cast<const char*>(qpdf_get_buffer(pdf));
            WriteTextToFile(target, {bytes, qsizetype(qpdf_get_buffer_length(pdf))});
            return;
        }
    }
    if (const qpdf_error error = qpdf_get_error(pdf))
        LogFailure(QString::fromUtf8(qpdf_get_error_full_text(pdf, error)));
    CopyFileIfChanged(source, target);
}

bool IsHtmlOrXmlExtension(const QString& extension)
{
    return IsExtensionInList(extension, {u"HTM", u"HTML", u"XML"});
}
