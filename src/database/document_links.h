// The documents and notes that belong to an item of the catalogue.
#pragma once

#include "database/document_keys.h"

class TArvDbs;

inline const QString topDocumentNode = "0";  // where links and chapters begin

// The position, its material and the assembly that it opens, as far as it has them
QList<TLinkedItem> LinkedItemsOf(const TLinkedItem& position, const TAssemblyKey& subAssembly);
// Whether one of these has a document. The text tells when there are several, and is empty otherwise.
bool FindLinkedDocument(TArvDbs& dbs, const TLinkedItem& position, const TAssemblyKey& subAssembly,
                        const QString& language, bool useFilter, QString* text = nullptr);

using TDokuLinkKnoten = TArvRecord;  // a row of DOKULINK

// Each of these adds the links of all languages and nodes; none for empty keys.
class TDokuLinkKnotenList : public TArvRecords
{
public:
    void LoadForAssembly(TArvDbs& dbs, const TAssemblyKey& assembly);
    void LoadForMaterial(TArvDbs& dbs, const TMaterialKey& material);
    void LoadForPosition(TArvDbs& dbs, const TLinkedItem& position);

private:
    void Load(TArvDbs& dbs, const TLinkedItem& item);
};

bool HasNotesFor(TArvDbs& dbs, const TNotizParameter& subject);
bool HasNotes(TArvDbs& dbs, const TNotizParameterList& subjects);  // one of them
