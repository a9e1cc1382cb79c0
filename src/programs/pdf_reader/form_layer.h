// TFormLayer: the fields of a PDF document's form, and what is filled in. Qt paints the pages without them.
#pragma once

#include <QBuffer>
#include <QPdfDocument>

class TFormLayer
{
public:
    void SetFile(const QString& fileName) { m_fileName = fileName; }
    void SetBytes(const QByteArray& bytes) { m_bytes = bytes; }

    // Paints the fields over the picture of their page.
    void Paint(int page, QImage& picture);

private:
    void Read();

    QString m_fileName;
    QByteArray m_bytes;
    bool m_isRead = false;  // when the first page is painted
    QBuffer m_fieldBytes;
    QPdfDocument m_fields;  // the same pages with nothing but the fields; not open when there are none
};
