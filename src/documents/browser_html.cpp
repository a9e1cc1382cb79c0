#include "documents/browser_html.h"

#include "documents/document_files.h"
#include "documents/hidden_text.h"
#include "foundation/text/html_text.h"
#include "foundation/text/numbers.h"

#include <QFileInfo>
#include <QHash>
#include <QRegularExpression>
#include <QUrl>

namespace {

constexpr auto anyCase = QRegularExpression::CaseInsensitiveOption;

// Qt takes all that follows such a tag for a part of it, unless the tag stands in the head.
QString WithLinksInHead(const QString& html)
{
    static const QRegularExpression link("<link\\b[^>]*>", anyCase);
    if (html.contains("<head", Qt::CaseInsensitive))
        return html;
    QString links;
    for (const QRegularExpressionMatch& tag : link.globalMatch(html))
        links += tag.captured();
    return links.isEmpty() ? html : "<head>" + links + "</head>" + QString(html).remove(link);
}

QRegularExpressionMatch FindAttribute(const QString& tag, const QString& name)
{
    static const QRegularExpression attribute(
        R"re(\s([a-z-]++)\s*+=\s*+(?|"([^"]*+)"|'([^']*+)'|([^\s"'>]++)))re", anyCase);
    for (const QRegularExpressionMatch& found : attribute.globalMatch(tag))
        if (found.captured(1).compare(name, Qt::CaseInsensitive) == 0)
            return found;
    return {};
}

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
    return tag.insert(tagName.match(tag).capturedEnd(), u' ' + name + "=\"" + value + u'"');
}

// Qt knows the sides of a picture only as attributes without a unit.
QString WithPlainSide(const QString& tag, const QString& side)
{
    static const QRegularExpression length(R"(^\s*+([\d.]++)\s*+(px|%))", anyCase);
    QRegularExpressionMatch found = length.match(AttributeOf(tag, side));
    for (const QString& declaration : AttributeOf(tag, "style").split(u';'))
        if (declaration.section(u':', 0, 0).trimmed().toLower() == side)
            found = length.match(declaration.section(u':', 1));
    const QString sign = found.captured(2) == u"%" ? QString("-") : QString();
    return found.hasMatch() ? WithAttribute(tag, side, sign + found.captured(1)) : tag;
}

QString MakeLink(const QString& target, const QString& words)
{
    const QString file = EncodeHtmlText(QFileInfo(QUrl(target).path()).completeBaseName());
    return "<a href=\"" + target + "\">" + (words.isEmpty() ? file : words) + "</a> &nbsp; ";
}

// A drawing within the page becomes a picture file within it.
QString PictureOfSvg(QString svg, const QString& attributes)
{
    static const QMap<QString, QString> spaces = {{"xmlns", "http://www.w3.org/2000/svg"},
                                                  {"xmlns:xlink", "http://www.w3.org/1999/xlink"}};
    for (const auto& [name, space] : spaces.asKeyValueRange())
        if (!svg.contains(name + u'='))
            svg = WithAttribute(svg, name, space);
    return WithAttribute("<img" + attributes + '>', "src",
                         "data:image/svg+xml;base64," + QString::fromLatin1(svg.toUtf8().toBase64()));
}

// Drawings and files that are a part of the page are shown as pictures, and other pages as links.
QString WithoutEmbedded(const QString& html)
{
    static const QRegularExpression element(
        R"(<!--.*?(?:-->|\z)|<(?:(svg|object|iframe)\b([^<>]*+)>.*?(?:</\1\s*+>|\z)|embed\b([^<>]*+)>))",
        anyCase | QRegularExpression::DotMatchesEverythingOption);
    QString result;
    qsizetype end = 0;
    for (const QRegularExpressionMatch& found : element.globalMatch(html)) {
        result += html.sliced(end, found.capturedStart() - end);
        end = found.capturedEnd();
        const QString attributes = found.captured(2) + found.captured(3);
        const QString tag = "<img" + attributes + u'>';
        const QString file = AttributeOf(tag, "src") + AttributeOf(tag, "data");
        if (found.captured(1).toLower() == "svg")
            result += PictureOfSvg(found.captured(), attributes);
        else if (file.isEmpty())
            result += found.captured();
        else if (GetDocumentKind(QUrl(file).path()) == TDocumentKind::Picture)
            result += WithAttribute(tag, "src", file);
        else
            result += MakeLink(file, AttributeOf(tag, "title"));
    }
    return result + html.sliced(end);
}

// The elements that Qt doesn't know, and the most similar ones that it knows
QString NameInQt(const QString& name)
{
    static const QHash<QString, QString> names = {
        {"article", "div"}, {"aside", "div"},  {"details", "div"}, {"fieldset", "div"}, {"figcaption", "div"},
        {"figure", "div"},  {"footer", "div"}, {"form", "div"},    {"header", "div"},   {"legend", "div"},
        {"main", "div"},    {"map", "div"},    {"nav", "div"},     {"section", "div"},  {"summary", "div"},
        {"del", "s"},       {"strike", "s"},   {"ins", "u"}};
    return names.value(name, name);
}

bool IsBlock(const QString& name)
{
    static const QSet<QString> blocks = {"address", "blockquote", "center", "div", "dl", "h1",  "h2", "h3",
                                         "h4",      "h5",         "h6",     "ol",  "p",  "pre", "ul"};
    return blocks.contains(name);
}

struct TList
{
    QString type;  // of its numbers; empty for bullets
    int next = 1;
    bool isWritten = false;  // Qt counts from 1 on, and other numbers are written as text
};

