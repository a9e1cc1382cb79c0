// TSvgTree: transforms, boxes, and texts laid out as librsvg does it. That can measure neither a "tspan" nor
// a character, and nothing while it paints.
#include "pictures/svg/svg_paths.h"
#include "pictures/svg/svg_picture.h"
#include "pictures/svg/svg_tree.h"

#include <QFontDatabase>
#include <ranges>

namespace {

// Fonts are measured at this size alone, and the results are multiplied by the font size over 200:
// an advance of 110 in a text of 16 makes 8.8 units. So one set of metrics serves all sizes.
constexpr int measuredFontSize = 200;

// Empty unless the attribute gives exactly four numbers. Callers then treat the element as one
// without a view box.
QRectF ViewBoxOf(const TXmlNode& element)
{
    const QList<double> numbers = ReadSvgNumbers(element.GetAttribute("viewBox"));
    return numbers.size() == 4 ? QRectF(numbers[0], numbers[1], numbers[2], numbers[3]) : QRectF();
}

QFont MakeFont(const TSvgTextStyle& style)
{
    const QStringList families = QString(style.families).remove(u'"').remove(u'\'').split(u',');
    // The first installed family counts. With none, the first name is left to Qt's own matching;
    // there is one even for an empty text, as splitting that gives one empty part.
    const auto installed = std::ranges::find_if(
        families, [](const QString& family) { return QFontDatabase::hasFamily(family.trimmed()); });
    QFont font((installed == families.end() ? families.first() : *installed).trimmed());
    font.setPixelSize(measuredFontSize);
    font.setHintingPreference(QFont::PreferNoHinting);
    font.setBold(style.isBold);
    font.setItalic(style.isItalic);
    return font;
}

// Behind the marks on it.
qsizetype EndOfLetter(const QString& text, qsizetype begin)
{
    // The first unit is passed over unseen, so a letter takes at least one and a loop over the
    // text moves on even if it begins with a mark. For "e", a combining acute and "x", the first
    // letter ends at 2.
    const auto end = std::find_if_not(text.begin() + begin + 1, text.end(), [](QChar character) {
        return character.isLowSurrogate() || character.isMark();
    });
    return end - text.begin();
}

// Qt is much faster with a single character than with a text.
double AdvanceOf(const QString& text, const QFontMetricsF& metrics)
{
    return text.size() == 1 ? metrics.horizontalAdvance(text.front()) : metrics.horizontalAdvance(text);
}

QRectF InkOf(const QString& letter, const QFontMetricsF& metrics)
{
    // A blank still gets a place and an advance in Add, but its box has no size.
    if (letter == " ")
        return {};
    return letter.size() == 1 ? metrics.boundingRect(letter.front()) : metrics.tightBoundingRect(letter);
}

QRectF BoxAround(const TSvgLetter& letter)
{
    const QPointF origin = letter.origin;
    // The call written last is applied first: the origin goes to zero, the box is turned there,
    // and the origin goes back. The result is the upright rectangle around the turned box.
    return QTransform()
        .translate(origin.x(), origin.y())
        .rotate(letter.turn)
        .translate(-origin.x(), -origin.y())
        .mapRect(letter.box);
}

}  // namespace

// The layout of one "text" element. A chunk runs from one absolute position to the next, and is anchored as a
// whole.
struct TSvgTree::TLayout
{
    // Where an element wants the letters in it, from its first on.
    struct TPlaces
    {
        // In the count of TLayout::number. Entry i of each list belongs to the letter with the
        // number begin + i.
        qsizetype begin;
        QList<double> x;
        QList<double> y;
        QList<double> dx;
        QList<double> dy;
        QList<double> turns;  // the last also turns all that follow
    };

    struct TSpan
    {
        const TXmlNode* element;
        // Indexes into the letters, the end being one past the last. The span of an element
        // includes those of the elements in it.
        qsizetype begin;
        qsizetype end;
    };

    void EndChunk()
    {
        // librsvg anchors vertical lines as if their last span ran across.
        const double length = isVertical ? spanStart + spanHeight - chunkStart.y() : pen.x() - chunkStart.x();
        // A chunk from 100 to 140 with a share of 0.5 moves back by 20, to 80 through 120, and the
        // pen goes with it. As chunkStart stays behind, whoever goes on after EndChunk must set it
        // anew.
        const QPointF shift = shareBefore * Along(length);
        for (; chunkBegin < letters.size(); ++chunkBegin) {
            letters[chunkBegin].origin -= shift;
            letters[chunkBegin].box.translate(-shift);
        }
        pen -= shift;
    }

