/*
 * Turns the style sheets of a page into the text of a "style" attribute for one element at a time.
 * Add and AddFile refuse sheets for other media and strip comments, AddRules cuts the text into
 * at-rules and plain rules, and AddRule files each selector with its declarations in m_rules under
 * the selector's key. StyleOf then looks only under the keys that the element can have, sorts what
 * fits by weight and keeps the strongest declaration of each name. A running number across all
 * sheets settles ties, so sheets must be added in the order in which the page names them.
 */
#include "documents/html/style_sheet.h"

#include "documents/html/html_tag.h"
#include "documents/html/style_borders.h"

#include <QRegularExpression>
#include <ranges>

namespace {

constexpr auto anyCase = QRegularExpression::CaseInsensitiveOption;
constexpr double windowWidth = 1280;  // a usual one, in the pixels of HTML
constexpr int deepestRule = 20;

// Word processors put a whole sheet between the marks of an HTML comment.
QString WithoutComments(QString css)
{
    static const QRegularExpression comment(
        R"re(("(?:[^"\\\n]|\\.)*+"|'(?:[^'\\\n]|\\.)*+')|/\*.*?(?:\*/|\z)|<!--|-->)re",
        QRegularExpression::DotMatchesEverythingOption);
    return css.replace(comment, "\\1");
}

// "(min-width: 600px)"
bool HasFeature(const QString& feature)
{
    static const QRegularExpression width(
        R"((?:(min-|max-)(?:device-)?width\s*+:|width\s*+([<>])=?)\s*+([\d.]++)(px|r?em))", anyCase);
    static const QRegularExpression usual(
        R"(\(\s*+color\b|hover\b|orientation\s*+:\s*+landscape|:\s*+(?:fine|light)\b)", anyCase);
    const QRegularExpressionMatch found = width.match(feature);
    // What names no width in px, em or rem holds only if it is on the short list:
    // "(prefers-color-scheme: light)" does, "(prefers-color-scheme: dark)" doesn't.
    if (!found.hasMatch())
        return feature.contains(usual);
    // An em or rem counts as 16 pixels: "min-width: 40em" is 640 and holds in a window of 1280,
    // and "max-width: 600px" doesn't.
    const double limit = found.captured(3).toDouble() * (found.captured(4).toLower() == "px" ? 1 : 16);
    const bool isLeast = found.captured(1).toLower() == "min-" || found.captured(2) == ">";
    return isLeast ? windowWidth >= limit : windowWidth <= limit;
}

bool AreForScreen(const QString& media)
{
    static const QRegularExpression head(R"(^\s*+(not\b)?\s*+(?:only\b)?\s*+([\w-]*+))", anyCase);
    static const QRegularExpression feature(R"(\([^()]*+\))");
    static const QStringList types = {"", "all", "screen"};
    const auto isForScreen = [](const QString& query) {
        const QRegularExpressionMatch start = head.match(query);
        // Everything in the head is optional, so it matches even an empty text. A sheet without
        // media, or a query that starts with a bracket, has the type "" and is accepted.
        bool holds = types.contains(start.captured(2).toLower());
        for (const QRegularExpressionMatch& found : feature.globalMatch(query))
            holds = holds && HasFeature(found.captured());
        // "not" turns the result round: for "not print" the type fails, and so the query holds.
        return holds != start.hasCaptured(1);
    };
    return std::ranges::any_of(media.split(u','), isForScreen);
}

// A rule that isn't understood changes nothing, except that it may show what others hide: better a text too
// much than a warning that is missing.
QList<TStyleDeclaration> OnlyShowing(const QList<TStyleDeclaration>& declarations)
{
    // The values come back as important, so that they win over a "display: none" of higher rank.
    // All else in the rule is dropped, as the rule may fit elements that it wasn't meant for.
    QList<TStyleDeclaration> showing;
    for (const TStyleDeclaration& declaration : declarations)
        if (declaration.name == "display" && declaration.value.toLower() != "none")
            showing += {declaration.name, declaration.value, true};
    return showing;
}

// Qt gives the line of an element what only the element should have, and reads some things in its own way.
bool IsForElement(const TStyleDeclaration& declaration, const QString& name)
{
    static const QRegularExpression ofBlock("^(?:text-align|text-indent|line-height|page-break)");
    // Raised figures stay so. Most pages reset their place on the line, and move them by other means.
    if (declaration.name == "vertical-align")
        return IsPartOfTable(name) || name == "img" || declaration.value == "sub" ||
               declaration.value == "super";
    // The reader chooses the size of the whole text.
    if (declaration.name == "font-size")
        return name != "sub" && name != "sup" && name != "html" && name != "body";
    if (IsBorder(declaration.name))
        return name == "td" || name == "th";
    if (declaration.name == "width" || declaration.name == "height")
        return name == "img";
    if (declaration.name == "content")
        return name.startsWith(generatedMark);
    if (IsShift(declaration.name))
        return !IsHtmlBlock(name) && name != "img";
    // Blocks and the body take what is left. Other elements lose the names that begin as in the
    // pattern, which has no end mark and so covers "page-break-before" too: "text-align" on a span
    // would otherwise move its whole line.
    return IsHtmlBlock(name) || name == "body" || !declaration.name.contains(ofBlock);
}

}  // namespace

