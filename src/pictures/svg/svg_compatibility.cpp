/*
 * Rewrites an SVG drawing so that librsvg paints it more like browsers do. Embedded pictures and
 * the writing direction are corrected in the bytes themselves. Quick searches then decide whether
 * the drawing has to be parsed. If so, parsing already rewrites parts of the tree, drop shadows
 * are replaced here, the last changes for painting follow, and the tree is saved as text again.
 */
#include "pictures/svg/svg_compatibility.h"

#include "pictures/picture_codecs.h"
#include "pictures/svg/svg_baselines.h"
#include "pictures/svg/svg_blanks.h"
#include "pictures/svg/svg_elements.h"
#include "pictures/svg/svg_labels.h"
#include "pictures/svg/svg_media.h"
#include "pictures/svg/svg_origins.h"
#include "pictures/svg/svg_signs.h"
#include "pictures/svg/svg_strokes.h"
#include "pictures/svg/svg_text_lengths.h"
#include "pictures/svg/svg_text_sizes.h"
#include "pictures/svg/svg_units.h"
#include "pictures/svg/svg_variables.h"
#include "pictures/svg/svg_words.h"

#include <QRegularExpression>

namespace {

// Replaces the photo whose data begin there by one that is stored upright.
void TurnPhoto(QByteArray& xml, qsizetype begin)
{
    static const QRegularExpression entity("&#\\w+;");
    constexpr std::string_view ends = "\"'<)";
    const auto end = std::find_first_of(xml.cbegin() + begin, xml.cend(), ends.begin(), ends.end());
    const qsizetype length = end - (xml.cbegin() + begin);
    // The data may be percent-encoded or contain entities for line breaks. fromBase64 skips
    // foreign characters, but would read the "10" of "&#10;" as data, so entities are removed
    // first.
    QByteArray base64 = QByteArray::fromPercentEncoding(xml.mid(begin, length));
    if (base64.contains('&'))
        base64 = QString::fromLatin1(base64).remove(entity).toLatin1();
    const QByteArray photo = QByteArray::fromBase64(base64);
    // Data that need no turning keep their bytes.
    if (const QByteArray turned = StoredUpright(photo); turned != photo)
        xml.replace(begin, length, turned.toBase64());
}

// Browsers look at the data of a picture, but librsvg believes the media type before them, be it "image/jpg".
// Nor does it see how the camera was held.
QByteArray CorrectPictures(QByteArray xml)
{
    // The keys are the first letters of the base64 text, so a type is known without decoding.
    static const QHash<QString, QByteArray> types = {
        {"/9j/", "image/jpeg"}, {"iVBORw0KGgo", "image/png"}, {"R0lGOD", "image/gif"}};
    static const QRegularExpression address("^data:([^;,\"']*)[^,\"']*;base64,(?:\\s|&#\\w+;)*(" +
                                            types.keys().join(u'|') + u')');
    constexpr qsizetype longestHead = 200;
    for (qsizetype begin = xml.indexOf("data:"); begin >= 0; begin = xml.indexOf("data:", begin + 1)) {
        const QRegularExpressionMatch head = address.match(QString::fromLatin1(xml.mid(begin, longestHead)));
        const QByteArray type = types.value(head.captured(2));
        // The photo goes first, as it lies behind the media type: a longer type, such as
        // "image/jpeg" for "image/jpg", would move the place that the match has found.
        if (type == "image/jpeg")
            TurnPhoto(xml, begin + head.capturedStart(2));
        if (head.hasMatch() && head.captured(1).toLatin1() != type)
            xml.replace(begin + head.capturedStart(1), head.capturedLength(1), type);
    }
    return xml;
}

// Puts the older filter steps that a drop shadow consists of in its place.
void ReplaceDropShadow(TSvgElement shadow)
{
    // A shadow that gives only dx="3" gets 2 for dy and for stdDeviation.
    for (const QString& name : QStringList{"dx", "dy", "stdDeviation"})
        if (shadow.GetAttribute(name).isEmpty())
            shadow.SetAttribute(name, "2");
    TSvgElement filter = *shadow.GetParentNode();
    // Each step gets all attributes of the shadow, so the blur finds its stdDeviation and the
    // flood its colour. The changes then overwrite those that would be wrong for the step.
    const auto add = [&](const QString& name, const QHash<QString, QString>& changes) {
        TSvgElement step = filter.InsertBefore(shadow.GetOwnerDocument().CreateElement(name), shadow);
        for (const TAttr& attribute : shadow.GetAttributes())
            step.SetAttribute(attribute.GetName(), attribute.GetValue());
        for (const auto& [attribute, value] : changes.asKeyValueRange())
            step.SetAttribute(attribute, value);
    };
    // An offset of 0 only gives the input a name, since two later steps refer to it.
    add("feOffset", {{"dx", "0"}, {"dy", "0"}, {"result", "drop-shadow-object"}});
    add("feGaussianBlur", {{"in", "drop-shadow-object"}, {"result", "drop-shadow-blurred"}});
    add("feOffset", {{"in", "drop-shadow-blurred"}, {"result", "drop-shadow-moved"}});
    add("feFlood", {{"result", "drop-shadow-colour"}});
    add("feComposite", {{"in", "drop-shadow-colour"},
                        {"in2", "drop-shadow-moved"},
                        {"operator", "in"},
                        {"result", "drop-shadow-tinted"}});
    // Names no result of its own, so it keeps that of the shadow, to which later steps of the
    // filter may refer.
    add("feComposite", {{"in", "drop-shadow-object"}, {"in2", "drop-shadow-tinted"}, {"operator", "over"}});
    filter.RemoveChild(shadow);
}

}  // namespace

QByteArray MakeSvgCompatible(const QByteArray& xml)
{
    QByteArray result = CorrectPictures(xml);
    // librsvg turns the letters of the first one the wrong way. The two differ only where lines wrap.
    result.replace("vertical-lr", "vertical-rl");
    // A new change in Parse or PrepareForPainting needs its test here, too, or drawings that need
    // nothing else return before it.
    if (!result.contains("feDropShadow") && !NamesOrigins(result) && !MayHaveHtmlLabels(result) &&
        !MayPlaceLetters(result) && !MayHaveSignFonts(result) && !MayMoveBaselines(result) &&
        !MayKeepStrokeWidths(result) && !MayNameTextLengths(result) && !MayUseVariables(result) &&
        !MayHaveWebUnits(result) && !MayHaveMediaRules(result) && !MayHaveTextPaths(result) &&
        !MayHaveUnusualTextSizes(result) && !MayHaveBlanksBetweenSpans(result))
        return result;
    QString error;
    // Parsing replaces labels, origins, signs and places of letters already: hotspots need them, too.
    std::optional<TSvgDocument> document = TSvgDocument::Parse(result, error);
    if (!document)
        return result;
    for (const TSvgElement& shadow : document->GetElementsByTagName("feDropShadow"))
        ReplaceDropShadow(shadow);
    document->PrepareForPainting();
    return document->Save();
}
