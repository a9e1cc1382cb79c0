/*
 * Drives a database kept as DBF files with memo and index files, in which records are found
 * through keys instead of SQL. A call gets its table from OpenDataset, chooses an index and a
 * range on it, and collects record numbers. The table object is shared between calls, so an index
 * has to be chosen before each search. Reading turns the numbers into rows; writing changes the
 * records and ends in FinishWriting, which keeps indexes and change mark up to date. Within a
 * transaction, the index files wait for Commit.
 */
#include "old_drivers/apollo_engine.h"

#include "configuration/config_keys.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/encodings.h"
#include "foundation/text/patterns.h"
#include "foundation/text/translation.h"
#include "old_drivers/old_drivers_keys.h"

#include <QRegularExpression>
#include <algorithm>

namespace {

constexpr int rowsInBlock = 1000;
constexpr int deletionsBeforePacking = 100;
constexpr int highestReplacedIndex = 20;

int DigitValue(char digit)
{
    // Lower-case letters lie 32 above the capitals, so 'a' is looked up as 'A' and gives 10. An
    // unknown character is found at -1, which becomes 0.
    const int value = QByteArrayView("0123456789ABCDEF").indexOf(digit >= 'a' ? char(digit - 32) : digit);
    return std::max(value, 0);
}

// Cuts the padding of a DBF field off its end. The result points into the given bytes and holds
// only as long as they do.
QByteArrayView WithoutFill(QByteArrayView text)
{
    while (!text.isEmpty() && (text.back() == ' ' || text.back() == '\0'))
        text.chop(1);
    return text;
}

QStringList NamesOf(const TArvKey& key)
{
    QStringList names;
    for (const TArvKeyField& field : key)
        names += field.name;
    return names;
}

[[noreturn]] void FailWithoutSql(const QString& operation)
{
    throw NqException(operation + " in APOLLO nicht implememtiert");
}

QString ReadText(TNqTable& table, const TApolloCoding& coding, const TDbfField& field, QByteArrayView record)
{
    // Memos are decoded whole. In character fields the padding has to go before decoding: as
    // hexadecimal digits, the blanks of "41  " would count as 0 and add a zero byte to the "A".
    // Fields of other types are not coded, and are trimmed on both sides.
    if (field.type == 'M')
        return coding.DecodeValue(table.ReadMemo(field, record));
    const QByteArrayView stored = WithoutFill(field.In(record));
    return field.type == 'C' ? coding.DecodeValue(stored) : QString::fromLatin1(stored).trimmed();
}

// TRowReader: reads the rows of these records, without those that are deleted.
class TRowReader
{
public:
    TRowReader(const std::shared_ptr<TNqTable>& table, const TApolloCoding& coding,
               const std::vector<quint32>& numbers)
        : m_table(table),
          m_coding(coding),
          m_numbers(numbers)
    {}

    // Goes on where the last call stopped. Deleted records are passed over without counting
    // towards maxRows, so with a maxRows above 0 an empty result means that the numbers are used
    // up. The check is needed here, as ReadRows may get numbers straight from NumbersInRange.
    std::vector<TArvDbsQuery::TRow> Read(size_t maxRows)
    {
        std::vector<TArvDbsQuery::TRow> rows;
        for (; m_position < m_numbers.size() && rows.size() < maxRows; ++m_position) {
            const QByteArrayView record = m_table->Records().ReadRecord(m_numbers[m_position]);
            if (TDbfFile::IsDeleted(record))
                continue;
            TArvDbsQuery::TRow& row = rows.emplace_back();
            row.reserve(qsizetype(m_table->Records().Fields().size()));
            // A blob keeps its place as an empty text, so that values and column names stay
            // aligned.
            for (const TDbfField& field : m_table->Records().Fields())
                row += field.isBlob ? QString() : ReadText(*m_table, m_coding, field, record);
        }
        return rows;
    }

private:
    // Shared ownership keeps the table alive for a running query when OpenDataset replaces its
    // entry in m_tables.
    std::shared_ptr<TNqTable> m_table;
    TApolloCoding m_coding;
    std::vector<quint32> m_numbers;
    size_t m_position = 0;
};

// Lists the records of the range chosen last on the table, in the order of that range. Deleted
// ones drop out before isWanted is asked; without isWanted, the range alone decides.
std::vector<quint32> SelectRecords(TNqTable& table,
                                   const std::function<bool(QByteArrayView record)>& isWanted = {})
{
    std::vector<quint32> numbers = table.NumbersInRange();
    std::erase_if(numbers, [&](quint32 number) {
        const QByteArrayView record = table.Records().ReadRecord(number);
        return TDbfFile::IsDeleted(record) || (isWanted && !isWanted(record));
    });
    return numbers;
}

}  // namespace

