/*
 * Converts between Qt's UTF-16 texts and bytes. Windows-1252 is done with a table of its own;
 * UTF-8 goes through Qt, and other code pages go through iconv, with Windows-1252 as the fallback
 * when iconv doesn't know the page. On top of these stand two functions that guess:
 * WithRightEncoding undoes a misreading by turning the text back into bytes and reading them as
 * UTF-8, and UnmarkedTextToWide chooses between UTF-8 and the code pages of a language.
 */
#include "foundation/text/encodings.h"

#include <QHash>
#include <algorithm>
#include <array>
#include <cerrno>
#include <cstring>
#include <iconv.h>

namespace {

// The code units of the bytes 0x80 to 0x9F. The five that the code page leaves open stand for themselves.
constexpr std::array<char16_t, 32> upperControls = {
    0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160,
    0x2039, 0x0152, 0x008D, 0x017D, 0x008F, 0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022,
    0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178,
};

// The one place that decides what Windows-1252 can hold; writing and testing both rest on it.
std::optional<char> ByteOf(char16_t character)
{
    if (character < 0x80 || (character >= 0xA0 && character <= 0xFF))
        return char(character);
    // The position in the table is the byte less 0x80: the euro sign 0x20AC is first and gives
    // 0x80. U+0080 itself is not in the table and has no byte.
    for (size_t i = 0; i < upperControls.size(); ++i)
        if (upperControls[i] == character)
            return char(0x80 + i);
    return std::nullopt;
}

}  // namespace

char WideCharToCp1252(char16_t character) { return ByteOf(character).value_or('?'); }

char16_t Cp1252CharToWide(char byte)
{
    // A plain char may be signed; 0x80 would then be negative and miss the table.
    const auto value = uchar(byte);
    return value >= 0x80 && value < 0xA0 ? upperControls[value - 0x80] : value;
}

QByteArray WideToCp1252(QStringView text)
{
    QByteArray bytes(text.size(), Qt::Uninitialized);
    for (qsizetype i = 0; i < text.size(); ++i)
        bytes[i] = WideCharToCp1252(text[i].unicode());
    return bytes;
}

QString Cp1252ToWide(QByteArrayView bytes)
{
    QString text = QString::fromLatin1(bytes);  // the same but for 32 characters
    // The subtraction is unsigned: values below 0x80 wrap to huge ones, and a single comparison
    // picks out 0x80 to 0x9F.
    for (QChar& character : text)
        if (character.unicode() - 0x80u < upperControls.size())
            character = Cp1252CharToWide(char(character.unicode()));
    return text;
}

bool IsCp1252Text(QStringView text)
{
    return std::all_of(text.begin(), text.end(), [](QChar c) { return ByteOf(c.unicode()).has_value(); });
}

QByteArray WideToByteText(QStringView text)
{
    QByteArray bytes(text.size(), Qt::Uninitialized);
    // Differs from WideToCp1252 for U+0080 to U+009F, which keep their value. So a text misread as
    // ISO 8859-1 and one misread as Windows-1252 both lead back to the bytes they came from.
    for (qsizetype i = 0; i < text.size(); ++i)
        bytes[i] = text[i].unicode() < 256 ? char(text[i].unicode()) : WideCharToCp1252(text[i].unicode());
    return bytes;
}

QByteArray WideToAnsiLowBytes(QStringView text)
{
    QByteArray bytes(text.size(), Qt::Uninitialized);
    // Cuts off the high byte without any mapping: the euro sign 0x20AC becomes 0xAC, and the text
    // can't be restored from that.
    for (qsizetype i = 0; i < text.size(); ++i)
        bytes[i] = char(text[i].unicode() & 0xFF);
    return bytes;
}

QByteArray WideToUtf8(QStringView text) { return text.toUtf8(); }

QString Utf8ToWide(QByteArrayView bytes) { return QString::fromUtf8(bytes); }

