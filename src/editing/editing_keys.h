// The settings that the editing library reads, each with its type and its value while none is stored.
#pragma once

#include "configuration/key_tree.h"

namespace keys {

inline const TConfigKey<int> EditSelectLimit = {"DATABASE\\Edit\\SelectLimit", 10000};  // 0: no limit

// Lists of columns
inline const QString EditDocumentLinks = "DATABASE\\Edit\\Dokulink";
inline const QString EditChapters = "DATABASE\\Edit\\Kapitel";
inline const QString EditMaterials = "DATABASE\\Edit\\Material";
inline const QString EditDocuments = "DATABASE\\Edit\\Dokumentenpool";
inline const QString EditDrawings = "DATABASE\\Edit\\Zeichnungspool";

}  // namespace keys
