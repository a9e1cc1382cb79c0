// TPrintConfig: the layout of a whole catalogue, with all its assemblies. No command of the viewer prints it:
// whoever sets up a run gives it a TPrintDataObjectCatalog (catalogue_data.h) and a document.
#pragma once

#include "layouts/catalogue_values.h"
#include "layouts/layout_root.h"
#include "layouts/layout_section.h"
#include "layouts/module_filter.h"

class TPrintConfig : public TPrintConfigBase
{
public:
    using TPrintConfigBase::TPrintConfigBase;

    // When off, an assembly is listed only where the walk first reaches it, and its further places
    // are dropped.
    TPrintPropertyBool RepeatBaugruppen{"RepeatBaugruppen", this, "!!Baugruppen mehrfach drucken"};
    // If this differs from RepeatBaugruppen, the contents are built by a walk of their own, even
    // when they share the sorting.
    TPrintPropertyBool RepeatBaugruppenInInhalt{"RepeatBaugruppenInInhalt", this,
                                                "!!Baugruppen in Inhaltsverzeichnis mehrfach drucken", true};
    // Compares the rows that lead to the sub-assemblies, not the headers of the assemblies.
    TPrintPropertySort BaugruppenSort{"BaugruppenSort", this, "!!Sortierung der Unterbaugruppen",
                                      PartsListTableNames()};
    // When on, only the sub-assemblies of one parent are sorted among each other. When off, the
    // finished list is sorted across all levels, and an assembly may then come before its parent.
    TPrintPropertyBool BaugruppenSortStruct{"BaugruppenSortStruct", this,
                                            "!!Sortierung der Unterbaugruppen über die Struktur", true};
    // Either takes over BaugruppenSort or brings its own sort object. Its choice about the
    // structure counts only if the contents are built separately.
    TPrintPropertySortInhalt InhaltSort{"InhaltSort", this, "!!Sortierung des Inhaltsverzeichnisses"};
    // Holds from the start of the print until a control section with StichWortRewind replaces it.
    TPrintPropertySort StichWortSort{"StichWortSort", this, "!!Sortierung des Stichwortverzeichnisses",
                                     PartsListTableNames()};
    TPrintPropertyGrouping StichWortGrouping{"StichWortGrouping", this,
                                             "!!Gruppierung des Stichwortverzeichnisses"};
    // Also orders the merged parts of a matrix, whose amounts are rearranged to match.
    TPrintPropertySort StuecklistenSort{"StuecklistenSort", this, "!!Sortierung der Stücklisteneinträge",
                                        PartsListTableNames()};
    // Handed to the structure when the lists are built, so a change during a print has no effect
    // before the next BeginPrint.
    TPrintPropertyModuleFilterList NichtAufzuloesendeTypen{"NichtAufzuloesendeTypen", this,
                                                           "!!Diese Baugruppen nicht drucken"};

    TPrintContext GetLayoutType() const override { return TPrintContext::Catalogue; }
    bool HasLanguageChoice() const override { return true; }
    int GetLanguageCount() const override { return 3; }
    bool AllowsControlFileTexts() const override { return true; }
    bool AllowsPartProperties() const override { return true; }
    bool LayoutUsesRecordData() const override { return true; }
    QString SelectDatabaseFieldFor(const QStringList& tables, const QString& current,
                                   TFieldContext context) override;

protected:
    void BeforePrint() override;
};

// TPrintDataControlSection: prints nothing, but prepares the keywords for an index that follows.
class TPrintDataControlSection : public TPrintSection
{
public:
    explicit TPrintDataControlSection(TPrintConfigBaseObject* owner = nullptr);

    // The sort and grouping below are applied only if this is on.
    TPrintPropertyBool StichWortRewind{"StichWortRewind", this, "!!Stichwortverzeichnis erneut drucken"};
    // Reads the parts list of every listed assembly again and adds the positions that have no
    // entry yet. These have no page.
    TPrintPropertyBool StichWortReReadAllItems{"StichWortReReadAllItems", this,
                                               "!!Daten für das Stichwortverzeichnis komplett neu ermitteln"};
    TPrintPropertySort StichWortSort{"StichWortSort", this, "!!Sortierung des Stichwortverzeichnisses",
                                     PartsListTableNames()};
    TPrintPropertyGrouping StichWortGrouping{"StichWortGrouping", this,
                                             "!!Gruppierung des Stichwortverzeichnisses"};

    bool Print() override;
    QString GetCaption() const override { return CaptionWithName("!!Steuerungsabschnitt"); }
    bool AcceptsChildClass(const QString&) const override { return false; }
};
