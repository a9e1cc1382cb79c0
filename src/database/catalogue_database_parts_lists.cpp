/*
 * Reads parts lists from KATALOG and turns their positions and assembly headers into the texts
 * shown in tables and captions. ReadValues collects the raw values of the wanted fields, following
 * a KATALOG row to its material, price and additional rows; ToTexts then replaces the values of
 * multi-language fields by their texts. For many rows the order is fixed: related rows are read
 * ahead, then values are collected, then texts are read ahead, because each step takes its keys
 * from the one before. Captions use the same path, with fields and pattern from HeadingOf. The
 * price methods at the end share one way of building keys.
 */
#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "configuration/data_versions.h"
#include "configuration/prices.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "database/node_captions.h"
#include "database/text_keys.h"
#include "sql/many_keys.h"

#include <map>

namespace {

TArvKey MaterialKeyOf(const TArvRecord& row)
{
    return {{MAT::M_MATNR, row.GetValue(KATALOG::K_MATNR)}, {MAT::M_VER, row.GetValue(KATALOG::K_MVER)}};
}

// The key of the table's row that belongs to a row of KATALOG; empty for prices, which belong to materials.
TArvKey KeyOfRelatedRow(const QString& table, const TArvRecord& row)
{
    if (table == MAT)
        return MaterialKeyOf(row);
    if (table == INFO)
        return {{INFO::I_VARI, row.GetValue(KATALOG::K_VARI)},
                {INFO::I_VER, row.GetValue(KATALOG::K_VER)},
                {INFO::I_LFDNR, row.GetValue(KATALOG::K_LFDNR)}};
    // Additional data belongs to the part in the row, so the key uses the part's number and
    // version. INFO above belongs to the place in the list and uses the list's number and the
    // running number.
    if (table == ZUSATZ)
        return {{ZUSATZ::Z_VARI, row.GetValue(KATALOG::K_SACH)},
                {ZUSATZ::Z_VER, row.GetValue(KATALOG::K_SVER)}};
    return {};
}

// ReadPrice and ReadRelatedRowsAhead both take their key from here. If they differed, the prices
// read ahead would not be the ones asked for later.
TArvKey CurrentPriceKey(const TArvDbs& dbs, const TArvRecord& material)
{
    return dbs.GetPriceKey({material.GetValue(MAT::M_MATNR), material.GetValue(MAT::M_VER)},
                           GetCurrentCurrency(dbs.GetConfig()), dbs.GetPriceCountry());
}

// The rows of other tables that belong to one row of KATALOG. Each is read when it is first needed.
class TRelatedRows
{
public:
    TRelatedRows(TArvDbs& dbs, TArvKey katalogKey) : m_dbs(dbs), m_katalogKey(std::move(katalogKey)) {}

    // A null pointer leaves the table unknown, so Find reads the row itself later. It does not
    // mean that the row is missing.
    void Give(const QString& table, const TArvRecord* row)
    {
        if (row)
            m_rows[table] = *row;
    }
    const std::optional<TArvRecord>& Find(const QString& table)
    {
        const auto known = m_rows.find(table);
        // A row that was not found is remembered too, so it is looked up just once. Read may call
        // Find again for another table; references into a std::map stay valid when entries are
        // added, which lets callers hold on to the result.
        return (known != m_rows.end() ? known : m_rows.emplace(table, Read(table)).first)->second;
    }

private:
    std::optional<TArvRecord> Read(const QString& table);
    std::optional<TArvRecord> ReadPrice();

