/*
 * Saves pool drawings together with their hotspots and picture file, and pool entries together
 * with their drawings. A drawing writes its row, then its hotspots, then the file, because the
 * later steps look for what the earlier ones stored. For a stored drawing a new file is imported
 * at once, while for a new one it waits until the insert. An entry reads its drawings on first use
 * and writes them before its own row. WriteAsOne encloses these steps, so a failure in one puts
 * the record in memory back as well.
 */
#include "database/records/pool_records.h"

#include "database/catalogue_database.h"
#include "database/records/drawing_import.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "pictures/hotspot_files.h"

static const QStringList sheetFields = {IMAGES::I_IMAGES, IMAGES::I_PVER};

// Shared by the copies of a drawing, such as the spare in WriteAsOne. An owned file is deleted
// when the last of them lets go of it.
struct TPoolZeichnung::TAttachedFile
{
    QString name;
    bool isOwned;

    ~TAttachedFile() { Delete(); }

    bool Delete()
    {
        // The flag is cleared first, so a second call, as from the destructor after an explicit
        // delete, does nothing and reports success.
        if (!std::exchange(isOwned, false))
            return true;
        const QString sideFile = SenFileName(name);
        const bool isGone = ForceDeleteFile(name, true);
        // isGone stands last so that the side file is tried even when the main file could not be
        // deleted.
        return (!SafeFileExists(sideFile) || ForceDeleteFile(sideFile, true)) && isGone;
    }
};

void TPoolZeichnung::SetAttachedFile(const QString& fileName, bool isOwned)
{
    m_attachedFile.reset(new TAttachedFile{fileName, isOwned});
}

bool TPoolZeichnung::DeleteOwnedFile()
{
    if (!m_attachedFile || !m_attachedFile->isOwned)
        return true;
    // The member is empty from here on, whatever the outcome. A use count of 2 means that one copy
    // still holds the file, which is then left to that copy.
    const std::shared_ptr<TAttachedFile> file = std::move(m_attachedFile);
    return file.use_count() > 1 || file->Delete();
}

void TPoolZeichnung::Clear()
{
    TArvDatenSatz::Clear();
    m_hotSpots.Clear();
    m_attachedFile.reset();
    m_isReplaced = false;
}

void TPoolZeichnung::InitEmpty(TArvDbs& dbs)
{
    TArvDatenSatz::InitEmpty(dbs);
    m_hotSpots.SetDatabase(dbs);
    // A new drawing has no rows yet, so the list is not to look for any.
    m_hotSpots.MarkLoadedEmpty();
}

void TPoolZeichnung::AssignFrom(const TArvDatenSatz& other)
{
    // A record of another kind is ignored altogether, its plain values included.
    const auto* drawing = dynamic_cast<const TPoolZeichnung*>(&other);
    if (!drawing)
        return;
    TArvDatenSatz::AssignFrom(other);
    m_hotSpots.AssignFrom(drawing->m_hotSpots);
    m_attachedFile = drawing->m_attachedFile;
    m_isReplaced = drawing->m_isReplaced;
}

void TPoolZeichnung::LoadFromRecord(TArvDbs& dbs, const TArvRecord& row, bool markUnchanged)
{
    TArvDatenSatz::LoadFromRecord(dbs, row, markUnchanged);
    // The key is taken from the values just loaded, so this has to follow the base class.
    m_hotSpots.Init(dbs, GetDrawingKey());
}

void TPoolZeichnung::SetValue(const QString& table, const QString& field, const QString& value)
{
    TArvDatenSatz::SetValue(table, field, value);
    // Called for every field, but SetKey returns at once unless the drawing key has changed.
    m_hotSpots.SetKey(GetDrawingKey());
}

QStringList TPoolZeichnung::FillFieldValues(TArvDbs& dbs, const TStuecklistenFelder& columns) const
{
    return ValuesForColumns(dbs, columns, {&GetRecord()});
}

