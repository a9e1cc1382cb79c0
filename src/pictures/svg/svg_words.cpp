/*
 * Splits a text whose letters or lines have places of their own into several texts, each with one
 * word. FindWords joins the tree's letters by the gaps between them, FindRuns cuts a word where a
 * letter isn't where the one before would leave it, and TWordText rebuilds the spans around these
 * runs. The result replaces the text in the tree, as a group if there are several words. Texts on
 * paths have a pass of their own.
 */
#include "pictures/svg/svg_words.h"

#include "foundation/system/failure_log.h"
#include "pictures/svg/svg_tree.h"

#include <QDeadlineTimer>
#include <QRegularExpression>
#include <algorithm>

namespace {

using TWord = QList<TSvgLetter>;

// Letters of one element that need no places of their own, but for the first.
struct TRun
{
    const TXmlNode* holder;
    QPointF origin;
    QString text = {};
};

QPointF Turned(const QPointF& point, double degrees) { return QTransform().rotate(degrees).map(point); }

// Two numbers in one attribute, such as "10 20", place single letters, while "10" places just the
// start. "rotate" counts even with one number, which turns each letter.
bool PlacesLetters(const TXmlNode& element)
{
    static const QRegularExpression list("[^\\s,][\\s,]+[^\\s,]");
    static const QStringList lists = {"x", "y", "dx", "dy"};
    return std::ranges::any_of(element.attributes, [](const TAttribute& attribute) {
        return attribute.name == "rotate" ||
               (lists.contains(attribute.name) && attribute.value.contains(list));
    });
}

bool IsPlaced(const TXmlNode& span) { return span.FindAttribute("x") || span.FindAttribute("y"); }

// Diagram tools place the first line by the text itself, and only the others by spans.
bool HasOwnLine(const TXmlNode& text)
{
    return IsPlaced(text) && std::ranges::any_of(text.children, [](const TXmlNode& child) {
               return child.kind == TXmlNode::Element ? !IsPlaced(child) : !child.text.trimmed().isEmpty();
           });
}

bool IsPath(const TXmlNode& span) { return span.name == "textPath"; }

// Callouts may stand close together, and a label may have the number of a callout in one of its lines. So no
// word goes on in another line, and a number goes on neither behind a gap nor, unless it is in small figures,
// higher or lower. Other words go on behind a gap only where the text has a blank.
bool AreInOneWord(const TSvgLetter& last, const TSvgLetter& next, bool isBehindBlank, TSvgTree& tree)
{
    const TSvgTextStyle& style = tree.StyleOf(*next.holder);
    const double lastSize = tree.StyleOf(*last.holder).fontSize;
    const double size = std::max(style.fontSize, lastSize);
    // The text's own font may be missing here. In a monospaced one, all signs are as wide as digits, which
    // hardly differ between fonts.
    const bool mayBeWider = next.holder == last.holder && !last.text.back().isDigit();
    const double width = mayBeWider ? std::max(last.advance, 0.6 * lastSize) : last.advance;
    // Leads from the end of the last letter to the next one, turned so that x runs along the line.
    // With a width of 6 and the next letter 7 further on, the gap is 1; at size 10 and without a
    // blank, it has to be below 2.
    const QPointF gap = Turned(next.origin - last.origin, -last.turn) - QPointF(width, 0);
    const bool isNumber = last.text.back().isDigit() && next.text.front().isDigit();
    const bool hasOneSize = std::min(style.fontSize, lastSize) > 0.9 * size;
    const bool mayLeaveGap = isBehindBlank && !(isNumber && next.isPlaced);
    const bool isLevel = std::abs(gap.y()) < 0.3 * size;
    // For raised and lowered figures: at size 10, a "2" of size 6 behind a digit may be almost 8
    // higher, but one of size 10 has to stay within 3.
    const bool isRaisedOrLowered =
        std::abs(gap.y()) < 0.8 * size && gap.x() > -width / 2 && !(isNumber && hasOneSize);
    return next.turn == last.turn && (isLevel || isRaisedOrLowered) && gap.x() > -size &&
           gap.x() < (mayLeaveGap ? tree.WidthOf(" ", style) + size / 3 : 0.2 * size);
}

// Blanks wait until the next letter shows whether the word goes on. If it does, they become part
// of it, so a "word" may be a whole line. If not, they are dropped, as are those at the start and
// the end.
QList<TWord> FindWords(const QList<TSvgLetter>& letters, TSvgTree& tree)
{
    QList<TWord> words;
    TWord blanks;
    for (const TSvgLetter& letter : letters) {
        if (letter.text == " ") {
            blanks += letter;
            continue;
        }
        if (!words.isEmpty() && AreInOneWord(words.last().last(), letter, !blanks.isEmpty(), tree))
            words.last() += blanks;
        else
            words += TWord();
        words.last() += letter;
        blanks.clear();
    }
    return words;
}

// Follows the pen through the word, with the origins turned back so that the line is level. A
// letter of another element begins a new run, and so does a placed one that is 2 % of the font
// size or more away from the pen: 0.4 at size 20.
QList<TRun> FindRuns(const TWord& word, TSvgTree& tree)
{
    QList<TRun> runs;
    double pen = 0;
    const TSvgLetter* last = nullptr;
    for (const TSvgLetter& letter : word) {
        const TSvgTextStyle& style = tree.StyleOf(*letter.holder);
        const QPointF origin = Turned(letter.origin, -word.first().turn);
        bool follows = last && last->holder == letter.holder;
        if (follows) {  // librsvg brings some pairs closer together
            // The width of a pair less that of its second letter is the advance with kerning: 12
            // for "AV" and 7 for "V" give 5, even if "A" alone is 6 wide.
            pen += tree.WidthOf(last->text + letter.text, style) - tree.WidthOf(letter.text, style) +
                   style.letterSpacing;
            const QPointF distance = origin - QPointF(pen, runs.last().origin.y());
            follows = !letter.isPlaced || distance.manhattanLength() < 0.02 * style.fontSize;
        }
        if (!follows) {
            runs += TRun{letter.holder, origin};
            pen = origin.x();
        }
        runs.last().text += letter.text;
        last = &letter;
    }
    return runs;
}

TXmlNode CopyWithoutPlaces(const TXmlNode& element)
{
    static const QStringList placing = {"x", "y", "dx", "dy", "rotate", "xml:space"};
    TXmlNode copy(IsPath(element) ? "tspan" : element.name);
    copy.attributes = element.attributes;
    copy.attributes.removeIf([](const TAttribute& attribute) { return placing.contains(attribute.name); });
    return copy;
}

// A copy of a text that holds only one of its words, in spans like those of the text.
class TWordText
{
public:
    TWordText(const TXmlNode& text, TSvgTree& tree) : m_text(text), m_tree(tree) {}

