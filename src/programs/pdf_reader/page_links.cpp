/*
 * Reads the link annotations of a page and tells where each leads: to a place in this document, by
 * target or name, or to an address outside. LinksOf opens the document at its first call and keeps
 * it with its pages and their numbers. ReadLink then interprets each annotation, and LinksOf adds
 * the area in painted coordinates.
 */
#include "programs/pdf_reader/page_links.h"

#include "programs/pdf_reader/destinations.h"
#include "programs/pdf_reader/page_geometry.h"

#include <QFile>
#include <QUrl>
#include <qpdf/QPDFAnnotationObjectHelper.hh>
#include <qpdf/QPDFPageObjectHelper.hh>

namespace {

QString NameOf(QPDFObjectHandle place)
{
    // Without the slash that begins a name in qpdf.
    if (place.isName())
        return QString::fromStdString(place.getName().substr(1));
    return place.isString() ? QString::fromStdString(place.getUTF8Value()) : QString();
}

// "manual.pdf#page=3" or "manual.pdf#chapter"
QString AddressIn(QPDFObjectHandle file, QPDFObjectHandle place)
{
    if (file.isDictionary())
        file = file.getKey(file.hasKey("/UF") ? "/UF" : "/F");
    QUrl address;
    address.setPath(file.isString() ? QString::fromStdString(file.getUTF8Value()) : QString());
    // Without a file there is no address, even if a place is given.
    if (address.isEmpty())
        return {};
    // Pages count from 0 in the array and from 1 in the address: 2 becomes "page=3".
    if (place.isArray() && place.getArrayNItems() > 0 && place.getArrayItem(0).isInteger())
        address.setFragment("page=" + QString::number(place.getArrayItem(0).getIntValueAsInt() + 1));
    else
        address.setFragment(NameOf(place));
    return address.toString(QUrl::FullyEncoded);
}

}  // namespace

// A damaged document shows its pages without links: repairing a large one takes a minute.
void TPageLinks::Open()
{
    m_document = std::make_unique<QPDF>();
    m_document->setSuppressWarnings(true);
    m_document->setAttemptRecovery(false);
    if (m_fileName.isEmpty())
        m_document->processMemoryFile("", m_bytes.constData(), size_t(m_bytes.size()));
    else
        m_document->processFile(QFile::encodeName(m_fileName).constData());
    m_pages = m_document->getAllPages();
    m_numbers = NumbersOf(m_pages);
}

QList<TPdfLink> TPageLinks::LinksOf(int page)
try {
    constexpr qsizetype mostLinks = 10000;
    // If parsing fails, m_document is set but m_pages is empty. Later calls then end in at() and
    // don't parse again.
    if (!m_document)
        Open();
    QList<TPdfLink> links;
    const QPDFObjectHandle& object = m_pages.at(size_t(page));
    const QTransform toShown = FromSheetToShown(object);
    for (QPDFAnnotationObjectHelper& annotation : QPDFPageObjectHelper(object).getAnnotations("/Link")) {
        TPdfLink link = ReadLink(annotation.getObjectHandle());
        const QPDFObjectHandle::Rectangle area = annotation.getRect();
        link.area = toShown.mapRect(QRectF(QPointF(area.llx, area.lly), QPointF(area.urx, area.ury)));
        // Links that lead nowhere are left out and don't count towards the limit.
        if (link.target.page >= 0 || !link.name.isEmpty() || !link.address.isEmpty())
            links += link;
        if (links.size() == mostLinks)
            break;
    }
    return links;
} catch (const std::exception&) {
    return {};
}

TPdfLink TPageLinks::ReadLink(QPDFObjectHandle annotation) const
{
    TPdfLink link;
    QPDFObjectHandle place = annotation.getKey("/Dest");
    if (QPDFObjectHandle action = annotation.getKey("/A"); action.isDictionary()) {
        QPDFObjectHandle kind = action.getKey("/S");
        // An action takes precedence over /Dest, even when it has no /D.
        place = action.getKey("/D");
        if (kind.isNameAndEquals("/URI") && action.getKey("/URI").isString())
            link.address = QString::fromStdString(action.getKey("/URI").getStringValue());
        else if (kind.isNameAndEquals("/GoToR") || kind.isNameAndEquals("/Launch"))
            link.address = AddressIn(action.getKey("/F"), place);
        // Only /GoTo means a place in this document. The page of a /GoToR belongs to the other
        // file and mustn't be looked up in m_numbers.
        if (!kind.isNameAndEquals("/GoTo"))
            return link;
    }
    link.name = NameOf(place);
    link.target = TargetOf(place, m_numbers);
    return link;
}