bool TPoolZeichnung::IsModified() const
{
    return m_isReplaced || m_attachedFile || m_hotSpots.IsModified() || TArvDatenSatz::IsModified();
}

void TPoolZeichnung::Revert()
{
    TArvDatenSatz::Revert();
    m_hotSpots.SetKey(GetDrawingKey());
}

bool TPoolZeichnung::IsValidLanguage(const QString& language) const
{
    // A drawing may belong to no particular language. Without this exception CheckLanguageKeys
    // would refuse to insert it.
    return language.isEmpty() || TArvDatenSatz::IsValidLanguage(language);
}

bool TPoolZeichnung::IsInUse(TArvDbs& dbs) const
{
    return dbs.ReadRecord(IMAGES, AsKeyOf(sheetFields, GetStoredKey())).has_value();
}

TDrawingKey TPoolZeichnung::GetStoredDrawingKey() const
{
    TArvKey key = GetStoredKey();
    // A pool without language and usage has a shorter key. From 123/A this makes four parts, of
    // which the last two are empty.
    key.resize(4);
    return {key[0].value, key[1].value, key[2].value, key[3].value};
}

bool TPoolZeichnung::StoreFile(TArvDbs& dbs, const TDrawingKey& drawing, const QString& fileName,
                               QStringList* messages, bool hasHotspots)
{
    if (!ImportDrawingFileEx(dbs, drawing, fileName, messages, hasHotspots))
        return false;
    // The import has changed the type in the row; the next update would write the old one back.
    const TArvDbsQuery row = dbs.OpenQuery(POOL, drawing.InPool(dbs.GetConfig()));
    if (row.QueryHasField(POOL::P_IMGTYPE))
        SetStoredValue(POOL::P_IMGTYPE, row.ReadQueryField(POOL::P_IMGTYPE));
    return true;
}

bool TPoolZeichnung::AttachDrawingFile(TArvDbs& dbs, const QString& fileName, QStringList* messages)
{
    if (!fileName.isEmpty() && !SafeFileExists(fileName))
        return false;
    // The rows are still under the stored key, even if the key has been edited in the meantime.
    const TDrawingKey stored = GetStoredDrawingKey();
    if (IsStored()) {
        dbs.RefuseRowsOfUpdate(POOL, stored.InPool(dbs.GetConfig()));
        dbs.RefuseRowsOfUpdate(LINKS, stored.InLinks(dbs.GetConfig()));
    }
    // Before the transaction, for which other viewers wait: finding them may take another program.
    THotSpotListe hotSpots;
    hotSpots.Init(dbs, stored);
    hotSpots.MarkLoadedEmpty();
    if (!fileName.isEmpty())
        hotSpots.FillFromDrawing(dbs, fileName, stored);

    // The members below change only after this has succeeded, so a refused file leaves the drawing
    // as it was.
    if (IsStored() && !StoreDrawing(dbs, fileName, hotSpots, messages))
        return false;
    m_hotSpots = std::move(hotSpots);
    // The hotspots were built under the stored key and now move to the current one. The list still
    // remembers the stored key for its next delete.
    m_hotSpots.SetKey(GetDrawingKey());
    m_isReplaced = true;
    m_attachedFile.reset();
    // The file belongs to the caller, so it is not owned and will not be deleted with the record.
    if (!IsStored() && !fileName.isEmpty())
        SetAttachedFile(fileName, false);
    return true;
}

bool TPoolZeichnung::StoreDrawing(TArvDbs& dbs, const QString& fileName, THotSpotListe& hotSpots,
                                  QStringList* messages)
{
    bool isAccepted = false;
    WriteAsOne(dbs, TPoolZeichnung(), [&] {
        isAccepted = fileName.isEmpty() ||
                     StoreFile(dbs, GetStoredDrawingKey(), fileName, messages, hotSpots.Count() > 0);
        // A refused import does not throw; it only leaves the old hotspots in place.
        if (isAccepted) {
            hotSpots.DeleteFromDataBase(dbs);
            hotSpots.InsertIntoDataBase(dbs, messages);
        }
    });
    return isAccepted;
}