    TXmlNode Make(const TWord& word)
    {
        TXmlNode copy = CopyWithoutPlaces(m_text);
        copy.SetAttribute("xml:space", "preserve");
        const double turnOfLine = m_tree.StyleOf(m_text).isVertical ? 90 : 0;
        // FindRuns has turned the origins back by the turn of the word. This transform turns them
        // again and then applies the text's own, as Qt applies the left factor first. The 90
        // degrees of a vertical line are left out here, and the origins get them back below.
        if (const double turn = word.first().turn - turnOfLine; turn != 0)
            copy.SetAttribute("transform",
                              WriteSvgTransform(QTransform().rotate(turn) *
                                                ReadSvgTransform(m_tree.StyleOf(m_text).transform)));
        m_copies = {{&m_text, &copy}};
        for (const TRun& run : FindRuns(word, m_tree))
            Add(run, Turned(run.origin, turnOfLine));
        return copy;
    }

private:
    void Add(const TRun& run, const QPointF& origin)
    {
        TXmlNode* span = run.holder == &m_text ? m_copies[&m_text] : &AddCopy(*run.holder);
        // The text itself, or a span of another kind, can't take the place of a single run, so a
        // "tspan" inside it does.
        if (span->name != "tspan")
            span = &span->children.emplace_back("tspan");
        span->SetAttribute("x", QString::number(origin.x(), 'g', 9));
        span->SetAttribute("y", QString::number(origin.y(), 'g', 9));
        const TSvgTextStyle& style = m_tree.StyleOf(*run.holder);
        // The origin is the left side of the run, and text that runs left has its end there.
        const QString anchorAtLeft = style.RunsLeft() ? QString("end") : "start";
        if (style.ShareBefore() != 0)
            span->SetAttribute("style",
                               WriteStyleProperty(span->GetAttribute("style"), "text-anchor", anchorAtLeft));
        span->children.emplace_back(TXmlNode::Text, run.text);
    }

    // Recurs up to the text, which Make has put into m_copies. Holders that were copied before are
    // used again, but the span itself is copied anew, since it carries the place of just one run.
    TXmlNode& AddCopy(const TXmlNode& span)
    {
        const TXmlNode& parent = *m_tree.Parent(span);
        TXmlNode& copy = m_copies.contains(&parent) ? *m_copies[&parent] : AddCopy(parent);
        m_copies[&span] = &copy.children.emplace_back(CopyWithoutPlaces(span));
        return *m_copies[&span];
    }