// These rules come first and have the lowest numbers, so a page's rule of equal rank wins over
// them. Their own order counts as well: the third child of msubsup fits both of the first two
// rules, and at equal rank the later one raises it. "!important" lets a formula show even where
// the page clips it away.
TStyleSheet::TStyleSheet(const QUrl& page, TReadFile readFile) : m_page(page), m_readFile(std::move(readFile))
{
    // Beside a formula in MathML, pages may have the same one made of many small pieces.
    Add("msub > * + *, munder > * + *, msubsup > * + *, munderover > * + * {vertical-align: sub}"
        "msup > * + *, mover > * + *, msubsup > * + * + *, munderover > * + * + * {vertical-align: super}"
        ":has(> math) + [aria-hidden=true] {display: none} :has(> math) {clip: auto !important}"
        "template, annotation, annotation-xml {display: none}"
        "option {display: block} q::before {content: open-quote} q::after {content: close-quote}",
        {});
}

void TStyleSheet::Add(const QString& css, const QString& media)
{
    if (AreForScreen(media))
        AddRules(WithoutComments(css), m_page, 0);
}

void TStyleSheet::AddFile(const QString& link, const QString& media, const QUrl& from)
{
    // A relative link is resolved against the file that names it: "b.css" imported by "css/a.css"
    // is "css/b.css".
    const QUrl file = from.resolved(QUrl(link));
    if (!AreForScreen(media) || m_files.contains(file))
        return;
    // This must come before the rules are read. Each imported file starts again at depth 0, so two
    // files that import each other are stopped only by this set. A file refused for its media
    // isn't noted and can still come in by another link.
    m_files += file;
    AddRules(WithoutComments(m_readFile(file)), file, 0);
}

void TStyleSheet::AddRules(QStringView css, const QUrl& file, int depth)
{
    // The depth counts groups nested in groups, such as "@media" in "@supports". What lies deeper
    // is dropped, so that a strange sheet can't use up the stack.
    if (depth > deepestRule)
        return;
    for (qsizetype start = 0; start < css.size();) {
        while (start < css.size() && css[start].isSpace())
            ++start;
        const bool isAtRule = start < css.size() && css[start] == u'@';
        // An at-rule may end at ";" without a body, as "@import" does. In a plain rule only "{"
        // ends the head.
        const qsizetype brace = FindStyleMark(css, start, isAtRule ? u"{;" : u"{");
        const QString head = css.sliced(start, brace - start).trimmed().toString();
        const bool hasBody = brace < css.size() && css[brace] == u'{';
        // Without a mark the search may end at the very end of the text, and one more would be out
        // of range for the slices below.
        const qsizetype bodyStart = std::min(brace + 1, css.size());
        const qsizetype end = hasBody ? FindStyleMark(css, bodyStart, u"}") : bodyStart;
        const QStringView body = css.sliced(bodyStart, end - bodyStart);
        // In "p {color: red} b {}" the brace is at 2, the body starts at 3 and ends at 13, and the
        // next rule is read from 14. Without a body, bodyStart already lies behind the ";".
        start = hasBody ? end + 1 : end;
        if (isAtRule)
            AddAtRule(head, body, file, depth);
        else
            AddRule(head, body);
    }
}