    TArvDbs& m_dbs;
    TArvKey m_katalogKey;
    std::map<QString, std::optional<TArvRecord>> m_rows;
};

std::optional<TArvRecord> TRelatedRows::Read(const QString& table)
{
    // Ends the chain of lookups. A price needs the material, the material needs the KATALOG row,
    // and that one is read by its own key.
    if (table == KATALOG)
        return m_dbs.ReadRecord(KATALOG, m_katalogKey);
    if (table == PREISE)
        return ReadPrice();
    const std::optional<TArvRecord>& row = Find(KATALOG);
    const TArvKey key = row ? KeyOfRelatedRow(table, *row) : TArvKey();
    // An empty key means that there is no KATALOG row or that the table is not one of the related
    // ones. It must not reach ReadRecord, where it would name no particular row.
    return key.empty() ? std::nullopt : m_dbs.ReadRecord(table, key);
}

std::optional<TArvRecord> TRelatedRows::ReadPrice()
{
    const std::optional<TArvRecord>& material = Find(MAT);
    if (!material)
        return std::nullopt;
    // A material can have several prices for one currency and country. The first one to pass the
    // filter is shown; if none does, the position counts as having no price.
    for (const TArvRecord& price : m_dbs.ReadRecords(PREISE, CurrentPriceKey(m_dbs, *material)))
        if (m_dbs.GetFilter().RecordPasses(PREISE, price))
            return price;
    return std::nullopt;
}

using TValues = std::vector<std::optional<QString>>;

// None where the row that should be there is missing. A part need not have a price.
TValues ReadValues(TArvDbs& dbs, const TStuecklistenFelder& fields, const TPartsListPosition& position)
{
    TRelatedRows ofPosition(dbs, PositionKey(position.key));
    ofPosition.Give(KATALOG, position.katalogRow);
    ofPosition.Give(MAT, position.materialRow);
    ofPosition.Give(PREISE, position.priceRow);
    // Costs no read unless a usage field is among the fields. Those take their values from the
    // header of the assembly instead of from the position.
    TRelatedRows ofHeader(dbs, AssemblyHeaderKey(position.key.assembly));

    TValues values;
    for (const TStuecklistenFeld& field : fields) {
        const QString table = field.GetTableName();
        const QString name = field.GetFieldName();
        // A missing material gives none, which callers may show as their emptyText, for example
        // "-". A missing price gives an empty string and stays blank even then.
        if (const auto& row = (field.isUsageField ? ofHeader : ofPosition).Find(table))
            values.emplace_back(row->GetValue(name));  // nothing for a field that the database lacks
        else if (table == KATALOG || table == MAT || table == INFO || table == ZUSATZ)
            values.emplace_back(std::nullopt);
        else
            values.emplace_back(QString());
    }
    return values;
}

// What ReadValues needs of the tables beside KATALOG. The positions have their rows of that.
void ReadRelatedRowsAhead(TArvDbs& dbs, const TStuecklistenFelder& fields,
                          const std::vector<TPartsListPosition>& positions)
{
    // Usage fields are left out because they are answered from the header's rows, not from those
    // of the positions.
    const auto isShown = [&](const QString& table) {
        return std::ranges::any_of(fields, [&](const TStuecklistenFeld& field) {
            return !field.isUsageField && field.GetTableName() == table;
        });
    };
    // Collects one key for each position and skips empty ones, which stand for nothing to read.
    const auto readAhead = [&](const QString& table, const auto& keyOf) {
        std::vector<TArvKey> keys;
        for (const TPartsListPosition& position : positions)
            if (TArvKey key = keyOf(position); !key.empty())
                keys.push_back(std::move(key));
        ReadAhead(dbs, table, std::move(keys));
    };
    // MAT is fetched for prices as well, even if no material field is shown, since the price key
    // is made from the material row. It must come before the prices below.
    for (const QString& table : {MAT, INFO, ZUSATZ})
        if (isShown(table) || (table == MAT && isShown(PREISE)))
            readAhead(table, [&](const TPartsListPosition& position) {
                // A position that brings its material row needs no second read. Otherwise
                // katalogRow is dereferenced, so positions given to this function must have it
                // set.
                return table == MAT && position.materialRow ? TArvKey()
                                                            : KeyOfRelatedRow(table, *position.katalogRow);
            });
    if (isShown(PREISE))
        readAhead(PREISE, [&](const TPartsListPosition& position) {
            // Reads singly only for positions without a material row of their own, and asks for
            // the same key that was read ahead above.
            const auto material =
                position.materialRow ? *position.materialRow : dbs.ReadMaterialOfRow(*position.katalogRow);
            return material ? CurrentPriceKey(dbs, *material) : TArvKey();
        });
}

// A language fixed in the field wins over the one the caller asked for.
QString LanguageOf(const TStuecklistenFeld& field, const QString& language)
{
    return field.language.isEmpty() ? language : field.language;
}

// The values of one row beside the fields they belong to; values[i] is the value of field i.
struct TRowValues
{
    // Only a reference, so the fields must outlive this object and must not move in memory.
    const TStuecklistenFelder& fields;
    TValues values;
};

// Looks at many rows at once and asks for their texts in one go. Empty values have no text to look
// up and are skipped, as are missing ones. The language is chosen as in ToTexts, so that the later
// lookups meet the same keys.
void ReadTextsAhead(TArvDbs& dbs, const QString& language, const std::vector<TRowValues>& rows)
{
    std::vector<TArvKey> keys;
    for (const auto& [fields, values] : rows)
        for (int i = 0; i < fields.Count(); ++i)
            if (const TStuecklistenFeld& field = fields.GetItem(i);
                field.isMultiLanguage && !values[size_t(i)].value_or(QString()).isEmpty())
                keys.push_back(WithLanguage(KeyOfTexts(dbs.GetConfig(), field.key, *values[size_t(i)]),
                                            LanguageOf(field, language)));
    ReadAhead(dbs, SPRACHE, std::move(keys));
}

QStringList ToTexts(TArvDbs& dbs, const QString& language, const TRowValues& row, const QString& emptyText)
{
    QStringList texts;
    for (const std::optional<QString>& value : row.values) {
        // The number of texts so far is the index of the current field, so each pass must add
        // exactly one text.
        const TStuecklistenFeld& field = row.fields.GetItem(int(texts.size()));
        // A missing value becomes emptyText even in a multi-language field, without a lookup.
        texts += value && field.isMultiLanguage ? dbs.GetText(field.key, LanguageOf(field, language), *value)
                                                : value.value_or(emptyText);
    }
    return texts;
}

// In one pass, so that a "%1" in a value stays what it is. "%12" is the twelfth value if there is one.
QString FillPlaceholders(const QString& pattern, const QStringList& values, bool keepsEmptyOnes)
{
    QString text;
    for (qsizetype at = 0; at < pattern.size();) {
        const QStringView rest = QStringView(pattern).sliced(at);
        const auto placeholder = [](qsizetype number) { return "%" + QString::number(number); };
        // Counts down from the highest number, so the longest match wins. With twelve values "%12"
        // is the twelfth; with three values it is the first value followed by "2".
        qsizetype number = rest.startsWith(u'%') ? values.size() : 0;
        while (number > 0 && !rest.startsWith(placeholder(number)))
            --number;
        // A percent sign without a matching value is copied as an ordinary character.
        const QString piece = number > 0 ? placeholder(number) : QString(pattern[at]);
        // If empty ones are kept, the placeholder itself stays in the text, such as "%2" when the
        // second value is empty.
        const bool isFilled = number > 0 && !(keepsEmptyOnes && values[number - 1].isEmpty());
        text += isFilled ? values[number - 1] : piece;
        // Moves on by the length read from the pattern, not by that of the value put in. The
        // pattern "%1 (%2)" with "A1" and "Bolt" thus gives "A1 (Bolt)".
        at += piece.size();
    }
    return text;
}

struct THeading
{
    QString pattern;
    TStuecklistenFelder fields;  // for its placeholders
};

THeading HeadingOf(const TArvConfig& config, const TArvRecord& header, const TNodeCaptionOptions& options)
{
    // Held until the end of the function, because level may point into it.
    const auto configured = config.GetStuecklistenDescription();
    const TEbenenDaten* level = (options.description ? options.description : configured.get())
                                    ->GetLevel(header.GetValue(KATALOG::K_EBENE));
    const QString language =
        options.captionLanguage.isEmpty() ? config.GetViewerLanguage() : options.captionLanguage;

    // This language chooses the wording of the pattern only; the language of the values is given
    // separately when the texts are read.
    THeading heading = {level ? level->headingText.GetTextOrOther(language) : QString(), {}};
    QStringList keys = level ? level->headingFields : QStringList();
    // Pattern and fields are replaced together, since the configured fields belong to the
    // configured placeholders. The caption then shows the material number with the material text
    // in brackets.
    if (heading.pattern.isEmpty()) {
        heading.pattern = "%1 (%2)";
        keys = {JoinTableField(MAT, MAT::M_MATNR), JoinTableField(MAT, MAT::M_TEXTNR)};
    }
    const auto tables = config.GetDataBaseDescription();
    for (const QString& key : keys) {
        const TArvDataBaseField* described = tables->FindFieldByKey(key);
        // A field that the description lacks is treated as having a single language, so its value
        // is shown as it is.
        heading.fields.Add({.key = key, .isMultiLanguage = described && described->isMultiLanguage});
    }
    return heading;
}

}  // namespace