    const TXmlNode& m_text;
    TSvgTree& m_tree;
    QHash<const TXmlNode*, TXmlNode*> m_copies;  // of each element the last
};

TXmlNode MakeGroup(const QList<TWord>& words, const TXmlNode& text, TSvgTree& tree)
{
    TXmlNode group("g");
    for (const TWord& word : words)
        group.children.push_back(TWordText(text, tree).Make(word));
    // An id may stand in a document only once, so it moves from the words to the group, and what
    // refers to it gets the whole text.
    for (const QString& name : QStringList{"id", "systemLanguage"}) {
        if (const std::optional<QString> value = text.FindAttribute(name))
            group.SetAttribute(name, *value);
        for (TXmlNode& word : group.children)
            word.attributes.removeIf([&](const TAttribute& attribute) { return attribute.name == name; });
    }
    return group;
}

// What the lines of a label read together; empty for several numbers, which are as many callouts.
QString WholeLabel(const QList<TSvgLetter>& letters, const QList<TWord>& words)
{
    for (qsizetype i = 1; i < words.size(); ++i)
        if (words[i - 1].last().text.back().isDigit() && words[i].first().text.front().isDigit())
            return {};
    QString label;
    for (const TSvgLetter& letter : letters)
        label += letter.text;
    return label;
}

// False when it can stay as it is.
bool SeparateWordsOf(TXmlNode& text, bool isOnPath, TSvgTree& tree)
{
    const std::vector<TXmlNode*> spans = text.Descendants();
    const auto count = [&](bool (*matches)(const TXmlNode&)) {
        return std::ranges::count_if(spans, [&](const TXmlNode* span) { return matches(*span); });
    };
    const bool placesLetters = isOnPath || PlacesLetters(text) || count(PlacesLetters) > 0;
    // Without placed letters, it takes at least two lines: the text's own and one placed span are
    // enough. Texts with a "textPath" are left to the pass for paths, and others to the other
    // pass.
    if ((!placesLetters && count(IsPlaced) + HasOwnLine(text) < 2) || (count(IsPath) > 0) != isOnPath)
        return false;
    const QList<TSvgLetter> letters = tree.LettersOf(text);
    // A clip path can't hold a group.
    const QList<TWord> words =
        tree.Parent(text)->name == "clipPath" ? QList<TWord>{letters} : FindWords(letters, tree);
    // Make asks the first letter for its turn, so it can't work with an empty word, which an empty
    // text in a clip path would give.
    if (letters.isEmpty() || words.isEmpty() || (words.size() == 1 && !placesLetters))
        return false;
    text = words.size() == 1 ? TWordText(text, tree).Make(words.first()) : MakeGroup(words, text, tree);
    // The old spans, to which the letters point as their holders, are gone now, so WholeLabel may
    // read only the letters' texts. Without placed letters there are several words here, so the
    // text has become a group, and its first child is the first word.
    if (!placesLetters)
        text.children.front().SetAttribute(wholeLabel, WholeLabel(letters, words));
    return true;
}

void SeparateAllWords(bool areOnPaths, TSvgTree& tree)
{
    // Replacing a text destroys those inside it. Inner ones therefore have to come first, or their
    // pointers would dangle.
    QList<TXmlNode*> texts;
    for (TXmlNode* element : tree.Top().Descendants())
        if (element->name == "text")
            texts.prepend(element);  // what it holds comes before it
    bool isChanged = false;
    const QDeadlineTimer deadline(std::chrono::seconds(5));
    for (TXmlNode* text : std::as_const(texts)) {
        // Checked between texts: one that has begun is finished, and those left keep their old
        // form. Changes made so far are still noted in the tree.
        if (deadline.hasExpired()) {
            LogFailure("Not all letters of a drawing could be brought to their places in time.");
            break;
        }
        isChanged |= SeparateWordsOf(*text, areOnPaths, tree);
    }
    if (isChanged)
        tree.NoteNodes();
}

}  // namespace

bool MayPlaceLetters(const QByteArray& xml)
{
    static const QRegularExpression list(
        R"re(\s(rotate\s*=|d?[xy]\s*=\s*["'][\s,]*[^\s,"']+[\s,]+[^\s,"']))re");
    for (const QByteArray& name : QByteArrayList{"text", "tspan"}) {
        for (qsizetype begin = xml.indexOf(name); begin > 0; begin = xml.indexOf(name, begin + 1)) {
            // The "/" of a closing tag rules it out, while ":" lets in names with a prefix, such
            // as "svg:text". If no ">" follows, the length is negative and the place is skipped.
            const bool isElement = xml[begin - 1] == '<' || xml[begin - 1] == ':';
            const qsizetype length = isElement ? xml.indexOf('>', begin) - begin : 0;
            if (length > 0 && QString::fromLatin1(xml.mid(begin, length)).contains(list))
                return true;
        }
    }
    return false;
}

void SeparateWords(TSvgTree& tree) { SeparateAllWords(false, tree); }

bool MayHaveTextPaths(const QByteArray& xml) { return xml.contains("textPath"); }

void SeparateWordsOnPaths(TSvgTree& tree) { SeparateAllWords(true, tree); }
