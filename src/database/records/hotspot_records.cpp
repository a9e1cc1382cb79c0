/*
 * Holds the hotspots of one drawing, reading them from LINKS on first access and renumbering them
 * as a whole. The list has two keys: the current one, which its hotspots carry, and the stored
 * one, under which the old rows are deleted. Saving is a delete followed by an insert, after which
 * the current key becomes the stored one. Instead of coming from the database, the hotspots can be
 * taken from a drawing file.
 */
#include "database/records/hotspot_records.h"

#include "database/catalogue_database.h"
#include "database/records/drawing_import.h"
#include "database/records/running_numbers.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "pictures/hotspots.h"

[[noreturn]] static void Refuse() { throw NqException(TranslateText("!!Funktion ist nicht realisiert")); }

[[noreturn]] static void RefuseNumber(const QString& number)
{
    throw NqException(TranslateText("!! Ungültige L_LFDNR ") + number);
}

int THotSpot::GetLfdNr() const
{
    bool isNumber = false;
    const int number = Value(LINKS::L_LFDNR).toInt(&isNumber);
    // "00012" gives 12, while an empty value is refused like any other text that is no number.
    if (!isNumber)
        RefuseNumber(Value(LINKS::L_LFDNR));
    return number;
}

void THotSpot::SetLfdNr(int number)
{
    if (number < 0)
        RefuseNumber(QString::number(number));
    SetValue(LINKS, LINKS::L_LFDNR, FormatFiveDigits(number));
}

void THotSpot::SetLanguage(const QString& language)
{
    if (HasLanguageFields())
        SetValue(LINKS, LINKS::L_SPRACH, language);
}

void THotSpot::SetUsage(const QString& usage)
{
    if (HasLanguageFields())
        SetValue(LINKS, LINKS::L_USAGE, usage);
}

bool THotSpot::AcceptsKeyValue(const QString&, const QString&) const { Refuse(); }

QStringList THotSpot::FillFieldValues(TArvDbs&, const TStuecklistenFelder&) const { Refuse(); }

void THotSpot::KeyChangedHook(TArvDbs&) { Refuse(); }

static void MoveTo(THotSpot& hotSpot, const TDrawingKey& drawing)
{
    hotSpot.SetImages(drawing.number);
    hotSpot.SetVersion(drawing.version);
    hotSpot.SetLanguage(drawing.language);
    hotSpot.SetUsage(drawing.usage);
}

static void Renumber(TOwningList<THotSpot>& hotSpots)
{
    // The numbers are gathered before any is set, so a damaged one throws while the hotspots are
    // still unchanged.
    std::vector<int> numbers;
    for (const auto& hotSpot : hotSpots) {
        // A stored row with an empty number is not new: it goes to GetLfdNr, which throws.
        const bool isNew = !hotSpot->IsStored() && hotSpot->GetRecord().GetValue(LINKS::L_LFDNR).isEmpty();
        numbers.push_back(isNew ? missingRunningNumber : hotSpot->GetLfdNr());
    }
    NumberBetween(numbers);
    for (int i = 0; i < hotSpots.Count(); ++i)
        hotSpots.GetItem(i).SetLfdNr(numbers[size_t(i)]);
}

void THotSpotListe::Init(TArvDbs& dbs, const TDrawingKey& drawing)
{
    Clear();
    // Clear has reset the database pointer too, so it is set afterwards.
    m_dbs = &dbs;
    m_key = m_storedKey = drawing;
}

void THotSpotListe::MarkLoadedEmpty()
{
    m_items.Clear();
    m_isLoaded = true;
}

bool THotSpotListe::AssignFrom(const THotSpotListe& source)
{
    m_dbs = source.m_dbs;
    // Copies the items directly and not through Items, so a source that has not been read stays
    // unread.
    m_items.AssignFrom(source.m_items);
    m_key = source.m_key;
    m_storedKey = source.m_storedKey;
    m_isLoaded = source.m_isLoaded;
    m_isModified = source.m_isModified;
    return m_isModified;
}

