/*
 * Fills the parts list grid with the rows of one or more assemblies and builds their icons in
 * short slices of time. LoadRows first lets ApplyLevel lay out the model's columns from the
 * level's fields, then reads the rows and adds them with icons marked as dirty. ColumnOfField ties
 * field indexes in m_level to model columns, so both have to change together. DoIdle and
 * BuildIconsInView make the icons later, and m_areIconsPending tells the idle handler whether work
 * may remain.
 */
#include "catalogue/parts_list_form.h"

#include "catalogue/drawing_list_form.h"
#include "catalogue/parts_list_reader.h"
#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "configuration/parts_list_description_io.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "fields/user_settings.h"
#include "fields/vis_object.h"
#include "frame/plugin_manager.h"
#include "interface/style/looks.h"

#include <QScopeGuard>

namespace {

constexpr int sliceTime = 40;  // milliseconds: scrolling stays smooth meanwhile

TSortKind SortKindOf(const QString& key, std::optional<TDataType> type, int dataVersion)
{
    // K_MENGE sorts as a number whatever type the database gives it.
    if (type == TDataType::Price || key == JoinTableField(KATALOG, KATALOG::K_MENGE))
        return TSortKind::Number;
    if (type == TDataType::Pictures)
        return TSortKind::Natural3;
    if (type == TDataType::Boolean)
        return TSortKind::Natural4;
    // Enumerations from data without enumeration support sort like ordinary text, as does a field
    // whose type is unknown.
    return type == TDataType::Enumeration && dataVersion >= firstWith::Enumerations ? TSortKind::Natural5
                                                                                    : TSortKind::Natural;
}

// The width counts the characters that are seen; the margins of the cell come on top.
TColDescription DescribeColumn(const TArvForm& form, const TStuecklistenFeld& field, int charWidth)
{
    const std::optional<TDataType> type = form.GetVis().GetFieldTypeByKey(field.key);
    const bool hasPictures = type == TDataType::Boolean || type == TDataType::Pictures;
    // With 7 pixels per character, a field width of 10 and Scaled(8) equal to 8, the column is 70
    // + 16 = 86 wide. A picture or Boolean field of width 1 takes the icon size instead of 7, so
    // that its icon fits.
    return {.caption = field.GetCaption(form.GetConfig().GetViewerLanguage()),
            .compareKind = SortKindOf(field.key, type, form.GetConfig().GetDataVersion()),
            .width = std::max(charWidth * field.width, hasPictures ? Scaled(Measure::SmallIcon) : 0) +
                     2 * Scaled(8),
            .visible = field.isVisible,
            .tableName = field.GetTableName(),
            .fieldName = field.GetFieldName()};
}

}  // namespace

TArvStueckListForm::TArvStueckListForm(TNqForm* owner)
    : TArvViewerForm(owner),
      m_grid(new TFormZeichnungStueckliste(this))
{
    m_grid->SetOrderEnabled(false);
    m_grid->SetDrawingVisible(false);
}

int TArvStueckListForm::ColumnOfFieldName(const QString& key) const
{
    const int field = m_level.fields.IndexOfKey(key);
    // The icon column holds no field, so its index can stand for "not found". TextNumberColumn
    // translates that to -1.
    return field < 0 ? ColumnIcons : ColumnOfField(field);
}

int TArvStueckListForm::TextNumberColumn() const
{
    const int column = ColumnOfFieldName(JoinTableField(MAT, MAT::M_TEXTNR));
    return column == ColumnIcons ? -1 : column;
}