QString WithRightEncoding(const QString& text)
{
    const auto isAscii = [](QChar c) { return c.unicode() < 0x80; };
    // A character that no single byte could have produced proves that the text wasn't misread this
    // way.
    const auto isOneByte = [](QChar c) { return c.unicode() < 0x100 || ByteOf(c.unicode()); };
    // Those that a French "É" before a no-break space and a Chinese "元" in its code page would become
    const auto isUnusual = [](QChar c) {
        // Those byte pairs are valid UTF-8 by accident: C9 A0 reads as U+0260 and D4 AA as U+052A.
        // Such a result is taken as a sign that the text was right before.
        return (c.unicode() >= 0x250 && c.unicode() < 0x2B0) || (c.unicode() >= 0x500 && c.unicode() < 0x530);
    };
    if (std::ranges::all_of(text, isAscii) || !std::ranges::all_of(text, isOneByte))
        return text;
    // "Ã¼" gives the bytes C3 BC, which are UTF-8 for "ü". The next round finds the single byte
    // FC, no valid UTF-8, and returns "ü".
    const QByteArray bytes = WideToByteText(text);
    const QString meant = Utf8ToWide(bytes);
    if (!bytes.isValidUtf8() || std::ranges::any_of(meant, isUnusual))
        return text;
    // This comes to an end, because each round turns at least two characters into fewer.
    return WithRightEncoding(meant);  // it may have been saved so twice
}

QByteArray WideToUtf16(QStringView text)
{
    return {reinterpret_cast<const char*>(text.utf16()), text.size() * 2};
}

QString Utf16ToWide(QByteArrayView bytes)
{
    // The division drops a single last byte.
    return QString(reinterpret_cast<const QChar*>(bytes.data()), bytes.size() / 2);
}

static QByteArray NameOfCodePage(int codePage)
{
    const bool isIso = codePage > 28590 && codePage <= 28606;  // 28592 is ISO 8859-2
    return isIso ? "ISO-8859-" + QByteArray::number(codePage - 28590) : "CP" + QByteArray::number(codePage);
}

QString CodePageToWide(QByteArrayView bytes, int codePage)
{
    if (codePage == 65001)
        return Utf8ToWide(bytes);
    // 1252 is treated like a page that iconv doesn't know, so that the table above handles it,
    // including the five bytes left open there.
    const iconv_t converter =
        codePage == 1252 ? iconv_t(-1) : iconv_open("UTF-16LE", NameOfCodePage(codePage).constData());
    if (converter == iconv_t(-1))
        return Cp1252ToWide(bytes);

    QString text(bytes.size() * 2, Qt::Uninitialized);  // a byte becomes a pair at most
    QByteArray copy = bytes.toByteArray();              // iconv wants its input writable
    char* input = copy.data();
    size_t inputLeft = size_t(copy.size());
    auto* output = reinterpret_cast<char*>(text.data());
    size_t outputLeft = size_t(text.size()) * 2;
    // When iconv stops at a byte it can't read, U+FFFD is written, that one byte is skipped and
    // the conversion goes on behind it. The input shrinks each time, so the loop ends.
    while (inputLeft > 0 && iconv(converter, &input, &inputLeft, &output, &outputLeft) == size_t(-1)) {
        const QChar unknown = QChar::ReplacementCharacter;
        std::memcpy(output, &unknown, sizeof unknown);
        output += sizeof unknown;
        outputLeft -= sizeof unknown;
        ++input;
        --inputLeft;
    }
    iconv(converter, nullptr, nullptr, &output, &outputLeft);  // a last letter that waited for an accent
    iconv_close(converter);
    // The buffer was made for the longest result and never initialized; its unused end, counted in
    // bytes, has to go.
    text.chop(qsizetype(outputLeft / 2));
    return text;
}

