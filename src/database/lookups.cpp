/*
 * The functions answer from rows and settings that they read through the database or the
 * configuration passed in. They keep nothing between calls. A drawing goes from a row of IMAGES
 * through DrawingOfSheet to a key, with which GetPoolImageInfo and GetDrawingFileName look it up
 * in POOL. Query rows depend on the field list: ReadQueryRowIntoRecord needs the fields in the
 * order of the query's columns.
 */
#include "database/lookups.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/text/translation.h"

namespace {

// The bits of one row; the caller joins those of all rows with "or". A row in a third language
// adds 0. When the wanted language is empty too, a 3D row without a language sets both bits, 2 + 1
// = 3.
int VariantsOf(const TArvRecord& row, const QString& wantedLanguage)
{
    const QString language = row.GetValue(POOL::P_SPRACH);
    const bool isSpatial = row.GetValue(POOL::P_USAGE) == usage3D;
    int variants = 0;
    if (language.isEmpty())
        variants |= isSpatial ? TPoolImageInfo::Spatial : TPoolImageInfo::Flat;
    if (language == wantedLanguage)
        variants |= isSpatial ? TPoolImageInfo::SpatialInLanguage : TPoolImageInfo::FlatInLanguage;
    return variants;
}

}  // namespace

QString GetAssemblyCaption(TArvDbs& dbs, const TAssemblyKey& assembly, const QString& language,
                           const TAssemblyKey& top)
{
    if (IsCatalogueRoot(assembly))
        return TranslateText(wholeCatalogueCaption);
    const QString caption = dbs.GetNodeCaption(assembly, language);
    if (!caption.isEmpty())
        return caption;
    // A tree may begin at an assembly below the root. Without a caption, that one still stands for
    // the whole catalogue.
    return assembly == top ? TranslateText(wholeCatalogueCaption) : assembly.number;
}

QString GetNodeCaptionByKeys(TArvDbs& dbs, const TAssemblyKey& assembly, const QString& language,
                             const QString& defaultText, const TStuecklistenDescription* description)
{
    if (IsCatalogueRoot(assembly))
        return defaultText;
    // Only a missing header leads to the default text. What GetNodeCaption gives for an existing
    // one is returned as it is, even if empty.
    const std::optional<TArvRecord> header = dbs.ReadAssemblyHeader(assembly);
    return header ? dbs.GetNodeCaption(assembly, language, {.description = description, .header = &*header})
                  : defaultText;
}

TArvRecords ReadSheetsOfAssembly(TArvDbs& dbs, const TAssemblyKey& assembly, bool useFilter)
{
    TArvRecords sheets =
        dbs.ReadRecords(IMAGES, {{IMAGES::I_TIFFNAME, assembly.number}, {IMAGES::I_VER, assembly.version}});
    if (useFilter)
        dbs.GetFilter().FilterRecords(IMAGES, sheets);
    // Natural order puts sheet 2 before sheet 10; compared as plain text, "10" would come first
    // and the sheets would be counted wrongly.
    sheets.SortByKinds({{IMAGES::I_BLATT, TSortKind::Natural}});
    return sheets;
}

TDrawingKey DrawingOfSheet(const TArvRecord& sheet, const QString& language)
{
    return {sheet.GetValue(IMAGES::I_IMAGES), sheet.GetValue(IMAGES::I_PVER), language};
}

