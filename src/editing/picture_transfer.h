// Icons and drawings on their way between the catalogue and the user's files.
#pragma once

#include "database/drawing_key.h"
#include "interface/forms/message_dialogs.h"

class TArvDbs;

// Exporting. The request brings title and folder for the save dialog. True when a file was written; false
// without a dialog when there is no picture, and an NqException when the file cannot be written.
bool ExportIcon(const TFileRequest& request, TArvDbs& dbs, const QString& icon);
// JPEG, GIF and PNG pictures, as they are. Others need the general route, which is the next one.
bool ExportIconDirect(TFileRequest request, TArvDbs& dbs, const QString& icon, bool& needsGeneralRoute);
// In the format that the chosen name tells. A drawing's hotspots go beside it; an icon has only a number.
bool ExportPictureDialog(TFileRequest request, TArvDbs& dbs, const TDrawingKey& key, bool isIcon);

// Converts into a temporary file, which the caller deletes; tells the user when that fails, unless the caller
// takes the problems. A file that does not exist is no failure, and leaves the name as it is.
bool ImportPictureToBitmap(const QString& fileName, QString& convertedFile, bool iconSize,
                           QStringList* problems = nullptr);
