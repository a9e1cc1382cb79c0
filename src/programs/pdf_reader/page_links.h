// TPageLinks: the links on the pages of a PDF document. Qt doesn't tell them.
#pragma once

#include "programs/pdf_reader/destinations.h"

#include <memory>
#include <qpdf/QPDF.hh>

class TPageLinks
{
public:
    void SetFile(const QString& fileName) { m_fileName = fileName; }
    void SetBytes(const QByteArray& bytes) { m_bytes = bytes; }

    QList<TPdfLink> LinksOf(int page);

private:
    void Open();
    TPdfLink ReadLink(QPDFObjectHandle annotation) const;

    QString m_fileName;
    QByteArray m_bytes;
    std::unique_ptr<QPDF> m_document;  // opened for the first page that is painted
    std::vector<QPDFObjectHandle> m_pages;
    TPageNumbers m_numbers;
};
