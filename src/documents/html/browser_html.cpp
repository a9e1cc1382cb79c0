/*
 * Rewrites a page made for browsers into the simpler HTML that Qt's rich text can show. ToQtHtml()
 * mends quotation marks and replaces embedded objects, and then the result is walked twice with
 * the same Markup() expression. ReadPage() gathers the style sheets and a tree of the elements;
 * TTranslator goes through that tree again and writes the output. Both walks have to treat the
 * same tags as elements, or the tree and the text would no longer fit together. What Qt lacks is
 * written out as plain tags, text or inline styles.
 */
#include "documents/html/browser_html.h"

#include "documents/document_files.h"
#include "documents/html/formula_signs.h"
#include "documents/html/generated_text.h"
#include "documents/html/hidden_text.h"
#include "documents/html/html_tag.h"
#include "documents/html/list_marks.h"
#include "documents/html/named_characters.h"
#include "documents/html/page_elements.h"
#include "foundation/text/html_text.h"

#include <QFileInfo>
#include <QHash>
#include <QRegularExpression>
#include <ranges>

namespace {

constexpr auto anyCase = QRegularExpression::CaseInsensitiveOption;

// Qt knows the sides of a picture only as attributes without a unit.
QString WithPlainSide(const QString& tag, const QString& side)
{
    static const QRegularExpression length(R"(^\s*+([\d.]++)\s*+(px|%))", anyCase);
    QRegularExpressionMatch found = length.match(AttributeOf(tag, side));
    // A declaration replaces the attribute even if its value isn't a length: with "width:auto" the
    // tag stays as it is.
    for (const QString& declaration : AttributeOf(tag, "style").split(u';'))
        if (declaration.section(u':', 0, 0).trimmed().toLower() == side)
            found = length.match(declaration.section(u':', 1));
    // A percentage is passed on as a negative number: "50%" gives -50, and "120px" gives 120.
    const QString sign = found.captured(2) == u"%" ? QString("-") : QString();
    return found.hasMatch() ? WithAttribute(tag, side, sign + found.captured(1)) : tag;
}

QString MakeLink(const QString& target, const QString& words)
{
    // Without words the link shows the file's name: "files/plan.v2.html" gives "plan.v2". The name
    // is encoded because it comes out of an address, whereas the words are already HTML.
    const QString file = EncodeHtmlText(QFileInfo(QUrl(target).path()).completeBaseName());
    return "<a href=\"" + target + "\">" + (words.isEmpty() ? file : words) + "</a> &nbsp; ";
}

// A drawing within the page becomes a picture file within it.
QString PictureOfSvg(QString svg, const QString& attributes)
{
    static const QString tagName = "<svg";
    static const QMap<QString, QString> spaces = {{"xmlns", "http://www.w3.org/2000/svg"},
                                                  {"xmlns:xlink", "http://www.w3.org/1999/xlink"}};
    // Within a page a drawing needs no namespaces, but as a file of its own it isn't recognised
    // without them. They go right behind the tag's name, where the text is known to begin.
    for (const auto& [name, space] : spaces.asKeyValueRange())
        if (!svg.contains(name + u'='))
            svg.insert(tagName.size(), u' ' + name + "=\"" + space + u'"');
    // The drawing's attributes move to the picture, so its size and style stay. Base64 keeps
    // quotation marks and brackets out of the attribute.
    return WithAttribute("<img" + attributes + '>', "src",
                         "data:image/svg+xml;base64," + QString::fromLatin1(svg.toUtf8().toBase64()));
}

// Drawings and files that are a part of the page are shown as pictures, and other pages as links.
QString WithoutEmbedded(const QString& html)
{
    // Comments are matched as well, so that a drawing that is commented out isn't brought to life.
    // An element without its end tag reaches to the end of the page.
    static const QRegularExpression element(
        R"(<!--.*?(?:-->|\z)|<(?:(svg|object|iframe)\b([^<>]*+)>.*?(?:</\1\s*+>|\z)|embed\b([^<>]*+)>))",
        anyCase | QRegularExpression::DotMatchesEverythingOption);
    static const QRegularExpression script("^(?:javascript|about):.*", anyCase);
    QString result;
    qsizetype end = 0;
    for (const QRegularExpressionMatch& found : element.globalMatch(html)) {
        result += html.sliced(end, found.capturedStart() - end);
        end = found.capturedEnd();
        // At most one of the two groups is filled. For a comment both are empty, so no file is
        // found and it is copied as it stands.
        const QString attributes = found.captured(2) + found.captured(3);
        const QString tag = "<img" + attributes + u'>';
        // Frames and embedded files name their file in "src", objects in "data". An address that
        // starts with "javascript:" or "about:" counts as none.
        const QString file = QString(AttributeOf(tag, "src") + AttributeOf(tag, "data")).remove(script);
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
    // A real "h6" has to give way to "h5", because BeginLine() uses "h6" for lines of its own.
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
    // Distances in px or pt count from 3 up, so a nudge of one pixel changes nothing. A minus is
    // put before the opposite side to test it with the same expression: both "top:-0.5em" and
    // "bottom:0.5em" raise, and "top:4px" lowers.
    static const QRegularExpression up(R"(^-[\d.]+(?:r?em|ex|%)|^-(?:[3-9]|\d\d)[\d.]*p[xt])");
    const bool isRaised = top.contains(up) || ("-" + bottom).contains(up);
    const bool isLowered = bottom.contains(up) || ("-" + top).contains(up);
    return isRaised ? "vertical-align:super;" : isLowered ? "vertical-align:sub;" : QString();
}

QString TextForQt(const QString& text)
{
    // The sign stays where a tag, a comment or a declaration may begin, that is before a letter,
    // "/", "!" or "?". In "a < 5" it is replaced.
    static const QRegularExpression lessThan("<(?![a-z/!?])", anyCase);  // Qt would skip all up to a ">"
    return WithNumberedCharacters(text).replace(lessThan, "&lt;");
}

// The numbers of the groups in Markup(). A group added or moved there has to be followed here.
enum TMarkup
{
    Style = 1,
    StyleText,
    EndSign,
    TagName
};

const QRegularExpression& Markup()
{
    // Comments, style sheets and scripts are matched as a whole, so that what looks like a tag
    // within them isn't taken for one. They leave TagName empty, which keeps them out of the tree
    // and the output. Values in quotation marks are skipped as a unit: a ">" in a title doesn't
    // end the tag.
    static const QRegularExpression markup(
        R"(<!--.*?(?:-->|\z)|<[!?][^>]*+>|(<style\b[^>]*+>)(.*?)(?:</style\s*+>|\z)|)"
        R"(<script\b[^>]*+>.*?(?:</script\s*+>|\z)|)"
        R"(<(/?)([a-z][a-z0-9]*+)(?:[^<>"']|"[^"<]*+"|'[^'<]*+')*+>)",
        anyCase | QRegularExpression::DotMatchesEverythingOption);
    return markup;
}

// These get no lines, signs or spaces from Part(), and Begin() doesn't note them for being begun
// again.
bool IsOfPage(const QString& name)
{
    static const QSet<QString> names = {"html", "head", "body", "meta", "base", "title"};
    return names.contains(name);
}

// The areas of a picture become links, and a sheet is needed no more.
bool IsElement(const QString& name) { return !name.isEmpty() && name != "area" && name != "link"; }

// Fills both the styles and the tree, which the translation needs complete: a sheet further down
// the page also holds for the elements above it.
void ReadPage(const QString& html, TStyleSheet& styles, TPageElements& elements)
{
    static const QRegularExpression body("<body\\b[^>]*+>", anyCase);
    const QString page = body.match(html).captured();
    // The colours from the attributes of "body" are added first, ahead of the page's own sheets.
    styles.Add(
        QString("body {color: %1} a {color: %2}").arg(AttributeOf(page, "text"), AttributeOf(page, "link")),
        {});
    qsizetype end = 0;
    for (const QRegularExpressionMatch& found : Markup().globalMatch(html)) {
        // The "rel" must be "stylesheet" alone, so an "alternate stylesheet" isn't read.
        const QString tag = found.captured();
        if (found.hasCaptured(Style))
            styles.Add(found.captured(StyleText), AttributeOf(found.captured(Style), "media"));
        else if (found.capturedView(TagName).compare(u"link", Qt::CaseInsensitive) == 0 &&
                 AttributeOf(tag, "rel").toLower().simplified() == "stylesheet")
            styles.AddFile(AttributeOf(tag, "href"), AttributeOf(tag, "media"));
        // The text before a tag is handed over before the tag itself, while the element that holds
        // it is still the innermost one.
        elements.ReadText(html.sliced(end, found.capturedStart() - end));
        end = found.capturedEnd();
        const QString name = found.captured(TagName).toLower();
        if (found.capturedLength(EndSign) > 0)
            elements.ReadEnd(name);
        else if (IsElement(name))
            elements.Read(name, tag);
    }
    elements.EndAll();
}

// Not where a script may show it again: better too much than a warning that is missing.
bool CanHide(const QString& html)
{
    // One match is enough for the whole page, whichever element the script deals with.
    static const QRegularExpression script("<script|onclick", anyCase);
    return !html.contains(script);
}

// Numbers of neighbouring cells would run together: Qt doesn't know the widths that part them in
// spreadsheets.
bool HasRoom(const TPageElement& cell, const QString& style)
{
    // "padding:0 4px" is room enough, "padding:2px" isn't. Without room StyleForQt() adds 3px on
    // both sides.
    static const QRegularExpression room(
        R"(padding(?:-left|-right)?:[^;]*?(?:(?<!\d)(?:[3-9]|\d\d+)px|[1-9]\d*r?em))");
    // The nearest table decides. A missing "cellpadding" reads as 0.
    const TPageElement* table = cell.parent;
    while (table && table->name != "table")
        table = table->parent;
    return style.contains(room) || (table && AttributeOf(table->tag, "cellpadding").toInt() >= 3);
}

// TTranslator: goes through the tags, and remembers what the next ones need.
class TTranslator
{
public:
    // The elements have been read once.
    TTranslator(const TStyleSheet& styles, TPageElements& elements, bool canHide)
        : m_styles(styles),
          m_elements(elements),
          m_canHide(canHide)
    {}

