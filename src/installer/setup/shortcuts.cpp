/*
 * Builds desktop entries, which are text files of "key=value" lines, and renames them and reads
 * them back. SetShellLinkInfo collects the lines and RenameLink changes one; both hand the text to
 * WriteLink, while the two queries go through ValueInLink. Descriptions, folders and arguments
 * pass through OneLine before they become part of a line or of a file name. A failure to write is
 * thrown by the functions for menus, but the ones for links beside a target log it and return
 * false.
 */
#include "installer/setup/shortcuts.h"

#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/processes.h"
#include "foundation/text/encodings.h"
#include "foundation/text/text.h"
#include "installer/setup/file_copy.h"

#include <QFileInfo>

namespace {

const QString linkExtension = ".desktop";
const QString folderInHomeKey = "X-Orvane-FolderInHome";  // in place of "Path"

// Control characters would begin another line, and so another setting.
QString OneLine(QString text)
{
    for (QChar& letter : text)
        if (letter < u' ')
            letter = u' ';
    return TrimWide(text);
}

QString SafeName(const QString& name)
{
    // A leading dot would hide the file, and ".." alone would name another folder: it becomes
    // "_.".
    const QString safe = ReplaceAll(ReplaceInvalidFileNameChars(OneLine(name)), ":", "_");
    return safe.startsWith(u'.') ? u'_' + safe.mid(1) : safe;
}

// In a desktop entry a backslash begins an escape, so each is doubled. WorkingFolderOfLink turns
// this back.
QString EscapeValue(const QString& text) { return ReplaceAll(OneLine(text), "\\", "\\\\"); }

// One argument of Exec: in quotes, where four characters need a backslash and "%" is doubled. The whole value
// is escaped once more.
QString QuoteArgument(const QString& argument)
{
    QString quoted;
    for (const QChar letter : OneLine(argument)) {
        if (QStringView(u"\"`$\\").contains(letter))
            quoted += u'\\';
        // A single "%" would begin a field code such as %f, which the desktop replaces.
        quoted += letter == u'%' ? QString("%%") : QString(letter);
    }
    return u'"' + quoted + u'"';
}

bool IsProgram(const QString& path)
{
    // The execute bit alone proves little, as some mounts, FAT among them, can set it on every
    // file. So the first four bytes must fit too. A file that can't be read counts as no program.
    QFile file(path);
    return QFileInfo(path).isExecutable() && file.open(QFile::ReadOnly) && BeginsLikeProgram(file.read(4));
}

// Empty for what lies elsewhere.
QString PlaceInHome(const QString& path)
{
    // The home may be reached through a symbolic link, so both spellings are tried. The slash
    // keeps "/home/anna2/x" out of "/home/anna", and the home itself counts as elsewhere.
    for (const QString& home : {QDir::homePath(), QFileInfo(QDir::homePath()).canonicalFilePath()})
        if (path.startsWith(home + u'/'))
            return path.mid(home.size() + 1);
    return {};
}

// Homes are copied to other paths, and the former one may still be there. So a link in a home that leads to
// an installation in it names its place there, and the shell finds the present home.
QStringList StartInHome(const QString& folder)
{
    // After the command text, sh takes the next argument as $0, here the folder, and the rest as
    // "$@", which is the program with its arguments. So ExecLine must put these parts first. When
    // the folder is missing, "&&" starts nothing.
    return {"sh", "-c", QuoteArgument("cd \"$HOME/$0\" && exec \"$@\""), QuoteArgument(folder)};
}

// Documents are opened by the user's own program for them.
QString ExecLine(const TShellLinkInfo& info, const QString& placeInHome)
{
    QString target = ToDiskPath(info.target);
    QStringList parts = placeInHome.isEmpty() ? QStringList() : StartInHome(placeInHome);
    // A target that doesn't exist is written as if it were a program.
    if (SafeFileExists(target) && !IsProgram(target))
        parts += "xdg-open";
    // The shell has changed to the working folder by then, so the target is named from there:
    // "/home/anna/Arv/bin/x" with the working folder "/home/anna/Arv" becomes "./bin/x". Without
    // "./", exec would look for a bare name in PATH. A target outside the home stays absolute.
    if (!placeInHome.isEmpty() && !PlaceInHome(target).isEmpty())
        target = "./" + QDir(ToDiskPath(info.workingFolder)).relativeFilePath(target);
    parts += QuoteArgument(target);
    for (const QString& argument : info.arguments)
        parts += QuoteArgument(argument);
    // Desktops undo the escapes of the value first and the quoting of the arguments after that. So
    // a quote within an argument, \" after QuoteArgument, is stored as \\".
    return ReplaceAll(parts.join(u' '), "\\", "\\\\");
}

void WriteLink(const QString& linkFile, const QByteArray& text)
{
    TTargetFile file(linkFile);
    file.Write(text);
    // Desktops start only what may be executed.
    file.setPermissions(file.permissions() | QFile::ExeOwner | QFile::ExeUser | QFile::ExeGroup |
                        QFile::ExeOther);
    file.Commit();
}

QString ValueInLink(const QString& linkFile, const QString& key)
{
    QFile link(ToDiskPath(linkFile));
    if (!link.open(QFile::ReadOnly))
        return {};
    // With the break in front, a key is found on the first line too, and only at the beginning of
    // a line: "Path" doesn't match "X-Path=".
    const QByteArray lines = '\n' + link.readAll();
    // The first occurrence counts, up to the end of its line. A missing key gives an empty text,
    // and escapes are still in the value.
    return Utf8ToWide(lines).section(u'\n' + key + u'=', 1, 1).section(u'\n', 0, 0);
}

}  // namespace

