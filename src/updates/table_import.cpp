/*
 * Reads the index of one table in an update folder, then the part files that it names, and writes
 * their rows into a database within one transaction. UpdateFileImport wraps a TUpdateFile that
 * lives for a single call. Run goes through the parts twice: the first pass counts the rows and
 * looks up the files of their blob fields, the second stores the rows. Both passes use
 * ForEachElement, which reads plain files or those with a password, and both end early when the
 * progress function returns false.
 */
#include "updates/table_import.h"

#include "configuration/built_in_tables.h"
#include "database/transfer/table_files.h"
#include "documents/document_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "sql/block_reader.h"
#include "updates/document_import.h"

#include <QBuffer>
#include <QScopedValueRollback>

namespace {

// With the stamp, which tells the deleted rows, also where the table has none.
TTableRowForm FormOfUpdate(const TArvDataBaseTable* table)
{
    TTableRowForm form(table);
    form.emptyRecord.SetValue(KATALOG::T_STAMP, {});
    return form;
}

class TUpdateFile
{
public:
    TUpdateFile(TArvDbsNat& database, const QString& table, const QString& folder,
                const TUpdateFileOptions& options);

    bool Run(int& count);

private:
    using TVisit = std::function<bool(const QXmlStreamAttributes& attributes)>;

    // False only when visit has returned false. Errors in opening or reading come as an
    // NqException.
    bool ForEachElement(const QString& fileName, const QString& element, const TVisit& visit) const;
    std::unique_ptr<QIODevice> Open(const QString& fileName) const;
    void CheckBlobFiles(const QXmlStreamAttributes& attributes) const;
    void StoreRow(const TArvRecord& row, const QXmlStreamAttributes& attributes);
    void ImportBlobFields(const TArvKey& key, const QXmlStreamAttributes& attributes);
    bool Report(int position, int total, const QString& message = {}) const
    {
        return !m_options.progress || m_options.progress(position, total, message);
    }

