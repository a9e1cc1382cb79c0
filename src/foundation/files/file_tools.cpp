/*
 * Copies, compares, replaces and deletes files, and answers questions about them. CopyFile is the
 * common way to copy: CopyFileIfChanged and CopyBesideOthers decide whether it is needed, and
 * RenameOver falls back on it. Whatever is written passes through a TTargetFile, so the old
 * content stays until Commit. Errors come back in two ways: copying and writing throw an
 * NqException, while the deleting functions and most questions answer with a plain value such as
 * false or -1.
 */
#include "foundation/files/file_tools.h"

#include "foundation/files/paths.h"
#include "foundation/files/text_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/message_pump.h"
#include "foundation/text/encodings.h"
#include "foundation/text/patterns.h"
#include "foundation/text/text.h"

#include <QCoreApplication>
#include <QStorageInfo>
#include <sys/stat.h>
#include <sys/statvfs.h>

namespace {

// Copies only the right to execute: a copy from a disc must not be write-protected.
void CopyRightToExecute(const QFileDevice& from, const QFileDevice& to)
{
    constexpr mode_t execute = S_IXUSR | S_IXGRP | S_IXOTH;
    struct stat source = {};
    struct stat target = {};
    // A source with 0555 and a target with 0644 give 0755: the target keeps its right to write and
    // gains the three to execute.
    if (fstat(from.handle(), &source) == 0 && fstat(to.handle(), &target) == 0)
        fchmod(to.handle(), (target.st_mode & ACCESSPERMS & ~execute) | (source.st_mode & execute));
}

void KeepOwnersAndRights(const QString& newFile, const QString& oldFile)
{
    QFile file(newFile);
    struct stat old = {};
    struct stat status = {};
    if (stat(QFile::encodeName(oldFile).constData(), &old) != 0 || !file.open(QFile::ReadOnly) ||
        fstat(file.handle(), &status) != 0)
        return;
    // The owners come first, because an access list that is copied with them changes the mode
    // bits, which fchmod then settles.
    KeepOwners(file.handle(), oldFile);
    const mode_t rights = old.st_mode & (S_IRUSR | S_IWUSR | S_IRGRP | S_IWGRP | S_IROTH | S_IWOTH);
    // If the new file is executable for its owner, all who may read it may also execute it.
    // Shifting by 2 turns each right to read into the one to execute: old rights of 0640 give 0440
    // >> 2 = 0110, together 0750.
    const mode_t execute = status.st_mode & S_IXUSR ? (rights & (S_IRUSR | S_IRGRP | S_IROTH)) >> 2 : 0;
    fchmod(file.handle(), rights | execute);
}

void CopyFile(const QString& source, const QString& target)
{
    TSourceFile from(source);
    TTargetFile to(target);
    QByteArray block;
    while (from.ReadBlock(block))
        to.Write(block);
    // Rights and date are set before Commit, so the target appears with both in place. The date
    // has to follow the last Write, which would change it again. A file system that refuses the
    // date does not stop the copy.
    CopyRightToExecute(from, to);
    to.SetFileDate(from.FileDate());
    to.Commit();
}

bool IsSameFile(const QString& source, const QString& target)
{
    // secsTo drops fractions: times 1.9 seconds apart still count as equal, 2 seconds do not.
    const TUnicodeFileReader a(source);
    const TUnicodeFileReader b(target);
    // Memory sticks keep times to two seconds.
    return std::abs(a.FileDate().secsTo(b.FileDate())) < 2 && a.SameLeadingBytes(b);
}

constexpr QByteArrayView versionMark = "ORVANE FILE VERSION ";
constexpr qsizetype longestVersion = 40;

// The text between a version mark and the next zero byte. The mark above has none behind it.
QString FindVersion(QByteArrayView bytes)
{
    for (qsizetype start = bytes.indexOf(versionMark); start >= 0;
         start = bytes.indexOf(versionMark, start)) {
        start += versionMark.size();
        // Without a zero byte indexOf gives -1 and the length becomes negative. That is passed
        // over like an empty or overlong text, and the search goes on behind this mark.
        const qsizetype length = bytes.indexOf('\0', start) - start;
        if (length > 0 && length <= longestVersion)
            return QString::fromLatin1(bytes.sliced(start, length));
    }
    return {};
}

QString ReadVersion(const QString& fileName)
{
    try {
        TSourceFile file(fileName);
        QByteArray bytes;  // a block, and the end of the one before, where a mark may begin
        QByteArray block;
        QString version;
        while (version.isEmpty() && file.ReadBlock(block)) {
            // A mark of 20 bytes, a version of 40 and its zero make 61. When the border between
            // two blocks cuts them, at most 60 lie before it, and just these are kept.
            bytes = bytes.right(versionMark.size() + longestVersion) + block;
            version = FindVersion(bytes);
        }
        return version;
    } catch (const NqException&) {
        return {};
    }
}

// Takes the names as the disk has them: there a "\" is a letter, and "..\x" does not lead out of the folder.
bool DeleteTree(const QString& folder, bool removeFolder, bool keepFiles)
{
    constexpr auto all = QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot;
    bool isComplete = true;
    for (const QFileInfo& entry : QDir(folder).entryInfoList(all)) {
        // isDir follows links, so without the second test the contents of a linked folder
        // elsewhere would be deleted. A link is removed like a file.
        if (entry.isDir() && !entry.isSymLink())
            isComplete &= DeleteTree(entry.filePath(), true, keepFiles);
        else if (!keepFiles)
            isComplete &= QFile::remove(entry.filePath());
        LetMessagesThrough();
    }
    // With keepFiles a subfolder that still holds something is no failure; only those that are
    // empty by now are removed.
    const bool mayStay = !removeFolder || (keepFiles && !QDir(folder).isEmpty(all));
    return isComplete && (mayStay || QDir().rmdir(folder) || !QFileInfo::exists(folder));
}

}  // namespace

