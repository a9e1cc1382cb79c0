/*
 * Supplies icons by name and draws them only when a size is asked for. A table leads from each
 * name to one of our own drawings or to a theme icon, and TPictureEngine renders that SVG in the
 * wanted size and colour and keeps the result in QPixmapCache. The shared TNamedPictureList is
 * filled from the table first, and then pictures from the theme folder replace entries of the same
 * name. Names are compared without regard to case, and GetNamedPicture answers an unknown one with
 * the picture "ImgError".
 */
#include "interface/style/named_pictures.h"

#include "foundation/files/paths.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/text.h"
#include "interface/style/looks.h"

#include <QApplication>
#include <QBuffer>
#include <QFile>
#include <QIconEngine>
#include <QImageReader>
#include <QPainter>
#include <QPixmapCache>
#include <QResource>
#include <QStandardPaths>

namespace {

// One row of the table: the name that callers ask for, and what is drawn for it.
struct TBuiltInPicture
{
    QString name;
    QString source;  // an icon of the icon theme, or after a colon one of our own drawings
};

QList<TBuiltInPicture> BuiltInPictures()
{
    // These names also decide which files of a theme folder are taken, since a file with any other
    // name is passed over. "ImgError" has to stay, because GetPicture falls back on it.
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
        {"ImgOriginalSize", "zoom-fit-best"},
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
        {"ImgRTF", ":document"},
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
        {"imgBackToLink", "edit-undo"},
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

// Each picture is drawn for 16 and for 22 pixels; every other size is made from one of the two.
QString GridFor(int size) { return QString::number(size <= 16 || size == 32 ? 16 : 22); }

// The drawing is taken by value because QBuffer needs an array that it may write to. The size is
// set before reading, so the SVG is rendered at that size and not scaled as a bitmap afterwards.
// The image is null if the reading fails.
QImage ReadSvg(QByteArray drawing, const QSize& size)
{
    QBuffer buffer(&drawing);
    QImageReader reader(&buffer, "svg");
    reader.setScaledSize(size);
    return reader.read();
}

// Blue parts of a drawing become a lighter shade of its lines; other colours mean something and stay.
QImage ReadDrawing(const QString& name, const QString& grid, const QSize& size, const QColor& color)
{
    QByteArray drawing = QResource(":/pictures/" + grid + '/' + name + ".svg").uncompressedData();
    // A light colour, with a lightness above 150, gets a darker shade instead. From #232629, whose
    // lightness is 38, mixing in 30 percent of white makes #656769.
    const QColor shade = MixColors(color, color.lightness() > 150 ? Qt::black : Qt::white, 0.3);
    // This replaces text and does not compare colours: a drawing has to spell the two exactly like
    // this, in small letters, or its parts keep their colour.
    return ReadSvg(
        drawing.replace("#232629", color.name().toLatin1()).replace("#3daee9", shade.name().toLatin1()),
        size);
}

// Always from Breeze, whose line drawings go with ours and can be given any colour.
QImage ReadThemeIcon(const QString& name, const QString& grid, const QSize& size, const QColor& color)
{
    // The first folder that has a readable file of this name wins, so the order matters where a
    // name occurs in several.
    for (const char* kind : {"actions", "places", "status", "devices"}) {
        QFile file(QStandardPaths::locate(
            QStandardPaths::GenericDataLocation,
            QString("icons/breeze/%1/%2/%3.svg").arg(QLatin1String(kind), grid, name)));
        // The name is empty if locate has found nothing.
        if (file.fileName().isEmpty() || !file.open(QIODevice::ReadOnly))
            continue;
        QImage icon = ReadSvg(file.readAll(), size);
        QPainter painter(&icon);
        // SourceIn keeps the alpha of the icon and replaces its colours, so an icon of several
        // colours ends up in one.
        painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
        painter.fillRect(icon.rect(), color);
        return icon;
    }
    // An icon that is absent from the grid of 16 is looked for in that of 22, still at the wanted
    // size. If it is absent there too, our drawing "missing" takes its place, so the method calls
    // itself once at most.
    return grid == "22" ? ReadDrawing("missing", grid, size, color) : ReadThemeIcon(name, "22", size, color);
}

// Begins the icon name of each picture that TPictureEngine paints. InColor recognises these
// pictures by it and finds their source behind it, so iconName and InColor must agree on it.
const QString markOfBuiltIn = "built-in ";

// Paints a built-in picture in one colour: the given one, else that of the palette's texts.
class TPictureEngine : public QIconEngine
{
public:
    // The source is written as in TBuiltInPicture. An invalid colour, the default, means that the
    // palette decides at each painting.
    explicit TPictureEngine(const QString& source, const QColor& color = {})
        : m_source(source),
          m_color(color)
    {}

    QIconEngine* clone() const override { return new TPictureEngine(*this); }
    QString iconName() override { return markOfBuiltIn + m_source; }

    void paint(QPainter* painter, const QRect& rect, QIcon::Mode mode, QIcon::State state) override
    {
        // The rectangle is in logical pixels, the pixmap in those of the device: 16 × 16 at a
        // density of 2 asks for 32 × 32, which keeps the lines sharp.
        const qreal density = painter->device()->devicePixelRatioF();
        painter->drawPixmap(rect, scaledPixmap(rect.size() * density, mode, state, density));
    }

    QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State state) override
    {
        return scaledPixmap(size, mode, state, 1);
    }

    // The size is in pixels of the device. The state plays no part, so a checked icon looks like
    // an unchecked one.
    QPixmap scaledPixmap(const QSize& size, QIcon::Mode mode, QIcon::State, qreal density) override
    {
        const QColor color = ColorIn(mode);
        // The key holds everything that the painting depends on, for example ":part 32x32 2
        // ff232629". The mode acts through the colour alone and needs no place of its own. After a
        // change of the palette the colour differs, so no outdated pixmap is found.
        const QString key =
            m_source + QString::asprintf(" %dx%d %g %x", size.width(), size.height(), density, color.rgb());
        QPixmap pixmap;
        if (!QPixmapCache::find(key, &pixmap)) {
            pixmap = Paint(size, density, color);
            QPixmapCache::insert(key, pixmap);
        }
        return pixmap;
    }

private:
    QColor ColorIn(QIcon::Mode mode) const
    {
        // A given colour holds in every mode, so such an icon does not turn pale when it is
        // disabled.
        if (m_color.isValid())
            return m_color;
        return QGuiApplication::palette().color(
            mode == QIcon::Disabled ? QPalette::Disabled : QPalette::Active,
            mode == QIcon::Selected ? QPalette::HighlightedText : QPalette::WindowText);
    }

    QPixmap Paint(const QSize& size, qreal density, const QColor& color) const
    {
        // At 24 pixels, a margin keeps the lines of 22 sharp.
        const int margin = size == QSize(24, 24) * density ? qRound(density) : 0;
        // At density 2, an icon of 24 has 48 pixels: the margin is 2, the area is 44, and 44 / 2 =
        // 22 picks the grid of 22.
        const QRect area = QRect({0, 0}, size).adjusted(margin, margin, -margin, -margin);
        // The grid goes by the logical size. A size of 32 takes the drawing for 16, which it
        // doubles exactly, while 48 takes the one for 22.
        const QString grid = GridFor(qRound(area.height() / density));

        QPixmap pixmap(size);
        // A new pixmap has undefined contents, and the drawing does not cover all of it.
        pixmap.fill(Qt::transparent);
        QPainter(&pixmap).drawImage(area, m_source.startsWith(u':')
                                              ? ReadDrawing(m_source.mid(1), grid, area.size(), color)
                                              : ReadThemeIcon(m_source, grid, area.size(), color));
        return pixmap;
    }

    QString m_source;
    QColor m_color;
};

TNamedPictureList& Pictures()
{
    // Built at the first call and kept until the program ends. The application object has to exist
    // by then, as its path leads to the theme folder. Files that are put there later are not
    // noticed.
    static TNamedPictureList pictures(
        ExtractFileNameWithoutExt(QCoreApplication::applicationFilePath(), false) + "theme");
    return pictures;
}

}  // namespace