    // Walks the text as ReadPage() did, with areas as the one addition, which don't enter the
    // tree. BeginAgain() hands back the elements read then, so a change to what counts as an
    // element has to be made for both.
    QString Translate(const QString& html)
    {
        qsizetype end = 0;
        for (const QRegularExpressionMatch& found : Markup().globalMatch(html)) {
            AddText(html.sliced(end, found.capturedStart() - end));
            end = found.capturedEnd();
            const QString name = found.captured(TagName).toLower();
            if (found.capturedLength(EndSign) > 0)
                AddEndTag(name);
            else if (name == "area")
                AddArea(found.captured());
            else if (IsElement(name))
                AddTag(name);
        }
        // After the last tag come the remaining text and whatever style sheets put behind the
        // elements that are still open.
        AddText(html.sliced(end));
        Leave(m_elements.EndAll());
        return m_result;
    }

private:
    void AddText(const QString& text)
    {
        // Stray text between the cells of a table is left out here, since AddTag() has already
        // written it above the table.
        if (m_elements.Innermost().isGone || m_elements.TableAround())  // which has its text above it
            return;
        // Blanks between tags mustn't begin a line or use up the mark of a list's item.
        if (!text.trimmed().isEmpty())
            BeginContent();
        m_result += TextForQt(text);
    }

