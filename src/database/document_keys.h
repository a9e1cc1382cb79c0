// What documents are linked to, and what notes are about.
#pragma once

#include "database/places.h"
#include "sql/record.h"

// What a document is linked with: a position, as a material in an assembly; a material wherever it is used,
// when the assembly is empty; or an assembly, when the material is empty.
struct TLinkedItem
{
    TAssemblyKey assembly;
    TMaterialKey material = {};

    bool operator==(const TLinkedItem&) const = default;
};

// The key of the item's rows of DOKULINK. Below data version 2.7, only assemblies have links.
std::optional<TArvKey> DocumentLinksKey(const TLinkedItem& item, int dataVersion);

struct TNotizParameter
{
    QString type;  // "S" a position, "M" a material, "B" a drawing
    QString key;
    QString version;
    QString language;
    QString position = {};
    QString documentVersion = {};

    bool operator==(const TNotizParameter&) const = default;
};

using TNotizParameterList = std::vector<TNotizParameter>;

inline void AddNoteParameter(TNotizParameterList& list, const TNotizParameter& subject)
{
    list.push_back(subject);
}
TArvKey NotesKey(const TNotizParameter& subject, int dataVersion);  // of all its notes
TArvKey NoteKey(const TNotizParameter& subject, const QString& runningNumber, int dataVersion);
