/*
 * Rewrites PDF documents with qpdf and returns the new files as bytes. For paper, CopyPages first
 * draws annotations into the pages, then lets KeepPages select and order them, and PlaceOnSheet
 * fit each one to its sheet. For reading, CopyForArabicTexts leaves the pages alone and turns the
 * letters in the fonts' glyph lists. Each call opens a QPDF of its own, so nothing is shared
 * between calls, and an exception on the way becomes the plain result of the public function.
 */
#include "programs/pdf_reader/page_copies.h"

#include "programs/pdf_reader/field_appearance.h"
#include "programs/pdf_reader/page_geometry.h"

#include <QFile>
#include <QRegularExpression>
#include <qpdf/Pl_Buffer.hh>
#include <qpdf/Pl_Function.hh>
#include <qpdf/QPDFPageDocumentHelper.hh>
#include <qpdf/QPDFWriter.hh>
#include <set>

namespace {

constexpr double sameSize = 3;  // points; A4 has other fractions of them in each program

// A document keeps its bookmarks, links and layers; those that lead to other pages lead nowhere.
void KeepPages(QPDF& pdf, const QList<int>& numbers)
{
    QPDFPageDocumentHelper document(pdf);
    // These handles stay usable when the pages leave the page tree, so the pages can be added
    // again from here.
    std::vector<QPDFPageObjectHelper> pages = document.getAllPages();
    for (auto page = pages.rbegin(); page != pages.rend(); ++page)
        document.removePage(*page);
    // The order wanted is the order of the copy: {2, 0} gives the third page, then the first. A
    // number out of range makes at() throw, and CopyPages returns nothing.
    for (const int number : numbers)
        document.addPage(pages.at(size_t(number)), false);
    const std::set<int> kept(numbers.begin(), numbers.end());
    // A bookmark or link may still refer to a removed page, and the writer follows such
    // references. As null, the page brings none of its contents into the copy.
    for (int number = 0; number < int(pages.size()); ++number)
        if (kept.count(number) == 0)
            pdf.replaceObject(pages[size_t(number)].getObjectHandle().getObjGen(),
                              QPDFObjectHandle::newNull());
}

// At the right, in the lower margin of a sheet
QByteArray NumberForSheet(int number, QSizeF sheet, double margin)
{
    constexpr double size = 9;
    constexpr double digitWidth = 0.556;  // of Helvetica
    const QByteArray text = QByteArray::number(number);
    // The number ends at the margin: on a sheet 595 wide with margin 30, "12" is 2 * 0.556 * 9 =
    // 10 wide and starts at 555, 10 above the edge. The leading space parts it from the Q before
    // it.
    return QString::asprintf(" BT /Number %f Tf %f %f Td (%s) Tj ET", size,
                             sheet.width() - margin - text.size() * digitWidth * size, margin / 3,
                             text.data())
        .toLatin1();
}

// In the middle, and no larger than it is, unless the sheet has its size already.
void PlaceOnSheet(QPDF& pdf, QPDFPageObjectHelper& helper, QSizeF sheet, double margin, int number)
{
    QPDFObjectHandle page = helper.getObjectHandle();
    const QRectF shown = ShownPartOf(page);
    const QTransform upright = FromSheetToShown(page);
    // The size after turning: 595 x 842 with a /Rotate of 90 becomes 842 x 595.
    const QSizeF size = upright.mapRect(shown).size();
    // The sheet is a copy, so each page chooses upright or lying for itself.
    if (size.width() > size.height())
        sheet.transpose();
    const QSizeF rest = sheet - size;
    // Such a page stays as it is. With a margin it is always placed anew, as it needs room for its
    // number.
    const bool isWhole =
        margin == 0 && std::abs(rest.width()) < sameSize && std::abs(rest.height()) < sameSize;
    // An empty size would be a division by zero below.
    if (size.isEmpty() || isWhole)
        return;
    const QSizeF room = sheet.shrunkBy(QMarginsF() + margin);
    // The narrower side decides, and 1 keeps small pages from growing. A page of 842 x 1191 on a
    // sheet of 595 x 842 without margin gets 0.707.
    const double scale = std::min({1.0, room.width() / size.width(), room.height() / size.height()});
    const QSizeF gap = (sheet - size * scale) / 2;
    // Shown coordinates count downwards and those of the sheet upwards, hence the negative scale.
    // A page of 400 x 600 on 595 x 842 has gaps of 97.5 and 121: its top lands at 842 - 121 = 721,
    // its bottom at 121.
    const QTransform place = upright * QTransform::fromScale(scale, -scale) *
                             QTransform::fromTranslate(gap.width(), sheet.height() - gap.height());

    // As a picture of its own: patterns would not follow a page that is moved.
    Pl_Buffer contents("contents");
    helper.pipeContents(&contents);
    QPDFObjectHandle picture = pdf.newStream(contents.getBufferSharedPointer());
    QPDFObjectHandle attributes = picture.getDict();
    attributes.replaceKey("/Type", QPDFObjectHandle::newName("/XObject"));
    attributes.replaceKey("/Subtype", QPDFObjectHandle::newName("/Form"));
    // Cuts off what lies outside the shown part, which would otherwise appear on the sheet.
    attributes.replaceKey("/BBox", QPDFObjectHandle::newFromRectangle(
                                       {shown.left(), shown.top(), shown.right(), shown.bottom()}));
    for (const char* key : {"/Resources", "/Group"})
        if (page.hasKey(key))
            attributes.replaceKey(key, page.getKey(key));

    // q and Q confine the transformation to the picture, so the number is placed in the sheet's
    // own coordinates.
    QByteArray drawing = QString::asprintf("q %f %f %f %f %f %f cm /Page Do Q", place.m11(), place.m12(),
                                           place.m21(), place.m22(), place.dx(), place.dy())
                             .toLatin1();
    QPDFObjectHandle resources = QPDFObjectHandle::parse("<</XObject <<>> /Font <<>>>>");
    resources.getKey("/XObject").replaceKey("/Page", picture);
    if (margin > 0) {
        drawing += NumberForSheet(number, sheet, margin);
        resources.getKey("/Font").replaceKey(
            "/Number", pdf.makeIndirectObject(
                           QPDFObjectHandle::parse("<</Type /Font /Subtype /Type1 /BaseFont /Helvetica>>")));
    }
    page.replaceKey("/Contents", pdf.newStream(drawing.toStdString()));
    page.replaceKey("/Resources", resources);
    page.replaceKey("/MediaBox", QPDFObjectHandle::newFromRectangle({0, 0, sheet.width(), sheet.height()}));
    // Cropping and turning are in the drawing already and would be applied twice. Annotations
    // would lie at their old places.
    for (const char* key : {"/CropBox", "/TrimBox", "/BleedBox", "/ArtBox", "/Rotate", "/Annots"})
        page.removeKey(key);
}

void Open(QPDF& pdf, const QString& fileName, const QByteArray& bytes)
{
    pdf.setSuppressWarnings(true);
    // A damaged file throws instead of being rebuilt, and the callers turn that into their answer.
    pdf.setAttemptRecovery(false);
    // qpdf doesn't copy the bytes, so they have to outlive the QPDF.
    if (fileName.isEmpty())
        pdf.processMemoryFile("", bytes.constData(), size_t(bytes.size()));
    else
        pdf.processFile(QFile::encodeName(fileName).constData());
}

QByteArray Write(QPDF& pdf, bool staysProtected)
{
    QPDFWriter writer(pdf);
    // True carries the encryption of the source over to the copy; false writes it without any.
    writer.setPreserveEncryption(staysProtected);
    QByteArray copy;
    Pl_Function output("copy", nullptr, [&](const unsigned char* data, size_t size) {
        copy.append(reinterpret_cast<const char*>(data), qsizetype(size));
    });
    writer.setOutputPipeline(&output);
    writer.write();
    return copy;
}

void ReplaceData(QPDFObjectHandle stream, const std::string& data)
{
    // The new data is unpacked, so the old filter and its parameters have to go.
    stream.replaceStreamData(data, QPDFObjectHandle::newNull(), QPDFObjectHandle::newNull());
}

// In a font's list of glyphs, such as "<03> <06440627>". False when it has none.
bool TurnLigatures(QPDFObjectHandle glyphs)
{
    static const QRegularExpression ligature("<((0[678][0-9A-Fa-f]{2}){2,})>");
    const std::shared_ptr<Buffer> data = glyphs.getStreamData();
    const QString list =
        QString::fromLatin1(reinterpret_cast<const char*>(data->getBuffer()), qsizetype(data->getSize()));
    QString turnedList = list;
    // Matches are found in the untouched list. Turning keeps the length, so their positions hold
    // in turnedList as well.
    for (const QRegularExpressionMatch& match : ligature.globalMatch(list)) {
        QString turned;
        // Takes groups of four digits from the end: 06440627 gives 0627, then 0644, together
        // 06270644.
        for (QString letters = match.captured(1); !letters.isEmpty(); letters.chop(4))
            turned += letters.right(4);
        turnedList.replace(match.capturedStart(1), turned.size(), turned);
    }
    ReplaceData(glyphs, turnedList.toStdString());
    return turnedList != list;
}

}  // namespace

