/*
 * Turns stored field values into HTML, print text, pictures and sizes, for plain texts, prices and
 * yes/no values. The price type formats only when it has a configuration and the value carries
 * price settings; SettingsOf tests both at once, so SetConfig has to come first. The yes/no type
 * reduces a value to a digit within a picture source, and PaintValue picks the image from such a
 * source or from the stored value. Cell texts of prices and yes/no values are built from unwrapped
 * inline texts, so that the document frame is added once, on the outside.
 */
#include "fields/data_types.h"

#include "configuration/config.h"
#include "configuration/prices.h"
#include "foundation/containers/string_lists.h"
#include "foundation/text/html_text.h"
#include "foundation/text/text.h"
#include "interface/style/named_pictures.h"

#include <QFontMetrics>
#include <limits>

namespace {

// Marks a yes/no value inside a picture source: GetInlineText puts it before the digit and
// IsTrueValue takes it out again, so "BOOL_1" is judged just like "1".
const QString booleanMark = "BOOL_";

QString Paragraph(const QString& html, const QString& alignment)
{
    return "<p align=\"" + alignment + "\">" + html + "</p>";
}

QString AlignmentOf(const TPriceTypeConfig& settings)
{
    return QString::fromLatin1(settings.priceAlignment == 1   ? "center"
                               : settings.priceAlignment == 2 ? "right"
                                                              : "left");
}

// The detour through a bool gives all stored spellings of one truth value the same text, and so
// the same picture source.
QString Digit(const TFieldValue& value) { return BoolToText(TextToBool(value.value)); }

}  // namespace

QStringList TDataTypePlain::SplitValues(const QString& values)
{
    // Commas become semicolons first, so that one split serves both: "A,B;C" turns into "A;B;C". A
    // value can therefore contain neither character.
    return SplitString(ReplaceAll(values, ",", ";"), ";");
}

// Not a number is unequal even to itself, so callers must test for it with a function such as
// std::isnan, not with ==.
double TDataTypePlain::ToFloat(const TFieldValue&) const { return std::numeric_limits<double>::quiet_NaN(); }

QString TDataTypePlain::GetCellText(const TFieldValue& value, const QString&, bool wrap) const
{
    return WrapInHtml(EncodeHtmlText(value.value), wrap);
}

QString TDataTypePlain::GetInlineText(const TFieldValue& value, const QString& language, bool wrap) const
{
    return TDataTypePlain::GetCellText(value, language, wrap);
}

QString TDataTypePlain::GetExportText(const TFieldValue& value, const QString& language, bool wrap,
                                      TExportFiles& files) const
{
    files.needed.clear();
    // The qualified call passes over any override of GetCellText. A derived type that wants its
    // own look in exports has to override an export method as well.
    return TDataTypePlain::GetCellText(value, language, wrap);
}

QString TDataTypePlain::GetExportTextWithoutFiles(const TFieldValue& value, const QString& language,
                                                  bool wrap) const
{
    TExportFiles unused;
    // The virtual call lets a type that overrides only GetExportText be served here too; the list
    // of files is dropped on return.
    return GetExportText(value, language, wrap, unused);
}

QString TDataTypePlain::GetPrintText(const TFieldValue& value, const QString&) const { return value.value; }

QSize TDataTypePlain::Measure(const QFont& font, const TFieldValue& value, const QString&, bool) const
{
    const QFontMetrics metrics(font);
    return {metrics.horizontalAdvance(value.value), metrics.height()};
}

const TPriceTypeConfig* TDataTypePrice::SettingsOf(const TFieldValue& value) const
{
    // The pointer leads into value and must not outlive it. It is non-null only when m_config is
    // set as well, which is why callers dereference m_config after testing this result alone.
    return m_config ? std::get_if<TPriceTypeConfig>(&value.settings) : nullptr;
}

QString TDataTypePrice::FormatValue(const TFieldValue& value) const
{
    const TPriceTypeConfig* settings = SettingsOf(value);
    return settings ? FormatPrice(value.value, *m_config, *settings) : QString();
}

QString TDataTypePrice::PrepareForParsing(const TFieldValue& value) const
{
    return SettingsOf(value) ? StripCurrency(value.value, *m_config) : QString();
}

double TDataTypePrice::ToFloat(const TFieldValue& value) const
{
    const std::optional<qint64> amount = PriceTextToCurrency(PrepareForParsing(value));
    // The amount counts ten-thousandths: 125000 becomes 12.5. When the text yields no amount, the
    // base supplies not a number.
    return amount ? double(*amount) / 10000 : TDataTypePlain::ToFloat(value);
}