bool SafeFileExists(const QString& fileName) { return QFileInfo(ToDiskPath(fileName)).isFile(); }

bool FileExistsNoWildcard(const QString& fileName)
{
    return !HasWildcards(fileName) && SafeFileExists(fileName);
}

qint64 GetFileSize64(const QString& fileName)
{
    const QFileInfo info(ToDiskPath(fileName));
    // An empty file gives 0, so -1 is left for what is missing or is no file.
    return info.isFile() ? info.size() : -1;
}

// Moves the stream on by the bytes it reads; who wants the whole text must go back first.
bool IsXmlStream(QIODevice& stream) { return stream.read(5) == "<?xml"; }

bool IsXmlFile(const QString& fileName)
{
    TSourceFile file(fileName);
    return IsXmlStream(file);
}

bool StripUtf8Bom(QByteArray& bytes)
{
    const bool hasMark = bytes.startsWith("\xEF\xBB\xBF");
    if (hasMark)
        bytes.remove(0, 3);
    return hasMark;
}

bool IsDriveReady(const QString& path)
{
    struct statvfs status = {};
    // Some file systems, such as /proc, answer but have no blocks; they don't count as ready.
    return statvfs(QFile::encodeName(ToDiskPath(path)).constData(), &status) == 0 && status.f_blocks > 0;
}

bool IsOnFixedDrive(const QString& fileName)
{
    // The folder is asked, so the file itself need not exist yet. Any type of file system that
    // isn't listed counts as fixed.
    const QString folder = QFileInfo(ToDiskPath(fileName)).absolutePath();
    const QList<QByteArray> others = {"iso9660", "udf",  "vfat", "exfat", "nfs",
                                      "nfs4",    "cifs", "smb3", "9p",    "fuse.sshfs"};
    return IsDriveReady(folder) && !others.contains(QStorageInfo(folder).fileSystemType());
}

bool HaveSameBytes(const QString& fileName, const QString& otherFile)
{
    QFile file(ToDiskPath(fileName)), other(ToDiskPath(otherFile));
    if (!file.open(QFile::ReadOnly) || !other.open(QFile::ReadOnly) || file.size() != other.size())
        return false;
    constexpr qint64 blockSize = 1024 * 1024;
    // The sizes are equal here, so the end of one file is the end of both. An empty block before
    // it means a read error, and counts as a difference. Two empty files are the same.
    while (!file.atEnd())
        if (const QByteArray block = file.read(blockSize); block.isEmpty() || block != other.read(blockSize))
            return false;
    return true;
}

QString GetFileVersion(const QString& fileName)
{
    if (!fileName.isEmpty())
        return ReadVersion(fileName);
    // Read once and kept as long as the process runs, even if the program's file is replaced
    // meanwhile.
    static const QString ofThisProgram = ReadVersion(QCoreApplication::applicationFilePath());
    return ofThisProgram;
}