QString NumberOf(const TList& list)
{
    if (list.type.toLower() == "a")
        return ColumnLetters(list.next, list.type == "a");
    return list.type.toLower() == "i" ? IntToRoman(list.next, list.type == "i") : QString::number(list.next);
}

// TTranslator: goes through the tags, and remembers what the next ones need.
class TTranslator
{
public:
    explicit TTranslator(bool canHide) : m_canHide(canHide) {}

    QString Translate(const QString& html)
    {
        static const QRegularExpression markup(
            R"(<!--.*?(?:-->|\z)|<[!?][^>]*+>|<(style|script)\b[^>]*+>.*?(?=</\1|\z)|)"
            R"(<(/?)([a-z][a-z0-9]*+)(?:[^<>"']|"[^"<]*+"|'[^'<]*+')*+>)",
            anyCase | QRegularExpression::DotMatchesEverythingOption);
        qsizetype end = 0;
        for (const QRegularExpressionMatch& found : markup.globalMatch(html)) {
            AddText(html.sliced(end, found.capturedStart() - end));
            end = found.capturedEnd();
            const QString name = found.captured(3).toLower();
            if (found.capturedLength(2) > 0)
                AddEndTag(name);
            else if (!name.isEmpty())
                AddTag(found.captured(), name);
            else if (found.captured(1).toLower() == "style")  // word processors put all of it into a comment
                m_result += WithHiding(found.captured().remove("<!--").remove("-->"));
        }
        AddText(html.sliced(end));
        return m_result;
    }

private:
    QString WithHiding(const QString& css) const { return m_canHide ? MarkHidden(css) : css; }

    void AddText(const QString& text)
    {
        static const QRegularExpression lessThan("<(?![a-z/!?])", anyCase);  // Qt would skip all up to a ">"
        if (!text.trimmed().isEmpty())
            BeginLine();
        m_result += QString(text).replace(lessThan, "&lt;");
    }

    // To be called before what is seen
    void BeginLine()
    {
        m_result += std::exchange(m_number, {});
        m_followsBlock = false;
    }

    void AddTag(QString tag, const QString& name)
    {
        if (name == "area") {  // of a picture that has links
            const QString target = AttributeOf(tag, "href");
            AddText(target.isEmpty() ? QString() : MakeLink(target, AttributeOf(tag, "alt")));
            return;
        }
        tag = WithHiding(WithAnchors(tag, name));
        if (name == "img") {
            // A text begins a new line after a block, but with Qt a picture doesn't.
            if (m_followsBlock)
                m_result += "<span style=\"" + hiddenStyle + "\">.</span>";
            BeginLine();
            tag = WithPlainSide(WithPlainSide(tag, "width"), "height");
        }
        if (IsBlock(NameInQt(name)))
            m_followsBlock = false;
        if (name == "ol" || name == "ul")
            tag = BeginList(tag, name);
        if (name == "li" && !m_lists.isEmpty() && !m_lists.last().type.isEmpty())
            BeginItem(AttributeOf(tag, "value"));
        m_result += u'<' + NameInQt(name) + tag.sliced(1 + name.size());
    }

    void AddEndTag(const QString& name)
    {
        if ((name == "ol" || name == "ul") && !m_lists.isEmpty())
            m_lists.removeLast();
        m_followsBlock = m_followsBlock || IsBlock(NameInQt(name));
        m_result += "</" + NameInQt(name) + u'>';
    }

    // Qt knows no anchors at tables, their rows, and lists. The first cell or item takes them.
    QString WithAnchors(const QString& tag, const QString& name)
    {
        static const QSet<QString> holders = {"table", "thead", "tbody", "tfoot", "tr", "ol", "ul", "dl"};
        static const QSet<QString> takers = {"caption", "td", "th", "li", "dt", "dd"};
        const bool isTaker = takers.contains(name) && !m_anchors.isEmpty();
        if (!isTaker && !holders.contains(name))
            return tag;
        if (const QString anchor = AttributeOf(tag, "id"); !anchor.isEmpty())
            m_anchors += anchor;
        return isTaker ? WithAttribute(tag, "id", std::exchange(m_anchors, {}).join(anchorSeparator)) : tag;
    }

    QString BeginList(const QString& tag, const QString& name)
    {
        TList list;
        if (name == "ol") {
            list.type = AttributeOf(tag, "type");
            if (list.type.isEmpty())
                list.type = "1";
            bool isNumber = false;
            const int start = AttributeOf(tag, "start").toInt(&isNumber);
            list.next = isNumber ? start : 1;
            list.isWritten = list.next != 1;
        }
        m_lists += list;
        return list.isWritten ? WithAttribute(WithoutAttribute(tag, "type"), "style", unnumbered) : tag;
    }

    void BeginItem(const QString& value)
    {
        TList& list = m_lists.last();
        bool isNumber = false;
        if (const int number = value.toInt(&isNumber); isNumber && number != list.next) {
            list.next = number;
            if (!std::exchange(list.isWritten, true))
                m_result += "</ol><ol style=\"" + unnumbered + "\">";
        }
        m_number = list.isWritten ? NumberOf(list) + ".&nbsp;" : QString();
        ++list.next;
    }

    inline static const QString unnumbered = "list-style-type:none; margin-top:0px";

    bool m_canHide;
    QString m_result;
    bool m_followsBlock = false;
    QStringList m_anchors;
    QList<TList> m_lists;
    QString m_number;  // of a list's item, until its text begins
};

}  // namespace

QString ToQtHtml(const QString& html)
{
    return TTranslator(CanHide(html)).Translate(WithoutEmbedded(WithLinksInHead(html)));
}
