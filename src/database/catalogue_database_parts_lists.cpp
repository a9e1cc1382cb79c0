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

// The rows of other tables that belong to one row of KATALOG. Each is read when it is first needed.
class TRelatedRows
{
public:
    TRelatedRows(TArvDbs& dbs, TArvKey katalogKey) : m_dbs(dbs), m_katalogKey(std::move(katalogKey)) {}

    void Give(const QString& table, const TArvRecord* row)
    {
        if (row)
            m_rows[table] = *row;
    }
    const std::optional<TArvRecord>& Find(const QString& table)
    {
        const auto known = m_rows.find(table);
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
    if (table == KATALOG)
        return m_dbs.ReadRecord(KATALOG, m_katalogKey);
    if (table == PREISE)
        return ReadPrice();
    const std::optional<TArvRecord>& row = Find(KATALOG);
    if (row && table == MAT)
        return m_dbs.ReadMaterialOfRow(*row);
    if (row && table == INFO)
        return m_dbs.ReadRecord(INFO, {{INFO::I_VARI, row->GetValue(KATALOG::K_VARI)},
                                       {INFO::I_VER, row->GetValue(KATALOG::K_VER)},
                                       {INFO::I_LFDNR, row->GetValue(KATALOG::K_LFDNR)}});
    if (row && table == ZUSATZ)
        return m_dbs.ReadRecord(ZUSATZ, {{ZUSATZ::Z_VARI, row->GetValue(KATALOG::K_SACH)},
                                         {ZUSATZ::Z_VER, row->GetValue(KATALOG::K_SVER)}});
    return std::nullopt;
}

std::optional<TArvRecord> TRelatedRows::ReadPrice()
{
    const std::optional<TArvRecord>& material = Find(MAT);
    if (!material)
        return std::nullopt;
    for (const TArvRecord& price :
         m_dbs.ReadPriceRecords(material->GetValue(MAT::M_MATNR), material->GetValue(MAT::M_VER),
                                GetCurrentCurrency(m_dbs.GetConfig()), m_dbs.GetPriceCountry()))
        if (m_dbs.GetFilter().RecordPasses(PREISE, price))
            return price;
    return std::nullopt;
}

// None where the row that should be there is missing. A part need not have a price.
std::vector<std::optional<QString>> ReadValues(TArvDbs& dbs, const TStuecklistenFelder& fields,
                                               const TPartsListPosition& position)
{
    TRelatedRows ofPosition(dbs, PositionKey(position.assembly, position.version, position.runningNumber));
    ofPosition.Give(KATALOG, position.katalogRow);
    ofPosition.Give(MAT, position.materialRow);
    TRelatedRows ofHeader(dbs, AssemblyHeaderKey({position.assembly, position.version}));

    std::vector<std::optional<QString>> values;
    for (const TStuecklistenFeld& field : fields) {
        const QString table = field.GetTableName();
        const QString name = field.GetFieldName();
        if (const auto& row = (field.isUsageField ? ofHeader : ofPosition).Find(table))
            values.emplace_back(row->GetValue(name));  // nothing for a field that the database lacks
        else if (table == KATALOG || table == MAT || table == INFO || table == ZUSATZ)
            values.emplace_back(std::nullopt);
        else
            values.emplace_back(QString());
    }
    return values;
}

// In one pass, so that a "%1" in a value stays what it is. "%12" is the twelfth value if there is one.
QString FillPlaceholders(const QString& pattern, const QStringList& values, bool keepsEmptyOnes)
{
    QString text;
    for (qsizetype at = 0; at < pattern.size();) {
        const QStringView rest = QStringView(pattern).sliced(at);
        const auto placeholder = [](qsizetype number) { return "%" + QString::number(number); };
        qsizetype number = rest.startsWith(u'%') ? values.size() : 0;
        while (number > 0 && !rest.startsWith(placeholder(number)))
            --number;
        const QString piece = number > 0 ? placeholder(number) : QString(pattern[at]);
        const bool isFilled = number > 0 && !(keepsEmptyOnes && values[number - 1].isEmpty());
        text += isFilled ? values[number - 1] : piece;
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
    const auto configured = config.GetStuecklistenDescription();
    const TEbenenDaten* level = (options.description ? options.description : configured.get())
                                    ->GetLevel(header.GetValue(KATALOG::K_EBENE));
    const QString language =
        options.captionLanguage.isEmpty() ? config.GetViewerLanguage() : options.captionLanguage;

    THeading heading = {level ? level->headingText.GetText(language) : QString(), {}};
    QStringList keys = level ? level->headingFields : QStringList();
    if (heading.pattern.isEmpty()) {
        heading.pattern = "%1 (%2)";
        keys = {JoinTableField(MAT, MAT::M_MATNR), JoinTableField(MAT, MAT::M_TEXTNR)};
    }
    const auto tables = config.GetDataBaseDescription();
    for (const QString& key : keys) {
        const TArvDataBaseField* described = tables->FindFieldByKey(key);
        heading.fields.Add({.key = key, .isMultiLanguage = described && described->isMultiLanguage});
    }
    return heading;
}

TArvKey MaterialKeyOf(const TArvRecord& row)
{
    return {{MAT::M_MATNR, row.GetValue(KATALOG::K_MATNR)}, {MAT::M_VER, row.GetValue(KATALOG::K_MVER)}};
}

}  // namespace

std::optional<TArvRecord> TArvDbs::ReadAssemblyHeader(const QString& assembly, const QString& version)
{
    return ReadRecord(KATALOG, AssemblyHeaderKey({assembly, version}));
}

bool TArvDbs::AssemblyHeaderExists(const QString& assembly, const QString& version)
{
    return ReadAssemblyHeader(assembly, version).has_value();
}

QString TArvDbs::GetAssemblyLevel(const QString& assembly, const QString& version)
{
    const TArvKey key = PartsListKey({assembly, version});
    std::optional<TArvRecord> row = ReadAssemblyHeader(assembly, version);
    // Any position tells it. Only an update, or a first one that is hidden, makes us read them all.
    if (!row && !IsUpdateDataBaseActive())
        if (const TArvDbsQuery first = OpenRangeQuery(KATALOG, key, key, {}, 1); !first.Eof())
            row = first.ReadQueryRecord();
    if (!row)
        row = ReadRecord(KATALOG, key);
    return row ? row->GetValue(KATALOG::K_EBENE) : QString();
}

bool TArvDbs::KatalogRowExists(const QString& item, const QString& itemVersion, const QString& assembly,
                               const QString& version)
{
    return ReadRecord(KATALOG, {{KATALOG::K_VARI, assembly},
                                {KATALOG::K_VER, version},
                                {KATALOG::K_SACH, item},
                                {KATALOG::K_SVER, itemVersion}})
        .has_value();
}

TPartsList TArvDbs::ReadPartsList(const QString& assembly, const QString& version, bool keepHeader,
                                  bool useFilter)
{
    TArvRecords rows = ReadRecords(KATALOG, PartsListKey({assembly, version}));
    std::optional<QString> level;
    if (const auto header = std::ranges::find_if(rows, IsAssemblyHeaderRow); header != rows.end())
        level = header->GetValue(KATALOG::K_EBENE);
    if (!keepHeader)
        rows.DeleteIf(IsAssemblyHeaderRow);
    if (useFilter)
        FilterPositions(rows);
    if (!level && rows.Count() > 0)
        level = rows.GetRecord(0).GetValue(KATALOG::K_EBENE);
    return {level.value_or(QString()), std::move(rows)};
}

std::optional<TArvRecord> TArvDbs::ReadMaterialOfRow(const TArvRecord& row)
{
    return ReadRecord(MAT, MaterialKeyOf(row));
}

bool TArvDbs::PassesMaterialFilter(const TArvRecord& row)
{
    return !IsFilterActive() || m_filter.RecordPasses(MAT, ReadMaterialOfRow(row).value_or(TArvRecord()));
}

void TArvDbs::FilterPositions(TArvRecords& rows)
{
    m_filter.FilterRecords(KATALOG, rows);
    if (m_filter.GetFilterFields(GetConfig(), {MAT}).isEmpty())
        return;
    std::vector<TArvKey> keys;
    std::ranges::transform(rows, std::back_inserter(keys), MaterialKeyOf);
    const auto materials = ReadRecordOfEach(*this, MAT, keys);
    size_t next = 0;
    rows.DeleteIf([&](const TArvRecord&) {
        return !m_filter.RecordPasses(MAT, materials[next++].value_or(TArvRecord()));
    });
}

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
    QStringList texts;
    for (const std::optional<QString>& value : ReadValues(*this, fields, position)) {
        const TStuecklistenFeld& field = fields.GetItem(int(texts.size()));
        if (value && field.isMultiLanguage)
            texts += GetText(field.key, field.language.isEmpty() ? language : field.language, *value);
        else
            texts += value.value_or(emptyText);
    }
    return texts;
}

