/*
 * Rewrites a web page into the HTML that Qt's rich text can show. ToQtHtml first lets
 * WithoutEmbedded turn drawings and embedded files into pictures or links, then ReadStyles
 * collects the style sheets, and at last TTranslator walks through the tags once and appends to
 * m_result. For a start tag it works out the style, adapts it to Qt and writes it into the tag.
 * Lists, anchors and lines need memory between tags: members hold what is pending until visible
 * content or a suitable tag arrives, so the order of calls within AddTag and AddEndTag matters.
 */
#include "documents/browser_html.h"

#include "documents/document_files.h"
#include "documents/generated_text.h"
#include "documents/hidden_text.h"
#include "documents/html_tag.h"
#include "documents/page_elements.h"
#include "foundation/text/html_text.h"

#include <QFileInfo>
#include <QHash>
#include <QRegularExpression>

namespace {

constexpr auto anyCase = QRegularExpression::CaseInsensitiveOption;

// Qt knows the sides of a picture only as attributes without a unit.
QString WithPlainSide(const QString& tag, const QString& side)
{
    // Accepts a number with px or %. A declaration in the style overrides the attribute, and the
    // last one counts: "width: 120px" gives 120, and "width: 50%" gives -50, with the minus for a
    // percentage. For "auto" or a number without a unit, the tag stays as it is.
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
    // Without words, the file name serves: "docs/manual.v2.pdf" gives "manual.v2", since
    // completeBaseName cuts at the last dot.
    const QString file = EncodeHtmlText(QFileInfo(QUrl(target).path()).completeBaseName());
    return "<a href=\"" + target + "\">" + (words.isEmpty() ? file : words) + "</a> &nbsp; ";
}

// A drawing within the page becomes a picture file within it.
QString PictureOfSvg(QString svg, const QString& attributes)
{
    static const QString tagName = "<svg";
    static const QMap<QString, QString> spaces = {{"xmlns", "http://www.w3.org/2000/svg"},
                                                  {"xmlns:xlink", "http://www.w3.org/1999/xlink"}};
    // Within a page the name spaces may be missing, but the data URL is read as an XML document of
    // its own, where they must be declared.
    for (const auto& [name, space] : spaces.asKeyValueRange())
        if (!svg.contains(name + u'='))
            svg.insert(tagName.size(), u' ' + name + "=\"" + space + u'"');
    return WithAttribute("<img" + attributes + '>', "src",
                         "data:image/svg+xml;base64," + QString::fromLatin1(svg.toUtf8().toBase64()));
}

// Drawings and files that are a part of the page are shown as pictures, and other pages as links.
QString WithoutEmbedded(const QString& html)
{
    // Comments are matched first, so that an element inside one isn't taken for a real one. A
    // comment, or an element that lacks its end tag, runs to the end of the page.
    static const QRegularExpression element(
        R"(<!--.*?(?:-->|\z)|<(?:(svg|object|iframe)\b([^<>]*+)>.*?(?:</\1\s*+>|\z)|embed\b([^<>]*+)>))",
        anyCase | QRegularExpression::DotMatchesEverythingOption);
    QString result;
    qsizetype end = 0;
    for (const QRegularExpressionMatch& found : element.globalMatch(html)) {
        result += html.sliced(end, found.capturedStart() - end);
        end = found.capturedEnd();
        // At most one of the two groups is filled: 2 for svg, object and iframe, 3 for embed.
        // Comments have neither, so their file is empty and they are copied unchanged.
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
        {"h6", "h5"},       {"del", "s"},      {"strike", "s"},    {"ins", "u"}};
    return names.value(name, name);
}

// Figures that a page raises or lowers by a distance
QString PlaceOf(const QString& top, const QString& bottom)
{
    // A negative distance in em, rem, ex or % counts, but px and pt from 3 on: "-0.5em" raises,
    // "-2px" is ignored. A minus put before the opposite side lets the same pattern serve for it,
    // so a bottom of "4px" raises and a top of "4px" lowers.
    static const QRegularExpression up(R"(^-[\d.]+(?:r?em|ex|%)|^-(?:[3-9]|\d\d)[\d.]*p[xt])");
    const bool isRaised = top.contains(up) || ("-" + bottom).contains(up);
    const bool isLowered = bottom.contains(up) || ("-" + top).contains(up);
    return isRaised ? "vertical-align:super;" : isLowered ? "vertical-align:sub;" : QString();
}

struct TList
{
    QString type;  // as "list-style-type" names it
    int next = 1;
    bool isWritten = false;  // Qt counts from 1 on, and other numbers are written as text
};

// The numbers of the capture groups in Markup(), counted by their opening brackets. A new group in
// the pattern shifts them.
enum TMarkup
{
    Style = 1,
    StyleText,
    EndSign,
    TagName
};

const QRegularExpression& Markup()
{
    // Comments, styles and scripts are matched as a whole and before the tags, so that a less-than
    // sign within them begins no tag. A quoted value may contain ">", as in title="a > b", without
    // ending the tag.
    static const QRegularExpression markup(
        R"(<!--.*?(?:-->|\z)|<[!?][^>]*+>|(<style\b[^>]*+>)(.*?)(?:</style\s*+>|\z)|)"
        R"(<script\b[^>]*+>.*?(?:</script\s*+>|\z)|)"
        R"(<(/?)([a-z][a-z0-9]*+)(?:[^<>"']|"[^"<]*+"|'[^'<]*+')*+>)",
        anyCase | QRegularExpression::DotMatchesEverythingOption);
    return markup;
}

