/*
 * Converts paths between their stored and native forms, takes them apart and finds them on disk.
 * ToDiskPath is the core of the disk part: it climbs up to the nearest part that exists, then
 * spells the names below it one by one through SpellingOnDisk. FindFileIgnoringCase and IsInside
 * build on it, the latter through ResolveLinks. The functions that take names apart work on the
 * text alone and accept both kinds of slash.
 */
#include "foundation/files/paths.h"

#include "foundation/containers/string_maps.h"
#include "foundation/files/folder_names.h"
#include "foundation/text/text.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QProcessEnvironment>
#include <algorithm>
#include <filesystem>

namespace {

bool IsSlash(QChar character) { return character == u'/' || character == u'\\'; }

bool HasDrive(const QString& path) { return path.size() >= 2 && path[1] == u':'; }

// The absolute path with each link and each ".." taken in its turn, as the system does when it opens a file.
QString ResolveLinks(const QString& path)
{
    const QString start = QDir::isAbsolutePath(path) ? QString() : QDir::currentPath() + u'/';
    // The parts form a queue: names are taken from its front, and the target of a link is put back
    // there. The root comes out as an empty text.
    QStringList parts = (start + path).split(u'/', Qt::SkipEmptyParts);
    QString resolved;
    int links = 0;
    while (!parts.isEmpty()) {
        const QString part = parts.takeFirst();
        // What is resolved so far holds no more links, so dropping its last name gives the true
        // parent. At the root lastIndexOf gives -1, and the path stays empty.
        if (part == "..")
            resolved.truncate(std::max<qsizetype>(0, resolved.lastIndexOf(u'/')));
        if (part == "." || part == "..")
            continue;
        const QString next = ToDiskPath(resolved + u'/' + part);
        std::error_code error;
        const auto target = std::filesystem::read_symlink(QFile::encodeName(next).constData(), error);
        // The count rises only for real links, as an error ends the test before it. From the 41st
        // link on, a link is kept like an ordinary name, so the loop ends.
        if (error || ++links > 40) {  // no link, or one that runs in circles, which nobody can open
            resolved = next;
            continue;
        }
        if (target.is_absolute())
            resolved.clear();
        // If "/a/l" links to "../b", then "/a/l/c" leaves "..", "b" and "c" to be done from "/a",
        // which gives "/b/c".
        parts = QFile::decodeName(target.c_str()).split(u'/', Qt::SkipEmptyParts) + parts;
    }
    return resolved;
}

}  // namespace

QString ToNativePath(const QString& path)
{
    QString native = BackslashesToSlashes(path);
    // The given path is tested, not the converted one: "\\opt\x" loses one slash, while a path
    // that already begins with "//" keeps both.
    if (path.startsWith("\\\\"))
        native.remove(0, 1);
    return native;
}

QString ToStoredPath(const QString& path)
{
    const QString stored = SlashesToBackslashes(path);
    // "/opt/x" has turned into "\opt\x" and needs one more backslash. A path with "//" in front
    // already has two.
    return path.startsWith(u'/') && !path.startsWith("//") ? u'\\' + stored : stored;
}

bool IsAbsolutePath(const QString& path)
{
    return path.startsWith(u'/') || path.startsWith("\\\\") || HasDrive(path);
}

QString ToDiskPath(const QString& path)
{
    const QString native = ToNativePath(path);
    // This ends the recursion. Links are asked for separately, because exists() follows them and
    // is false when the target is missing.
    if (native.isEmpty() || QFileInfo::exists(native) || QFileInfo(native).isSymLink())
        return native;

    const qsizetype nameStart = native.lastIndexOf(u'/') + 1;
    // A nameStart of 0 is a lone name, 1 a name right below the root; both have no parent left to
    // look up. Otherwise the parent is spelled first: for "/Data/Plan.txt", "/Data" may become
    // "/data", and the name is then searched for there.
    const QString folder =
        nameStart <= 1 ? native.left(nameStart) : ToDiskPath(native.left(nameStart - 1)) + u'/';
    return folder + SpellingOnDisk(folder, native.mid(nameStart));
}

QString FindFileIgnoringCase(const QString& path)
{
    const QString found = ToDiskPath(path);
    return QFileInfo::exists(found) ? found : QString();
}

bool IsInside(const QString& folder, const QString& path)
{
    // With the slash at the end, "/data2" is not inside "/data", and neither is "/data" itself.
    // For the root, the empty text becomes "/".
    const QString outer = ResolveLinks(ToNativePath(folder)) + u'/';
    const QString native = ToNativePath(path);
    // Behind a link the system and Qt read ".." in different ways: neither may lead outside.
    const QString clean = QDir::cleanPath(native);
    return ResolveLinks(native).startsWith(outer) &&
           (clean == native || ResolveLinks(clean).startsWith(outer));
}

