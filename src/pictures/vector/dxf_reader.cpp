// DXF: unfolds blocks and layers into shapes, once to measure them and once to paint them.
#include "pictures/raster/raster.h"
#include "pictures/vector/dxf_shapes.h"
#include "pictures/vector/vector_canvas.h"
#include "pictures/vector/vector_readers.h"

#include <QRegularExpression>
#include <cmath>

namespace {

// Bounds the recursion between Visit and VisitBlock: a block nested deeper than this many open
// ones is left out without an error.
constexpr int deepestBlock = 32;

// The numbered colours. The seventh stands out from any ground, and paper is white.
QColor ColorOf(int number)
{
    static const QHash<int, int> greys = {{8, 128},   {9, 192},   {250, 51},  {251, 91},
                                          {252, 132}, {253, 173}, {254, 214}, {255, 255}};
    constexpr int values[] = {255, 204, 153, 127, 76};
    // One to six become 10, 50, 90, 130, 170 and 210, which the formula at the end turns into the
    // hues 0, 60, 120, 180, 240 and 300.
    if (number >= 1 && number <= 6)
        number = 10 + (number - 1) * 40;
    if (const auto grey = greys.constFind(number); grey != greys.cend())
        return {*grey, *grey, *grey};
    // Seven, zero, negative numbers and those above 255 end here. The formula below can't take
    // them: 0 would give a hue of -15, and 300 one of 435.
    if (number < 10 || number > 249)
        return Qt::black;
    // The tens choose the hue, odd numbers are paler, and the last digit darkens in pairs. So 95
    // has the hue (9 - 1) * 15 = 120, the saturation 128 and the value values[2] = 153.
    return QColor::fromHsv((number / 10 - 1) * 15, number % 2 ? 128 : 255, values[number % 10 / 2]);
}

QColor ColorOf(const TDxfEntity& entityOrLayer)
{
    // A full colour wins over a numbered one. QColor::fromRgb ignores the top byte, so the result
    // is opaque.
    if (const TDxfGroup* mixed = entityOrLayer.Find(420))
        return QColor::fromRgb(QRgb(mixed->Integer()));
    return ColorOf(std::abs(entityOrLayer.Integer(62, 7)));  // below 0 on a layer that is off
}

// Drawings are often made on a black screen. Lines and texts that would be too pale on paper are darkened.
QColor InkOf(const QColor& color)
{
    constexpr int palest = 140;
    const int grey = qGray(color.rgb());
    // Yellow has the grey 215, so its brightness is divided by 215 * 100 / 140 = 153 percent, from
    // 255 to about 166. Up to a grey of 140 the factor stays 100 and the colour is kept.
    return grey > 250 ? QColor(Qt::black) : color.darker(std::max(100, grey * 100 / palest));
}

// What an entity has from the INSERT that it stands in.
struct TLook
{
    QTransform transform;
    QByteArray layer = "0";
    QColor color = Qt::black;
    QByteArray lineType;
    double lineTypeScale = 1;
    bool isGround = false;  // for what is drawn on it
    bool isNewer = false;   // not drawn by older programs
};

// What all walks through one file may take together: a few lines can unfold to more than could ever be
// painted.
class TEffort
{
public:
    // The clock starts when the object is made, but is looked at only here, so long work has to
    // call this often.
    void Spend(qint64 work)
    {
        m_workLeft -= work;
        if (m_workLeft < 0 || m_deadline.hasExpired())
            RefuseDrawing();
    }

private:
    qint64 m_workLeft = PictureMemoryLimit() / 32;  // in groups and points
    QDeadlineTimer m_deadline{PictureTimeLimit()};
};

// Calls m_visit with shapes in the order of the file. A shape comes in the units of its own block,
// and the transform of its look leads from there to the drawing. The file and the effort are held
// by reference and must outlive the walk.
class TWalk
{
public:
    using TVisit = std::function<void(const TDxfShape& shape, const TLook& look)>;

    TWalk(const TDxfFile& file, TEffort& effort, TVisit visit)
        : m_file(file),
          m_effort(effort),
          m_visit(std::move(visit))
    {}

