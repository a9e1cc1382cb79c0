/*
 * Hands out icons by name and paints the built-in ones to suit the current palette. The list
 * behind it is made at the first request: it takes in the built-in pictures, then lets the files
 * of a theme folder replace those whose names it knows. A built-in icon is no more than a source
 * until it is drawn; then its engine looks into Qt's pixmap cache and, finding nothing, reads a
 * drawing from the resources or an icon of the icon theme. The functions that take a name share
 * this one list, so a replaced picture shows at the next request.
 */
#include "interface/named_pictures.h"

#include "foundation/paths.h"
#include "foundation/text.h"

#include <QApplication>
#include <QBuffer>
#include <QIconEngine>
#include <QImageReader>
#include <QPainter>
#include <QPixmapCache>
#include <QResource>
#include <QStandardPaths>
#include <QStyle>
#include <QStyleOption>

namespace {

struct TBuiltInPicture
{
    QString name;
    QString source;  // an icon of the icon theme, or after a colon one of our own drawings
};

// The names here are also the ones that a theme folder can replace. Several names may share a
// source, and then share the cached pixmaps too, as the cache key holds the source and not the
// name.
QList<TBuiltInPicture> BuiltInPictures()
{
    return {
        // parts and assemblies
        {"ImgBauteil", ":part"},
        {"ImgBauteilUser", ":part"},
        {"imgButtonMaterial", ":part"},
        {"imgMaterialEdit", ":part_edit"},
        {"ImgBaugruppe", ":assembly"},
        {"ImgBaugruppeUser", ":assembly"},
        {"imgBaugruppenEdit", ":assembly_edit"},
        {"imgUsage", ":where_used"},
        {"imgUsageReverse", ":consists_of"},
        {"imgTeilekatalog", ":catalogue"},
        {"imgHistory", "clock"},
        {"ImgRelatedInfo", "documentinfo"},
        {"imgUpdate", ":updated"},
        {"imgShopBasket", ":basket"},
        {"imgShopBasketBig", ":basket"},

        // drawings and their hotspots
        {"imgAddZeichnung", ":drawing_add"},
        {"imgZeichnungEdit", ":drawing_edit"},
        {"imgHotspotSmall", ":hotspot"},
        {"imgHotspotGlyph", ":hotspot"},
        {"imgPartlistDown", ":list_below"},
        {"imgPartlistRight", ":list_right"},
        {"imgShowOnlyItemsOnImage", ":only_on_drawing"},
        {"imgPreview", "view-list-icons"},
        {"imgZoomPlus", ":zoom_in"},
        {"imgZoomMinus", ":zoom_out"},
        {"imgMouseZoom", ":zoom_area"},
        {"ImgOriginalSize", ":zoom_original"},
        {"imgPan", "transform-browse"},
        {"Img2DView", ":view_2d"},
        {"Img3DView", ":view_3d"},
        {"ImgSemiTrans", ":semi_transparent"},
        {"ImgFocus", "zoom-fit-selection"},
        {"ImgHideSelected", "view-hidden"},
        {"ImgAnimBack", "media-skip-backward"},
        {"ImgAnimStop", "media-playback-stop"},
        {"ImgAnimPause", "media-playback-pause"},
        {"ImgAnimPlay", "media-playback-start"},

        // documents, chapters and notes
        {"ImgDoku", ":document"},
        {"imgDokuNone", ":document_none"},
        {"imgDokuBig", "documentation"},
        {"imgBasisDokuEdit", ":document_edit"},
        {"imgDokuLinkEdit", ":document_link_edit"},
        {"imgKapitelEdit", ":chapter_edit"},
        {"imgBookClose", ":book_closed"},
        {"imgBookOpen", ":book_open"},
        {"imgBookLeaf", ":sheet"},
        {"imgBookCloseWithLeaf", ":book_closed_sheet"},
        {"imgBookOpenWithLeaf", ":book_open_sheet"},
        {"imgFolderClose", "folder"},
        {"imgFolderOpen", "folder-open"},
        {"imgFolderLeaf", ":sheet"},
        {"ImgImage", "viewimage"},
        {"ImgRTF", "x-office-document"},
        {"ImgLink", "link"},
        {"ImgBrokenLink", "remove-link"},
        {"imgNotiz", ":note"},
        {"imgNotizEdit", ":note_edit"},
        {"ImgNoteImageNote", ":note_picture"},
        {"ImgNoteAnlagen", "mail-attachment"},
        {"ImgNoteSend", "mail-send"},
        {"ImgNoteSended", "mail-signed-verified"},
        {"ImgMailNew", "mail-message-new"},
        {"ImgPostSquare", "mail-mark-unread"},

        // moving about
        {"imgBack", "go-previous"},
        {"imgBackBig", "go-previous"},
        {"imgBackModul", "arrow-left-double"},
        {"imgForward", "go-next"},
        {"imgForwardBig", "go-next"},
        {"imgForwardModul", "arrow-right-double"},
        {"imgParentModul", "go-up"},
        {"imgUebersicht", "go-top"},
        {"imgButtonUp", "go-up"},
        {"imgButtonDown", "go-down"},
        {"imgHauptauswahlBig", "go-home"},
        {"imgShowTree", "view-list-tree"},
        {"imgDock", ":dock"},
        {"imgUndock", ":undock"},
        {"imgDockRight", ":dock_right"},
        {"imgDockBottom", ":dock_bottom"},
        {"imgDockFloat", ":dock_float"},

        // searching and changing
        {"imgSearch", "edit-find"},
        {"ImgSearchMed", "edit-find"},
        {"imgSearchBig", "edit-find"},
        {"imgFilter", "view-filter"},
        {"imgColFilterEnabled", "view-filter"},
        {"imgColFilterActive", ":filter_active"},
        {"imgIndexes", "view-table-of-contents-ltr"},
        {"imgSelect", "edit-select"},
        {"imgPrinter", "document-print"},
        {"imgPrinterBig", "document-print"},
        {"imgPrintPreview", "document-print-preview"},
        {"imgCopy", "edit-copy"},
        {"imgToClipboard", ":to_clipboard"},
        {"imgFromClipBoard", "edit-paste"},
        {"imgBearbeiten", "document-edit"},
        {"imgSmallEdit", "document-edit"},
        {"imgSmallNew", "document-new"},
        {"imgSmallSave", "document-save"},
        {"imgSmallDelete", "edit-delete"},
        {"imgSmallDeleteSm", "edit-clear"},
        {"imgSmallDefaults", "edit-reset"},
        {"imgSmallCancel", "dialog-cancel"},
        {"imgCancel", "dialog-cancel"},
        {"ImgOk", "dialog-ok-apply"},
        {"ImgPlus", "list-add"},
        {"ImgMinus", "list-remove"},
        {"imgButtonGlyph", ":dots"},
        {"ImgDbBtn", "server-database"},
        {"ImgTableFieldIcon", ":table_fields"},  // five side by side, 80 × 16 pixels
        {"imgAccountLedgers", "view-financial-account"},
        {"imgImExport", ":import_export"},
        {"ImgTransferIncoming", "download"},
        {"ImgTransferOutgoing", "cloud-upload"},

        // marks and grounds
        {"ImgBoolFalse", ":cross"},
        {"ImgBoolTrue", ":check_mark"},
        {"ImgBoolFalseCb", ":check_box"},
        {"ImgBoolTrueCb", ":check_box_checked"},
        {"ImgBoolFalsePoint", ":point"},
        {"ImgBoolTruePoint", ":point_filled"},
        {"ImgMemoReadOnly", "object-locked"},
        {"ImgGreenMarker", ":marker"},
        {"ImgError", ":missing"},
        {"ImgLeer", ":empty"},
        {"ImgDummyHeight", ":empty"},
        {"ImgHorzStrich", ":line"},
        {"bgMain", ":background"},
        {"imgLogoTellmar", ":logo"},
    };
}

// Each drawing exists for 16 and for 22 pixels; every other size is made from one of the two.
QImage ReadDrawing(const QString& name, const QSize& size, bool hasLightLines)
{
    // Only the height decides, so a strip of 80 × 16 pixels counts as 16. Heights of 32 and 48 use
    // the drawings for 16; 22 and 44, like all that is no multiple of 16, use those for 22.
    const QString grid = QString::number(size.height() % 16 == 0 ? 16 : 22);
    // An unknown name gives no data, the reader then returns a null image, and the picture stays
    // transparent.
    QByteArray drawing = QResource(":/pictures/" + grid + '/' + name + ".svg").uncompressedData();
    // This changes the text of the SVG, so it has to happen before the reader sees it. The colour
    // must be written in just this way, in small letters, or the lines stay dark.
    if (hasLightLines)
        drawing.replace("#232629", "#eff0f1");  // the colours of texts, as in the icon theme
    QBuffer buffer(&drawing);
    QImageReader reader(&buffer, "svg");
    // Set before reading, so that the lines are drawn at this size and not stretched as pixels
    // afterwards.
    reader.setScaledSize(size);
    return reader.read();
}

// The icon theme has dark lines, and a twin with light ones.
QPixmap ReadThemeIcon(const QString& name, const QSize& size, qreal density, bool hasLightLines)
{
    // The theme name holds for the whole application. It is borrowed for this one icon and set
    // back, or the program's other theme icons would change as well.
    const QString themeOfDesktop = QIcon::themeName();
    QIcon::setThemeName(hasLightLines ? QString("breeze-dark") : QString("breeze"));
    // The pixmap is made while the borrowed theme is still set, as a theme icon finds its files
    // late. The size comes in device pixels but is asked for in logical ones: 44 at a density of 2
    // is an icon of 22 with doubled pixels. A name that the theme lacks gives the picture for
    // missing ones.
    const QPixmap icon =
        QIcon::fromTheme(name, QIcon(":/pictures/16/missing.svg")).pixmap(size / density, density);
    QIcon::setThemeName(themeOfDesktop);
    return icon;
}

// Paints a built-in picture in the colours of the palette.
class TPictureEngine : public QIconEngine
{
public:
    explicit TPictureEngine(const QString& source) : m_source(source) {}