// In hexadecimal form each byte takes two digits: "Ä" becomes "C4" from code page 1252 and "C384"
// from UTF-8. Fill at the end is dropped first, so "A " and "A" both give "41".
QByteArray TApolloCoding::EncodeValue(const QString& text) const
{
    if (!isHex)
        return WideToCp1252(text);
    const QByteArray bytes =
        type == TNqPersistStringType::pstUTF8String ? WideToUtf8(text) : WideToCp1252(text);
    return WithoutFill(bytes).toByteArray().toHex().toUpper();
}

// A wrong digit counts as 0, and a single last one not at all.
QString TApolloCoding::DecodeValue(QByteArrayView stored) const
{
    if (!isHex)
        return Cp1252ToWide(stored);
    QByteArray bytes;
    // "4G1" gives the single byte 0x40: G counts as 0, and the 1 has no partner.
    for (qsizetype i = 0; i + 1 < stored.size(); i += 2)
        bytes += char(DigitValue(stored[i]) * 16 + DigitValue(stored[i + 1]));
    return type == TNqPersistStringType::pstUTF8String ? Utf8ToWide(bytes) : Cp1252ToWide(bytes);
}

// An entry in ApolloFolder goes first and stands for both folders, the local one being derived
// from it. ApolloDataFolder counts only without that entry, and ApolloLocalFolder only while the
// local folder is still empty.
TApolloFolders TApolloFolders::Read(const TArvConfig& config)
{
    TApolloFolders folders = {config.Read(keys::ApolloFolder), {}};
    if (!folders.data.isEmpty())
        folders.local = config.GetLocalDatabaseDir(folders.data);
    else
        folders.data = config.Read(keys::ApolloDataFolder);
    if (folders.local.isEmpty())
        folders.local = config.ReadPath(keys::ApolloLocalFolder.key, folders.data);
    return folders;
}

// Moves a single ApolloFolder entry to the two separate keys. The folders have to be read before
// that, because Write clears the entry they come from.
TApolloFolders TApolloFolders::Load(TArvConfig& config)
{
    const TApolloFolders folders = Read(config);
    if (!config.Read(keys::ApolloFolder).isEmpty())
        folders.Write(config);
    return folders;
}

void TApolloFolders::Write(TArvConfig& config) const
{
    TUpdateGuard update(config);
    // If this entry stayed, Read would go on preferring it to the data folder written below.
    config.ClearValue(keys::ApolloFolder.key);
    config.ClearSubKeys(keys::ApolloFolder.key);
    config.Write(keys::ApolloDataFolder, data);
    config.Write(keys::ApolloLocalFolder, local);
    update.Commit();
}

std::optional<TLogin> TArvDbsDataBaseApollo::Connect(const TLogin& login, bool)
{
    m_coding = {Config().Read(keys::ApolloHexConvert),
                StringToNqPersistStringType(Config().Read(keys::ApolloCoding))};
    m_folders = TApolloFolders::Load(Config());
    m_isConnected = true;
    return login;
}

void TArvDbsDataBaseApollo::Disconnect()
{
    // Commit goes first, as it may still have to open tables and write their indexes.
    Commit();
    ForgetColumns();
    m_isConnected = false;
}

bool TArvDbsDataBaseApollo::IsSameDataBase(const TArvDbsDataBase& other) const
{
    const auto* apollo = dynamic_cast<const TArvDbsDataBaseApollo*>(&other);
    return HasSameCatalogue(other) || (apollo && apollo->m_folders.local == m_folders.local);
}

bool TArvDbsDataBaseApollo::HasSameCatalogue(const TArvDbsDataBase& other) const
{
    const auto* apollo = dynamic_cast<const TArvDbsDataBaseApollo*>(&other);
    return apollo && apollo->m_folders.data == m_folders.data;
}

// A column of hexadecimal digits has twice the length that it tells, so these have a character for each byte.

QString TArvDbsDataBaseApollo::ToPersistString(const QString& text) const
{
    // UTF-8 bytes are shown as characters of code page 1252, so "Ä" becomes the two characters
    // "Ã„" and takes up two places of the column length. Otherwise the way through the code page
    // shows what the column can hold.
    const bool isUtf8 = m_coding.isHex && m_coding.type == TNqPersistStringType::pstUTF8String;
    return Cp1252ToWide(isUtf8 ? WideToUtf8(text) : WideToCp1252(text));
}