    void Run(bool inPaperSpace)
    {
        for (size_t i = 0; i < m_file.entities.size(); ++i) {
            // The entities that follow go along, since a POLYLINE needs its vertices and an INSERT
            // its attributes. The loop meets these followers again by themselves, but they draw
            // nothing then: Visit drops an ATTRIB, and a VERTEX has an empty shape.
            if (bool(m_file.entities[i].Integer(67)) == inPaperSpace)
                Visit(m_file.entities.subspan(i), {});
        }
    }

private:
    // Takes the look of the surroundings and returns the entity's own, so what the entity leaves
    // open is inherited. Null means hidden, with whatever the entity would unfold to. The
    // transform and isNewer pass through unchanged.
    std::optional<TLook> LookOf(const TDxfEntity& entity, TLook look) const
    {
        constexpr int colorOfBlock = 0, colorOfLayer = 256, frozen = 1;
        // On layer "0", or without one, an entity takes the layer of its INSERT: a line on "0" in
        // a block inserted on "Walls" looks as "Walls" says.
        if (const QByteArray name = entity.Name(8); !name.isEmpty() && name != "0")
            look.layer = name;
        const TDxfEntity layer = m_file.layers.value(look.layer);
        // A layer that is only switched off hides of a block no more than what lies on it.
        const bool isOff = layer.Integer(62) < 0 && entity.type != "INSERT";
        if (entity.Integer(60) || isOff || layer.Integer(70) & frozen)
            return std::nullopt;
        const int color = entity.Integer(62, colorOfLayer);
        // Colour 0 keeps what the INSERT gave, 256 or no number asks the layer, and a full colour
        // in group 420 goes before both.
        if (entity.Find(420) || color != colorOfBlock)
            look.color = ColorOf(entity.Find(420) || color != colorOfLayer ? entity : layer);
        if (const QByteArray type = entity.Name(6); type != "BYBLOCK")
            look.lineType = type.isEmpty() || type == "BYLAYER" ? layer.Name(6) : type;
        // Replaces the scale of the surroundings instead of multiplying it.
        look.lineTypeScale = entity.Number(48, 1);
        const bool isPaper = entity.type == "WIPEOUT";
        if (isPaper)
            look.color = Qt::white;
        look.isGround = isPaper || entity.type == "HATCH" || entity.type == "SOLID" || entity.type == "TRACE";
        return look;
    }

    void Visit(TDxfEntities entities, const TLook& outer)
    {
        const TDxfEntity& entity = entities.front();
        // The extra one makes entities without groups cost something, too.
        m_effort.Spend(std::ssize(entity.groups) + 1);
        std::optional<TLook> look = LookOf(entity, outer);
        if (!look || entity.type == "ATTRIB")
            return;
        if (entity.type == "INSERT") {
            VisitInsert(entity, *look);
            // Attributes are placed in the coordinates around the INSERT, so they get the look
            // without the block's own placement, which VisitInsert adds to a copy.
            return VisitAttributes(entities.subspan(1), *look);
        }
        if (entity.type == "DIMENSION")  // its picture is a block, drawn in place
            return VisitBlock(m_file.blocks.value(entity.Name(2)), *look);
        if (entity.type == "ACAD_TABLE")
            return VisitTable(entity, *look);
        if (entity.type == "MULTILEADER")
            return VisitCallout(DxfCallout(entity), *look);
        // Adds to the mark and doesn't reset it, so what stands in a table or a callout stays
        // newer.
        look->isNewer |= entity.type == "MLINE" || entity.type == "WIPEOUT";
        VisitShape(DxfShapeOf(entities), *look);
        if (entity.type == "LEADER")
            VisitCallout(DxfArrowOf(entity, m_file.dimensionStyles.value(entity.Name(3))), *look);
    }

    void VisitShape(const TDxfShape& shape, const TLook& look)
    {
        // The size of a path is known only once it is built. It is paid for before the visitor
        // maps or paints it.
        m_effort.Spend(shape.lines.elementCount() + shape.areas.elementCount());
        m_visit(shape, look);
    }

    void VisitCallout(const TDxfCallout& callout, TLook look)
    {
        look.isNewer = true;
        VisitShape(callout.shape, look);
        for (const auto& [handle, transform] : callout.blocks) {
            const TDxfEntities block = m_file.blocks.value(m_file.blockNames.value(handle));
            if (block.empty())
                continue;
            TLook inner = look;
            inner.transform = transform * look.transform;
            // QTransform::translate acts before what is already in the matrix. A point of the
            // block thus first loses the base point, then goes through the callout's transform,
            // and last through the outer one.
            inner.transform.translate(-block.front().Number(10), -block.front().Number(20));
            VisitBlock(block, inner);
            VisitCalloutAttributes(block, callout.attributes, inner);
        }
    }

    // Those of an INSERT follow it, and are hidden with it.
    void VisitAttributes(TDxfEntities entities, const TLook& insert)
    {
        // Ends at the first entity of another type, so the attributes of a later INSERT are not
        // taken for this one's.
        for (const TDxfEntity& entity : entities) {
            if (entity.type != "ATTRIB")
                return;
            VisitAttribute(entity, insert);
        }
    }

