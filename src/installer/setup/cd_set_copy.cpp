/*
 * Installs the catalogue from an archive whose volumes are spread over several discs. CopyFiles
 * reads the list of packed files and the list of large files, copies the uninstaller, unpacks
 * entry by entry and finally joins the large files from their parts in the work folder. Both lists
 * must be there before the unpacking, which uses them for the progress and to recognise parts. The
 * archive reader asks FindVolume for each volume; m_lastVolume remembers the last one found, as
 * the starting point for the next search and as the object named in messages.
 */
#include "installer/setup/cd_set_copy.h"

#include "configuration/config.h"
#include "drivers/local_engine.h"
#include "foundation/files/file_search.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/special_folders.h"
#include "foundation/files/text_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/message_pump.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "installer/setup/install_configuration.h"
#include "installer/setup/installer_keys.h"
#include "installer/setup/setup_tools.h"

#include <QFileInfo>
#include <QSet>
#include <algorithm>

namespace {

const QString userAborted = "!!Abbruch durch Benutzer!";
const QString archiveIsDamaged = "!!Das Archiv ist beschädigt oder unvollständig.";
// Nothing on a disc tells its edition, but one of another doesn't go on where the last disc has ended.
const QString discDoesNotFit =
    "!!Diese CD ist beschädigt, oder sie gehört zu einer anderen Ausgabe des Katalogs.";

QString ThreeDigits(int number) { return PadLeft(QString::number(number), 3, u'0'); }

// Links in the installation are followed: the user may have moved a folder to another disk.
bool LeadsOutside(const QString& name) { return BackslashesToSlashes(name).split(u'/').contains(".."); }

// Marks an error of the archive itself, so that InstallEntry can tell it from a failure to write
// one target file.
class EDamagedArchive : public NqException
{
public:
    using NqException::NqException;
};

// Reads a block, and tells errors of the archive from errors of the file that is written.
bool ReadBlock(TArchiveReader& archive, QByteArray& block)
{
    try {
        return archive.ReadBlock(block);
    } catch (const NqException& error) {
        throw EDamagedArchive(error.Text());
    }
}

}  // namespace

// A folder in the configuration takes precedence over the medium. Callers append "/QBY.001" and
// the like, hence no slash at the end.
QString StartRootPath(const TInstCfgList& parameters, const TArvConfig& config)
{
    const QString folder = ToNativePath(config.Read(keys::StartRootPath));
    return folder.isEmpty() ? parameters.MediumFolder() : ExcludeTrailingSlash(folder);
}

bool IsDisc(const QString& volumeFile, int number)
{
    const QString info = ToDiskPath(QFileInfo(volumeFile).path() + "/CdInfo.txt");
    // The first line must be exactly "CD2" for disc 2. The volume alone isn't enough, since
    // CdInfo.txt tells which disc it lies on.
    return SafeFileExists(volumeFile) && SafeFileExists(info) &&
           TUnicodeFileReader(info).ReadLine() == "CD" + QString::number(number);
}

QString FindDisc(const QString& volumeFile, int number)
{
    if (IsDisc(volumeFile, number))
        return volumeFile;
    const QFileInfo volume(volumeFile);
    // The last place is the parent of the volume's folder: for /media/CD1/QBY.002 it is /media,
    // where a folder CD2 would be found.
    const QStringList places = GetMediaFolders() + QStringList{QFileInfo(volume.path()).path()};
    QSet<QString> found;  // the places may be the same
    for (const QString& folder : places)
        for (const QString& medium : ListFolder(folder, "*", QDir::Dirs)) {
            const QString beside = ToDiskPath(folder + u'/' + medium + u'/' + volume.fileName());
            if (IsDisc(beside, number))
                found += QFileInfo(beside).canonicalFilePath();
        }
    // Two different discs with the same number, perhaps of two editions, are no result; the user
    // has to choose then.
    return found.size() == 1 ? *found.cbegin() : QString();
}

QList<TPackedFile> ReadArchiveDirectory(const QString& folder)
{
    QList<TPackedFile> files;
    for (TUnicodeFileReader reader(folder + "/QBY.ZFC", true); !reader.Eof();) {
        const QString line = reader.ReadLine();
        // A line holds the size, a tab and the name. A size that is no number counts as 0.
        if (!line.isEmpty())
            files += {TextAfterChar(line, u'\t'), TextBeforeChar(line, u'\t').toLongLong()};
    }
    return files;
}

QList<TLargeFile> ReadLargeFiles(const TArvConfig& config)
{
    QList<TLargeFile> files;
    const int count = config.ReadAttributeInt(keys::LargeFiles, "Count");
    const auto keyOf = [](int index) { return keys::LargeFiles + "\\File" + QString::number(index); };
    // Ends at the first missing key, even when Count promises more.
    for (int i = 0; i < count && config.KeyExists(keyOf(i)); ++i) {
        QString name = BackslashesToSlashes(config.ReadString(keyOf(i)));
        // Removes one character if there is a leading slash, otherwise none, for the name is
        // relative to the installation.
        name.remove(0, name.startsWith(u'/'));
        // The number keeps files of the same name in different folders apart: \Data\big.dat as
        // File0 has the parts BIG000.001, BIG000.002 and so on.
        files += {name, WideUpperCase(ExtractFileNameWithoutExt(name, false)) + ThreeDigits(i)};
    }
    return files;
}

