/*
 * Translates between stored paths with backslashes and native ones with slashes, and takes paths
 * apart, joins and compares them. Most of it is plain work on strings that never asks the disk;
 * finding a file in spite of its case, listing a folder and following links do ask it. Functions
 * that touch the disk go through ToNativePath first, so they take either form. An empty result
 * often means that there is no answer, and callers have to check for it.
 */
#include "foundation/paths.h"

#include "foundation/string_maps.h"
#include "foundation/text.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QProcessEnvironment>

namespace {

bool IsSlash(QChar character) { return character == u'/' || character == u'\\'; }

bool HasDrive(const QString& path) { return path.size() >= 2 && path[1] == u':'; }

// The path without links, as far as it exists; the rest is cleaned of "." and "..".
QString ResolveLinks(const QString& path)
{
    // Climbs from the full path to the first part that exists, collecting the missing names in
    // rest. If "/a" is a link to "/x" and holds no "b", "/a/b/c" becomes "/x/b/c".
    QString existing = QDir::cleanPath(QFileInfo(ToNativePath(path)).absoluteFilePath());
    QString rest;
    while (!existing.isEmpty()) {
        const QFileInfo info(existing);
        // Cleaned once more because a link to the root would give two slashes at the front.
        if (info.exists())
            return QDir::cleanPath(info.canonicalFilePath() + rest);
        if (info.isSymLink())  // a link to nowhere: a file made through it would lie at its target
            return ResolveLinks(info.symLinkTarget() + rest);
        rest.prepend(u'/' + info.fileName());
        existing = existing.left(existing.lastIndexOf(u'/'));
    }
    return rest;
}

}  // namespace

QString ToNativePath(const QString& path)
{
    QString native = BackslashesToSlashes(path);
    // A stored absolute path begins with two backslashes and a native one with a single slash:
    // "\\home\a" becomes "/home/a".
    if (path.startsWith("\\\\"))
        native.remove(0, 1);
    return native;
}

QString ToStoredPath(const QString& path)
{
    const QString stored = SlashesToBackslashes(path);
    // The way back: "/home/a" gets a second backslash in front, which tells it from a relative
    // path. One that begins with two slashes has both already.
    return path.startsWith(u'/') && !path.startsWith("//") ? u'\\' + stored : stored;
}

bool IsAbsolutePath(const QString& path)
{
    return path.startsWith(u'/') || path.startsWith("\\\\") || HasDrive(path);
}

QString FindFileIgnoringCase(const QString& path)
{
    const QString native = ToNativePath(path);
    // A path that exists as it is spelled wins, without any folder being listed.
    if (native.isEmpty() || QFileInfo::exists(native))
        return native;

    const qsizetype slash = native.lastIndexOf(u'/');
    const QString name = native.mid(slash + 1);
    // Finds the right spelling of the folder first, one level per call, up to the root or the
    // current folder.
    const QString folder = slash < 0 ? "." : slash == 0 ? "/" : FindFileIgnoringCase(native.left(slash));
    // The folder was not found, or the path ended with a slash and the folder itself is the
    // answer.
    if (folder.isEmpty() || name.isEmpty())
        return folder;
    const QString upperName = WideUpperCase(name);
    for (const QString& entry : ListFolder(folder, {}, QDir::AllEntries | QDir::Hidden | QDir::System)) {
        // If several entries differ only in case, the first in the order of ListFolder is taken.
        if (WideUpperCase(entry) == upperName)
            return slash < 0 ? entry : slash == 0 ? u'/' + entry : folder + u'/' + entry;
    }
    return {};
}

bool IsInside(const QString& folder, const QString& path)
{
    const QString outer = ResolveLinks(folder);
    // The slash at the end keeps "/a/bc" from counting as inside "/a/b". A folder is not inside
    // itself.
    return ResolveLinks(path).startsWith(outer.endsWith(u'/') ? outer : outer + u'/');
}

