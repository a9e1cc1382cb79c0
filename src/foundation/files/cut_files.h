// Finds files that were copied only in part: a stick was pulled out, or a line broke.
#pragma once

#include <QString>

// True for programs, libraries, databases and XML files that tell by themselves that more should follow. What
// can't be read, and any other file, counts as whole.
bool IsCutOff(const QString& path);

// For documents, pictures and drawings. An empty text or web page may be meant so.
bool IsNeverEmpty(const QString& fileName);
// True for an empty one of these, and for a PDF, PNG or ZIP file without its end. The path may be another
// than that of the name, for a file that is still to be renamed.
bool IsCutOffDocument(const QString& path, const QString& fileName);
