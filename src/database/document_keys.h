// What documents are linked to, and what notes are about.
#pragma once

#include "database/places.h"
#include "sql/record.h"

// A material in an assembly. Without the one, it is the other wherever it is used.
struct TLinkedItem
{
    TAssemblyKey assembly;
    TMaterialKey material = {};

    bool operator==(const TLinkedItem&) const = default;
};

// Of all rows of DOKULINK that belong to the item. None below data version 2.7, unless it is an assembly.
std::optional<TArvKey> DocumentLinksKey(const TLinkedItem& item, int dataVersion);

struct TNotizParameter
{
    QString type;  // "S" a position, "M" a material, "B" a drawing
    QString key;
    QString version;
    QString language;
    QString position = {};
    QString documentVersion = {};
};

using TNotizParameterList = std::vector<TNotizParameter>;

inline void AddNoteParameter(TNotizParameterList& list, const TNotizParameter& subject)
{
    list.push_back(subject);
}
TArvKey NotesKey(const TNotizParameter& subject, int dataVersion);  // of all its notes
TArvKey NoteKey(const TNotizParameter& subject, const QString& runningNumber, int dataVersion);
