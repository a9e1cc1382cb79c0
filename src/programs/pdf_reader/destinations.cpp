#include "programs/pdf_reader/destinations.h"

#include <QFile>
#include <qpdf/QPDF.hh>
#include <qpdf/QPDFNameTreeObjectHelper.hh>

int TDestinations::PageOf(const QString& name)
{
    if (!m_isRead)
        Read();
    return m_pages.value(name, -1);
}

// Old documents have a dictionary of names, newer ones a tree. Damaged ones have the names before the damage.
void TDestinations::Read()
try {
    m_isRead = true;
    QPDF pdf;
    pdf.setSuppressWarnings(true);
    if (m_fileName.isEmpty())
        pdf.processMemoryFile("", m_bytes.constData(), size_t(m_bytes.size()));
    else
        pdf.processFile(QFile::encodeName(m_fileName).constData());

    std::map<QPDFObjGen, int> numbers;
    for (const QPDFObjectHandle& page : pdf.getAllPages())
        numbers.emplace(page.getObjGen(), int(numbers.size()));
    const auto add = [&](const std::string& name, QPDFObjectHandle place) {
        if (place.isDictionary())
            place = place.getKey("/D");
        if (!place.isArray() || place.getArrayNItems() == 0)
            return;
        const auto page = numbers.find(place.getArrayItem(0).getObjGen());
        if (page != numbers.end())
            m_pages[QString::fromStdString(name)] = page->second;
    };
    QPDFObjectHandle dictionary = pdf.getRoot().getKey("/Dests");
    if (dictionary.isDictionary())
        for (const auto& [name, place] : dictionary.getDictAsMap())
            add(name.substr(1), place);
    QPDFObjectHandle trees = pdf.getRoot().getKey("/Names");
    if (trees.isDictionary() && trees.getKey("/Dests").isDictionary())
        for (const auto& [name, place] : QPDFNameTreeObjectHelper(trees.getKey("/Dests"), pdf))
            add(name, place);
} catch (const std::exception&) {
}