QString TArvDbsDataBaseApollo::FromPersistString(const QString& stored) const
{
    const bool isUtf8 = m_coding.isHex && m_coding.type == TNqPersistStringType::pstUTF8String;
    return isUtf8 ? Utf8ToWide(WideToCp1252(stored)) : stored;
}

void TArvDbsDataBaseApollo::StartTransaction()
{
    // The flag makes FinishWriting postpone the index files; the records themselves are written
    // without waiting for Commit.
    m_isInTransaction = true;
    ReleaseCachedQueries();
}

void TArvDbsDataBaseApollo::Commit()
{
    m_isInTransaction = false;
    for (const QString& table : std::exchange(m_tablesToIndex, {}))
        OpenDataset(table)->WriteIndexes();
    ReleaseCachedQueries();
}

QString TArvDbsDataBaseApollo::FolderOf(const QString& table) const
{
    const QString& folder = IsUserDataTable(table) ? m_folders.local : m_folders.data;
    if (folder.isEmpty())  // its files would be looked for in the root folder
        throw NqException("!!Die Datenbank kann nicht geöffnet werden.");
    return folder;
}

// Returns the open table while the change mark of its file is the same, and otherwise loads it
// afresh, so that changes made by others are seen. An empty mark means there is no usable table
// and throws. The entry is replaced at the end, after loading has succeeded.
TArvDbsDataBaseApollo::TTable TArvDbsDataBaseApollo::OpenDataset(const QString& table) const
{
    const QString mark = TDbfFile::ChangeMark(PathOf(table));
    if (mark.isEmpty())
        throw NqException(TranslateText("!!Ungültige Tabelle") + ": " + table);
    if (const auto open = m_tables.find(table); open != m_tables.end() && open->second.mark == mark)
        return open->second.table;
    RefreshColumns(table);
    const auto opened = std::make_shared<TNqTable>(FolderOf(table), table);
    const auto description = Config().GetDataBaseDescription();
    for (TDbfField& field : opened->Records().Fields()) {
        const TArvDataBaseField* described = description->FindField(table, field.name);
        // Long texts and binary data are both memos in the file, so only the database description
        // tells them apart. A memo it does not describe counts as text.
        field.isBlob = field.type == 'M' && described && described->DataType() == TDataType::Binary;
    }
    m_tables[table] = {opened, mark};
    return opened;
}

std::vector<TFieldInfo> TArvDbsDataBaseApollo::LoadFieldInfo(const QString& table) const
{
    std::vector<TFieldInfo> columns;
    // Without its file a table simply has no columns, whereas OpenDataset would throw.
    if (!SafeFileExists(PathOf(table)))
        return columns;
    for (const TDbfField& field : OpenDataset(table)->Records().Fields()) {
        TFieldInfo& column = columns.emplace_back();
        column.name = field.name;
        if (field.type == 'M')
            column.kind = field.isBlob ? TDataType::Binary : TDataType::LongText;
        else
            column.length = m_coding.isHex && field.type == 'C' ? field.length / 2 : field.length;
    }
    return columns;
}

void TArvDbsDataBaseApollo::CreateTable(const TArvDataBaseTable& table, QStringList* warnings)
{
    std::vector<TDbfField> fields;
    for (const TArvDataBaseField& field : table.fields) {
        const bool isMemo = field.DataType() == TDataType::LongText ||
                            field.DataType() == TDataType::Binary || field.DataType() == TDataType::Pictures;
        // Hexadecimal digits need twice the room: 30 characters become a field of 60, which
        // LoadFieldInfo halves again.
        const int length = field.Length() * (m_coding.isHex ? 2 : 1);
        fields.push_back(isMemo ? TDbfField{field.Name(), 'M', 10} : TDbfField{field.Name(), 'C', length});
    }
    ReleaseCachedQueries();
    TDbfFile::Create(PathOf(table.Name()), fields);
    // Cuts off the extension with its dot. The memo and index files of a former table of this name
    // have to go before the new one is opened, since they belong to other records.
    const QString path = PathOf(table.Name()).chopped(4);
    ForceDeleteFile(path + ".DBT", true);
    for (int number = 0; number <= highestReplacedIndex; ++number)
        ForceDeleteFile(path + QString::number(number) + ".NTX", true);

    const TTable dataset = OpenDataset(table.Name());
    // Only the indexes that are created take a number: if the second of three is not local, the
    // others become 1 and 2. One that fails uses up its number and becomes a warning, and the rest
    // are still tried.
    int number = 0;
    for (int position = 0; position < table.IndexCount(); ++position) {
        const TArvDataBaseIndex& index = table.GetIndex(position);
        if (index.isNotLocal)
            continue;
        try {
            dataset->CreateIndex(++number, index.fields);
        } catch (const NqException& error) {
            if (warnings)
                *warnings += table.GetCaption() + ": " + error.Text();
        }
    }
}

