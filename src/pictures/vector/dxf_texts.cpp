// The texts of a DXF file. All are set in our own font: the fonts that CAD programs name are theirs alone.
#include "pictures/vector/dxf_shapes.h"
#include "pictures/vector/vector_canvas.h"

#include <QFontMetricsF>
#include <QRegularExpression>
#include <QtMath>
#include <cmath>
#include <numeric>

namespace {

// Counted in characters before the codes for signs and the marks are resolved, so what is drawn
// may be shorter.
constexpr int longestText = 4000;

// Signs that the file spells with other characters.
QString WithSigns(QString text)
{
    static const QRegularExpression code(R"(\\U\+([0-9A-F]{4})|%%(\d{3}|.))",
                                         QRegularExpression::CaseInsensitiveOption);
    static const QHash<QString, QString> signs = {{"c", "Ø"}, {"d", "°"}, {"p", "±"}, {"%", "%"}};
    // Each search starts one character behind the start of the last match, so that a sign just put
    // in is not read as part of another code. An empty match starts at -1, which makes the first
    // search begin at 0.
    for (QRegularExpressionMatch found; (found = code.match(text, found.capturedStart() + 1)).hasMatch();) {
        // "\U+00B0" gives 0xB0 and "%%176" gives 176, both the degree sign. The letter of "%%d" is
        // no number and gives 0, and then the table decides.
        const ushort number =
            found.capturedLength(1) ? found.captured(1).toUShort(nullptr, 16) : found.captured(2).toUShort();
        const QString sign = number ? QString(QChar(number)) : signs.value(found.captured(2).toLower());
        // A code without a sign, such as "%%u", leaves a placeholder one character long. With
        // nothing in its place, "%%u%%d" would turn into "%%d" at position 0, and the next search,
        // from 1, would miss it.
        text.replace(found.capturedStart(), found.capturedLength(),
                     sign.isEmpty() ? QString(u'\u200B') : sign);
    }
    return text.remove(u'\u200B');
}

// A fraction, the limits of a measure, a power or an index stand in a line of text between these.
constexpr QChar stackBegin = u'\uE000', stackBar = u'\uE001', stackGap = u'\uE002', stackEnd = u'\uE003';

// Turns "1/2" into begin, 1, bar, 2, end, which LayOut takes apart again. A value without a
// divider comes back unchanged and is set as ordinary letters.
QString Stacked(const QString& value)
{
    static const QRegularExpression divider("[/#^]");
    const qsizetype middle = value.indexOf(divider);
    if (middle < 0)
        return value;
    const QString upper = value.first(middle).trimmed(), lower = value.mid(middle + 1).trimmed();
    // A power ("2^") or an index ("^2") has one empty half and gets no bar, nor do the two limits
    // of a measure ("+0.1^-0.2").
    const bool hasBar = value[middle] != u'^' && !upper.isEmpty() && !lower.isEmpty();
    const QString stack = stackBegin + upper + (hasBar ? stackBar : stackGap) + lower + stackEnd;
    static const QRegularExpression blank("[ \n]");
    return QString(stack).replace(blank, QString(QChar(QChar::Nbsp)));  // a line must not break in here
}

// A sign in a line of text that sets the height of the letters behind it, as a factor of that of the whole
// text. It counts until the next one, or until the end of the line.
constexpr ushort usualHeight = 0xEC00;
// Factor 2 is 200 steps above the usual height and factor 0.5 is 200 below it. Steps on a
// logarithmic scale keep the rounding error equally small in proportion for tiny and for huge
// letters.
constexpr double marksForDouble = 200;

QChar HeightMark(double factor)
{
    // The clamp keeps the mark within 1329 steps of the usual one, since log2(100) is about 6.64.
    // So it stays inside the range that HeightOf accepts.
    return QChar(
        ushort(usualHeight + std::lround(marksForDouble * std::log2(std::clamp(factor, 0.01, 100.0)))));
}

// The way back from HeightMark, or nothing for an ordinary character. The 1400 steps to either
// side span 0xE688 to 0xF178, which leaves out the marks of a stack at 0xE000 to 0xE003.
std::optional<double> HeightOf(QChar mark)
{
    const int steps = mark.unicode() - usualHeight;
    return std::abs(steps) > 1400 ? std::nullopt : std::optional(std::exp2(steps / marksForDouble));
}

// Its text still holds the marks for stacks and heights, for LayOut to read.
struct TPlainParagraph
{
    QString text;
    std::optional<double> alignment;  // 0 left, 1 right; none: as the whole text stands at its point
};

// A format without a "q" keeps the alignment from before, and "q*" gives it back to the whole
// text. Justified and distributed lines ("qj", "qd") are set to the left.
std::optional<double> AlignmentFrom(const QString& format, std::optional<double> before)
{
    static const QRegularExpression mark("q([ljdcr*])");
    const QString kind = mark.match(format).captured(1);
    if (kind == "*")
        return {};
    return kind.isEmpty() ? before : kind == "c" ? 0.5 : kind == "r" ? 1.0 : 0.0;
}

// The plain paragraphs of an MTEXT, without its marks for fonts and colours.
QList<TPlainParagraph> Paragraphs(const QString& marked, double letterHeight)
{
    // There is a paragraph from the start, so that last() is valid even for an empty text.
    QList<TPlainParagraph> paragraphs = {{}};
    // A stack with one entry for the text itself and one for each open brace. A closing brace too
    // many is ignored below, so it never runs empty.
    QList<double> heights = {1};  // the last one counts
    const auto add = [&](QChar sign) {
        QString& text = paragraphs.last().text;
        if (sign == u'\n') {
            // A new paragraph takes over the alignment of the one before it, until a "\p" changes
            // it.
            paragraphs += TPlainParagraph{{}, paragraphs.last().alignment};
            return;
        }
        // LayOut starts each line at factor 1 and the text is broken into lines only later. So the
        // mark is repeated at the start of each word, or a wrapped line would fall back to the
        // usual height.
        if (heights.last() != 1 && (text.isEmpty() || text.back().isSpace()))  // a line may begin here
            text += HeightMark(heights.last());
        text += sign;
    };
    for (qsizetype i = 0; i < marked.size(); ++i) {
        if (marked[i] == u'{') {
            heights += heights.last();
            continue;
        }
        if (marked[i] == u'}') {
            if (heights.size() == 1)
                continue;
            // The height from outside the braces needs a mark only if the inner one differed.
            if (const double inner = heights.takeLast(); inner != heights.last())
                paragraphs.last().text += HeightMark(heights.last());
            continue;
        }
        if (i + 1 < marked.size() && marked[i] == u'^') {  // a control character: ^I is a tabulator
            // "^J" starts a paragraph, "^ " is the caret itself, and the other control characters
            // become a blank.
            add(marked[++i] == u' ' ? u'^' : marked[i] == u'J' ? u'\n' : u' ');
            continue;
        }
        // A backslash at the very end has no command behind it and stays as a letter.
        if (marked[i] != u'\\' || i + 1 == marked.size()) {
            add(marked[i]);
            continue;
        }
        const QChar command = marked[++i];
        if (QStringView(u"ACcFfHQSTWp").contains(command)) {
            // The value runs to the next semicolon. Without one it is the whole rest, which is
            // then skipped with it.
            const QString value = marked.mid(i + 1).section(u';', 0, 0);
            if (command == u'S')
                paragraphs.last().text += Stacked(value);
            else if (command == u'p')
                paragraphs.last().alignment = AlignmentFrom(value, paragraphs.last().alignment);
            else if (command == u'H' && !marked.mid(i + value.size() + 2).startsWith("\\S")) {
                // "0.5x" multiplies the height in force, while "5" in a text of height 2.5 gives
                // the factor 2. Zero, negative and unreadable values leave it as it was. A height
                // right before a stack does not get here, because LayOut makes stacks smaller by
                // itself.
                const bool isFactor = value.endsWith(u'x', Qt::CaseInsensitive);
                if (const double height = value.chopped(isFactor ? 1 : 0).toDouble(); height > 0)
                    heights.last() = isFactor ? heights.last() * height : height / letterHeight;
                paragraphs.last().text += HeightMark(heights.last());
            }
            // This stops on the semicolon, and the loop steps over it. In "\H2x;A" it goes from 1
            // to 4, and A is read next.
            i += value.size() + 1;
        } else if (!QStringView(u"LlOoKk").contains(command)) {
            // What is not known as a command stands for itself, which also covers the escaped
            // backslash and braces.
            add(command == u'P' ? u'\n' : command == u'~' ? QChar(QChar::Nbsp) : command);
        }
    }
    return paragraphs;
}

// A line laid out in the units of the font's metrics, with the base line at y = 0 and y growing
// downwards. Its pieces are scaled only when OutlineOf draws them.
struct TTextLine
{
    struct TPiece
    {
        QString text;
        QPointF place;  // on its base line
        double scale = 1;
    };

