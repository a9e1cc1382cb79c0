// TPageLinks: the links on the pages of a PDF document. Qt doesn't tell them.
#pragma once

#include "imaging/pdf_messages.h"

#include <map>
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
    std::map<QPDFObjGen, int> m_numbers;  // of the pages
};
