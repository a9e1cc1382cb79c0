/*
 * Takes the short forms of borders apart and puts them together again for Qt. SplitBorder turns a
 * declaration into one for each side and kind it speaks of, named like "border-top-width", and
 * JoinBorders looks the values up by just these names. In between, a later declaration can thus
 * replace the width of one side and leave its style and colour alone.
 */
#include "documents/html/style_borders.h"

#include <QRegularExpression>

namespace {

constexpr auto anyCase = QRegularExpression::CaseInsensitiveOption;
// In the order of "border-width: 1px 2px 3px 4px"
const QStringList sides = {"top", "right", "bottom", "left"};

// Tells the pieces of "1px solid red" apart by their looks, as they may stand in any order. What
// is neither a width nor a style counts as a colour.
QString KindOf(const QString& value)
{
    static const QRegularExpression width(R"(^(?:[\d.]|(?:thin|medium|thick)$))", anyCase);
    static const QRegularExpression style(
        "^(?:none|hidden|solid|dashed|dotted|double|groove|ridge|inset|outset)$", anyCase);
    return width.match(value).hasMatch() ? "width" : style.match(value).hasMatch() ? "style" : "color";
}

int PixelsOf(const QString& width)
{
    static const QHash<QString, int> named = {{"thin", 1}, {"medium", 3}, {"thick", 5}};
    static const QRegularExpression number(R"(^[\d.]++)");
    const double wanted = number.match(width).captured().toDouble();
    // The unit isn't looked at: "0.5px" gives 1, "40px" gives 20. Zero and unknown words end in 0,
    // which JoinBorders takes for no line.
    return wanted > 0 ? int(std::clamp(wanted, 1.0, 20.0)) : named.value(width.toLower());
}

}  // namespace

bool IsBorder(const QString& property)
{
    return property.startsWith("border") && property != "border-collapse";
}

QList<TStyleDeclaration> SplitBorder(const TStyleDeclaration& border)
{
    static const QRegularExpression part(R"([^\s(]++(?:\([^)]*+\))?)");
    const QStringList words = border.name.split(u'-');
    const QString side = sides.contains(words.value(1)) ? words[1] : QString();
    // "border-top" has no kind, as its last word is the side, "border-width" has no side, and
    // "border-top-width" has both.
    const QString kind = words.size() > 1 && words.last() != side ? words.last() : QString();
    QStringList values;
    for (const QRegularExpressionMatch& found : part.globalMatch(border.value))
        values += found.captured();
    QList<TStyleDeclaration> declarations;
    const auto add = [&](const QString& ofSide, const QString& ofKind, const QString& value) {
        declarations += {"border-" + ofSide + u'-' + ofKind, value, border.isImportant};
    };
    for (const QString& each : side.isEmpty() ? sides : QStringList{side}) {
        if (!kind.isEmpty()) {
            const qsizetype place = sides.indexOf(each);
            // With "1px 2px" the bottom takes the first value and the left the second, that of the
            // right. A single value goes to all four.
            add(each, kind, values.value(place, values.value(place == 3 ? 1 : 0, values.value(0))));
            continue;
        }
        // A short form also resets what it leaves out: "border: solid" is 3 pixels wide, and
        // "border: 1px" draws nothing.
        QHash<QString, QString> ofKinds = {{"width", "medium"}, {"style", "none"}, {"color", {}}};
        for (const QString& value : std::as_const(values))
            ofKinds[KindOf(value)] = value;
        for (const auto& [ofKind, value] : ofKinds.asKeyValueRange())
            add(each, ofKind, value);
    }
    return declarations;
}

QString JoinBorders(const QHash<QString, QString>& values)
{
    QString style;
    for (const QString& side : sides) {
        const auto valueOf = [&](const QString& kind) {
            return values.value("border-" + side + u'-' + kind);
        };
        const int width = PixelsOf(valueOf("width"));
        const QString line = valueOf("style").toLower();
        if (width > 0 && !line.isEmpty() && line != "none" && line != "hidden")
            style += QString("border-%1:%2px %3 %4;").arg(side).arg(width).arg(line, valueOf("color"));
    }
    return style;
}
