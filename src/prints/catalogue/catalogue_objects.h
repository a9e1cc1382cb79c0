// The sections of a catalogue print that go through its assemblies, and the objects on their pages.
#pragma once

#include "layouts/catalogue_values.h"
#include "layouts/layout_section.h"
#include "prints/assembly_objects.h"
#include "prints/catalogue/catalogue_data.h"

// TPrintStkLstTypSection: the pages for the assemblies of one type.
class TPrintStkLstTypSection : public TPrintSection
{
public:
    explicit TPrintStkLstTypSection(TPrintConfigBaseObject* owner = nullptr);

    TPrintPropertyString EbenenTyp{"EbenenTyp", this, "!!Stücklistentyp"};
    TPrintPropertyStkSortTyp PrintTyp{"PrintTyp", this, "!!Druckreihenfolge"};
    TPrintPropertyUseImageIndex UseImageIndex{"UseImageIndex", this, "!!Abgleich Zeichnung und Stückliste"};

    bool HasMatrixColumn() const;  // in one of its tables

    bool Print() override;
    QString GetCaption() const override { return TranslateText("!!Stücklistentyp") + u' ' + EbenenTyp.Value; }
    TFieldContext GetFieldContext() const override { return TFieldContext::TypeSection; }
    bool AcceptsParent(TPrintConfigBaseObject& parent) const override;

private:
    void MatchRowsToSheets();
    bool PrintInSequence(bool& isFirstPass);
    bool PrintRepeated(bool& isFirstPass);
    bool PrintEndPages();
};

// TPrintStkLstSection: all assemblies of the catalogue, each through the section of its type.
class TPrintStkLstSection : public TPrintSection
{
public:
    explicit TPrintStkLstSection(TPrintConfigBaseObject* owner = nullptr);

    // The sections of the types below take a change of this property over.
    TPrintPropertyUseImageIndex UseImageIndex{"UseImageIndex", this, "!!Abgleich Zeichnung und Stückliste"};

    TPrintStkLstTypSection*
    FindTypeSection(const QString& level) const;  // the last one of it, else the first

    bool Print() override;
    QString GetCaption() const override { return TranslateText("!!Abschnitt für Stücklisten"); }
    bool AcceptsChildClass(const QString& className) const override;
};

// TPrintStkLstObject: the parts list. A column for quantities stands there once for each product family.
class TPrintStkLstObject : public TPrintAssemblyTable
{
public:
    explicit TPrintStkLstObject(TPrintConfigBaseObject* owner = nullptr);

    QList<int> GetMatrixColumns() const;

    void ApplyRowFilters(bool isData, TPrintTableObjectRows& rows) override;
    void FillRowTexts(bool isData, TPrintTableObjectRows& rows) override;
    void RowsPrinted(bool isData, TPrintTableObjectRows& rows) override;
    void PrepareData() override;
    void CancelPrepare() override;
    bool OffersMatrixColumns() const override { return true; }
    bool UsesRecordData() const override { return true; }
    TFieldContext GetFieldContext() const override { return TFieldContext::PartsListTable; }
    bool AcceptsParent(TPrintConfigBaseObject& parent) const override;

private:
    TPrintDataObjectCatalog& Catalog() const { return DataAs<TPrintDataObjectCatalog>(*this); }
    void FillMatrixColumn(int column, int family, bool isData, TPrintTableObjectRows& rows);
};

class TPrintStkDrawingObject : public TPrintAssemblyDrawing
{
public:
    using TPrintAssemblyDrawing::TPrintAssemblyDrawing;

    bool Print() override;
    bool AcceptsParent(TPrintConfigBaseObject& parent) const override;
};
