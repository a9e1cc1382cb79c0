/*
 * Opens a PDF document with qpdf when a name is first looked up, and keeps the page and height
 * each usable named place leads to. Read numbers the pages by their object, then has TargetOf turn
 * the places of both name lists into targets. The file or the bytes must be set before the first
 * Find, since later lookups answer from the kept targets alone.
 */
#include "programs/pdf_reader/destinations.h"

#include "programs/pdf_reader/page_geometry.h"

#include <QFile>
#include <qpdf/QPDF.hh>
#include <qpdf/QPDFNameTreeObjectHelper.hh>

TPageNumbers NumbersOf(const std::vector<QPDFObjectHandle>& pages)
{
    TPageNumbers numbers;
    for (const QPDFObjectHandle& page : pages)
        numbers.emplace(page.getObjGen(), int(numbers.size()));
    return numbers;
}

TPdfTarget TargetOf(QPDFObjectHandle place, const TPageNumbers& numbers)
{
    if (!place.isArray() || place.getArrayNItems() == 0)
        return {};
    QPDFObjectHandle page = place.getArrayItem(0);
    const auto number = numbers.find(page.getObjGen());
    if (number == numbers.end())
        return {};
    // A null in the array counts as not given, just like a missing number, and the edge of the
    // shown part takes its place.
    const auto coordinate = [&](int index, double other) {
        const bool isGiven = index < place.getArrayNItems() && place.getArrayItem(index).isNumber();
        return isGiven ? place.getArrayItem(index).getNumericValue() : other;
    };
    // Where the kinds of places have their left and their upper edge; the others show the whole page.
    static const std::map<std::string, std::pair<int, int>> edges = {
        {"/XYZ", {2, 3}}, {"/FitH", {-1, 2}}, {"/FitBH", {-1, 2}}, {"/FitR", {2, 5}}};
    const bool hasKind = place.getArrayNItems() > 1 && place.getArrayItem(1).isName();
    const auto kind = hasKind ? edges.find(place.getArrayItem(1).getName()) : edges.end();
    if (kind == edges.end())
        return {number->second};
    const QRectF shown = ShownPartOf(page);
    const auto [left, top] = kind->second;
    // On the sheet y grows upwards, so bottom(), the larger y of a QRectF, is the upper edge.
    // "[page /XYZ null 700 0]" takes its left from the shown part and its top is 700.
    const QPointF corner(coordinate(left, shown.left()), coordinate(top, shown.bottom()));
    return {number->second, std::max(0.0, FromSheetToShown(page).map(corner).y())};
}

TPdfTarget TDestinations::Find(const QString& name)
{
    if (!m_isRead)
        Read();
    return m_targets.value(name);
}

// Old documents have a dictionary of names, newer ones a tree. Damaged ones have the names before the damage.
void TDestinations::Read()
try {
    // Set before the work, so that a document that fails isn't read again at the next lookup.
    m_isRead = true;
    QPDF pdf;
    pdf.setSuppressWarnings(true);
    if (m_fileName.isEmpty())
        pdf.processMemoryFile("", m_bytes.constData(), size_t(m_bytes.size()));
    else
        pdf.processFile(QFile::encodeName(m_fileName).constData());

    const TPageNumbers numbers = NumbersOf(pdf.getAllPages());
    const auto add = [&](const std::string& name, QPDFObjectHandle place) {
        if (place.isDictionary())
            place = place.getKey("/D");
        if (const TPdfTarget target = TargetOf(place, numbers); target.page >= 0)
            m_targets[QString::fromStdString(name)] = target;
    };
    QPDFObjectHandle dictionary = pdf.getRoot().getKey("/Dests");
    if (dictionary.isDictionary())
        for (const auto& [name, place] : dictionary.getDictAsMap())
            add(name.substr(1), place);
    // The tree comes second, so its place replaces one of the same name from the dictionary.
    QPDFObjectHandle trees = pdf.getRoot().getKey("/Names");
    if (trees.isDictionary() && trees.getKey("/Dests").isDictionary())
        for (const auto& [name, place] : QPDFNameTreeObjectHelper(trees.getKey("/Dests"), pdf))
            add(name, place);
} catch (const std::exception&) {
}
