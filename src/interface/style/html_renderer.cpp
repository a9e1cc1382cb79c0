/*
 * Measures and paints texts that may hold HTML, and finds the links and pictures in them. Size,
 * Paint and Spots first ask PlainLine whether the text is one simple line; such a line is kept as
 * ready glyphs, and everything else is laid out by a THtmlDocument. Both kinds are cached, so
 * painting again needs no new layout. A cached document serves rectangles of different sizes, so
 * FitInto has to run before its size, cut lines or spots are read.
 */
#include "interface/style/html_renderer.h"

#include "foundation/containers/string_lists.h"
#include "foundation/text/html_text.h"
#include "foundation/text/text.h"
#include "interface/style/canvas_text.h"
#include "interface/style/html_limits.h"
#include "interface/style/line_icons.h"

#include <QAbstractTextDocumentLayout>
#include <QCache>
#include <QPainter>
#include <QRegularExpression>
#include <QStaticText>
#include <QTextBlock>
#include <QTextDocument>
#include <QtMath>

namespace {

// Entries are inserted at QCache's default cost of 1, so each of the two caches holds up to 500
// and then drops those not used for longest.
constexpr int keptTexts = 500;

// Most cells hold HTML only because their text is encoded: one line, no tags, no characters but numbered
// ones.
bool IsEncodedLine(const QString& html)
{
    // Each "<" and "&" has to begin one of these. A named character, a bold tag or a tag in
    // capitals fails the test and sends the text to a document.
    static constexpr QStringView known[] = {u"&#", u"<html>", u"</html>"};
    for (qsizetype i = 0; i < html.size(); ++i) {
        const auto isHere = [&](QStringView tag) { return QStringView(html).mid(i).startsWith(tag); };
        if ((html[i] == u'<' || html[i] == u'&') && std::ranges::none_of(known, isHere))
            return false;
    }
    return true;
}

// The text without HTML, when it is simple enough to do without a document.
std::optional<QString> PlainLine(const QString& text, const THtmlStyle& style)
{
    // Only a layout knows where a line would wrap, so a wrapping style goes to a document even
    // with a single word.
    if (style.wraps || text.contains(u'\n'))
        return std::nullopt;
    if (!IsHtmlText(text))
        return text;
    return IsEncodedLine(text) ? std::optional(HtmlToPlainText(text)) : std::nullopt;
}

// Negative when the text is wider than the rectangle, so PaintLine asks only when it fits. In 100
// pixels, a width of 40.2 counts as 41 and leaves 59: 29 when centred, 59 at the right.
int RoomAtLeft(const QRect& rectangle, qreal width, Qt::Alignment alignment)
{
    const int room = rectangle.width() - qCeil(width);
    return alignment & Qt::AlignHCenter ? room / 2 : alignment & Qt::AlignRight ? room : 0;
}

// Never negative: a text that is too high begins at the top and loses its lower end. 15 in 20
// pixels gives 2 when centred and 5 at the bottom.
int RoomAbove(const QRect& rectangle, int height, Qt::Alignment alignment)
{
    const int room = std::max(0, rectangle.height() - height);
    return alignment & Qt::AlignVCenter ? room / 2 : alignment & Qt::AlignBottom ? room : 0;
}

// What a document is built from. Width, wrapping and vertical alignment are left out because
// FitInto applies them at each call, and the text's colour because it is set when painting.
// Something new that the constructor of THtmlDocument depends on must be added here, or a document
// of another style would be found.
struct TKey
{
    QString text;
    QFont font;
    QRgb linkColor;
    int alignment;

