/*
 * Lets a spin box take numbers of either sign, move by largeStep, and accept both decimal marks
 * while the user types.
 */
#include "interface/float_spin_edit.h"

#include <climits>

TNqFloatSpinEdit::TNqFloatSpinEdit(QWidget* parent) : QDoubleSpinBox(parent) { setRange(-INT_MAX, INT_MAX); }

void TNqFloatSpinEdit::SetDecimal(int decimals)
{
    if (decimals > 0)
        setDecimals(decimals);
}

// Qt asks for ten steps at once when it means a large one.
void TNqFloatSpinEdit::stepBy(int steps)
{
    if (std::abs(steps) < 10)
        QDoubleSpinBox::stepBy(steps);
    else
        setValue(value() + steps / 10 * largeStep);
}

QValidator::State TNqFloatSpinEdit::validate(QString& text, int& caret) const
{
    const QString mark = locale().decimalPoint();
    text.replace(u'.', mark).replace(u',', mark);
    // A mark typed next to the existing one is merged with it: 1..5 becomes 1.5, with the caret
    // behind the mark.
    const qsizetype twice = text.indexOf(mark + mark);
    if (twice >= 0) {
        text.remove(twice, mark.size());
        caret = int(twice + mark.size());
    }
    return QDoubleSpinBox::validate(text, caret);
}
