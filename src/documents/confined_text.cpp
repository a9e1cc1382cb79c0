/*
 * Loads an HTML or plain text file into a Qt text document that answers Qt's requests for pictures
 * itself. The constructor decodes the bytes, checks the layout limits, fills the document, tidies
 * it and then notes the positions of anchors and pictures. FitPictures sets the picture sizes from
 * these notes and can be repeated for another zoom or width. It shares m_shownSizes with
 * ShownPicture, which loadResource calls when the layout or the painting asks for a picture.
 */
#include "documents/confined_text.h"

#include "documents/document_files.h"
#include "documents/html/browser_html.h"
#include "documents/html/hidden_text.h"
#include "documents/html/html_tag.h"
#include "documents/html/legible_text.h"
#include "documents/html/symbol_text.h"
#include "foundation/system/errors.h"
#include "foundation/text/encodings.h"
#include "imaging/html_loading.h"
#include "interface/style/html_limits.h"
#include "pictures/picture_codecs.h"
#include "pictures/svg/svg_picture.h"

#include <QBuffer>
#include <QFontDatabase>
#include <QImageReader>
#include <QRegularExpression>
#include <QStringDecoder>
#include <QTextBlock>
#include <QTextTable>

namespace {

constexpr double longestPictureSide = 30'000;
constexpr double longestSvgSide = 4000;
const QString readingStyle =
    "p, li { line-height: 125%; } li { margin-bottom: 4px; } a[href] { color: #17659f; }";

QString DecodeText(const QByteArray& bytes, bool isHtml)
{
    // A byte order mark decides before all else. Next comes valid UTF-8, which includes plain
    // ASCII, and only then the guess by the kind of file.
    if (const std::optional<QStringConverter::Encoding> marked = QStringConverter::encodingForData(bytes))
        return QStringDecoder(*marked).decode(bytes);
    // No text in Windows-1252 with umlauts happens to be good UTF-8.
    if (QByteArrayView(bytes).isValidUtf8())
        return Utf8ToWide(bytes);
    return isHtml ? DecodeHtml(bytes) : Cp1252ToWide(bytes);
}

// From where a page counts its links, when it says so
QUrl BaseOf(const QString& html)
{
    // The possessive quantifier gives nothing back, so a tag that is never closed fails without
    // retries at each shorter length.
    static const QRegularExpression base("<base\\b[^>]*+>", QRegularExpression::CaseInsensitiveOption);
    return QUrl(AttributeOf(base.match(html).captured(), "href"));
}

// An SVG drawing gets none of the files that it names.
QImage PaintSvg(const QByteArray& bytes)
{
    QString error;
    const std::optional<TSvgPicture> drawing = TSvgPicture::Load(bytes, error);
    if (!drawing)
        return {};
    // Only shrinks: 8000 x 2000 is bounded to 4000 x 2000 and, with its proportions kept, becomes
    // 4000 x 1000. A smaller drawing keeps its size.
    const QSizeF size = drawing->Size().scaled(drawing->Size().boundedTo({longestSvgSide, longestSvgSide}),
                                               Qt::KeepAspectRatio);
    // A very flat drawing can round to a height of 0, and an image needs at least one pixel each
    // way.
    return drawing->RenderPart({{}, drawing->Size()}, size.toSize().expandedTo({1, 1}), Qt::transparent);
}

// Without a picture, Qt would go and look for the file itself.
QImage PictureOrBlank(const QByteArray& bytes)
{
    if (const QImage picture = ReadPicture(bytes).image; !picture.isNull())
        return picture;
    if (const QImage picture = bytes.isEmpty() ? QImage() : PaintSvg(bytes); !picture.isNull())
        return picture;
    QImage blank(1, 1, QImage::Format_ARGB32);
    blank.fill(Qt::transparent);
    return blank;
}

// 0, the picture's own, for a length that makes no sense
double SideOf(double wanted) { return wanted >= 1 && wanted <= longestPictureSide ? wanted : 0; }

// A photo tells its size at once, and its pixels only after a tenth of a second.
QSize QuickSize(QByteArray bytes)
{
    // An empty size tells SizeOf to decode the whole picture instead.
    const TPictureFormat format = FindPictureFormat(bytes);
    if (format != TPictureFormat::Jpeg && format != TPictureFormat::Png)
        return {};
    QBuffer buffer(&bytes);
    const QImageReader reader(&buffer);
    // The reader tells the size before a stored rotation is applied, so width and height could be
    // swapped. Such a picture has to be decoded.
    return reader.transformation() == QImageIOHandler::TransformationNone ? reader.size() : QSize();
}

QImage Kept(QCache<QUrl, QImage>& pictures, const QUrl& name, const std::function<QImage()>& make)
{
    if (const QImage* kept = pictures.object(name))
        return *kept;
    const QImage picture = make();
    // The cache owns the new image and may delete it at once if it costs more than the cache
    // holds. That is why the local copy, which shares the pixels, is returned and not the pointer.
    pictures.insert(name, new QImage(picture), picture.sizeInBytes());
    return picture;
}

}  // namespace