    // A copy needs nothing but the source, because the finished pixmaps lie in the cache of the
    // application.
    QIconEngine* clone() const override { return new TPictureEngine(*this); }

    void paint(QPainter* painter, const QRect& rect, QIcon::Mode mode, QIcon::State state) override
    {
        // The rectangle is in logical pixels. For 24 × 24 at a density of 2 a pixmap of 48 × 48 is
        // made and fitted into the rectangle, so each of its pixels meets one of the screen.
        const qreal density = painter->device()->devicePixelRatioF();
        painter->drawPixmap(rect, scaledPixmap(rect.size() * density, mode, state, density));
    }

    QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State state) override
    {
        return scaledPixmap(size, mode, state, 1);
    }

    // The size is in device pixels. The state has no influence: a picture looks the same switched
    // on or off.
    QPixmap scaledPixmap(const QSize& size, QIcon::Mode mode, QIcon::State, qreal density) override
    {
        const QPalette palette = QGuiApplication::palette();
        // The key holds all that the result depends on; whatever else comes to influence the
        // painting must be added here. A changed palette has another cache key, so pictures in the
        // old colours are not found again and needn't be removed.
        const QString key = m_source + QString::asprintf(" %dx%d %g %d %lld", size.width(), size.height(),
                                                         density, int(mode), palette.cacheKey());
        QPixmap pixmap;
        if (QPixmapCache::find(key, &pixmap))
            return pixmap;
        // Light text means a dark ground, which needs light lines: white has a lightness of 255
        // and black of 0. A selected picture lies on the highlight, so there the colour of
        // highlighted text decides.
        const auto text = mode == QIcon::Selected ? QPalette::HighlightedText : QPalette::WindowText;
        pixmap = Paint(size, density, palette.color(text).lightness() > 127);
        // Only the disabled look comes from the style. The selected one is done already by the
        // choice of the lines.
        if (mode == QIcon::Disabled) {
            QStyleOption option;
            option.palette = palette;
            pixmap = QApplication::style()->generatedIconPixmap(mode, pixmap, &option);
        }
        QPixmapCache::insert(key, pixmap);
        return pixmap;
    }

private:
    QPixmap Paint(const QSize& size, qreal density, bool hasLightLines) const
    {
        // Toolbars show 24 pixels, the icon theme draws for 22: with a margin the lines stay sharp.
        const int margin = size == QSize(24, 24) * density ? qRound(density) : 0;
        // The margin is taken off at both sides: 24 pixels leave 22, and 48 at a density of 2
        // leave 44, twice the 22 that the icon was drawn for. Other sizes fill the whole pixmap.
        const QRect area = QRect({0, 0}, size).adjusted(margin, margin, -margin, -margin);

        QPixmap pixmap(size);
        // A new pixmap has undefined content, and the margin and the gaps between the lines are
        // not painted over.
        pixmap.fill(Qt::transparent);
        QPainter painter(&pixmap);
        if (m_source.startsWith(u':'))
            painter.drawImage(area, ReadDrawing(m_source.mid(1), area.size(), hasLightLines));
        else
            painter.drawPixmap(area, ReadThemeIcon(m_source, area.size(), density, hasLightLines));
        return pixmap;
    }

