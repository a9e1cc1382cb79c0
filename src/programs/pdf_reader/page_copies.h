// Copies of a PDF document: pages for paper, where texts stay texts and pictures aren't painted anew; and one
// whose texts Qt reads as they are meant.
#pragma once

#include "imaging/pdf_messages.h"

#include <QByteArray>

// Of a file's name or the bytes of one, as its maker says. A damaged document forbids nothing.
bool MayBePrinted(const QString& fileName, const QByteArray& bytes);
// Of a file's name or the bytes of one. Empty when the document is damaged, or may not be printed.
QByteArray CopyPages(const QString& fileName, const QByteArray& bytes, const TPdfCopy& wanted);
// A glyph may stand for several letters, which its font names in their order. Qt turns all letters of an
// Arabic line round, also those of one glyph, so here the fonts name them the other way. Empty when the
// document is damaged, or no font has such glyphs.
QByteArray CopyForArabicTexts(const QString& fileName, const QByteArray& bytes);
