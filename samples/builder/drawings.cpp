/*
 * Makes the drawings of the pool from the recipes in drawings.tsv and stores them with their
 * hotspots. For each recipe FillPool has a sheet made, either an exploded view of one drawing or
 * an overview of several, and hands it to Store. Both kinds give the same TSheet, a finished image
 * file with a box for each position, so Store treats them alike. The parts lists must be in the
 * database before, since overviews take their positions and names from there.
 */
#include "builder/sample_pictures.h"
#include "builder/steps.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "database/records/pool_records.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"

#include <QPainter>
#include <QRegularExpression>
#include <QTemporaryDir>

namespace {

constexpr QSize pageSize(1600, 1100);
constexpr double svgHotspotScale = 1000;  // LINKS holds the places in SVG drawings as thousandths
// The first group is the id by which the box is found in the drawing, the second the text shown,
// which becomes the position. The id must be the first attribute.
const QRegularExpression calloutElement(R"re(<text id="(callout-[^"]+)"[^>]*>([^<]*)</text>)re");

struct TSheetHotspot
{
    QString position;
    QRectF box;
};

struct TSheet
{
    QByteArray file;
    std::vector<TSheetHotspot> hotspots;
};

void StartWriting(QPainter& painter, int pixelSize)
{
    QFont font("Noto Sans");
    // In pixels, so that the size in the image does not depend on the resolution of a screen.
    font.setPixelSize(pixelSize);
    font.setStyleStrategy(QFont::NoSubpixelAntialias);
    painter.setFont(font);
    painter.setPen(QColor(0x1d, 0x23, 0x29));
}

TSheet MakeExplodedView(const TSamples& samples, const TArvRecord& recipe)
{
    const QString format = recipe.GetValue("format");
    // One factor serves image and hotspots, so that they fit together. A callout at 12.5 lands at
    // 12500 in SVG, at 25 in "tif" and at 15.625 in other formats, which MakeHotSpot rounds to 16.
    const double scale = format == "svg" ? svgHotspotScale : format == "tif" ? 2 : 1.25;
    TSheet sheet = {ReadDrawing(samples, recipe.GetValue("drawing")), {}};
    const TSvgPicture picture = LoadSvg(sheet.file);
    for (const QRegularExpressionMatch& callout : calloutElement.globalMatch(QString::fromUtf8(sheet.file))) {
        // A callout without a box makes value() throw, so that no hotspot goes missing unnoticed.
        const QRectF box = picture.ElementBox(callout.captured(1)).value();
        sheet.hotspots.push_back({callout.captured(2), {box.topLeft() * scale, box.size() * scale}});
    }
    // An SVG stays as it was read, and gets no title painted on it.
    if (format == "svg")
        return sheet;

    QImage image = Render(picture, scale);
    QPainter painter(&image);
    StartWriting(painter, qRound(32 * scale));
    painter.drawText(QPointF(32, 56) * scale, recipe.GetValue("title"));
    painter.end();
    sheet.file = EncodePicture(image, format);
    return sheet;
}

// A sheet of small drawings side by side, a card for each position.
class TOverviewMaker
{
public:
    TOverviewMaker(const TSamples& samples, TArvDbs& dbs) : m_samples(samples), m_dbs(dbs) {}

    TSheet Make(const TArvRecord& recipe);

private:
    const TSvgPicture& WithoutCallouts(const QString& drawing);

    const TSamples& m_samples;
    TArvDbs& m_dbs;
    // Each drawing is loaded once, however many overviews show it. A map keeps its elements in
    // place as it grows, so the references given out stay valid.
    std::map<QString, TSvgPicture> m_drawings;
};

const TSvgPicture& TOverviewMaker::WithoutCallouts(const QString& drawing)
{
    if (!m_drawings.contains(drawing)) {
        QByteArray svg = ReadDrawing(m_samples, drawing);
        // Hides the whole group of callouts, whose numbers belong to another parts list than the
        // overview's.
        m_drawings.emplace(drawing, LoadSvg(svg.replace(R"(<g id="callouts")", R"(<g display="none")")));
    }
    return m_drawings.at(drawing);
}

TSheet TOverviewMaker::Make(const TArvRecord& recipe)
{
    const QStringList drawings = recipe.GetValue("drawing").split(u' ');
    const QString language = recipe.GetValue(POOL::P_SPRACH);
    // The first drawing belongs to the first row of the parts list, the second to the second. The
    // list therefore needs at least as many rows as the recipe names drawings, in the same order.
    const TArvRecords rows = m_dbs.ReadPartsList(AssemblyOfRow(recipe), false, false).rows;
    const int count = int(drawings.size());
    const int columns = std::min(count, 2);
    // A single drawing gets 1280 x 880, several get 640 x 440 each. The step adds the gaps and the
    // room for the text below: 680 x 570. Three drawings make two columns and two rows, an image
    // of 1360 x 1140.
    const QSize size = pageSize / (count == 1 ? 1.25 : 2.5);
    const QSize step = size + QSize(40, 130);

    TSheet sheet;
    QImage image(step.width() * columns, step.height() * ((count + 1) / 2), QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    StartWriting(painter, 36);
    for (int i = 0; i < count; ++i) {
        const TArvRecord& row = rows.GetRecord(i);
        const QRect tile(QPoint(i % columns * step.width() + 20, i / columns * step.height() + 20), size);
        const TSvgPicture& picture = WithoutCallouts(drawings[i]);
        // Scaled to fit with its proportions kept, then centred, so a narrow drawing leaves free
        // space at its sides.
        QRect place({}, picture.Size().scaled(size, Qt::KeepAspectRatio).toSize());
        place.moveCenter(tile.center());
        painter.drawImage(place, picture.RenderPart({{0, 0}, picture.Size()}, place.size()));
        const QPoint baseline = tile.bottomLeft() + QPoint(40, 62);
        const QString position = row.GetValue(KATALOG::K_POS);
        painter.drawText(baseline, position);
        // The negative margin stretches the box 72 downwards over the text. For a small tile at
        // the top it reaches from 40 to 532, short of the next tile at 590.
        sheet.hotspots.push_back({position, tile.marginsRemoved({30, 20, 30, -72})});
        // Without a language only the positions are painted, as names would tie the sheet to one.
        if (!language.isEmpty())
            painter.drawText(baseline + QPoint(64, 0), m_dbs.GetMaterialText(language, MaterialOfRow(row)));
    }
    painter.end();
    sheet.file = EncodePicture(image, recipe.GetValue("format"));
    return sheet;
}

std::unique_ptr<THotSpot> MakeHotSpot(TArvDbs& dbs, const TSheetHotspot& hotspot)
{
    auto record = std::make_unique<THotSpot>();
    record->InitEmpty(dbs);
    record->SetValue(LINKS, LINKS::L_ART, "N");
    record->SetValue(LINKS, LINKS::L_TEXT, hotspot.position);
    record->SetValue(LINKS, LINKS::L_KOORD_L, QString::number(qRound(hotspot.box.left())));
    record->SetValue(LINKS, LINKS::L_KOORD_O, QString::number(qRound(hotspot.box.top())));
    record->SetValue(LINKS, LINKS::L_KOORD_R, QString::number(qRound(hotspot.box.right())));
    record->SetValue(LINKS, LINKS::L_KOORD_U, QString::number(qRound(hotspot.box.bottom())));
    return record;
}

void Store(TArvDbs& dbs, const TArvRecord& recipe, const TSheet& sheet)
{
    // Deleted with its contents on return, so the record must be inserted before this function
    // ends.
    const QTemporaryDir folder;
    const QString fileName = folder.filePath("sheet." + recipe.GetValue("format"));
    WriteTextToFile(fileName, sheet.file);

    TPoolZeichnung drawing;
    drawing.InitEmpty(dbs);
    for (const QString& field : {POOL::P_IMAGES, POOL::P_VER, POOL::P_SPRACH, POOL::P_USAGE})
        drawing.SetValue(POOL, field, recipe.GetValue(field));
    drawing.SetAttachedFile(fileName, false);
    for (const TSheetHotspot& hotspot : sheet.hotspots)
        drawing.GetHotSpots().Add(MakeHotSpot(dbs, hotspot));
    QStringList warnings;
    drawing.InsertIntoDataBase(dbs, &warnings);
    // A warning counts as a failure here, since the samples are expected to go in without any.
    if (!warnings.isEmpty())
        throw NqException(drawing.GetImages() + ": " + warnings.join(u'\n'));
}

}  // namespace

void FillPool(const TSamples& samples, TArvDbs& dbs)
{
    TOverviewMaker overviews(samples, dbs);
    for (const TArvRecord& recipe : samples.Rows("drawings.tsv")) {
        // Only the recipe of an overview names an assembly in this field, the one whose parts list
        // Make reads.
        const bool isOverview = !recipe.GetValue(KATALOG::K_VARI).isEmpty();
        Store(dbs, recipe, isOverview ? overviews.Make(recipe) : MakeExplodedView(samples, recipe));
    }
}
