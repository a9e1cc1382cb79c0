// The settings that all windows of the viewer may read.
#pragma once

#include "configuration/key_tree.h"

namespace keys {

// What related information is asked about
inline const QString PartRelatedInfo = "DATABASE\\RelatedInfo\\Stueckliste";
inline const QString ImageRelatedInfo = "DATABASE\\RelatedInfo\\Image";
inline const QString DocumentRelatedInfo = "DATABASE\\RelatedInfo\\Doku";

// The names by which pages of it are asked for
inline const QString UsagePage = "\\Usage";
inline const QString NotesPage = "\\Notiz";
inline const QString HistoryPage = "\\History";
inline const QString DocumentLinksPage = "VIEWER\\MitDokuLink";
inline const TConfigKey<bool> OpensSingleDocuments = {"DATABASE\\Doku\\DokuShowDokuLinks", true};  // at once

// The top of the catalogue, and of the structure from which the user picks a device
inline const TConfigKey<QString> RootAssembly = {"DATABASE\\Rootknoten\\KVARI", "0"};
inline const TConfigKey<QString> RootAssemblyVersion = {"DATABASE\\Rootknoten\\KVER"};
inline const TConfigKey<QString> StructureRoot = {"DATABASE\\Rootknoten\\Struktur\\Knoten"};
inline const TConfigKey<QString> StructureRootVersion = {"DATABASE\\Rootknoten\\Struktur\\Ver"};

// The top of the documentation. A language may have one of its own, with the same two names below its key.
inline const QString RootSection = "DATABASE\\Rootknoten";
inline const QString RootsByLanguage = "DATABASE\\Rootknoten\\LanguageDependent";
inline const TConfigKey<bool> SameRootInAllLanguages = {"DATABASE\\Rootknoten\\SameDokuStartKnoten"};

inline const TConfigKey<bool> QuotationSystem = {"DATABASE\\Bestellung\\QuotationSystem"};
inline const QString ProgramName = "VIEWER\\ProgName";  // in several languages

}  // namespace keys
