// TNqFloatSpinEdit: a decimal number with buttons that raise and lower it.
#pragma once

#include <QDoubleSpinBox>
#include <optional>

// "," and "." both are the decimal mark, whatever the locale: a typed 1.5 never reads as 15. They part
// thousands only where they can mean nothing else: in 1.234,5 and 1.234.567, and in a German 1.234 when fewer
// than three decimals are kept.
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
    double valueFromText(const QString& text) const override;
    void fixup(QString&) const override {}  // Qt would drop the marks of what is no number

private:
    QString BareText(QString text) const;  // without unit and blanks
    std::optional<double> NumberIn(const QString& text) const;
};