TOwningList<THotSpot>& THotSpotListe::Items()
{
    if (m_isLoaded || !m_dbs)
        return m_items;
    // While the rows are unread, m_key still names the place where they are, because SetKey
    // fetches them before it changes the key.
    TArvRecords rows = m_dbs->ReadRecords(LINKS, m_key.InLinks(m_dbs->GetConfig()));
    rows.Sort({LINKS::L_LFDNR});
    // Filled apart from the member, so that a failure leaves the list unread and the next access
    // tries again.
    TOwningList<THotSpot> hotSpots;
    for (const TArvRecord& row : rows)
        hotSpots.AddNew().LoadKeysAndRecord(*m_dbs, row);
    Renumber(hotSpots);
    m_items = std::move(hotSpots);
    m_isLoaded = true;
    return m_items;
}

void THotSpotListe::Add(std::unique_ptr<THotSpot> hotSpot)
{
    MoveTo(*hotSpot, m_key);
    Items().Add(std::move(hotSpot));
    m_isModified = true;
    Renumber(m_items);
}

void THotSpotListe::SetKey(const TDrawingKey& drawing)
{
    // Spares a read of the rows when a caller sets the same key again, as TPoolZeichnung does for
    // fields outside the key.
    if (drawing == m_key)
        return;
    for (const auto& hotSpot : Items())
        MoveTo(*hotSpot, drawing);
    // The list does not count as modified by this; for a stored drawing, its key hook moves the
    // rows.
    m_key = drawing;
}

void THotSpotListe::SetKeyPart(QString TDrawingKey::*part, const QString& value)
{
    TDrawingKey drawing = m_key;
    drawing.*part = value;
    SetKey(drawing);
}

void THotSpotListe::FillFromDrawing(TArvDbs& dbs, const QString& fileName, const TDrawingKey& drawing)
{
    // Read before the list is emptied, so a file that cannot be read costs no hotspots.
    const THotSpotLinksArray links = ReadHotspotsOfDrawing(dbs.GetConfig(), fileName);
    MarkLoadedEmpty();
    // The stored key stays, so a later delete still finds the rows of the previous hotspots.
    m_key = drawing;
    for (int i = 0; i < links.GetCount(); ++i) {
        const QString text = TrimWide(links.GetText(i));
        if (text.isEmpty())
            continue;
        THotSpot& hotSpot = m_items.AddNew();
        hotSpot.InitEmpty(dbs);
        MoveTo(hotSpot, drawing);
        // The count includes the hotspot just added. Texts "10", "" and "20" thus give two
        // hotspots, numbered 1 and 2 without a gap.
        hotSpot.SetLfdNr(m_items.Count());
        const TArvKey cells = {{LINKS::L_TEXT, text},
                               {LINKS::L_ART, links.GetArt(i)},
                               {LINKS::L_KOORD_L, links.GetLeft(i)},
                               {LINKS::L_KOORD_O, links.GetTop(i)},
                               {LINKS::L_KOORD_R, links.GetRight(i)},
                               {LINKS::L_KOORD_U, links.GetBottom(i)},
                               {LINKS::L_TEXTVER, links.GetTextVer(i)},
                               {LINKS::L_EXTINFO, links.GetExtInfo(i)}};
        for (const TArvKeyField& cell : cells)
            if (hotSpot.HasField(LINKS, cell.name))
                hotSpot.SetValue(LINKS, cell.name, cell.value);
        m_isModified = true;
    }
}

void THotSpotListe::DeleteFromDataBase(TArvDbs& dbs)
{
    Items();  // while they are there
    dbs.DeleteRecordsWithTexts(LINKS, m_storedKey.InLinks(dbs.GetConfig()));
}

void THotSpotListe::InsertIntoDataBase(TArvDbs& dbs, QStringList* warnings)
{
    // Fetched before the transaction opens, so a first read does not lengthen it.
    const TOwningList<THotSpot>& hotSpots = Items();
    TArvTransaction transaction(dbs);
    for (const auto& hotSpot : hotSpots)
        hotSpot->InsertIntoDataBase(dbs, warnings);
    transaction.Commit();
    m_storedKey = m_key;
    m_isModified = false;
}
