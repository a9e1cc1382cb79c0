// Mixed strings: texts that carry small pictures between their characters. Lines end with CR LF, "#name#" is
// a picture, "##" is a "#". A name that its line does not close is dropped.
#pragma once

#include <QStringList>
#include <functional>
#include <utility>

QString EscapeMixedStringText(const QString& text);        // so that it reads as plain text
QString ExtractMixedStringText(const QString& text);       // without its pictures
QStringList ListMixedStringPictures(const QString& text);  // in their order, with repeats

// The longest start of the text that fits, and what follows it. The text is parted at a blank or a line's
// end, and within a word only when that alone is too long.
std::pair<QString, QString> PartMixedString(const QString& text,
                                            const std::function<bool(const QString& start)>& fits);

// Goes through one line and reports what it holds.
void ScanMixedStringLine(const QString& line, const std::function<void(QChar)>& onCharacter,
                         const std::function<void(const QString& name)>& onPicture);
