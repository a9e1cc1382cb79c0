#include "editing/edit_columns.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "configuration/data_versions.h"
#include "database/lookups.h"
#include "editing/editing_keys.h"
#include "foundation/text/field_keys.h"

namespace {

constexpr bool shown = true;
constexpr bool hidden = false;

QStringList EditableBuiltInFields(const QString& table, int dataVersion)
{
    if (table == POOL && dataVersion >= firstWith::PoolEntries)
        return {POOL::P_IMAGES, POOL::P_SPRACH, POOL::P_USAGE};
    static const QHash<QString, QStringList> fields = {
        {KATALOG, {KATALOG::K_POS, KATALOG::K_MATNR, KATALOG::K_MENGE, KATALOG::K_MENGEART}},
        {MAT, {MAT::M_MATNR, MAT::M_TEXTNR, MAT::M_BESTNR, MAT::M_BESTFLAG}},
        {DOKU, {DOKU::D_SPRACH, DOKU::D_NR, DOKU::D_TITEL}},
        {KAPITEL, {KAPITEL::K_TEXT, KAPITEL::K_SEITE, KAPITEL::K_FETT}},
        {IMAGES, {IMAGES::I_IMAGES}},
        {POOLENTRY, {POOLENTRY::PE_IMAGES}},
        {DOKULINK, {DOKULINK::D_TEXT, DOKULINK::D_SEITE, DOKULINK::D_KVARI, DOKULINK::D_MATNR}},
        {POOL, {POOL::P_IMAGES}}};
    return fields.value(table);
}

// A text may stand in several columns, one for each language.
void AddConfiguredColumns(const TArvConfig& config, const QString& key, TStuecklistenFelder& target)
{
    for (const TStuecklistenFeld& column : config.ReadStuecklistenFelder(key)) {
        const auto [table, field] = SplitTableField(column.key);
        const int index = column.isMultiLanguage
                              ? target.IndexOfTableFieldLanguage(table, field, 0, column.language)
                              : target.IndexOfTableField(table, field);
        if (index < 0)
            target.Add(column);
    }
}

TStuecklistenFelder ConfiguredOrEditable(const QString& table, const TArvConfig& config, const QString& key,
                                         const QStringList& notByDefault = {})
{
    TStuecklistenFelder columns;
    AddConfiguredColumns(config, key, columns);
    if (columns.Count() > 0)
        return columns;
    columns = LoadEditableFieldsOfTable(table, config);
    for (const QString& field : notByDefault)
        columns.RemoveByKey(JoinTableField(table, field));
    return columns;
}

// A field that the source lacks, as older data versions do, is passed over.
void AddColumnIfMissing(TStuecklistenFelder& target, const TStuecklistenFelder& source, const QString& table,
                        bool isVisible, const QString& field)
{
    const TStuecklistenFeld* found = source.FindByTableField(table, field);
    if (!found || target.IndexOfFieldName(field) >= 0)
        return;
    TStuecklistenFeld column = *found;
    column.isVisible = isVisible;
    target.Add(column);
}

void AddMissing(TStuecklistenFelder& target, const TArvConfig& config, const QString& table, bool isVisible,
                const QStringList& fields)
{
    const TStuecklistenFelder all = BuildPartsListFieldsOfTable(table, config);
    for (const QString& field : fields)
        AddColumnIfMissing(target, all, table, isVisible, field);
}

// Rows of the document tree: their text first, and every field at least hidden.
TStuecklistenFelder NodeColumns(const QString& table, const TArvConfig& config, const QString& key,
                                const QString& textField)
{
    const TStuecklistenFelder chosen = ConfiguredOrEditable(table, config, key);
    const TStuecklistenFelder all = BuildPartsListFieldsOfTable(table, config);
    TStuecklistenFelder columns;
    AddColumnIfMissing(columns, chosen, table, shown, textField);
    AddColumnIfMissing(columns, all, table, shown, textField);
    for (const TStuecklistenFeld& column : chosen)
        AddColumnIfMissing(columns, chosen, table, shown, column.GetFieldName());
    for (const TStuecklistenFeld& column : all)
        AddColumnIfMissing(columns, all, table, hidden, column.GetFieldName());
    return columns;
}

TStuecklistenFelder MaterialColumns(const TArvConfig& config)
{
    TStuecklistenFelder columns = ConfiguredOrEditable(MAT, config, keys::EditMaterials);
    AddMissing(columns, config, MAT, hidden, {MAT::M_MATNR, MAT::M_VER});
    return columns;
}

TStuecklistenFelder DocumentColumns(const TArvConfig& config)
{
    TStuecklistenFelder columns = ConfiguredOrEditable(DOKU, config, keys::EditDocuments, {DOKU::D_SPRACH});
    AddMissing(columns, config, DOKU, hidden, {DOKU::D_SPRACH, DOKU::D_NR, DOKU::D_FILE, DOKU::D_VER});
    for (TStuecklistenFeld& column : columns)
        if (column.key == JoinTableField(DOKU, DOKU::D_TITEL) ||
            column.key == JoinTableField(DOKU, DOKU::D_FILE))
            column.width = std::min(column.width, 50);
    return columns;
}

TStuecklistenFelder DrawingColumns(const TArvConfig& config)
{
    const QStringList variantFields = {POOL::P_SPRACH, POOL::P_USAGE};
    TStuecklistenFelder columns = ConfiguredOrEditable(POOL, config, keys::EditDrawings, variantFields);
    columns.RemoveByKey(JoinTableField(POOL, POOL::P_DATA));
    AddMissing(columns, config, POOL, hidden, {POOL::P_IMAGES, POOL::P_VER});
    AddMissing(columns, config, POOL, shown, variantFields);
    AddMissing(columns, config, POOL, hidden, {POOL::P_IMGTYPE});
    for (TStuecklistenFeld& column : columns)
        if (column.GetFieldName() == POOL::P_DATAWEB || column.GetFieldName() == POOL::P_WEBINFO)
            column.isVisible = false;
    return columns;
}

TStuecklistenFelder ColumnsByTable(const QString& table, const TArvConfig& config)
{
    if (table == DOKULINK)
        return NodeColumns(table, config, keys::EditDocumentLinks, DOKULINK::D_TEXT);
    if (table == KAPITEL)
        return NodeColumns(table, config, keys::EditChapters, KAPITEL::K_TEXT);
    if (table == MAT)
        return MaterialColumns(config);
    if (table == DOKU)
        return DocumentColumns(config);
    if (table == POOL)
        return DrawingColumns(config);
    if (table == POOLENTRY)
        return LoadPoolEntryColumns(config);
    return BuildPartsListFieldsOfTable(table, config);
}

}  // namespace

