/*
 * Joins a table's records, its memos and the orders of its indexes. From the NTX files it takes
 * only the expressions; the keys are sorted in memory from the records when first needed. To find
 * rows, a caller chooses an index, may then set a range of keys, and gets the record numbers from
 * NumbersInRange. After a change of records, ForgetOrders has to come before the next search or
 * WriteIndexes, or the old keys are used.
 */
#include "old_drivers/nq_table.h"

#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QFileInfo>
#include <algorithm>
#include <numeric>
#include <ranges>

namespace {

constexpr int highestIndexNumber = 50;

bool BeginsWith(const std::vector<TDbfField>& index, const QStringList& fields)
{
    const auto isField = [](const QString& name, const TDbfField& field) { return name == field.name; };
    return size_t(fields.size()) <= index.size() &&
           std::equal(fields.begin(), fields.end(), index.begin(), isField);
}

const TNqTable::TValue* FindValue(const std::vector<TNqTable::TValue>& values, const QString& field)
{
    const auto value = std::ranges::find(values, field, &TNqTable::TValue::field);
    return value == values.end() ? nullptr : &*value;
}

}  // namespace

TNqTable::TNqTable(const QString& folder, const QString& name)
    : m_name(name),
      m_path(ToDiskPath(folder) + u'/' + name),
      m_records(PathOf(".DBF"))
{
    OpenIndexes();
}

void TNqTable::OpenIndexes()
{
    const QString folder = QFileInfo(m_path).path();
    for (const QString& file : ListFolder(folder, m_name + "*.NTX")) {
        const QString numberText = file.mid(m_name.size()).chopped(4);
        const int number = numberText.toInt();
        // The pattern also finds indexes of tables with longer names: for KUNDE it finds
        // KUNDEN1.NTX, where "N1" is no number. Comparing the texts refuses forms such as "01".
        if (number < 1 || number > highestIndexNumber || QString::number(number) != numberText)
            continue;
        const QString expression = ReadIndexExpression(folder + u'/' + file);
        // An expression with a function or an unknown field yields no fields, and its index is
        // never chosen.
        if (const auto fields = FieldsOf(SplitIndexExpression(expression)); !fields.empty())
            m_indexes.push_back({number, expression, fields, {}});
    }
    // By number, not by name, so that 2 comes before 10: the choice between indexes that fit
    // depends on this order.
    std::ranges::sort(m_indexes, {}, &TIndex::number);
}

// All or nothing: a single unknown field or memo empties the result, as a key made of the others
// would sort differently.
std::vector<TDbfField> TNqTable::FieldsOf(const QStringList& names) const
{
    std::vector<TDbfField> fields;
    for (const QString& name : names) {
        const TDbfField* field = m_records.FindField(name);
        if (!field || field->type == 'M')
            return {};
        fields.push_back(*field);
    }
    return fields;
}

const TDbfField& TNqTable::GetField(const QString& name) const
{
    if (const TDbfField* field = m_records.FindField(name))
        return *field;
    throw NqException(TranslateText("!!Ungültige Tabelle") + ": " + m_name + " (" + name + u')');
}

// Blanks, zero bytes or the number 0 mean that there is no memo, and then the DBT file isn't
// opened. Other text that is no number counts as damage.
QByteArray TNqTable::ReadMemo(const TDbfField& field, QByteArrayView record)
{
    const QByteArray digits = field.In(record).toByteArray().replace('\0', ' ').trimmed();
    bool isNumber = false;
    const quint32 number = digits.toUInt(&isNumber);
    if (!digits.isEmpty() && !isNumber)
        m_records.FailDamaged(field.name);
    if (number == 0)
        return {};
    if (!m_memos)
        m_memos.emplace(PathOf(".DBT"));
    return m_memos->Read(number, field.isBlob);
}

