/*
 * Writes the configuration of the demo catalogue from sample tables. ApplySettings writes the
 * single keys of one project, and DescribeCatalogue the fields, the parts lists and the countries.
 * Both work under a TUpdateGuard whose Commit comes last, so an exception from a bad row leaves
 * before it is reached. Pictures that a setting or an icon needs are made on the way by
 * StorePicture, which hands back the path to be written.
 */
#include "builder/sample_pictures.h"
#include "builder/steps.h"
#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "configuration/parts_list_description_io.h"
#include "configuration/prices.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "foundation/text/field_keys.h"

#include <QDir>

namespace {

QString StorePicture(const TSamples& samples, const TArvConfig& config, const QString& name)
{
    // The folder belongs to the configuration, so the picture lies beside the catalogue that
    // refers to it. mkpath does nothing when it is already there.
    const QString folder = config.FolderOfKey({}) + "/Pictures/";
    QDir().mkpath(folder);
    WriteTextToFile(folder + name, MakePicture(samples, name));
    return folder + name;
}

TArvMultiSprache InDemoLanguages(const QStringList& texts)
{
    TArvMultiSprache result;
    // Missing languages get the first text: "Teil|Part" gives Teil for DE, Part for EN, and Teil
    // again for US and FR. The list must not be empty, because first() is evaluated each time;
    // split, which one caller uses, gives at least one element.
    for (int i = 0; i < demoLanguages.size(); ++i)
        result.SetText(demoLanguages[i], texts.value(i, texts.first()));
    return result;
}

void ApplySetting(const TSamples& samples, const TArvRecord& setting, TArvConfig& config)
{
    // The key may name an attribute behind "@": "A/B@c" writes attribute c of the key A/B. Without
    // "@" the attribute is empty and the type alone decides.
    const QString key = setting.GetValue("key").section(u'@', 0, 0);
    const QString attribute = setting.GetValue("key").section(u'@', 1);
    const QString type = setting.GetValue("type");
    const QString value = setting.GetValue("value");
    // Attributes are told apart first. They are flags or plain strings, so with an attribute each
    // type other than "flag" is stored as text.
    if (!attribute.isEmpty() && type == "flag")
        config.WriteAttributeBool(key, attribute, TextToBool(value));
    else if (!attribute.isEmpty())
        config.WriteAttribute(key, attribute, value);
    else if (type == "text")
        config.WriteString(key, value);
    else if (type == "number")
        config.WriteInteger(key, value.toInt());
    else if (type == "flag")
        config.WriteBool(key, TextToBool(value));
    else if (type == "list")
        config.WriteStringList(key, value.split(u'|'));
    else if (type == "texts")
        config.WriteMultiSprache(key, InDemoLanguages(value.split(u'|')));
    else if (type == "path")
        config.WritePath(key, config.FolderOfKey({}) + u'/' + value);
    else if (type == "picture")
        config.WritePath(key, StorePicture(samples, config, value));
    else if (type == "secret")
        config.WriteEncryptedString(key, value, 1);
    else
        throw NqException(key + " has the unknown type " + type);
}

void DescribeFields(const TSamples& samples, TArvConfig& config)
{
    TArvDataBaseDescription description = config.BuildDataBaseDescription();
    description.SetKindLength(TLengthClass::ShortText, 31);  // a link to an assembly is "K_VARI||K_VER"
    description.SetKindLength(TLengthClass::LongText, 100);
    for (const TArvRecord& row : samples.Rows("fields.tsv")) {
        const TTableField name = SplitTableField(row.GetValue("field"));
        // A row with a length goes through AddField first. One with none, or with 0, has to name a
        // field that the description already knows, else the check below throws.
        if (const int length = row.GetValue("length").toInt())
            description.AddField(name.table, {name.field, length});
        if (!description.FindField(name.table, name.field))
            throw NqException("There is no field " + row.GetValue("field"));
        TArvDataBaseField& field = *description.tables.Find(name.table)->fields.Find(name.field);
        // An empty type cell leaves the data type as it is.
        if (!row.GetValue("type").isEmpty())
            field.SetDataType(TDataType(row.GetValue("type").toInt()));
        if (auto* price = std::get_if<TPriceTypeConfig>(&field.typeConfig))
            price->priceShowCurrSymbol = true;  // there are two currencies
        // The two are or-ed, so a row can make a field multilingual but can't take that from a
        // field which is so already.
        field.isMultiLanguage |= row.GetField("translated").AsBoolean();
        field.captions = TextsOf(row, "caption");
    }
    config.WriteDataBaseDescription(description);
}

QMap<QString, TStuecklistenFelder> ReadColumnLists(const TSamples& samples)
{
    QMap<QString, TStuecklistenFelder> lists;
    for (const TArvRecord& row : samples.Rows("columns.tsv")) {
        // The cell is a set of words: "list hint" makes a column visible, exports it and puts it
        // into links and flyer, but leaves it out of the related information.
        const QStringList shown = row.GetValue("shown").split(u' ');
        // The first row of a list creates its entry; later ones add their columns in the order of
        // the file.
        TStuecklistenFelder& list = lists[row.GetValue("list")];
        list.keyField = JoinTableField(KATALOG, KATALOG::K_POS);
        list.Add({.key = row.GetValue("field"),
                  .width = row.GetValue("width").toInt(),
                  .isStandardWidth = false,
                  .isVisible = shown.contains("list"),
                  .isInLinks = shown.contains("hint"),
                  .isInFlyer = shown.contains("hint"),
                  .isInRelatedInfo = shown.contains("info"),
                  .isInExport = shown.contains("list"),
                  .isMandatory = shown.contains("mandatory"),
                  .isEditable = shown.contains("editable"),
                  .isAccumulated = shown.contains("summed")});
    }
    return lists;
}

TEbenenDaten MakeLevel(const QString& name, const QStringList& texts, const TStuecklistenFelder& columns)
{
    // Red is the lowest byte: 0xF3E8D9 has blue 243, green 232 and red 217.
    constexpr int atRest = 0xF3E8D9;  // blue, green, red
    constexpr int marked = 0xF0C68C;
    return {.name = name,
            .text = InDemoLanguages(texts),
            .fields = columns,
            .headingText = InDemoLanguages({"%1"}),
            .headingFields = {JoinTableField(MAT, MAT::M_TEXTNR)},
            .sortField = JoinTableField(KATALOG, KATALOG::K_POS),
            .sheetIndexField = JoinTableField(KATALOG, "K_SHEET"),
            .icon = {},
            .linkColors = {atRest, marked, atRest, marked}};
}

void DescribeLists(const TSamples& samples, TArvConfig& config)
{
    // Each list that a level or a variant uses is taken out of the map, so that the loop at the
    // end writes just those left over, with their names as keys.
    QMap<QString, TStuecklistenFelder> lists = ReadColumnLists(samples);
    TStuecklistenDescription description = {
        .levels = {MakeLevel("Overview", {"Übersicht", "Overview", "Overview", "Vue d’ensemble"},
                             lists.take("Overview")),
                   MakeLevel("Assembly", {"Baugruppe", "Assembly", "Assembly", "Ensemble"},
                             lists.take("Assembly"))},
        .standardLevel = "Assembly"};
    config.WriteStuecklistenDescription(description);

    // A variant differs in the columns of the last level, "Assembly". The whole description is
    // written while EditVariant holds the name, which is cleared afterwards so that later writes
    // don't count for the variant.
    const auto addVariant = [&](const QString& name) {
        description.levels.back().fields = lists.take(name);
        config.AddVariant(name);
        config.EditVariant = name;
        config.WriteStuecklistenDescription(description);
        config.EditVariant.clear();
    };
    addVariant("Kurz");
    // The icons are set between the two variants, so "Lang" has them, while "Kurz" and the
    // description written before any variant do not.
    description.levels.front().icon = StorePicture(samples, config, "overview.png");
    description.levels.back().icon = StorePicture(samples, config, "assembly.png");
    addVariant("Lang");

    for (const auto& [key, columns] : lists.asKeyValueRange())
        WriteStuecklistenFelder(config, key, columns);
}

void DescribeCountries(const TSamples& samples, TArvConfig& config)
{
    TLandCodeRecs countries;
    for (const TArvRecord& row : samples.Rows("countries.tsv"))
        countries.Add({.land = row.GetValue("country"),
                       .wkz = row.GetValue("currency"),
                       .text = row.GetValue("no price"),
                       .spk = row.GetValue("language"),
                       .countryTxt = TextsOf(row, "name"),
                       .taxRate = row.GetField("tax").AsFloat()});
    countries.SaveToConfig(config, landCodesKey);
}

}  // namespace

void ApplySettings(const TSamples& samples, const QString& project, TArvConfig& config)
{
    TUpdateGuard batch(config);
    // Order matters where a key is repeated: the rows of the corners come last and are written
    // over those of the catalogue.
    for (const TArvRecord& setting : samples.Rows("settings/" + project + ".tsv"))
        ApplySetting(samples, setting, config);
    batch.Commit();
}

void DescribeCatalogue(const TSamples& samples, TArvConfig& config)
{
    TUpdateGuard batch(config);
    DescribeFields(samples, config);
    DescribeLists(samples, config);
    DescribeCountries(samples, config);
    batch.Commit();
}
