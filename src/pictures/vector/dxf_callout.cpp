// DXF: the entity MULTILEADER, and the arrow of the older LEADER. The groups of a MULTILEADER are first what
// it shows and its leaders, each from a group 302 on and with lines from a group 304 on; behind group 301
// they tell how that is drawn.
#include "pictures/vector/dxf_shapes.h"
#include "pictures/vector/vector_canvas.h"

namespace {

// Lets the local x axis run along the direction. QLineF counts angles against the sense in which
// QTransform turns, hence the minus: (0, 1) has the angle 270, and turning by -270 takes (1, 0) to
// (0, 1).
QTransform PlaceAt(const QPointF& point, const QPointF& direction)
{
    return QTransform::fromTranslate(point.x(), point.y()).rotate(-QLineF({}, direction).angle());
}

TDxfParagraph TextOf(const TDxfEntity& contents)
{
    // The height is taken as it stands, but the width times group 40: 30 in group 43 and 2 in
    // group 40 give 60.
    return {.text = contents.Find(304) ? contents.Find(304)->Text() : QString(),
            .place = PlaceAt(contents.Point(12), contents.Point(13)),
            .height = contents.Number(41, 1),
            .width = contents.Number(43) * contents.Number(40, 1),
            .lineSpacing = contents.Number(45, 1),
            .anchor = contents.Integer(171)};
}

TDxfCallout::TBlock BlockOf(const TDxfEntity& contents)
{
    // Qt applies the last step first: the block is scaled, then turned, then moved to its place.
    QTransform transform = QTransform::fromTranslate(contents.Number(15), contents.Number(25));
    transform.rotateRadians(contents.Number(46)).scale(contents.Number(16, 1), contents.Number(26, 1));
    return {contents.Name(341), transform};
}

// Where all lines of a leader meet, and the text or block. A leader from below or above has no bend.
QList<QPointF> EndOf(const TDxfEntity& leader, bool hasBend)
{
    // This relies on the leader's own group 10 standing before those of its lines, as Point takes
    // the first. From (10, 5), direction (1, 0) and length 2 lead to (12, 5); without a bend the
    // lines run straight there.
    const QPointF meeting = leader.Point(10);
    if (leader.Integer(271))
        return {meeting};
    const QPointF end = meeting + leader.Point(11) * leader.Number(40);
    return hasBend ? QList{meeting, end} : QList{end};
}

void AddArrowhead(TDxfCallout& callout, const QByteArray& block, const QTransform& place)
{
    // The plain arrowhead has its tip at the origin, points along x, and is one long and a third
    // wide, so the place also brings its size. Any other block is only noted here.
    if (block.isEmpty() || block == "0")
        callout.shape.areas.addPolygon(place.map(QPolygonF({{0, 0}, {-1, 1.0 / 6}, {-1, -1.0 / 6}, {0, 0}})));
    else
        callout.blocks.push_back({block, place});
}

void AddLeaders(TDxfCallout& callout, const TDxfEntity& contents, const TDxfEntity& style)
{
    constexpr int invisible = 0, curved = 2;
    const int kind = style.Integer(170, 1);
    const bool hasBend = kind != curved && style.Integer(291);
    const double arrowSize = contents.Number(140);
    const QByteArray arrowBlock = style.Name(342);
    for (const TDxfGroups groups : DxfPartsOf(contents.groups, 302)) {
        const TDxfEntity leader = {"", groups};
        if (kind == invisible || !leader.Integer(290))
            continue;
        const QList<QPointF> end = EndOf(leader, hasBend);
        for (const TDxfGroups line : DxfPartsOf(groups, 304)) {
            const QList<QPointF> points = TDxfEntity{"", line}.Points(10) + end;
            // A line without points of its own may leave just one, which gives the arrow no
            // direction.
            if (points.size() < 2)
                continue;
            if (kind == curved)
                callout.shape.lines.addPath(CurveThrough(points, false));
            else
                callout.shape.lines.addPolygon(points);
            // The tip is the line's first point, and the head points away from the second. In a
            // curved leader, too, the straight line between these two gives the direction.
            AddArrowhead(callout, arrowBlock,
                         PlaceAt(points[0], points[0] - points[1]).scale(arrowSize, arrowSize));
        }
    }
}

// What a LEADER changes of its style: behind "DSTYLE", each value follows its code in the style.
std::vector<TDxfGroup> OwnSettingsOf(const TDxfEntity& leader)
{
    const auto isMark = [](const TDxfGroup& group) { return group.value.trimmed() == "DSTYLE"; };
    const auto mark = std::ranges::find_if(leader.groups, isMark);
    std::vector<TDxfGroup> settings;
    // Skips the mark and the group behind it, then takes pairs: 1070 with "41" and a group with
    // "2.5" become code 41 with the value 2.5. Without a mark, the start lies beyond the end and
    // nothing is read.
    for (size_t i = size_t(mark - leader.groups.begin()) + 2;
         i + 1 < leader.groups.size() && leader.groups[i].code == 1070; i += 2)
        settings.push_back(
            {leader.groups[i].Integer(), leader.groups[i + 1].codePage, leader.groups[i + 1].value});
    return settings;
}

}  // namespace

TDxfCallout DxfCallout(const TDxfEntity& entity)
{
    // Both halves are searched apart, as codes differ in meaning: 302 starts a leader in the
    // first, but holds the text of an attribute in the second. Without a group 301 the style is
    // empty and the defaults count.
    const auto end = std::ranges::find(entity.groups, 301, &TDxfGroup::code);
    const TDxfEntity contents = {"", {entity.groups.begin(), end}};
    const TDxfEntity style = {"", {end, entity.groups.end()}};
    TDxfCallout callout;
    if (contents.Integer(290))
        callout.shape.areas = DxfParagraphOutline(TextOf(contents));
    else if (contents.Integer(296))
        callout.blocks.push_back(BlockOf(contents));
    for (const TDxfGroups attribute : DxfPartsOf(style.groups, 330)) {
        const TDxfEntity text = {"", attribute};
        // Group 330 serves other things too; only a part with a text is an attribute.
        if (text.Find(302))
            callout.attributes[text.Name(330)] = *text.Find(302);
    }
    AddLeaders(callout, contents, style);
    return callout;
}

TDxfCallout DxfArrowOf(const TDxfEntity& leader, const TDxfEntity& dimensionStyle)
{
    // Find takes the first group with a code, so the leader's own settings must stand before those
    // of the style to override them. The entity below only views this list.
    std::vector<TDxfGroup> settings = OwnSettingsOf(leader);
    settings.insert(settings.end(), dimensionStyle.groups.begin(), dimensionStyle.groups.end());
    const TDxfEntity style = {"", settings};
    const double scale = style.Number(40);
    // A scale of zero, or none, counts as 1.
    const double size = style.Number(41) * (scale > 0 ? scale : 1);
    const QList<QPointF> points = leader.Points(10);
    TDxfCallout callout;
    if (leader.Integer(71, 1) && size > 0 && points.size() > 1)
        AddArrowhead(callout, style.Name(341), PlaceAt(points[0], points[0] - points[1]).scale(size, size));
    return callout;
}
