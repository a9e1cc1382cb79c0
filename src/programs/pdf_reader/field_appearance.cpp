/*
 * Draws the values of form fields into appearance streams, so that a viewer has something to paint
 * for them. CompleteAppearances visits the widgets page by page. Buttons get their state or a
 * tick; texts and choices are wrapped, shrunk to fit and written in a font made for the letters
 * they use. New content goes into a fresh or copied stream, which SetAppearance then makes the
 * widget's only one.
 */
#include "programs/pdf_reader/field_appearance.h"

#include <QRegularExpression>
#include <QSizeF>
#include <QStringList>
#include <qpdf/QPDFAcroFormDocumentHelper.hh>
#include <qpdf/QPDFPageDocumentHelper.hh>

namespace {

constexpr double margin = 2;
constexpr double lineHeight = 1.15;  // as widths, in parts of the font's size

// The width of a text in Liberation Sans, roughly
double WidthOf(const QString& text)
{
    // The sum is in parts of the font's size: "Will" gives 0.88 + 3 * 0.31 = 1.81, which is 18.1
    // points at size 10.
    double width = 0;
    for (const QChar letter : text) {
        if (QStringView(u" .,:;'!|()[]-/fijlrtI").contains(letter))
            width += 0.31;
        else if (QStringView(u"mwMW@%").contains(letter))
            width += 0.88;
        else
            width += letter.isUpper() ? 0.71 : 0.55;
    }
    return width;
}

// Breaks at spaces only, with the width in parts of the font's size. A word that is wider than the
// field stays whole on a line of its own, which makes FitInto try a smaller size. An empty
// paragraph still gives a line, so blank lines keep their height.
QStringList Wrap(const QString& text, double width)
{
    QStringList lines;
    for (const QString& paragraph : text.split(u'\n')) {
        QString line;
        for (const QString& word : paragraph.split(u' ')) {
            if (!line.isEmpty() && WidthOf(line + u' ' + word) > width)
                lines += std::exchange(line, word);
            else
                line += line.isEmpty() ? word : u' ' + word;
        }
        lines += line;
    }
    return lines;
}

struct TLayout
{
    double size;
    QStringList lines;
};

// Text that is too long for its field becomes smaller, since nobody can scroll in it.
TLayout FitInto(const QSizeF& field, const QString& text, double size)
{
    // Smaller letters leave room for more of them in a line, so the text is wrapped anew at each
    // size. Two lines at size 10 need 23 points; in a field 20 high they fit after three steps, at
    // about 8.57. The limit of 4 ends the loop for a field in which nothing fits.
    for (;; size *= 0.95) {
        const double width = (field.width() - 2 * margin) / size;
        const QStringList lines = Wrap(text, width);
        const bool fits =
            double(lines.size()) * lineHeight * size <= field.height() &&
            std::all_of(lines.begin(), lines.end(), [&](const auto& line) { return WidthOf(line) <= width; });
        if (fits || size < 4)
            return {size, lines};
    }
}

// Gives each letter of a text its code in a font that is made for this text. It may hold any letters then.
class TLetterCodes
{
public:
    // Codes are positions in m_letters plus 1: "Anna" becomes 01020203. After 255 different
    // letters, a further one isn't found and gets code 0, for which the font names no letter.
    // Hexadecimal digits need no escaping in the content stream.
    QString Encode(const QString& text)
    {
        QByteArray codes;
        for (const QChar letter : text) {
            if (!m_letters.contains(letter) && m_letters.size() < 255)
                m_letters += letter;
            codes += char(m_letters.indexOf(letter) + 1);
        }
        return QString::fromLatin1(codes.toHex());
    }