    void VisitAttribute(const TDxfEntity& attribute, const TLook& owner)
    {
        m_effort.Spend(std::ssize(attribute.groups) + 1);
        if (const std::optional<TLook> look = LookOf(attribute, owner))
            VisitShape(DxfShapeOf({&attribute, 1}), *look);
    }

    // The block says where they stand, and the callout what they say.
    void VisitCalloutAttributes(TDxfEntities block, const QHash<QByteArray, TDxfGroup>& texts,
                                const TLook& look)
    {
        m_effort.Spend(std::ssize(block));
        for (const TDxfEntity& definition : block) {
            const auto text = texts.constFind(definition.Name(5));
            if (definition.type != "ATTDEF" || text == texts.cend())
                continue;
            // The callout's text is put ahead of the definition's groups, which may have a group 1
            // of their own. The type becomes ATTRIB because an ATTDEF yields no shape.
            std::vector<TDxfGroup> groups = {{1, text->codePage, text->value}};
            groups.insert(groups.end(), definition.groups.begin(), definition.groups.end());
            VisitAttribute({"ATTRIB", groups}, look);
        }
    }

    void VisitInsert(const TDxfEntity& insert, const TLook& look)
    {
        const TDxfEntities block = m_file.blocks.value(insert.Name(2));
        if (block.empty())
            return;
        const QTransform plane = DxfPlaneOf(insert) * look.transform;
        // In 64 bits, the product of both counts can't overflow. Counts below 1 mean a single row
        // or column.
        const qint64 columns = std::max(1, insert.Integer(70));
        for (qint64 copy = 0; copy < columns * std::max(1, insert.Integer(71)); ++copy) {
            // Paid for each copy, so a huge grid of a tiny block uses up the effort as well.
            m_effort.Spend(std::ssize(insert.groups));
            TLook inner = look;
            inner.transform = plane;
            inner.transform.translate(insert.Number(10), insert.Number(20)).rotate(insert.Number(50));
            // The steps act on a point from the last to the first: base point, scale, grid,
            // rotation, place. The grid is therefore turned but not scaled. With 3 columns 10
            // apart and rows 5 apart, copy 4 is in column 1 and row 1, shifted by (10, 5).
            inner.transform.translate(double(copy % columns) * insert.Number(44),
                                      double(copy / columns) * insert.Number(45));
            inner.transform.scale(insert.Number(41, 1), insert.Number(42, 1));
            inner.transform.translate(-block.front().Number(10), -block.front().Number(20));
            VisitBlock(block, inner);
        }
    }

    // Its picture is a block, too. What else it holds is for programs that draw it anew.
    void VisitTable(const TDxfEntity& table, TLook look)
    {
        const QPointF direction = table.Find(11) ? table.Point(11) : QPointF(1, 0);
        look.isNewer = true;
        // QLineF measures angles as if y ran down, hence the minus. For the direction (0, 1) it
        // gives 270, and a rotation by -270 takes (1, 0) to (0, 1).
        look.transform.translate(table.Number(10), table.Number(20)).rotate(-QLineF({}, direction).angle());
        VisitBlock(m_file.blocks.value(table.Name(2)), look);
    }

    void VisitBlock(TDxfEntities block, const TLook& look)
    {
        // The address of its entities identifies a block. One that is still open would unfold into
        // itself without end; using it again after it is closed is fine.
        if (m_openBlocks.contains(block.data()) || m_openBlocks.size() == deepestBlock)
            return;
        m_openBlocks << block.data();
        // The first entity is the head of the block, from which callers read the base point.
        // Starting at 1 also copes with an empty block.
        for (size_t i = 1; i < block.size(); ++i)
            Visit(block.subspan(i), look);
        m_openBlocks.removeLast();
    }