std::optional<TArvRecord> TArvDbs::ReadAssemblyHeader(const TAssemblyKey& assembly)
{
    return ReadRecord(KATALOG, AssemblyHeaderKey(assembly));
}

bool TArvDbs::AssemblyHeaderExists(const TAssemblyKey& assembly)
{
    return ReadAssemblyHeader(assembly).has_value();
}

QString TArvDbs::GetAssemblyLevel(const TAssemblyKey& assembly)
{
    // This key covers the whole list, while the header is one row of it. The header is asked
    // first, and without any row the level is empty.
    const TArvKey key = PartsListKey(assembly);
    std::optional<TArvRecord> row = ReadAssemblyHeader(assembly);
    // Any position tells it. Only an update, or a first one that is hidden, makes us read them all.
    if (!row && !IsUpdateDataBaseActive())
        if (const TArvDbsQuery first = OpenRangeQuery(KATALOG, key, key, {}, 1); !first.Eof())
            row = first.ReadQueryRecord();
    if (!row)
        row = ReadRecord(KATALOG, key);
    return row ? row->GetValue(KATALOG::K_EBENE) : QString();
}

// Tells whether the item stands in the parts list of the assembly, at whatever position.
bool TArvDbs::KatalogRowExists(const TAssemblyKey& item, const TAssemblyKey& assembly)
{
    return ReadRecord(KATALOG, {{KATALOG::K_VARI, assembly.number},
                                {KATALOG::K_VER, assembly.version},
                                {KATALOG::K_SACH, item.number},
                                {KATALOG::K_SVER, item.version}})
        .has_value();
}