    // These refer to the caller's arguments, so the object must not outlive the call that made it.
    TArvDbsNat& m_database;
    const QString& m_table;
    const QString& m_folder;
    const TUpdateFileOptions& m_options;
    // Must stay declared before m_form, which is built from it: members are initialized in the
    // order of their declaration.
    const std::shared_ptr<const TArvDataBaseDescription> m_description;
    const TTableRowForm m_form;
    bool m_wasEmpty = false;
    TRisingKeys m_keys;
};

TUpdateFile::TUpdateFile(TArvDbsNat& database, const QString& table, const QString& folder,
                         const TUpdateFileOptions& options)
    : m_database(database),
      m_table(table),
      m_folder(folder),
      m_options(options),
      m_description(database.GetConfig().GetDataBaseDescription()),
      m_form(FormOfUpdate(m_description->FindTable(table)))
{}

bool TUpdateFile::Run(int& count)
{
    const QString index = TableIndexFile(m_folder, m_table);
    // A table without an index in the update, or one that this database doesn't have, is no error:
    // the import counts as done, with 0 rows.
    if (!SafeFileExists(index) || !m_description->HasTable(m_table))
        return true;
    QStringList parts;
    ForEachElement(index, "File", [&](const QXmlStreamAttributes& file) {
        parts += FindTableFile(m_folder, file.value("Name").toString());
        return true;
    });
    if (!Report(0, 0, WideFormat(TranslateText("!!Importdaten %s werden geprüft"), {m_table})))
        return false;
    for (const QString& part : parts)
        if (!ForEachElement(part, "Record", [&](const QXmlStreamAttributes& row) {
                ++count;
                CheckBlobFiles(row);
                // The total is still being counted here, so 0 is passed for it. The second pass
                // reports the full count.
                return Report(count, 0);
            }))
            return false;

    Report(0, 0, "!!Daten werden importiert");
    // Off until Run is left, also by an early return or an exception; then the former value comes
    // back.
    const QScopedValueRollback noNotifications(m_database.NotifyChanges, false);
    // Stopping in the loop below, or an exception there, skips the Commit.
    TArvTransaction transaction(m_database, {m_table});
    // Has to be read before the first insert. It lets StoreRow save the deletes when there are no
    // old rows.
    m_wasEmpty = m_database.GetDataBase().OpenTable(m_table, {}, 1).Eof();
    int position = 0;
    for (const QString& part : parts)
        if (!ForEachElement(part, "Record", [&](const QXmlStreamAttributes& attributes) {
                const TArvRecord row = m_form.ReadRecord(attributes);
                // The record is read even when the rows are there already, because the name of the
                // document comes from it.
                if (!m_options.hasRows)
                    StoreRow(row, attributes);
                if (m_table == DOKU && m_options.documents)
                    m_options.documents->CopyNamed(row.GetValue(DOKU::D_FILE));
                return Report(++position, count);
            }))
            return false;
    transaction.Commit();
    return true;
}

std::unique_ptr<QIODevice> TUpdateFile::Open(const QString& fileName) const
{
    if (m_options.password.isEmpty())
        return std::make_unique<TSourceFile>(fileName);
    // With a password, the whole content is fetched into memory first, and the reader gets a
    // buffer over it.
    auto content = std::make_unique<QBuffer>();
    content->setData(ReadDocumentBytes(fileName, m_options.password));
    content->open(QIODevice::ReadOnly);
    return content;
}

// A wrong password shows as a damaged file.
bool TUpdateFile::ForEachElement(const QString& fileName, const QString& element, const TVisit& visit) const
{
    // Wraps only opening and reading. What visit throws, say from a database call, passes on with
    // its own text and isn't taken for a damaged file.
    const auto read = [&](const auto& work) {
        try {
            return work();
        } catch (const NqException&) {
            const QString text = m_options.password.isEmpty()
                                     ? QString("!!Fehler in Updatedatei: %s")
                                     : QString("!!Falsches Passwort oder Fehler in Updatedatei: %s");
            throw NqException(WideFormat(TranslateText(text), {fileName}));
        }
    };
    TTableFileReader reader(read([&] { return Open(fileName); }), fileName, element);
    while (read([&] { return reader.Next(); }))
        if (!visit(reader.Attributes()))
            return false;
    return true;
}

void TUpdateFile::CheckBlobFiles(const QXmlStreamAttributes& attributes) const
{
    for (const QXmlStreamAttribute& attribute : attributes)
        if (attribute.qualifiedName().endsWith(blobSuffix) && !attribute.value().isEmpty())
            FindTableFile(m_folder, attribute.value().toString());
}

// The row comes with all of its fields, so it takes the place of the old one as a whole.
void TUpdateFile::StoreRow(const TArvRecord& row, const QXmlStreamAttributes& attributes)
{
    const TArvKey key = KeyOfStoredRow(m_database, m_table, row);
    // In a table that had rows, the old row is always deleted first, and m_keys isn't asked. In
    // one that was empty, the delete is needed only when Add refuses the key, as an earlier row of
    // this import may have it; the later row then wins.
    if (!m_wasEmpty || !m_keys.Add(key))
        m_database.DeleteRecords(m_table, key);
    // In the catalogue's own database, a deleted row is dealt with once the old one is gone. A
    // separate one keeps it.
    if (m_options.isSeparate || !row.IsDeleted()) {
        m_database.InsertRecord(m_table, row);
        ImportBlobFields(key, attributes);
    }
}

void TUpdateFile::ImportBlobFields(const TArvKey& key, const QXmlStreamAttributes& attributes)
{
    // Runs after the insert, since the blob is loaded into the row with this key. A missing or
    // empty attribute leaves the field as it was inserted.
    for (const QString& field : m_form.blobFields)
        if (const QString name = attributes.value(field + blobSuffix).toString(); !name.isEmpty())
            m_database.LoadBlobFromFile(m_table, key, field, FindTableFile(m_folder, name));
}

}  // namespace

bool UpdateFileImport(TArvDbsNat& database, const QString& table, const QString& updateFolder,
                      const TUpdateFileOptions& options, int* count)
{
    int rows = 0;
    const bool isDone = TUpdateFile(database, table, updateFolder, options).Run(rows);
    // After a stop in the first pass, these are the rows read until then. After an exception, the
    // caller's count stays as it was.
    if (count)
        *count = rows;
    return isDone;
}