void ReadStyles(const QString& html, TStyleSheet& styles)
{
    static const QRegularExpression body("<body\\b[^>]*+>", anyCase);
    const QString page = body.match(html).captured();
    styles.Add(
        QString("body {color: %1} a {color: %2}").arg(AttributeOf(page, "text"), AttributeOf(page, "link")),
        {});
    for (const QRegularExpressionMatch& found : Markup().globalMatch(html)) {
        const QString tag = found.captured();
        if (found.hasCaptured(Style))
            styles.Add(found.captured(StyleText), AttributeOf(found.captured(Style), "media"));
        else if (found.capturedView(TagName).compare(u"link", Qt::CaseInsensitive) == 0 &&
                 AttributeOf(tag, "rel").toLower().simplified() == "stylesheet")
            styles.AddFile(AttributeOf(tag, "href"), AttributeOf(tag, "media"));
    }
}

// Not where a script may show it again: better too much than a warning that is missing.
bool CanHide(const QString& html)
{
    static const QRegularExpression script("<script|onclick", anyCase);
    return !html.contains(script);
}

// TTranslator: goes through the tags, and remembers what the next ones need.
class TTranslator
{
public:
    TTranslator(const TStyleSheet& styles, bool canHide) : m_styles(styles), m_canHide(canHide) {}

    QString Translate(const QString& html)
    {
        qsizetype end = 0;
        // Comments, styles and scripts have no tag name, and are dropped together with link. The
        // text between the matches goes through AddText.
        for (const QRegularExpressionMatch& found : Markup().globalMatch(html)) {
            AddText(html.sliced(end, found.capturedStart() - end));
            end = found.capturedEnd();
            const QString name = found.captured(TagName).toLower();
            if (found.capturedLength(EndSign) > 0)
                AddEndTag(name);
            else if (!name.isEmpty() && name != "link")
                AddTag(found.captured(), name);
        }
        AddText(html.sliced(end));
        Leave(m_elements.EndAll());
        return m_result;
    }

private:
    void AddText(const QString& text)
    {
        static const QRegularExpression lessThan("<(?![a-z/!?])", anyCase);  // Qt would skip all up to a ">"
        // Blanks alone show nothing, so a pending number or line waits for real text.
        if (!text.trimmed().isEmpty())
            BeginContent();
        m_result += QString(text).replace(lessThan, "&lt;");
    }

    // To be called before what is seen
    void BeginContent()
    {
        // The line comes first, so that the number of an item stands inside it.
        BeginLine();
        m_result += std::exchange(m_number, {});
    }