TStuecklistenFelder LoadEditColumns(const QString& table, const TArvConfig& config, bool allFields)
{
    TStuecklistenFelder columns =
        allFields ? BuildPartsListFieldsOfTable(table, config) : ColumnsByTable(table, config);
    for (TStuecklistenFeld& column : columns)
        column.isEditable = true;
    return columns;
}

TStuecklistenFelder LoadPoolEntryColumns(const TArvConfig& config)
{
    TStuecklistenFelder columns = LoadEditableFieldsOfTable(POOLENTRY, config);
    const TStuecklistenFelder drawingColumns = DrawingColumns(config);
    if (const TStuecklistenFeld* version = drawingColumns.FindByTableField(POOL, POOL::P_VER))
        AddMissing(columns, config, POOLENTRY, version->isVisible, {POOLENTRY::PE_VER});
    return columns;
}

TStuecklistenFelder LoadDokulinkColumns(const TArvConfig& config)
{
    return LoadEditColumns(DOKULINK, config, false);
}

bool IsFieldEditableByFlags(const TArvConfig& config, const QString& table, const QString& field)
{
    const auto description = config.GetDataBaseDescription();
    const TArvDataBaseField* described = description->FindField(table, field);
    return described && described->IsUserField();
}

bool IsEditableField(const TArvConfig& config, const QString& table, const QString& field)
{
    return IsFieldEditableByFlags(config, table, field) ||
           EditableBuiltInFields(table, config.GetDataVersion()).contains(field);
}

TStuecklistenFelder LoadEditableFieldsOfTable(const QString& table, const TArvConfig& config)
{
    TStuecklistenFelder columns;
    for (const TStuecklistenFeld& column : BuildPartsListFieldsOfTable(table, config))
        if (IsEditableField(config, table, column.GetFieldName()))
            columns.Add(column);
    return columns;
}