    QPointF Along(double length) const { return isVertical ? QPointF(0, length) : QPointF(length, 0); }

    // What the innermost element says that has a number for the next letter.
    std::optional<double> NextOf(QList<double> TPlaces::*list) const
    {
        // A list that is missing or used up leaves the letter to the element around. If a "tspan"
        // begins at letter 3 with two numbers, letters 3 and 4 take them, and letter 5 looks into
        // the list of the "text" again.
        for (const TPlaces& element : places | std::views::reverse)
            if (const QList<double>& numbers = element.*list; number - element.begin < numbers.size())
                return numbers[number - element.begin];
        return std::nullopt;
    }

    double NextTurn() const
    {
        // Unlike the lists of places, this one doesn't run out: "0 45" turns four letters by 0,
        // 45, 45 and 45.
        for (const TPlaces& element : places | std::views::reverse)
            if (!element.turns.isEmpty())
                return element.turns[std::min(number - element.begin, element.turns.size() - 1)];
        return 0;
    }

    // True when the pen leaves its place behind the last letter.
    bool MovePen(const TSvgTextStyle& style)
    {
        const std::optional<double> x = isOnPath ? std::nullopt : NextOf(&TPlaces::x);
        const std::optional<double> y = isOnPath ? std::nullopt : NextOf(&TPlaces::y);
        // One of the two is enough to begin a new chunk. The other coordinate is that of the pen
        // after the old chunk has been anchored, so EndChunk has to come first.
        if (x || y) {
            EndChunk();
            pen = {x.value_or(pen.x()), y.value_or(pen.y())};
            chunkStart = pen;
            shareBefore = style.ShareBefore();
        }
        // A relative step stays within the chunk, so it counts in the length that is anchored.
        const QPointF step(NextOf(&TPlaces::dx).value_or(0), NextOf(&TPlaces::dy).value_or(0));
        pen += step;
        return x || y || !step.isNull();
    }

    void Add(const TXmlNode& holder, const QString& text, const TSvgTextStyle& style,
             const QFontMetricsF& metrics)
    {
        const double scale = style.fontSize / measuredFontSize;
        // The middle of the letters lies on a vertical line.
        const double middle = isVertical ? (metrics.ascent() - metrics.descent()) / 2 * scale : 0;
        // With an ascent of 180 and a descent of 40 as measured, a vertical text of size 20 gets a
        // middle of 7. The ink is put 7 below the pen, and the turn by 90 degrees brings that to
        // the left, so that the pen runs through the middle of the letters.
        const double drop = middle - style.rise;
        for (qsizetype begin = 0, end = 0; begin < text.size(); begin = end) {
            end = EndOfLetter(text, begin);
            // Tabs, line breaks and other control characters become blanks; the check below still
            // sees the line break in the text itself.
            const QString letter =
                std::max(text[begin], QChar(u' ')) + text.sliced(begin + 1, end - begin - 1);
            const bool collapses = letter == " " && !style.keepsBlanks;
            // A line break vanishes, and so does a blank at the start or after another blank. What
            // is dropped here doesn't raise the number, so it uses up no entry in the lists of
            // places.
            if (collapses && (text[begin] == u'\n' || letters.isEmpty() || beforeLastBlank))
                continue;
            const double turn = NextTurn();
            // MovePen stands first because it must run for each letter, also for a turned one.
            const bool isPlaced = MovePen(style) || turn != 0;
            // EndChunk needs the start and height of the last run of a vertical line. A new run
            // begins with each placed letter and each change of the innermost element.
            if (isPlaced || letters.isEmpty() || letters.last().holder != &holder) {
                spanStart = pen.y();
                spanHeight = metrics.height() * scale;
            }
            // Where the pen stood before a blank that may turn out to be the last one. The next
            // letter that is no such blank clears it.
            beforeLastBlank = collapses ? std::optional(pen) : std::nullopt;
            const QRectF ink = InkOf(letter, metrics);
            const double advance = AdvanceOf(letter, metrics) * scale + style.letterSpacing;
            // The box is noted unturned, from the ink relative to the pen; BoxAround turns it when
            // it is asked for.
            letters += {&holder,
                        letter,
                        isPlaced,
                        pen,
                        isVertical ? turn + 90 : turn,
                        advance,
                        {pen + ink.topLeft() * scale + QPointF(0, drop), ink.size() * scale}};
            pen += Along(advance);
            // A letter with one mark raises the number by 2, a surrogate pair by 1.
            number += std::ranges::count_if(letter, [](QChar unit) { return !unit.isLowSurrogate(); });
        }
    }