    QList<TPiece> pieces = {};
    QList<QRectF> bars = {};
    double width = 0;
    double height = 0;  // of its highest letters, as a factor; 0 without any
};

// Goes through the text once and moves line.width along as the pen. DxfParagraphOutline also calls
// it to measure parts while it breaks lines, so wrapping and drawing agree on every width.
TTextLine LayOut(const QString& text, const QFontMetricsF& metrics)
{
    static const QRegularExpression ends(QString("[%1%2]").arg(stackBegin).arg(stackEnd));
    TTextLine line;
    double size = 1;
    const auto addRun = [&](const QString& run) {
        if (run.isEmpty())
            return;
        line.pieces += TTextLine::TPiece{run, {line.width, 0}, size};
        line.width += size * metrics.horizontalAdvance(run);
        line.height = std::max(line.height, size);
    };
    // Splitting at both the begin and the end signs puts plain text at the even places and the
    // inside of a stack at the odd ones.
    const QStringList parts = text.split(ends);  // plain and stacked by turns
    for (qsizetype i = 0; i < parts.size(); ++i) {
        if (i % 2 == 0) {
            QString run;
            for (const QChar sign : parts[i]) {
                if (const std::optional<double> height = HeightOf(sign)) {
                    // The letters gathered so far must go out at the old size before the new one
                    // is set.
                    addRun(std::exchange(run, {}));
                    size = *height;
                } else {
                    run += sign;
                }
            }
            addRun(run);
            continue;
        }
        const double smaller = 0.7 * size;
        const double gap = size * metrics.capHeight() / 8;
        // Half the height of a capital above the base line. With capitals 8 high the gap is 1 and
        // the middle lies at -4. The upper half then stands on -5, and the lower one on 2.6, with
        // its top at -3.
        const double middle = -size * metrics.capHeight() / 2;
        line.height = std::max(line.height, size);
        const bool hasBar = parts[i].contains(stackBar);
        const QStringList halves = parts[i].split(hasBar ? stackBar : stackGap);
        const QString above = halves[0], below = halves.value(1);  // the file may have our marks itself
        const double upper = smaller * metrics.horizontalAdvance(above);
        const double lower = smaller * metrics.horizontalAdvance(below);
        const double room = std::max(upper, lower);
        const double left = line.width + gap;
        // Above and below a bar both halves are centred. Without a bar they start at the same left
        // edge.
        const auto start = [&](double width) { return hasBar ? left + (room - width) / 2 : left; };
        line.pieces += TTextLine::TPiece{above, {start(upper), middle - gap}, smaller};
        line.pieces +=
            TTextLine::TPiece{below, {start(lower), middle + gap + smaller * metrics.capHeight()}, smaller};
        if (hasBar)
            line.bars += QRectF(left, middle - gap / 4, room, gap / 2);
        line.width = left + room + gap;
    }
    return line;
}

QPainterPath OutlineOf(const TTextLine& line, const QFont& font)
{
    QPainterPath outline;
    // Letters and bars may overlap, and the odd-even rule would cut holes where they do.
    outline.setFillRule(Qt::WindingFill);
    for (const auto& [text, place, scale] : line.pieces)
        outline.addPath(QTransform(scale, 0, 0, scale, place.x(), place.y()).map(TextOutline(font, text)));
    for (const QRectF& bar : line.bars)
        outline.addRect(bar);
    return outline;
}

double DegreesOf(const QPointF& direction)
{
    return qRadiansToDegrees(std::atan2(direction.y(), direction.x()));
}

}  // namespace