TPoolImageInfo GetPoolImageInfo(TArvDbs& dbs, const TDrawingKey& wanted)
{
    const TArvRecords rows = dbs.ReadRecords(POOL, wanted.InAllVariants());
    TPoolImageInfo info;
    // Without pool entries there are no variants to choose from: the first row gives the type, and
    // the variants stay 0.
    if (!HasPoolEntries(dbs.GetConfig())) {
        if (rows.Count() > 0)
            info.imageType = rows.GetRecord(0).GetValue(POOL::P_IMGTYPE);
        return info;
    }
    for (const TArvRecord& row : rows)
        info.variants |= VariantsOf(row, wanted.language);

    // From the best fit to the worst. If no usage and "de" are wanted, and the rows are 3D without
    // a language and flat in "fr", the first four choices fail and the fifth finds the 3D row.
    const std::pair<QString, QString> choices[] = {{wanted.usage, wanted.language},
                                                   {wanted.usage, {}},
                                                   {{}, wanted.language},
                                                   {usage3D, wanted.language},
                                                   {usage3D, {}}};
    for (const auto& [usage, language] : choices)
        if (const int found = rows.IndexOfValues({{POOL::P_USAGE, usage}, {POOL::P_SPRACH, language}});
            found >= 0)
            return {info.variants, usage, language, rows.GetRecord(found).GetValue(POOL::P_IMGTYPE)};
    // What is left are rows with some other usage. They give only their image type; usage and
    // language stay empty in the result.
    for (const QString& language : {wanted.language, QString()})
        if (const int found = rows.IndexOfValues({{POOL::P_SPRACH, language}}); found >= 0)
            return {info.variants, {}, {}, rows.GetRecord(found).GetValue(POOL::P_IMGTYPE)};
    return info;
}

QString GetDrawingFileName(TArvDbs& dbs, const TDrawingKey& drawing, const QString& extension,
                           const QString& folder)
{
    QString type = extension;
    if (extension == u"?") {
        const std::optional<TArvRecord> row = dbs.ReadRecord(POOL, drawing.InPool(dbs.GetConfig()));
        // The type comes from the data and becomes part of a file name, so characters that a name
        // can't have are replaced. Without a row it stays empty and ends up as "tif" below.
        type = row ? ReplaceInvalidFileNameChars(row->GetValue(POOL::P_IMGTYPE)) : QString();
    }
    return MakeRandomFileName(folder.isEmpty() ? GetWritableTempDir() : folder,
                              type.isEmpty() ? "tif" : type);
}

TStuecklistenFelder BuildPartsListFieldsOfTable(const QString& table, const TArvConfig& config)
{
    const auto description = config.GetDataBaseDescription();
    TStuecklistenFelder fields;
    // A table that the description doesn't know gives an empty list.
    if (const TArvDataBaseTable* described = description->FindTable(table))
        for (const TArvDataBaseField& field : described->fields)
            if (field.DataType() != TDataType::Binary)
                fields.Add({.key = JoinTableField(table, field.Name()),
                            .caption = field.captions,
                            .width = field.Length(),
                            .language = field.isMultiLanguage ? config.GetDatabaseLanguage() : QString(),
                            .isMultiLanguage = field.isMultiLanguage});
    return fields;
}

bool IsTextFieldKind(const TArvConfig& config, const QString& table, const QString& field)
{
    const auto description = config.GetDataBaseDescription();
    const TArvDataBaseField* described = description->FindField(table, field);
    return described &&
           (described->DataType() == TDataType::LongText || described->DataType() == TDataType::Pictures);
}

TArvRecord ReadQueryRowIntoRecord(const TArvDbsQuery& query, const QString& table,
                                  const TStuecklistenFelder& fields)
{
    // The dot belongs to the prefix: for table "A", "A.X" is stored as "X", while "AB.X" is left
    // out.
    const QString prefix = table + u'.';
    TArvRecord record;
    for (int i = 0; i < fields.Count(); ++i)
        if (const QString& key = fields.GetItem(i).key; key.startsWith(prefix))
            record.SetValue(key.mid(prefix.size()), query.ReadQueryFieldByIndex(i));
    return record;
}

void FilterRecordsIfActive(TArvDbs& dbs, const QString& table, TArvRecords& records)
{
    dbs.GetFilter().FilterRecords(table, records);
}

// One more than the highest number, so gaps stay: 1, 2 and 5 give 6. An order without lines begins
// with 1, and text that isn't a number counts as 0.
int NextOrderLineNumber(TArvDbs& dbs, const QString& orderId, const QString& user)
{
    int last = 0;
    for (const TArvRecord& line : dbs.ReadOrderRecords(false, user, orderId))
        last = std::max(last, line.GetValue(BESTELL::B_LFDNR).toInt());
    return last + 1;
}