    // To be called before what is seen
    void BeginContent()
    {
        // The line comes first, so that the mark stands within it. The exchange lets the mark
        // appear once.
        BeginLine();
        m_result += std::exchange(m_mark, {});
    }

    // What follows a block stands in a line of its own, which Qt doesn't always begin. An "h6" is the one
    // block without a look of its own there.
    void BeginLine()
    {
        if (!std::exchange(m_followsBlock, false))
            return;
        // The open inline elements are ended before the line and begun again within it. If a "div"
        // has just ended inside a "b", the text after it gives: end of "b", start of "h6", start
        // of "b", text.
        const QList<const TPageElement*> open = OpenInLine(m_elements.Innermost());
        for (const TPageElement* element : open)
            m_result += "</" + NameInQt(element->name) + u'>';
        m_result += "<h6>";
        GoOn(open);
        m_isInLine = true;
    }

    void EndLine(bool isBlockBefore) { EndLine(isBlockBefore, m_elements.Innermost()); }

    // The end of the line closes the inline elements begun within it, so they are begun once more
    // behind it. AddTag() passes the parent as the innermost element, because the new one is in
    // the tree by then but not yet written.
    void EndLine(bool isBlockBefore, const TPageElement& innermost)
    {
        if (std::exchange(m_isInLine, false)) {
            m_result += "</h6>";
            GoOn(OpenInLine(innermost));
        }
        // True after a block, so that the next content begins a line; false where a new block is
        // about to begin one by itself.
        m_followsBlock = isBlockBefore;
    }