    const TDxfFile& m_file;
    TEffort& m_effort;
    TVisit m_visit;
    QList<const TDxfEntity*> m_openBlocks;
};

QRectF WithMargin(const QRectF& extent)
{
    const double border = dxfMargin * std::max(extent.width(), extent.height());
    return extent.adjusted(-border, -border, border, border);
}

// Null when nothing is drawn. Stored hotspots count the picture's pixels, so what older programs did not
// draw only lets it grow where it would be cut off.
QRectF Measure(const TDxfFile& file, TEffort& effort, bool inPaperSpace)
{
    QRectF drawing, newer;
    TWalk(file, effort, [&](const TDxfShape& shape, const TLook& look) {
        // The root of the determinant is the mean scale: 2 across and 8 up give 4. Half of the pen
        // lies on either side of the path.
        const double half = std::abs(shape.lineWidth) * std::sqrt(std::abs(look.transform.determinant())) / 2;
        for (const QPainterPath& path : {shape.lines, shape.areas}) {
            if (!path.isEmpty())
                (look.isNewer ? newer : drawing) |=
                    look.transform.map(path).boundingRect().adjusted(-half, -half, half, half);
        }
    }).Run(inPaperSpace);
    const QRectF area = WithMargin(drawing);
    // QRectF says that a null rectangle is not contained, but joining one changes nothing, so a
    // drawing without newer parts gets the same area either way.
    return area.contains(newer) ? area : WithMargin(drawing | newer);
}

// Lengths above 0 are dashes, below 0 gaps, and 0 is a dot. A pattern too fine to be seen is a line.
void SetDashes(QPen& pen, const QList<double>& lengths, double pixelsPerUnit)
{
    constexpr double finest = 8, coarsest = 1e5;
    QList<qreal> pattern;
    double period = 0;
    for (const double length : lengths.mid(0, 12)) {
        const double pixels = std::abs(length * pixelsPerUnit);
        period += pixels;
        // Qt wants dashes and gaps in turn, a dash first. Where two of a kind meet, or a gap comes
        // first, a 0 of the other kind is put between or before.
        if (pattern.size() % 2 != (length < 0))
            pattern << 0;
        // Qt counts in pen widths. At least 1 keeps dots visible: with a pen of 2 pixels, a dash
        // of 10 pixels becomes 5 and a dot 1.
        pattern << std::max(1.0, pixels / pen.widthF());
    }
    if (pattern.size() % 2)
        pattern << 0;
    if (pattern.size() >= 2 && period > finest && period < coarsest) {
        pen.setDashPattern(pattern);
        // Other caps would lengthen the dashes into the gaps.
        pen.setCapStyle(Qt::FlatCap);
    }
}

void Paint(TVectorCanvas& canvas, const TDxfFile& file, const TDxfShape& shape, const TLook& look)
{
    const QPainterPath areas = look.transform.map(shape.areas), lines = look.transform.map(shape.lines);
    // Asked before the shape is filled, so its own areas can't sway the answer.
    const bool keepsColor = look.isGround || canvas.IsDark((areas.isEmpty() ? lines : areas).boundingRect());
    const QColor ink = keepsColor ? look.color : InkOf(look.color);
    canvas.Fill(areas, ink);
    const double scale = std::sqrt(std::abs(look.transform.determinant()));
    const double width = shape.lineWidth * scale;
    const bool isWide = width > TVectorCanvas::thinnestPen;
    QPen pen(ink, isWide ? width : TVectorCanvas::thinnestPen, Qt::SolidLine,
             isWide ? Qt::FlatCap : Qt::RoundCap, Qt::RoundJoin);
    SetDashes(pen, file.lineTypes.value(look.lineType).Numbers(49),
              scale * look.lineTypeScale * file.lineTypeScale);
    canvas.Stroke(lines, pen);
}

}  // namespace

bool IsDxf(const QByteArray& bytes)
{
    // After comments, the first section.
    static const QRegularExpression start(R"(\A(\xEF\xBB\xBF)?(\s*999\s*?\n[^\n]*\n)*\s*0\s*\n\s*SECTION\s)");
    // Latin-1 makes one character of each byte, so the pattern can match the byte order mark as
    // three characters.
    return IsBinaryDxf(bytes) || start.match(QString::fromLatin1(bytes.left(4096))).hasMatch();
}

TRasterPicture ReadDxf(const QByteArray& bytes)
{
    const QByteArray text = IsBinaryDxf(bytes) ? BinaryDxfToText(bytes) : bytes;
    const TDxfFile file(text);
    // One budget for up to three walks: measuring model space, measuring paper space if the former
    // is empty, and painting.
    TEffort effort;
    QRectF extent = Measure(file, effort, false);
    const bool inPaperSpace = extent.isNull();
    if (inPaperSpace)
        extent = Measure(file, effort, true);

    TVectorCanvas canvas(extent.size());
    QTransform toPicture = QTransform::fromScale(canvas.Rect().width() / extent.width(),
                                                 -canvas.Rect().height() / extent.height());
    // Acts before the scaling. The bottom of a QRectF is its largest y, which lands at 0, the top
    // of the picture. If y runs from 10 to 50 on a canvas 800 high, 50 becomes 0 and 10 becomes
    // -40 * -20 = 800.
    toPicture.translate(-extent.left(), -extent.bottom());
    TWalk(file, effort, [&](const TDxfShape& shape, TLook look) {
        look.transform *= toPicture;
        Paint(canvas, file, shape, look);
    }).Run(inPaperSpace);
    return {canvas.Finish()};
}