    // What follows a block stands in a line of its own, which Qt doesn't always begin. An "h6" is the one
    // block without a look of its own there.
    void BeginLine()
    {
        // Text straight after a closed div gets the start of an "h6" before it here; EndLine
        // closes that before the next block.
        if (!std::exchange(m_followsBlock, false))
            return;
        m_result += "<h6>";
        m_isInLine = true;
    }

    void EndLine(bool isBlockBefore)
    {
        if (std::exchange(m_isInLine, false))
            m_result += "</h6>";
        m_followsBlock = isBlockBefore;
    }

    void AddTag(QString tag, const QString& name)
    {
        if (name == "area") {  // of a picture that has links
            const QString target = AttributeOf(tag, "href");
            AddText(target.isEmpty() ? QString() : MakeLink(target, AttributeOf(tag, "alt")));
            return;
        }
        // Elements that end because this one begins must get their ":after" text before the new
        // tag is written.
        const TPageElements::TEnded ended = m_elements.EndBefore(name);
        Leave(ended);
        if (IsHtmlBlock(name))
            EndLine(false);
        if (!ended.isEmpty() && ended.last()->name == "p")  // with Qt it would go on
            m_result += "</p>";
        TPageElement& element = m_elements.Begin(name, tag);
        // StyleForQt also records in the element what its children inherit, so it must run before
        // a child begins. Part follows before the tag is written, because it may put a line, a
        // blank or a bracket in front.
        QString style = StyleForQt(element, m_styles.StyleOf(element));
        Part(element, style);
        tag = WithAnchors(tag, name);
        if (name == "ol" || name == "ul")
            BeginList(tag, name, ValueIn(style, "list-style-type"));
        if (name == "li")
            style += BeginItem(AttributeOf(tag, "value"), style);
        tag = WithStyle(tag, style);
        if (name == "img") {
            // A picture is visible content, so a waiting line or number is written ahead of its
            // tag.
            BeginContent();
            tag = WithPlainSide(WithPlainSide(tag, "width"), "height");
        }
        // Swaps the name and keeps the rest: a section with an id becomes a div with the same id.
        m_result += u'<' + NameInQt(name) + tag.sliced(1 + name.size());
        m_itemStart = name == "li" ? m_result.size() : m_itemStart;
        if (name == "img")
            EndElement(element);
        if (name == "input" && AttributeOf(tag, "type").toLower() == "checkbox" &&
            !style.contains(hiddenStyle))
            AddText(HasAttribute(tag, "checked") ? "☑ " : "☐ ");
        if (!IsEmptyElement(name))
            AddGenerated(":before", element);
    }

    // What stands first or last in the element, but only in a style sheet
    void AddGenerated(const QString& name, TPageElement& holder)
    {
        static const QSet<QString> textless = {"html", "head", "table", "thead", "tbody", "tfoot", "tr"};
        // The generated text acts as a span that is a child of its holder, so strike-through,
        // background and being gone pass on to it.
        TPageElement element{.name = name, .tag = "<span>", .parent = &holder};
        QString style = m_styles.StyleOf(element);
        const QString content = ValueIn(style, "content");
        if (content.isEmpty() || holder.isGone || textless.contains(holder.name))
            return;
        style = StyleForQt(element, style.remove("content:" + content + u';'));
        const QString text = GeneratedText(QUrl::fromPercentEncoding(content.toLatin1()), element);
        if (text.isEmpty() || style.contains(hiddenStyle))
            return;
        Part(element, style);
        m_result += WithStyle(element.tag, style);
        AddText(text);
        m_result += "</span>";
        EndElement(element);
    }

    void Leave(const TPageElements::TEnded& ended)
    {
        for (TPageElement* element : ended)
            AddGenerated(":after", *element);
    }