QStringList ListFolder(const QString& folder, const QString& mask, QDir::Filters filters)
{
    QStringList masks;
    if (!mask.isEmpty())
        masks += ReplaceAll(mask, "[", "[[]");  // only "*" and "?" stand for other characters
    // "plan.*" gives the masks "plan.*" and "plan". The second is cut from the first, whose
    // brackets are already replaced.
    if (mask.endsWith(".*"))
        masks += masks[0].chopped(2);  // names without extension
    QStringList names =
        QDir(ToNativePath(folder)).entryList(masks, filters | QDir::NoDotAndDotDot, QDir::Name);
    names.removeIf([](const QString& name) { return name.contains(u'\\'); });
    // Being stable, the sort keeps names that compare equal in the order of QDir::Name.
    std::stable_sort(names.begin(), names.end(),
                     [](const QString& a, const QString& b) { return WideCompareText(a, b) < 0; });
    return names;
}

QString GetProgramDir() { return QCoreApplication::applicationDirPath(); }

QString ExcludeTrailingSlash(const QString& path, bool expandVariables)
{
    qsizetype length = path.size();
    // All slashes at the end go, of either kind, so "/" comes back empty.
    while (length > 0 && IsSlash(path[length - 1]))
        --length;
    const QString result = path.left(length);
    return expandVariables ? ExpandEnvVars(result) : result;
}

QString AddTrailingBackslash(const QString& path)
{
    return path.isEmpty() || path.endsWith(u'\\') ? path : path + u'\\';
}

QString ExtractFileNameWithoutExt(const QString& path, bool withoutFolder)
{
    const qsizetype name = ExtractPathUpToDelimiter(path, "/\\").size();
    const qsizetype dot = path.lastIndexOf(u'.');
    // A dot before the name belongs to a folder: in "v1.2/readme" the dot is at 2 and the name
    // begins at 5, so nothing is cut. ".profile" is all extension and leaves an empty name.
    const qsizetype end = dot >= name ? dot : path.size();
    return withoutFolder ? path.mid(name, end - name) : path.left(end);
}

QString ExtractExtNoDot(const QString& path, const QString& defaultExtension)
{
    const qsizetype dot = path.lastIndexOf(u'.');
    // Without a dot the position is -1 and the default is returned. "plan." has an extension,
    // though an empty one, and does not get the default.
    return dot >= ExtractPathUpToDelimiter(path, "/\\").size() ? path.mid(dot + 1) : defaultExtension;
}

QString ExtractPathUpToDelimiter(const QString& path, const QString& delimiters)
{
    qsizetype length = path.size();
    const qsizetype drive = HasDrive(path) ? 2 : 0;  // any other ":" is a letter of a name
    // The delimiter stays in the result. Without one the result is empty, or just the drive: "C:x"
    // gives "C:".
    while (length > drive && !delimiters.contains(path[length - 1]))
        --length;
    return path.left(length);
}

QString ResolveRelativePath(const QString& baseFolder, const QString& relativePath)
{
    QString base = ToNativePath(ExcludeTrailingSlash(baseFolder));
    QString relative = BackslashesToSlashes(relativePath);
    while (relative.startsWith("../")) {
        // "/a/b" with "../c" gives "/a/c". From "/a" one step up still works and leaves an empty
        // base; the next finds no slash and gives up.
        const qsizetype slash = base.lastIndexOf(u'/');
        if (slash < 0)
            return {};
        base.truncate(slash);
        relative.remove(0, 3);
    }
    if (relative.startsWith("./"))
        relative.remove(0, 2);
    if (relative.startsWith(u'/'))
        relative.remove(0, 1);
    return base + u'/' + relative;
}

QString ExpandEnvVars(const QString& text)
{
    if (!text.contains(u'%'))
        return text;
    const QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    TMapStrToStr variables;
    for (const QString& name : environment.keys())
        if (!name.isEmpty())
            variables.SetValue(u'%' + name + u'%', environment.value(name));

    QString result = text;
    for (const auto& [name, value] : variables) {
        // The position found in the upper-case text is used in the original, so WideUpperCase must
        // not change the length. Names that the environment lacks stay as they are written.
        const qsizetype position = WideUpperCase(result).indexOf(WideUpperCase(name));
        if (position >= 0)
            result = ReplaceAll(result, result.mid(position, name.size()), value);
    }
    return result;
}

QStringList GetEnvironmentList() { return QProcessEnvironment::systemEnvironment().toStringList(); }

QString ReplaceInvalidFileNameChars(const QString& name)
{
    QString result = name;
    for (QChar& character : result)
        if (QStringView(u"\"*/<>?[\\]|").contains(character))
            character = u'_';
    return result;
}

bool IsSafeFileName(const QString& name)
{
    return std::all_of(name.begin(), name.end(), [](QChar character) {
        // Only printable ASCII passes, so a name with "ä" is refused.
        return character >= u' ' && character <= u'~' && !QStringView(u"\"'*/:<>?\\|").contains(character);
    });
}