TConfinedText::TConfinedText(const TDocumentFolder& document) : m_document(document)
{
    const QString& fileName = document.FileName();
    // The edits below and those of FitPictures would otherwise pile up as undo steps.
    setUndoRedoEnabled(false);
    const bool isHtml = GetDocumentKind(fileName) == TDocumentKind::Html;
    const QString text = DecodeText(ReadDocumentBytes(fileName, document.Password()), isHtml);
    if (isHtml) {
        // Qt applies the default style sheet only to HTML that is set afterwards.
        setDefaultStyleSheet(readingStyle);
        const auto readSheet = [this](const QUrl& file) { return DecodeText(ReadLinkedFile(file), false); };
        // Must come before ToQtHtml, which is given this base and reads the style sheets through
        // m_document.
        m_document.SetBase(BaseOf(text));
        const QString html = ToQtHtml(text, m_document.Base(), readSheet);
        // Asked before setHtml, so that a page beyond the limits costs no parsing or layout.
        if (!CanLayOutHtml(html))
            throw NqException(DocumentForBrowserText(fileName));
        setHtml(html);
        RemoveHidden(*this);
        ReplaceSymbolFonts(*this);
        // Changes the length of the text, so it has to run before FindAnchorsAndPictures notes
        // positions.
        DescribeMissingPictures();
        KeepTextLegible(*this);
        FindAnchorsAndPictures();
        FitPictures(1, int(longestPictureSide), 1);  // else the layout would read them all once more
        // The source has markup, but neither text nor pictures came of it, as with a page that
        // only a script would fill.
        m_isForBrowser = text.contains(u'<') && m_pictures.isEmpty() && toPlainText().trimmed().isEmpty();
    } else {
        if (!CanLayOutText(text))
            throw NqException(DocumentTooLargeText(fileName));
        setDefaultFont(QFontDatabase::systemFont(QFontDatabase::FixedFont));  // its tables are made of blanks
        setPlainText(text);
    }
}

QByteArray TConfinedText::ReadLinkedFile(const QUrl& link) const
{
    // Data links carry their content and are decoded here without asking the folder. In
    // "data:image/png;base64,AAAA" the comma is at 21, the 21 characters before it end with
    // ";base64", and the body starts at 22.
    if (link.scheme() == "data") {
        const QByteArray data = link.toEncoded();
        const qsizetype comma = std::max<qsizetype>(0, data.indexOf(','));
        const QByteArray body =
            QByteArray::fromPercentEncoding(data.sliced(std::min(comma + 1, data.size())));
        // Percent signs are decoded first, since characters of the base64 text such as + and = may
        // be written as %2B and %3D.
        return data.first(comma).endsWith(";base64") ? QByteArray::fromBase64(body) : body;
    }
    // A file that can't be had gives no bytes, which PictureOrBlank turns into a transparent
    // pixel.
    return m_document.ReadLinkedFile(link).value_or(QByteArray());
}

QVariant TConfinedText::loadResource(int type, const QUrl& name)
{
    // Other kinds, such as style sheets, get an empty answer. The base class isn't asked, as it
    // could read files on its own.
    return type == ImageResource ? ShownPicture(name) : QVariant();
}

QImage TConfinedText::WholePicture(const QUrl& name)
{
    return Kept(m_wholePictures, name, [&] { return PictureOrBlank(ReadLinkedFile(name)); });
}

// Painting would drop pixels, and with them the thin lines of a drawing.
QImage TConfinedText::ShownPicture(const QUrl& name)
{
    return Kept(m_shownPictures, name, [&] {
        const QImage whole = WholePicture(name);
        // A picture that FitPictures hasn't sized yet has an invalid size here, which counts as
        // empty, so it is handed out whole. So is one that would have to grow.
        const QSize size = m_shownSizes.value(name);
        if (size.isEmpty() || size.width() >= whole.width() || size.height() > whole.height())
            return whole;
        return whole
            .convertedTo(QImage::Format_ARGB32_Premultiplied)  // one bit a pixel would stay one
            .scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    });
}

// Puts the alternative texts in the place of missing pictures.
void TConfinedText::DescribeMissingPictures()
{
    // The cursors are collected first because inserting text would upset the iteration over the
    // fragments. Cursors move along with edits, so the later ones still select their pictures.
    QList<QTextCursor> missing;
    for (QTextBlock block = begin(); block.isValid(); block = block.next())
        for (QTextBlock::iterator piece = block.begin(); !piece.atEnd(); ++piece) {
            const QTextFragment fragment = piece.fragment();
            const QTextImageFormat picture = fragment.charFormat().toImageFormat();
            const QUrl file(picture.name());
            if (!picture.hasProperty(QTextFormat::ImageAltText) || file.scheme() == "data" ||
                !m_document.FileOf(file).isEmpty())
                continue;
            QTextCursor cursor(this);
            cursor.setPosition(fragment.position());
            cursor.setPosition(fragment.position() + fragment.length(), QTextCursor::KeepAnchor);
            missing += cursor;
        }
    for (QTextCursor& cursor : missing) {
        // The cursor stands at the end of its selection, so this is the format of the picture
        // before it. Object type and image name must go, or the inserted text would still count as
        // a picture.
        QTextCharFormat format = cursor.charFormat();
        const QString text = format.stringProperty(QTextFormat::ImageAltText);
        format.setObjectType(QTextFormat::NoObject);
        format.clearProperty(QTextFormat::ImageName);
        cursor.insertText(text, format);
    }
}

