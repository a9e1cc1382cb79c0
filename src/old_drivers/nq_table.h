// TNqTable: an open table of dBASE files, with its memos and its indexes.
#pragma once

#include "old_drivers/dbf_file.h"
#include "old_drivers/dbt_file.h"
#include "old_drivers/ntx_file.h"
#include "sql/record.h"

#include <optional>

// The index files tell which orders there are. The orders themselves are made from the records: other
// programs sort in their own ways, and a file may be older than the table.
//
// Values are bytes as the fields hold them. An index is current until another one is chosen.
class TNqTable
{
public:
    struct TValue
    {
        QString field;
        QByteArray bytes;
    };

    TNqTable(const QString& folder, const QString& name);

    TDbfFile& Records() { return m_records; }
    const QString& Name() const { return m_name; }
    const TDbfField& GetField(const QString& name) const;                // NqException when there is none
    QByteArray ReadMemo(const TDbfField& field, QByteArrayView record);  // empty when there is none
    void WriteMemo(const TDbfField& field, QByteArray& record, QByteArrayView memo);

    static QStringList SplitIndexExpression(const QString& expression);  // "K_VARI+K_VER"
    QList<QStringList> IndexFields() const;

    // Makes the last index current that begins with the key's fields, and with those of the order, if any are
    // given. NqException when there is none.
    void ChooseIndex(const QStringList& keyFields, const QStringList& orderFields);
    void ChooseFirstIndex();  // the primary key's, in tables that this engine has made
    // Chooses the index that uses most of the values, in any order. Without one, all records are in range.
    void ChooseIndexForAnyOf(const std::vector<TValue>& values);
    void ChoosePrefix(const std::vector<TValue>& prefixes);  // the longest one that begins an index

    // The bytes by which the current index finds the record with these values. Fields without one are filled.
    QByteArray BuildIndexKey(const std::vector<TValue>& values, char filler) const;
    void SetKeyRange(const std::vector<TValue>& lower, const std::vector<TValue>& upper);
    std::vector<quint32> NumbersInRange();  // in the order of the current index; with deleted records

    // Makes an index file. NqException for unknown fields and a key that is too long.
    void CreateIndex(int number, const QStringList& fields);
    void WriteIndexes();  // again, with the records as they are now
    void ForgetOrders();  // the records have changed

private:
    struct TIndex
    {
        int number;
        QString expression;
        std::vector<TDbfField> fields;
        std::optional<TSortedKeys> keys;
    };

    void OpenIndexes();
    QString PathOf(const QString& ending) const { return m_path + ending; }
    std::vector<TDbfField> FieldsOf(const QStringList& names) const;  // none when one is unknown
    const TSortedKeys& KeysOf(TIndex& index);
    void SetCurrent(TIndex* index);

    QString m_name;
    QString m_path;  // without the ending
    TDbfFile m_records;
    std::optional<TDbtFile> m_memos;  // once they are needed
    std::vector<TIndex> m_indexes;
    TIndex* m_current = nullptr;
    QByteArray m_lower;
    QByteArray m_upper;  // empty: no range
};