QStringList ListFolder(const QString& folder, const QString& mask, QDir::Filters filters)
{
    // "*.*" means all files, as on Windows; as a Qt pattern it would leave out names without a
    // dot.
    const bool all = mask.isEmpty() || mask == "*.*" || mask == "*";
    const QDir dir(ToNativePath(folder));
    return dir.entryList(all ? QStringList() : QStringList(mask), filters | QDir::NoDotAndDotDot,
                         QDir::Name | QDir::IgnoreCase);
}

QString GetProgramDir() { return QCoreApplication::applicationDirPath(); }

QString ExcludeTrailingSlash(const QString& path, bool expandVariables)
{
    qsizetype length = path.size();
    // Removes all slashes at the end, so the root becomes empty. Variables are expanded
    // afterwards, and a slash at the end of a value stays.
    while (length > 0 && IsSlash(path[length - 1]))
        --length;
    const QString result = path.left(length);
    return expandVariables ? ExpandEnvVars(result) : result;
}

QString AddTrailingBackslash(const QString& path)
{
    // An empty path stays empty, or it would turn into the root.
    return path.isEmpty() || path.endsWith(u'\\') ? path : path + u'\\';
}

QString ExtractFileNameWithoutExt(const QString& path, bool withoutFolder)
{
    const qsizetype name = ExtractPathUpToDelimiter(path, "/\\").size();
    const qsizetype dot = path.lastIndexOf(u'.');
    // A dot in a folder name does not count: in "/a.b/c" the dot is at 2 and the name starts at 5.
    // "x.tar.gz" loses only ".gz".
    const qsizetype end = dot >= name ? dot : path.size();
    return withoutFolder ? path.mid(name, end - name) : path.left(end);
}

QString ExtractExtNoDot(const QString& path, const QString& defaultExtension)
{
    const qsizetype dot = path.lastIndexOf(u'.');
    // A name that ends with a dot has an empty extension, not the default one.
    return dot >= ExtractPathUpToDelimiter(path, "/\\").size() ? path.mid(dot + 1) : defaultExtension;
}

QString ExtractPathUpToDelimiter(const QString& path, const QString& delimiters)
{
    qsizetype length = path.size();
    // A colon always ends the search, so "C:x.txt" gives "C:" whatever the delimiters are.
    while (length > 0 && path[length - 1] != u':' && !delimiters.contains(path[length - 1]))
        --length;
    return path.left(length);
}

QString ResolveRelativePath(const QString& baseFolder, const QString& relativePath)
{
    QString base = ToNativePath(ExcludeTrailingSlash(baseFolder));
    QString relative = BackslashesToSlashes(relativePath);
    // Each leading "../" takes one folder off the base: "/a/b" with "../c" gives "/a/c". The root
    // is not reached this way: "/a" with "../c" gives an empty path.
    while (relative.startsWith("../")) {
        const qsizetype slash = base.lastIndexOf(u'/');
        if (slash <= 0)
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
    // An empty name would make "%%" a variable.
    for (const QString& name : environment.keys())
        if (!name.isEmpty())
            variables.SetValue(u'%' + name + u'%', environment.value(name));

    QString result = text;
    for (const auto& [name, value] : variables) {
        // Finds the name in any case, then replaces it as it is spelled in the text. Unknown names
        // keep their percent signs.
        const qsizetype position = WideUpperCase(result).indexOf(WideUpperCase(name));
        if (position >= 0)
            result = ReplaceAll(result, result.mid(position, name.size()), value);
    }
    return result;
}

QString ReplaceInvalidFileNameChars(const QString& name)
{
    QString result = name;
    // Replaces one character by one, so the length stays: "a/b?.txt" becomes "a_b_.txt". A colon
    // is left alone.
    for (QChar& character : result)
        if (QStringView(u"\"*/<>?[\\]|").contains(character))
            character = u'_';
    return result;
}

bool IsSafeFileName(const QString& name)
{
    // Stricter than the replacement above: apostrophes, colons and everything outside printable
    // ASCII are refused too, so a replaced name can still fail. An empty name passes.
    return std::all_of(name.begin(), name.end(), [](QChar character) {
        return character >= u' ' && character <= u'~' && !QStringView(u"\"'*/:<>?\\|").contains(character);
    });
}