void TPoolZeichnung::FinishSaving(TArvDbs& dbs, QStringList* warnings)
{
    QStringList messages;
    const TDrawingKey drawing = GetDrawingKey();
    // Uses the current key, so the row and the hotspots must have been written under it before.
    // The lookup in LINKS tells the import whether there are hotspots.
    if (m_attachedFile && !StoreFile(dbs, drawing, m_attachedFile->name, &messages,
                                     dbs.RecordExists(LINKS, drawing.InLinks(dbs.GetConfig()))))
        throw NqException(messages.join("\n"));
    if (warnings)
        *warnings += messages;
    m_attachedFile.reset();
    m_isReplaced = false;
}

void TPoolZeichnung::InsertIntoDataBase(TArvDbs& dbs, QStringList* warnings)
{
    WriteAsOne(dbs, TPoolZeichnung(), [&] {
        TArvDatenSatz::InsertIntoDataBase(dbs, warnings);
        m_hotSpots.InsertIntoDataBase(dbs, warnings);
        FinishSaving(dbs, warnings);
    });
}

// What older catalogues note there about their picture for the web belongs to the drawing as it was.
static bool HasWebInfo(TArvDbs& dbs)
{
    const auto description = dbs.GetConfig().GetDataBaseDescription();
    const TArvDataBaseField* field = description->FindField(POOL, POOL::P_WEBINFO);
    return field && (field->flags & TArvDataBaseField::SystemField) && dbs.FieldExists(POOL, POOL::P_WEBINFO);
}

void TPoolZeichnung::UpdateInDataBase(TArvDbs& dbs, QStringList* warnings)
{
    WriteAsOne(dbs, TPoolZeichnung(), [&] {
        // Decided once, so that the delete before the update and the insert after it belong
        // together.
        const bool rewritesHotSpots = m_isReplaced || m_hotSpots.IsModified();
        if (rewritesHotSpots) {
            if (HasWebInfo(dbs))
                SetValueSilently(POOL::P_WEBINFO, {});
            // Must precede the update, whose key hook would move the old rows to the new key,
            // where a delete by the stored key misses them.
            m_hotSpots.DeleteFromDataBase(dbs);
        }
        TArvDatenSatz::UpdateInDataBase(dbs, warnings);
        if (rewritesHotSpots)
            m_hotSpots.InsertIntoDataBase(dbs, warnings);
        else
            m_hotSpots.Init(dbs, GetDrawingKey());  // the hook may have moved their rows
        FinishSaving(dbs, warnings);
    });
}

void TPoolZeichnung::KeyChangedHook(TArvDbs& dbs)
{
    // In that case the hook of TPoolEntry carries the new key into IMAGES.
    if (HasLanguageKey()) {  // then the sheets refer to the entry
        CarryKeyInto(dbs, LINKS, {LINKS::L_IMAGES, LINKS::L_VER, LINKS::L_SPRACH, LINKS::L_USAGE});
        return;
    }
    CarryKeyInto(dbs, LINKS, {LINKS::L_IMAGES, LINKS::L_VER});
    CarryKeyInto(dbs, IMAGES, sheetFields);
}

// Not through the list, which cannot read rows with damaged numbers.
void TPoolZeichnung::BeforeDeleteHook(TArvDbs& dbs)
{
    dbs.DeleteRecordsWithTexts(LINKS, GetStoredDrawingKey().InLinks(dbs.GetConfig()));
}

void TPoolZeichnungList::LoadPoolDrawings(TArvDbs& dbs, const TDrawingKey& entry)
{
    Clear();
    // Without entries the number and version already name a single drawing, so the list gets just
    // that one.
    if (!HasPoolEntries(dbs.GetConfig())) {
        AddNew().LoadByKeys(dbs, {entry.number, entry.version});
        return;
    }
    for (const TArvRecord& row : dbs.ReadRecords(POOL, entry.InAllVariants()))
        AddNew().LoadKeysAndRecord(dbs, row);
}