void TConfinedText::FindAnchorsAndPictures()
{
    for (QTextBlock block = begin(); block.isValid(); block = block.next()) {
        for (const QString& names : block.charFormat().anchorNames())
            for (const QString& name : names.split(anchorSeparator))
                m_anchors.insert(name, block.position());
        for (QTextBlock::iterator piece = block.begin(); !piece.atEnd(); ++piece) {
            const QTextFragment fragment = piece.fragment();
            // A name that is already known keeps its earlier position.
            for (const QString& name : fragment.charFormat().anchorNames())
                m_anchors.insert(name, m_anchors.value(name, fragment.position()));
            if (!fragment.charFormat().isImageFormat())
                continue;
            const QTextImageFormat picture = fragment.charFormat().toImageFormat();
            const bool isInTable = QTextCursor(block).currentTable();  // its columns have no width yet
            // A negative width stands for a percentage: -50 gives a share of 0.5. A width in
            // pixels gives 0, which means no share.
            const double share = isInTable ? 0 : std::max(0.0, -picture.width() / 100);
            // Equal pictures side by side form one fragment, yet each has a character of its own
            // to be sized.
            for (int offset = 0; offset < fragment.length(); ++offset)
                m_pictures += {fragment.position() + offset, SizeOf(picture), share};
        }
    }
}

QSizeF TConfinedText::SizeOf(const QTextImageFormat& picture)
{
    const QSizeF wanted(SideOf(picture.width()), SideOf(picture.height()));
    // Both sides are given, so the file needn't be read, and its proportions may be overridden.
    if (!wanted.isEmpty())
        return wanted;
    const QUrl name(picture.name());
    QSizeF own = QuickSize(ReadLinkedFile(name));
    if (own.isEmpty())
        own = WholePicture(name).size();
    // The missing side is 0 and follows from the proportions: 400 x 300 with a wanted width of 200
    // becomes 200 x 150. Without expanding it would shrink to nothing. The result is never empty,
    // which lets FitPictures divide by the width.
    return wanted.width() > 0 || wanted.height() > 0 ? own.scaled(wanted, Qt::KeepAspectRatioByExpanding)
                                                     : own;
}

std::optional<int> TConfinedText::FindAnchor(const QString& name) const
{
    // No value means an unknown name, as 0 is a valid position.
    return m_anchors.contains(name) ? std::optional(m_anchors[name]) : std::nullopt;
}

// Starts from the sizes noted in m_pictures, not from those last set, so repeated calls don't add
// up. The positions stay valid because only formats change.
void TConfinedText::FitPictures(double zoom, int widest, double density)
{
    QHash<QUrl, QSize> largestUses;
    QTextCursor cursor(this);
    cursor.beginEditBlock();
    for (const TPicture& picture : std::as_const(m_pictures)) {
        cursor.setPosition(picture.position);
        cursor.movePosition(QTextCursor::NextCharacter, QTextCursor::KeepAnchor);
        QTextImageFormat format = cursor.charFormat().toImageFormat();
        const double fitting = widest / picture.size.width();
        // At widest 400 and zoom 1, a picture of 800 x 600 has a fitting of 0.5 and becomes 400 x
        // 300. With a share of 0.25 it becomes 100 x 75, a quarter of the width whatever the zoom.
        const QSizeF size =
            picture.size * (picture.share > 0 ? picture.share * fitting : std::min(zoom, fitting));
        format.setWidth(size.width());
        format.setHeight(size.height());
        cursor.setCharFormat(format);
        QTextBlockFormat tight;  // the space between lines would grow with the picture
        tight.setLineHeight(0, QTextBlockFormat::SingleHeight);
        cursor.mergeBlockFormat(tight);
        // A picture used several times is kept once, in pixels for its largest use. At density 2 a
        // width of 100 asks for 200 pixels.
        QSize& largest = largestUses[QUrl(format.name())];
        largest = largest.expandedTo((size * density).toSize());
    }
    // Only scaled copies whose size has changed are dropped. The whole pictures stay cached, so
    // scaling again needn't read the file while they are there.
    for (const auto& [name, size] : largestUses.asKeyValueRange())
        if (m_shownSizes.value(name) != size)
            m_shownPictures.remove(name);
    // Must be set before the edit block ends, because the layout then may ask for pictures, and
    // ShownPicture looks up their sizes here.
    m_shownSizes = largestUses;
    cursor.endEditBlock();
}
