/*
 * Makes the update files of the demo from the samples below "updates". A file directly in that
 * folder is written out by itself, while files in a subfolder are gathered into one zip archive of
 * that name: "A/B.XML" becomes B.XML in A.zip. XML content is enciphered if the configuration
 * yields a password, and all other content gets a UTF-8 byte order mark. WriteArchive then writes
 * each archive with libarchive.
 */
#include "builder/steps.h"
#include "configuration/config.h"
#include "documents/document_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/crypt.h"
#include "foundation/system/errors.h"

#include <QMap>
#include <archive.h>
#include <archive_entry.h>
#include <memory>

namespace {

void WriteArchive(const QString& fileName, const QMap<QString, QByteArray>& files)
{
    // The deleter also frees the writer when the exception below is thrown.
    const std::unique_ptr<archive, decltype(&archive_write_free)> writer(archive_write_new(),
                                                                         archive_write_free);
    archive_write_set_format_zip(writer.get());
    // Gathers the results: after the first failure no further header or data is written.
    bool isDone =
        archive_write_open_filename(writer.get(), QFile::encodeName(fileName).constData()) == ARCHIVE_OK;
    for (const auto& [name, content] : files.asKeyValueRange()) {
        const std::unique_ptr<archive_entry, decltype(&archive_entry_free)> entry(archive_entry_new(),
                                                                                  archive_entry_free);
        archive_entry_set_pathname(entry.get(), name.toUtf8().constData());
        // The header announces the size, so it has to be set before archive_write_header, and the
        // data must match it.
        archive_entry_set_size(entry.get(), content.size());
        archive_entry_set_filetype(entry.get(), AE_IFREG);
        archive_entry_set_perm(entry.get(), 0644);
        isDone =
            isDone && archive_write_header(writer.get(), entry.get()) == ARCHIVE_OK &&
            archive_write_data(writer.get(), content.constData(), size_t(content.size())) == content.size();
    }
    // The close stands first in the condition so that it runs even after a failure. It also writes
    // the zip's directory and can fail by itself.
    if (archive_write_close(writer.get()) != ARCHIVE_OK || !isDone)
        throw NqException("Could not write " + fileName);
}

}  // namespace

// In an enciphered catalogue, the tables of an update are enciphered too.
void WriteUpdates(const TSamples& samples, const TArvConfig& config, const QString& folder)
{
    const QString password = GetDocumentPassword(config);
    QMap<QString, QMap<QString, QByteArray>> archives;
    for (const QString& file : samples.FilesIn("updates")) {
        const QByteArray content = samples.Read("updates/" + file);
        if (!file.contains(u'/'))
            WriteTextToFile(folder + u'/' + file, "\xEF\xBB\xBF" + content);
        else if (file.endsWith(".XML"))
            archives[file.section(u'/', 0, 0)][file.section(u'/', 1)] =
                password.isEmpty() ? content : EncryptWithPassword(content, password);
        else
            archives[file.section(u'/', 0, 0)][file.section(u'/', 1)] = "\xEF\xBB\xBF" + content;
    }
    for (const auto& [name, files] : archives.asKeyValueRange())
        WriteArchive(folder + u'/' + name + ".zip", files);
}