QString TArvDbs::GetNodeCaption(const QString& assembly, const QString& version, const QString& textLanguage,
                                const TNodeCaptionOptions& options)
{
    const std::optional<TArvRecord> header =
        options.header ? *options.header : ReadAssemblyHeader(assembly, version);
    if (!header)
        return {};
    const auto [pattern, fields] = HeadingOf(GetConfig(), *header, options);
    const QStringList texts = GetPartsListRowTexts(
        textLanguage, fields, {assembly, version, header->GetValue(KATALOG::K_LFDNR), &*header});
    return FillPlaceholders(pattern, texts, options.keepsEmptyPlaceholders);
}

QStringList GetNodeCaptions(TArvDbs& dbs, const std::vector<TArvRecord>& headers, const QString& textLanguage)
{
    std::vector<TArvKey> materialKeys;
    std::ranges::transform(headers, std::back_inserter(materialKeys), MaterialKeyOf);
    const auto materials = ReadRecordOfEach(dbs, MAT, materialKeys);

    QStringList patterns;
    QList<QStringList> values;
    std::vector<TArvKey> textKeys;
    QList<std::pair<qsizetype, int>> textPlaces;  // among the values
    for (const TArvRecord& header : headers) {
        const qsizetype node = values.size();
        const auto [pattern, fields] = HeadingOf(dbs.GetConfig(), header, {});
        patterns += pattern;
        values += dbs.FillPartsListValues(fields,
                                          {header.GetValue(KATALOG::K_VARI), header.GetValue(KATALOG::K_VER),
                                           header.GetValue(KATALOG::K_LFDNR), &header,
                                           materials[node] ? &*materials[node] : nullptr});
        for (int i = 0; i < fields.Count(); ++i) {
            if (fields.GetItem(i).isMultiLanguage && !values[node][i].isEmpty()) {
                textKeys.push_back(WithLanguage(
                    KeyOfTexts(dbs.GetConfig(), fields.GetItem(i).key, values[node][i]), textLanguage));
                textPlaces.append({node, i});
            }
        }
    }
    for (const std::optional<TArvRecord>& text : ReadRecordOfEach(dbs, SPRACHE, textKeys)) {
        const auto [node, field] = textPlaces.takeFirst();
        values[node][field] = text ? text->GetValue(SPRACHE::S_BENENN) : QString();
    }

    QStringList captions;
    for (qsizetype node = 0; node < values.size(); ++node)
        captions += FillPlaceholders(patterns[node], values[node], false);
    return captions;
}

