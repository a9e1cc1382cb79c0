// TPageGeometries: how the pages of a PDF document lie on their sheets. Qt finds texts in the page's own
// coordinates, whatever part of the page is shown, and whichever way it is turned.
#pragma once

#include <QByteArray>
#include <QTransform>
#include <qpdf/qpdf-c.h>

class TPageGeometries
{
public:
    TPageGeometries() = default;
    ~TPageGeometries();
    Q_DISABLE_COPY_MOVE(TPageGeometries)

    void SetFile(const QString& fileName) { m_fileName = fileName; }
    void SetBytes(const QByteArray& bytes) { m_bytes = bytes; }

    // Maps the place where Qt finds a text to the place where it is painted, in points. The height is that of
    // the painted page.
    QTransform FromFoundToShown(int page, double height);

private:
    void Open();
    QRectF BoxOf(qpdf_oh page, const char* name);

    QString m_fileName;
    QByteArray m_bytes;
    qpdf_data m_document = nullptr;  // read when the first text has been found
};
