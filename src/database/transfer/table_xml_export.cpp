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
#include "sql/block_reader.h"

#include <QFileInfo>
#include <cerrno>
#include <fcntl.h>
#include <unistd.h>

namespace {

constexpr int rowsInPart = 10'000;

[[noreturn]] void FailToWrite(const QString& path, const QString& reason)
{
    throw NqException(WideFormat(TranslateText("!!Datei %s kann nicht geschrieben werden"), {path}) + ": " +
                      reason);
}

// Waiting until each of thousands of blobs is on the disk would take minutes, so WaitForDisk does it once.
void WriteNewFile(const QString& path, const QByteArray& data)
{
    QFile file(path);
    if (!file.open(QFile::WriteOnly | QFile::NewOnly | QFile::Unbuffered) || file.write(data) != data.size())
        FailToWrite(path, file.errorString());
}

void WaitForDisk(const QString& folder)
{
    const int handle = open(QFile::encodeName(folder).constData(), O_RDONLY | O_DIRECTORY);
    const bool isWritten = handle >= 0 && syncfs(handle) == 0;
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
    std::optional<int> WriteRows(int total);  // how many; none when it was stopped
    void WriteRow(const TArvRecord& row);
    QString WriteBlobFile(const TArvRecord& row, const TArvField& field);
    bool AcceptsCount(int total, int exported) const;
    void OpenPart();
    void CloseFile();
    void NoteFile(const QString& fileName) const;

    TArvDbs& m_database;
    const QString& m_table;
    const QString& m_folder;
    const TTableExportOptions& m_options;
    const std::shared_ptr<const TArvDataBaseDescription> m_description =
        m_options.description ? m_options.description : m_database.GetConfig().GetDataBaseDescription();
    std::optional<TTableFileWriter> m_file;
    QStringList m_parts;  // their names
    bool m_hasBlobs = false;
};

bool TTableExport::Run()
{
    // An index from before would name a mix of old and new parts if this does not get to its end.
    const QString indexFile = TableIndexFile(m_folder, m_table);
    ForceDeleteFile(indexFile, true);

    const int total = m_database.GetTableRecordCount(m_table);
    OpenPart();
    const std::optional<int> exported = WriteRows(total);
    CloseFile();
    if (!exported || !AcceptsCount(total, *exported))
        return false;
    if (m_options.rowCount)
        *m_options.rowCount = *exported;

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

std::optional<int> TTableExport::WriteRows(int total)
{
    const QString text = u' ' + TranslateText("!!Datensätze wurden verarbeitet");
    TArvDbsBlockReader reader;
    reader.Open(m_database, m_table);
    int count = 0;
    for (TArvRecord row; reader.ReadNext(row);) {
        WriteRow(row);
        if (++count % rowsInPart == 0) {
            CloseFile();
            OpenPart();
        }
        if (m_options.progress && !m_options.progress(count, total, QString::number(count) + text))
            return std::nullopt;
    }
    return count;
}

void TTableExport::WriteRow(const TArvRecord& row)
{
    m_file->StartElement("Record");
    for (int i = 0; i < row.FieldCount(); ++i) {
        const TArvField& field = row.GetField(i);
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
        data = m_database.ReadBlob(m_table, KeyOfStoredRow(m_database, m_table, row), field.Name());
    else if (!field.value.isEmpty())  // an older table
        data = WideToUtf16(field.value);
    if (!data)
        return {};
    const QString path = MakeRandomFileName(m_folder, "blob");
    WriteNewFile(path, *data);
    NoteFile(path);
    m_hasBlobs = true;
    return QFileInfo(path).fileName();
}

bool TTableExport::AcceptsCount(int total, int exported) const
{
    if (total == exported)
        return true;
    const QString text = WideFormat(
        TranslateText("!!Die Tabelle %s enthält %s Datensätze. Es wurden aber %s Datensätze exportiert."),
        {m_table, QString::number(total), QString::number(exported)});
    if (m_options.messages)
        *m_options.messages += text;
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
    if (m_options.progress) {
        const QString name = QFileInfo(m_file->FileName()).fileName();
        m_options.progress(0, -1, WideFormat(TranslateText("!!Datei \"%s\" wird gespeichert"), {name}));
    }
    m_file->Commit();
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
    if (table == BAUGRUPPEN || !database.TableExists(table))
        return true;
    return TTableExport(database, table, folder, options).Run();
}