// Sets a single line. The outline is built at the font's own size and then brought to its height,
// slant, angle and place by one transform. An entity without a text gives an empty path.
QPainterPath DxfTextOutline(const TDxfEntity& entity)
{
    constexpr int centred = 1, right = 2, aligned = 3, middle = 4, fitted = 5;
    const TDxfGroup* value = entity.Find(1);
    if (!value)
        return {};
    const QString text = WithSigns(value->Text().left(longestText));
    const QFont font = OutlineFont({});
    const QFontMetricsF metrics(font);
    // At least 1, because the width is a divisor below and an empty text has none.
    const double width = std::max(1.0, metrics.horizontalAdvance(text));
    const int across = entity.Integer(72);
    // The "middle" way also centres the text vertically, whatever its other group says. That group
    // has the number 73 in a TEXT and 74 in the other entities.
    const int upward = across == middle ? 2 : entity.Integer(entity.type == "TEXT" ? 73 : 74);

    double scaleY = entity.Number(40, 1) / metrics.capHeight();
    double scaleX = scaleY * entity.Number(41, 1);
    double degrees = entity.Number(50);
    // The second point counts only when an alignment asks for it and the file has it.
    QPointF place = entity.Point((across || upward) && entity.Find(11) ? 11 : 10);
    if (across == aligned || across == fitted) {  // between the two points
        const QLineF baseLine(entity.Point(10), place);
        scaleX = baseLine.length() / width;
        // Aligned text grows in both directions alike, while fitted text keeps its height and is
        // only stretched sideways. If the text is 50 wide and the points are 100 apart, scaleX is
        // 2.
        scaleY = across == aligned ? scaleX : scaleY;
        degrees = DegreesOf(baseLine.p2() - baseLine.p1());
        place = baseLine.p1();
    }
    const double share = across == right ? 1 : across == centred || across == middle ? 0.5 : 0;
    // In the font's units, where y grows downwards. 1 lifts the text by its descent, 2 lowers it
    // by half a capital, and 3 by a whole one, so that its top touches the point.
    const double drop = upward == 1  ? -metrics.descent()
                        : upward > 1 ? (upward - 1) * metrics.capHeight() / 2
                                     : 0;
    const int mirrored = entity.Integer(71);

    QTransform transform = QTransform::fromTranslate(place.x(), place.y());
    // Each call on a QTransform acts before the ones already in it. So the letters are first
    // shifted by their alignment, then scaled, slanted, turned and moved to their place.
    transform.rotate(degrees).shear(std::tan(qDegreesToRadians(entity.Number(51))), 0);
    // The height is negated because y grows upwards in the drawing and downwards in the outline.
    // The mirror bit 4 takes that back.
    transform.scale(mirrored & 2 ? -scaleX : scaleX, mirrored & 4 ? scaleY : -scaleY);
    return transform.translate(-share * width, drop).map(TextOutline(font, text));
}

