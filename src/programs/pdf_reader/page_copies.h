// Pages of a PDF document as a document of their own, for paper: texts stay texts, and pictures aren't
// painted anew.
#pragma once

#include "imaging/pdf_messages.h"

#include <QByteArray>

// Of a file's name or the bytes of one, as its maker says. A damaged document forbids nothing.
bool MayBePrinted(const QString& fileName, const QByteArray& bytes);
// Of a file's name or the bytes of one. Empty when the document is damaged, or may not be printed.
QByteArray CopyPages(const QString& fileName, const QByteArray& bytes, const TPdfCopy& wanted);
