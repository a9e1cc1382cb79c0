/*
 * Maps a document's path or address into the base folder and tests the cleaned result last, when
 * no ".." can hide in it.
 */
#include "foundation/files/document_paths.h"

#include "foundation/files/paths.h"
#include "foundation/text/text.h"
#include "foundation/text/urls.h"

QString BuildLocalDocumentPath(const QString& document, const QString& baseFolder, const QString& fileName,
                               bool addressesAllowed)
{
    const bool isAddress = IsHttpUrl(document);
    if (document.isEmpty() || (isAddress && !addressesAllowed))
        return {};
    const QString base = QDir::cleanPath(ToNativePath(ExcludeTrailingSlash(baseFolder)));
    // Splitting an address at "/" gives scheme, an empty part, host and then the folders, so part
    // 3 onwards is the path alone.
    QString below = isAddress ? document.section(u'/', 3) : ToNativePath(document);
    // The slash behind both keeps "/data2/x" from passing for a path below "/data".
    if (WideUpperCase(below + u'/').startsWith(WideUpperCase(base + u'/')))
        below.remove(0, base.size());
    const QString path = QDir::cleanPath(base + u'/' + RemoveChar(below, u':') + WideLowerCase(fileName));
    return IsInside(base, path) ? path : QString();
}
