// Some HTML files of a few hundred bytes would keep Qt busy for hours, and long texts for minutes.
#pragma once

#include <QString>

// False when QTextDocument can't read and lay out the document in reasonable time.
bool CanLayOutHtml(const QString& html);
bool CanLayOutText(const QString& text);
