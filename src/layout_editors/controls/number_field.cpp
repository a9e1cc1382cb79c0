/*
 * Wraps a spin box and remembers both the value it was given and what the box made of it, so that
 * rounding alone never changes a value. Changes go out through OnChange; a refusal shows the
 * allowed range below the edit until the input is acceptable again.
 */
#include "layout_editors/controls/number_field.h"

#include "interface/forms/form_building.h"
#include "interface/style/looks.h"

#include <QLineEdit>
#include <functional>

class TNumberField::TEdit : public TNqFloatSpinEdit
{
public:
    using TNqFloatSpinEdit::TNqFloatSpinEdit;

    std::function<void()> OnRefused;

    QLineEdit& Line() const { return *lineEdit(); }

    QString textFromValue(double value) const override  // without the noughts at the end
    {
        QString text = locale().toString(value, 'f', decimals());
        // Without a decimal point the noughts count: 100 must not become 1. With one, "2.500" is
        // cut to "2.5", and "3.00" first to "3." and then to "3".
        if (!text.contains(locale().decimalPoint()))
            return text;
        while (text.endsWith(locale().zeroDigit()))
            text.chop(1);
        return text.endsWith(locale().decimalPoint()) ? text.chopped(1) : text;
    }

protected:
    void TellRefusal() override { OnRefused(); }
};

TNumberField::TNumberField(const QString& name, const TNumberRange& range, std::optional<TMassSystem> unit)
    : m_unit(unit),
      m_edit(Named(name, new TEdit)),
      m_error(Named(name + "Error", new QLabel))
{
    m_edit->SetNumberRange(range);
    m_edit->setKeyboardTracking(true);  // the preview follows
    if (unit)
        m_edit->setSuffix(u' ' + GetMassSystemName(*unit));
    m_edit->setFixedWidth(Scaled(136));
    SetTextKind(*m_error, TTextKind::Error);
    m_error->setWordWrap(true);
    m_error->hide();
    setFocusProxy(m_edit);

    auto* layout = MakeTightLayout<QVBoxLayout>(this, Scaled(4));
    layout->addWidget(m_edit);
    layout->addWidget(m_error);
    const auto changed = [this] {
        if (HasNumber())
            m_error->hide();
        emit OnChange();
    };
    // The text also changes while the input is not yet acceptable, when valueChanged can stay
    // silent. One keystroke may therefore emit OnChange twice.
    connect(&m_edit->Line(), &QLineEdit::textChanged, this, changed);
    connect(m_edit, &QDoubleSpinBox::valueChanged, this, changed);
    m_edit->OnRefused = [this] {
        m_error->setText(m_edit->RangeText());
        m_error->show();
    };
}

// The edit goes later, and may then lose the focus.
TNumberField::~TNumberField()
{
    // The edit is a child widget, deleted only after this destructor has run, while its handlers
    // still point here. The function is empty rather than unset, because TellRefusal calls it
    // unchecked.
    m_edit->OnRefused = [] {};
    m_edit->disconnect(this);
    m_edit->Line().disconnect(this);
}

void TNumberField::SetValue(double value)
{
    m_edit->setValue(m_unit ? ToDisplayUnit(*m_unit, value) : value);
    m_value = value;
    // Read back after rounding and limiting: with two decimals, 1.234 is shown as 1.23, and
    // GetValue still returns 1.234 as long as 1.23 stands there.
    m_shown = m_edit->value();
}

double TNumberField::GetValue() const
{
    const double shown = m_edit->value();
    if (shown == m_shown)
        return m_value;
    return m_unit ? FromDisplayUnit(*m_unit, shown) : shown;
}

bool TNumberField::HasNumber() const { return m_edit->hasAcceptableInput(); }
