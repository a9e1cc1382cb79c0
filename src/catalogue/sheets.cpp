/*
 * Holds the sheets of one assembly and tells on which of them a parts list row is drawn.
 * LoadSheets fills the list. FindSheetsWithKey then goes by the row's sheet name or, without one,
 * by the hotspots in LINKS, whose answers are remembered per key until the list is cleared.
 * StateOfRow and Caption work on the loaded list alone.
 */
#include "catalogue/sheets.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/lookups.h"
#include "foundation/text/translation.h"
#include "sql/many_keys.h"

bool TImageData::Has3DAnd2D() const
{
    // Each kind counts with or without a language, so SpatialInLanguage together with Flat is
    // enough.
    return (Variants & (TPoolImageInfo::SpatialInLanguage | TPoolImageInfo::Spatial)) &&
           (Variants & (TPoolImageInfo::FlatInLanguage | TPoolImageInfo::Flat));
}

TSheetFile ResolveSheetFile(TArvDbs& dbs, const TImageData& sheet, bool wants3D, const QString& language)
{
    const TPoolImageInfo info =
        GetPoolImageInfo(dbs, {sheet.ImageId, sheet.ImageVersion, language, wants3D ? usage3D : QString()});
    return {{sheet.ImageId, sheet.ImageVersion, info.language, info.usage}, info.imageType};
}

void TImageDataList::LoadSheets(TArvDbs& dbs, const TAssemblyKey& assembly, const QString& language,
                                bool useFilter)
{
    Clear();
    const TArvRecords rows = ReadSheetsOfAssembly(dbs, assembly, useFilter);
    std::vector<TArvKey> drawings;
    for (const TArvRecord& row : rows)
        drawings.push_back(DrawingOfSheet(row).InAllVariants());
    const TKeepRows keep(dbs);
    // Asks POOL for the drawings together, in all variants, before the loop below asks for each of
    // them.
    ReadAhead(dbs, POOL, std::move(drawings));
    for (const TArvRecord& row : rows) {
        const TDrawingKey drawing = DrawingOfSheet(row, language);
        m_sheets.append({drawing.number, drawing.version, row.GetValue(IMAGES::I_BLATT),
                         GetPoolImageInfo(dbs, drawing).variants});
    }
}

void TImageDataList::Clear()
{
    m_sheets.clear();
    // These lists hold indexes into m_sheets and mean nothing once it changes.
    m_sheetsOfHotspots.clear();
}

// Many catalogues name no sheets.
std::optional<int> TImageDataList::IndexOf(const QString& sheetName) const
{
    // An empty name would otherwise match the first sheet without a name.
    if (sheetName.isEmpty())
        return std::nullopt;
    const auto found = std::ranges::find(m_sheets, sheetName, &TImageData::SheetName);
    return found == m_sheets.end() ? std::nullopt : std::optional(int(found - m_sheets.begin()));
}

QList<int> TImageDataList::SheetsWithHotspot(TArvDbs& dbs, const QString& key) const
{
    if (const auto known = m_sheetsOfHotspots.constFind(key); known != m_sheetsOfHotspots.cend())
        return *known;
    std::vector<TArvKey> hotspots;
    for (const TImageData& sheet : m_sheets)
        hotspots.push_back(
            {{LINKS::L_IMAGES, sheet.ImageId}, {LINKS::L_VER, sheet.ImageVersion}, {LINKS::L_TEXT, key}});
    QList<int> sheets;
    // The index counts missing hotspots too, since the answers stand in the order of the sheets.
    // If only the third sheet has the key, the result is {2}.
    for (int i = 0; const std::optional<TArvRecord>& hotspot : ReadRecordOfEach(dbs, LINKS, hotspots)) {
        if (hotspot)
            sheets += i;
        ++i;
    }
    // An empty result is stored as well, so a key without hotspots is looked up only once.
    m_sheetsOfHotspots.insert(key, sheets);
    return sheets;
}

TFoundSheets TImageDataList::FindSheetsWithKey(TArvDbs& dbs, int current, const TRowPlace& row) const
{
    // A level without a sheet column and a row with an empty sheet name are treated alike here:
    // the hotspots decide.
    const QString name = row.sheetName.value_or(QString());
    QList<int> all;
    if (name.isEmpty())
        all = SheetsWithHotspot(dbs, row.hotspotKey);
    else
        for (int i = 0; i < Count(); ++i)
            if (name == m_sheets[i].SheetName)
                all += i;
    // With sheets {0, 3} and current 1, the best is 3; with {0, 1} it stays 1. If no sheet shows
    // the row, the current one stays too.
    return {all.isEmpty() || all.contains(current) ? current : all.last(), all};
}

TImageDataList::TRowState TImageDataList::StateOfRow(int current, const TRowPlace& row, bool hasHotspot) const
{
    const TImageData* sheet = Find(current);
    // Without a current sheet no row is paled or left out.
    if (!sheet)
        return TRowState::OnSheet;
    if (!row.sheetName)
        return hasHotspot ? TRowState::OnSheet : TRowState::Elsewhere;
    // The name of another sheet outweighs a hotspot on this one.
    if (!row.sheetName->isEmpty() && row.sheetName != sheet->SheetName)
        return TRowState::Elsewhere;
    // The row names this sheet or none, so without a hotspot it is paled but stays in the list.
    return hasHotspot ? TRowState::OnSheet : TRowState::Pale;
}

QString TImageDataList::Caption(int current) const
{
    if (m_sheets.isEmpty())
        return {};
    // The index is clamped, so that -1 is shown as sheet 1.
    return QString("%1 %2 %3 %4")
        .arg(TranslateText("!!Blatt"), QString::number(ClampSheetIndex(current) + 1), TranslateText("!!von"),
             QString::number(Count()));
}