void TStyleSheet::AddAtRule(const QString& head, QStringView body, const QUrl& file, int depth)
{
    static const QRegularExpression import(
        R"re(^@import\s*+(?:url\(\s*+)?["']?([^"'()\s]++)["']?\s*+\)?(.*+))re", anyCase);
    static const QRegularExpression group(R"(^@(media|supports|layer)\b(.*+))",
                                          anyCase | QRegularExpression::DotMatchesEverythingOption);
    if (const QRegularExpressionMatch found = import.match(head); found.hasMatch())
        AddFile(found.captured(1), found.captured(2), file);
    const QRegularExpressionMatch found = group.match(head);
    const QString kind = found.captured(1).toLower();
    const QString condition = found.captured(2).trimmed();
    // Only "@media" is tested. "@supports" is taken to hold unless it begins with "not". Other
    // at-rules, such as "@font-face" and "@keyframes", don't match the pattern and are skipped
    // with their bodies, which hold no rules for elements.
    if (kind == "media" ? AreForScreen(condition) : found.hasMatch() && !condition.startsWith("not"))
        AddRules(body, file, depth + 1);
}

void TStyleSheet::AddRule(const QString& selectors, QStringView body)
{
    const QList<TStyleDeclaration> declarations = ReadStyleDeclarations(body);
    const QList<TStyleDeclaration> showing = OnlyShowing(declarations);
    if (declarations.isEmpty())
        return;
    // All selectors of one rule share this number, which grows from rule to rule.
    ++m_count;
    for (qsizetype start = 0; start < selectors.size();) {
        const qsizetype end = FindStyleMark(selectors, start, u",");
        const std::optional<TStyleSelector> selector =
            TStyleSelector::Read(selectors.sliced(start, end - start).trimmed());
        start = end + 1;
        // A selector that can't be read is left out alone, and the others in the list still count.
        // From "nav, nav:hover {display: block; color: red}" the first gets both declarations, the
        // second only the display.
        if (selector && (selector->IsWhole() || !showing.isEmpty()))
            m_rules[selector->Key()] += {*selector, selector->IsWhole() ? declarations : showing, m_count};
    }
}

QString TStyleSheet::StyleOf(const TPageElement& element) const
{
    using TWeight = std::tuple<bool, int, int>;
    QList<std::pair<TWeight, TStyleDeclaration>> found;
    const auto add = [&](const QList<TStyleDeclaration>& declarations, int rank, int order) {
        for (const TStyleDeclaration& declaration : declarations)
            if (IsForElement(declaration, element.name))
                found += {{declaration.isImportant, rank, order}, declaration};
    };
    // The rank of -1 lets any rule that fits show the element again, as in browsers.
    if (HasAttribute(element.tag, "hidden"))
        add({{"display", "none"}}, -1, 0);
    const bool isGenerated = element.name.startsWith(generatedMark);
    // A generated element is found by the name, id and classes of its parent, which it must have.
    // Its own name is then put behind each key, so the parent's plain rules aren't looked up.
    const TPageElement& holder = isGenerated ? *element.parent : element;
    QStringList keys = {"*", holder.name, u'#' + holder.id};
    for (const QString& name : holder.classes)
        keys += u'.' + name;
    if (isGenerated)
        for (QString& key : keys)
            key += element.name;
    for (const QString& key : std::as_const(keys))
        if (const auto rules = m_rules.constFind(key); rules != m_rules.cend())
            for (const TRule& rule : *rules)
                if (rule.selector.Fits(element))
                    add(rule.declarations, rule.selector.Rank(), rule.order);
    // The highest rank puts the element's own style above all rules but the important ones, since
    // importance is compared first.
    add(ReadStyleDeclarations(AttributeOf(element.tag, "style")), std::numeric_limits<int>::max(), 0);
    // All declarations of one rule weigh the same. A stable sort keeps them as written, so in
    // "color: red; color: blue" the blue wins.
    std::ranges::stable_sort(found, {}, &std::pair<TWeight, TStyleDeclaration>::first);

    QString style;
    QStringList names;
    QHash<QString, QString> borders;
    // Going from the strongest down, the first value of a name is kept. Prepending puts the
    // stronger ones last again: a weak "margin" stays before a strong "margin-left", which would
    // be lost the other way round.
    for (const auto& [weight, declaration] : found | std::views::reverse) {
        if (names.contains(declaration.name))
            continue;
        names += declaration.name;
        if (IsBorder(declaration.name))
            borders[declaration.name] = declaration.value;
        else
            style.prepend(declaration.name + u':' + declaration.value + u';');
    }
    return borders.isEmpty() ? style : style + JoinBorders(borders);
}
