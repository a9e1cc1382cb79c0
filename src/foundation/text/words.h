// Words of a document's text, for the full-text index.
#pragma once

#include <QString>
#include <QStringList>

bool IsWordSeparator(QChar character);
bool IsCjkIdeograph(QChar character);

// The words in upper case, in the order of the text. An ideograph ends its word, as there are no blanks
// between them.
QStringList SplitIntoWords(const QString& text);
