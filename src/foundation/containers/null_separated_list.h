// Lists of texts in one block, as plug-in libraries take and give them: for each text an "s", its characters
// and a zero, and one more zero at the end. An empty list is two zeros.
#pragma once

#include "foundation/containers/string_maps.h"
#include "foundation/text/char_buffers.h"

#include <QStringList>

// 8-bit blocks hold Windows-1252, or UTF-8 where that is said. Reading none gives an empty list; a block of
// another form is an NqException.
QStringList NullBasedStringToList(const char* block, bool isUtf8 = false);
QStringList NullBasedWideStringToList(const char16_t* block);

// A text that holds a zero is cut there.
TAnsiBuffer ListToNullBasedString(const QStringList& texts, bool isUtf8 = false);
TWideBuffer WideListToNullBasedString(const QStringList& texts);
TWideBuffer MapToNullBasedString(const TMapStrToStr& map);  // key, value, key, value, …

// Writes as many whole texts as the buffer holds; false when some were left out.
bool ListToNullBasedBuffer(const QStringList& texts, char* buffer, int size, bool isUtf8 = false);