    QString StyleForQt(TPageElement& element, QString style) const
    {
        static const QSet<QString> striking = {"del", "s", "strike"};
        static const QSet<QString> neverSeen = {"template", "annotation", "annotation-xml"};
        // Qt would let a link within a struck out text end that.
        if (element.parent->isStruckOut && style.contains("text-decoration:"))
            style += "text-decoration:line-through;";
        // Passed on through the parent, so a link nested in struck out text counts as struck out
        // too.
        element.isStruckOut =
            element.parent->isStruckOut || striking.contains(element.name) || style.contains("line-through");
        // It knows no ground of what is around the rows of a table.
        const QString ground = ValueIn(style, "background-color");
        // Without a ground of its own, an element takes that of its parent, and a tr writes it
        // out. So a grey section around a table colours the rows. The body doesn't take one from
        // outside.
        element.ground = ground.isEmpty() && element.name != "body" ? element.parent->ground : ground;
        if (element.name == "tr" && ground.isEmpty() && !element.ground.isEmpty())
            style += "background-color:" + element.ground + u';';
        if (ValueIn(style, "position") == "relative")
            style += PlaceOf(ValueIn(style, "top"), ValueIn(style, "bottom"));
        Hide(element, style, m_canHide || neverSeen.contains(element.name));
        if (!element.isGone)
            Count(element, style);
        return style;
    }

    // What is invisible may hold something visible, unless it is gone as a whole.
    static void Hide(TPageElement& element, QString& style, bool canHide)
    {
        const bool isGone = canHide && ValueIn(style, "display").toLower() == "none";
        element.isGone = element.parent->isGone || isGone;
        // The signs that link to headings appear under the mouse, and no script needs them.
        const bool isSign = element.name == "a" || element.name.startsWith(generatedMark);
        const QString visibility = ValueIn(style, "visibility").toLower();
        const QString opacity = ValueIn(style, "opacity");
        const bool isInvisible = visibility == "hidden" || visibility == "collapse" ||
                                 (isSign && !opacity.isEmpty() && opacity.toDouble() == 0);
        // A child with the visibility "visible" inside a hidden parent is shown again, but not
        // inside one that is gone.
        if (isGone || (isInvisible && (canHide || isSign)))
            style += hiddenStyle + u';';
        else if (visibility == "visible" && !element.isGone)
            style += shownStyle + u';';
    }

    // Keeps apart what a style sheet or a formula does, but Qt wouldn't.
    void Part(TPageElement& element, const QString& style)
    {
        static const QSet<QString> unseen = {"html", "head", "body", "meta", "base", "title"};
        static const QRegularExpression line("(?:block|flex|grid|table|list-item)$");
        static const QRegularExpression column("^(?:inline-|table-cell)");
        // Gaps count from 0.5em or 8px on: "margin-left:0.3em" adds nothing, "padding:0 12px" a
        // blank on both sides.
        static const QRegularExpression gap(
            R"((?:margin|padding)[^;]*?(?<![\d.])(?:0?\.[5-9]\d*r?em|[1-9][\d.]*r?em|(?:[89]|\d\d+)px))");
        const QString display = ValueIn(style, "display");
        // Set before the return, since a block such as a div can be a flex container, and its
        // children look at this flag.
        element.areChildrenApart = display.endsWith("flex") || display.endsWith("grid");
        if (IsHtmlBlock(element.name) || unseen.contains(element.name))
            return;
        // A span with the display "block" gets a line of its own, but "inline-block" gets blanks
        // around it, because column rules it out here.
        element.isLine = display.contains(line) && !display.contains(column);
        if (element.isLine)
            EndLine(true);
        BeginLine();
        // Writes a fraction in one line: an mrow of a+b over an mi of c becomes "(a+b)/c". The
        // closing bracket waits in textBehind until EndElement.
        const bool isInFormula = element.parent->name == "mfrac";
        if (isInFormula && element.previous)
            m_result += u'/';
        if (isInFormula && element.name == "mrow") {
            m_result += u'(';
            element.textBehind = ")";
        } else if (element.parent->areChildrenApart || display.contains(column) || style.contains(gap) ||
                   ValueIn(style, "visibility") == "hidden") {
            m_result += u' ';
            element.textBehind = " ";
        }
    }

    void EndElement(const TPageElement& element)
    {
        m_result += element.textBehind;
        if (element.isLine)
            EndLine(true);
    }

    void AddEndTag(const QString& name)
    {
        const TPageElements::TEnded ended = m_elements.End(name);
        Leave(ended);
        // AddText also writes the pending number of the empty item.
        if (name == "li" && QStringView(m_result).sliced(m_itemStart).trimmed().isEmpty())
            AddText("&nbsp;");  // Qt wouldn't count it
        if (IsHtmlBlock(name))
            EndLine(true);
        if ((name == "ol" || name == "ul") && !m_lists.isEmpty())
            m_lists.removeLast();
        m_result += "</" + NameInQt(name) + u'>';
        if (!ended.isEmpty())
            EndElement(*ended.last());
    }