    // Those without a block, from the inside out. A line would end them, but they also hold for the next one.
    static QList<const TPageElement*> OpenInLine(const TPageElement& innermost)
    {
        // The limit keeps a page with many unclosed tags from repeating all of them at each line.
        constexpr int most = 20;
        QList<const TPageElement*> open;
        for (const TPageElement* element = &innermost;
             element->parent && !IsHtmlBlock(element->name) && open.size() < most; element = element->parent)
            if (!element->beginning.isEmpty())
                open += element;
        return open;
    }

    void GoOn(const QList<const TPageElement*>& elements)
    {
        // OpenInLine() lists from the inside out, so the order is turned round to begin with the
        // outermost.
        for (const TPageElement* element : elements | std::views::reverse)
            m_result += element->beginning;
    }

    void AddArea(const QString& tag)
    {
        const QString target = AttributeOf(tag, "href");
        // The link passes through TextForQt() unharmed, because its brackets stand before a letter
        // or a slash. An area without a target adds nothing.
        AddText(target.isEmpty() ? QString() : MakeLink(target, AttributeOf(tag, "alt")));
    }

    // First comes whatever the new tag ends, then what goes on in spite of that, and then the
    // element itself. A gone element is left before anything of it is written, though it stays in
    // the tree, so that its children are left out too.
    void AddTag(const QString& name)
    {
        const TPageElements::TEnded ended = m_elements.EndBefore(name);
        Leave(ended);
        // An open "p", or whatever a new link ends, gets the end tag that the page left out.
        const bool isEndMissing = !ended.isEmpty() && (ended.last()->name == "p" || name == "a");
        if (isEndMissing && !ended.last()->isGone) {  // with Qt it would go on
            EndLine(false);
            m_result += "</" + ended.last()->name + u'>';
        }
        if (name == "li" && !ended.isEmpty() && !ended.last()->isGone)
            FillItem();
        Renew(ended);
        // Has to be asked before BeginAgain(), which moves on to that next element.
        const QString textAbove = m_elements.TextAboveNext();
        TPageElement& element = m_elements.BeginAgain();
        // Also settles whether the element is gone, so it has to come before that test.
        const QString style = StyleForQt(element, m_styles.StyleOf(element));
        if (element.isGone)
            return;
        if (IsHtmlBlock(name))
            EndLine(false, *element.parent);
        if (!textAbove.isEmpty())
            m_result += "<h6>" + TextForQt(textAbove) + "</h6>";
        // Before the tag is written, since the line breaks, signs and spaces made here belong in
        // front of it.
        Part(element, style);
        if (name == "img" || name == "input")
            AddObject(element, style);
        else
            Begin(element, style);
        // Behind the start tag, so that it stands within the element. Empty elements have no
        // inside.
        if (!IsEmptyElement(name))
            AddGenerated(":before", element);
    }

    void Begin(TPageElement& element, QString style)
    {
        const QString& name = element.name;
        if (name == "ol" || name == "ul") {
            // A list may be the first thing in an item, which would leave that item without a
            // text.
            if (element.parent->name == "li")
                FillItem();
            m_lists.BeginList(element.tag, name, style);
        }
        if (name == "li") {
            // Where the mark is written as text, Qt's own is switched off, or the item would show
            // two. It waits in m_mark until the item's first content.
            m_mark = m_lists.BeginItem(element.tag, style);
            style += m_mark.isNull() ? QString() : "list-style-type:none;";
        }
        const QString tag = WithStyle(WithAnchors(element.tag, name), style);
        // Replaces the name and keeps the attributes: 1 stands for the bracket, so with "section"
        // the first 8 characters make way for the bracket and "div".
        const QString beginning = u'<' + NameInQt(name) + tag.sliced(1 + name.size());
        m_result += beginning;
        m_itemStart = name == "li" ? m_result.size() : m_itemStart;
        // The start tag is kept for later lines, but without its "id", or an anchor would occur
        // once for each of them.
        if (!IsHtmlBlock(name) && !IsOfPage(name))
            element.beginning = WithoutAttribute(beginning, "id");
    }

