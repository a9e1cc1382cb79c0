// TNqFloatSpinEdit: a decimal number with buttons that raise and lower it.
#pragma once

#include <QDoubleSpinBox>
#include <optional>

struct TNumberRange
{
    double minimum = 0;
    double maximum = 2147483647;
    int decimals = 0;
    int keptDecimals = 0;         // when they are more, those that aren't zero show too
    bool takesThousands = false;  // 1.234 is one beside a decimal comma, even where three decimals are kept
    double step = 1;
    double largeStep = 10;     // of Page Up and Page Down
    bool emptyIsNone = false;  // a cell that is emptied has 0
};

// The user may type all that interface/edits/typed_numbers.h describes, whatever the locale. After a number
// out of range, the old value comes back.
class TNqFloatSpinEdit : public QDoubleSpinBox
{
    Q_OBJECT

public:
    explicit TNqFloatSpinEdit(QWidget* parent = nullptr);

    double largeStep = 10;

    void SetNumberRange(const TNumberRange& range);
    void SetDecimal(int decimals);  // how many are kept and shown, at least 1
    QString RangeText() const;      // asks for a number that is allowed

    void stepBy(int steps) override;

protected:
    QValidator::State validate(QString& text, int& caret) const override;
    double valueFromText(const QString& text) const override;
    void fixup(QString&) const override {}  // Qt would drop the marks of what is no number

private:
    QString BareText(QString text) const;  // without unit and blanks
    std::optional<double> NumberIn(const QString& text) const;

    bool m_takesThousands = false;
};
