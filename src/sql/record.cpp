/*
 * Holds rows as lists of named texts and looks up, changes, compares and sorts them. The
 * constructor stores names in upper case, and the lookups build on that: IndexOfField takes a name
 * exactly as given, while FieldByName tries again in upper case, and the setters, GetValue and
 * DeleteField go through it. A list of rows finds one by asking the rows in turn whether they
 * match a key, and sorts them by values picked from their fields.
 */
#include "sql/record.h"

#include "configuration/built_in_tables.h"
#include "foundation/text/dates.h"
#include "foundation/text/text.h"

#include <algorithm>
#include <stdexcept>

TArvField::TArvField(const QString& name, const QString& fieldValue, int fieldTag)
    : value(fieldValue),
      tag(fieldTag),
      m_name(name.isUpper() ? name : WideUpperCase(name))  // one in upper case is shared
{}

// All tables have the field T_STAMP, here and below.
QDateTime TArvField::AsDateTime() const
{
    // The stamp is told by its name alone, because its text has another format than the other
    // dates.
    return m_name == KATALOG::T_STAMP ? HexStampToDateTime(value) : DateTimeFromCompactIso(value);
}

// Looks at one field after the other: there are some tens of them, and an index in each of many records would
// cost more than it saves.
int TArvRecord::IndexOfField(const QString& name) const
{
    // Letter case counts here: "k_ver" isn't found where "K_VER" is stored.
    const auto place = std::ranges::find(m_fields, name, &TArvField::Name);
    return place == m_fields.end() ? -1 : int(place - m_fields.begin());
}

const TArvField* TArvRecord::FieldByName(const QString& name) const
{
    // A name that is in upper case already is searched once only, as converting it would bring
    // nothing new. The pointer leads into m_fields, so it may dangle as soon as a field is added
    // or deleted.
    int index = IndexOfField(name);
    if (index < 0 && !name.isUpper())
        index = IndexOfField(WideUpperCase(name));
    return index < 0 ? nullptr : &m_fields[size_t(index)];
}

const TArvField& TArvRecord::GetField(const QString& name) const
{
    if (const TArvField* field = FieldByName(name))
        return *field;
    throw std::out_of_range("The field " + WideUpperCase(name).toStdString() + " does not exist");
}

QString TArvRecord::GetValue(const QString& name) const
{
    // A missing field and an empty one give the same answer; HasField tells them apart.
    const TArvField* field = FieldByName(name);
    return field ? field->value : QString();
}

TArvKey TArvRecord::GetValues(const QStringList& names) const
{
    // The key gets the names as the caller wrote them, not as they are stored. MatchesValues
    // compares names exactly, so a key meant for it needs them in upper case.
    TArvKey key;
    for (const QString& name : names)
        key.push_back({name, GetField(name).value});
    return key;
}

void TArvRecord::SetValueWithTag(const QString& name, const QString& value, int tag)
{
    // The found field is const, so its distance from the start of m_fields serves as the index for
    // writing.
    if (const TArvField* field = FieldByName(name))
        m_fields[size_t(field - m_fields.data())].value = value;
    else
        m_fields.emplace_back(name, value, tag);
}

void TArvRecord::SetDateTime(const QString& name, const QDateTime& dateTime)
{
    SetValue(name, DateTimeToCompactIso(dateTime));
}

void TArvRecord::DeleteField(const QString& name)
{
    // GetField throws before erase is reached, so a wrong name leaves the row as it was.
    m_fields.erase(m_fields.begin() + (&GetField(name) - m_fields.data()));
}

bool TArvRecord::HasFields(const QStringList& names) const
{
    return std::ranges::all_of(names, [this](const QString& name) { return IndexOfField(name) >= 0; });
}

bool TArvRecord::MatchesValues(const TArvKey& key) const
{
    // An empty key matches any row. A missing field never matches, not even where an empty value
    // is wanted, unlike in SameValues.
    return std::ranges::all_of(key, [this](const TArvKeyField& wanted) {
        const int index = IndexOfField(wanted.name);
        return index >= 0 && m_fields[size_t(index)].value == wanted.value;
    });
}

