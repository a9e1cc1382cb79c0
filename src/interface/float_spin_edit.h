// TNqFloatSpinEdit: a decimal number with buttons that raise and lower it.
#pragma once

#include <QDoubleSpinBox>

// "," and "." both are the decimal mark, whatever the locale: a typed 1.5 never reads as 15.
class TNqFloatSpinEdit : public QDoubleSpinBox
{
    Q_OBJECT

public:
    explicit TNqFloatSpinEdit(QWidget* parent = nullptr);

    double largeStep = 10;  // of Page Up and Page Down

    void SetDecimal(int decimals);  // how many are kept and shown, at least 1

    void stepBy(int steps) override;

protected:
    QValidator::State validate(QString& text, int& caret) const override;
};