QString TDataTypePrice::GetCellText(const TFieldValue& value, const QString& language, bool wrap) const
{
    const TPriceTypeConfig* settings = SettingsOf(value);
    if (!settings || value.value.isEmpty())
        return WrapInHtml({}, wrap);
    // The inner text is requested unwrapped because the paragraph goes around it; wrapping there
    // too would nest one document in another.
    return WrapInHtml(Paragraph(GetInlineText(value, language, false), AlignmentOf(*settings)), wrap);
}

QString TDataTypePrice::GetInlineText(const TFieldValue& value, const QString&, bool wrap) const
{
    const TPriceTypeConfig* settings = SettingsOf(value);
    if (!settings || value.value.isEmpty())
        return value.value;
    const QString price = EncodeHtmlText(FormatValue(value), false);
    return WrapInHtml(settings->priceFontBold ? QString("<b>" + price + "</b>") : price, wrap);
}

QString TDataTypePrice::GetExportTextWithoutFiles(const TFieldValue& value, const QString& language,
                                                  bool wrap) const
{
    return GetCellText(value, language, wrap);
}

QString TDataTypePrice::GetPrintText(const TFieldValue& value, const QString&) const
{
    return SettingsOf(value) ? FormatValue(value) : value.value;
}

QSize TDataTypePrice::Measure(const QFont& font, const TFieldValue& value, const QString& language,
                              bool thumbnail) const
{
    const TPriceTypeConfig* settings = SettingsOf(value);
    if (!settings)
        return {0, 0};
    QFont priceFont = font;
    // GetInlineText may set the price in bold, which usually runs wider, so the width has to be
    // taken with the same weight.
    priceFont.setBold(font.bold() || settings->priceFontBold);
    return TDataTypePlain::Measure(priceFont, {.value = FormatValue(value)}, language, thumbnail);
}

bool TDataTypeBoolean::IsTrueValue(const QString& value)
{
    return TextToBool(ReplaceAll(value, booleanMark, {}));
}

TNqBitmap TDataTypeBoolean::PaintValue(const TFieldValue& value, TPaintOptions options) const
{
    static const QStringList yesPictures = {"ImgBoolTrue", "ImgBoolTrueCb", "ImgBoolTruePoint"};
    static const QStringList noPictures = {QString(), "ImgBoolFalseCb", "ImgBoolFalsePoint"};
    const auto* settings = std::get_if<TBooleanTypeConfig>(&value.settings);
    // Both lists are indexed by the variant: 1 gives "ImgBoolTrueCb" or "ImgBoolFalseCb". Without
    // settings the index is -1, and QStringList::value returns an empty name for any index outside
    // the list. Variant 0 has no picture for "no", so its empty name also leaves the bitmap
    // without an image.
    const QString name =
        (IsTrueValue(value.value) ? yesPictures : noPictures).value(settings ? settings->boolVisVariant : -1);
    TNqBitmap bitmap;
    if (!name.isEmpty())
        bitmap.image =
            InColor(GetNamedPicture(name), options.onPaper ? Qt::black : QColor()).pixmap(16).toImage();
    return bitmap;
}

QString TDataTypeBoolean::GetCellText(const TFieldValue& value, const QString& language, bool wrap) const
{
    return WrapInHtml(Paragraph(GetInlineText(value, language, false), "center"), wrap);
}

QString TDataTypeBoolean::GetInlineText(const TFieldValue& value, const QString&, bool wrap) const
{
    const TImageSource source = {value.table, value.field, booleanMark + Digit(value)};
    return WrapInHtml(MakeImageElement(source.AsText()), wrap);
}

QString TDataTypeBoolean::GetExportText(const TFieldValue& value, const QString&, bool wrap,
                                        TExportFiles& files) const
{
    // The source holds table, field and digit but not the mark, so equal truth values of one field
    // share a file name.
    const QString source = TImageSource{value.table, value.field, Digit(value)}.AsText();
    files.needed.clear();
    return WrapInHtml(Paragraph(files.Add(source + ".png", source), "center"), wrap);
}

QString TDataTypeBoolean::GetPrintText(const TFieldValue& value, const QString&) const
{
    return MakePrintImageRef(value.ImageSource());
}

QSize TDataTypeBoolean::Measure(const QFont&, const TFieldValue& value, const QString&, bool) const
{
    // Uses device-independent units: an image 32 pixels wide with a device pixel ratio of 2
    // measures 16. A value without a picture measures nothing.
    return PaintValue(value, {}).image.deviceIndependentSize().toSize();
}

int IndexOfBitmapAt(const TNqBitmaps& bitmaps, int x)
{
    for (int i = 0, right = 0; i < bitmaps.GetCount(); ++i) {
        // Right edges are summed and belong to the picture on their left: with two pictures 16
        // wide, x = 16 gives 0, x = 17 gives 1 and x = 33 gives -1.
        right += bitmaps.GetBitmap(i)->Width();
        if (right >= x)
            return i;
    }
    return -1;
}