TDxfParagraph DxfParagraphOf(const TDxfEntity& entity)
{
    QString text;
    // A long text is spread over several groups, which are joined in the order of the file. The
    // limit is tested before a group is added, so the result can be longer, and
    // DxfParagraphOutline cuts it again.
    for (const TDxfGroup& group : entity.groups) {
        if ((group.code == 3 || group.code == 1) && text.size() < longestText)
            text += group.Text();
    }
    QTransform place = QTransform::fromTranslate(entity.Number(10), entity.Number(20));
    // A direction given as a vector wins over the angle.
    place.rotate(entity.Find(11) ? DegreesOf(entity.Point(11)) : entity.Number(50));
    return {text, place, entity.Number(40, 1), entity.Number(41), entity.Number(44, 1), entity.Integer(71)};
}

// Breaks the text into lines, stacks them and shifts the block so that its anchor lies at the
// origin. All this is done in the font's units, and only the last step brings it to the size and
// place in the drawing.
QPainterPath DxfParagraphOutline(const TDxfParagraph& paragraph)
{
    const QFont font = OutlineFont({});
    const QFontMetricsF metrics(font);
    const double scale = paragraph.height / metrics.capHeight();
    constexpr double leeway = 1.15;  // a line that fits in the writer's font shall not break in ours
    const double room = paragraph.width > 0 ? paragraph.width / scale * leeway : qInf();
    // The nine anchors run in rows of three from the upper left. Anchor 6 becomes 5, where 5 % 3 =
    // 2 means the right edge and 5 / 3 = 1 the middle row.
    const int anchor = std::clamp(paragraph.anchor, 1, 9) - 1;
    const double anchorShare = (anchor % 3) / 2.0;
    QList<std::pair<TTextLine, double>> lines;  // with their alignments
    // Without a width of its own the text is as wide as its widest line, which must be known
    // before any line can be aligned.
    double width = paragraph.width / scale;
    for (const auto& [text, alignment] :
         Paragraphs(WithSigns(paragraph.text.left(longestText)), paragraph.height))
        for (const QString& line :
             WrapLines({text}, room, [&](const QString& part) { return LayOut(part, metrics).width; })) {
            lines += {LayOut(line, metrics), alignment.value_or(anchorShare)};
            if (paragraph.width <= 0)
                width = std::max(width, lines.last().first.width);
        }

    // Base lines lie five thirds of a capital's height apart at a spacing of 1.
    const double pitch = metrics.capHeight() * 5 / 3 * paragraph.lineSpacing;
    QList<double> steps;  // from one base line to the next, of which the first is the upper edge
    // With capitals 9 high, two usual lines give the steps 9 and 15, so the block is 24 high.
    // Anchored in the middle row it starts at -12, with base lines at -3 and 12. A line without
    // letters counts as one of usual height.
    for (const auto& [line, alignment] : lines)
        steps += (steps.isEmpty() ? metrics.capHeight() : pitch) * (line.height > 0 ? line.height : 1);
    const double height = std::accumulate(steps.begin(), steps.end(), 0.0);
    double y = -height * (anchor / 3) / 2;
    QPainterPath outline;
    outline.setFillRule(Qt::WindingFill);
    for (const auto& [line, alignment] : lines) {
        y += steps.takeFirst();
        outline.addPath(
            OutlineOf(line, font).translated((alignment - anchorShare) * width - alignment * line.width, y));
    }
    return QTransform(paragraph.place).scale(scale, -scale).map(outline);
}
