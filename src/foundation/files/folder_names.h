// How the disk spells a name. The names of a folder are read once and kept while it is unchanged, so that a
// thousand missing drawings, or a thousand new files, don't read a folder of thousands a thousand times.
#pragma once

#include <QString>

// The same for all spellings of a name: in any letter case, and with letters and accents in one or apart, as
// a Mac writes them.
QString SpellingKey(const QString& name);

// The name of the folder's first entry that differs from it in its spelling alone; without one, the name
// itself. The folder ends with "/", or is empty for the current one. For any thread.
QString SpellingOnDisk(const QString& folder, const QString& name);
