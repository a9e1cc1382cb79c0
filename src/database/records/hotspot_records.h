// THotSpot: a row of LINKS as an editable record. THotSpotListe: those of one drawing.
#pragma once

#include "configuration/built_in_tables.h"
#include "database/drawing_key.h"
#include "database/records/editable_record.h"
#include "database/records/owning_list.h"

// A hotspot is never updated under another key, nor edited in a dialog: the operations of TArvDatenSatz that
// serve these throw an NqException.
class THotSpot : public TArvDatenSatz
{
public:
    THotSpot() : TArvDatenSatz(LINKS) {}

    int GetLfdNr() const;  // an NqException when it is no number
    void SetLfdNr(int number);
    bool HasLanguageFields() const { return GetRecord().HasFields({LINKS::L_SPRACH, LINKS::L_USAGE}); }
    void SetImages(const QString& number) { SetValue(LINKS, LINKS::L_IMAGES, number); }
    void SetVersion(const QString& version) { SetValue(LINKS, LINKS::L_VER, version); }
    void SetLanguage(const QString& language);  // these two only where it has the fields
    void SetUsage(const QString& usage);

    bool AcceptsKeyValue(const QString& field, const QString& value) const override;
    QStringList FillFieldValues(TArvDbs& dbs, const TStuecklistenFelder& columns) const override;

protected:
    void KeyChangedHook(TArvDbs& dbs) override;
};

// The rows are read when first needed, and their running numbers always ascend. To save the list is to delete
// the rows where they were and to insert them under the key as it is now.
class THotSpotListe
{
public:
    void Clear() { *this = {}; }
    void SetDatabase(TArvDbs& dbs) { m_dbs = &dbs; }
    void Init(TArvDbs& dbs, const TDrawingKey& drawing);
    void MarkLoadedEmpty();
    bool AssignFrom(const THotSpotListe& source);  // whether it is modified
    // In place of the list, the hotspots that come with the file, apart from those without a key.
    void FillFromDrawing(TArvDbs& dbs, const QString& fileName, const TDrawingKey& drawing);
    void LoadFromDrawingFile(TArvDbs& dbs, const QString& fileName, const TDrawingKey& drawing)
    {
        FillFromDrawing(dbs, fileName, {drawing.number, drawing.version});
    }

    int Count() { return Items().Count(); }
    THotSpot& GetItem(int index) { return Items().GetItem(index); }
    void Add(std::unique_ptr<THotSpot> hotSpot);
    bool IsModified() const { return m_isModified; }  // hotspots were added since it was read or saved

    void SetKey(const TDrawingKey& drawing);
    void SetImages(const QString& number) { SetKeyPart(&TDrawingKey::number, number); }
    void SetVersion(const QString& version) { SetKeyPart(&TDrawingKey::version, version); }
    void SetLanguage(const QString& language) { SetKeyPart(&TDrawingKey::language, language); }
    void SetUsage(const QString& usage) { SetKeyPart(&TDrawingKey::usage, usage); }

    void DeleteFromDataBase(TArvDbs& dbs);  // the list keeps its hotspots
    void InsertIntoDataBase(TArvDbs& dbs, QStringList* warnings = nullptr);

private:
    TOwningList<THotSpot>& Items();
    void SetKeyPart(QString TDrawingKey::*part, const QString& value);

    TArvDbs* m_dbs = nullptr;
    TOwningList<THotSpot> m_items;
    TDrawingKey m_key;
    TDrawingKey m_storedKey;
    bool m_isLoaded = false;
    bool m_isModified = false;
};
