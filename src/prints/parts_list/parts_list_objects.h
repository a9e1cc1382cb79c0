// What stands on the pages of a parts-list print: the drawings, the list and the heading.
#pragma once

#include "layouts/drawing_object.h"
#include "layouts/text_object.h"
#include "prints/assembly_table.h"
#include "prints/parts_list/parts_list_data.h"

// Prints the next drawing on each page.
class TPrintViewerDrawingObject : public TPrintDrawingObject
{
public:
    using TPrintDrawingObject::TPrintDrawingObject;

    QString GetFileName() const override { return m_fileName; }
    TCropSpec GetCropSpec() const override;
    void GetDataState(TPrintDataState& state) const override;
    void PrepareData() override;
    bool Print() override;
    bool HasPendingPictures() const override { return !Assembly().AllRowsDone(); }
    QString GetCaption() const override { return CaptionWithName("!!Baugruppenzeichnung"); }
    bool AcceptsParent(TPrintConfigBaseObject& parent) const override;

private:
    TPrintDataObjectStkListe& Assembly() const { return static_cast<TPrintDataObjectStkListe&>(Data()); }

    QString m_fileName;
};

class TPrintViewerStkLstObject : public TPrintAssemblyTable
{
public:
    explicit TPrintViewerStkLstObject(TPrintConfigBaseObject* owner = nullptr);

    bool AcceptsParent(TPrintConfigBaseObject& parent) const override;
};

// Has the columns that the viewer shows for the type of the assembly.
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

    QString GetText() const override { return m_caption; }
    bool Print() override;
    QString GetCaption() const override { return TranslateText("!!Baugruppenüberschrift"); }
    bool AcceptsParent(TPrintConfigBaseObject& parent) const override;

private:
    QString m_caption;
};
