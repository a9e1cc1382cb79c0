#include "interface/edits/float_spin_edit.h"

#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/edits/typed_numbers.h"

#include <QRegularExpression>
#include <climits>
#include <cmath>

TNqFloatSpinEdit::TNqFloatSpinEdit(QWidget* parent) : QDoubleSpinBox(parent)
{
    setRange(-INT_MAX, INT_MAX);
    setKeyboardTracking(false);  // else the 15 on the way to a refused 150 would be the old value
}

void TNqFloatSpinEdit::SetNumberRange(const TNumberRange& range)
{
    setDecimals(std::max(range.decimals, range.keptDecimals));
    setRange(range.minimum, range.maximum);
    setSingleStep(range.step);
    largeStep = range.largeStep;
    m_takesThousands = range.takesThousands;
}

void TNqFloatSpinEdit::SetDecimal(int decimals)
{
    if (decimals > 0)
        setDecimals(decimals);
}

QString TNqFloatSpinEdit::RangeText() const
{
    return WideFormat(TranslateText("!!Bitte geben Sie eine Zahl von %s bis %s ein."),
                      {textFromValue(minimum()), textFromValue(maximum())});
}

// Qt asks for ten steps at once when it means a large one.
void TNqFloatSpinEdit::stepBy(int steps)
{
    if (std::abs(steps) < 10)
        QDoubleSpinBox::stepBy(steps);
    else
        setValue(value() + steps / 10 * largeStep);
}

QString TNqFloatSpinEdit::BareText(QString text) const
{
    static const QRegularExpression markTwice("([.,])[.,]+");
    if (text.startsWith(prefix()))
        text.remove(0, prefix().size());
    if (text.endsWith(suffix()))
        text.chop(suffix().size());
    return WithoutDigitSpacing(text.replace(locale().negativeSign(), "-")).replace(markTwice, "\\1");
}

std::optional<double> TNqFloatSpinEdit::NumberIn(const QString& text) const
{
    const bool hasThousands = m_takesThousands || decimals() < 3;
    QString number = WithoutGroupMarks(BareText(text), hasThousands ? GroupMarkOf(locale()) : QString());
    bool isNumber = false;
    const double value = number.replace(u',', u'.').toDouble(&isNumber);
    // 2.675 becomes 2.68, though its double falls a little short of that.
    const double above = std::nextafter(value, std::copysign(HUGE_VAL, value));
    return isNumber ? std::optional(QString::number(above, 'f', decimals()).toDouble()) : std::nullopt;
}

// The text stays as it is typed: what a mark means is known only at its end. A number out of range does too:
// without the refused key, -3 would be 3, and 150 be 15.
QValidator::State TNqFloatSpinEdit::validate(QString& text, int&) const
{
    static const QRegularExpression digitsAndMarks("^[+-]?[0-9.,]*$");
    if (!digitsAndMarks.match(BareText(text)).hasMatch())
        return QValidator::Invalid;
    const std::optional<double> number = NumberIn(text);
    return number && *number >= minimum() && *number <= maximum() ? QValidator::Acceptable
                                                                  : QValidator::Intermediate;
}

double TNqFloatSpinEdit::valueFromText(const QString& text) const
{
    return NumberIn(text).value_or(text == specialValueText() ? minimum() : value());
}
