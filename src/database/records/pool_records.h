// The drawing pool as editable records. TPoolZeichnung: one drawing with its hotspots. TPoolEntry: the
// drawings of one number and version, in all their languages and usages.
#pragma once

#include "database/records/hotspot_records.h"

class TPoolZeichnung : public TArvDatenSatz
{
public:
    TPoolZeichnung() : TArvDatenSatz(POOL) {}

    QString GetImages() const { return Value(POOL::P_IMAGES); }
    QString GetVersion() const { return Value(POOL::P_VER); }
    QString GetLanguage() const { return Value(POOL::P_SPRACH); }
    QString GetUsage() const { return Value(POOL::P_USAGE); }
    TDrawingKey GetDrawingKey() const { return {GetImages(), GetVersion(), GetLanguage(), GetUsage()}; }
    bool HasLanguageKey() const { return IsKeyField(POOL::P_SPRACH) && IsKeyField(POOL::P_USAGE); }
    void SetImages(const QString& number) { SetValue(POOL, POOL::P_IMAGES, number); }
    void SetVersion(const QString& version) { SetValue(POOL, POOL::P_VER, version); }
    THotSpotListe& GetHotSpots() { return m_hotSpots; }
    void AssignPool(const TPoolZeichnung& other) { AssignFrom(other); }

    // The file and its hotspots replace the stored ones at once; a new record keeps them until it is
    // inserted. False, and nothing has changed, for a file that is missing or refused.
    bool AttachDrawingFile(TArvDbs& dbs, const QString& fileName, QStringList* messages = nullptr);
    void RemoveDrawing(TArvDbs& dbs) { AttachDrawingFile(dbs, {}); }  // takes the hotspots away
    // Stored by the next save. One that is owned goes, with its side file, when no copy of the record has it.
    void SetAttachedFile(const QString& fileName, bool isOwned);
    bool DeleteOwnedFile();

    void Clear() override;
    void InitEmpty(TArvDbs& dbs) override;
    void AssignFrom(const TArvDatenSatz& other) override;
    void LoadFromRecord(TArvDbs& dbs, const TArvRecord& row, bool markUnchanged) override;
    void SetValue(const QString& table, const QString& field, const QString& value) override;
    QStringList FillFieldValues(TArvDbs& dbs, const TStuecklistenFelder& columns) const override;
    bool IsModified() const override;
    void Revert() override;
    bool IsValidLanguage(const QString& language) const override;  // none at all is valid, too
    bool IsInUse(TArvDbs& dbs) const override;
    void InsertIntoDataBase(TArvDbs& dbs, QStringList* warnings = nullptr) override;
    void UpdateInDataBase(TArvDbs& dbs, QStringList* warnings = nullptr) override;

protected:
    void KeyChangedHook(TArvDbs& dbs) override;
    void BeforeDeleteHook(TArvDbs& dbs) override;

private:
    struct TAttachedFile;

    TDrawingKey GetStoredDrawingKey() const;
    bool StoreFile(TArvDbs& dbs, const TDrawingKey& drawing, const QString& fileName, QStringList* messages,
                   bool hasHotspots);
    bool StoreDrawing(TArvDbs& dbs, const QString& fileName, THotSpotListe& hotSpots, QStringList* messages);
    void FinishSaving(TArvDbs& dbs, QStringList* warnings);

    THotSpotListe m_hotSpots;
    std::shared_ptr<TAttachedFile> m_attachedFile;
    bool m_isReplaced = false;  // the drawing and its hotspots, since it was loaded or saved
};

class TPoolZeichnungList : public TOwningList<TPoolZeichnung>
{
public:
    void AssignPools(const TPoolZeichnungList& other) { AssignFrom(other); }
    // Where the pool has no entries, there is always one drawing: an empty one when its row is missing.
    void LoadPoolDrawings(TArvDbs& dbs, const TDrawingKey& entry);
    void LoadPoolDrawingsByKeyList(TArvDbs& dbs, const QStringList& key)
    {
        LoadPoolDrawings(dbs, {key.value(0), key.value(1)});
    }
};

// An entry's drawings are saved and deleted with it, and follow its key.
class TPoolEntry : public TArvDatenSatz
{
public:
    TPoolEntry() : TArvDatenSatz(POOLENTRY) {}

    QString GetImages() const { return Value(POOLENTRY::PE_IMAGES); }
    QString GetVersion() const { return Value(POOLENTRY::PE_VER); }
    TPoolZeichnungList& LoadDrawings();  // reads them once
    void AssignEntry(const TPoolEntry& other) { AssignFrom(other); }

    void Clear() override;
    void AssignFrom(const TArvDatenSatz& other) override;
    void LoadFromRecord(TArvDbs& dbs, const TArvRecord& row, bool markUnchanged) override;
    bool IsComplete() const override;
    bool AcceptsKeyValue(const QString&, const QString&) const override { return true; }
    bool IsInUse(TArvDbs& dbs) const override;
    void InsertIntoDataBase(TArvDbs& dbs, QStringList* warnings = nullptr) override;
    void UpdateInDataBase(TArvDbs& dbs, QStringList* warnings = nullptr) override;
    void DeleteFromDataBase(TArvDbs& dbs) override;

protected:
    void KeyChangedHook(TArvDbs& dbs) override;

private:
    TPoolZeichnungList& DrawingsUnderCurrentKey();

    TPoolZeichnungList m_drawings;
    TArvDbs* m_sourceOfDrawings = nullptr;  // none when there is nothing left to read
};