    // Qt knows no anchors at tables, their rows, and lists. The first cell or item takes them.
    QString WithAnchors(const QString& tag, const QString& name)
    {
        static const QSet<QString> holders = {"table", "thead", "tbody", "tfoot", "tr", "ol", "ul", "dl"};
        static const QSet<QString> takers = {"caption", "td", "th", "li", "dt", "dd"};
        // Take a table with the id t, its row with r and the first cell with c: table and row keep
        // their tags and store t and r; the cell then gets all three, joined by anchorSeparator,
        // its own last. A cell with nothing waiting keeps its tag.
        const bool isTaker = takers.contains(name) && !m_anchors.isEmpty();
        if (!isTaker && !holders.contains(name))
            return tag;
        if (const QString anchor = AttributeOf(tag, "id"); !anchor.isEmpty())
            m_anchors += anchor;
        return isTaker ? WithAttribute(tag, "id", std::exchange(m_anchors, {}).join(anchorSeparator)) : tag;
    }

    void BeginList(const QString& tag, const QString& name, const QString& styleType)
    {
        static const QHash<QString, QString> types = {
            {"a", "lower-alpha"}, {"A", "upper-alpha"}, {"i", "lower-roman"}, {"I", "upper-roman"}};
        const QString usual = name == "ol" ? types.value(AttributeOf(tag, "type"), "decimal") : "disc";
        bool isNumber = false;
        // A start that is no number counts as 1. With a start of 5 the marks are written as text,
        // as are those with leading zeros.
        const int start = AttributeOf(tag, "start").toInt(&isNumber);
        m_lists += {.type = styleType.isEmpty() ? usual : styleType, .next = isNumber ? start : 1};
        m_lists.last().isWritten = m_lists.last().next != 1 || styleType == "decimal-leading-zero";
    }

    // Answers with the style that it needs besides its own.
    QString BeginItem(const QString& value, const QString& style)
    {
        if (m_lists.isEmpty())
            return {};
        TList& list = m_lists.last();
        bool isNumber = false;
        // A value that differs from the running number switches the list to written marks for
        // good: after items 1 and 2 counted by Qt, a value of 7 gives 7 and then 8 as text.
        if (const int number = value.toInt(&isNumber); isNumber && number != list.next) {
            list.next = number;
            list.isWritten = true;
        }
        const QString display = ValueIn(style, "display");
        const QString own = ValueIn(style, "list-style-type");
        const bool isMarked = display.isEmpty() || display == "list-item";
        const QString type = !isMarked ? "none" : own.isEmpty() ? list.type : own;
        // The number advances even if the item shows no mark.
        const QString mark = ItemMark(list.next++, type);
        // An item whose type differs from that of its list is written as text too, and
        // list-style-type:none keeps Qt from adding its own mark.
        const bool isWritten = list.isWritten || type != list.type;
        m_number = isWritten && !mark.isEmpty() ? mark + "&nbsp;" : QString();
        return isWritten ? "list-style-type:none;" : QString();
    }

    const TStyleSheet& m_styles;
    bool m_canHide;
    TPageElements m_elements;
    QString m_result;
    bool m_followsBlock = false;
    bool m_isInLine = false;  // one that follows a block
    QStringList m_anchors;
    QList<TList> m_lists;
    QString m_number;  // of a list's item, until its text begins
    qsizetype m_itemStart = 0;
};

}  // namespace

QString ToQtHtml(const QString& html, const QUrl& page, const TStyleSheet::TReadFile& readFile)
{
    const QString plain = WithoutEmbedded(html);
    TStyleSheet styles(page, readFile);
    ReadStyles(plain, styles);
    // CanHide looks at the original page, because a script inside a drawing is no longer readable
    // in the base64 text that WithoutEmbedded makes of it.
    return TTranslator(styles, CanHide(html)).Translate(plain);
}
