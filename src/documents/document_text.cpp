#include "documents/document_text.h"

#include "documents/confined_text.h"
#include "documents/document_files.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "imaging/pdf_document.h"

#include <QFileInfo>

static QString ReadPdfText(const QString& fileName, const QString& password)
{
    TPdfDocument pdf;
    pdf.OpenBytes(ReadDocumentBytes(fileName, password));
    QStringList pages;
    for (int page = 0; page < pdf.PageSizes().size(); ++page) {
        const std::optional<QString> text = pdf.TextOf(page);
        if (!text)
            break;
        pages += QString(*text).remove(u'\r');
    }
    if (!pdf.IsOpen() || pages.size() < pdf.PageSizes().size())
        throw NqException(DocumentDamagedText(fileName));
    return pages.join(u'\n');
}

QString ReadDocumentText(const QString& fileName, const QString& password)
{
    const TDocumentKind kind = GetDocumentKind(fileName);
    if (kind == TDocumentKind::Pdf)
        return ReadPdfText(fileName, password);
    if (kind != TDocumentKind::Html && kind != TDocumentKind::Text)
        return {};
    const TConfinedText text(TDocumentFolder(fileName, QFileInfo(ToDiskPath(fileName)).path(), password));
    return text.toPlainText().remove(QChar::ObjectReplacementCharacter);
}
