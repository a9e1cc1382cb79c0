/*
 * Turns an object of a print document into a line of fields with tabs between them, and back.
 * PassFields names the fields of each kind once and hands them to a TWriter or a TReader, whose
 * methods have the same names, so both directions keep the same order. Pictures are copied into
 * the folder, and the line holds just the file name. The line doesn't tell the kind of object: the
 * caller of LoadFromText must pass one that already holds the right kind.
 */
#include "printing/object_texts.h"

#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/text/numbers.h"

namespace {

// Both marks replace characters within a text that would otherwise break up the line or its
// fields.
const QString lineBreakMark = "|$§$|";
const QString tabMark = "|$§t$|";

// Colours are stored as 0xBBGGRR.
uint SwapRedAndBlue(uint color) { return qRgb(qBlue(color), qGreen(color), qRed(color)) & 0xFFFFFF; }

// Each kind of object has one function that names its fields in their order. With a TWriter it makes a line
// of them, with a TReader it takes them from one.
class TWriter
{
public:
    explicit TWriter(const QString& folder) : m_folder(folder) {}

    void Text(const QString& text)
    {
        m_fields += QString(text).replace("\r\n", lineBreakMark).replace(u'\t', tabMark);
    }
    void File(const QString& fileName)
    {
        // The random name keeps two pictures with equal file names from overwriting each other. As
        // no path is stored, the folder can be moved along with its lines.
        const QString copy = MakeRandomFileName(m_folder, ExtractExtNoDot(fileName));
        CopyFileIfChanged(fileName, copy);
        m_fields += QFileInfo(ToNativePath(copy)).fileName();
    }
    // The alpha value is dropped, and TReader sets it to 0xFF again. Pure red, 0xFFFF0000, is
    // written as 255.
    void Color(uint color) { m_fields += QString::number(SwapRedAndBlue(color)); }
    void Number(int number) { m_fields += QString::number(number); }
    void Number(double number) { m_fields += FloatToTextWithDot(number); }
    void Number(bool isOn) { m_fields += QString::number(isOn ? -1 : 0); }
    void Number(TMixedStringAlign align) { Number(int(align)); }

    QString Line() const { return m_fields.join(u'\t'); }

private:
    const QString m_folder;
    QStringList m_fields;
};

class TReader
{
public:
    TReader(const QString& folder, const QString& line) : m_folder(folder), m_fields(line.split(u'\t')) {}

    void Text(QString& text) { text = Next().replace(tabMark, "\t").replace(lineBreakMark, "\r\n"); }
    void File(QString& fileName)
    {
        const QString name = Next();
        // The name comes from the line, so it has to lead to a place inside the folder; otherwise
        // the whole line is invalid.
        m_isValid &= !name.isEmpty() && IsInside(m_folder, m_folder + u'/' + name);
        fileName = m_folder + u'/' + name;
    }
    void Color(uint& color)
    {
        int stored = 0;
        Number(stored);
        color = 0xFF000000 | SwapRedAndBlue(uint(stored));
    }
    void Number(int& number)
    {
        bool isNumber = false;
        number = Next().toInt(&isNumber);
        // Reading goes on after a bad field, but m_isValid never turns true again, so a single
        // check at the end is enough.
        m_isValid &= isNumber;
    }
    void Number(double& number)
    {
        const std::optional<double> read = TryTextToFloatWithDot(Next());
        m_isValid &= read.has_value();
        number = read.value_or(0);
    }
    void Number(bool& isOn)
    {
        int number = 0;
        Number(number);
        isOn = number != 0;
    }
    void Number(TMixedStringAlign& align)
    {
        int number = 0;
        Number(number);
        // Checked because the cast would take any number. Centre has to stay the largest value of
        // the enumeration.
        m_isValid &= number >= 0 && number <= int(TMixedStringAlign::Centre);
        align = TMixedStringAlign(number);
    }

    // Fields left over make a line invalid, just as missing ones do in Next.
    bool IsValid() const { return m_isValid && m_fields.isEmpty(); }

private:
    QString Next()
    {
        m_isValid &= !m_fields.isEmpty();
        return m_fields.isEmpty() ? QString() : m_fields.takeFirst();
    }

    const QString m_folder;
    QStringList m_fields;
    bool m_isValid = true;
};

void PassRect(auto& pass, auto& rect)
{
    int x = rect.x();
    int y = rect.y();
    int width = rect.width();
    int height = rect.height();
    for (int* number : {&x, &y, &width, &height})
        pass.Number(*number);
    // The rectangle is const when it is written, so only reading puts the numbers back into it.
    if constexpr (!std::is_const_v<std::remove_reference_t<decltype(rect)>>)
        rect = QRect(x, y, width, height);
}

void PassCorners(auto& pass, auto& shape, QPoint from, QPoint to)
{
    for (int* number : {&from.rx(), &from.ry(), &to.rx(), &to.ry()})
        pass.Number(*number);
    // Works for a line and for a rectangle, as both can be made from two points. A box at 10, 20
    // with width 30 and height 40 passes 10, 20, 39, 59, since QRect counts its bottom right
    // corner as inside; PassRect would pass 10, 20, 30, 40.
    if constexpr (!std::is_const_v<std::remove_reference_t<decltype(shape)>>)
        shape = {from, to};
}

template <typename TObject, typename TKind>
concept IsKind = std::is_same_v<std::remove_const_t<TObject>, TKind>;

template <typename TObject>
void PassFields(auto& pass, TObject& object)
{
    // The order of these calls is the format of the line: whoever changes it can't read lines
    // saved before.
    if constexpr (IsKind<TObject, TVPEWideStringTextObject>) {
        auto& format = object.format;
        pass.Text(object.text);
        pass.Text(format.font.name);
        pass.Number(format.font.size);
        PassRect(pass, object.rect);
        pass.Number(format.lineAlign);
        pass.Number(format.hAlign);
        pass.Number(format.vAlign);
        pass.Color(format.color);
        pass.Number(format.font.bold);
        pass.Number(format.font.underline);
        pass.Number(format.font.italic);
        pass.Number(format.font.strikeOut);
        pass.Number(format.charPitch);
        pass.Number(format.rotation);
        pass.Number(format.wordWrap);
        pass.Number(format.lineSpacing);
    } else if constexpr (IsKind<TObject, TVPEPictureObject>) {
        pass.File(object.fileName);
        PassRect(pass, object.rect);
    } else if constexpr (IsKind<TObject, TVPELineObject>) {
        PassCorners(pass, object.line, object.line.p1(), object.line.p2());
        pass.Number(object.penWidth);
        pass.Color(object.color);
    } else {
        PassCorners(pass, object.rect, object.rect.topLeft(), object.rect.bottomRight());
        pass.Number(object.penWidth);
        pass.Color(object.penColor);
        pass.Number(object.transparent);
        pass.Color(object.fillColor);
    }
}

}  // namespace

QString SaveToText(const TVPEObject& object, const QString& folder)
{
    TWriter writer(folder);
    std::visit([&](const auto& kind) { PassFields(writer, kind); }, object);
    return writer.Line();
}

bool LoadFromText(TVPEObject& object, const QString& folder, const QString& line)
{
    TReader reader(folder, line);
    // The copy brings along the kind, by which std::visit chooses the fields, and leaves the
    // caller's object untouched if the line proves invalid.
    TVPEObject read = object;
    std::visit([&](auto& kind) { PassFields(reader, kind); }, read);
    if (!reader.IsValid())
        return false;
    object = read;
    return true;
}
