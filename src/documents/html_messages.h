// What TBrowserPages and the program html_reader say to each other: messages of a length, which counts the
// bytes that follow it, and what a QDataStream has written.
//
// A request is the most milliseconds (quint32), the page's address, and the size of the sheets in the pixels
// of HTML; an empty size wants the text only. Messages with a file's address come back, which want its bytes,
// and in the end one with an empty address, the text (QString), and the sheets as a PDF document
// (QByteArray). Both are empty when the page can't be shown.
#pragma once

#include "documents/page_address.h"

#include <QDataStream>
#include <QSizeF>

using THtmlMessageLength = quint32;
