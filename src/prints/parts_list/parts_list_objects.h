// What stands on the pages of a parts-list print: the drawings, the list and the heading.
#pragma once

#include "layouts/text_object.h"
#include "prints/assembly_objects.h"
#include "prints/parts_list/parts_list_data.h"

class TPrintViewerDrawingObject : public TPrintAssemblyDrawing
{
public:
    using TPrintAssemblyDrawing::TPrintAssemblyDrawing;

    TCropSpec GetCropSpec() const override;
    bool AcceptsParent(TPrintConfigBaseObject& parent) const override;
};

class TPrintViewerStkLstObject : public TPrintAssemblyTable
{
public:
    explicit TPrintViewerStkLstObject(TPrintConfigBaseObject* owner = nullptr);

    bool AcceptsParent(TPrintConfigBaseObject& parent) const override;
};

// The parts list with the columns that the viewer shows for the type of the assembly
class TPrintViewerStkLstAutoObject : public TPrintViewerStkLstObject
{
public:
    explicit TPrintViewerStkLstAutoObject(TPrintConfigBaseObject* owner = nullptr);

    void PrepareData() override;
    QString GetCaption() const override { return TranslateText("!!automatische Stückliste"); }
    QWidget* CreateEditor(QWidget* parent) override { return TPrintPageObject::CreateEditor(parent); }
    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    void SaveToConfig(IArvConfigNat& config, const QString& path) const override;

private:
    void BuildColumns(const TStuecklistenFelder& fields);
};

class TPrintViewerStkLstHeading : public TPrintTextObject
{
public:
    using TPrintTextObject::TPrintTextObject;

    QString GetText() const override;
    QString GetCaption() const override { return TranslateText("!!Baugruppenüberschrift"); }
    bool AcceptsParent(TPrintConfigBaseObject& parent) const override;
};
