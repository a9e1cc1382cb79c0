// Texts that only a style sheet knows: "Warning: " before a paragraph, " Nm" behind a value, numbers of
// steps.
#pragma once

#include "documents/html/page_elements.h"

// Sets and moves the counters that the style of the element names in "counter-reset" and "counter-increment".
void Count(const TPageElement& element, const QString& style);
// As HTML, what the "content" of an element says that isn't in the page: "counter(step) '. '"
QString GeneratedText(const QString& content, const TPageElement& element);

// What stands before an item of a list, of whose "list-style-type" the type is: "4.", "d.", "•"
QString ItemMark(int number, const QString& type);