void TArvStueckListForm::LoadRows(const TArvRecords* preselection)
{
    if (!GetDbs().IsConnected())
        return;
    // Set up before progress starts, so that it ends on every way out, an exception included.
    const auto end = qScopeGuard([this] { m_grid->EndProgress(); });
    m_grid->StartProgress();
    // Has to come before ApplyLevel, which replaces the columns and the level name under which the
    // user's widths are stored.
    SaveColumnWidths();
    m_grid->Model().ClearRows();
    ApplyLevel(GetDbs().GetAssemblyLevel(m_assembly));
    // Preselected positions may come from several assemblies: with A as the current one, positions
    // from A, B and B give A, B. All of them share the columns of the current assembly's level.
    QList<TAssemblyKey> assemblies = {m_assembly};
    if (preselection)
        for (const TArvRecord& position : *preselection)
            if (!assemblies.contains(AssemblyOfRow(position)))
                assemblies += AssemblyOfRow(position);
    for (const TAssemblyKey& assembly : std::as_const(assemblies))
        AddRowsOf(assembly, preselection);
    m_grid->ApplyColumns();
}

void TArvStueckListForm::AddRowsOf(const TAssemblyKey& assembly, const TArvRecords* preselection)
{
    const QString language = GetDatabaseLanguage();
    TPartsListReader reader(GetDbs(), {assembly, m_level.fields, language, m_usesDisplayFilter,
                                       ShowUpdateMarks, UseKBestflag, preselection});
    TPartsListModel& model = m_grid->Model();
    reader.OnProgress = [this](int position, int total) {
        m_grid->SetProgressTotal(total);
        m_grid->ReportProgress(position);
    };
    for (TStueckRow& row : reader.Read()) {
        // A hidden column gets an empty text, which saves the formatting and keeps displayTexts
        // aligned with values. A column that is to show texts must therefore be visible before the
        // rows are read.
        for (int field = 0; field < row.values.size(); ++field) {
            const TColDescription& column = model.columns.GetItem(ColumnOfField(field));
            row.displayTexts += column.visible ? GetVis().FormatFieldValue(column.tableName, column.fieldName,
                                                                           row.values[field], language)
                                               : QString();
        }
        model.AddRow(std::move(row));
        // Only after AddRow is the last index valid; MarkRowChanged ignores an invalid one.
        MarkRowChanged(model.RowCount() - 1);
    }
}

// Lists the keys in column order. Storing and applying the user's settings both use this list, so
// a column is found again under the key it was stored with.
static QStringList FieldsOf(const TColDescriptions& columns)
{
    QStringList fields;
    for (const TColDescription& column : columns)
        fields += JoinTableField(column.tableName, column.fieldName);
    return fields;
}

void TArvStueckListForm::ApplyLevel(const QString& levelName)
{
    const auto description = GetConfig().GetStuecklistenDescription();
    const TEbenenDaten* level = description->GetLevel(levelName);
    // An unknown level name gives an empty description instead of the fields of the level shown
    // before.
    m_level = level ? *level : TEbenenDaten();
    // Rows are matched with drawings and sorted by these, whether the catalogue shows them or not.
    for (const QString& key : {m_level.fields.keyField, m_level.sheetIndexField, m_level.sortField})
        if (const auto database = GetConfig().GetDataBaseDescription();
            m_level.fields.IndexOfKey(key) < 0 && database->FindFieldByKey(key)) {
            TStuecklistenFeld field = {.key = key};
            UpdateFeldFromDescription(field, *database);
            // Hidden, so the field takes part in matching and sorting without appearing. It is
            // appended, which leaves the indexes of the existing fields unchanged.
            field.isVisible = false;
            m_level.fields.Add(field);
        }
    // After the additions, so that plugins can refuse those too, and before the columns are made
    // from the fields.
    if (HasApiPluginManager())
        GetApiPluginManager().HideRefusedFields(m_level.fields);

    TPartsListModel& model = m_grid->Model();
    model.levelName = level ? level->name : levelName;
    // Emptied first, so that no column keeps settings from the previous level.
    model.columns = {};
    model.SetColumnCount(ColumnOfField(m_level.fields.Count()));
    model.columns.GetItem(ColumnIcons) = {.width = 40, .visible = true};
    for (int field = 0; field < m_level.fields.Count(); ++field)
        model.columns.GetItem(ColumnOfField(field)) =
            DescribeColumn(*this, m_level.fields.GetItem(field), m_grid->CharWidth());

    // A sort field comes first, and the ColumnLfdNr column settles ties at position 1. Without a
    // sort field, that column alone decides, at position 0.
    const bool hasSortField = m_level.GetSortField() != nullptr;
    if (hasSortField)
        model.columns.GetItem(ColumnOfFieldName(m_level.sortField)).sortPosition = 0;
    model.columns.GetItem(ColumnLfdNr) = {.sortPosition = hasSortField ? 1 : 0,
                                          .compareKind = TSortKind::Natural};
    model.hotspotKeyColumn = ColumnOfFieldName(m_level.fields.keyField);
    model.sheetColumn = m_level.GetSheetIndexField() ? ColumnOfFieldName(m_level.sheetIndexField) : -1;
    // Last, because it works on the finished columns and the stored settings have to go over the
    // defaults set above.
    GetUserSettings().PartsListSettings().ApplyColumns(model.levelName, FieldsOf(model.columns),
                                                       model.columns);
}