QString LinkFileName(const QString& description)
{
    const QString name = SafeName(description);
    // Without this, an empty description would give a file named just ".desktop".
    return (name.isEmpty() ? QString("Orvane") : name) + linkExtension;
}

QString LinkGroupFolder(const QString& groupName, TSpecialFolder folder)
{
    const QString group = SafeName(groupName);
    // Without a group, the links lie directly in the special folder.
    return ExcludeTrailingSlash(GetSpecialFolderPath(folder)) + (group.isEmpty() ? QString() : u'/' + group);
}

// Desktops know an entry by its path below the menu's folder. One of the user's would hide that of the same
// path for everybody.
QString ShellLinkFile(const TShellLinkInfo& info, TSpecialFolder folder)
{
    // Only the file name gets the addition; the caption inside the link remains the plain
    // description.
    const bool isForAll = folder == TSpecialFolder::CommonPrograms;
    return LinkGroupFolder(info.groupName, folder) + u'/' +
           LinkFileName(isForAll ? info.description + " (all users)" : info.description);
}

QString CreateShellLinkInFolder(const TShellLinkInfo& info, TSpecialFolder folder)
{
    const QString linkFile = ShellLinkFile(info, folder);
    SetShellLinkInfo(linkFile, info);
    return linkFile;
}

void SetShellLinkInfo(const QString& linkFile, const TShellLinkInfo& info)
{
    const QString workingFolder = ToDiskPath(info.workingFolder);
    // Both the link and its working folder must be in the home. A link in the menu for everybody
    // is also used by people whose $HOME is another, so it keeps absolute paths.
    const QString placeInHome = PlaceInHome(linkFile).isEmpty() ? QString() : PlaceInHome(workingFolder);
    QStringList lines = {"[Desktop Entry]", "Type=Application", "Name=" + EscapeValue(info.description),
                         "Exec=" + ExecLine(info, placeInHome), "Terminal=false"};
    // Just one of the two keys is written. "Path" would hold the absolute path of the former home
    // after a move; keys with "X-" are extensions that desktops pass over.
    if (!placeInHome.isEmpty())
        lines += folderInHomeKey + u'=' + EscapeValue(placeInHome);
    else if (!workingFolder.isEmpty())
        lines += "Path=" + EscapeValue(workingFolder);
    if (!info.iconFile.isEmpty())
        lines += "Icon=" + EscapeValue(ToDiskPath(info.iconFile));
    WriteLink(linkFile, WideToUtf8(lines.join(u'\n') + u'\n'));
}