    void EndText()
    {
        // Letters from a path have been closed by moving chunkBegin behind them. Without the
        // second condition, a blank noted before the path would cost the path its last letter.
        if (beforeLastBlank && chunkBegin < letters.size()) {
            pen = *beforeLastBlank;
            // Spans that were noted earlier may now end one past the letters, so whoever reads
            // them has to cut them off.
            letters.removeLast();
        }
        EndChunk();
    }

    QSizeF whole;
    bool isDisplayed;
    bool isOnPath = false;  // where "x" and "y" don't count
    bool isVertical = false;
    QList<TSvgLetter> letters = {};
    QList<TSpan> spans = {};
    QList<TPlaces> places = {};  // of the elements around the next letter
    qsizetype number = 0;  // of the next letter, as lists of places count: a mark on a letter is one more
    QPointF pen = {};
    qsizetype chunkBegin = 0;
    QPointF chunkStart = {};
    double shareBefore = 0;  // of the chunk, before its position
    double spanStart = 0;    // of the last one, in a vertical line
    double spanHeight = 0;
    std::optional<QPointF> beforeLastBlank = {};  // runs of blanks count as one, and as none at the ends
};

std::optional<QSizeF> TSvgTree::OwnSize() const
{
    const TXmlNode& root = m_top.children.front();
    // Percentages are taken of 0 here, so a drawing with a width of 100% names no size of its own.
    const auto lengthOf = [&](const QString& name) { return ReadSvgLength(root.GetAttribute(name), 16, 0); };
    const QSizeF size(lengthOf("width"), lengthOf("height"));
    return size.isEmpty() ? std::nullopt : std::optional(size);
}

QSizeF TSvgTree::WholeFor(const TXmlNode& element)
{
    // Begins around the element, so the view box of an "svg" doesn't count for its own width and
    // height. An "svg" without a view box is passed over in favour of one further out.
    for (const TXmlNode* above = Around(element); above; above = Around(*above))
        if (above->name == "svg" && !ViewBoxOf(*above).isEmpty())
            return ViewBoxOf(*above).size();
    return viewportSize;
}

double TSvgTree::LengthOf(const TXmlNode& element, const QString& attribute, double whole)
{
    const std::optional<QString> text = element.FindAttribute(attribute);
    // A missing width or height means the whole, and any other missing length is 0.
    if (!text)
        return attribute == "width" || attribute == "height" ? whole : 0;
    return ReadSvgLength(*text, StyleOf(element).fontSize, whole);
}

QList<double> TSvgTree::LengthsOf(const TXmlNode& element, const QString& attribute, double whole)
{
    const std::optional<QString> text = element.FindAttribute(attribute);
    return text ? ReadSvgLengths(*text, StyleOf(element).fontSize, whole) : QList<double>();
}

QRectF TSvgTree::AreaOf(const TXmlNode& element)
{
    if (element.name == "marker")
        return {0, 0, ReadSvgLength(element.FindAttribute("markerWidth").value_or("3"), 16, 0),
                ReadSvgLength(element.FindAttribute("markerHeight").value_or("3"), 16, 0)};
    const QSizeF whole = WholeFor(element);
    const auto sideOf = [&](const QString& side, double length) {
        // The "use" that shows the element overrides its width and height, each on its own, but
        // not "x" and "y".
        const TXmlNode* use = m_uses.value(&element);
        return LengthOf(use && use->FindAttribute(side) ? *use : element, side, length);
    };
    return {LengthOf(element, "x", whole.width()), LengthOf(element, "y", whole.height()),
            sideOf("width", whole.width()), sideOf("height", whole.height())};
}