bool TArvRecord::SameValues(const TArvRecord& other, const QStringList& names) const
{
    return std::ranges::all_of(names,
                               [&](const QString& name) { return GetValue(name) == other.GetValue(name); });
}

bool TArvRecord::Equals(const TArvRecord& other, const QStringList& ignoreNames) const
{
    return EqualsEx(other, ignoreNames, false);
}

bool TArvRecord::EqualsEx(const TArvRecord& other, const QStringList& ignoreNames, bool tolerateMissing) const
{
    // One direction looks only at the fields of its first row, so both are needed. With {A=1} and
    // {A=1, B=2} the first pass finds no difference, while the second compares "2" with an empty
    // text and fails, unless missing fields are tolerated. The names to ignore are compared with
    // the stored ones, so they have to be in upper case. Tags and the update flag play no part.
    const auto isCovered = [&](const TArvRecord& one, const TArvRecord& another) {
        return std::ranges::all_of(one.m_fields, [&](const TArvField& field) {
            const TArvField* counterpart = another.FieldByName(field.Name());
            if (ignoreNames.contains(field.Name()) || (!counterpart && tolerateMissing))
                return true;
            return field.value == (counterpart ? counterpart->value : QString());
        });
    };
    return isCovered(*this, other) && isCovered(other, *this);
}

// Either sign is enough: the flag set by the reader of the row, or the stamp.
bool TArvRecord::IsFromUpdate() const { return m_fromUpdate || GetValue(KATALOG::T_STAMP) == "UPD"; }

bool TArvRecord::IsDeleted() const { return GetValue(KATALOG::T_STAMP) == "DEL"; }

int TArvRecords::Add(TArvRecord record)
{
    m_records.push_back(std::move(record));
    return Count() - 1;
}

void TArvRecords::AppendCopies(const TArvRecords& source)
{
    const std::vector<TArvRecord> added = source.m_records;  // the source may be this list
    m_records.insert(m_records.end(), added.begin(), added.end());
}

void TArvRecords::Delete(int index)
{
    // GetRecord checks the index and throws; erase with a wrong position would be undefined
    // behaviour.
    m_records.erase(m_records.begin() + (&GetRecord(index) - m_records.data()));
}

void TArvRecords::Exchange(int a, int b)
{
    // Checking the smaller index against 0 and the greater one against Count() covers both.
    if (std::min(a, b) >= 0 && std::max(a, b) < Count())
        std::swap(GetRecord(a), GetRecord(b));
}

int TArvRecords::IndexOfValues(const TArvKey& key, int start) const
{
    // A negative start counts as 0, and one past the end gives -1. To find the next match, pass
    // the last index plus one.
    for (int i = std::max(start, 0); i < Count(); ++i)
        if (GetRecord(i).MatchesValues(key))
            return i;
    return -1;
}

int TArvRecords::IndexOfRecord(const TArvRecord& record, int start) const
{
    // All fields of the record go into the key, so the row found may have further fields.
    TArvKey key;
    for (int i = 0; i < record.FieldCount(); ++i)
        key.push_back({record.GetField(i).Name(), record.GetField(i).value});
    return IndexOfValues(key, start);
}

void TArvRecords::Sort(const QStringList& names)
{
    std::vector<TArvSortField> fields;
    for (const QString& name : names)
        fields.push_back({name});
    SortByKinds(fields);
}

void TArvRecords::SortByKinds(const std::vector<TArvSortField>& fields)
{
    SortRows(m_records, [&](const TArvRecord& record) {
        std::vector<TSortValue> values;
        // An entry without a name is left out for each row alike, so the lists of values keep the
        // same length.
        for (const TArvSortField& field : fields)
            if (!field.name.isEmpty())
                values.emplace_back(record.GetField(field.name).value, field.kind, field.descending);
        return values;
    });
}