    // Qt wouldn't count an item without a text of its own.
    void FillItem()
    {
        // Goes through AddText(), so that a waiting mark is written along with the space.
        if (QStringView(m_result).sliced(m_itemStart).trimmed().isEmpty())
            AddText("&nbsp;");
    }

    void AddObject(const TPageElement& element, const QString& style)
    {
        static const QHash<QString, QString> boxes = {
            {"checkbox", "☐ "}, {"checkbox checked", "☑ "}, {"radio", "○ "}, {"radio checked", "● "}};
        static const QSet<QString> textless = {"button",   "color", "file",  "hidden", "image",
                                               "password", "range", "reset", "submit"};
        const QString& tag = element.tag;
        const QString type = AttributeOf(tag, "type").toLower();
        // A box that isn't displayed itself works as a switch for a menu, and its sign would mean
        // nothing to the reader.
        const bool isSwitchOfMenu = ValueIn(style, "display") == "none";
        if (element.name == "img" && HasAttribute(tag, "src")) {
            BeginContent();
            // The style goes in first, because WithPlainSide() also takes lengths from the tag's
            // "style".
            m_result += WithPlainSide(WithPlainSide(WithStyle(tag, style), "width"), "height");
        } else if (element.name == "img") {
            AddText(AttributeOf(tag, "alt"));
        } else if (boxes.contains(type) && !isSwitchOfMenu) {
            // The key is put together from both parts: a ticked "radio" looks up "radio checked".
            AddText(boxes[type + (HasAttribute(tag, "checked") ? " checked" : QString())]);
        } else if (!boxes.contains(type) && !textless.contains(type)) {
            // Other input fields show their value as text, among them those without a type.
            AddText(AttributeOf(tag, "value"));
        }
        // Pictures and input fields have no end tag that would lead here through AddEndTag().
        EndElement(element);
    }

    // What stands first or last in the element, but only in a style sheet
    void AddGenerated(const QString& name, TPageElement& holder)
    {
        // Text placed directly in these would stand outside any cell, or outside the visible page.
        static const QSet<QString> textless = {"html", "head", "table", "thead", "tbody", "tfoot", "tr"};
        // Lives for this call and isn't part of the tree, but its parent lets it inherit like a
        // real child.
        TPageElement element{.name = name, .tag = "<span>", .parent = &holder};
        QString style = m_styles.StyleOf(element);
        const QString content = ValueIn(style, "content");
        if (content.isEmpty() || holder.isGone || textless.contains(holder.name))
            return;
        // The declaration has done its work and is taken out of the style that is written. Its
        // value is percent-encoded there and decoded for the text.
        style = StyleForQt(element, style.remove("content:" + content + u';'));
        const QString text = GeneratedText(QUrl::fromPercentEncoding(content.toLatin1()), element);
        if (text.isEmpty() || element.isGone || style.contains(hiddenStyle))
            return;
        Part(element, style);
        BeginContent();
        m_result += WithStyle(element.tag, style) + TextForQt(text) + "</span>";
        EndElement(element);
    }

    // Called before the end tags are written, so that the text still stands within its element.
    void Leave(const TPageElements::TEnded& ended)
    {
        for (TPageElement* element : ended)
            AddGenerated(":after", *element);
    }