    QString m_source;
};

// Made at the first call, which therefore has to come after the QApplication is created. The theme
// folder is read just this once; files put there later have no effect until the next start.
TNamedPictureList& Pictures()
{
    static TNamedPictureList pictures(
        ExtractFileNameWithoutExt(QCoreApplication::applicationFilePath(), false) + "theme");
    return pictures;
}

}  // namespace

// An unknown name gives the picture for missing ones, so the caller needs no check of its own.
QIcon GetNamedPicture(const QString& name) { return Pictures().GetPicture(name); }

QPixmap GetNamedGraphic(const QString& name, const QSize& size) { return GetNamedPicture(name).pixmap(size); }

// Asks for the entry itself, since GetPicture would answer with the picture for missing ones.
bool NamedPictureExists(const QString& name) { return !Pictures().FindNamedPicture(name).isNull(); }

// In the spelling and order of the table. Theme files add no names, so these are all that the list
// is filled with.
QStringList NamesOfBuiltInPictures()
{
    QStringList names;
    for (const TBuiltInPicture& picture : BuiltInPictures())
        names += picture.name;
    return names;
}

// Gives one icon for each name, unknown ones included, so that an index into the names fits the
// images too.
QList<QIcon> FillImageListFromNamedPictures(const QStringList& names)
{
    QList<QIcon> images;
    for (const QString& name : names)
        images.append(GetNamedPicture(name));
    return images;
}

