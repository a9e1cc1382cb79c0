/*
 * Breaks, places and draws texts with small pictures in them, at any angle. ParseMixedString turns
 * the text into lines of elements, a character or a picture each; LayOut breaks these lines in
 * place if the style wraps and returns the corners of the turned block; DrawMixedString moves the
 * painter's origin to the first corner and draws line by line. Measuring, breaking and drawing
 * share one TTypeface, so that a line takes the room it was measured for. Parsing needs the font
 * height too, because pictures grow with it.
 */
#include "pictures/mixed_strings.h"

#include "foundation/containers/string_lists.h"
#include "foundation/text/numbers.h"

#include <QCache>
#include <QFontInfo>
#include <QFontMetricsF>
#include <QPainter>
#include <QScopeGuard>
#include <cmath>
#include <span>

namespace {

using TElements = std::span<const TMixedStringGraphicElement>;

QString TextOf(TElements elements)
{
    QString text;
    text.reserve(qsizetype(elements.size()));
    for (const TMixedStringGraphicElement& element : elements) {
        // A character beyond 16 bits is one element but becomes two QChars here, so positions in
        // the text are not indexes of elements.
        if (!element.picture)
            text += QChar::fromUcs4(element.character);
    }
    return text;
}

// Qt would draw nothing for a lone line feed, and give a tab a width that depends on the device.
QString ShownTextOf(TElements elements)
{
    QString text = TextOf(elements);
    std::ranges::replace_if(
        text, [](QChar character) { return character < u' ' && character.isSpace(); }, u' ');
    return text;
}

// TTypeface: measures and draws in the font of a style. The font itself has a fixed large size, at which
// nothing is fitted to pixels; the style's height only scales it.
class TTypeface
{
public:
    explicit TTypeface(const TMixedStringStyle& style)
        : m_font(MakeFont(style)),
          m_metrics(m_font),
          m_charWidth(style.charWidth)
    {
        // A positive height is that of the whole line, a negative one the size of the font, and 0
        // stands for a size of 12. With metrics 240 high, 30 gives a scale of 30 / 240 = 0.125,
        // while -30 gives 30 / 200 = 0.15.
        const int height = RoundToNearest(style.fontHeight);
        m_scale = height > 0 ? height / m_metrics.height() : (height < 0 ? -height : usualHeight) / fixedSize;
        m_blankHeight = RoundToNearest(m_metrics.height() * m_scale);
    }

    int BlankHeight() const { return m_blankHeight; }

    // Adds the widths of the pictures to that of the characters, which are measured as one text
    // even when pictures stand between them.
    double Width(TElements elements) const
    {
        double width = 0;
        int characters = 0;
        for (const TMixedStringGraphicElement& element : elements) {
            width += element.size.width();
            characters += !element.picture;
        }
        // With a fixed character width the font is not asked: three characters of 7.5 take 22, the
        // fraction being cut off.
        if (m_charWidth != 0 || characters == 0)
            return width + std::trunc(characters * m_charWidth);
        if (QString text = ShownTextOf(elements); text != m_lastText) {
            // A slanted last letter leans out over its advance. The extra sixth is added once for
            // each measured text, so the widths of two italic pieces add up to more than that of
            // the whole.
            const double overhang = m_font.italic() ? m_metrics.height() / 6 : 0;
            m_lastWidth = (Advance(text) + overhang) * m_scale;
            m_lastText = std::move(text);
        }
        return width + m_lastWidth;
    }

    int Height(TElements line) const
    {
        int height = m_blankHeight;
        for (const TMixedStringGraphicElement& element : line)
            height = std::max(height, element.size.height());
        return height;
    }

    void Draw(QPainter& painter, const QString& text, const QPointF& bottomLeft) const
    {
        const QTransform before = painter.transform();
        // drawText wants the baseline, but the caller knows the bottom of the line. With a bottom
        // of 100, a blank height of 20, an ascent of 160 and a scale of 0.1 the baseline is at 96.
        painter.translate(bottomLeft.x(), bottomLeft.y() - m_blankHeight + m_metrics.ascent() * m_scale);
        painter.scale(m_scale, m_scale);
        painter.setFont(m_font);
        painter.drawText(QPointF(), text);
        // The font stays set on the painter; DrawMixedString puts the old one back at its end.
        painter.setTransform(before);
    }

private:
    static constexpr double fixedSize = 200;  // Qt forgets the widths of glyphs above 255 pixels
    static constexpr int usualHeight = 12;

