// TPrintConfigStkListe: the layout by which an assembly's drawings and parts list are printed.
#pragma once

#include "layouts/catalogue_values.h"
#include "layouts/layout_root.h"
#include "layouts/layout_section.h"

struct TEbenenDaten;

// TPrintDataObjectStkListeViewerSection: the pages for the assemblies of one type.
class TPrintDataObjectStkListeViewerSection : public TPrintSection
{
public:
    explicit TPrintDataObjectStkListeViewerSection(TPrintConfigBaseObject* owner = nullptr);

    TPrintPropertyString EbenenTyp{"EbenenTyp", this, "!!Stücklistentyp"};
    TPrintPropertySort StuecklistenSort{"StuecklistenSort", this, "!!Sortierung der Stücklisteneinträge",
                                        PartsListTableNames()};
    // For the run: the order and the matching that the settings of the parts list ask for
    TPrintPropertySort StuecklistenSortIntern{"StuecklistenSortIntern", this,
                                              "!!Sortierung der Stücklisteneinträge", PartsListTableNames()};
    TPrintPropertyUseImageIndex UseImageIndex{"UseImageIndex", this, "!!Abgleich Zeichnung und Stückliste"};

    TPrintPropertySort& GetSort(const TEbenenDaten* level);

    bool Print() override;
    QString GetCaption() const override;
    TFieldContext GetFieldContext() const override { return TFieldContext::TypeSection; }
    bool AcceptsParent(TPrintConfigBaseObject& parent) const override;

private:
    void MatchRowsToSheets();
};

class TPrintConfigStkListe : public TPrintConfigBase
{
public:
    explicit TPrintConfigStkListe(TPrintConfigBaseObject* owner = nullptr);

    void Reset();
    bool IsEmpty() const { return GetChildCount() == 0; }
    void BuildDefault();                        // for the run's assembly
    void LoadLayout(const TArvConfig& config);  // the catalogue's own, if it has one
    // The last section for this type of assembly; else the first section.
    TPrintDataObjectStkListeViewerSection* GetSectionForLevel(const QString& type) const;

    TPrintContext GetLayoutType() const override { return TPrintContext::PartsList; }
    bool AllowsControlFileTexts() const override { return true; }
    bool AcceptsChildClass(const QString& className) const override;
    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    QString SelectDatabaseFieldFor(const QStringList& tables, const QString& current,
                                   TFieldContext context) override;

protected:
    bool PrintSections() override;
};
