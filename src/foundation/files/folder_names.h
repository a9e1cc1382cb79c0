// How the disk spells a name. The names of a folder are read once and kept while it is unchanged, so that a
// thousand missing drawings, or a thousand new files, don't read a folder of thousands a thousand times.
#pragma once

#include <QString>

// The name of the folder's first entry that differs from it in letter case alone; without one, the name
// itself. The folder ends with "/", or is empty for the current one. For any thread.
QString SpellingOnDisk(const QString& folder, const QString& name);
