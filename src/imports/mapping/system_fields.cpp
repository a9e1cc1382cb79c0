/*
 * Keeps the table of system fields and selects those that suit an import. Each row has the name
 * that mappings store, a caption, the import kinds it is meant for and the lowest data version
 * that offers it. GetOfferedSystemFields filters the rows by kinds and version and keeps their
 * order, so the table also decides the order in the selection boxes of TFormFormatExcel and which
 * of two rows with the same name is taken.
 */
#include "imports/mapping/system_fields.h"

#include <algorithm>

namespace {

// The table is built at the first call and kept until the program ends, so callers may hold the
// reference; GetOfferedSystemFields copies the rows it selects.
const std::vector<AnzRec>& AllSystemFields()
{
    using enum TImportKind;
    // With all 32 bits set, the row for no field fits whatever kind is asked for. Only an empty
    // set of kinds leaves it out, as it shares no bit with anything.
    constexpr TImportKinds everyKind = ~0u;
    // The row with the empty name has to stay first, because TFormFormatExcel selects entry 0 when
    // a column has no system field. Captions may change, but a changed name is no longer found in
    // mappings stored with the old one. A name may occur in several rows to get another caption or
    // version for another kind: "Enum Token" is "Kürzel" for Enumerations, but "Defaultkürzel" for
    // EnumerationsOfFields and there only from version 40, that is 4.0. Rows without a version
    // have 0 and don't depend on the age of the data.
    static const std::vector<AnzRec> fields = {
        {{}, "!!(keines)", everyKind},
        {"BaugruppenNr", "!!Baugruppennummer",
         ImportKinds(Sheets, PartsLists, DocumentLinks, NumberedAssemblies)},
        {"BaugruppenVer", "!!Baugruppennummer-Version",
         ImportKinds(Sheets, PartsLists, DocumentLinks, NumberedAssemblies)},
        {"BaugruppenLfdNr", "!!Laufende Nummer", ImportKinds(NumberedAssemblies)},
        {"SachNr", "!!Verweis Baugruppe", ImportKinds(PartsLists)},
        {"SachNrVer", "!!Verweis Baugruppe - Version", ImportKinds(PartsLists)},
        {"BauMatNr", "!!Materialnummer", ImportKinds(DocumentLinks)},
        {"BauMatNrVer", "!!Materialnummer -Version", ImportKinds(DocumentLinks)},
        {"Ebene", "!!Stücklistentyp", ImportKinds(PartsLists)},
        {SystemField::Material, "!!Materialnummer",
         ImportKinds(Materials, PartsLists, Prices, NumberedAssemblies)},
        {SystemField::MaterialVersion, "!!Materialnummer -Version",
         ImportKinds(Materials, PartsLists, Prices, NumberedAssemblies)},
        {SystemField::OrderNumber, "!!Bestellnummer", ImportKinds(Prices)},
        {SystemField::Language, "!!Sprachkürzel", ImportKinds(Materials)},
        {"BlattNr", "!!Blattnummer", ImportKinds(Sheets)},
        {"Zeichnung", "!!Zeichnung", ImportKinds(DrawingPool, Sheets, PartsLists)},
        {"ZeichnungVer", "!!Zeichnung -Version", ImportKinds(DrawingPool, Sheets)},
        {"BestEnabled", "!!Bestellung möglich", ImportKinds(Materials, PartsLists)},
        {"DokuMat", "!!Dokumentation an Material", ImportKinds(Materials, PartsLists)},
        {"ZeichnungsFile", "!!Zeichnungsdatei", ImportKinds(DrawingPool)},
        {SystemField::Language, "!!Sprachkürzel", ImportKinds(DrawingPool), 36},
        {"PoolType", "!!Zeichnungsvariante", ImportKinds(DrawingPool), 36},
        {SystemField::DocumentLanguage, "!!Sprache des Dokuments", ImportKinds(Documents)},
        {"DokuSpracheVonKnoten", "!!Sprache des Dokuments", ImportKinds(Chapters, DocumentLinks), 32},
        {"DokumentenNr", "!!Dokumentennummer", ImportKinds(Documents, Chapters, DocumentLinks)},
        {"DokumentenVer", "!!Dokumentenversion", ImportKinds(Documents, Chapters, DocumentLinks), 32},
        {"Dokument", "!!Dokument", ImportKinds(Documents)},
        {"Dokumententitel", "!!Titel des Dokuments", ImportKinds(Documents)},
        {"DokumentenknotenSprache", "!!Sprache Dokumentationsknoten", ImportKinds(Chapters, DocumentLinks),
         32},
        {"Dokumentationsknoten", "!!Dokumentationsknoten", ImportKinds(Chapters, DocumentLinks)},
        {"DokumentationsknotenVer", "!!Dokumentationsknotenversion", ImportKinds(Chapters, DocumentLinks),
         32},
        {SystemField::ParentNodeLanguage, "!!Sprache Dokumentationsknoten-Verweis",
         ImportKinds(Chapters, DocumentLinks)},
        {"Dokumentationselternknoten", "!!Dokumentationsknoten-Verweis",
         ImportKinds(Chapters, DocumentLinks)},
        {"DokumentationselternknotenVer", "!!Dokumentationsknotenversion-Verweis",
         ImportKinds(Chapters, DocumentLinks), 32},
        {"Laufende Nummer", "!!Laufende Nummer", ImportKinds(Chapters, DocumentLinks)},
        {"Kapiteltext", "!!Titel", ImportKinds(Chapters, DocumentLinks)},
        {"Dokuseite", "!!Seitennummer", ImportKinds(Chapters, DocumentLinks)},
        {"Kapitelfett", "!!Kapiteleintrag fett", ImportKinds(Chapters)},
        {"Externer Viewer", "!!Externen Viewer verwenden", ImportKinds(Chapters, DocumentLinks), 31},
        {SystemField::Action, "!!Aktion beim Import",
         ImportKinds(Documents, Chapters, DocumentLinks, Prices, History, Structure, AdditionalGraphics,
                     ActionsOnly, NumberedAssemblies, Enumerations, EnumerationsOfFields)},
        {"Historie MaterialNr alt", "!!Historie Materialnummer alt", ImportKinds(History)},
        {"Historie MaterialVer alt", "!!Historie Materialversion alt", ImportKinds(History)},
        {"Historie MaterialNr neu", "!!Historie Materialnummer neu", ImportKinds(History)},
        {"Historie MaterialVer neu", "!!Historie Materialversion neu", ImportKinds(History)},
        {"History BestEnabled", "!!Bestellung möglich", ImportKinds(History), 36},
        {"History Type", "!!Typ (S:einfach,M:multi,R:oder)", ImportKinds(History), 37},
        {"History Backflag", "!!Ältere Teile anzeigen", ImportKinds(History), 37},
        {SystemField::Currency, "!!Währungskürzel", ImportKinds(Prices)},
        {SystemField::Price, "!!Preis", ImportKinds(Prices)},
        {SystemField::Country, "!!Länderkürzel", ImportKinds(Prices), 31},
        {"Additional Graphic", "!!Zusatzgrafik Datei", ImportKinds(AdditionalGraphics)},
        {"Additional Graphic ID", "!!Zusatzgrafik ID", ImportKinds(AdditionalGraphics)},
        {"Additional Graphic Transparent", "!!Zusatzgrafik Transparenz", ImportKinds(AdditionalGraphics)},
        {"Enum Type", "!!Aufzählungstyp", ImportKinds(Enumerations)},
        {"Enum Token", "!!Kürzel", ImportKinds(Enumerations)},
        {"Enum Graphic", "!!Grafik für Aufzählung", ImportKinds(Enumerations)},
        {"Enum Graphic Transparent", "!!Grafik Transparenz", ImportKinds(Enumerations)},
        {"Enum Anzeigeart", "!!Grafik und/oder Text anzeigen", ImportKinds(Enumerations), 40},
        {"Tabelle", "!!Tabelle", ImportKinds(EnumerationsOfFields)},
        {"Feld", "!!Feld", ImportKinds(EnumerationsOfFields)},
        {"Enum", "!!Aufzählungstyp", ImportKinds(EnumerationsOfFields), 40},
        {"Enum Token", "!!Defaultkürzel", ImportKinds(EnumerationsOfFields), 40},
        {"StructNode", "!!Strukturknoten", ImportKinds(Structure)},
        {"StrukturNodeVer", "!!Strukturknotenversion", ImportKinds(Structure)},
        {"StrukturNodeChild", "!!Strukturknoten Verweis", ImportKinds(Structure)},
        {"StrukturNodeChildVer", "!!Strukturknotenversion Verweis", ImportKinds(Structure)},
        {"StrukturNodeTyp", "!!Type des Strukturknotens", ImportKinds(Structure)},
        {"StrukturNodeIcon", "!!Icon", ImportKinds(Structure)},
        {"StrukturReferenceNo", "!!Referenz-Nummer", ImportKinds(Structure)},
        {"StrukturReferenceVer", "!!Referenz-Version", ImportKinds(Structure)},
    };
    return fields;
}

}  // namespace

// For Prices and data version 30 this gives seven entries, the empty one included. From version 31
// on there are eight, because SystemField::Country is added.
std::vector<AnzRec> GetOfferedSystemFields(TImportKinds kinds, int dataVersion)
{
    std::vector<AnzRec> offered;
    for (const AnzRec& field : AllSystemFields()) {
        // One common bit is enough, so several kinds get the union of their fields, not the
        // intersection. Materials with PartsLists is 0x50; "Ebene" has only bit 6, 0x40, and is
        // offered, though Materials alone wouldn't get it.
        const bool fits = (field.kinds & kinds) && field.minimumVersion <= dataVersion;
        // The selection boxes find their entries by name, so a second entry with the same name
        // could never be shown as the stored one. The first row that fits wins: Enumerations
        // together with EnumerationsOfFields shows "Enum Token" as "Kürzel". A row that doesn't
        // fit hides nothing, since it never gets into the list.
        if (fits && std::ranges::find(offered, field.name, &AnzRec::name) == offered.end())
            offered.push_back(field);
    }
    return offered;
}