bool TLargeFile::HasPart(const QString& fileName) const
{
    return IsIntegerText(ExtractExtNoDot(fileName)) &&
           WideUpperCase(ExtractFileNameWithoutExt(BackslashesToSlashes(fileName), false)) == parts;
}

// Looks through the entries of the first volume without unpacking them. The date is invalid if the
// catalogue isn't found there.
QDateTime ReadDateOfCatalogue(const TInstCfgList& parameters, const TArvConfig& config)
{
    const QString firstVolume = StartRootPath(parameters, config) + "/QBY.001";
    const QList<TLargeFile> largeFiles = ReadLargeFiles(config);
    const auto isCatalogue = [&](const QString& packed) {
        // The catalogue may itself be a large file. Its entry then bears the name of a part, which
        // is traced back to the whole file.
        const auto whole =
            std::ranges::find_if(largeFiles, [&](const TLargeFile& file) { return file.HasPart(packed); });
        const QString name = whole == largeFiles.end() ? packed : whole->name;
        return name.compare("Data/" + catalogueFileName, Qt::CaseInsensitive) == 0;
    };
    try {
        // Offers no volume but the first, so that no other disc is asked for just to learn a date.
        TArchiveReader archive([&](int number) { return number == 1 ? firstVolume : QString(); });
        while (archive.Next())
            if (isCatalogue(archive.Entry().name))
                return archive.Entry().date;
    } catch (const NqException&) {  // the rest is on other discs; the copying tells of a damaged one
    }
    return {};
}

TInstallWork::TKind TCdSetCopy::Kind() const
{
    return {.isDovrel = IsDovrel(m_config), .abortMessage = userAborted};
}

QString TCdSetCopy::AbortedObject() const
{
    return u'(' + m_parameters.Value(params::InstSprache) + ") " + m_lastVolume;
}

void TCdSetCopy::CopyFiles()
{
    const QString root = StartRootPath(m_parameters, m_config);
    // Must be set before the archive is opened, because FindVolume derives the folder of the first
    // volume from it.
    m_lastVolume = root + "/QBY.001";
    try {
        // Without this file m_total stays 0, and Unpack reports no total progress.
        if (SafeFileExists(root + "/QBY.ZFC"))
            m_directory = ReadArchiveDirectory(root);
        for (const TPackedFile& file : std::as_const(m_directory))
            m_total += file.size;
        m_largeFiles = ReadLargeFiles(m_config);
        CopyUninstaller();
        TArchiveReader archive([this](int number) { return FindVolume(number); });
        Unpack(archive);
    } catch (const NqException& error) {
        if (!IsAborted()) {  // else it only lacks a disc
            LogFailure(error);
            // An error on the first volume can't come from a wrong disc that was inserted later,
            // so it gets the other message.
            Fail(m_lastVolume, m_lastVolume.endsWith(".001") ? archiveIsDamaged : discDoesNotFit);
            GiveUp();  // it fits its documents better than the half of a new one
        }
    }
    if (!IsStopped())
        JoinLargeFiles();
    // Comes after the joining, since the catalogue may be one of the joined files.
    if (HasFailures() && !HasCatalogue())
        GiveUp();
}

// The archive has the uninstaller too, but perhaps on the last disc. Copied first, it can also remove half an
// installation.
void TCdSetCopy::CopyUninstaller()
{
    const QString name = m_parameters.Value(params::UninstFileName);
    const QString source = m_parameters.MediumFolder() + u'/' + name;
    if (SafeFileExists(source))
        InstallFile(m_parameters.InInstallFolder(name),
                    [&](const TInstallTarget& place) { return CopyInstalledFile(source, place); });
}

void TCdSetCopy::Unpack(TArchiveReader& archive)
{
    const TExcludedFiles excluded(m_parameters);
    while (!IsStopped() && archive.Next()) {
        const TArchiveEntry& entry = archive.Entry();
        // Skipped entries count too, because m_total is the sum of all packed files. A negative
        // size must not turn the progress back.
        m_done += std::max<qint64>(entry.size, 0);
        if (entry.kind == TArchiveEntry::File && !excluded.Contains(entry.name))
            InstallEntry(archive);
        if (m_total > 0)
            emit TotalProgress(int(std::min<qint64>(m_done * 100 / m_total, 100)), 100);
    }
}

