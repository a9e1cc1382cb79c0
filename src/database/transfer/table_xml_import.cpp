/*
 * Fills a table from its files in two passes. The first reads the index and all parts to their end
 * and looks for each blob file they name, with the database untouched. The second makes the table
 * anew inside a transaction and stores the rows. There a row is read by the form, completed,
 * changed by the caller's hook or by AdjustImportedRecord, tested for its key, and put among the
 * waiting rows. Those must be stored before anything asks the database for a row or adds a blob to
 * one.
 */
#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "database/transfer/older_rows.h"
#include "database/transfer/table_files.h"
#include "database/transfer/table_xml.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "sql/block_reader.h"

#include <QScopedValueRollback>
#include <QSet>
#include <algorithm>

namespace {

// Rows are stored together, which spares a server most of its answers. It takes only so much at once.
constexpr int maxRowsTogether = 100;
// Counts the values only, not the names of the fields. Whichever limit is met first sends the rows
// off.
constexpr qsizetype maxTextTogether = 200'000;  // characters

qsizetype LengthOf(const TArvRecord& record)
{
    qsizetype length = 0;
    for (int i = 0; i < record.FieldCount(); ++i)
        length += record.GetField(i).value.size();
    return length;
}

// TTableImport: first all files are checked, and only then is anything written.
class TTableImport
{
public:
    TTableImport(TArvDbs& database, const QString& table, const QString& folder,
                 const TTableImportOptions& options);

    bool Run();

private:
    void ReadIndex();
    bool CheckParts();
    bool StoreParts();
    bool IsNew(const TArvKey& key);
    void StoreRow(const TArvRecord& record);
    void StoreWaitingRows();
    bool HasBlobs(const QXmlStreamAttributes& attributes) const;
    void StoreBlobs(const TArvKey& key, const QXmlStreamAttributes& attributes);
    QString UseFile(const QString& path);
    bool Report(int current, int total, const QString& text) const
    {
        return !m_options.progress || m_options.progress(current, total, text);
    }

