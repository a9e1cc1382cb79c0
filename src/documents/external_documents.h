// Handing documents to other programs. What goes wrong is told to the user.
#pragma once

#include <QString>

class TArvConfig;

bool CanFileRun(const QString& fileName);  // programs, scripts, and what starts them

// A plain file or a web address, in the program that is registered for it. Asks first when the file can run.
// True when that program has been started.
bool OpenDocumentExternally(const QString& fileName);

// Enciphered documents leave the viewer only where the catalogue lets the user save them.
bool MayLeaveViewer(const TArvConfig& config, const QString& fileName);
// A document of the catalogue: as it is, or as a copy that the user saves, where the catalogue wants that.
bool OpenCatalogueDocumentExternally(const TArvConfig& config, const QString& fileName);