    bool operator==(const TKey&) const = default;
};

// Has to use no field that the comparison ignores, or equal keys could miss each other.
size_t qHash(const TKey& key, size_t seed)
{
    return qHashMulti(seed, key.text, key.font, key.linkColor, key.alignment);
}

// Where the fragment lies, a rectangle a line.
QList<QRect> RectanglesOf(const QTextFragment& fragment, const QTextBlock& block)
{
    const QTextLayout& layout = *block.layout();
    // Fragments count from the beginning of the document, lines from that of their block. With the
    // block at 100 and a fragment of 10 characters at 105, begin is 5; a first line of 8
    // characters then holds 5 to 8 of it, and the second 8 to 15.
    const int begin = fragment.position() - block.position();
    QList<QRect> rectangles;
    for (int i = 0; i < layout.lineCount(); ++i) {
        const QTextLine line = layout.lineAt(i);
        const int first = std::max(begin, line.textStart());
        const int end = std::min(begin + fragment.length(), line.textStart() + line.textLength());
        if (first >= end)
            continue;
        const QRectF part(QPointF(line.cursorToX(first), line.y()),
                          QPointF(line.cursorToX(end), line.y() + line.height()));
        // Normalized because in text from right to left the end lies left of the beginning. The
        // rounding goes outwards, so no part of a letter is left out.
        rectangles += part.normalized().translated(layout.position()).toAlignedRect();
    }
    return rectangles;
}

}  // namespace

// THtmlDocument: the layout of one text.
class THtmlDocument : public QTextDocument, public QTextObjectInterface
{
    Q_OBJECT
    Q_INTERFACES(QTextObjectInterface)

public:
    THtmlDocument(const QString& text, const THtmlStyle& style, const THtmlRenderer::TPictureSource& pictures)
    {
        // Makes intrinsicSize and drawObject responsible for pictures. It comes before the text is
        // set, as the layout asks for their sizes.
        documentLayout()->registerHandler(QTextFormat::ImageObject, this);
        setUndoRedoEnabled(false);
        setDocumentMargin(0);
        setDefaultFont(style.font);
        QTextOption option(style.alignment);
        option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
        setDefaultTextOption(option);
        if (!IsHtmlText(text)) {
            setPlainText(text);
        } else if (CanLayOutHtml(text)) {
            // Qt applies a default style sheet only to HTML that is set after it.
            setDefaultStyleSheet("p { margin: 0 } a { color: " + style.linkColor.name() + " }");
            setHtml(ToQtHtml(text, pictures));
        } else {
            // HTML that would take too long is shown as bare text, without links and pictures.
            setPlainText(HtmlToPlainText(text));
        }
        // Taken while no text width is set, so that nothing has wrapped. Later calls of FitInto
        // change what idealWidth returns.
        m_naturalWidth = int(std::ceil(idealWidth()));
    }

    QColor textColor;  // while it is painted

    int NaturalWidth() const { return m_naturalWidth; }

    // Lays the text out for the rectangle and returns where it begins.
    QPoint FitInto(const QRect& rectangle, const THtmlStyle& style)
    {
        // Without wrapping, the layout is never narrower than the text: 120 pixels of text in a
        // rectangle of 80 are laid out at 120, and PaintDocument cuts them. In a rectangle of 200
        // it gets all 200, so that centring has its room.
        const int width = style.wraps ? rectangle.width() : std::max(rectangle.width(), m_naturalWidth);
        // A new width means a new layout, so an unchanged one is left alone.
        if (textWidth() != width)
            setTextWidth(width);
        const int height = int(std::ceil(size().height()));
        const QFontMetrics letters(style.font);
        const QTextLayout& layout = *begin().layout();
        // With letters 16 pixels high, a document from 24 pixels on counts as more than a single
        // line and is placed as a block.
        if (height >= letters.height() * 3 / 2 || layout.lineCount() == 0)
            return rectangle.topLeft() + QPoint(0, RoomAbove(rectangle, height, style.alignment));
        // A single line stands on the baseline of the plain texts beside it.
        const int baseline = RoomAbove(rectangle, letters.height(), style.alignment) + letters.ascent();
        const QTextLine line = layout.lineAt(0);
        // Moves the line's own baseline onto the wanted one, but never above the rectangle.
        return rectangle.topLeft() +
               QPoint(0, std::max(0, baseline - qRound(layout.position().y() + line.y() + line.ascent())));
    }

    // What a mark has to cover in the lines that are wider than that, from the beginning of a character on.
    QList<QRect> EndsOfCutLines(int width, int markWidth) const;
    QList<THtmlSpot> Spots() const;

    QSizeF intrinsicSize(QTextDocument*, int, const QTextFormat& format) override;
    void drawObject(QPainter* painter, const QRectF& rectangle, QTextDocument*, int,
                    const QTextFormat& format) override;

private:
    // A default one stands for a gap or an unknown name: its null pixmap draws nothing, and its
    // empty reference keeps it out of Spots.
    struct TPicture
    {
        QString reference;
        QPixmap pixmap;
        bool isLineIcon = false;
    };

