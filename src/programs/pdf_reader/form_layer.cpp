/*
 * Paints the filled-in form fields of a PDF document over a picture of its page. The first Paint
 * has Read reduce the document to its fields in memory: their appearances are completed, the other
 * contents dropped and the fields flattened into the pages. QPdfDocument then renders the result,
 * whose pages keep their numbers, boxes and rotation.
 */
#include "programs/pdf_reader/form_layer.h"

#include "programs/pdf_reader/field_appearance.h"

#include <QFile>
#include <QPainter>
#include <qpdf/QPDFPageDocumentHelper.hh>
#include <qpdf/QPDFWriter.hh>

namespace {

void KeepKeys(QPDFObjectHandle dictionary, const std::set<std::string>& kept)
{
    for (const std::string& key : dictionary.getKeys())
        if (kept.count(key) == 0)
            dictionary.removeKey(key);
}

// Makes the fields the only contents of the pages. False when there are none.
bool KeepFields(QPDF& pdf)
{
    CompleteAppearances(pdf);
    QPDFPageDocumentHelper document(pdf);
    document.pushInheritedAttributesToPage();
    bool hasFields = false;
    for (QPDFPageObjectHelper& page : document.getAllPages()) {
        // Collected before KeepKeys, which removes the "/Annots" they are found in.
        QPDFObjectHandle widgets = QPDFObjectHandle::newArray();
        for (QPDFAnnotationObjectHelper& widget : page.getAnnotations("/Widget")) {
            widgets.appendItem(widget.getObjectHandle());
            hasFields = true;
        }
        QPDFObjectHandle contents = page.getObjectHandle();
        KeepKeys(contents, {"/Type", "/Parent", "/MediaBox", "/CropBox", "/Rotate"});
        contents.replaceKey("/Resources", QPDFObjectHandle::newDictionary());
        contents.replaceKey("/Annots", widgets);
    }
    // Draws the appearances into the pages, so they must be complete by now. Hidden fields are
    // left out.
    document.flattenAnnotations(0, an_invisible | an_hidden | an_no_view);
    // Comes last, because flattening still looks at the form in the root. What can't be reached
    // from the root any more isn't written.
    KeepKeys(pdf.getRoot(), {"/Type", "/Pages"});
    return hasFields;
}

// Empty when there are no fields, and when the document is damaged or locked.
QByteArray ExtractFields(const char* document, qint64 size)
try {
    QPDF pdf;
    pdf.setSuppressWarnings(true);
    // A damaged document then throws instead of being rebuilt, and ends as one without fields.
    pdf.setAttemptRecovery(false);
    // The bytes aren't copied, so they must stay in place until the writer is done.
    pdf.processMemoryFile("", document, size_t(size));
    if (!pdf.getRoot().getKey("/AcroForm").isDictionary() || !KeepFields(pdf))
        return {};
    QPDFWriter writer(pdf);
    writer.setOutputMemory();
    writer.write();
    const std::shared_ptr<Buffer> fields = writer.getBufferSharedPointer();
    return {reinterpret_cast<const char*>(fields->getBuffer()), qsizetype(fields->getSize())};
} catch (const std::exception&) {
    return {};
}

}  // namespace

void TFormLayer::Read()
{
    m_isRead = true;
    if (m_fileName.isEmpty()) {
        m_fieldBytes.setData(ExtractFields(m_bytes.constData(), m_bytes.size()));
    } else {
        QFile file(m_fileName);
        file.open(QIODevice::ReadOnly);
        // A file that can't be opened or mapped gives a null pointer, and the layer stays empty.
        if (const uchar* start = file.map(0, file.size()))  // no more is read than is needed
            m_fieldBytes.setData(ExtractFields(reinterpret_cast<const char*>(start), file.size()));
    }
    if (m_fieldBytes.size() > 0 && m_fieldBytes.open(QIODevice::ReadOnly))
        m_fields.load(&m_fieldBytes);
}

void TFormLayer::Paint(int page, QImage& picture)
{
    if (!m_isRead)
        Read();
    // Without fields nothing was loaded, and the picture stays unchanged.
    if (m_fields.status() == QPdfDocument::Status::Ready)
        QPainter(&picture).drawImage(0, 0, m_fields.render(page, picture.size()));
}
