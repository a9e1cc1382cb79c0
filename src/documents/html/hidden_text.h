// Text that a style sheet makes invisible. Qt knows no "visibility", so that it is marked, and taken out
// later.
#pragma once

#include <QString>

class QTextDocument;

inline const QString hiddenStyle = "word-spacing:-9999px";  // inherited as hiding is, and asked for by nobody
inline const QString shownStyle = "word-spacing:0px";       // within what is hidden

void RemoveHidden(QTextDocument& document);  // with the lines that have nothing else