    TPicture PictureOf(const QTextFormat& format) const;
    QString ToQtHtml(const QString& text, const THtmlRenderer::TPictureSource& pictures);

    QList<TPicture> m_pictures;  // the document names them by their numbers, and gaps "gap"
    int m_naturalWidth = 0;
};

// Qt knows neither gaps nor several pictures in one tag, and keeps a line together at no-break blanks, which
// is what all blanks are here.
QString THtmlDocument::ToQtHtml(const QString& text, const THtmlRenderer::TPictureSource& pictures)
{
    static const QRegularExpression imageTag("<img\\s[^>]*?src=\"([^\"]*)\"[^>]*>",
                                             QRegularExpression::CaseInsensitiveOption);
    static const QRegularExpression gapTag("<ind\\s+width=\"?(\\d{1,3})\"?[^>]*>",
                                           QRegularExpression::CaseInsensitiveOption);
    QString html;
    qsizetype position = 0;
    for (const QRegularExpressionMatch& tag : imageTag.globalMatch(text)) {
        html += text.mid(position, tag.capturedStart() - position);
        position = tag.capturedEnd();
        // One tag may name several pictures separated by semicolons, and each becomes a tag of its
        // own. One that the source doesn't know leaves nothing behind.
        for (const QString& reference : SplitString(tag.captured(1), ";")) {
            const QPixmap pixmap = pictures ? pictures(reference) : QPixmap();
            if (pixmap.isNull())
                continue;
            // The number is written before the picture is appended: with two pictures in the list,
            // the next is named "2" and then stands at index 2.
            html += WideFormat("<img src=\"%d\">", {m_pictures.size()});
            m_pictures += {reference, pixmap, IsLineIcon(pixmap)};
        }
    }
    html += text.mid(position);
    // Gaps are replaced last, since the loop above would take their new tags for pictures to look
    // up. The character of no width before each blank keeps several blanks in a row from being
    // merged into one.
    return html.replace(gapTag, "<img src=\"gap\" width=\"\\1\">").replace("&#160;", "&#8203; ");
}

// Can be asked for the format of ordinary text too: its picture name is empty and thus no number.
// A number out of range also gives the default picture.
THtmlDocument::TPicture THtmlDocument::PictureOf(const QTextFormat& format) const
{
    bool isNumber = false;
    const int number = format.toImageFormat().name().toInt(&isNumber);
    return isNumber ? m_pictures.value(number) : TPicture();
}

// Pictures stand on the baseline. One that is higher than the letters reaches below it like them, so that its
// middle is theirs; that part is not counted here.
QSizeF THtmlDocument::intrinsicSize(QTextDocument*, int, const QTextFormat& format)
{
    const QPixmap pixmap = PictureOf(format).pixmap;
    // A gap has a width but no height, so it doesn't make its line higher.
    if (pixmap.isNull())
        return {format.toImageFormat().width(), 0};
    const QSizeF size = pixmap.deviceIndependentSize();
    const QFontMetricsF letters(defaultFont());
    // With capitals 10 high and a descent of 4, a picture of 16 reaches 3 below the baseline and
    // 13 are returned; one of 30 would need 10, gets 4 and returns 26. One lower than the capitals
    // stands on the baseline.
    const double below = std::clamp((size.height() - letters.capHeight()) / 2, 0.0, letters.descent());
    return {size.width(), size.height() - below};
}

void THtmlDocument::drawObject(QPainter* painter, const QRectF& rectangle, QTextDocument*, int,
                               const QTextFormat& format)
{
    TPicture picture = PictureOf(format);
    // Only a light text colour has line icons tinted, to match the letters; beside darker text
    // they keep their own colours.
    if (picture.isLineIcon && textColor.lightness() > 200)
        picture.pixmap = TintLineIcon(picture.pixmap, textColor);
    // Drawn at its own size from the top left, so the part that intrinsicSize didn't count comes
    // to lie below the baseline.
    painter->drawPixmap(rectangle.topLeft().toPoint(), picture.pixmap);
}

