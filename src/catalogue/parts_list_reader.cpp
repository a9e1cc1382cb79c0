/*
 * Turns the positions of one assembly into rows, in either of two ways that share IsWanted,
 * MakeRow and CheckHistories. ReadJoined walks one select over the positions, after a separate one
 * for the assembly's header fields if the level has any; ReadRowByRow reads the positions first,
 * then materials and texts for a slice at a time. Both test a position before its row is made, and
 * check the history marks once all rows are there. The filter state, data version and history
 * setting are taken when the reader is constructed.
 */
#include "catalogue/parts_list_reader.h"

#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "database/catalogue_database.h"
#include "database/order_flags.h"
#include "database/part_history.h"
#include "database/parts_list_select.h"

#include <ranges>

namespace {

constexpr size_t rowsAtOnce = 100;  // as many as the progress is told for

// TTableShare: the fields of one table in the rows of a select. Names are looked up once, not for every row.
class TTableShare
{
public:
    TTableShare() = default;
    TTableShare(const QString& table, const TStuecklistenFelder& columns)
    {
        for (int i = 0; i < columns.Count(); ++i) {
            const TStuecklistenFeld& column = columns.GetItem(i);
            // Multi-language columns are left out, and of columns with the same field name the
            // first one counts. m_names and m_columns grow together, so that field i of a record
            // is read from column m_columns[i].
            if (column.GetTableName() == table && !column.isMultiLanguage &&
                !m_names.HasField(column.GetFieldName())) {
                m_names.SetValue(column.GetFieldName(), {});
                m_columns += i;
            }
        }
    }

    bool IsEmpty() const { return m_columns.isEmpty(); }
    TArvRecord Read(const TArvDbsQuery& query) const
    {
        TArvRecord record = m_names;
        for (int i = 0; i < record.FieldCount(); ++i)
            record.GetField(i).value = query.ReadQueryFieldByIndex(m_columns[i]);
        return record;
    }

private:
    TArvRecord m_names;
    QList<int> m_columns;
};

// A select for one kind of the level's fields: those of the positions, or those of the assembly's header.
class TFieldQuery
{
public:
    TFieldQuery(TArvDbs& dbs, const TPartsListRequest& request, bool ofHeader)
    {
        for (const TStuecklistenFeld& field : request.fields)
            if (field.isUsageField == ofHeader)
                m_columns.Add(field);
        const QString level = JoinTableField(KATALOG, KATALOG::K_EBENE);
        // The added level column is no field of the request, so m_columnOfField has no entry for
        // it and FillIn passes it over.
        if (dbs.MaySkipRows() && !m_columns.FindByKey(level))
            m_columns.Add({.key = level});

        TPartsListSqlSelect select;
        select.BuildPartsListSelect(dbs, request.assembly, request.language, GetCurrentPriceChoice(dbs),
                                    m_columns, ofHeader);
        query = dbs.OpenSelect(select);
        // These hold column numbers, so they are built after the select, which may have dropped
        // columns; built earlier, they could read the wrong ones.
        m_position = {KATALOG, m_columns};
        m_material = {MAT, m_columns};
        m_price = {PREISE, m_columns};

        // The select keeps the order of the fields, but drops those that it can't join.
        int next = 0;
        // With fields A, B, C of this kind and B dropped, m_columnOfField becomes 0, -1, 1. A
        // field of the other kind gets -1 too and leaves next where it is.
        for (const TStuecklistenFeld& field : request.fields) {
            const bool isRead = field.isUsageField == ofHeader && m_columns.GetItem(next).key == field.key;
            m_columnOfField += isRead ? next++ : -1;
        }
    }

    TArvRecord Position() const { return m_position.Read(query); }
    std::optional<TArvRecord> Material() const
    {
        TArvRecord material = m_material.Read(query);
        // Number and version both empty mean that the position has no material; MakeRow then
        // leaves the row not orderable and without a status.
        if (material.GetValue(MAT::M_MATNR).isEmpty() && material.GetValue(MAT::M_VER).isEmpty())
            return std::nullopt;
        return material;
    }