TPartsList TArvDbs::ReadPartsList(const TAssemblyKey& assembly, bool keepHeader, bool useFilter)
{
    TArvRecords rows = ReadRecords(KATALOG, PartsListKey(assembly));
    // Stays unset if there is no header, which differs from a header whose level is empty. Only
    // the first case takes the level from a position.
    std::optional<QString> level;
    // The header is looked for before rows are deleted or filtered, so its level is known even if
    // the caller does not want the row.
    if (const auto header = std::ranges::find_if(rows, IsAssemblyHeaderRow); header != rows.end()) {
        level = header->GetValue(KATALOG::K_EBENE);
        TArvRecords found;
        found.Add(*header);
        // Keeps the header under the same key that ReadAssemblyHeader uses, as the first row for
        // that key, since the list has already brought it along.
        GetRowMemory().Keep(KATALOG, AssemblyHeaderKey(assembly), TRowMemory::FirstRow, found);
    }
    if (!keepHeader)
        rows.DeleteIf(IsAssemblyHeaderRow);
    if (useFilter)
        FilterPositions(rows);
    // Comes after the filter, so the level is that of the first position left. A list with neither
    // header nor positions has an empty level.
    if (!level && rows.Count() > 0)
        level = rows.GetRecord(0).GetValue(KATALOG::K_EBENE);
    return {level.value_or(QString()), std::move(rows)};
}

std::optional<TArvRecord> TArvDbs::ReadMaterialOfRow(const TArvRecord& row)
{
    return ReadRecord(MAT, MaterialKeyOf(row));
}

// Gives one entry for each row, in the order of the rows and empty where there is no material.
// FilterPositions and GetNodeCaptions match the two by index.
std::vector<std::optional<TArvRecord>> TArvDbs::ReadMaterialsOfRows(std::span<const TArvRecord> rows)
{
    std::vector<TArvKey> keys;
    std::ranges::transform(rows, std::back_inserter(keys), MaterialKeyOf);
    return ReadRecordOfEach(*this, MAT, keys);
}

