// TArvStueckListForm, the base of the forms that show a parts list: it reads the rows of an assembly into its
// Grid(), with the columns of the assembly's level, and gives them their icons when there is time.
#pragma once

#include "catalogue/row_icons.h"
#include "configuration/parts_list_description.h"
#include "database/places.h"
#include "foundation/containers/string_table.h"
#include "frame/viewer_form.h"

class TFormZeichnungStueckliste;

class TArvStueckListForm : public TArvViewerForm
{
    Q_OBJECT

public:
    explicit TArvStueckListForm(TNqForm* owner);  // the subclass embeds Grid()

    TFormZeichnungStueckliste& Grid() const { return *m_grid; }
    const TAssemblyKey& Assembly() const { return m_assembly; }
    const TEbenenDaten& LevelFields() const { return m_level; }
    static int ColumnOfField(int field) { return ColumnFirstField + field; }
    int ColumnOfFieldName(const QString& key) const;  // "TABLE.FIELD"; 0 when the level has none
    int TextNumberColumn() const;                     // with the name of the part; -1 when the level has none

    // With a preselection, only the positions that it has, also from other assemblies. The caller fills the
    // grid afterwards.
    void LoadRows(const TArvRecords* preselection = nullptr);
    void MarkRowChanged(int row);  // it gets its icons anew
    void BuildRowIcons(int row, const TRowLinks& links = {});
    void DoIdle(bool& done) override;
    void RefreshData() override;

    // Settings, for the rows that are loaded from now on
    bool NoInfoIcon = false;  // the icon of the part stands for it
    bool ShowUpdateMarks = false;
    bool UseKBestflag = false;  // a position can forbid ordering its part
    void SetIconOrder(const QStringList& names) { m_iconOrder = names; }
    virtual void SetUseDisplayFilter(bool isOn) { m_usesDisplayFilter = isOn; }
    bool UsesDisplayFilter() const { return m_usesDisplayFilter; }
    virtual void SetNotesEnabled(bool isOn) { m_areNotesEnabled = isOn; }
    bool AreNotesEnabled() const { return m_areNotesEnabled; }

    void SetDocumentButtonEnabled(bool isOn);
    void SetOrderIconAsButton(bool isOn);
    void SetRelatedInfoIconAsButton(bool isOn);
    void SetDocumentsButtonShown(bool isOn);
    void SetSmallButtons(bool isOn);
    bool DocumentButtonAllowed() const;
    bool IsOrderButtonInGrid() const;
    bool IsDocumentButtonInGrid() const;
    bool IsRelatedInfoButtonInGrid() const;

    // The icons of plug-ins
    virtual int GetItemInfoPluginCount() const { return 0; }
    virtual bool QueryItemInfo(int /*plugin*/, int /*row*/) const { return false; }
    virtual QIcon GetItemInfoIcon(int /*plugin*/, int /*row*/) const { return {}; }
    bool IsFieldVisibleForPlugins(const QString& key) const;  // "TABLE.FIELD"

protected:
    void SetAssembly(const TAssemblyKey& assembly) { m_assembly = assembly; }
    virtual void ApplyLevel(const QString& levelName);
    void MarkAllRowsChanged();
    bool BuildIconsInView();  // false when one slice of time was not enough
    // What may tell a part from others, for the time that the mouse rests on its row: labels and values.
    T2DStringArray DescribeRow(int row) const;

private:
    void AddRowsOf(const TAssemblyKey& assembly, const TArvRecords* preselection);
    void SaveColumnWidths();
    TRowIconSettings GetIconSettings() const;
    bool BuildIcons(bool onlyInView, QDeadlineTimer deadline);

    TFormZeichnungStueckliste* m_grid;
    TAssemblyKey m_assembly;
    TEbenenDaten m_level;
    QStringList m_iconOrder;
    TRowIconBuilder m_iconBuilder;
    bool m_areIconsPending = false;
    bool m_usesDisplayFilter = false;
    bool m_areNotesEnabled = false;
};