void TArvDbsDataBaseApollo::CheckTable(const QString& table) { Pack(OpenDataset(table)); }

QList<QStringList> TArvDbsDataBaseApollo::ListIndexFields(const QString& table) const
{
    return OpenDataset(table)->IndexFields();
}

// Codes the values as SetFields does, because indexes and fields are compared by their stored
// bytes, not by their texts.
std::vector<TNqTable::TValue> TArvDbsDataBaseApollo::Encode(const TArvKey& key) const
{
    std::vector<TNqTable::TValue> values;
    for (const auto& [name, value] : key)
        values.push_back({name, m_coding.EncodeValue(value)});
    return values;
}

// With a maxRows above 0 the rows are read at once, up to that number. Otherwise the query starts
// empty and gets blocks of 1000 through the function, whose own copy of the reader remembers the
// position; that is why it is mutable. OpenTable alone can ask for this, as the other callers
// replace 0 by INT_MAX.
TArvDbsQuery TArvDbsDataBaseApollo::ReadRows(const TTable& table, const TNumbers& numbers, int maxRows) const
{
    QStringList columns;
    for (const TDbfField& field : table->Records().Fields())
        columns += field.name;
    TRowReader reader(table, m_coding, numbers);
    if (maxRows > 0)
        return {table->Name(), columns, reader.Read(size_t(maxRows))};
    return {table->Name(), columns, {}, [reader]() mutable { return reader.Read(rowsInBlock); }};
}

TArvDbsQuery TArvDbsDataBaseApollo::OpenTable(const QString& table, const QStringList& order, int maxRows)
{
    const TTable dataset = OpenDataset(table);
    if (order.isEmpty())
        dataset->ChooseFirstIndex();
    else
        dataset->ChooseIndex(order, order);
    return ReadRows(dataset, dataset->NumbersInRange(), maxRows);
}

TArvDbsQuery TArvDbsDataBaseApollo::OpenQuery(const QString& table, const TArvKey& key,
                                              const QStringList& order)
{
    return OpenRangeQuery(table, key, key, order, 0);
}

TArvDbsQuery TArvDbsDataBaseApollo::OpenRangeQuery(const QString& table, const TArvKey& lower,
                                                   const TArvKey& upper, const QStringList& order,
                                                   int maxRows)
{
    const TTable dataset = OpenDataset(table);
    // The two bounds may differ in length. The longer one names the fields, so that the index
    // covers both.
    dataset->ChooseIndex(NamesOf(lower.size() > upper.size() ? lower : upper), order);
    dataset->SetKeyRange(Encode(lower), Encode(upper));
    return ReadRows(dataset, dataset->NumbersInRange(), maxRows > 0 ? maxRows : INT_MAX);
}

TArvDbsQuery TArvDbsDataBaseApollo::OpenQueryLike(const QString& table, const TArvKey& patterns)
{
    const TTable dataset = OpenDataset(table);
    return ReadRows(dataset, FindRecordsLike(*dataset, patterns), INT_MAX);
}

TArvDbsQuery TArvDbsDataBaseApollo::CreateAbfrageSql(const TSqlSelect&)
{
    FailWithoutSql("CreateAbfrageSql");
}

TArvDbsQuery TArvDbsDataBaseApollo::CreateAbfrageSqlString(const QString&, const TArvKey&)
{
    FailWithoutSql("CreateAbfrageSqlString");
}

void TArvDbsDataBaseApollo::UpdateSql(const TSqlFieldUpdate&) { FailWithoutSql("UpdateSql"); }

int TArvDbsDataBaseApollo::GetTableRecordCount(const QString& table)
{
    return int(OpenDataset(table)->Records().RecordCount());
}

QString TArvDbsDataBaseApollo::ReadChangeMark(const QString& table)
{
    return TDbfFile::ChangeMark(PathOf(table));
}

