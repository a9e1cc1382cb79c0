/*
 * Collects an update's documents in a waiting folder and moves them over the old ones after the
 * database commit. Announce stores the waiting folder's name in the same transaction as the rows,
 * which ties the files to them. After a crash, Finish compares that name with the folders it
 * finds: on a match it moves the files that are left and completes the update, and it deletes the
 * folder either way. A lock in the document folder keeps two programs from doing this at once.
 */
#include "updates/new_documents.h"

#include "database/catalogue_database.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/document_paths.h"
#include "foundation/files/file_lock.h"
#include "foundation/files/file_search.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/file_types.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QUuid>

using namespace std::chrono_literals;

namespace {

const QString waitingPrefix = ".update-";
const QString announcement = "Update\\Documents";
const QString documentsName = "/documents";
const QString numberName = "/number";
const QString indexName = "/index";

// Besides a name for which no path can be built, this refuses one that leads to the folder itself,
// as that is no file.
QString PathBelow(const QString& folder, const QString& name)
{
    const QString path = BuildLocalDocumentPath(name, folder, {}, false);
    if (path.isEmpty() || path == QDir::cleanPath(ToNativePath(folder)))
        throw NqException(WideFormat(TranslateText("!!Der Dateiname %s ist nicht zulässig."), {name}));
    return path;
}

// Not at the places of programs, settings and tables: documents lie beside these where the catalogue names no
// folder for them.
bool IsAllowed(const QString& path)
{
    // The part before the hyphen counts: "x.adt-journal" has the suffix "adt-journal", which
    // becomes "adt" and is refused.
    const QString type = QFileInfo(path).suffix().section(u'-', 0, 0);  // "adt-journal" is a table's, too
    return QFileInfo(path).dir() != QDir(GetProgramDir()) &&
           !IsExtensionInList(type, {u"NQK", u"CFG", u"DB", u"ADT"});
}

void CheckPlace(const QString& path)
{
    if (!IsAllowed(path))
        throw NqException(WideFormat(TranslateText("!!Der Dateiname %s ist nicht zulässig."), {path}));
}

void Replace(const QString& source, const QString& target)
{
    const QString place = ToDiskPath(target);  // before there is a second folder in another spelling
    QFileInfo(place).dir().mkpath(".");
    // The waiting folder lies within the document folder, so the file is renamed rather than
    // copied. Any result but 0 is a system error, whose text joins the message.
    if (const int error = RenameOver(source, place))
        throw NqException(WideFormat(TranslateText("!!Datei %s kann nicht kopiert werden"), {target}) +
                          "\r\n" + qt_error_string(error));
}

QStringList ListDocuments(const QString& waitingFolder)
{
    return CollectFiles(waitingFolder + documentsName, {}, TSearchMode::RelativePathsInTree);
}

// Can be repeated after an interruption: files that were moved are no longer listed, so the next
// run goes on with the rest.
void PutFilesInPlace(const QString& waitingFolder, const QString& documentFolder)
{
    for (const QString& file : ListDocuments(waitingFolder))
        Replace(waitingFolder + documentsName + u'/' + file, documentFolder + u'/' + file);
}

QStringList ListWaitingFolders(const QString& documentFolder)
{
    // Names that begin with a dot are hidden on Unix, so they wouldn't be listed without
    // QDir::Hidden.
    return ListFolder(documentFolder, waitingPrefix + u'*', QDir::Dirs | QDir::Hidden);
}

std::unique_ptr<TFileLock> LockFolder(const QString& documentFolder)
{
    return std::make_unique<TFileLock>(documentFolder + "/.update", 0ms);
}

QString ReadNote(const QString& fileName)
{
    return SafeFileExists(fileName) ? QString::fromUtf8(TSourceFile(fileName).readAll()) : QString();
}

}  // namespace