QList<QRect> THtmlDocument::EndsOfCutLines(int width, int markWidth) const
{
    QList<QRect> ends;
    for (QTextBlock block = begin(); block.isValid(); block = block.next()) {
        const QTextLayout& layout = *block.layout();
        for (int i = 0; i < layout.lineCount(); ++i) {
            const QTextLine line = layout.lineAt(i);
            if (line.naturalTextWidth() <= width)
                continue;
            // Finds the character under the place where the mark would begin, and covers it from
            // its start. With a width of 100, a mark of 12 and a character that spans 84 to 92,
            // the rectangle goes from 84 to 100 and no half letter remains.
            const int lastCharacter = line.xToCursor(width - markWidth, QTextLine::CursorOnCharacter);
            const QRectF end(QPointF(line.cursorToX(lastCharacter), line.y()),
                             QPointF(width, line.y() + line.height()));
            ends += end.translated(layout.position()).toAlignedRect();
        }
    }
    return ends;
}

QList<THtmlSpot> THtmlDocument::Spots() const
{
    QList<THtmlSpot> spots;
    for (QTextBlock block = begin(); block.isValid(); block = block.next()) {
        for (auto part = block.begin(); !part.atEnd(); ++part) {
            const QTextCharFormat format = part.fragment().charFormat();
            const QString picture = PictureOf(format).reference;
            if (!format.isAnchor() && picture.isEmpty())
                continue;
            // A link that runs over two lines gives two spots with the same address.
            for (const QRect& rectangle : RectanglesOf(part.fragment(), block))
                spots += {rectangle, format.anchorHref(), picture};
        }
    }
    return spots;
}

// Choosing and placing the glyphs of a line takes longer than painting them.
struct THtmlRenderer::TCache
{
    // The cache owns the result; a later insertion may delete it, so it is for use at once and not
    // for keeping.
    const QStaticText& LineOf(const QString& line, const QFont& font)
    {
        QStaticText* shaped = lines.object({line, font});
        if (!shaped) {
            shaped = new QStaticText(QString(line).replace(u'\t', u' '));
            // Otherwise Qt would guess from the content whether the line is rich text, and a
            // decoded "<" could be taken for a tag.
            shaped->setTextFormat(Qt::PlainText);
            // Shapes the glyphs for this font now, so that the size read afterwards is the right
            // one.
            shaped->prepare({}, font);
            lines.insert({line, font}, shaped);
        }
        return *shaped;
    }

    QCache<TKey, THtmlDocument> documents = QCache<TKey, THtmlDocument>(keptTexts);
    QCache<std::pair<QString, QFont>, QStaticText> lines = decltype(lines)(keptTexts);
};

THtmlRenderer::THtmlRenderer() : m_cache(std::make_unique<TCache>()) {}

// Stands here because deleting the cache needs the complete TCache.
THtmlRenderer::~THtmlRenderer() = default;

void THtmlRenderer::SetPictureSource(TPictureSource pictures)
{
    m_pictures = std::move(pictures);
    // The documents hold pixmaps from the former source.
    Clear();
}

// The shaped lines may stay, as they hold neither pictures nor colours. References from DocumentOf
// are invalid afterwards.
void THtmlRenderer::Clear() { m_cache->documents.clear(); }

// The document belongs to the cache, and the reference holds until the next insertion or Clear.
// The link colour is part of the key because it is written into the document's style sheet.
THtmlDocument& THtmlRenderer::DocumentOf(const QString& text, const THtmlStyle& style)
{
    const TKey key = {text, style.font, style.linkColor.rgb(),
                      int(style.alignment & Qt::AlignHorizontal_Mask)};
    THtmlDocument* document = m_cache->documents.object(key);
    if (!document) {
        document = new THtmlDocument(text, style, m_pictures);
        m_cache->documents.insert(key, document);
    }
    return *document;
}

QSize THtmlRenderer::Size(const QString& text, const THtmlStyle& style, int maximumWidth)
{
    // A plain line reports its full width even beyond maximumWidth; shortening it is left to
    // Paint.
    if (const std::optional<QString> line = PlainLine(text, style))
        return {qCeil(m_cache->LineOf(*line, style.font).size().width()), QFontMetrics(style.font).height()};
    THtmlDocument& document = DocumentOf(text, style);
    // The height of 0 does no harm, as it affects only the returned position, which isn't used. A
    // wrapping text of 120 pixels is laid out at 80 for a maximum of 80, but at 120 for one of
    // 300.
    document.FitInto({0, 0, std::min(maximumWidth, document.NaturalWidth()), 0}, style);
    return {int(std::ceil(document.idealWidth())), int(std::ceil(document.size().height()))};
}