    // The values have a place for each of the level's fields.
    void FillIn(QStringList& values, const TArvFilter* filter) const
    {
        // A price that the filter rejects leaves its own columns unfilled, while the other fields
        // of the row are still read.
        const bool hidesPrice =
            filter && !m_price.IsEmpty() && !filter->RecordPasses(PREISE, m_price.Read(query));
        // Places with -1 are left as they are, so the header's values that ReadJoined put there
        // before survive.
        for (qsizetype i = 0; i < values.size(); ++i)
            if (const int column = m_columnOfField[i];
                column >= 0 && !(hidesPrice && m_columns.GetItem(column).GetTableName() == PREISE))
                values[i] = query.ReadQueryFieldByIndex(column);
    }

    TArvDbsQuery query;

private:
    TStuecklistenFelder m_columns;
    QList<int> m_columnOfField;
    TTableShare m_position;
    TTableShare m_material;
    TTableShare m_price;
};

// ReadJoined takes its price filter from here, so prices are filtered even when the request
// doesn't ask for filtered rows.
const TArvFilter* ActiveFilterOf(TArvDbs& dbs) { return dbs.IsFilterActive() ? &dbs.GetFilter() : nullptr; }

}  // namespace

// m_isFiltering reads useFilter from m_request, which is declared before it, because request has
// been moved from by then. The preselection is held as a pointer and must outlive the reader.
TPartsListReader::TPartsListReader(TArvDbs& dbs, TPartsListRequest request)
    : m_dbs(dbs),
      m_request(std::move(request)),
      m_dataVersion(dbs.GetConfig().GetDataVersion()),
      m_hasHistory(UsesPartStatus(dbs.GetConfig())),
      m_isFiltering(m_request.useFilter && dbs.IsFilterActive())
{}

bool TPartsListReader::CanJoin() const { return CanSelectPartsLists(m_dbs); }

std::vector<TStueckRow> TPartsListReader::ReadJoined() const
{
    const QStringList usageValues = ReadUsageValues();
    const TArvFilter* priceFilter = ActiveFilterOf(m_dbs);
    TFieldQuery positions(m_dbs, m_request, false);
    const int total = positions.query.GetQueryRecordCount();

    std::vector<TStueckRow> rows;
    rows.reserve(size_t(total));
    for (int i = 0; !positions.query.Eof(); positions.query.Next(), ++i) {
        Report(i, total);
        const TArvRecord position = positions.Position();
        const std::optional<TArvRecord> material = positions.Material();
        if (!IsWanted(position, material))
            continue;
        QStringList values = usageValues;
        positions.FillIn(values, priceFilter);
        rows.push_back(MakeRow(position, material, std::move(values)));
    }
    CheckHistories(rows);
    return rows;
}

QStringList TPartsListReader::ReadUsageValues() const
{
    // One empty text for each field, so that FillIn can address values by field number; without a
    // header record they stay empty.
    QStringList values(m_request.fields.Count());
    if (std::ranges::any_of(m_request.fields, &TStuecklistenFeld::isUsageField))
        if (const TFieldQuery header(m_dbs, m_request, true); !header.query.Eof())
            header.FillIn(values, ActiveFilterOf(m_dbs));
    return values;
}