    // Returns the style to write, and also sets what children inherit: isStruckOut, ground and
    // isGone. It reads these from the parent, which therefore has to be done first.
    QString StyleForQt(TPageElement& element, QString style) const
    {
        static const QSet<QString> striking = {"del", "s", "strike"};
        static const QSet<QString> neverSeen = {"template", "annotation", "annotation-xml"};
        // Qt would let a link within a struck out text end that.
        if (element.parent->isStruckOut && style.contains("text-decoration:"))
            style += "text-decoration:line-through;";
        element.isStruckOut =
            element.parent->isStruckOut || striking.contains(element.name) || style.contains("line-through");
        if ((element.name == "td" || element.name == "th") && !HasRoom(element, style))
            style += "padding-left:3px;padding-right:3px;";
        // It knows no ground of what is around the rows of a table.
        const QString ground = ValueIn(style, "background-color");
        // An element without a ground of its own takes over its parent's, except "body". A row
        // gets it written into its style: in a yellow "tbody" the rows turn yellow themselves.
        element.ground = ground.isEmpty() && element.name != "body" ? element.parent->ground : ground;
        if (element.name == "tr" && ground.isEmpty() && !element.ground.isEmpty())
            style += "background-color:" + element.ground + u';';
        if (ValueIn(style, "position") == "relative")
            style += PlaceOf(ValueIn(style, "top"), ValueIn(style, "bottom"));
        // These elements hold no text for the reader, so they are hidden even on a page with
        // scripts.
        Hide(element, style,
             m_canHide || neverSeen.contains(element.name) ||
                 AttributeOf(element.tag, "aria-hidden") == "true");
        // An element that is gone doesn't count.
        if (!element.isGone)
            Count(element, style);
        return style;
    }

    // What is invisible may hold something visible, unless it is gone as a whole.
    static void Hide(TPageElement& element, QString& style, bool canHide)
    {
        // Pages hide text by moving it far to the left: "-9999px" and "-999em" match, "-200px"
        // doesn't.
        static const QRegularExpression outside(R"(^-(?:\d{4}|\d{3}r?em))");
        // The signs that link to headings appear under the mouse, and no script needs them.
        const bool isSign = element.name == "a" || element.name.startsWith(generatedMark);
        const QString visibility = ValueIn(style, "visibility").toLower();
        const QString opacity = ValueIn(style, "opacity");
        const bool isOutside = ValueIn(style, "left").contains(outside);
        // Being gone passes on to all children and drops them from the output. Clipping counts
        // even on a page with scripts.
        element.isGone = element.parent->isGone || ValueIn(style, "clip") == "rect" ||
                         (canHide && (isOutside || ValueIn(style, "display").toLower() == "none" ||
                                      (visibility == "collapse" && element.name == "tr"))) ||
                         (isSign && !opacity.isEmpty() && opacity.toDouble() == 0);
        // An invisible element is still written, with a style that marks it, because a child may
        // declare itself visible again.
        if (visibility == "hidden" && (canHide || isSign))
            style += hiddenStyle + u';';
        else if (visibility == "visible")
            style += shownStyle + u';';
    }

    // Keeps apart what a style sheet or a formula does, but Qt wouldn't.
    void Part(TPageElement& element, const QString& style)
    {
        // The display has to end in one of these words, and "column" takes out "inline-block" and
        // its like, which begin no line.
        static const QRegularExpression line("(?:block|flex|grid|table|list-item)$");
        static const QRegularExpression column("^(?:inline-|table-cell|none)");
        static const QRegularExpression beside(
            "(?:^|;)(?:float:(?:left|right)|position:(?:absolute|fixed)|visibility:hidden);");
        // Counts from half an em or 8px. The look behind keeps the end of a number from passing
        // for a whole one: "1.8px" isn't 8px, and "0.4em" isn't 4em.
        static const QRegularExpression gap(
            R"((?:margin|padding)[^;]*?(?<![\d.])(?:0?\.[5-9]\d*r?em|[1-9][\d.]*r?em|(?:[89]|\d\d+)px))");
        const QString display = ValueIn(style, "display");
        // Set before blocks are turned away below, since their children need it too.
        element.areChildrenApart = display.endsWith("flex") || display.endsWith("grid");
        if (IsHtmlBlock(element.name) || IsOfPage(element.name))
            return;
        element.isLine = display.contains(line) && !display.contains(column);
        if (element.isLine)
            EndLine(true);
        const TFormulaSigns signs = FormulaSignsOf(element);
        // Kept until EndElement(), which writes it behind the element's content.
        element.textBehind = signs.behind;
        if (!signs.before.isEmpty())
            AddText(signs.before);
        // Words set apart by distance alone would run together in Qt, so a space goes on both
        // sides.
        if (element.parent->areChildrenApart || display.contains(column) || style.contains(gap) ||
            style.contains(beside)) {
            m_result += u' ';
            element.textBehind += u' ';
        }
    }

