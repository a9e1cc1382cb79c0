#include "programs/pdf_reader/page_geometry.h"

#include <QFile>

TPageGeometries::~TPageGeometries()
{
    if (m_document)
        qpdf_cleanup(&m_document);
}

void TPageGeometries::Open()
{
    m_document = qpdf_init();
    qpdf_set_suppress_warnings(m_document, QPDF_TRUE);
    if (m_fileName.isEmpty())
        qpdf_read_memory(m_document, "", m_bytes.constData(), static_cast<unsigned long long>(m_bytes.size()),
                         nullptr);
    else
        qpdf_read(m_document, QFile::encodeName(m_fileName).constData(), nullptr);
    qpdf_push_inherited_attributes_to_page(m_document);
}

QRectF TPageGeometries::BoxOf(qpdf_oh page, const char* name)
{
    const qpdf_oh box = qpdf_oh_get_key(m_document, page, name);
    if (!qpdf_oh_is_array(m_document, box) || qpdf_oh_get_array_n_items(m_document, box) != 4)
        return {};
    const auto side = [&](int index) {
        return qpdf_oh_get_numeric_value(m_document, qpdf_oh_get_array_item(m_document, box, index));
    };
    return QRectF(QPointF(side(0), side(1)), QPointF(side(2), side(3))).normalized();
}

QTransform TPageGeometries::FromFoundToShown(int page, double height)
{
    if (!m_document)
        Open();
    if (page >= qpdf_get_num_pages(m_document))
        return {};  // a mark beside its word is better than none
    const qpdf_oh object = qpdf_get_page_n(m_document, size_t(page));
    const QRectF sheet = BoxOf(object, "/MediaBox");
    const QRectF cropped = BoxOf(object, "/CropBox") & sheet;
    const QRectF shown = cropped.isEmpty() ? sheet : cropped;
    const int angle =
        qpdf_oh_get_int_value_as_int(m_document, qpdf_oh_get_key(m_document, object, "/Rotate"));

    const double right = shown.width();
    const double top = shown.height();
    const QTransform turned[] = {
        {1, 0, 0, -1, 0, top}, {0, 1, 1, 0, 0, 0}, {-1, 0, 0, 1, right, 0}, {0, -1, -1, 0, top, right}};
    // What Qt has found counts from the height downwards, the page's own coordinates upwards.
    return QTransform(1, 0, 0, -1, -shown.left(), height - shown.top()) * turned[(angle / 90 % 4 + 4) % 4];
}
