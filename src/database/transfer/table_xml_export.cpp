/*
 * Writes one stored table as part files, with each blob in a file of its own, and at last the
 * index that names the parts. The old index goes first and the new one comes last, so an index
 * stands for a complete set. Rows are streamed through m_file, which holds the one XML file that
 * is open. A blob is read whole, or in pieces where the database offers that, and may be taken
 * from a file of an earlier export when its hash is known. When the progress event asks to stop,
 * m_isStopped ends the loops, and no index is written.
 */
#include "configuration/built_in_tables.h"
#include "database/transfer/table_files.h"
#include "database/transfer/table_xml.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/encodings.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "sql/blob_parts.h"
#include "sql/block_reader.h"

#include <QCryptographicHash>
#include <QFileInfo>
#include <cerrno>
#include <fcntl.h>
#include <unistd.h>

namespace {

constexpr int rowsInPart = 10'000;
constexpr int blobPart = 256 * 1024;  // bytes; two seconds on a line of 1 Mbit/s
constexpr qint64 megabyte = 1'000'000;

[[noreturn]] void FailToWrite(const QString& path, const QString& reason)
{
    throw NqException(WideFormat(TranslateText("!!Datei %s kann nicht geschrieben werden"), {path}) + ": " +
                      reason);
}

// Waiting until each of thousands of blobs is on the disk would take minutes, so WaitForDisk does it once.
void WriteNewFile(const QString& path, const QByteArray& data)
{
    // NewOnly refuses a name that is taken, so no other blob is overwritten. Unbuffered lets a
    // full disk show in the result of write, and not only when the file is closed.
    QFile file(path);
    if (!file.open(QFile::WriteOnly | QFile::NewOnly | QFile::Unbuffered) || file.write(data) != data.size())
        FailToWrite(path, file.errorString());
}

// Lower-case hex, the form in which the hashes of the server and the keys of blobFiles are
// compared with it.
QByteArray HashOf(const QByteArray& data)
{
    return QCryptographicHash::hash(data, QCryptographicHash::Sha256).toHex();
}

void WaitForDisk(const QString& folder)
{
    // syncfs writes out the whole file system that the handle lies on, so opening the folder is
    // enough for all files in it.
    const int handle = open(QFile::encodeName(folder).constData(), O_RDONLY | O_DIRECTORY);
    const bool isWritten = handle >= 0 && syncfs(handle) == 0;
    // Kept at once, since close may change errno. When open has failed, syncfs was not called, and
    // this is still the error of open.
    const int error = errno;
    if (handle >= 0)
        close(handle);
    if (!isWritten)
        FailToWrite(folder, qt_error_string(error));
}

class TTableExport
{
public:
    TTableExport(TArvDbs& database, const QString& table, const QString& folder,
                 const TTableExportOptions& options)
        : m_database(database),
          m_table(table),
          m_folder(folder),
          m_options(options)
    {}

    bool Run();

private:
    void WriteRows();
    bool Report();  // false when the work was stopped
    void WriteRow(const TArvRecord& row);
    QString WriteBlobFile(const TArvRecord& row, const TArvField& field);
    qint64 SizeOfUnknownBlobs() const;
    std::optional<QByteArray> ReadBlob(const TArvKey& key, const QString& field);
    QByteArray ReadKnownBlob(const QByteArray& hash) const;  // empty for an unknown one
    void ShareFile(const QString& path, const QByteArray& data) const;
    bool AcceptsCount() const;
    void OpenPart();
    void CloseFile();
    void NoteFile(const QString& fileName) const;

