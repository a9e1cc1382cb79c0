/*
 * Works out where a point of a page is painted. ShownPartOf finds the visible box, and
 * FromSheetToShown moves that box to the origin and turns it. TPageGeometries first flips the
 * coordinates of Qt's findings, then applies the same mapping.
 */
#include "programs/pdf_reader/page_geometry.h"

#include <QFile>
#include <QRectF>
#include <qpdf/QPDFPageObjectHelper.hh>

QRectF ShownPartOf(const QPDFObjectHandle& page)
{
    QPDFPageObjectHelper attributes(page);
    const auto boxOf = [&](const char* name) {
        const QPDFObjectHandle::Rectangle box = attributes.getAttribute(name, false).getArrayAsRectangle();
        return QRectF(QPointF(box.llx, box.lly), QPointF(box.urx, box.ury));
    };
    const QRectF sheet = boxOf("/MediaBox");
    // A missing crop box, or one beside the sheet, leaves nothing in common, and the whole sheet
    // is shown.
    const QRectF cropped = boxOf("/CropBox") & sheet;
    return cropped.isEmpty() ? sheet : cropped;
}

QTransform FromSheetToShown(const QPDFObjectHandle& page)
{
    const QRectF shown = ShownPartOf(page);
    QPDFPageObjectHelper attributes(page);
    QPDFObjectHandle rotation = attributes.getAttribute("/Rotate", false);
    const int angle = rotation.isInteger() ? rotation.getIntValueAsInt() : 0;

    const double right = shown.width();
    const double top = shown.height();
    const QTransform turned[] = {
        {1, 0, 0, -1, 0, top}, {0, 1, 1, 0, 0, 0}, {-1, 0, 0, 1, right, 0}, {0, -1, -1, 0, top, right}};
    // Each turn expects the box at the origin. The index also takes negative angles: -90 gives -1,
    // then 3, the same as 270.
    return QTransform::fromTranslate(-shown.left(), -shown.top()) * turned[(angle / 90 % 4 + 4) % 4];
}

void TPageGeometries::Open()
{
    m_document = std::make_unique<QPDF>();
    m_document->setSuppressWarnings(true);
    if (m_fileName.isEmpty())
        m_document->processMemoryFile("", m_bytes.constData(), size_t(m_bytes.size()));
    else
        m_document->processFile(QFile::encodeName(m_fileName).constData());
    m_pages = m_document->getAllPages();
}

// What Qt has found counts from the height downwards.
QTransform TPageGeometries::FromFoundToShown(int page, double height)
try {
    if (!m_document)
        Open();
    return QTransform(1, 0, 0, -1, 0, height) * FromSheetToShown(m_pages.at(size_t(page)));
} catch (const std::exception&) {
    return {};  // a mark beside its word is better than none
}