QTransform TSvgTree::ToViewport(const TXmlNode& element)
{
    static const QStringList viewports = {"svg", "symbol", "marker"};
    QTransform transform;
    // Goes from the inside out, and each factor multiplied on the right is applied after those
    // before it. For one node, the fit of its view box or the corner of a "use" thus comes before
    // its own transform.
    for (const TXmlNode* node = &element; node; node = Around(*node)) {
        if (viewports.contains(node->name)) {
            QRectF viewport({0, 0}, viewportSize);
            // The root fills the viewport whatever width and height it names; inner ones lie in
            // their own area.
            if (Parent(*node) != &m_top)
                viewport = AreaOf(*node);
            const QRectF viewBox = ViewBoxOf(*node);
            transform *= viewBox.isEmpty()
                             ? QTransform::fromTranslate(viewport.left(), viewport.top())
                             : FitViewBox(viewBox, viewport, node->GetAttribute("preserveAspectRatio"));
        }
        // The corner moves what the "use" shows, not the units of the "use" itself.
        if (node->name == "use" && node != &element) {
            const QPointF corner = AreaOf(*node).topLeft();
            transform *= QTransform::fromTranslate(corner.x(), corner.y());
        }
        if (node->name != "tspan")
            transform *= ReadSvgTransform(StyleOf(*node).transform);
    }
    return transform;
}

// The element, alone in what it stands in. None of these is transformed or cut off.
TXmlNode TSvgTree::CopyForMeasuring(const TXmlNode& element)
{
    TXmlNode copy;
    // Wraps the copy so far into a holder for each ancestor, without siblings. Ancestors other
    // than "svg" become "g", so that an element within a "defs" or "clipPath" is drawn and can be
    // measured.
    for (const TXmlNode* node = &element; node && node != &m_top; node = Parent(*node)) {
        const bool isViewport = node->name == "svg";
        TXmlNode holder(isViewport || node == &element ? node->name : "g");
        holder.attributes = node->attributes;
        holder.attributes.removeIf([&](const TAttribute& attribute) {
            static const QStringList placing = {"x", "y", "viewBox"};
            return attribute.name == "transform" || (isViewport && placing.contains(attribute.name));
        });
        // The view box is gone, so the size it gave to percentages in the element is written as
        // width and height.
        if (isViewport) {
            holder.SetAttribute("width", QString::number(WholeFor(element).width()));
            holder.SetAttribute("height", QString::number(WholeFor(element).height()));
        }
        // The last declaration in a "style" attribute wins over earlier ones, so these have to
        // come at the end.
        holder.SetAttribute("style",
                            node->GetAttribute("style") + ";transform:none;clip-path:none;overflow:visible");
        if (node == &element)
            holder.children = element.children;
        else
            holder.children.push_back(std::move(copy));
        copy = std::move(holder);
    }
    return copy;
}

QList<QRectF> TSvgTree::BoxesOf(const QList<const TXmlNode*>& elements)
{
    TXmlDocument copy;
    copy.root = TXmlNode("svg");
    copy.root.attributes = {{"width", "100"}, {"height", "100"}};
    for (const TAttribute& attribute : m_top.children.front().attributes)
        if (attribute.name.startsWith("xmlns"))
            copy.root.attributes += attribute;
    const std::vector<TXmlNode*> all = m_top.Descendants();
    QSet<QString> cloned;
    for (const TXmlNode* node : all)
        if (node->name == "use")
            cloned += {node->GetAttribute("href").mid(1), node->GetAttribute("xlink:href").mid(1)};
    // A "use" that lacks one of the two attributes adds an empty name, which would match the
    // elements without an id and copy them all.
    cloned -= QString();
    TXmlNode& definitions = copy.root.children.emplace_back("defs");
    for (const TXmlNode* node : all)
        if (node->name == "style" || node->name == "defs" || cloned.contains(node->GetAttribute("id")))
            definitions.children.push_back(*node);
    const auto idOf = [](qsizetype number) { return QString("measured-element-%1").arg(number); };
    // The new id replaces the element's own on the copy. All copies go into one picture, which is
    // loaded only once.
    for (qsizetype i = 0; i < elements.size(); ++i)
        copy.root.children.emplace_back(CopyForMeasuring(*elements[i])).SetAttribute("id", idOf(i));

    QString error;
    const std::optional<TSvgPicture> picture = TSvgPicture::Load(copy.Save(), error);
    QList<QRectF> boxes;
    // Gives one box for each element in the order asked for, an empty one if the picture can't be
    // loaded or the element has no box. BoxOf relies on that when it takes the first.
    for (qsizetype i = 0; i < elements.size(); ++i)
        boxes += picture ? picture->ElementBox(idOf(i)).value_or(QRectF()) : QRectF();
    return boxes;
}

