#include "interface/edits/float_spin_edit.h"

#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/edits/typed_numbers.h"
#include "interface/forms/control_tools.h"
#include "interface/style/enter_key.h"

#include <QKeyEvent>
#include <QLineEdit>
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
    m_usual = range.usual;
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

// "1.905" can mean 1905 or a little less than 2. What counts is the one nearer to the usual number;
// the square root of 1000 marks the middle between both.
bool TNqFloatSpinEdit::HasThousands(const QString& text) const
{
    static const QRegularExpression notDigits("\\D");
    return m_takesThousands || decimals() < 3 ||
           QString(text).remove(notDigits).toDouble() < m_usual * std::sqrt(1000);
}

std::optional<double> TNqFloatSpinEdit::NumberIn(QString text) const
{
    for (const QString& fix : {prefix().trimmed(), suffix().trimmed()})
        text = ReplaceAll(text, fix, {});  // the user may have typed it once more
    bool isNumber = false;
    const double value =
        PlainNumber(text, HasThousands(text) ? GroupMarkOf(locale()) : QString()).toDouble(&isNumber);
    if (!isNumber || (decimals() == 0 && value != std::floor(value)))  // half a page isn't one
        return std::nullopt;
    // 2.675 becomes 2.68, though its double falls a little short of that.
    const double above = std::nextafter(value, std::copysign(HUGE_VAL, value));
    return QString::number(above, 'f', decimals()).toDouble();
}

// The text stays as it is typed: what a mark means is known only at its end.
QValidator::State TNqFloatSpinEdit::validate(QString& text, int&) const
{
    const std::optional<double> number = NumberIn(text);
    return number && *number >= minimum() && *number <= maximum() ? QValidator::Acceptable
                                                                  : QValidator::Intermediate;
}

double TNqFloatSpinEdit::valueFromText(const QString& text) const
{
    return NumberIn(text).value_or(text == specialValueText() ? minimum() : value());
}

void TNqFloatSpinEdit::keyPressEvent(QKeyEvent* event)
{
    if (IsEnter(event->key()) && !hasAcceptableInput())
        event->ignore();  // the dialog's, which checks it
    else
        QDoubleSpinBox::keyPressEvent(event);
}

void TNqFloatSpinEdit::focusOutEvent(QFocusEvent* event)
{
    const QString typed = lineEdit()->text();
    const bool isNumber = hasAcceptableInput();
    QDoubleSpinBox::focusOutEvent(event);
    if (isNumber)
        return;
    lineEdit()->setText(typed);
    TellRefusal();
}

void TNqFloatSpinEdit::TellRefusal()
{
    if (isVisible())
        TellBelow(*lineEdit(), RangeText());
}

int TNqFloatSpinEdit::WholeNumber()
{
    interpretText();
    return RoundToNearest(value());
}

bool TNqFloatSpinEdit::Check()
{
    if (hasAcceptableInput()) {
        interpretText();
        return true;
    }
    setFocus();
    TellRefusal();
    return false;
}

bool CheckNumbers(const QWidget& window)
{
    const QList<TNqFloatSpinEdit*> edits = window.findChildren<TNqFloatSpinEdit*>();
    return std::ranges::all_of(edits, [](TNqFloatSpinEdit* edit) {
        return !edit->isVisible() || !edit->isEnabled() || edit->Check();
    });
}
