#include "interface/edits/typed_numbers.h"

#include "foundation/text/text.h"

#include <QLocale>
#include <QRegularExpression>

namespace {

// Of three digits. In India only the last has three, and the others have two.
const QString groups =
    "^[+-]?[1-9]\\d{0,2}([\\h.," + apostrophes + "])((?:\\d{3}\\1)*|(?:\\d\\d(?=,)\\1)+)\\d{3}";

// A blank or apostrophe that parts no group of three digits: "1 5" is a slip, and 5' are feet.
bool HasStraySpacing(const QString& text)
{
    static const QRegularExpression strayMark("\\d(\\s+(?=\\d)|[" + apostrophes + "])(?!\\d{3}(?!\\d))",
                                              QRegularExpression::UseUnicodePropertiesOption);
    return text.contains(strayMark);
}

// Nor the invisible signs of copied texts; with the usual digits and minus
QString WithoutDigitSpacing(const QString& text)
{
    static const QRegularExpression spacing("[\\s\\p{Cf}" + apostrophes + ']',
                                            QRegularExpression::UseUnicodePropertiesOption);
    return WithUsualDigits(text).remove(spacing).replace(u'\u2212', u'-');
}

}  // namespace

// Many locales with a decimal comma part thousands by a blank, as official texts do. People also write a dot.
QString GroupMarkOf(const QLocale& locale)
{
    return locale.decimalPoint() == "," ? QString(".") : locale.groupSeparator();
}

QString WithoutGroupMarks(QString number, const QString& groupMark)
{
    static const QRegularExpression grouped(groups + "((?!\\1)[.,]\\d*)?$");
    const QRegularExpressionMatch match = grouped.match(number);
    const QString mark = match.captured(1);
    const bool mayBeDecimalMark = (mark == "." || mark == ",") && match.capturedView(2).isEmpty() &&
                                  !match.hasCaptured(3) && mark != groupMark;
    return match.hasMatch() && !mayBeDecimalMark ? number.remove(mark) : number;
}

QString PlainNumber(const QString& typed, const QString& groupMark)
{
    static const QRegularExpression markTwice("([.,])[.,]+");
    static const QRegularExpression number("^[+-]?(\\d+[.,]?\\d*|[.,]\\d+)$");
    if (HasStraySpacing(typed))
        return {};
    const QString bare = WithoutDigitSpacing(typed).replace(markTwice, "\\1");
    const QString plain = WithoutGroupMarks(bare, groupMark);
    return plain.contains(number) ? ReplaceAll(plain, ",", ".") : QString();
}

// All marks before the dash of "1.250.-" part thousands.
QString WithCents(QString price)
{
    static const QRegularExpression noCents("(?<=\\d)\\h*[.,:][\\p{Pd}−]+(?=\\D*$)");
    const bool hasCommas = price.first(std::max<qsizetype>(price.indexOf(noCents), 0)).contains(u',');
    return price.replace(noCents, hasCommas ? ".00" : ",00");
}

// "EUR 12,50", "500,-", "10 %". A mark behind letters belongs to them, as in "Fr.90".
QString WithoutUnits(const QString& typed, const TUnitCheck& isUnit)
{
    static const QString gap = "[\\s\\p{Cf}]*";
    static const QString unit = gap + R"((\p{L}[\p{L}.]*\p{Sc}?|[\p{Sc}%×])?)" + gap;
    static const QRegularExpression parts('^' + unit + "([^\\p{L}\\p{Sc}%×]*?)" + unit + '$',
                                          QRegularExpression::UseUnicodePropertiesOption);
    const QRegularExpressionMatch match = parts.match(WithCents(typed));
    const auto isKnown = [&](int group) {
        const QString found = match.captured(group);
        return found.isEmpty() || isUnit(found);
    };
    return match.hasMatch() && isKnown(1) && isKnown(3) ? match.captured(2) : typed;
}