QRectF TSvgTree::BoxOf(const TXmlNode& element) { return BoxesOf({&element}).first(); }

const QFontMetricsF& TSvgTree::MetricsOf(const TSvgTextStyle& style)
{
    // The size is left out of the key, since fonts are measured at one size. References to the
    // metrics stay valid while others are added.
    const std::tuple key(style.families, style.isBold, style.isItalic);
    if (!m_metrics.contains(key))
        m_metrics.emplace(key, QFontMetricsF(MakeFont(style)));
    return m_metrics.at(key);
}

double TSvgTree::BaselineHeightOf(const TXmlNode& text)
{
    const TSvgTextStyle& style = StyleOf(text);
    const QFontMetricsF& metrics = MetricsOf(style);
    const std::pair<QStringView, double> heights[] = {
        {u"central", (metrics.ascent() - metrics.descent()) / 2},
        {u"middle", metrics.xHeight() / 2},
        {u"hanging", metrics.ascent() * 0.8},
        {u"mathematical", metrics.ascent() / 2},
        {u"text-before-edge", metrics.ascent()},
        {u"before-edge", metrics.ascent()},
        {u"text-top", metrics.ascent()},
        {u"text-after-edge", -metrics.descent()},
        {u"after-edge", -metrics.descent()},
        {u"text-bottom", -metrics.descent()},
        {u"ideographic", -metrics.descent()},
    };
    // An unknown or empty name gives 0, the base line of the letters. For "central", an ascent of
    // 180 and a descent of 40 give 70, which is 5.6 in a text of 16.
    for (const auto& [baseline, height] : heights)
        if (baseline == style.baseline)
            return height * style.fontSize / measuredFontSize;
    return 0;
}

double TSvgTree::WidthOf(const QString& text, const TSvgTextStyle& style)
{
    // Without letter spacing, which Add counts in each advance.
    return AdvanceOf(text, MetricsOf(style)) * style.fontSize / measuredFontSize;
}

void TSvgTree::LayOut(const TXmlNode& element, TLayout& layout)
{
    const TSvgTextStyle& style = StyleOf(element);
    // Compared with the "text" element and not with true, so that a hidden text can still be laid
    // out. What differs is left out with all that it holds.
    if (style.isDisplayed != layout.isDisplayed)
        return;
    const auto [width, height] = std::pair(layout.whole.width(), layout.whole.height());
    // Pushed before the children are laid out and removed after them, so the list holds just the
    // elements around the next letter, the innermost last.
    layout.places += {layout.number,
                      LengthsOf(element, "x", width),
                      LengthsOf(element, "y", height),
                      LengthsOf(element, "dx", width),
                      LengthsOf(element, "dy", height),
                      ReadSvgNumbers(element.GetAttribute("rotate"))};
    const qsizetype begin = layout.letters.size();
    for (const TXmlNode& child : element.children) {
        if (child.kind == TXmlNode::Text || child.kind == TXmlNode::CData)
            layout.Add(element, child.text, style, MetricsOf(style));
        else if (child.name == "tspan" || child.name == "a")
            LayOut(child, layout);
        else if (child.name == "textPath")
            LayOutOnPath(child, layout);
    }
    layout.places.removeLast();
    layout.spans += {&element, begin, layout.letters.size()};
}

QPainterPath TSvgTree::PathOf(const TXmlNode& textPath)
{
    const QString address = textPath.FindAttribute("href").value_or(textPath.GetAttribute("xlink:href"));
    const std::vector<TXmlNode*> elements = m_top.Descendants();
    const auto found = std::ranges::find_if(elements, [&](const TXmlNode* element) {
        return u'#' + element->GetAttribute("id") == address.trimmed();
    });
    if (found == elements.end())
        return {};
    const TXmlNode& shape = **found;
    const auto length = [&](const QString& name) { return LengthOf(shape, name, 0); };
    QPainterPath path = ReadSvgPath(shape.GetAttribute("d"));
    // A circle has only "r" and an ellipse "rx" and "ry". Missing ones count as 0, so each sum is
    // the one radius that is given.
    if (shape.name == "circle" || shape.name == "ellipse")
        path.addEllipse({length("cx"), length("cy")}, length("r") + length("rx"), length("r") + length("ry"));
    return ReadSvgTransform(StyleOf(shape).transform).map(path);
}

