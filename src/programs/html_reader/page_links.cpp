/*
 * Finds the links and anchors in a printed PDF and cuts the document off below a given anchor.
 * Both are read while all sheets are still there, and their heights are turned from PDF
 * coordinates, which grow upwards, into distances from the top of a sheet. The PDF bytes are
 * replaced only where the end anchor was found. Exceptions on the way, such as those of qpdf for a
 * damaged document, become false.
 */
#include "programs/html_reader/page_links.h"

#include <map>
#include <qpdf/QPDF.hh>
#include <qpdf/QPDFPageDocumentHelper.hh>
#include <qpdf/QPDFWriter.hh>

namespace {

constexpr double marginBelow = 18;  // points

using TSheets = std::vector<QPDFPageObjectHelper>;

double HeightOf(QPDFPageObjectHelper& sheet)
{
    return sheet.getObjectHandle().getKey("/MediaBox").getArrayAsRectangle().ury;
}

// PDF names start with a slash, which is dropped: "/a%20b" gives "a b".
QString AnchorIn(const std::string& name)
{
    return QUrl::fromPercentEncoding(QByteArray::fromStdString(name.substr(1)));
}

QUrl TargetOf(QPDFObjectHandle link)
{
    // A named destination lies within the document, so the address is nothing but a fragment.
    if (link.getKey("/Dest").isName()) {
        QUrl target;
        target.setFragment(AnchorIn(link.getKey("/Dest").getName()), QUrl::DecodedMode);
        return target;
    }
    QPDFObjectHandle action = link.getKey("/A");
    if (!action.isDictionary() || !action.getKey("/URI").isString())
        return {};
    return FromPageAddress(QUrl(QString::fromStdString(action.getKey("/URI").getStringValue())));
}

QList<TPageLink> LinksOf(TSheets& sheets)
{
    QList<TPageLink> links;
    for (size_t index = 0; index < sheets.size(); ++index)
        for (QPDFAnnotationObjectHelper& link : sheets[index].getAnnotations("/Link")) {
            const QPDFObjectHandle::Rectangle area = link.getRect();
            // With a height of 800, an area from 680 up to 700 gets the top 100 and the height 20.
            const QPointF corner(area.llx, HeightOf(sheets[index]) - area.ury);
            links += {int(index),
                      {corner, QSizeF(area.urx - area.llx, area.ury - area.lly)},
                      TargetOf(link.getObjectHandle())};
        }
    return links;
}

QHash<QString, TPageAnchor> AnchorsOf(QPDF& pdf, TSheets& sheets)
{
    // Destinations refer to a sheet by its object, the results by its index.
    std::map<QPDFObjGen, int> numbers;
    for (size_t index = 0; index < sheets.size(); ++index)
        numbers[sheets[index].getObjectHandle().getObjGen()] = int(index);
    QHash<QString, TPageAnchor> anchors;
    QPDFObjectHandle places = pdf.getRoot().getKey("/Dests");
    if (!places.isDictionary())
        return anchors;
    for (const std::string& name : places.getKeys()) {
        QPDFObjectHandle place = places.getKey(name);
        // Item 3 is read as the height of the place; entries without a number there are left out.
        if (!place.isArray() || place.getArrayNItems() < 4 || !place.getArrayItem(3).isNumber())
            continue;
        const int sheet = numbers[place.getArrayItem(0).getObjGen()];
        anchors[AnchorIn(name)] = {sheet,
                                   HeightOf(sheets[size_t(sheet)]) - place.getArrayItem(3).getNumericValue()};
    }
    return anchors;
}

}  // namespace

bool ReadLinks(TBrowserPage& page, const QString& end)
try {
    QPDF pdf;
    pdf.setSuppressWarnings(true);
    pdf.processMemoryFile("", page.pdf.constData(), size_t(page.pdf.size()));
    TSheets sheets = QPDFPageDocumentHelper(pdf).getAllPages();
    page.links = LinksOf(sheets);
    page.anchors = AnchorsOf(pdf, sheets);
    if (!page.anchors.contains(end))
        return !sheets.empty();
    // Taken out, so that the end mark is not among the page's own anchors.
    const TPageAnchor last = page.anchors.take(end);
    for (size_t index = sheets.size() - 1; index > size_t(last.sheet); --index)
        QPDFPageDocumentHelper(pdf).removePage(sheets[index]);
    QPDFPageObjectHelper& sheet = sheets[size_t(last.sheet)];
    QPDFObjectHandle::Rectangle area = sheet.getObjectHandle().getKey("/MediaBox").getArrayAsRectangle();
    // With an upper edge of 800 and the anchor 300 below it, the cut is at 482, but never below 0.
    area.lly = std::max(0.0, area.ury - last.top - marginBelow);
    sheet.getObjectHandle().replaceKey("/CropBox", QPDFObjectHandle::newFromRectangle(area));
    QPDFWriter writer(pdf);
    writer.setOutputMemory();
    writer.write();
    const std::shared_ptr<Buffer> written = writer.getBufferSharedPointer();
    // The old bytes must stay until here, since qpdf reads from them without a copy.
    page.pdf = QByteArray(reinterpret_cast<const char*>(written->getBuffer()), qsizetype(written->getSize()));
    return true;
} catch (const std::exception&) {
    return false;
}