TPoolZeichnungList& TPoolEntry::LoadDrawings()
{
    if (m_sourceOfDrawings) {
        const TArvKey key = GetStoredKey();
        m_drawings.LoadPoolDrawings(*m_sourceOfDrawings, {key.at(0).value, key.at(1).value});
        // Reset only after loading, so a failed read is tried again at the next call.
        m_sourceOfDrawings = nullptr;
    }
    return m_drawings;
}

void TPoolEntry::Clear()
{
    TArvDatenSatz::Clear();
    m_drawings.Clear();
    m_sourceOfDrawings = nullptr;
}

void TPoolEntry::AssignFrom(const TArvDatenSatz& other)
{
    TArvDatenSatz::AssignFrom(other);
    if (const auto* entry = dynamic_cast<const TPoolEntry*>(&other)) {
        m_drawings.AssignPools(entry->m_drawings);
        // Copied as well, so an entry whose drawings are unread passes that state on to its copy.
        m_sourceOfDrawings = entry->m_sourceOfDrawings;
    }
}

void TPoolEntry::LoadFromRecord(TArvDbs& dbs, const TArvRecord& row, bool markUnchanged)
{
    TArvDatenSatz::LoadFromRecord(dbs, row, markUnchanged);
    m_sourceOfDrawings = &dbs;
}

bool TPoolEntry::IsComplete() const
{
    // One of the two is enough: an empty number with version A is complete, but both empty are
    // not.
    return TArvDatenSatz::IsComplete() && !(GetImages().isEmpty() && GetVersion().isEmpty());
}

bool TPoolEntry::IsInUse(TArvDbs& dbs) const
{
    return dbs.ReadRecord(IMAGES, AsKeyOf(sheetFields, GetStoredKey())).has_value();
}

TPoolZeichnungList& TPoolEntry::DrawingsUnderCurrentKey()
{
    // The drawings take over the entry's number and version before they are written, or they would
    // stay behind under the old key.
    for (const auto& drawing : LoadDrawings()) {
        drawing->SetImages(GetImages());
        drawing->SetVersion(GetVersion());
    }
    return m_drawings;
}

void TPoolEntry::InsertIntoDataBase(TArvDbs& dbs, QStringList* warnings)
{
    WriteAsOne(dbs, TPoolEntry(), [&] {
        for (const auto& drawing : DrawingsUnderCurrentKey())
            drawing->InsertIntoDataBase(dbs, warnings);
        TArvDatenSatz::InsertIntoDataBase(dbs, warnings);
    });
}

void TPoolEntry::UpdateInDataBase(TArvDbs& dbs, QStringList* warnings)
{
    WriteAsOne(dbs, TPoolEntry(), [&] {
        for (const auto& drawing : DrawingsUnderCurrentKey()) {
            // The list may hold drawings that have no row yet, and an update would throw for
            // these.
            if (drawing->IsStored())
                drawing->UpdateInDataBase(dbs, warnings);
            else
                drawing->InsertIntoDataBase(dbs, warnings);
        }
        TArvDatenSatz::UpdateInDataBase(dbs, warnings);
    });
}

void TPoolEntry::DeleteFromDataBase(TArvDbs& dbs)
{
    WriteAsOne(dbs, TPoolEntry(), [&] {
        for (int i = LoadDrawings().Count() - 1; i >= 0; --i)
            m_drawings.GetItem(i).DeleteFromDataBase(dbs);
        TArvDatenSatz::DeleteFromDataBase(dbs);
    });
    // Done after the transaction, so a failed delete does not cost the entry its drawings.
    m_drawings.Clear();
}

void TPoolEntry::KeyChangedHook(TArvDbs& dbs) { CarryKeyInto(dbs, IMAGES, sheetFields); }
