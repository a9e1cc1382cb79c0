// What TPdfDocument and the program pdf_reader say to each other: messages of a length, which counts the
// bytes that follow it, and what a QDataStream has written.
#pragma once

#include <QDataStream>
#include <QList>
#include <QRectF>

using TPdfMessageLength = quint32;

enum class TPdfTask : quint8
{
    Open,    // most bytes of memory, then a file's name or the bytes of one: the state and the pages' sizes
    Paint,   // a page and a size: the picture's size, its pixels as ARGB32, and the page's links
    Find,    // a page and a regular expression: a list of rectangles for each place
    Text,    // of a page
    Copy,    // what a TPdfCopy says: a PDF document, or nothing
    Rights,  // whether it may be printed
    Bookmarks,   // the titles and the pages of all
    Destination  // a name: its TPdfTarget
};

enum class TPdfState : quint8
{
    Damaged,
    Locked,  // by a password
    Open
};

// Pages for paper, in this order
struct TPdfCopy
{
    QList<int> pages;
    QSizeF sheet;  // upright, in points; pages that lie on their side lie so on it
    bool staysProtected = false;
    double numberedMargin = 0;  // in points, at each side; with the number of the page
};

inline QDataStream& operator<<(QDataStream& stream, const TPdfCopy& copy)
{
    return stream << copy.pages << copy.sheet << copy.staysProtected << copy.numberedMargin;
}

inline QDataStream& operator>>(QDataStream& stream, TPdfCopy& copy)
{
    return stream >> copy.pages >> copy.sheet >> copy.staysProtected >> copy.numberedMargin;
}

struct TPdfTarget
{
    int page = -1;   // -1: there is none
    double top = 0;  // what is to be seen first there, in points from the page's upper edge
};

inline QDataStream& operator<<(QDataStream& stream, const TPdfTarget& target)
{
    return stream << target.page << target.top;
}

inline QDataStream& operator>>(QDataStream& stream, TPdfTarget& target)
{
    return stream >> target.page >> target.top;
}

// Leads to one of three: a page, a named destination, or an address outside the document.
struct TPdfLink
{
    QRectF area;  // in points from the page's upper left corner
    TPdfTarget target;
    QString name;
    QString address;
};

inline QDataStream& operator<<(QDataStream& stream, const TPdfLink& link)
{
    return stream << link.area << link.target << link.name << link.address;
}

inline QDataStream& operator>>(QDataStream& stream, TPdfLink& link)
{
    return stream >> link.area >> link.target >> link.name >> link.address;
}
