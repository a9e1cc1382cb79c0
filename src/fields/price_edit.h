// TNqPriceEdit: an amount with the decimals and the currency of its field.
#pragma once

#include "configuration/type_config.h"

#include <QLineEdit>

class TArvConfig;

// What is typed or pasted stays as it is until another field gets the focus, and longer when it is no price:
// "CHF 12" must not become 12 euros, nor "5-6" 56. An amount with more decimals than are shown keeps them
// until the user types another.
class TNqPriceEdit : public QLineEdit
{
    Q_OBJECT

public:
    explicit TNqPriceEdit(QWidget* parent = nullptr);

    void SetField(const QString& table, const QString& field, const TArvConfig& config);
    void ApplyFieldSettings();                  // again, when they or the user's currency have changed
    void SetZeroIsEmpty();                      // as it is shown, and as its value
    void SetCurrency(const QString& currency);  // of an amount that has its own, until the next settings
    const QString& Currency() const { return m_currency; }

    QString GetValueText() const;  // as it is stored
    QString InputError() const;    // what is wrong with the text; empty when it is a price
    // An empty one is zero. False when it is no price or too long, and then it changes nothing.
    bool SetValueText(const QString& text);

    // With the decimals of the field and this mark; none for what SetValueText refuses.
    std::optional<QString> TextToValueText(const QString& text, const QString& decimalMark) const;

protected:
    void changeEvent(QEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    std::optional<qint64> TypedAmount() const;  // none for what is no price
    bool Fits(qint64 amount) const;
    void SetAmount(qint64 amount);
    void ColorBySign();
    void ShowAmount();
    void MakeRoomForCurrency();

    QString m_table;
    QString m_field;
    const TArvConfig* m_config = nullptr;
    TPriceTypeConfig m_settings;
    QString m_currency;
    qint64 m_amount = 0;  // in ten-thousandths
    bool m_isZeroEmpty = false;
    bool m_isShowing = false;  // the text changes, but not by the user
};
