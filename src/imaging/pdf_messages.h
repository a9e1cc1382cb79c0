// What TPdfDocument and the program pdf_reader say to each other: messages of a length, which counts the
// bytes that follow it, and what a QDataStream has written.
#pragma once

#include <QtGlobal>

using TPdfMessageLength = quint32;

enum class TPdfTask : quint8
{
    Open,   // most bytes of memory, then a file's name or the bytes of one: the state and the pages' sizes
    Paint,  // a page and a size: the picture's size and its pixels, as ARGB32
    Find,   // a page and a regular expression: a list of rectangles for each place
    Text,   // of a page
    Bookmarks,   // the titles and the pages of all
    Destination  // a name: its page, or -1
};

enum class TPdfState : quint8
{
    Damaged,
    Locked,  // by a password
    Open
};