bool TArvDbs::PassesMaterialFilter(const TArvRecord& row)
{
    // The material is read only when a filter is active. A row without a material is tested as an
    // empty record, so the filter decides about it too.
    return !IsFilterActive() || m_filter.RecordPasses(MAT, ReadMaterialOfRow(row).value_or(TArvRecord()));
}

void TArvDbs::FilterPositions(TArvRecords& rows)
{
    // Goes first, so that materials are read only for the rows it leaves.
    m_filter.FilterRecords(KATALOG, rows);
    // Without a filter field in MAT the materials cannot change the result, and reading them is
    // spared.
    if (m_filter.GetFilterFields(GetConfig(), {MAT}).isEmpty())
        return;
    const auto materials = ReadMaterialsOfRows(rows);
    // Runs in step with the rows: materials[0] belongs to the first row left by the filter above.
    // This needs DeleteIf to visit each row once and in order.
    size_t next = 0;
    rows.DeleteIf([&](const TArvRecord&) {
        return !m_filter.RecordPasses(MAT, materials[next++].value_or(TArvRecord()));
    });
}

// Returns the values as stored, without looking up texts. For a multi-language field this is the
// key of the text, where GetPartsListRowTexts gives the text itself.
QStringList TArvDbs::FillPartsListValues(const TStuecklistenFelder& fields,
                                         const TPartsListPosition& position, const QString& emptyText)
{
    QStringList values;
    for (const std::optional<QString>& value : ReadValues(*this, fields, position))
        values += value.value_or(emptyText);
    return values;
}

QStringList TArvDbs::GetPartsListRowTexts(const QString& language, const TStuecklistenFelder& fields,
                                          const TPartsListPosition& position, const QString& emptyText)
{
    return ToTexts(*this, language, {fields, ReadValues(*this, fields, position)}, emptyText);
}

std::vector<QStringList> TArvDbs::GetPartsListTexts(const QString& language,
                                                    const TStuecklistenFelder& fields,
                                                    const std::vector<TPartsListPosition>& positions)
{
    // Must live until the texts are made, so that the rows read ahead are still there when they
    // are asked for one by one.
    const TKeepRows keep(*this);
    ReadRelatedRowsAhead(*this, fields, positions);
    std::vector<TRowValues> rows;
    for (const TPartsListPosition& position : positions)
        rows.push_back({fields, ReadValues(*this, fields, position)});
    // Has to wait for the values, because a text is looked up by the value of its field.
    ReadTextsAhead(*this, language, rows);
    std::vector<QStringList> texts;
    for (const TRowValues& row : rows)
        texts.push_back(ToTexts(*this, language, row, {}));
    return texts;
}

QString TArvDbs::GetNodeCaption(const TAssemblyKey& assembly, const QString& textLanguage,
                                const TNodeCaptionOptions& options)
{
    // A header handed in by the caller spares the read. If there is none either way, the caption
    // is empty.
    const std::optional<TArvRecord> header = options.header ? *options.header : ReadAssemblyHeader(assembly);
    if (!header)
        return {};
    const auto [pattern, fields] = HeadingOf(GetConfig(), *header, options);
    // The header row takes the place of a position here, so the fields of the heading are read
    // from it and from its material.
    const QStringList texts = GetPartsListRowTexts(
        textLanguage, fields, {{assembly, header->GetValue(KATALOG::K_LFDNR)}, &*header});
    return FillPlaceholders(pattern, texts, options.keepsEmptyPlaceholders);
}

