// Labels that diagram tools in a browser write as HTML, in the "foreignObject" elements of an SVG drawing.
// librsvg paints no HTML, so they become "text" elements. Of the HTML only the words are used, and how they
// look.
#pragma once

#include <QString>

class TSvgTree;
class TXmlNode;

bool ReplaceHtmlLabels(TXmlNode& parent, TSvgTree& tree);  // all below it; false when there are none
bool MayHaveHtmlLabels(const QByteArray& xml);
QString HtmlStyleSheet();  // what browsers know without a "style" element