// As on a straight line, which is then bent.
void TSvgTree::LayOutOnPath(const TXmlNode& textPath, TLayout& layout)
{
    const TSvgTextStyle& style = StyleOf(textPath);
    const TSvgTextPath path(PathOf(textPath));
    // The lists of places and the number are handed on, so steps from the elements around still
    // reach these letters. The pen starts at zero, as the line gets its place only from the path.
    TLayout line = {.whole = layout.whole,
                    .isDisplayed = layout.isDisplayed,
                    .isOnPath = true,
                    .places = layout.places,
                    .number = layout.number,
                    .shareBefore = style.ShareBefore()};
    LayOut(textPath, line);
    line.EndText();
    // A percentage refers to the length of the path.
    const double start = ReadSvgLength(textPath.GetAttribute("startOffset"), style.fontSize, path.Length());
    for (TSvgLetter& letter : line.letters) {
        const double middle = letter.advance / 2;
        // The middle of the letter is put on the path: with a start of 5, an origin at 30 and an
        // advance of 10, that is the point at 40. The origin then lies 5 back along the direction
        // there, and its height above or below the line is kept.
        const auto place = path.At(start + letter.origin.x() + middle);
        if (!place) {  // nothing shows beyond the ends
            // The letter stays in the list as a blank, so that the indexes in the spans still
            // hold.
            letter.text = " ";
            letter.box = {};
            continue;
        }
        const QPointF origin =
            place->point + QTransform().rotate(place->turn).map(QPointF(-middle, letter.origin.y()));
        letter.box.translate(origin - letter.origin);
        letter.origin = origin;
        letter.turn = place->turn;
        letter.isPlaced = true;
    }
    // Anchors what stands before the path while the pen is still there. The letters of the path
    // are already anchored within their own line.
    layout.EndChunk();
    const qsizetype begin = layout.letters.size();
    layout.letters += line.letters;
    // EndText may have removed a last blank that the span still counts.
    for (const TLayout::TSpan& span : std::as_const(line.spans))
        layout.spans += {span.element, begin + span.begin, std::min(begin + span.end, layout.letters.size())};
    layout.number = line.number;
    // Keeps the next EndChunk from moving the letters of the path.
    layout.chunkBegin = layout.letters.size();
    // Text after the path goes on at its end. If the path has no such point, the pen stays where
    // the text before it has ended.
    if (const auto end = path.At(path.Length()))
        layout.pen = end->point;
    layout.chunkStart = layout.pen;
}

TSvgTree::TLayout TSvgTree::LayOutText(const TXmlNode& text)
{
    const TSvgTextStyle& style = StyleOf(text);
    TLayout layout = {.whole = WholeFor(text),
                      .isDisplayed = style.isDisplayed,
                      .isVertical = style.isVertical,
                      .shareBefore = style.ShareBefore()};
    LayOut(text, layout);
    layout.EndText();
    return layout;
}

QList<TSvgLetter> TSvgTree::LettersOf(const TXmlNode& text) { return LayOutText(text).letters; }

QList<QRectF> TSvgTree::CharacterBoxes(const TXmlNode& element)
{
    const TXmlNode* text = &element;
    // The whole text is laid out, even for a single "tspan", since the place of a letter depends
    // on those before it. The boxes of all its spans are then cached together.
    while (text && text->name != "text")
        text = Parent(*text);
    if (text && StyleOf(*text).isDisplayed && !m_characterBoxes.contains(text)) {
        const TLayout layout = LayOutText(*text);
        for (const TLayout::TSpan& span : layout.spans) {
            QList<QRectF>& boxes = m_characterBoxes[span.element];
            // One box for each UTF-16 unit, so that boxes can be found by the index of a
            // character: "e" with a combining acute gives the same box twice. The call of mid cuts
            // off a span that ends past the last letter.
            for (const TSvgLetter& letter : layout.letters.mid(span.begin, span.end - span.begin))
                boxes.insert(boxes.size(), letter.text.size(), BoxAround(letter));
        }
    }
    // Empty for an element outside a text and for a text that is not displayed.
    return m_characterBoxes.value(&element);
}