// Lower and upper bound are the same, so the range holds just the records with this key. Their
// fields are not compared again.
TArvDbsDataBaseApollo::TNumbers TArvDbsDataBaseApollo::FindRecords(TNqTable& table, const TArvKey& key) const
{
    table.ChooseIndex(NamesOf(key), {});
    table.SetKeyRange(Encode(key), Encode(key));
    return SelectRecords(table);
}

TArvDbsDataBaseApollo::TNumbers TArvDbsDataBaseApollo::FindRecordsLike(TNqTable& table,
                                                                       const TArvKey& patterns) const
{
    // The text before the first of these characters can narrow the search by an index: "AB*C"
    // gives "AB", and "*X" gives an empty prefix. Without such a character, indexOf returns -1 and
    // left takes the whole pattern.
    static const QRegularExpression endOfPrefix("['*?]");
    TArvKey prefixes;
    for (const auto& [name, pattern] : patterns)
        prefixes.push_back({name, pattern.left(pattern.indexOf(endOfPrefix))});
    table.ChoosePrefix(Encode(prefixes));
    // The prefixes only narrow the range, so each record is still matched against the complete
    // patterns, in its decoded form.
    return SelectRecords(table, [&](QByteArrayView record) {
        return std::ranges::all_of(patterns, [&](const TArvKeyField& pattern) {
            const QString text = ReadText(table, m_coding, table.GetField(pattern.name), record);
            return MatchesWildcard(text, pattern.value, Qt::CaseSensitive, true);
        });
    });
}

// The index may cover just some of the fields, so all are compared here, memos included. A value
// is first cut to the length of its field, as SetFields cuts it when writing: in a field of 4,
// "ABCDE" finds "ABCD".
TArvDbsDataBaseApollo::TNumbers TArvDbsDataBaseApollo::FindRecordsByAnyFields(TNqTable& table,
                                                                              const TArvKey& key) const
{
    const std::vector<TNqTable::TValue> values = Encode(key);
    table.ChooseIndexForAnyOf(values);
    return SelectRecords(table, [&](QByteArrayView record) {
        return std::ranges::all_of(values, [&](const TNqTable::TValue& value) {
            const TDbfField& field = table.GetField(value.field);
            if (field.type == 'M')
                return table.ReadMemo(field, record) == value.bytes;
            return WithoutFill(field.In(record)) == WithoutFill(value.bytes.left(field.length));
        });
    });
}

// Changes only the fields that the record names; blobs are written separately through WriteMemo. A
// value is padded or cut to exactly its field's length, since a longer one would run into the next
// field: "4142" in a field of 6 gets two blanks. A memo is written only if it differs.
void TArvDbsDataBaseApollo::SetFields(TNqTable& table, QByteArray& bytes, const TArvRecord& record) const
{
    for (const TDbfField& field : table.Records().Fields()) {
        const TArvField* value = record.FieldByName(field.name);
        if (!value || field.isBlob)
            continue;
        const QByteArray encoded = m_coding.EncodeValue(value->value);
        if (field.type != 'M')
            std::ranges::copy(encoded.leftJustified(field.length, ' ', true), bytes.begin() + field.offset);
        else if (encoded != table.ReadMemo(field, bytes))
            table.WriteMemo(field, bytes, encoded);
    }
}

// Has to follow each change to a table. Changed keys make the orders in memory outdated, and the
// index files are written now or noted once for Commit. The mark is taken last, after the writing
// that alters it; with an older one, the next OpenDataset would take the change for a foreign one
// and load the table again.
void TArvDbsDataBaseApollo::FinishWriting(const TTable& table, bool haveKeysChanged)
{
    if (haveKeysChanged) {
        table->ForgetOrders();
        if (!m_isInTransaction)
            table->WriteIndexes();
        else if (!m_tablesToIndex.contains(table->Name()))
            m_tablesToIndex += table->Name();
    }
    m_tables[table->Name()] = {table, TDbfFile::ChangeMark(PathOf(table->Name()))};
}

void TArvDbsDataBaseApollo::InsertRecordWithBlob(const QString& table, const TArvRecord& record,
                                                 const QString& field, const QByteArray& data)
{
    const TTable dataset = OpenDataset(table);
    QByteArray bytes = dataset->Records().EmptyRecord();
    SetFields(*dataset, bytes, record);
    // The memo goes before the record, because WriteMemo works on the bytes that AppendRecord then
    // stores.
    if (!field.isEmpty())
        dataset->WriteMemo(dataset->GetField(field), bytes, data);
    dataset->Records().AppendRecord(bytes);
    FinishWriting(dataset);
}

