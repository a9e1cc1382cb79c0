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
    double usual = 0;             // or only where that comes nearer to this number, such as the former rate
    double step = 1;
    double largeStep = 10;     // of Page Up and Page Down
    bool emptyIsNone = false;  // a cell that is emptied has 0
};

// The user may type all that interface/edits/typed_numbers.h describes, whatever the locale. What is no
// number, or out of range, stays for him to see, and a hint tells so: without its refused keys, 5-6 would be
// 56, and 150 be 15. No form ends by "OK" meanwhile.
class TNqFloatSpinEdit : public QDoubleSpinBox
{
    Q_OBJECT

public:
    explicit TNqFloatSpinEdit(QWidget* parent = nullptr);

    double largeStep = 10;

    void SetNumberRange(const TNumberRange& range);
    void SetDecimal(int decimals);  // how many are kept and shown, at least 1
    QString RangeText() const;      // asks for a number that is allowed
    int WholeNumber();              // with what is still being typed
    bool Check();                   // else tells what is wrong, and takes the focus

    void stepBy(int steps) override;

protected:
    QValidator::State validate(QString& text, int& caret) const override;
    double valueFromText(const QString& text) const override;
    void fixup(QString&) const override {}  // Qt would drop the marks of what is no number
    void keyPressEvent(QKeyEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    virtual void TellRefusal();

private:
    std::optional<double> NumberIn(QString text) const;
    bool HasThousands(const QString& text) const;

    bool m_takesThousands = false;
    double m_usual = 0;
};

// Of all that the user can see and change in the window
bool CheckNumbers(const QWidget& window);
