// Paths that are stored in the user's home may lead into it. It may be copied to another path, with all that
// is stored there, while the former one stays for some time.
#pragma once

#include <QStringList>

void NoteHome();  // when the program starts
// The same place in the present home, for a path into one that was noted. What the user has chosen in his
// former home, and has only there, stays there.
QString InPresentHome(const QString& path);
QStringList InPresentHome(QStringList paths);
