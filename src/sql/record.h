// TArvRecord: one catalogue row, as an ordered list of named texts. TArvRecords: a list of rows.
#pragma once

#include "foundation/containers/sort_object.h"
#include "foundation/text/numbers.h"

#include <QDateTime>
#include <QStringList>
#include <vector>

struct TArvKeyField
{
    QString name;
    QString value;
};

// TArvKey: what tells a row from others, as in {{"K_VARI", "4711"}, {"K_VER", "A"}}.
using TArvKey = std::vector<TArvKeyField>;

class TArvField
{
public:
    TArvField(const QString& name, const QString& fieldValue, int fieldTag = -1);

    const QString& Name() const { return m_name; }  // in upper case

    QString value;  // empty when there is none
    int tag;        // for the caller's use

    bool AsBoolean() const { return TextToBool(value); }
    double AsFloat() const { return TextToFloatWithDot(value); }
    qint64 AsInt64() const { return value.toLongLong(); }  // 0 when it is no number
    bool IsInteger() const { return IsInt64Text(value); }
    QDateTime AsDateTime() const;  // invalid when it is none
    void SetBoolean(bool flag) { value = BoolToText(flag); }
    void SetFloat(double number) { value = FloatToTextWithDot(number); }

private:
    QString m_name;
};

// To read many rows, copy a record that has the names and fill in the values: copies share their names.
class TArvRecord
{
public:
    int FieldCount() const { return int(m_fields.size()); }
    const TArvField& GetField(int index) const { return m_fields.at(size_t(index)); }
    TArvField& GetField(int index) { return m_fields.at(size_t(index)); }
    int IndexOfField(const QString& name) const;  // the exact name only; -1 when absent

    const TArvField* FieldByName(const QString& name) const;  // the exact name first, then in upper case
    bool HasField(const QString& name) const { return FieldByName(name) != nullptr; }
    const TArvField& GetField(const QString& name) const;  // std::out_of_range when absent
    QString GetValue(const QString& name) const;           // empty when absent
    TArvKey GetValues(const QStringList& names) const;     // std::out_of_range when one is absent

    // The setters add a field that the record lacks. A field that it has keeps its tag.
    void SetValue(const QString& name, const QString& value) { SetValueWithTag(name, value, -1); }
    void SetValueWithTag(const QString& name, const QString& value, int tag);
    void SetBoolean(const QString& name, bool flag) { SetValue(name, BoolToText(flag)); }
    void SetInt64(const QString& name, qint64 number) { SetValue(name, QString::number(number)); }
    void SetFloat(const QString& name, double number) { SetValue(name, FloatToTextWithDot(number)); }
    void SetDateTime(const QString& name, const QDateTime& dateTime);

    void DeleteField(const QString& name);  // std::out_of_range when absent
    void Clear() { *this = {}; }

    bool HasFields(const QStringList& names) const;  // by their exact names
    bool MatchesValues(const TArvKey& key) const;    // by the exact names too
    // A field that one of the rows lacks is empty there. Where that is tolerated, it does not count at all.
    bool SameValues(const TArvRecord& other, const QStringList& names) const;
    bool Equals(const TArvRecord& other, const QStringList& ignoreNames = {}) const;
    bool EqualsEx(const TArvRecord& other, const QStringList& ignoreNames, bool tolerateMissing) const;

    // The update database lies over the catalogue: its rows replace those of the same key, or delete them.
    void SetFromUpdate(bool flag) { m_fromUpdate = flag; }
    bool IsFromUpdate() const;
    bool IsDeleted() const;

private:
    std::vector<TArvField> m_fields;
    bool m_fromUpdate = false;
};

struct TArvSortField
{
    QString name;
    TSortKind kind = TSortKind::Text;
    bool descending = false;
};

// A wrong index is a std::out_of_range.
class TArvRecords
{
public:
    int Count() const { return int(m_records.size()); }
    const TArvRecord& GetRecord(int index) const { return m_records.at(size_t(index)); }
    TArvRecord& GetRecord(int index) { return m_records.at(size_t(index)); }
    int Add(TArvRecord record);  // the record's index
    void AppendCopies(const TArvRecords& source);
    void Delete(int index);
    template <typename TTest>
    void DeleteIf(TTest test)  // asks once for each record, from the first to the last
    {
        std::erase_if(m_records, test);
    }
    void Clear() { m_records.clear(); }
    void Exchange(int a, int b);  // does nothing for a wrong index

    int IndexOfValues(const TArvKey& key, int start = 0) const;        // -1 when absent
    int IndexOfRecord(const TArvRecord& record, int start = 0) const;  // one with all of its values

    // std::out_of_range when a record lacks a field. Equal records keep their order.
    void Sort(const QStringList& names);
    void SortByKinds(const std::vector<TArvSortField>& fields);

    auto begin() const { return m_records.begin(); }
    auto end() const { return m_records.end(); }

private:
    std::vector<TArvRecord> m_records;
};