    void EndElement(const TPageElement& element)
    {
        m_result += element.textBehind;
        if (element.isLine)
            EndLine(true);
    }

    // The last in the list is the element that the tag names; those before it were still open
    // inside it. A tag that ends nothing is written all the same.
    void AddEndTag(const QString& name)
    {
        const TPageElements::TEnded ended = m_elements.End(name);
        Leave(ended);
        if (ended.isEmpty() || !ended.last()->isGone)
            WriteEnd(name, ended);
        Renew(ended);
    }

    // The item is filled and the line ended before the end tag, since both belong inside the
    // block. The text behind an element follows after its tag.
    void WriteEnd(const QString& name, const TPageElements::TEnded& ended)
    {
        if (name == "li")
            FillItem();
        if (IsHtmlBlock(name))
            EndLine(true);
        if (name == "ol" || name == "ul")
            m_lists.EndList();
        m_result += "</" + NameInQt(name) + u'>';
        if (!ended.isEmpty())
            EndElement(*ended.last());
    }

    void Renew(const TPageElements::TEnded& ended)
    {
        // Goes through AddTag(), so what is begun again gets its style and its place in the tree
        // like any other element.
        for (const TPageElement* element : TPageElements::ToRenew(ended))
            AddTag(element->name);
    }

    // Qt knows no anchors at tables, their rows, and lists. The first cell or item takes them.
    QString WithAnchors(const QString& tag, const QString& name)
    {
        static const QSet<QString> holders = {"table", "thead", "tbody", "tfoot", "tr", "ol", "ul", "dl"};
        static const QSet<QString> takers = {"caption", "td", "th", "li", "dt", "dd"};
        const bool isTaker = takers.contains(name) && !m_anchors.isEmpty();
        if (!isTaker && !holders.contains(name))
            return tag;
        // With the ids "a" at a table, "b" at its row and "c" at the first cell, the cell gets all
        // three, joined by anchorSeparator. The exchange empties the list, so the next cell keeps
        // its own tag.
        if (const QString anchor = AttributeOf(tag, "id"); !anchor.isEmpty())
            m_anchors += anchor;
        return isTaker ? WithAttribute(tag, "id", std::exchange(m_anchors, {}).join(anchorSeparator)) : tag;
    }

    const TStyleSheet& m_styles;
    // Not constant: the second walk moves through the tree and notes in it what it finds out.
    TPageElements& m_elements;
    bool m_canHide;
    QString m_result;
    // Set at the end of a block, and cleared by the first content or the next block.
    bool m_followsBlock = false;
    bool m_isInLine = false;  // one that follows a block
    // Ids of tables, rows and lists that wait for a cell or an item.
    QStringList m_anchors;
    TListMarks m_lists;
    QString m_mark;  // of a list's item, until its text begins
    // The place in m_result right behind the last item's start tag, from where FillItem() looks
    // for content.
    qsizetype m_itemStart = 0;
};

}  // namespace

QString ToQtHtml(const QString& html, const QUrl& page, const TStyleSheet::TReadFile& readFile)
{
    // A quotation mark too many would swallow the text up to the next one.
    static const QRegularExpression doubled(R"re((=\s*+"[^"<>]*+")"(?=[\s>/]))re");
    // Done before the embedded elements are looked for, since their attributes are read there. An
    // empty value such as alt="" stays, because the expression wants at least one character
    // between the marks.
    const QString plain = WithoutEmbedded(QString(html).replace(doubled, "\\1"));
    TStyleSheet styles(page, readFile);
    TPageElements elements;
    ReadPage(plain, styles, elements);
    // CanHide() looks at the page as it came, because a script within a drawing is no longer
    // readable once that has become a picture.
    return TTranslator(styles, elements, CanHide(html)).Translate(plain);
}