bool CopyFileIfChanged(const QString& source, const QString& target)
{
    // The date that CopyFile hands on is what lets the next call recognise the copy as unchanged.
    const bool isCopied = !SafeFileExists(target) || !IsSameFile(source, target);
    if (isCopied)
        CopyFile(source, target);
    return isCopied;
}

QString CopyBesideOthers(const QString& fileName, const QString& folder)
{
    const QFileInfo source(ToDiskPath(fileName));
    const auto pathOf = [&](const QString& name) { return ToNativePath(folder) + u'/' + name; };
    QString copy = pathOf(source.fileName());
    // "plan.pdf" is followed by "plan_1.pdf", "plan_2.pdf" and so on, up to a free name or a file
    // with the same bytes, which then serves as the copy.
    for (int number = 1; SafeFileExists(copy) && !HaveSameBytes(fileName, copy); ++number)
        copy = pathOf(source.completeBaseName() + u'_' + QString::number(number) + u'.' + source.suffix());
    if (!SafeFileExists(copy))
        CopyFile(fileName, copy);
    return copy;
}

int RenameOver(const QString& fileName, const QString& target)
{
    // Must come before the renaming, after which the old file's owners and rights can no longer be
    // read.
    KeepOwnersAndRights(fileName, target);
    if (std::rename(QFile::encodeName(fileName).constData(), QFile::encodeName(target).constData()) == 0)
        return 0;
    if (errno != EXDEV)
        return errno;
    // A rename can't cross file systems, so the file is copied and then removed. A copy that fails
    // throws and leaves the source where it is.
    CopyFile(fileName, target);
    QFile::remove(fileName);
    return 0;
}

void WriteTextToFile(const QString& fileName, QByteArrayView text)
{
    TTargetFile file(fileName);
    file.Write(text);
    file.Commit();
}

void WriteWideTextToFile(const QString& fileName, const QString& text)
{
    WriteTextToFile(fileName, WideToUtf16(text));
}

bool ForceDeleteFile(const QString& fileName, bool clearReadOnly)
{
    const QFileInfo file(ToDiskPath(fileName));
    // Linux lets a write-protected file be deleted if its folder is writable, so the protection
    // has to be asked for here. clearReadOnly only skips that question.
    return (clearReadOnly || file.permission(QFile::WriteOwner)) && QFile::remove(file.filePath());
}

bool DeleteFileAndForget(QString& fileName)
{
    const QString path = ToDiskPath(fileName);
    const bool isDeleted = !path.isEmpty() && QFile::remove(path);
    // The name is also cleared when the file was already gone; a name that remains means that
    // something is still there.
    if (!QFileInfo::exists(path))
        fileName.clear();
    return isDeleted;
}

bool DeleteDirectoryTree(const QString& folder, bool removeFolder, bool keepFiles)
{
    const QString path = ToDiskPath(ExcludeTrailingSlash(folder));
    // QDir takes an empty path for the current folder, whose contents would be deleted.
    if (path.isEmpty())
        return true;
    // Only the link goes, not what it points to. If the folder is to stay, nothing is done and the
    // answer is false.
    if (QFileInfo(path).isSymLink())
        return removeFolder && QFile::remove(path);
    return DeleteTree(path, removeFolder, keepFiles);
}

int CompareVersionText(const QString& a, const QString& b)
{
    const QStringList partsA = a.split(u'.');
    const QStringList partsB = b.split(u'.');
    int order = 0;
    // Only the parts that both have are compared: "1.10" comes after "1.9", but "1.2" equals
    // "1.2.5".
    for (qsizetype i = 0; order == 0 && i < std::min(partsA.size(), partsB.size()); ++i)
        order = CompareVersionPart(partsA[i], partsB[i]);
    return order;
}

int CompareVersionPart(const QString& a, const QString& b)
{
    bool isNumberA = false;
    bool isNumberB = false;
    const qlonglong numberA = a.toLongLong(&isNumberA);
    const qlonglong numberB = b.toLongLong(&isNumberB);
    // Comparing instead of subtracting can't overflow. If either part is no number, or too large
    // for 64 bits, both are compared as text.
    return isNumberA && isNumberB ? (numberA > numberB) - (numberA < numberB) : WideCompareStr(a, b);
}