    TArvDbs& m_database;
    const QString& m_table;
    const QString& m_folder;
    const TTableImportOptions& m_options;
    // m_form is built from it, so it has to be declared before that.
    const std::shared_ptr<const TArvDataBaseDescription> m_description;
    const TTableRowForm m_form;
    QStringList m_parts;
    QSet<QString> m_usedFiles;
    int m_total = 0;
    bool m_hasKey = false;
    bool m_beganEmpty = false;
    TRisingKeys m_keys;
    TOlderRows m_olderRows;
    TArvRecords m_waitingRows;
    qsizetype m_waitingText = 0;
};

TTableImport::TTableImport(TArvDbs& database, const QString& table, const QString& folder,
                           const TTableImportOptions& options)
    : m_database(database),
      m_table(table),
      m_folder(folder),
      m_options(options),
      m_description(options.description ? options.description
                                        : database.GetConfig().GetDataBaseDescription()),
      m_form(m_description->FindTable(table)),
      m_olderRows(database, table)
{
    // Starting with what the caller's list already has keeps each file in it once, even when one
    // list serves several tables.
    if (options.usedFiles)
        m_usedFiles = {options.usedFiles->begin(), options.usedFiles->end()};
}

bool TTableImport::Run()
{
    // Without an index file m_parts stays empty: the check passes, and the table is made anew
    // without rows.
    ReadIndex();
    if (!CheckParts())
        return false;
    const TArvDataBaseTable* described = m_description->FindTable(m_table);
    if (!described)
        return true;

    // Declared before the transaction and so destroyed after it: notifications are still off while
    // an uncommitted transaction ends.
    const QScopedValueRollback noNotifications(m_database.NotifyChanges, false);
    TArvTransaction transaction(m_database, {m_table});
    if (!IsUserDataTable(m_table) && m_database.IsUpdateDataBaseActive())
        m_database.CreateTable(*described, m_options.warnings);  // CreateTables would make it there
    else
        m_database.CreateTables(*m_description, {m_table}, m_options.warnings);
    m_hasKey = described->GetPrimaryIndex() != nullptr;
    // Asked before the first row is stored. Rising keys prove a row new only if nothing else was
    // in the table.
    m_beganEmpty = m_database.IsTableEmpty(m_table);  // a new KEYVALUE is not
    if (!StoreParts())
        return false;
    transaction.Commit();
    return true;
}

void TTableImport::ReadIndex()
{
    // The answer is not used here; a wish to stop takes effect at the first row in CheckParts.
    Report(0, 0, TranslateText("!!Importdaten werden geprüft"));
    const QString indexFile = TableIndexFile(m_folder, m_table);
    if (!SafeFileExists(indexFile))
        return;
    // The order of the index is the order of storing, and so decides which of two rows with the
    // same key is the first.
    for (TTableFileReader index(UseFile(indexFile), "File"); index.Next();)
        m_parts += UseFile(FindTableFile(m_folder, index.Attributes().value("Name").toString()));
    // An empty table has a part too. This is some other XML, such as a server's page about an error.
    if (m_parts.isEmpty())
        throw NqException(TranslateText("!!Fehler in Datei:") + u' ' + indexFile);
}

bool TTableImport::CheckParts()
{
    for (qsizetype i = 0; i < m_parts.size(); ++i) {
        const QString text =
            TranslateText("!!Importdaten werden geprüft") + WideFormat(" (%d/%d)", {i + 1, m_parts.size()});
        // Damage near the end shows only when a part is read to its end, so each is read in full
        // here and once more in StoreParts. The rows are counted on the way, which gives that pass
        // its total.
        for (TTableFileReader part(m_parts[i], "Record"); part.Next();) {
            ++m_total;
            // The number of rows is not known yet, so progress counts parts.
            if (!Report(int(i), int(m_parts.size()), text))
                return false;
            // Goes by the suffix alone: a missing file is an error even for a field that the
            // description doesn't know.
            for (const QXmlStreamAttribute& attribute : part.Attributes())
                if (attribute.qualifiedName().endsWith(blobSuffix))
                    FindTableFile(m_folder, attribute.value().toString());
        }
    }
    return true;
}

bool TTableImport::StoreParts()
{
    const int targetVersion = m_database.GetConfig().GetDataVersion();
    // The empty first entry gives the text a leading space, so that the count can be put before
    // it. It is built once, not for each row.
    const QString text = QStringList{{},
                                     TranslateText("!!von"),
                                     QString::number(m_total),
                                     TranslateText("!!Datensätze wurden verarbeitet")}
                             .join(u' ');
    int count = 0;
    for (const QString& fileName : m_parts) {
        for (TTableFileReader part(fileName, "Record"); part.Next();) {
            ++count;
            if (m_options.progress && !m_options.progress(count, m_total, QString::number(count) + text))
                return false;
            const QXmlStreamAttributes attributes = part.Attributes();
            TArvRecord record = m_form.ReadRecord(attributes);
            m_olderRows.Complete(attributes, record);
            if (m_options.rowHook)
                m_options.rowHook(m_table, record);
            else
                AdjustImportedRecord(m_table, record, m_options.sourceVersion, targetVersion);
            // Taken only now, because the hook may have changed fields of the key.
            const TArvKey key = KeyOfStoredRow(m_database, m_table, record);
            if (!IsNew(key))
                continue;
            StoreRow(record);
            // A blob is loaded into a row that is there, so this row can't wait. Where every row
            // has blobs, each is therefore stored singly.
            if (HasBlobs(attributes)) {
                StoreWaitingRows();
                StoreBlobs(key, attributes);
            }
        }
    }
    StoreWaitingRows();
    return true;
}

void TTableImport::StoreRow(const TArvRecord& record)
{
    const qsizetype length = LengthOf(record);
    // With 150,000 characters waiting, a row of 60,000 first sends those off and then waits alone.
    // A row above the limit is still taken, and goes at the latest when the next one comes or the
    // parts end.
    if (m_waitingText + length > maxTextTogether)
        StoreWaitingRows();
    m_waitingRows.Add(record);
    m_waitingText += length;
    if (m_waitingRows.Count() == maxRowsTogether)
        StoreWaitingRows();
}

void TTableImport::StoreWaitingRows()
{
    // The list is already empty when InsertRecords runs, so no row can be handed over twice.
    if (m_waitingRows.Count() > 0)
        m_database.InsertRecords(m_table, std::exchange(m_waitingRows, {}));
    m_waitingText = 0;
}

bool TTableImport::IsNew(const TArvKey& key)
{
    // Without a primary key no row is a duplicate. Otherwise Add notes the key, so this is to be
    // called once for each row.
    if (!m_hasKey || (m_beganEmpty && m_keys.Add(key)))
        return true;
    // The row with the same key may still be waiting, where the database can't see it. Of the keys
    // 1, 3, 2, 3 the first two rise; 2 is looked up and stored, the second 3 is found and skipped.
    StoreWaitingRows();
    return m_database.OpenStoredRows(m_table, key).Eof();
}

bool TTableImport::HasBlobs(const QXmlStreamAttributes& attributes) const
{
    return std::ranges::any_of(
        m_form.blobFields, [&](const QString& field) { return attributes.hasAttribute(field + blobSuffix); });
}

void TTableImport::StoreBlobs(const TArvKey& key, const QXmlStreamAttributes& attributes)
{
    // Goes by the description, so a blob of a field unknown to it is passed over, though
    // CheckParts wanted its file.
    for (const QString& field : m_form.blobFields) {
        const QString name = attributes.value(field + blobSuffix).toString();
        if (name.isEmpty())
            continue;
        QStringList warnings;
        const QString path = UseFile(FindTableFile(m_folder, name));
        // The exception leaves Run before Commit, so a single blob that can't be loaded undoes the
        // whole import.
        if (!m_database.LoadBlobFromFile(m_table, key, field, path, &warnings))
            throw NqException(warnings.join("\r\n"));
    }
}

// Gives the path back unchanged, so that it can be wrapped around any use of a file.
QString TTableImport::UseFile(const QString& path)
{
    if (m_options.usedFiles && !m_usedFiles.contains(path)) {
        m_usedFiles += path;
        *m_options.usedFiles += path;
    }
    return path;
}

// Fields with a value keep it, and an empty source leaves the others empty.
void FillEmptyFields(TArvRecord& record, const QStringList& fields, const QString& sourceField)
{
    for (const QString& field : fields)
        if (record.GetValue(field).isEmpty())
            record.SetValue(field, record.GetValue(sourceField));
}

}  // namespace

bool ImportTableFromXml(TArvDbs& database, const QString& table, const QString& folder,
                        const TTableImportOptions& options)
{
    return TTableImport(database, table, folder, options).Run();
}

void AdjustImportedRecord(const QString& table, TArvRecord& record, int sourceVersion, int targetVersion)
{
    // Only for data known to be older: a source version of 0 changes nothing. The flag is set
    // whatever the record holds.
    if (table == KATALOG && sourceVersion > 0 && sourceVersion < firstWith::PositionOrderFlags &&
        targetVersion >= firstWith::PositionOrderFlags)
        record.SetValue(KATALOG::K_BESTFLAG, "1");
    // From here on only the target counts. Empty language fields are filled for data of any
    // version, even the newest.
    if (targetVersion < firstWith::DocumentVersions)
        return;
    if (table == KAPITEL)
        FillEmptyFields(record, {KAPITEL::K_VSPRACH, KAPITEL::K_DSPRACH}, KAPITEL::K_SPRACH);
    else if (table == DOKULINK)
        FillEmptyFields(record, {DOKULINK::D_VSPRACH, DOKULINK::D_DSPRACH}, DOKULINK::D_SPRACH);
}