QIcon GetNamedPicture(const QString& name) { return Pictures().GetPicture(name); }

// Passes by the table and the theme folder, so no file can replace this picture. A name that
// Breeze lacks gives the drawing "missing".
QIcon GetThemePicture(const QString& name) { return QIcon(new TPictureEngine(name)); }

// Recolours only what TPictureEngine paints. Other pictures, such as those from a theme folder,
// come back unchanged.
QIcon InColor(const QIcon& picture, const QColor& color)
{
    const QString name = picture.name();
    return name.startsWith(markOfBuiltIn) ? QIcon(new TPictureEngine(name.mid(markOfBuiltIn.size()), color))
                                          : picture;
}

QPixmap GetNamedGraphic(const QString& name, const QSize& size) { return GetNamedPicture(name).pixmap(size); }

// Asks FindNamedPicture, because GetPicture would answer an unknown name with the error picture.
bool NamedPictureExists(const QString& name) { return !Pictures().FindNamedPicture(name).isNull(); }

QStringList NamesOfBuiltInPictures()
{
    QStringList names;
    for (const TBuiltInPicture& picture : BuiltInPictures())
        names += picture.name;
    return names;
}

QList<QIcon> FillImageListFromNamedPictures(const QStringList& names)
{
    QList<QIcon> images;
    // An unknown name adds the error picture and is not skipped, so each icon has the same index
    // as its name.
    for (const QString& name : names)
        images.append(GetNamedPicture(name));
    return images;
}