void TArvDbsDataBaseApollo::UpdateRecord(const QString& table, const TArvKey& key, const TArvRecord& record)
{
    const TTable dataset = OpenDataset(table);
    // The numbers are complete before the first record is written, so a changed key field cannot
    // disturb the loop.
    for (const quint32 number : FindRecords(*dataset, key)) {
        QByteArray bytes = dataset->Records().ReadRecord(number).toByteArray();
        SetFields(*dataset, bytes, record);
        dataset->Records().WriteRecord(number, bytes);
    }
    FinishWriting(dataset);
}

void TArvDbsDataBaseApollo::DeleteRecords(const QString& table, const TArvKey& key)
{
    const TTable dataset = OpenDataset(table);
    DeleteAndPack(dataset, FindRecords(*dataset, key));
}

void TArvDbsDataBaseApollo::DeleteRecordsLike(const QString& table, const TArvKey& patterns)
{
    const TTable dataset = OpenDataset(table);
    DeleteAndPack(dataset, FindRecordsLike(*dataset, CheckKey(patterns)));
}

void TArvDbsDataBaseApollo::EmptyTable(const QString& table)
{
    const TTable dataset = OpenDataset(table);
    dataset->ChooseFirstIndex();
    Delete(dataset, SelectRecords(*dataset));
}

// The records are only marked as deleted and keep their numbers. Index entries therefore stay
// valid, and readers skip the marked records.
void TArvDbsDataBaseApollo::Delete(const TTable& table, const TNumbers& numbers)
{
    for (const quint32 number : numbers)
        table->Records().DeleteRecord(number);
    FinishWriting(table, false);
}

// Counts the deletions of each table across calls: after 60 and then 40, the second call reaches
// 100 and packs. A call that found no record does not pack.
void TArvDbsDataBaseApollo::DeleteAndPack(const TTable& table, const TNumbers& numbers)
{
    Delete(table, numbers);
    int& count = m_deletedCounts[table->Name()];
    count += int(numbers.size());
    if (!numbers.empty() && count >= deletionsBeforePacking)
        Pack(table);
}

// Packing gives the remaining records new numbers, so numbers collected earlier no longer hold.
// The table is asked for again, as a changed mark makes OpenDataset load the packed file.
void TArvDbsDataBaseApollo::Pack(const TTable& table)
{
    table->Records().Pack();
    FinishWriting(OpenDataset(table->Name()));
}

// Takes the first record found. An empty memo counts like a missing record, so callers cannot tell
// the two apart.
std::optional<QByteArray> TArvDbsDataBaseApollo::ReadBlob(const QString& table, const TArvKey& key,
                                                          const QString& field)
{
    const TTable dataset = OpenDataset(table);
    const TNumbers numbers = FindRecordsByAnyFields(*dataset, key);
    if (numbers.empty())
        return {};
    const QByteArrayView record = dataset->Records().ReadRecord(numbers.front());
    const QByteArray data = dataset->ReadMemo(dataset->GetField(field), record);
    return data.isEmpty() ? std::nullopt : std::optional(data);
}

QHash<QString, QByteArray> TArvDbsDataBaseApollo::ReadBlobs(const QString& table, const TArvKey& key,
                                                            const QString& nameField, const QString& field)
{
    const TTable dataset = OpenDataset(table);
    QHash<QString, QByteArray> blobs;
    for (const quint32 number : FindRecordsByAnyFields(*dataset, key)) {
        const QByteArrayView record = dataset->Records().ReadRecord(number);
        const QByteArray data = dataset->ReadMemo(dataset->GetField(field), record);
        // Records without data are left out; if a name occurs twice, the later record replaces the
        // earlier.
        if (!data.isEmpty())
            blobs[ReadText(*dataset, m_coding, dataset->GetField(nameField), record)] = data;
    }
    return blobs;
}

void TArvDbsDataBaseApollo::WriteBlob(const QString& table, const TArvKey& key, const QString& field,
                                      const QByteArray& data)
{
    const TTable dataset = OpenDataset(table);
    // Each record with this key gets the data. Keys do not change, so the indexes are left as they
    // are.
    for (const quint32 number : FindRecordsByAnyFields(*dataset, CheckKey(key))) {
        QByteArray record = dataset->Records().ReadRecord(number).toByteArray();
        dataset->WriteMemo(dataset->GetField(field), record, data);
        dataset->Records().WriteRecord(number, record);
    }
    FinishWriting(dataset, false);
}