void TArvStueckListForm::SaveColumnWidths()
{
    const TPartsListModel& model = m_grid->Model();
    // Reading the flag also clears it, so repeated idle calls store a change of widths once.
    if (std::exchange(m_grid->ColumnWidthsChanged, false) && model.ColumnCount() > 0)
        GetUserSettings().PartsListSettings().StoreColumns(model.levelName, FieldsOf(model.columns),
                                                           model.columns);
}

void TArvStueckListForm::MarkRowChanged(int row)
{
    if (!m_grid->Model().IsValidRow(row))
        return;
    m_grid->Model().Row(row).areIconsDirty = true;
    m_areIconsPending = true;
}

TRowIconSettings TArvStueckListForm::GetIconSettings() const
{
    // Related info and ordering get an icon in the rows only when they are enabled and the grid
    // does not already show them as a button.
    return {
        .order = m_iconOrder,
        .relatedInfo = m_grid->IsRelatedInfoEnabled() && !IsRelatedInfoButtonInGrid() && !NoInfoIcon,
        .ordering = m_grid->IsOrderEnabled() && !IsOrderButtonInGrid(),
        .documents = DocumentButtonAllowed(),
        .notes = m_areNotesEnabled,
        .useFilter = m_usesDisplayFilter,
        .language = GetDatabaseLanguage(),
        .documentLanguage = GetDocumentLanguage(),
    };
}

void TArvStueckListForm::BuildRowIcons(int row, const TRowLinks& links)
{
    TStueckRow& built = m_grid->Model().Row(row);
    m_iconBuilder.BuildRowIcons(GetDbs(), GetIconSettings(), built, links);
    // Plugin icons follow the built-in ones and keep the plugin's number. A plugin that declines
    // the row or returns a null icon adds nothing.
    for (int plugin = 0; plugin < GetItemInfoPluginCount(); ++plugin)
        if (QueryItemInfo(plugin, row))
            if (const QIcon icon = GetItemInfoIcon(plugin, row); !icon.isNull())
                built.icons.append({{}, icon, plugin});
    // Comes after all icons are in place, since the width depends on the row's finished set.
    m_grid->UpdateIconColumnWidth(row);
}

bool TArvStueckListForm::BuildIcons(bool onlyInView, QDeadlineTimer deadline)
{
    const TKeepRows keep(GetDbs());
    // The three callbacks choose the rows, read the links for a group of rows together, and build
    // one row from its links.
    const TRowIconWork work = {
        [&](int row) { return !onlyInView || m_grid->IsRowInView(row); },
        [this](const auto& rows) { return ReadRowLinks(GetDbs(), GetIconSettings(), rows); },
        [this](int row, const TRowLinks& links) { BuildRowIcons(row, links); },
    };
    return BuildDirtyRows(m_grid->Model(), work, deadline);
}