void TCdSetCopy::InstallEntry(TArchiveReader& archive)
{
    const QString name = archive.Entry().name;
    // Only a whole ".." between slashes or backslashes is refused; a name such as a..b.txt passes.
    if (LeadsOutside(name))
        return Fail(name, archiveIsDamaged);
    const bool isPart =
        std::ranges::any_of(m_largeFiles, [&](const TLargeFile& file) { return file.HasPart(name); });
    // Parts go to the work folder, where JoinLargeFiles picks them up.
    const QString target = isPart ? WorkFolder() + u'/' + BackslashesToSlashes(name) : TargetOf(name);
    emit FileStarted("Zip:\\" + ShortenPath(name), ShortenPath(target));
    std::exception_ptr damage;  // an error of the archive concerns all files
    InstallFile(target, [&](const TInstallTarget& place) {
        try {
            return WriteEntry(archive, place);
        } catch (const EDamagedArchive&) {
            // Kept here and thrown again after InstallFile, so that it reaches CopyFiles and ends
            // the unpacking. Errors of the target file aren't caught here; they are left to
            // InstallFile.
            damage = std::current_exception();
            return false;
        }
    });
    if (damage)
        std::rethrow_exception(damage);
}

bool TCdSetCopy::WriteEntry(TArchiveReader& archive, const TInstallTarget& place)
{
    TInstalledFile file(place);
    const TCopyProgress progress = FileProgressEvent();
    QByteArray block;
    // Stopping through the progress leaves the file without Commit. An empty entry skips the loop,
    // but is still dated and committed.
    for (qint64 done = 0; ReadBlock(archive, block); done += block.size()) {
        if (done == 0)
            file.SetExecutable(BeginsLikeProgram(block));  // the archive doesn't say it
        file.Write(block);
        if (!progress(done + block.size(), archive.Entry().size))
            return false;
    }
    // For a part this date matters later: JoinLargeFiles gives the date of the first part to the
    // whole file.
    file.SetDate(archive.Entry().date);
    file.Commit();
    return true;
}

// The first volume lies where the installation was started. On a share, the discs may lie side by side.
QString TCdSetCopy::FindVolume(int number)
{
    const QString folder = QFileInfo(m_lastVolume).path();
    const QString name = "/QBY." + ThreeDigits(number);
    const QString expected = ToDiskPath(folder + name);
    // From /share/CD1 this leads to /share/CD1/../CD2/QBY.002.
    const QString beside = ToDiskPath(folder + "/../CD" + QString::number(number) + name);
    QString fileName = IsDisc(beside, number) ? beside : expected;
    // The first volume is returned unchecked, without asking for a disc.
    if (number > 1 && !IsDisc(fileName, number)) {
        TUserPrompts::Current().Tell(
            WideFormat(TranslateText("!!Bitte legen Sie die CD %s ein"), {QString::number(number)}),
            TPromptKind::Information);
        // The user's choice is checked by FindDisc as well, which also looks in the folders beside
        // it. If nothing fits, the question comes again.
        while ((fileName = FindDisc(fileName, number)).isEmpty()) {
            const QString chosen = OnChooseVolume ? OnChooseVolume(number, expected) : QString();
            if (chosen.isEmpty()) {
                // Without this, CopyFiles would take an error that follows for a damaged archive
                // instead of an abort.
                RequestAbort();
                return {};
            }
            fileName = ToDiskPath(chosen);
        }
    }
    m_lastVolume = fileName;
    return fileName;
}

// A damaged set may have brought only some parts of a file. Then an older file stays as it is.
void TCdSetCopy::JoinLargeFiles()
{
    for (int i = 0; i < m_largeFiles.size() && !IsAborted(); ++i) {
        const TLargeFile& file = m_largeFiles[i];
        if (LeadsOutside(file.name)) {
            Fail(file.name, archiveIsDamaged);
            continue;
        }
        const QString target = m_parameters.InInstallFolder(file.name);
        const QString firstVolume = ToDiskPath(WorkFolder() + u'/' + file.parts + ".001");
        if (!SafeFileExists(firstVolume) || !HasAllParts(file))
            continue;
        emit FileStarted(">500MBFile:" + ShortenPath(firstVolume), ShortenPath(target));
        const QDateTime date = QFileInfo(firstVolume).lastModified();  // tells the catalogue's edition
        InstallFile(target, [&](const TInstallTarget& place) {
            JoinVolumes(firstVolume, place, [this](int position, int volumeCount) {
                // Volume 1 of 4 gives 25.
                emit FileProgress(position * 100 / volumeCount);
            });
            // ReadWrite keeps the content, whereas WriteOnly alone would empty the file. The date
            // is set after the joining, because writing would change it again.
            if (QFile joined(place.path); joined.open(QFile::ReadWrite))
                joined.setFileTime(date, QFile::FileModificationTime);
            return true;
        });
        // Counts joined files here, not percent as in Unpack.
        emit TotalProgress(i + 1, int(m_largeFiles.size()));
    }
}

bool TCdSetCopy::HasAllParts(const TLargeFile& file)
{
    // The directory tells which parts belong to the file; other entries pass at once.
    return std::ranges::all_of(m_directory, [&](const TPackedFile& packed) {
        return !file.HasPart(packed.name) || SafeFileExists(WorkFolder() + u'/' + packed.name);
    });
}

QStringList TCdSetCopy::ControlLibraries() const { return ListFiles(m_parameters.InstallFolder(), "*.OCX"); }