// Unlike FillImageListFromNamedPictures, this leaves the list as it is when the name is unknown,
// and returns false.
bool AddNamedPictureToImageList(QList<QIcon>& images, const QString& name)
{
    if (!NamedPictureExists(name))
        return false;
    images.append(GetNamedPicture(name));
    return true;
}

// Replaces the entry for all later calls of GetNamedPicture. Icons that were fetched before stay
// as they were.
void SetUserAssemblyPicture(const QIcon& picture) { Pictures().AddNamedPicture("ImgBaugruppeUser", picture); }

void SetUserPartPicture(const QIcon& picture) { Pictures().AddNamedPicture("ImgBauteilUser", picture); }

QPixmap GetCILogoPicture() { return QIcon(":/pictures/start.svg").pixmap(722, 490); }

QPixmap GetCIButtonPicture() { return QIcon(":/pictures/button.svg").pixmap(161, 21); }

TNamedPictureList::TNamedPictureList(const QString& themeFolder)
{
    // The table has to come first, because the loop over the files accepts only names that are
    // already in the list.
    for (const TBuiltInPicture& picture : BuiltInPictures())
        AddNamedPicture(picture.name, QIcon(new TPictureEngine(picture.source)));

    for (const QString& fileName : ListFolder(themeFolder, "*")) {
        const QString path = themeFolder + '/' + fileName;
        const QString name = ExtractFileNameWithoutExt(fileName, true);
        if (FindNamedPicture(name).isNull())
            continue;
        const QIcon picture(path);
        // Rendering it once on trial shows whether the file can be used. If it cannot, the
        // built-in picture stays and the failure is logged.
        if (picture.pixmap(16).isNull())
            LogFailure(path + " is damaged or no picture");
        else
            AddNamedPicture(name, picture);
    }
}

void TNamedPictureList::AddNamedPicture(const QString& name, const QIcon& picture)
{
    // The upper-case name is the key here and in FindNamedPicture, so both have to convert it
    // alike. An entry with the same key is replaced.
    m_pictures[WideUpperCase(name)] = picture;
}

QIcon TNamedPictureList::FindNamedPicture(const QString& name) const
{
    // Gives a null icon for an unknown name and adds no entry for it.
    return m_pictures.value(WideUpperCase(name));
}

QIcon TNamedPictureList::GetPicture(const QString& name) const
{
    const QIcon picture = FindNamedPicture(name);
    return picture.isNull() ? FindNamedPicture("ImgError") : picture;
}
