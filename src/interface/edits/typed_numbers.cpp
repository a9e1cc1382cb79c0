#include "interface/edits/typed_numbers.h"

#include "foundation/text/text.h"

#include <QLocale>
#include <QRegularExpression>

namespace {

// Of three digits. In India only the last has three, and the others have two.
const QString groups =
    "^[+-]?[1-9]\\d{0,2}([\\h.," + apostrophes + "])((?:\\d{3}\\1)*|(?:\\d\\d(?=,)\\1)+)\\d{3}";

}  // namespace

QString WithoutDigitSpacing(const QString& text)
{
    static const QRegularExpression spacing("[\\s\\p{Cf}" + apostrophes + ']',
                                            QRegularExpression::UseUnicodePropertiesOption);
    return WithUsualDigits(text).remove(spacing).replace(u'\u2212', u'-');
}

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

bool HasStraySpacing(const QString& text)
{
    static const QRegularExpression strayMark("\\d(\\s+(?=\\d)|[" + apostrophes + "])(?!\\d{3}(?!\\d))",
                                              QRegularExpression::UseUnicodePropertiesOption);
    return text.contains(strayMark);
}

bool EndsInsideGroup(const QString& number)
{
    static const QRegularExpression unfinished(groups + "\\1\\d{0,2}$");
    return number.contains(unfinished);
}
