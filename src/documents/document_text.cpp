#include "documents/document_text.h"

#include "documents/confined_text.h"
#include "documents/document_files.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"

#include <QBuffer>
#include <QPdfDocument>

static QString ReadPdfText(const QString& fileName, const QString& password)
{
    QBuffer bytes;
    bytes.setData(ReadDocumentBytes(fileName, password));
    bytes.open(QIODevice::ReadOnly);
    QPdfDocument pdf;
    pdf.load(&bytes);
    if (pdf.status() != QPdfDocument::Status::Ready)
        throw NqException(DocumentDamagedText(fileName));
    QStringList pages;
    for (int page = 0; page < pdf.pageCount(); ++page)
        pages += pdf.getAllText(page).text().remove(u'\r');
    return pages.join(u'\n');
}

QString ReadDocumentText(const QString& fileName, const QString& password)
{
    const TDocumentKind kind = GetDocumentKind(fileName);
    if (kind == TDocumentKind::Pdf)
        return ReadPdfText(fileName, password);
    if (kind != TDocumentKind::Html && kind != TDocumentKind::Text)
        return {};
    const TConfinedText text(fileName, QFileInfo(ToDiskPath(fileName)).path(), password);
    return text.toPlainText().remove(QChar::ObjectReplacementCharacter);
}
