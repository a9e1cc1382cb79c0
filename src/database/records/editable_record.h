// TArvDatenSatz: one row of a table as it is edited, beside the same row as it was loaded.
#pragma once

#include "database/records/record_texts.h"
#include "foundation/system/error_cascade.h"

class TStuecklistenFelder;

// A foreign table and a field that the row lacks are NqExceptions. Each write is one transaction; after an
// error, the database and the record are as they were.
//
// Implemented in a file a duty: editable_record.cpp, editable_record_writing.cpp.
class TArvDatenSatz
{
public:
    using TKeyChangeHandler =
        std::function<void(TArvDatenSatz& record, const QString& table, const QString& newValue,
                           const QString& oldValue, const QString& field)>;

    explicit TArvDatenSatz(const QString& table = {}) { SetTableName(table); }
    virtual ~TArvDatenSatz() = default;
    TArvDatenSatz(const TArvDatenSatz&) = delete;  // AssignFrom knows what kind of record it copies
    TArvDatenSatz& operator=(const TArvDatenSatz&) = delete;

    const QString& GetTableName() const { return m_state.table; }
    void SetTableName(const QString& table) { m_state.table = table; }
    void SetOnKeyChange(TKeyChangeHandler handler) { m_onKeyChange = std::move(handler); }
    const TArvRecord* GetPartsRow() const { return m_state.partsRow; }
    void SetPartsRow(const TArvRecord* row) { m_state.partsRow = row; }  // not owned

    // Filling. Every way to load ends in LoadFromRecord, or in InitEmpty and an error for a missing row.
    virtual void Clear();  // keeps the table and the names of its key
    virtual void InitEmpty(TArvDbs& dbs);
    virtual void InitEmptyForLanguage(TArvDbs& dbs, const QString& language);
    virtual void AssignFrom(const TArvDatenSatz& other);  // all but the handler of key changes
    virtual void LoadFromRecord(TArvDbs& dbs, const TArvRecord& row, bool markUnchanged);
    virtual void Load(TArvDbs& dbs, const QStringList& keyValues);
    void LoadByKeys(TArvDbs& dbs, const QStringList& keyValues) { Load(dbs, keyValues); }
    void LoadKeysAndRecord(TArvDbs& dbs, const TArvRecord& row);
    virtual bool IsComplete() const;
    bool HasErrors() const { return m_state.errors.Count() > 0; }
    const TNqErrorCascade& GetErrors() const { return m_state.errors; }

    // Values. The language counts only for a field that holds a text in several languages.
    const TArvRecord& GetRecord() const { return m_state.current.values; }
    void CopyRecordTo(TArvRecord& row) const { row = GetRecord(); }
    virtual bool HasField(const QString& table, const QString& field) const;
    virtual QString GetValue(const QString& table, const QString& field, const QString& language = {}) const;
    virtual const TArvMultiSprache* GetMultiLanguage(const QString& table, const QString& field) const;
    virtual void SetValue(const QString& table, const QString& field, const QString& value);
    virtual void SetLanguageValue(const QString& language, const QString& table, const QString& field,
                                  const QString& text);
    virtual void SetMultiLanguageValue(const QString& table, const QString& field,
                                       const TArvMultiSprache& texts);
    // A text for each column; nothing at all from records that are never shown in columns.
    virtual QStringList FillFieldValues(TArvDbs&, const TStuecklistenFelder&) const { return {}; }

    // Changes. Time stamps are none.
    virtual QString GetOriginalValue(const QString& table, const QString& field,
                                     const QString& language = {}) const;  // empty for what is not there
    virtual const TArvMultiSprache* GetOriginalMultiLanguage(const QString& table, const QString& field,
                                                             QString* loadedValue = nullptr) const;
    virtual bool FieldChanged(const QString& table, const QString& field, const QString& language = {}) const;
    virtual bool IsModified() const;
    virtual bool SameAs(const TArvDatenSatz& other) const { return SameValues(other); }
    bool SameValues(const TArvDatenSatz& other) const;  // of this row, whatever else belongs to the record
    virtual void Revert();
    void MarkUnchanged();