QStringList GetNodeCaptions(TArvDbs& dbs, const std::vector<TArvRecord>& headers, const QString& textLanguage)
{
    const TKeepRows keep(dbs);
    const auto materials = dbs.ReadMaterialsOfRows(headers);
    // Filled completely before rows is built. The rows refer to the fields in here, and a later
    // push_back could move them.
    std::vector<THeading> headings;
    for (const TArvRecord& header : headers)
        headings.push_back(HeadingOf(dbs.GetConfig(), header, {}));
    std::vector<TRowValues> rows;
    for (size_t i = 0; i < headers.size(); ++i) {
        // Points into headers and materials, which both outlast the loop. A missing material is
        // passed as null and looked up again if a field needs it.
        const TPartsListPosition position = {PositionOfRow(headers[i]), &headers[i],
                                             materials[i] ? &*materials[i] : nullptr};
        rows.push_back({headings[i].fields, ReadValues(dbs, headings[i].fields, position)});
    }
    ReadTextsAhead(dbs, textLanguage, rows);
    QStringList captions;
    // The number of captions so far is the index of the matching heading. Empty placeholders are
    // always removed here, as there are no options to keep them.
    for (const TRowValues& row : rows)
        captions += FillPlaceholders(headings[size_t(captions.size())].pattern,
                                     ToTexts(dbs, textLanguage, row, {}), false);
    return captions;
}

void ReadCaptionsAhead(TArvDbs& dbs, const QList<TAssemblyKey>& assemblies, const QString& textLanguage)
{
    std::vector<TArvKey> keys;
    std::ranges::transform(assemblies, std::back_inserter(keys), AssemblyHeaderKey);
    std::vector<TArvRecord> headers;
    // Assemblies without a header are dropped, so the headers no longer line up with the
    // assemblies.
    for (const std::optional<TArvRecord>& header : ReadRecordOfEach(dbs, KATALOG, keys))
        if (header)
            headers.push_back(*header);
    // The captions are not used; the call is made for the rows and texts it reads on the way.
    GetNodeCaptions(dbs, headers, textLanguage);
}

// Empty if the data version knows no countries or if the configuration turns them off.
QString TArvDbs::GetPriceCountry() const
{
    const bool haveCountries = GetConfig().GetDataVersion() >= firstWith::PriceCountries &&
                               !GetConfig().Read(keys::PricesWithoutCountry);
    return haveCountries ? StoredPriceCountry(GetConfig().Read(keys::PriceCountry)) : QString();
}

QString TArvDbs::GetPositionPrice(const TPositionKey& position)
{
    const std::optional<TArvRecord> row = ReadRecord(KATALOG, PositionKey(position));
    if (!row)
        return {};
    // Takes the price by its key without asking the filter, unlike the price column of a parts
    // list. No row or no price gives an empty text.
    const auto price =
        ReadPriceRecord(MaterialOfRow(*row), GetCurrentCurrency(GetConfig()), GetPriceCountry());
    return price ? price->GetValue(PREISE::P_PREIS) : QString();
}

static TArvKey PriceListKey(const TArvConfig& config, const QString& currency, const QString& country)
{
    TArvKey key = {{PREISE::P_WKZ, currency}};
    // Before this data version the key must not name the country field, and the country given is
    // ignored. A country from GetPriceCountry has already been through StoredPriceCountry, so that
    // function is applied twice and must leave its own results unchanged.
    if (config.GetDataVersion() >= firstWith::PriceCountries)
        key.push_back({PREISE::P_IDKEY, StoredPriceCountry(country)});
    return key;
}

bool TArvDbs::HasPrices(const QString& currency, const QString& country)
{
    // The key names no material, so one price of whatever material is enough.
    return RecordExists(PREISE, PriceListKey(GetConfig(), currency, country));
}

TArvKey TArvDbs::GetPriceKey(const TMaterialKey& material, const QString& currency,
                             const QString& country) const
{
    TArvKey key = {{PREISE::P_MATNR, material.number}, {PREISE::P_MVER, material.version}};
    // The material comes first, then currency and country, the latter only if the data version has
    // it.
    std::ranges::copy(PriceListKey(GetConfig(), currency, country), std::back_inserter(key));
    return key;
}

std::optional<TArvRecord> TArvDbs::ReadPriceRecord(const TMaterialKey& material, const QString& currency,
                                                   const QString& country)
{
    return ReadRecord(PREISE, GetPriceKey(material, currency, country));
}

TArvRecords TArvDbs::ReadPriceRecords(const TMaterialKey& material, const QString& currency,
                                      const QString& country)
{
    // Returns the matching prices unfiltered, where ReadPriceRecord gives a single one for the
    // same key.
    return ReadRecords(PREISE, GetPriceKey(material, currency, country));
}
