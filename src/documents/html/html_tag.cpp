/*
 * Reads and changes the attributes of a tag directly in its text. All functions rest on one
 * search, whose match gives readers the value and writers the place to cut out.
 */
#include "documents/html/html_tag.h"

#include <QRegularExpression>

static QRegularExpressionMatch FindAttribute(const QString& tag, const QString& name)
{
    // The value is always in group 2, however it is quoted. Values are matched whole, so that in
    // title="a id=b" no "id" is found.
    static const QRegularExpression attribute(
        R"re(\s([^\s=>/"']++)(?:\s*+=\s*+(?|"([^"]*+)"|'([^']*+)'|([^\s"'>]++)))?)re");
    if (!tag.contains(name, Qt::CaseInsensitive))  // much faster, and most often so
        return {};
    for (const QRegularExpressionMatch& found : attribute.globalMatch(tag))
        if (found.capturedView(1).compare(name, Qt::CaseInsensitive) == 0)
            return found;
    return {};
}

bool HasAttribute(const QString& tag, const QString& name) { return FindAttribute(tag, name).hasMatch(); }

QString AttributeOf(const QString& tag, const QString& name) { return FindAttribute(tag, name).captured(2); }

QString WithoutAttribute(QString tag, const QString& name)
{
    if (const QRegularExpressionMatch old = FindAttribute(tag, name); old.hasMatch())
        tag.remove(old.capturedStart(), old.capturedLength());
    return tag;
}

QString WithAttribute(QString tag, const QString& name, const QString& value)
{
    static const QRegularExpression tagName("^<\\w++");
    tag = WithoutAttribute(tag, name);
    // Goes right behind the name: "<td id=a>" becomes "<td width="5" id=a>". The value must not
    // contain double quotes.
    return tag.insert(tagName.match(tag).capturedEnd(), u' ' + name + "=\"" + value + u'"');
}

QString WithStyle(QString tag, const QString& style)
{
    tag = WithoutAttribute(tag, "style");
    // An empty style thus removes the attribute.
    if (style.isEmpty())
        return tag;
    // Qt lets the last attribute win.
    return tag.insert(tag.size() - (tag.endsWith("/>") ? 2 : 1), " style=\"" + style + u'"');
}