// The lock and the waiting folder are built from m_documentFolder, which must therefore stay
// declared before them. The random name keeps this update apart from the remains of others. The
// waiting folder isn't created here.
TNewDocuments::TNewDocuments(const QString& documentFolder, const QString& catalogueFolder)
    : m_documentFolder(QDir::cleanPath(ToDiskPath(documentFolder))),
      m_catalogueFolder(catalogueFolder),
      m_lock(LockFolder(m_documentFolder)),
      m_waitingFolder(m_documentFolder + u'/' + waitingPrefix + QUuid::createUuid().toString(QUuid::Id128))
{
    // A folder that can't be written to has no lock. An update without documents does without it.
    if (!m_lock->IsLocked() && CanWriteInDirectory(m_documentFolder))
        throw NqException("!!Dieser Katalog wird gerade von einem anderen Programm aktualisiert.");
}

TNewDocuments::~TNewDocuments()
{
    if (!m_mustStay)
        DeleteDirectoryTree(m_waitingFolder, true);
}

QString TNewDocuments::SourceIn(const QString& updateFolder, const QString& name) const
{
    return ToDiskPath(PathBelow(updateFolder, name));
}

QString TNewDocuments::PlaceFor(const QString& name) const
{
    const QString path = PathBelow(m_documentFolder, name);
    CheckPlace(path);
    // The check is for the final place, but the path returned is the waiting one. With the
    // document folder "/cat", "/cat/a/b.pdf" loses its first 4 characters and "/a/b.pdf" is put
    // below the waiting folder's "/documents".
    return m_waitingFolder + documentsName + path.mid(m_documentFolder.size());
}

bool TNewDocuments::MayHold(const QString& name) const
{
    return IsAllowed(PathBelow(m_documentFolder, name));
}

bool TNewDocuments::IsEmpty() const { return ListDocuments(m_waitingFolder).isEmpty(); }

// Looks at the old files alone; one that waits in m_waitingFolder doesn't count.
bool TNewDocuments::HasFormer(const QString& name) const
{
    const auto hasFile = [&](const QString& folder) {
        return SafeFileExists(BuildLocalDocumentPath(name, folder, {}, false));
    };
    return hasFile(m_documentFolder) || hasFile(m_catalogueFolder);
}

void TNewDocuments::Announce(TArvDbs& database, const QString& number, const QString& indexFolder) const
{
    // Copying a page can bring linked files for which PlaceFor was never asked, so all are checked
    // here, before the notes are written.
    for (const QString& file : ListDocuments(m_waitingFolder))
        CheckPlace(m_documentFolder + u'/' + file);
    if (m_lock->IsLocked())  // else the folder can't be written to
        WriteTextToFile(m_waitingFolder + numberName, number.toUtf8());
    if (!indexFolder.isEmpty())
        WriteTextToFile(m_waitingFolder + indexName, indexFolder.toUtf8());
    // Without a waiting folder there is nothing that Finish would have to complete.
    if (QFileInfo::exists(m_waitingFolder))
        database.WriteKeyValue(announcement, QFileInfo(m_waitingFolder).fileName());
}

void TNewDocuments::PutInPlace(const std::function<void()>& complete)
{
    // Set before the first file moves. If a move or complete throws, it stays true and the
    // destructor leaves the folder for Finish; after success the folder goes, with its notes.
    m_mustStay = true;
    PutFilesInPlace(m_waitingFolder, m_documentFolder);
    complete();
    m_mustStay = false;
}

bool TNewDocuments::HasUnfinished(const QString& documentFolder)
{
    return !ListWaitingFolders(documentFolder).isEmpty();
}

void TNewDocuments::Finish(TArvDbs& database, const QString& documentFolder, const TCompletion& complete)
{
    const std::unique_ptr<TFileLock> lock = LockFolder(documentFolder);
    // Whoever holds the lock may be in the middle of an update, and its waiting folder must not be
    // taken for a remainder.
    if (!lock->IsLocked())
        return;
    for (const QString& name : ListWaitingFolders(documentFolder)) {
        const QString folder = documentFolder + u'/' + name;
        // The name is in the database only if the transaction was committed. After a rollback it
        // differs, and the files are deleted without being used.
        if (database.ReadKeyValue(announcement) == name) {
            PutFilesInPlace(folder, documentFolder);
            complete(ReadNote(folder + numberName), ReadNote(folder + indexName));
        }
        // Comes last, as complete needs the notes. If an exception ends the work before this, the
        // folder stays for another try.
        DeleteDirectoryTree(folder, true);
    }
}
