// Characters that an HTML page writes by their names, of which Qt knows only the older ones.
#pragma once

#include <QString>

// With numbers in their place: "&#189;" for "&half;"
QString WithNumberedCharacters(const QString& html);