std::vector<TStueckRow> TPartsListReader::ReadRowByRow() const
{
    const TArvRecords positions = m_dbs.ReadPartsList(m_request.assembly, false, false).rows;

    std::vector<TStueckRow> rows;
    const std::span<const TArvRecord> all = positions;
    for (size_t first = 0; first < all.size(); first += rowsAtOnce) {
        Report(int(first), positions.Count());
        const auto next = all.subspan(first, std::min(rowsAtOnce, all.size() - first));
        const auto materials = m_dbs.ReadMaterialsOfRows(next);
        // places leaves out the unwanted positions, and wanted leads back from a text to its
        // position: if the second of three is unwanted, wanted is {0, 2} and texts[1] belongs to
        // next[2]. places points into next and materials, so both must stay unchanged until the
        // texts are read.
        std::vector<size_t> wanted;
        std::vector<TPartsListPosition> places;
        for (size_t i = 0; i < next.size(); ++i) {
            if (!IsWanted(next[i], materials[i]))
                continue;
            wanted.push_back(i);
            places.push_back({{m_request.assembly, next[i].GetValue(KATALOG::K_LFDNR)},
                              &next[i],
                              materials[i] ? &*materials[i] : nullptr});
        }
        std::vector<QStringList> texts =
            m_dbs.GetPartsListTexts(m_request.language, m_request.fields, places);
        for (size_t i = 0; i < wanted.size(); ++i)
            rows.push_back(MakeRow(next[wanted[i]], materials[wanted[i]], std::move(texts[i])));
    }
    CheckHistories(rows);
    return rows;
}

bool TPartsListReader::IsWanted(const TArvRecord& position, const std::optional<TArvRecord>& material) const
{
    const auto isSame = [&](const TArvRecord& other) {
        return position.SameValues(other, {KATALOG::K_VARI, KATALOG::K_VER, KATALOG::K_LFDNR});
    };
    // Without a preselection each position goes on to the filter; an empty preselection lets none
    // through.
    if (m_request.preselection && std::ranges::none_of(*m_request.preselection, isSame))
        return false;
    const TArvFilter& filter = m_dbs.GetFilter();
    // A position without material is tested against the MAT conditions with an empty record.
    return !m_isFiltering || (filter.RecordPasses(KATALOG, position) &&
                              filter.RecordPasses(MAT, material.value_or(TArvRecord())));
}

TStueckRow TPartsListReader::MakeRow(const TArvRecord& position, const std::optional<TArvRecord>& material,
                                     QStringList values) const
{
    // The material key comes from the position, so the row has it even when no material record was
    // found.
    return {
        .position = {{position.GetValue(KATALOG::K_VARI), position.GetValue(KATALOG::K_VER)},
                     position.GetValue(KATALOG::K_LFDNR)},
        .subAssembly = {position.GetValue(KATALOG::K_SACH), position.GetValue(KATALOG::K_SVER)},
        .material = {position.GetValue(KATALOG::K_MATNR), position.GetValue(KATALOG::K_MVER)},
        .art = position.GetValue(KATALOG::K_ART),
        .status = material && m_hasHistory ? material->GetValue(MAT::M_STATUS) : QString(),
        .isFromUpdate =
            m_request.showsUpdateMarks && (position.IsFromUpdate() || (material && material->IsFromUpdate())),
        .isOrderable = material && HasOrderFlags(position, *material, m_dataVersion, m_request.usesKBestflag),
        .values = std::move(values),
    };
}

// "H" promises a history; without one that the user may see, it says nothing.
void TPartsListReader::CheckHistories(std::vector<TStueckRow>& rows) const
{
    // The keys are gathered first, so that the histories can be requested together before the loop
    // below asks for them one by one; keep lives through both steps.
    std::vector<TMaterialKey> parts;
    for (const TStueckRow& row : rows | std::views::filter(&TStueckRow::HasHistory))
        parts.push_back(row.material);
    const TKeepRows keep(m_dbs);
    ReadPartHistoriesAhead(m_dbs, parts);
    for (TStueckRow& row : rows | std::views::filter(&TStueckRow::HasHistory))
        if (!HasPartHistory(m_dbs, row.material))
            row.status.clear();
}

void TPartsListReader::Report(int position, int total) const
{
    // Positions 0, 10, 20 and so on are told. The slices of ReadRowByRow start at multiples of
    // 100, so none of them is passed over.
    if (OnProgress && position % 10 == 0)
        OnProgress(position, total);
}