void RenameLink(const QString& linkFile, const QString& newFile, const QString& description)
{
    QByteArray text = TSourceFile(linkFile).readAll();
    // Expects a link as SetShellLinkInfo writes it, with Name below the first line and a break
    // after it. The break in front, counted in the 6, keeps "GenericName=" from matching.
    const qsizetype name = text.indexOf("\nName=") + 6;
    text.replace(name, text.indexOf('\n', name) - name, WideToUtf8(EscapeValue(description)));
    WriteLink(newFile, text);
    // The old link goes last, so it is still there when writing the new one throws. The two paths
    // must differ.
    QFile::remove(linkFile);
}

QString WorkingFolderOfLink(const QString& linkFile)
{
    const QString placeInHome = ValueInLink(linkFile, folderInHomeKey);
    // The stored place is joined to the present home: "Arv", written under "/home/anna", is found
    // as "/home/otto/Arv" after a move there.
    const QString folder =
        placeInHome.isEmpty() ? ValueInLink(linkFile, "Path") : QDir::homePath() + u'/' + placeInHome;
    return ReplaceAll(folder, "\\\\", "\\");
}

QString CommandOfLink(const QString& linkFile) { return ValueInLink(linkFile, "Exec"); }

QString LinkFileBesideTarget(const QString& description, const QString& target)
{
    const QString path = QFileInfo(ToDiskPath(target)).path() + u'/' + LinkFileName(description);
    return CanCreateFile(path) ? path : QString();
}

bool CreateLinkBesideTarget(const TShellLinkInfo& info)
{
    QString linkFile = LinkFileBesideTarget(info.description, info.target);
    // When no file can be created under the description's name, the target's own name is tried. If
    // that fails as well, CreateLinkFile returns false.
    if (linkFile.isEmpty())
        linkFile = ExtractFileNameWithoutExt(ToDiskPath(info.target), false) + linkExtension;
    return CreateLinkFile(linkFile, info);
}

bool CreateLinkFile(const QString& linkFile, const TShellLinkInfo& info)
{
    TShellLinkInfo link = info;
    // The folder of the target replaces whatever working folder the caller has given.
    link.workingFolder = QFileInfo(ToDiskPath(info.target)).path();
    // An icon that doesn't exist is left out rather than written as a dead path.
    if (!SafeFileExists(info.iconFile))
        link.iconFile.clear();
    try {
        SetShellLinkInfo(linkFile, link);
        return true;
    } catch (const NqException& error) {
        LogFailure(error);
        return false;
    }
}

// Tries the whole text first, then cuts at one blank after another from the end. For "/opt/Arv
// Neu/Arv.exe /OPENCONFIG" the second try is a file, and "/OPENCONFIG" remains as the argument.
// Quotation marks have no meaning here, so an argument with a blank becomes two.
TProgramCall SplitProgramCall(const QString& text)
{
    // The longest beginning that is a file is the program.
    for (qsizetype end = text.size(); end > 0; end = text.lastIndexOf(u' ', end - 1))
        if (const QString program = ToDiskPath(TrimWide(text.left(end))); SafeFileExists(program))
            return {program, text.mid(end).split(u' ', Qt::SkipEmptyParts)};
    // When no beginning is a file, the whole text counts as the program, blanks included.
    return {TrimWide(text), {}};
}

bool StartProgram(const QString& program, const QStringList& arguments)
{
    try {
        StartProcess(program, arguments);
        return true;
    } catch (const NqException& error) {
        LogFailure(error);
        return false;
    }
}
