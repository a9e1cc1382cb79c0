// HTML as browsers understand it, rewritten for QTextDocument.
#pragma once

#include "documents/html/style_sheet.h"

inline constexpr QChar anchorSeparator = u'\x1F';  // between the names of one place

// RemoveHidden completes it. A negative width of a picture means hundredths of the page's.
QString ToQtHtml(const QString& html, const QUrl& page, const TStyleSheet::TReadFile& readFile);