bool MayBePrinted(const QString& fileName, const QByteArray& bytes)
try {
    QPDF pdf;
    Open(pdf, fileName, bytes);
    // The right to print in low quality is enough here, but CopyPages asks for high quality. A
    // document may pass here and still give no copy.
    return pdf.allowPrintLowRes();
} catch (const std::exception&) {
    return true;
}

QByteArray CopyPages(const QString& fileName, const QByteArray& bytes, const TPdfCopy& wanted)
try {
    QPDF pdf;
    Open(pdf, fileName, bytes);
    if (!pdf.allowPrintHighRes())
        return {};
    QPDFPageDocumentHelper document(pdf);
    // KeepPages takes the pages out of their tree and PlaceOnSheet looks at a page's own keys, so
    // inherited ones have to be on the page by then.
    document.pushInheritedAttributesToPage();
    if (pdf.getRoot().getKey("/AcroForm").isDictionary())
        CompleteAppearances(pdf);
    // Has to come before PlaceOnSheet, which removes the annotations. Those with one of these
    // flags aren't drawn.
    document.flattenAnnotations(0, an_invisible | an_hidden | an_no_view);
    KeepPages(pdf, wanted.pages);
    qsizetype i = 0;
    // The pages now stand in the order of wanted.pages, so each gets its number in the source,
    // counted from 1: {4, 7} are numbered 5 and 8.
    for (QPDFPageObjectHelper& page : document.getAllPages())
        PlaceOnSheet(pdf, page, wanted.sheet, wanted.numberedMargin, wanted.pages[i++] + 1);
    return Write(pdf, wanted.staysProtected);
} catch (const std::exception&) {
    return {};
}

QByteArray CopyForArabicTexts(const QString& fileName, const QByteArray& bytes)
try {
    QPDF pdf;
    Open(pdf, fileName, bytes);
    // Kept by object number, because turning a shared list twice would put its letters back in the
    // old order.
    std::map<QPDFObjGen, QPDFObjectHandle> lists;  // fonts may share one
    for (QPDFObjectHandle& object : pdf.getAllObjects()) {
        if (object.isStream() && object.getDict().getKey("/Subtype").isNameAndEquals("/Image"))
            ReplaceData(object, "");  // most of a large document
        else if (object.isDictionary() && object.getKey("/ToUnicode").isStream())
            lists[object.getKey("/ToUnicode").getObjGen()] = object.getKey("/ToUnicode");
    }
    bool hasLigatures = false;
    // |= evaluates its right side each time, so every list is turned, also after the first
    // success.
    for (const auto& [number, glyphs] : lists)
        hasLigatures |= TurnLigatures(glyphs);
    return hasLigatures ? Write(pdf, false) : QByteArray();
} catch (const std::exception&) {
    return {};
}