    TArvDbs& m_database;
    // References to the caller's arguments: the object must not outlive the call that made it.
    const QString& m_table;
    const QString& m_folder;
    const TTableExportOptions& m_options;
    // Its initialiser uses m_options and m_database, so it has to be declared after them.
    const std::shared_ptr<const TArvDataBaseDescription> m_description =
        m_options.description ? m_options.description : m_database.GetConfig().GetDataBaseDescription();
    const QString m_progressText = u' ' + TranslateText("!!Datensätze wurden verarbeitet");
    std::optional<TTableFileWriter> m_file;
    QStringList m_parts;  // their names
    int m_total = 0;
    int m_count = 0;           // written so far
    qint64 m_bytesToCome = 0;  // of blobs, from a server
    qint64 m_bytesRead = 0;
    bool m_hasBlobs = false;
    bool m_isStopped = false;
};

bool TTableExport::Run()
{
    // An index from before would name a mix of old and new parts if this does not get to its end.
    const QString indexFile = TableIndexFile(m_folder, m_table);
    ForceDeleteFile(indexFile, true);

    // Counted before the rows are read. Others may add or delete rows meanwhile, which
    // AcceptsCount finds out.
    m_total = m_database.GetTableRecordCount(m_table);
    m_bytesToCome = SizeOfUnknownBlobs();
    // Opened before the first row is known, so an empty table has one part without records. The
    // import relies on that: it takes an index without parts for a damaged file.
    OpenPart();
    WriteRows();
    CloseFile();
    // The parts and blobs written so far stay in the folder, and in the caller's list of files.
    if (m_isStopped || !AcceptsCount())
        return false;
    if (m_options.rowCount)
        *m_options.rowCount = m_count;

    if (m_hasBlobs && m_options.outlastsPowerCut)  // the index tells that all is there
        WaitForDisk(QFileInfo(indexFile).path());
    m_file.emplace(indexFile);
    for (const QString& part : m_parts) {
        m_file->StartElement("File");
        m_file->AddAttribute("Name", part);
        m_file->EndElement();
    }
    CloseFile();
    return true;
}

void TTableExport::WriteRows()
{
    TArvDbsBlockReader reader;
    reader.Open(m_database, m_table);
    // Report runs after each row, and m_isStopped is tested before ReadNext, so no further row is
    // fetched after a stop.
    for (TArvRecord row; !m_isStopped && reader.ReadNext(row); Report()) {
        WriteRow(row);
        // 25,000 rows give parts of 10,000, 10,000 and 5,000. Exactly 10,000 give a full part and
        // an empty one.
        if (++m_count % rowsInPart == 0) {
            CloseFile();
            OpenPart();
        }
    }
}

bool TTableExport::Report()
{
    // Once the work is stopped the event is not called again, however many callers still ask.
    if (!m_options.progress || m_isStopped)
        return !m_isStopped;
    QString text = QString::number(m_count) + m_progressText;
    // What was read is rounded down and the total up: 1,500,000 of 2,500,000 bytes show as 1 / 3
    // MB, and a small total never as 0.
    if (m_bytesToCome > 0)
        text += QString(" (%1 / %2 MB)")
                    .arg(m_bytesRead / megabyte)
                    .arg((m_bytesToCome + megabyte - 1) / megabyte);
    m_isStopped = !m_options.progress(m_count, m_total, text);
    return !m_isStopped;
}

void TTableExport::WriteRow(const TArvRecord& row)
{
    m_file->StartElement("Record");
    for (int i = 0; i < row.FieldCount(); ++i) {
        const TArvField& field = row.GetField(i);
        // The description decides which fields are written and which of them are blobs. How a blob
        // is read depends on the stored column, in WriteBlobFile.
        const TArvDataBaseField* described = m_description->FindField(m_table, field.Name());
        if (!described)
            continue;
        if (described->DataType() != TDataType::Binary)
            m_file->AddAttribute(field.Name(), field.value);
        else if (const QString name = WriteBlobFile(row, field); !name.isEmpty())
            m_file->AddAttribute(field.Name() + blobSuffix, name);
    }
    m_file->EndElement();
}

// Gives the file's name; none for an empty blob.
QString TTableExport::WriteBlobFile(const TArvRecord& row, const TArvField& field)
{
    std::optional<QByteArray> data;
    if (m_database.GetFieldInfo(m_table, field.Name())->kind == TDataType::Binary)
        data = ReadBlob(KeyOfStoredRow(m_database, m_table, row), field.Name());
    else if (!field.value.isEmpty())  // an older table
        data = WideToUtf16(field.value);
    // Also the case when ReadBlob was stopped halfway. The row then lacks the attribute, but no
    // index will name its part.
    if (!data)
        return {};
    const QString path = MakeRandomFileName(m_folder, "blob");
    if (m_options.blobFiles)
        ShareFile(path, *data);
    else
        WriteNewFile(path, *data);
    NoteFile(path);
    m_hasBlobs = true;
    return QFileInfo(path).fileName();
}

// At the end of a slow line the photos of all colleagues take minutes, so the user is told how much they are.
qint64 TTableExport::SizeOfUnknownBlobs() const
{
    auto* server = dynamic_cast<TBlobsInParts*>(&m_database.GetDataBase());
    // The list costs the server a query, so it is fetched only when somebody watches and known
    // files can be told from new ones. A size of 0 leaves the megabytes out of the text.
    if (!server || !m_options.progress || !m_options.blobFiles)
        return 0;
    qint64 size = 0;
    for (const TFieldInfo& column : m_database.GetDataBase().GetColumns(m_table))
        if (column.kind == TDataType::Binary)
            for (const auto& [hash, length] : server->ListBlobSizes(m_table, column.name).asKeyValueRange())
                size += m_options.blobFiles->contains(hash) ? 0 : length;
    return size;
}

// From a server, a long blob comes in parts, so that windows live meanwhile, and the work can be stopped.
std::optional<QByteArray> TTableExport::ReadBlob(const TArvKey& key, const QString& field)
{
    auto* server = dynamic_cast<TBlobsInParts*>(&m_database.GetDataBase());
    if (!server)
        return m_database.ReadBlob(m_table, key, field);
    const bool mayBeKnown = m_options.blobFiles && !m_options.blobFiles->isEmpty();
    // When files are known, a request for 0 bytes brings just size and hash, and a known blob
    // needs no more. Otherwise the first piece comes along at once: 600,000 bytes arrive as
    // 262,144, 262,144 and 75,712.
    const TBlobPart first = server->ReadBlobPart(m_table, key, field, 0, mayBeKnown ? 0 : blobPart);
    if (first.size == 0)
        return std::nullopt;
    QByteArray data = mayBeKnown ? ReadKnownBlob(first.hash) : first.bytes;
    m_bytesRead += first.bytes.size();
    while (data.size() < first.size) {
        if (!Report())
            return std::nullopt;
        const TBlobPart next = server->ReadBlobPart(m_table, key, field, data.size(), blobPart);
        // An empty answer would keep the loop going for ever. The hash then differs, and the blob
        // is read in one go.
        if (next.bytes.isEmpty())
            break;
        data += next.bytes;
        m_bytesRead += next.bytes.size();
    }
    // Another viewer may have changed it between two parts.
    return HashOf(data) == first.hash ? data : m_database.ReadBlob(m_table, key, field);
}

QByteArray TTableExport::ReadKnownBlob(const QByteArray& hash) const
{
    const QString path = m_options.blobFiles->value(hash);
    return path.isEmpty() ? QByteArray() : TSourceFile(path).readAll();
}

// A second name for a known file takes no room on the disk. Some disks know no second names.
void TTableExport::ShareFile(const QString& path, const QByteArray& data) const
{
    // A new hash gets an empty entry here. The reference points into the table, so nothing may be
    // added to that before the last line.
    QString& known = (*m_options.blobFiles)[HashOf(data)];
    // The content is compared first, as the known file may have changed since it was noted. Linked
    // names share one content: to change one file in place is to change the others.
    if (known.isEmpty() || TSourceFile(known).readAll() != data ||
        link(QFile::encodeName(known).constData(), QFile::encodeName(path).constData()) != 0)
        WriteNewFile(path, data);
    known = path;
}

bool TTableExport::AcceptsCount() const
{
    if (m_total == m_count)
        return true;
    const QString text = WideFormat(
        TranslateText("!!Die Tabelle %s enthält %s Datensätze. Es wurden aber %s Datensätze exportiert."),
        {m_table, QString::number(m_total), QString::number(m_count)});
    if (m_options.messages)
        *m_options.messages += text;
    // Without confirm a difference is only reported and the export goes on. With it, only Ignore
    // lets the index be written.
    return !m_options.confirm ||
           TUserPrompts::Current().Ask(text, TPromptKind::Warning, PromptIgnore | PromptCancel,
                                       PromptCancel) == PromptIgnore;
}

void TTableExport::OpenPart()
{
    m_parts += TablePartName(*m_description, m_table, int(m_parts.size()) + 1);
    m_file.emplace(m_folder + u'/' + m_parts.back());
}

void TTableExport::CloseFile()
{
    // A total of -1 means that the time is unknown. The answer is ignored, as the file is finished
    // even after a stop.
    if (m_options.progress) {
        const QString name = QFileInfo(m_file->FileName()).fileName();
        m_options.progress(0, -1, WideFormat(TranslateText("!!Datei \"%s\" wird gespeichert"), {name}));
    }
    m_file->Commit();
    // Noted after Commit, so the list names only files that are there.
    NoteFile(m_file->FileName());
    m_file.reset();
}

void TTableExport::NoteFile(const QString& fileName) const
{
    if (m_options.files)
        *m_options.files += fileName;
}

}  // namespace

bool ExportTableToXml(TArvDbs& database, const QString& table, const QString& folder,
                      const TTableExportOptions& options)
{
    // True says that nothing went wrong, not that there are files.
    if (table == BAUGRUPPEN || !database.TableExists(table))
        return true;
    return TTableExport(database, table, folder, options).Run();
}
