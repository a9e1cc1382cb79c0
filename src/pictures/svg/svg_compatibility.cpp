#include "pictures/svg/svg_compatibility.h"

#include <QRegularExpression>

namespace {

// Browsers look at the data of a picture, but librsvg believes the media type before them, be it "image/jpg".
QByteArray CorrectMediaTypes(QByteArray xml)
{
    static const QHash<QString, QByteArray> types = {
        {"/9j/", "image/jpeg"}, {"iVBORw0KGgo", "image/png"}, {"R0lGOD", "image/gif"}};
    static const QRegularExpression address("^data:([^;,\"']*)[^,\"']*;base64,(?:\\s|&#\\w+;)*(" +
                                            types.keys().join(u'|') + u')');
    constexpr qsizetype longestHead = 200;
    for (qsizetype begin = xml.indexOf("data:"); begin >= 0; begin = xml.indexOf("data:", begin + 1)) {
        const QRegularExpressionMatch head = address.match(QString::fromLatin1(xml.mid(begin, longestHead)));
        const QByteArray type = types.value(head.captured(2));
        if (head.hasMatch() && head.captured(1).toLatin1() != type)
            xml.replace(begin + head.capturedStart(1), head.capturedLength(1), type);
    }
    return xml;
}

}  // namespace

QByteArray MakeSvgCompatible(const QByteArray& xml) { return CorrectMediaTypes(xml); }
