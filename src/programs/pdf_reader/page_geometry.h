// TPageGeometries: how the pages of a PDF document lie on their sheets. Qt finds texts in the page's own
// coordinates, whatever part of the page is shown, and whichever way it is turned.
#pragma once

#include <QByteArray>
#include <QTransform>
#include <memory>
#include <qpdf/QPDF.hh>

QRectF ShownPartOf(const QPDFObjectHandle& page);  // in the page's own coordinates
// Maps the page's own coordinates, which count upwards, to the place where they are painted, in points.
QTransform FromSheetToShown(const QPDFObjectHandle& page);

class TPageGeometries
{
public:
    void SetFile(const QString& fileName) { m_fileName = fileName; }
    void SetBytes(const QByteArray& bytes) { m_bytes = bytes; }

    // Maps the place where Qt finds a text to the place where it is painted, in points. The height is that of
    // the painted page.
    QTransform FromFoundToShown(int page, double height);

private:
    void Open();

    QString m_fileName;
    QByteArray m_bytes;
    std::unique_ptr<QPDF> m_document;  // read when the first text has been found
    std::vector<QPDFObjectHandle> m_pages;
};