    static QFont MakeFont(const TMixedStringStyle& style)
    {
        QFont font(style.fontName);
        font.setPixelSize(int(fixedSize));
        font.setHintingPreference(QFont::PreferNoHinting);
        font.setBold(style.bold);
        font.setItalic(style.italic);
        font.setStrikeOut(style.strikeOut);
        font.setUnderline(style.underline);
        return font;
    }

    // Measuring a text costs as much as drawing it, and long lists repeat their captions, names and
    // quantities.
    double Advance(const QString& text) const
    {
        // One cache for each thread needs no lock. All typefaces of the thread share it, so the
        // key must name whatever changes a width: family, bold and italic. Size is the same for
        // all, and underlining and striking out do not widen a text.
        thread_local QCache<QString, double> known(500'000);  // in characters
        const QString key = m_font.family() + QChar(m_font.bold() + 2 * m_font.italic()) + text;
        if (const double* advance = known.object(key))
            return *advance;
        const double advance = m_metrics.horizontalAdvance(text);
        // The cache owns the new number and may delete it at once if the text exceeds its limit,
        // so the local value is returned.
        known.insert(key, new double(advance), key.size());
        return advance;
    }

    QFont m_font;
    QFontMetricsF m_metrics;
    // 0 leaves the widths to the font.
    double m_charWidth;
    // From the fixed size of the font to the units of the style.
    double m_scale;
    int m_blankHeight;
    // Most texts are one line, whose width breaking, placing and drawing all ask for.
    mutable QString m_lastText;
    // Belongs to m_lastText. Both change in const methods, so one object must not be used by two
    // threads at a time.
    mutable double m_lastWidth = 0;
};

// Measuring cuts the fraction off, and drawing rounds it.
int LineGap(const TTypeface& typeface, const TMixedStringStyle& style, double rounding)
{
    const int blank = typeface.BlankHeight();
    // This is added to the line's height: with a blank height of 20, a spacing of 1.5 gives 10 and
    // one of 0.5 gives -10. The limit keeps a line of text from starting above the one before it.
    return std::max(-blank, int(style.lineSpacing * blank - blank + rounding));
}

// How many elements from the start are narrower than the width. Few of a long text's starts are measured.
size_t CountFitting(TElements elements, double width, const TTypeface& typeface)
{
    // A start exactly as wide as the room does not fit.
    const auto fits = [&](size_t count) { return typeface.Width(elements.first(count)) < width; };
    size_t fitting = 0;
    // Tries 64 elements, then doubles. If 100 of 300 fit, 64 passes and 128 fails, and the halving
    // below searches only between these two.
    size_t tooMany = std::min<size_t>(64, elements.size());
    for (; fits(tooMany); tooMany = std::min(2 * tooMany, elements.size())) {
        fitting = tooMany;
        if (fitting == elements.size())
            return fitting;
    }
    // The first number is known to fit, or is 0, and the second is known not to.
    while (tooMany - fitting > 1) {
        const size_t middle = (fitting + tooMany) / 2;
        (fits(middle) ? fitting : tooMany) = middle;
    }
    return fitting;
}

// How much of a word stays on a line that has room for so many of its elements: up to its last slash or
// hyphen, unless that is a sign before it.
size_t CountOfWord(TElements fitting)
{
    const auto isPartEnd = [](const TMixedStringGraphicElement& element) {
        return !element.picture && (element.character == U'/' || element.character == U'-');
    };
    size_t count = fitting.size();
    // Stops at the first element without testing it, so "-12" is not parted behind its sign. Of
    // "AB-CD" with room for four, "AB-" stays.
    while (count > 1 && !isPartEnd(fitting[count - 1]))
        --count;
    // At least one element is taken even if none fits, or BreakLine would never end.
    return count > 1 ? count : std::max<size_t>(fitting.size(), 1);
}

// Appends the pieces of a line. False when one element alone is too wide.
bool BreakLine(TElements rest, double width, const TTypeface& typeface, TMixedStringGraphicList& pieces)
{
    bool isClean = true;
    while (!rest.empty()) {
        size_t count = CountFitting(rest, width, typeface);
        size_t skipped = 0;
        if (count < rest.size()) {
            // Nothing fits here, yet CountOfWord takes one element, which then sticks out.
            isClean &= count > 0;
            size_t afterBlank = count;
            while (afterBlank > 0 && !rest[afterBlank - 1].IsBlank())
                --afterBlank;
            if (afterBlank == 0 && count > 0 && rest[count].IsBlank())
                afterBlank = count + 1;  // a whole word fits, though not the blank behind it
            // The blank at the break goes to neither line. For "AB CD" with room for four
            // elements, afterBlank is 3, so two elements stay, one is skipped and "CD" is left.
            skipped = afterBlank > 0;
            count = skipped ? afterBlank - 1 : CountOfWord(rest.first(count));
        }
        const TElements piece = rest.first(count);
        rest = rest.subspan(count + skipped);
        // A piece that is empty or all blanks is dropped unless it ends the line, so a run of
        // blanks at a break leaves no empty lines.
        if (rest.empty() || !std::ranges::all_of(piece, &TMixedStringGraphicElement::IsBlank))
            pieces.emplace_back(piece.begin(), piece.end());
    }
    return isClean;
}

struct TBrokenLines
{
    TMixedStringGraphicList lines;
    bool isClean = true;  // there was something to break, and all of it fits
};

TBrokenLines BreakLines(const TMixedStringGraphicList& lines, double width, const TTypeface& typeface)
{
    // Starts as false when all lines are empty, which ends the search in FitSlanted.
    TBrokenLines broken = {{}, !std::ranges::all_of(lines, &TMixedStringGraphic::isEmpty)};
    for (const TMixedStringGraphic& line : lines) {
        // BreakLine appends nothing for an empty line, so it is kept here.
        if (line.isEmpty())
            broken.lines.append(line);
        broken.isClean &= BreakLine(line, width, typeface, broken.lines);
    }
    return broken;
}

QSizeF BlockSize(const TMixedStringGraphicList& lines, const TTypeface& typeface,
                 const TMixedStringStyle& style)
{
    // There is one gap fewer than there are lines, and none without lines. Three lines of 20 with
    // gaps of 10 are 80 high.
    QSizeF size(0, std::max<double>(0, lines.size() - 1) * LineGap(typeface, style, 0));
    for (const TMixedStringGraphic& line : lines)
        size = {std::max(size.width(), typeface.Width(line)), size.height() + typeface.Height(line)};
    return size;
}

double AlignedOffset(TMixedStringAlign align, double spareRoom)
{
    return align == TMixedStringAlign::Start ? 0
           : align == TMixedStringAlign::End ? spareRoom
                                             : spareRoom / 2;
}

QTransform Turn(const TMixedStringStyle& style)
{
    // The angle is in tenths of a degree and may be negative or beyond a full turn: -900 becomes
    // 2700, that is 270 degrees.
    return QTransform().rotate((style.angle % 3600 + 3600) % 3600 / 10.0);
}

// Turns the block about its top left corner, aligns the upright box around the result within the
// rectangle and shifts the corners along. A block of 100 by 20 at 900 covers -20 to 0 across and 0
// to 100 down, so aligned to the start it moves 20 to the right.
TMixedStringCorners PlaceBlock(const QSizeF& size, const QRectF& rect, const TMixedStringStyle& style)
{
    const QRectF block({}, size);
    const QTransform turn = Turn(style);
    const QRectF bounds = turn.mapRect(block);
    const QPointF shift = rect.topLeft() - bounds.topLeft() +
                          QPointF(AlignedOffset(style.hAlign, rect.width() - bounds.width()),
                                  AlignedOffset(style.vAlign, rect.height() - bounds.height()));
    // The order is that of the unturned block. DrawMixedString takes the first corner as its
    // origin and the distance to the second as the width.
    TMixedStringCorners corners = {block.topLeft(), block.topRight(), block.bottomRight(),
                                   block.bottomLeft()};
    for (QPointF& corner : corners)
        corner = turn.map(corner) + shift;
    return corners;
}

double Overflow(const TMixedStringCorners& corners, const QRectF& rect)
{
    double sum = 0;
    for (const QPointF& corner : corners) {
        double outside = 0;
        // Less than one unit outside does not count. A corner 3 to the left and 4 above adds (3 +
        // 4) squared, 49, so one corner far out weighs more than several slightly out.
        for (const double beyond : {rect.left() - corner.x(), corner.x() - rect.right(),
                                    rect.top() - corner.y(), corner.y() - rect.bottom()})
            outside += std::max(0.0, std::trunc(beyond));
        sum += outside * outside;
    }
    return sum;
}

// A slanted block has no width to break for: it is made narrower as long as less of it sticks out.
TMixedStringGraphicList FitSlanted(const TMixedStringGraphicList& lines, const QRectF& rect,
                                   const TTypeface& typeface, const TMixedStringStyle& style)
{
    TMixedStringGraphicList chosen = lines;
    // Infinite, so that the unbroken lines are taken as the first choice.
    double least = std::numeric_limits<double>::infinity();
    for (TBrokenLines candidate = {lines};;) {
        const QSizeF size = BlockSize(candidate.lines, typeface, style);
        const double overflow = Overflow(PlaceBlock(size, rect, style), rect);
        if (overflow < least) {
            least = overflow;
            chosen = candidate.lines;
        }
        // Ends when nothing sticks out, when the overflow has grown past the best one, or when an
        // element no longer fits. An equal overflow goes on, since a narrower block may still be
        // better.
        if (overflow == 0 || overflow > least || !candidate.isClean)
            return chosen;
        // What is wider cannot fit, nor be the best. A long text would take seconds to get there word by
        // word.
        const double widest = std::max(std::hypot(rect.width(), rect.height()) + 2,
                                       2 * std::sqrt(size.width() * size.height()));
        // Breaks the original lines again, so blanks dropped in the last attempt are back. The
        // width falls by at least 2 each time, which makes the loop end.
        candidate = BreakLines(lines, std::min(std::trunc(size.width()) - 2, widest), typeface);
    }
}

TMixedStringCorners LayOut(TMixedStringGraphicList& lines, const QRectF& rect, const TTypeface& typeface,
                           const TMixedStringStyle& style)
{
    // At quarter turns the lines run along a side of the rectangle, so the room is known: its
    // width at 0 and 1800, its height at 900 and 2700. Other angles have to be tried out.
    if (style.wordWrap && style.angle % 900 != 0)
        lines = FitSlanted(lines, rect, typeface, style);
    else if (style.wordWrap)
        lines = BreakLines(lines, style.angle % 1800 == 0 ? rect.width() : rect.height(), typeface).lines;
    return PlaceBlock(BlockSize(lines, typeface, style), rect, style);
}

void DrawLine(QPainter& painter, TElements rest, QPointF bottomLeft, const TTypeface& typeface,
              double charWidth)
{
    // Characters up to the next picture are drawn in one go, as they were measured. With a fixed
    // width each is drawn alone. Pictures stand on the bottom of the line.
    while (!rest.empty()) {
        const TMixedStringGraphicElement& first = rest.front();
        size_t count = 1;
        while (!first.picture && charWidth == 0 && count < rest.size() && !rest[count].picture)
            ++count;
        if (!first.picture)
            typeface.Draw(painter, ShownTextOf(rest.first(count)), bottomLeft);
        else if (!first.size.isEmpty())
            painter.drawImage(QRect(bottomLeft.toPoint() - QPoint(0, first.size.height()), first.size),
                              *first.picture);
        // The fixed width is added with its fraction, so that places do not drift: at 7.5 the
        // third character starts at 15, while Width would have cut each step to 7.
        bottomLeft.rx() += !first.picture && charWidth != 0 ? charWidth : typeface.Width(rest.first(count));
        rest = rest.subspan(count);
    }
}

}  // namespace

QString MixedStringText(const TMixedStringGraphic& line) { return TextOf(line); }

QString MixedStringText(const TMixedStringGraphicList& lines)
{
    QStringList texts;
    for (const TMixedStringGraphic& line : lines)
        texts += TextOf(line);
    return JoinWideLines(texts);
}

TMixedStringGraphicList ParseMixedString(const QString& text, const TMixedStringPictureSource& onPicture,
                                         double fontHeight)
{
    TMixedStringGraphicList lines;
    for (const QString& lineText : SplitLines(text)) {
        TMixedStringGraphic& line = lines.emplace_back();
        line.reserve(lineText.size());
        const auto addCharacter = [&](QChar character) {
            // The two halves of a rare character are one element, so that no line breaks between them.
            if (character.isLowSurrogate() && !line.isEmpty() &&
                QChar::isHighSurrogate(line.last().character))
                line.last().character = QChar::surrogateToUcs4(QChar(line.last().character), character);
            else
                line.emplace_back().character = character.unicode();
        };
        ScanMixedStringLine(lineText, addCharacter, [&](const QString& name) {
            // Without a source the pictures vanish and take no room.
            if (!onPicture)
                return;
            TNqBitmap bitmap;
            onPicture(bitmap, name);
            // A picture has its size in pixels at a font height of 10, whatever the sign: 16 by 16
            // becomes 32 by 32 at 20 or -20.
            line.append(TMixedStringGraphicElement{0, bitmap.ShownImage(),
                                                   bitmap.image.size() * (std::abs(fontHeight) / 10)});
        });
    }
    return lines;
}

TMixedStringCorners LayoutMixedString(TMixedStringGraphicList& lines, const QRectF& rect,
                                      const TMixedStringStyle& style)
{
    return LayOut(lines, rect, TTypeface(style), style);
}

void DrawMixedString(QPainter& painter, const QRectF& rect, const QString& text,
                     const TMixedStringStyle& style, const TMixedStringPictureSource& onPicture,
                     const std::optional<QRectF>& clipRect)
{
    TMixedStringGraphicList lines = ParseMixedString(text, onPicture, style.fontHeight);
    const TTypeface typeface(style);
    const TMixedStringCorners corners = LayOut(lines, rect, typeface, style);
    // Turning keeps lengths, so this is the width of the widest line.
    const double blockWidth = QLineF(corners[0], corners[1]).length();

    // In a PDF, clipping costs more than the text, and so do save and restore, which write out the state.
    const bool clips = clipRect && Overflow(corners, *clipRect) > 0;
    // Runs on every way out, exceptions included. Without clipping only these four settings are
    // put back, so a further one changed below must be added here or it stays with the caller.
    const auto restore = qScopeGuard([&, pen = painter.pen(), font = painter.font(),
                                      mode = painter.backgroundMode(), transform = painter.transform()] {
        if (clips)
            return painter.restore();
        painter.setPen(pen);
        painter.setFont(font);
        painter.setBackgroundMode(mode);
        painter.setTransform(transform);
    });
    if (clips) {
        painter.save();
        // Set before the painter is moved and turned, as the rectangle is in the caller's
        // coordinates. A clip that the caller has set still holds.
        painter.setClipRect(*clipRect, painter.hasClipping() ? Qt::IntersectClip : Qt::ReplaceClip);
    }
    painter.setPen(style.color);
    painter.setBackgroundMode(Qt::TransparentMode);
    // From here on (0, 0) is the block's top left corner and x runs along the lines. The turn is
    // combined with the caller's transform rather than replacing it.
    painter.translate(corners[0].toPoint());
    painter.setTransform(Turn(style), true);

    int y = 0;
    for (const TMixedStringGraphic& line : std::as_const(lines)) {
        // DrawLine expects the bottom of the line, so its height is added first and the gap
        // afterwards.
        y += typeface.Height(line);
        // Lines are aligned within the block, not within the rectangle; a block of one line shows
        // no difference.
        const QPointF start(AlignedOffset(style.lineAlign, blockWidth - typeface.Width(line)), y);
        DrawLine(painter, line, start, typeface, style.charWidth);
        y += LineGap(typeface, style, 0.5);
    }
}

void DrawMixedStringRect(QPainter& painter, const QRectF& rect, const QString& plainText,
                         const TMixedStringStyle& style, const std::optional<QRectF>& clipRect)
{
    // Doubling each "#" leaves no picture to be found, so no source is needed.
    DrawMixedString(painter, rect, EscapeMixedStringText(plainText), style, {}, clipRect);
}

QString WrapMixedStringText(const QString& text, const QFont& font, int width)
{
    // The negative height makes this the size of the font and not of the line. QFontInfo gives
    // pixels even for a font that was set in points.
    const TTypeface typeface({.fontName = font.family(),
                              .fontHeight = -double(QFontInfo(font).pixelSize()),
                              .bold = font.bold(),
                              .italic = font.italic()});
    // What comes back is plain text without markup: a "##" has become "#", and parsing the result
    // again would read it as the start of a name.
    return MixedStringText(BreakLines(ParseMixedString(text), width, typeface).lines);
}