// Unlike FillImageListFromNamedPictures, this leaves the images as they are when the name is
// unknown.
bool AddNamedPictureToImageList(QList<QIcon>& images, const QString& name)
{
    if (!NamedPictureExists(name))
        return false;
    images.append(GetNamedPicture(name));
    return true;
}

// Replaces the entry until the program ends. Icons handed out earlier are copies and keep the old
// picture; a null icon makes later requests fall back to the picture for missing ones.
void SetUserAssemblyPicture(const QIcon& picture) { Pictures().AddNamedPicture("ImgBaugruppeUser", picture); }

void SetUserPartPicture(const QIcon& picture) { Pictures().AddNamedPicture("ImgBauteilUser", picture); }

// Read straight from the resources, past the list, so a theme folder can't replace it.
QPixmap GetCILogoPicture() { return QIcon(":/pictures/start.svg").pixmap(722, 490); }

QPixmap GetCIButtonPicture() { return QIcon(":/pictures/button.svg").pixmap(161, 21); }

TNamedPictureList::TNamedPictureList(const QString& themeFolder)
{
    // These have to come first: the loop below accepts a file only if its name is known by then.
    // The icon owns the engine it is given.
    for (const TBuiltInPicture& picture : BuiltInPictures())
        AddNamedPicture(picture.name, QIcon(new TPictureEngine(picture.source)));

    for (const QString& fileName : ListFolder(themeFolder, "*")) {
        const QString path = themeFolder + '/' + fileName;
        const QString name = ExtractFileNameWithoutExt(fileName, true);
        // Files that belong to no picture are passed over without a word, so others may lie in the
        // folder.
        if (FindNamedPicture(name).isNull())
            continue;
        const QIcon picture(path);
        // An icon made from a path tells nothing about the file until it is drawn, hence the trial
        // with 16 pixels. After a failure the built-in picture stays in place.
        if (picture.pixmap(16).isNull())
            qWarning("%ls is damaged or no picture", qUtf16Printable(path));
        else
            AddNamedPicture(name, picture);
    }
}

void TNamedPictureList::AddNamedPicture(const QString& name, const QIcon& picture)
{
    // Storing and finding must change the name in the same way, or entries are lost. An existing
    // entry is overwritten.
    m_pictures[WideUpperCase(name)] = picture;
}

QIcon TNamedPictureList::FindNamedPicture(const QString& name) const
{
    // Gives a null icon for an unknown name and, unlike the square brackets, adds no entry for it.
    return m_pictures.value(WideUpperCase(name));
}

QIcon TNamedPictureList::GetPicture(const QString& name) const
{
    const QIcon picture = FindNamedPicture(name);
    // The table has an entry for ImgError, and a theme file can replace but not remove it.
    return picture.isNull() ? FindNamedPicture("ImgError") : picture;
}