// Changes the record in memory only; the caller still has to write it. An empty memo leaves
// blanks, and block 12 in a field of 10 becomes eight blanks and "12".
void TNqTable::WriteMemo(const TDbfField& field, QByteArray& record, QByteArrayView memo)
{
    QByteArray number;
    if (!memo.isEmpty()) {
        if (!SafeFileExists(PathOf(".DBT")))
            TDbtFile::Create(PathOf(".DBT"));
        if (!m_memos)
            m_memos.emplace(PathOf(".DBT"));
        number = QByteArray::number(m_memos->Append(memo));
    }
    std::ranges::copy(number.rightJustified(field.length, ' ', true), record.begin() + field.offset);
}

QStringList TNqTable::SplitIndexExpression(const QString& expression)
{
    QStringList fields;
    for (const QString& part : expression.split(u'+'))
        fields += part.trimmed().toUpper();
    return fields;
}

QList<QStringList> TNqTable::IndexFields() const
{
    QList<QStringList> fields;
    for (const TIndex& index : m_indexes)
        fields += SplitIndexExpression(index.expression);
    return fields;
}

// The range goes with the index, since its bytes fit only that key. An empty m_upper means no
// range, so SetKeyRange must come after the choice.
void TNqTable::SetCurrent(TIndex* index)
{
    m_current = index;
    m_lower.clear();
    m_upper.clear();
}

void TNqTable::ChooseFirstIndex() { SetCurrent(m_indexes.empty() ? nullptr : &m_indexes.front()); }

// One index must begin with the key's fields and also with those of the order: NAME+ORT suits the
// key NAME with the order NAME, ORT, but not with the order ORT. The last that fits wins. When
// none does, or no fields are given, it throws and leaves no index current.
void TNqTable::ChooseIndex(const QStringList& keyFields, const QStringList& orderFields)
{
    const auto find = [this](const QStringList& key, const QStringList& order) {
        const auto isFit = [&](const TIndex& index) {
            return BeginsWith(index.fields, key) && BeginsWith(index.fields, order);
        };
        const auto lastFirst = std::views::reverse(m_indexes);
        const auto index = std::ranges::find_if(lastFirst, isFit);
        return index == lastFirst.end() || key.size() + order.size() == 0 ? nullptr : &*index;
    };
    SetCurrent(find(keyFields, orderFields));
    if (m_current)
        return;
    // With the indexes NAME and ORT, the key NAME and the order ORT each have one but share none:
    // that gets the first message.
    const bool bothHaveOne = find(keyFields, {}) && find({}, orderFields);
    throw NqException(bothHaveOne
                          ? QString("Für Sortierung und Feldauswahl kann kein gültiger Index gefunden werden")
                          : QString("Es konnte kein gültiger Index gefunden werden"));
}

// Takes the index with the most leading fields that have values, the first one on a tie. Given A
// and C, the index A+B+C counts 1 and the range covers A alone, so the other values are left for
// the caller to compare.
void TNqTable::ChooseIndexForAnyOf(const std::vector<TValue>& values)
{
    ChooseFirstIndex();
    size_t most = 0;
    for (TIndex& index : m_indexes) {
        const auto hasNoValue = [&](const TDbfField& field) { return !FindValue(values, field.name); };
        const size_t count = size_t(std::ranges::find_if(index.fields, hasNoValue) - index.fields.begin());
        if (count <= most)
            continue;
        most = count;
        SetCurrent(&index);
    }
    std::vector<TValue> known;
    for (size_t i = 0; i < most; ++i)
        known.push_back(*FindValue(values, m_current->fields[i].name));
    if (!known.empty())
        SetKeyRange(known, known);
}

void TNqTable::ChoosePrefix(const std::vector<TValue>& prefixes)
{
    ChooseFirstIndex();
    QByteArray longest;
    for (TIndex& index : m_indexes) {
        const TValue* prefix = FindValue(prefixes, index.fields.front().name);
        if (!prefix || prefix->bytes.size() <= longest.size())
            continue;
        longest = prefix->bytes;
        SetCurrent(&index);
    }
    if (longest.isEmpty())
        return;
    longest.truncate(m_current->fields.front().length);
    const int length = KeysOf(*m_current).keyLength;
    // Filled up with 00 and FF, not with blanks, so that longer texts lie in the range: AB in a
    // key of 4 bytes gives AB 00 00 to AB FF FF.
    m_lower = longest.leftJustified(length, '\0');
    m_upper = longest.leftJustified(length, '\xff');
}

