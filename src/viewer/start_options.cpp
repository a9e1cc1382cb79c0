/*
 * Reads the command line into start options and finds out whether a running viewer can take the
 * start over. Plain files are told apart from switches first, because both may begin with "/". The
 * name for handing over is derived from the project file alone, so two starts agree on it without
 * knowing of each other.
 */
#include "viewer/start_options.h"

#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/command_line.h"
#include "foundation/system/single_instance.h"
#include "foundation/text/encodings.h"

#include <QCryptographicHash>

namespace {

QString Absolute(const QString& path) { return QFileInfo(ToDiskPath(path)).absoluteFilePath(); }

bool IsProjectFile(const QString& argument) { return !argument.startsWith(u'-') && SafeFileExists(argument); }

QStringList WithoutFiles(const QStringList& arguments)
{
    // The program itself is an existing file and would be removed as well, so it is set aside and
    // put back in front.
    QStringList options = arguments.mid(1);
    options.removeIf(IsProjectFile);
    return arguments.mid(0, 1) + options;
}

}  // namespace

TStartOptions ReadStartOptions(const QStringList& arguments)
{
    const QStringList switches = WithoutFiles(arguments);
    TStartOptions options;
    options.projectFile = ToDiskPath(GetProgramDir() + "/ARV.NQK");
    // Of several files the last one counts.
    for (const QString& argument : arguments.mid(1))
        if (IsProjectFile(argument)) {
            options.projectFile = Absolute(argument);
            options.isPlainFile = true;
        }

    if (HasSwitchInList("OPENCONFIG", switches)) {
        options.choosesProject = true;
        options.isPlainFile = false;
    } else if (HasSwitchInList("STARTCONFIG:", switches)) {
        const QString name = ToNativePath(SwitchValueFromList("STARTCONFIG:", switches));
        // A bare name is looked for beside the program, one with a slash from the current folder.
        const QString file = name.contains(u'/') ? name : GetProgramDir() + u'/' + name;
        // A missing file is taken only if the project found so far is missing, too; otherwise that
        // one stays.
        if (SafeFileExists(file) || !SafeFileExists(options.projectFile))  // the message is to name it
            options.projectFile = Absolute(file);
        options.isPlainFile = false;
    }

    options.variant = SwitchValueFromList("CONFIG:", switches);
    options.link = SwitchValueFromList("LINK:", switches);
    if (const QString file = SwitchValueFromList("PRICEFILE:", switches); !file.isEmpty())
        options.priceFile = Absolute(file);
    return options;
}

// A catalogue may have several projects in its folder.
QString HandOverNameOf(const QString& projectFile)
{
    const QString anyCatalogue = "BRINGTOFRONT";  // names that begin so answer to it, too
    if (!SafeFileExists(projectFile))
        return anyCatalogue;
    // The canonical path resolves links and "..", so one folder gives one name however it was
    // written.
    const QByteArray folder = WideToUtf8(QFileInfo(QFileInfo(projectFile).path()).canonicalFilePath());
    const QByteArray sum = QCryptographicHash::hash(folder, QCryptographicHash::Sha1).toHex();
    return anyCatalogue + u'-' + Utf8ToWide(sum.left(12));
}

// The other viewer runs in another folder; of two options of one name it takes the first.
bool IsAnotherInstanceRunning(const QStringList& arguments)
{
    QStringList switches = WithoutFiles(arguments);
    // Needs the full arguments, since the switches no longer hold the project file.
    const TStartOptions options = ReadStartOptions(arguments);
    // Goes in right behind the program and so ahead of the user's own, perhaps relative, PRICEFILE
    // option.
    if (!options.priceFile.isEmpty())
        switches.insert(1, "-PRICEFILE:" + options.priceFile);
    return HandLinkToRunningViewer(HandOverNameOf(options.projectFile), "LINK:", "DEBUG:", "LINK", switches);
}