void THtmlRenderer::Paint(QPainter& painter, const QRect& rectangle, const QString& text,
                          const THtmlStyle& style)
{
    painter.save();
    // Set before either way of painting, since both measure with the painter's font.
    painter.setFont(style.font);
    painter.setPen(style.color);
    if (const std::optional<QString> line = PlainLine(text, style))
        PaintLine(painter, rectangle, *line, style);
    else
        PaintDocument(painter, rectangle, DocumentOf(text, style), style);
    painter.restore();
}

void THtmlRenderer::PaintLine(QPainter& painter, const QRect& rectangle, const QString& line,
                              const THtmlStyle& style)
{
    const QFontMetrics metrics = painter.fontMetrics();
    const QRect place = rectangle.adjusted(0, RoomAbove(rectangle, metrics.height(), style.alignment), 0, 0);
    const QStaticText& shaped = m_cache->LineOf(line, style.font);
    // drawStaticText neither shortens nor clips, so it serves only lines that fit in both
    // directions. The others go through drawText, which keeps to the rectangle.
    if (const qreal width = shaped.size().width();
        width <= place.width() && metrics.height() <= place.height())
        painter.drawStaticText(place.left() + RoomAtLeft(place, width, style.alignment), place.top(), shaped);
    else
        painter.drawText(place, int(style.alignment & Qt::AlignHorizontal_Mask) | Qt::TextSingleLine,
                         EllipsizeText(metrics, line, place.width()));
}

void THtmlRenderer::PaintDocument(QPainter& painter, const QRect& rectangle, THtmlDocument& document,
                                  const THtmlStyle& style)
{
    const QPoint origin = document.FitInto(rectangle, style);
    // Intersecting keeps a clip that the caller has set.
    painter.setClipRect(rectangle, Qt::IntersectClip);
    QRegion visible = rectangle;
    const QString mark = "…";
    const int markWidth = painter.fontMetrics().horizontalAdvance(mark);
    for (const QRect& end : document.EndsOfCutLines(rectangle.width(), markWidth)) {
        // The marks are drawn before their places are taken out of the clip; afterwards the
        // document can't paint its letters over them.
        painter.drawText(end.translated(origin), Qt::AlignVCenter, mark);
        visible -= end.translated(origin);
    }
    // Has to come before the translation, because the region is in the coordinates of the
    // rectangle and not of the document.
    painter.setClipRegion(visible, Qt::IntersectClip);
    painter.translate(origin);
    QAbstractTextDocumentLayout::PaintContext context;
    context.palette.setColor(QPalette::Text, style.color);
    // drawObject isn't given the palette, so the colour for tinting reaches it through this field.
    document.textColor = style.color;
    document.documentLayout()->draw(&painter, context);
}

QList<THtmlSpot> THtmlRenderer::Spots(const QRect& rectangle, const QString& text, const THtmlStyle& style)
{
    // A plain line has neither links nor pictures.
    if (PlainLine(text, style))
        return {};
    THtmlDocument& document = DocumentOf(text, style);
    const QPoint origin = document.FitInto(rectangle, style);
    QList<THtmlSpot> spots = document.Spots();
    // Brings the spots from the document's coordinates to the caller's and cuts them to the
    // rectangle. Those that lie wholly outside become empty and are dropped, so nothing hidden can
    // be hit.
    for (THtmlSpot& spot : spots)
        spot.rectangle = spot.rectangle.translated(origin) & rectangle;
    spots.removeIf([](const THtmlSpot& spot) { return spot.rectangle.isEmpty(); });
    return spots;
}

// The first match in the order of the text wins; without one the result is a default spot.
THtmlSpot THtmlRenderer::SpotAt(const QPoint& point, const QRect& rectangle, const QString& text,
                                const THtmlStyle& style)
{
    for (const THtmlSpot& spot : Spots(rectangle, text, style))
        if (spot.rectangle.contains(point))
            return spot;
    return {};
}

#include "html_renderer.moc"
