// What TBrowserPages and the program html_reader say to each other: messages of a length, which counts the
// bytes that follow it, and what a QDataStream has written.
//
// A request is the most milliseconds (quint32), the page's address, the width of the sheet that it is for (0:
// only its text is wanted), and its height (0: as high as is good for the screen), both in the pixels of
// HTML. Messages with a file's address come back, which want its bytes, and in the end one with an empty
// address and a TBrowserPage.
#pragma once

#include <QDataStream>
#include <QHash>
#include <QRectF>
#include <QUrl>

using THtmlMessageLength = quint32;

// Files have addresses of their own kind, so that a browser looks for none by itself.
inline constexpr char pageScheme[] = "manual";

inline QUrl ToPageAddress(const QString& fileName)
{
    QUrl address = QUrl::fromLocalFile(fileName);
    address.setScheme(pageScheme);
    address.setHost("files");
    return address;
}

// Other addresses stay as they are.
inline QUrl FromPageAddress(QUrl address)
{
    if (address.scheme() == QLatin1String(pageScheme)) {
        address.setHost({});
        address.setScheme("file");
    }
    return address;
}

struct TPageLink
{
    int sheet = 0;
    QRectF area;  // in points from the upper left corner
    QUrl target;
};

struct TPageAnchor
{
    int sheet = 0;
    double top = 0;  // in points
};

// A page as a PDF document, with what a click needs, or its text alone.
struct TBrowserPage
{
    QString text;
    QByteArray pdf;
    QList<TPageLink> links;
    QHash<QString, TPageAnchor> anchors;
};

inline QDataStream& operator<<(QDataStream& stream, const TPageLink& link)
{
    return stream << link.sheet << link.area << link.target;
}

inline QDataStream& operator>>(QDataStream& stream, TPageLink& link)
{
    return stream >> link.sheet >> link.area >> link.target;
}

inline QDataStream& operator<<(QDataStream& stream, const TPageAnchor& anchor)
{
    return stream << anchor.sheet << anchor.top;
}

inline QDataStream& operator>>(QDataStream& stream, TPageAnchor& anchor)
{
    return stream >> anchor.sheet >> anchor.top;
}

inline QDataStream& operator<<(QDataStream& stream, const TBrowserPage& page)
{
    return stream << page.text << page.pdf << page.links << page.anchors;
}

inline QDataStream& operator>>(QDataStream& stream, TBrowserPage& page)
{
    return stream >> page.text >> page.pdf >> page.links >> page.anchors;
}