QString TArvDbs::GetPriceCountry() const
{
    return GetConfig().Read(keys::PricesWithoutCountry) ? QString() : GetConfig().Read(keys::PriceCountry);
}

QString TArvDbs::GetPositionPrice(const QString& assembly, const QString& version,
                                  const QString& runningNumber)
{
    const std::optional<TArvRecord> row = ReadRecord(KATALOG, PositionKey(assembly, version, runningNumber));
    if (!row)
        return {};
    const auto price = ReadPriceRecord(row->GetValue(KATALOG::K_MATNR), row->GetValue(KATALOG::K_MVER),
                                       GetCurrentCurrency(GetConfig()), GetPriceCountry());
    return price ? price->GetValue(PREISE::P_PREIS) : QString();
}

TArvKey TArvDbs::GetPriceKey(const QString& material, const QString& version, const QString& currency,
                             const QString& country) const
{
    TArvKey key = {{PREISE::P_MATNR, material}, {PREISE::P_MVER, version}, {PREISE::P_WKZ, currency}};
    if (GetConfig().GetDataVersion() >= firstWith::PriceCountries)
        key.push_back({PREISE::P_IDKEY, country});
    return key;
}

std::optional<TArvRecord> TArvDbs::ReadPriceRecord(const QString& material, const QString& version,
                                                   const QString& currency, const QString& country)
{
    return ReadRecord(PREISE, GetPriceKey(material, version, currency, country));
}

TArvRecords TArvDbs::ReadPriceRecords(const QString& material, const QString& version,
                                      const QString& currency, const QString& country)
{
    return ReadRecords(PREISE, GetPriceKey(material, version, currency, country));
}