// Leaves m_areIconsPending as it is, so the idle handler still takes care of the rows out of view.
bool TArvStueckListForm::BuildIconsInView() { return BuildIcons(true, QDeadlineTimer(sliceTime)); }

void TArvStueckListForm::DoIdle(bool& done)
{
    if (!GetDbs().IsConnected())
        return;
    SaveColumnWidths();
    if (!m_areIconsPending)
        return;
    const QDeadlineTimer deadline(sliceTime);
    m_areIconsPending = false;  // after a broken connection, the list is read again
    // Rows in view go first; the others get their turn only if those were finished, within what is
    // left of the same 40 milliseconds.
    m_areIconsPending = !BuildIcons(true, deadline) || !BuildIcons(false, deadline);
    // Asks for another idle call, so that the remaining icons follow in further slices.
    if (m_areIconsPending)
        done = false;
}

void TArvStueckListForm::RefreshData()
{
    // What the builder holds must go before the icons are built again. The rows and their texts
    // are not read anew.
    m_iconBuilder.Clear();
    MarkAllRowsChanged();
}

void TArvStueckListForm::MarkAllRowsChanged()
{
    for (int row = 0; row < m_grid->Model().RowCount(); ++row)
        MarkRowChanged(row);
}

// The grid holds the state of these switches, and the getters below ask it. GetIconSettings reads
// them when icons are built, and none of the setters here marks rows as changed.
void TArvStueckListForm::SetDocumentButtonEnabled(bool isOn) { m_grid->SetDocumentsEnabled(isOn); }

void TArvStueckListForm::SetOrderIconAsButton(bool isOn) { m_grid->SetOrderButtonShown(isOn); }

void TArvStueckListForm::SetRelatedInfoIconAsButton(bool isOn) { m_grid->SetRelatedInfoButtonShown(isOn); }

void TArvStueckListForm::SetDocumentsButtonShown(bool isOn) { m_grid->SetDocumentsButtonShown(isOn); }

void TArvStueckListForm::SetSmallButtons(bool isOn) { m_grid->SetSmallButtons(isOn); }

bool TArvStueckListForm::DocumentButtonAllowed() const { return m_grid->IsDocumentsEnabled(); }

bool TArvStueckListForm::IsOrderButtonInGrid() const { return m_grid->IsOrderButtonShown(); }

bool TArvStueckListForm::IsDocumentButtonInGrid() const { return m_grid->IsDocumentsButtonShown(); }

bool TArvStueckListForm::IsRelatedInfoButtonInGrid() const { return m_grid->IsRelatedInfoButtonShown(); }

bool TArvStueckListForm::IsFieldVisibleForPlugins(const QString& key) const
{
    // Without a plugin manager nobody can refuse a field, so every field counts as visible.
    return !HasApiPluginManager() || GetApiPluginManager().IsFieldVisible(key);
}

T2DStringArray TArvStueckListForm::DescribeRow(int row) const
{
    T2DStringArray texts;
    for (int i = 0; i < m_level.fields.Count(); ++i) {
        const TStuecklistenFeld& field = m_level.fields.GetItem(i);
        // Takes the cell's value and formats it below instead of using displayTexts, which are
        // empty for hidden columns; a hint can thus show fields that the list does not.
        const QString value = Grid().Model().GetCellText(ColumnOfField(i), row);
        if (!field.isInFlyer || value.isEmpty() || !IsFieldVisibleForPlugins(field.key))
            continue;
        const QString caption = field.GetCaption(GetConfig().GetViewerLanguage());
        // "Size" becomes "Size:", while a caption that has a colon anywhere, such as "Size: mm",
        // stays as it is.
        texts.AddRow({caption.contains(u':') ? caption : caption + u':',
                      GetVis().GetInlineText(field.GetTableName(), field.GetFieldName(), value,
                                             GetDatabaseLanguage(), true)});
    }
    return texts;
}
