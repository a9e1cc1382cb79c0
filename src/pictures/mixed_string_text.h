// Mixed strings: texts that carry small pictures between their characters. Lines end with CR LF, "#name#" is
// a picture, "##" is a "#". A name that its line does not close is dropped.
#pragma once

#include <QStringList>
#include <functional>

QString EscapeMixedStringText(const QString& text);        // so that it reads as plain text
QString ExtractMixedStringText(const QString& text);       // without its pictures
QStringList ListMixedStringPictures(const QString& text);  // in their order, with repeats

// Goes through one line and reports what it holds.
void ScanMixedStringLine(const QString& line, const std::function<void(QChar)>& onCharacter,
                         const std::function<void(const QString& name)>& onPicture);