QByteArray WideToCodePageText(const QString& text, int codePage)
{
    if (codePage == 65001)
        return text.toUtf8();
    const iconv_t converter =
        codePage == 1252 ? iconv_t(-1) : iconv_open(NameOfCodePage(codePage).constData(), "UTF-16LE");
    if (converter == iconv_t(-1))
        return WideToCp1252(text);

    QByteArray result;
    QString copy = text;  // iconv wants its input writable
    auto* input = reinterpret_cast<char*>(copy.data());
    size_t inputLeft = size_t(copy.size()) * 2;
    // Converts in blocks of 1024 bytes. A full block (E2BIG) is no error: it is appended and the
    // next pass continues where iconv stopped.
    while (inputLeft > 0) {
        std::array<char, 1024> block;
        char* output = block.data();
        size_t outputLeft = block.size();
        const size_t status = iconv(converter, &input, &inputLeft, &output, &outputLeft);
        // errno is read before anything else is called that might change it.
        const bool isLacking = status == size_t(-1) && errno != E2BIG;
        result.append(block.data(), output - block.data());
        if (isLacking) {
            // A character that the code page lacks; both halves of a pair count as one.
            const auto* character = reinterpret_cast<const QChar*>(input);
            // A pair takes four bytes of input and gives one "?". Skipping only half of it would
            // leave a lone surrogate, and so a second "?".
            const bool isPair =
                inputLeft >= 4 && character[0].isHighSurrogate() && character[1].isLowSurrogate();
            result.append('?');
            input += isPair ? 4 : 2;
            inputLeft -= isPair ? 4 : 2;
        }
    }
    iconv_close(converter);
    return result;
}

namespace {

struct TCodePages
{
    int latin = 1252;
    int own = 1252;  // of the other alphabet that the language is written in
};

TCodePages CodePagesOf(const QString& language)
{
    // The two pages differ where a language meets both alphabets: Serbian has 1250 for Latin and
    // 1251 for Cyrillic letters. A language that isn't listed gets 1252 for both.
    static const QHash<QString, TCodePages> codePages = {
        {"CS", {1250, 1250}}, {"HR", {1250, 1250}}, {"HU", {1250, 1250}}, {"PL", {1250, 1250}},
        {"RO", {1250, 1250}}, {"SK", {1250, 1250}}, {"SL", {1250, 1250}}, {"SR", {1250, 1251}},
        {"BG", {1252, 1251}}, {"RU", {1252, 1251}}, {"EL", {1252, 1253}}, {"TR", {1254, 1254}},
        {"IW", {1252, 1255}}, {"AR", {1252, 1256}}, {"ET", {1257, 1257}}, {"LT", {1257, 1257}},
        {"LV", {1257, 1257}}, {"JA", {932, 932}},   {"ZH", {936, 936}},   {"KO", {949, 949}}};
    return codePages.value(language.toUpper());
}

// The words of another alphabet have no plain Latin letters in them, while letters with accents stand between
// such.
bool IsInOtherAlphabet(QByteArrayView bytes)
{
    const auto isPlain = [](uchar c) { return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'); };
    const auto isOther = [](uchar c) {  // in nearly all code pages
        return c >= 0xC0 || (c >= 0x8A && c <= 0x8F) || (c >= 0x9A && c <= 0x9F);
    };
    qsizetype mixedPairs = 0;
    qsizetype otherPairs = 0;
    // Looks at neighbouring bytes. The six letters of "привет" in 1251 make five other pairs and
    // no mixed one, "Müller" in 1252 two mixed pairs and no other.
    for (qsizetype i = 1; i < bytes.size(); ++i) {
        const auto first = uchar(bytes[i - 1]);
        const auto second = uchar(bytes[i]);
        otherPairs += isOther(first) && isOther(second);
        mixedPairs += (isOther(first) && isPlain(second)) || (isPlain(first) && isOther(second));
    }
    // The factor leaves room for some mixed pairs in a text of the other alphabet. Without any
    // pairs the answer is false, which means the Latin page.
    return otherPairs > 4 * mixedPairs;
}

}  // namespace

QString UnmarkedTextToWide(QByteArrayView bytes, const QString& language)
{
    // Plain ASCII and empty input end here too.
    if (bytes.isValidUtf8())  // no text in a code page happens to be that
        return Utf8ToWide(bytes);
    const TCodePages codePages = CodePagesOf(language);
    return CodePageToWide(bytes, IsInOtherAlphabet(bytes) ? codePages.own : codePages.latin);
}