// Needs a current index. Values are padded with blanks, missing ones replaced by the filler: with
// NAME of 5 bytes and ORT of 3, AB for NAME gives AB, three blanks and three fillers.
QByteArray TNqTable::BuildIndexKey(const std::vector<TValue>& values, char filler) const
{
    for (const TValue& value : values)
        if (std::ranges::find(m_current->fields, value.field, &TDbfField::name) == m_current->fields.end())
            throw NqException("Feld: \"" + value.field + "\" ist nicht im Index: \"" + m_current->expression +
                              "\" vorhanden");
    QByteArray key;
    for (const TDbfField& field : m_current->fields) {
        const TValue* value = FindValue(values, field.name);
        key += value ? value->bytes.leftJustified(field.length, ' ', true) : QByteArray(field.length, filler);
    }
    return key;
}

void TNqTable::SetKeyRange(const std::vector<TValue>& lower, const std::vector<TValue>& upper)
{
    m_lower = BuildIndexKey(lower, '\0');
    m_upper = BuildIndexKey(upper, '\xff');
}

// Both ends belong to the range. Deleted records are among the numbers, with or without an index,
// so the caller has to skip them.
std::vector<quint32> TNqTable::NumbersInRange()
{
    if (!m_current) {
        std::vector<quint32> all(m_records.RecordCount());
        std::iota(all.begin(), all.end(), 1);
        return all;
    }
    const TSortedKeys& keys = KeysOf(*m_current);
    if (m_upper.isEmpty())
        return keys.numbers;
    const auto keyOf = [&](quint32 number) { return keys.KeyOf(number); };
    const auto begin = std::ranges::lower_bound(keys.numbers, QByteArrayView(m_lower), {}, keyOf);
    const auto end = std::ranges::upper_bound(keys.numbers, QByteArrayView(m_upper), {}, keyOf);
    // When the lower key is above the upper one, begin may lie behind end; that gives no rows
    // instead of an invalid range.
    return begin < end ? std::vector(begin, end) : std::vector<quint32>();
}

const TSortedKeys& TNqTable::KeysOf(TIndex& index)
{
    if (index.keys)
        return *index.keys;
    // Built apart and stored only when sorted, so that a damaged record, at which ReadRecord
    // fails, leaves no half-made order behind.
    TSortedKeys keys;
    for (const TDbfField& field : index.fields)
        keys.keyLength += field.length;
    const quint32 count = m_records.RecordCount();
    keys.keys.reserve(qsizetype(count) * keys.keyLength);
    for (quint32 number = 1; number <= count; ++number) {
        const QByteArrayView record = m_records.ReadRecord(number);
        for (const TDbfField& field : index.fields)
            keys.keys += field.In(record);
    }
    keys.Sort(count);
    return index.keys.emplace(std::move(keys));
}

void TNqTable::CreateIndex(int number, const QStringList& fields)
{
    TIndex index = {number, fields.join(u'+'), FieldsOf(fields), {}};
    if (index.fields.empty())
        throw NqException(TranslateText("!!Ungültige Tabelle") + ": " + m_name + " (" + index.expression +
                          u')');
    // Written before the index joins the others: if this fails, the table goes on without it.
    WriteIndexFile(PathOf(QString::number(number) + ".NTX"), index.expression, KeysOf(index));
    m_indexes.push_back(std::move(index));
    // Adding to m_indexes may move its elements, and m_current points to one of them.
    ChooseFirstIndex();
}

void TNqTable::WriteIndexes()
{
    for (TIndex& index : m_indexes)
        WriteIndexFile(PathOf(QString::number(index.number) + ".NTX"), index.expression, KeysOf(index));
}

// The chosen index and its range stay, as they depend on the lengths of fields and not on the
// records. The next KeysOf sorts anew.
void TNqTable::ForgetOrders()
{
    for (TIndex& index : m_indexes)
        index.keys.reset();
}
