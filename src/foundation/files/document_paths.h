// Where the documents of a catalogue lie in a local folder.
#pragma once

#include <QString>

// The native path below the base folder for a document's path or address, with a name or an extension behind
// it in lower case. A path that lies there already stays, any other one and that of an address moves there
// with all its folders. Empty when the address is not allowed, or when the path would leave the base folder.
QString BuildLocalDocumentPath(const QString& document, const QString& baseFolder, const QString& fileName,
                               bool addressesAllowed);