    // To be called after the last Encode, since it names just the letters collected until then.
    // For "Anna" the list is "1 /uni0041 /uni006E /uni0061", so code 1 is the A.
    QPDFObjectHandle Font() const
    {
        QString names;
        for (const QChar letter : m_letters)
            names += " /uni" + QString::number(letter.unicode(), 16).toUpper().rightJustified(4, u'0');
        return QPDFObjectHandle::parse("<</Type /Font /Subtype /Type1 /BaseFont /LiberationSans /Encoding "
                                       "<</Type /Encoding /Differences [1" +
                                       names.toStdString() + "]>>>>");
    }

private:
    QString m_letters;
};

// Resources may be shared with other appearances, so keys are replaced in a copy.
QPDFObjectHandle CopyOfDictionary(QPDFObjectHandle dictionary)
{
    return dictionary.isDictionary() ? dictionary.shallowCopy() : QPDFObjectHandle::newDictionary();
}

// An empty appearance of the field's size, turned as the field is
QPDFObjectHandle MakeAppearance(QPDF& pdf, QPDFAnnotationObjectHelper& widget)
{
    const QPDFObjectHandle::Rectangle area = widget.getRect();
    QSizeF size(area.urx - area.llx, area.ury - area.lly);
    QPDFObjectHandle look = widget.getObjectHandle().getKey("/MK");
    // The second remainder brings negative angles into the range 0 to 3: -90 gives -1, then 3.
    // That keeps the index into the matrices valid.
    const int turns = look.isDictionary() && look.getKey("/R").isInteger()
                          ? (look.getKey("/R").getIntValueAsInt() / 90 % 4 + 4) % 4
                          : 0;
    // After a quarter turn, the text runs along the other side of the field, so the box is laid
    // out with width and height exchanged. The matrix needs no offset, because a viewer fits the
    // turned box into the widget's rectangle.
    if (turns % 2 != 0)
        size.transpose();
    const QString matrices[] = {"1 0 0 1", "0 1 -1 0", "-1 0 0 -1", "0 -1 1 0"};
    QPDFObjectHandle appearance = QPDFObjectHandle::newStream(&pdf, "");
    appearance.replaceDict(QPDFObjectHandle::parse(QString("<</Type /XObject /Subtype /Form "
                                                           "/BBox [0 0 %1 %2] /Matrix [%3 0 0]>>")
                                                       .arg(size.width())
                                                       .arg(size.height())
                                                       .arg(matrices[turns])
                                                       .toStdString()));
    return appearance;
}

// The stream's data can only be replaced as a whole, so the old content is put in front again and
// the new one is painted over it. It was decoded on reading, hence no filter is named. "q" and "Q"
// keep colours and line widths of the addition to itself.
void Append(QPDFObjectHandle& appearance, const std::string& content)
{
    const std::shared_ptr<Buffer> before = appearance.getStreamData();
    const std::string start(reinterpret_cast<const char*>(before->getBuffer()), before->getSize());
    appearance.replaceStreamData(start + "\nq " + content + " Q\n", QPDFObjectHandle::newNull(),
                                 QPDFObjectHandle::newNull());
}

// The upper right corner is the size only for a box that starts at 0 0, as those of MakeAppearance
// do.
QSizeF SizeOf(QPDFObjectHandle appearance)
{
    const QPDFObjectHandle::Rectangle box = appearance.getDict().getKey("/BBox").getArrayAsRectangle();
    return {box.urx, box.ury};
}

// The points are parts of the box, counted from its lower left corner. In a box of 20 by 20 the
// line goes from 4 10 down to 8 4, and up to 16 16.
void AddTick(QPDFObjectHandle& appearance)
{
    const QSizeF size = SizeOf(appearance);
    const auto point = [&](double x, double y) {
        return QString("%1 %2 ").arg(x * size.width()).arg(y * size.height()).toStdString();
    };
    Append(appearance, "1.5 w " + point(0.2, 0.5) + "m " + point(0.4, 0.2) + "l " + point(0.8, 0.8) + "l S");
}

void AddText(QPDFObjectHandle& appearance, QPDFFormFieldObjectHelper& field, const QString& text)
{
    static const QRegularExpression fontOperator(R"(/\S+\s+([\d.]+)\s+Tf)");
    QString style = QString::fromStdString(field.getDefaultAppearance());
    // "/Helv 9 Tf 0 g" gives 9. Size 0, which in PDF leaves the size to the viewer, and a missing
    // operator both lead to 12.
    const double wantedSize = fontOperator.match(style).captured(1).toDouble();
    const QSizeF area = SizeOf(appearance);
    const auto [size, lines] = FitInto(area, text, wantedSize > 0 ? wantedSize : 12);

    const double height = lineHeight * size;
    const bool startsAbove = (field.getFlags() & ff_tx_multiline) != 0;
    // First the upper edge of the block of lines, then the baseline of its first line. One line of
    // size 10 in a field 20 high starts at (20 + 11.5) / 2 = 15.75, and its baseline is at 6.5.
    double y = startsAbove ? area.height() - margin : (area.height() + double(lines.size()) * height) / 2;
    y -= 0.925 * size;
    TLetterCodes codes;
    // What remains of the style, such as the colour, still applies. Only its font gives way to the
    // one made here.
    QString content = "BT " + style.remove(fontOperator) + "\n/FieldFont " + QString::number(size) + " Tf ";
    for (const QString& line : lines) {
        // Quadding is 0 for left, 1 for centred and 2 for right. With 60 points to spare, a line
        // starts at 2, 32 or 62.
        const double space = area.width() - 2 * margin - WidthOf(line) * size;
        content += QString("1 0 0 1 %1 %2 Tm <%3> Tj ")
                       .arg(margin + space * field.getQuadding() / 2)
                       .arg(y)
                       .arg(codes.Encode(line));
        y -= height;
    }
    Append(appearance, (content + "ET").toStdString());

    QPDFObjectHandle resources = CopyOfDictionary(appearance.getDict().getKey("/Resources"));
    QPDFObjectHandle fonts = CopyOfDictionary(resources.getKey("/Font"));
    fonts.replaceKey("/FieldFont", codes.Font());
    resources.replaceKey("/Font", fonts);
    appearance.getDict().replaceKey("/Resources", resources);
}

// A choice may be stored by another name than it is shown by.
QString TextOf(QPDFFormFieldObjectHelper& field)
{
    // With the choice ["DE" "Germany"], the value "DE" is shown as "Germany". Without such a pair
    // the value itself is the text, and its line ends become the single "\n" at which Wrap splits.
    const std::string value = field.getValueAsString();
    QPDFObjectHandle choices = field.getInheritableFieldValue("/Opt");
    if (choices.isArray())
        for (QPDFObjectHandle choice : choices.aitems())
            if (choice.isArray() && choice.getArrayNItems() == 2 && choice.getArrayItem(0).isString() &&
                choice.getArrayItem(1).isString() && choice.getArrayItem(0).getUTF8Value() == value)
                return QString::fromStdString(choice.getArrayItem(1).getUTF8Value());
    return QString::fromStdString(value).replace("\r\n", "\n").replace(u'\r', u'\n');
}

// Compares in lower case to find both operators that show text, "Tj" and "TJ".
bool ShowsText(QPDFObjectHandle appearance)
{
    const std::shared_ptr<Buffer> content = appearance.getStreamData();
    return QByteArray::fromRawData(reinterpret_cast<const char*>(content->getBuffer()),
                                   qsizetype(content->getSize()))
        .toLower()
        .contains("tj");
}

void SetAppearance(QPDFAnnotationObjectHelper& widget, const QPDFObjectHandle& appearance)
{
    QPDFObjectHandle appearances = QPDFObjectHandle::newDictionary();
    appearances.replaceKey("/N", appearance);
    widget.getObjectHandle().replaceKey("/AP", appearances);
    widget.getObjectHandle().removeKey("/AS");  // it would choose among several
}

// A button chooses among appearances by its state. That of its value is ticked.
void CompleteButton(QPDF& pdf, QPDFFormFieldObjectHelper& field, QPDFAnnotationObjectHelper& widget,
                    bool isOutdated)
{
    QPDFObjectHandle appearances = widget.getAppearanceDictionary();
    const std::string state = widget.getAppearanceState();
    if (appearances.isDictionary()) {
        QPDFObjectHandle states = appearances.getKey("/N");
        QPDFObjectHandle value = field.getValue();
        // The value belongs to the whole group, the states to one widget. With value /2, a radio
        // button that knows only /1 and /Off is switched to /Off.
        if (isOutdated && value.isName() && states.isDictionary())
            widget.getObjectHandle().replaceKey(
                "/AS", states.hasKey(value.getName()) ? value : QPDFObjectHandle::newName("/Off"));
    } else if (!state.empty() && state != "/Off") {
        QPDFObjectHandle appearance = MakeAppearance(pdf, widget);
        AddTick(appearance);
        SetAppearance(widget, appearance);
    }
}

// Push buttons and password fields are left as they are.
void CompleteAppearance(QPDF& pdf, QPDFFormFieldObjectHelper& field, QPDFAnnotationObjectHelper& widget,
                        bool isOutdated)
{
    if (field.isCheckbox() || field.isRadioButton()) {
        CompleteButton(pdf, field, widget, isOutdated);
    } else if ((field.isText() && (field.getFlags() & ff_tx_password) == 0) || field.isChoice()) {
        QPDFObjectHandle appearance = widget.getAppearanceStream("/N");
        const QString text = TextOf(field);
        // An existing appearance is replaced only if the document calls its appearances outdated
        // and this one shows no text. Otherwise the text would be painted twice.
        if (text.isEmpty() || (appearance.isStream() && (!isOutdated || ShowsText(appearance))))
            return;
        // Works on a copy, which keeps the background and border, since other widgets may use the
        // same stream.
        appearance = appearance.isStream() ? appearance.copyStream() : MakeAppearance(pdf, widget);
        AddText(appearance, field, text);
        SetAppearance(widget, appearance);
    }
}

}  // namespace

void CompleteAppearances(QPDF& pdf)
{
    QPDFAcroFormDocumentHelper form(pdf);
    // Must be asked before the flag is cleared. While it is set, qpdf leaves form fields out when
    // it flattens annotations, as KeepFields does afterwards.
    const bool areOutdated = form.getNeedAppearances();
    form.setNeedAppearances(false);
    for (QPDFPageObjectHelper& page : QPDFPageDocumentHelper(pdf).getAllPages()) {
        for (QPDFAnnotationObjectHelper& widget : page.getAnnotations("/Widget")) {
            QPDFFormFieldObjectHelper field = form.getFieldForAnnotation(widget);
            CompleteAppearance(pdf, field, widget, areOutdated);
        }
    }
}