    // The key
    bool KeyNamesReady() const { return GetTableName().isEmpty() || !m_state.keyNames.isEmpty(); }
    bool HasKeyNames() const { return KeyNamesReady(); }
    bool IsKeyField(const QString& field) const;  // in any letter case
    TArvKey GetKey() const { return GetRecord().GetValues(m_state.keyNames); }
    QStringList GetKeyValues() const;
    bool KeyChanged() const;
    bool KeyEquals(const QStringList& values) const { return values == GetKeyValues(); }
    // Any value for a field of the key, but the first one must not be blank.
    virtual bool AcceptsKeyValue(const QString& field, const QString& value) const;
    virtual bool IsValidLanguage(const QString& language) const;
    static bool IsLanguageKeyName(const QString& field);

    // The database
    bool IsStored() const { return m_state.isStored; }  // it was loaded from a row, or saved
    virtual bool ExistsInDataBase(TArvDbs& dbs) const;  // a row with the key as it is now
    virtual bool IsInUse(TArvDbs&) const { return false; }
    virtual void InsertIntoDataBase(TArvDbs& dbs, QStringList* warnings = nullptr);
    virtual void UpdateInDataBase(TArvDbs& dbs, QStringList* warnings = nullptr);
    virtual void DeleteFromDataBase(TArvDbs& dbs);
    bool Save(TArvDbs& dbs);  // updates; tells the user when the row has gone, and gives false

protected:
    virtual void LoadKeyNames(TArvDbs& dbs);
    void SetKeyNames(const QStringList& names) { m_state.keyNames = names; }
    // Hooks, which run inside the transaction: after the row has got another key, and before it is deleted.
    virtual void KeyChangedHook(TArvDbs&) {}
    virtual void BeforeDeleteHook(TArvDbs&) {}

    // Where the row is, whatever was made of the key since. The key as it is now for a new record.
    TArvKey GetStoredKey() const;
    // The first values of the key, under the names that they have in another table.
    static TArvKey AsKeyOf(const QStringList& names, TArvKey key);
    // The rows of the table that hold the stored key in these fields get the new one.
    void CarryKeyInto(TArvDbs& dbs, const QString& table, const QStringList& fields) const;
    // The heart of UpdateInDataBase, for whoever has read the row in the same transaction. Its blobs are
    // written with it if they are given, as in TArvDbsNat::UpdateRecordWithBlobs. When all that belongs to it
    // is written, MarkSaved gets the result.
    TArvRecord UpdateStoredRow(TArvDbs& dbs, const TArvRecord& blobs, QStringList* warnings);
    void MarkSaved(const TArvRecord& textNumbers);
    // Writes of several rows. When one fails, the record is put back by way of the spare one of its kind.
    void WriteAsOne(TArvDbs& dbs, TArvDatenSatz&& spare, const std::function<void()>& write);

    QString Value(const QString& field) const { return GetRecord().GetValue(field); }
    void SetValueSilently(const QString& field, const QString& value);
    void SetStoredValue(const QString& field, const QString& value);  // as if it had been loaded so
    TEditMultiSprachListe& Texts() { return m_state.current.texts; }
    const TEditMultiSprachListe& Texts() const { return m_state.current.texts; }
    // For each column, from the first of the rows that has a field of its name.
    static QStringList ValuesForColumns(TArvDbs& dbs, const TStuecklistenFelder& columns,
                                        std::initializer_list<const TArvRecord*> rows);

private:
    struct TRow
    {
        TArvRecord values;
        TEditMultiSprachListe texts;

        QString GetValue(const QString& field, const QString& language) const;
        const TArvMultiSprache* GetTexts(const QString& field) const;
        bool SameAs(const TRow& other) const;
    };

    struct TState
    {
        QString table;
        QStringList keyNames;
        const TArvRecord* partsRow = nullptr;
        TRow current;
        TRow loaded;
        bool isStored = false;
        TNqErrorCascade errors;
    };

    void CheckTable(const QString& table) const;
    int FieldIndex(const QString& field) const;
    void RequireKeys() const;
    void CheckLanguageKeys();
    TArvKey GetLoadedKey() const;
    TArvRecord PlainValues(const TArvDbs& dbs) const;
    TArvRecord WriteTexts(TArvDbs& dbs, bool withEmptyOnes, QStringList* warnings) const;

    TState m_state;
    TKeyChangeHandler m_onKeyChange;
};
