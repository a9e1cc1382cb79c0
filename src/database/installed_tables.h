// Tells whether the file of the user's tables is still as it was installed.
#pragma once

#include "configuration/xml_file.h"

QString ChecksumOfFile(const QString& fileName);  // empty when it can't be read

// Notes the state of the file in the log of the installation. When the file has changed since, or no state
// was noted, it holds the user's own data.
void NoteInstalledTables(TArvConfigXML& log, const QString& userFile);
bool HasInstalledTables(const TArvConfigXML& log);  // some catalogues begin without the file
bool AreTablesAsInstalled(const TArvConfigXML& log, const QString& userFile);
