/*
 * Turns a document into plain text in a way that depends on the kind of its file. PDF and plain
 * text start from the bytes that ReadDocumentBytes gives for the password, while HTML goes through
 * the shared TBrowserPages. The PDF and HTML readers throw an NqException rather than give part of
 * a text.
 */
#include "documents/document_text.h"

#include "documents/browser_pages.h"
#include "documents/document_files.h"
#include "documents/document_folder.h"
#include "foundation/system/errors.h"
#include "foundation/text/encodings.h"
#include "imaging/pdf_document.h"

#include <QStringDecoder>

namespace {

QString ReadPdfText(const QString& fileName, const QString& password)
{
    TPdfDocument pdf;
    pdf.OpenBytes(ReadDocumentBytes(fileName, password));
    // Asked ahead of the pages, so that a locked PDF is reported as protected and not as damaged.
    if (pdf.NeedsPassword())
        throw NqException(DocumentProtectedText(fileName));
    QStringList pages;
    for (int page = 0; page < pdf.PageSizes().size(); ++page) {
        const std::optional<QString> text = pdf.TextOf(page);
        if (!text)
            break;
        pages += QString(*text).remove(u'\r');
    }
    // A PDF that didn't open may have no page sizes, and 0 < 0 would not tell; hence IsOpen is
    // asked too.
    if (!pdf.IsOpen() || pages.size() < pdf.PageSizes().size())
        throw NqException(DocumentDamagedText(fileName));
    return pages.join(u'\n');
}

QString ReadHtmlText(const QString& fileName, const QString& password, const QString& language)
{
    const TDocumentFolder document(fileName, {}, password, language);
    const std::optional<QString> text = TBrowserPages::Instance().ReadText(document);
    if (!text)
        throw NqException(DocumentForBrowserText(fileName));
    return *text;
}

QString ReadPlainText(const QString& fileName, const QString& password, const QString& language)
{
    const QByteArray bytes = ReadDocumentBytes(fileName, password);
    // A byte order mark outranks the language: bytes that begin with EF BB BF are read as UTF-8.
    if (const std::optional<QStringConverter::Encoding> marked = QStringConverter::encodingForData(bytes))
        return QStringDecoder(*marked).decode(bytes);
    return UnmarkedTextToWide(bytes, language);
}

}  // namespace

QString ReadDocumentText(const QString& fileName, const QString& password, const QString& language)
{
    switch (GetDocumentKind(fileName)) {
    case TDocumentKind::Pdf:
        return ReadPdfText(fileName, password);
    case TDocumentKind::Html:
        return ReadHtmlText(fileName, password, language);
    case TDocumentKind::Text:
        return ReadPlainText(fileName, password, language);
    default:
        return {};
    }
}
