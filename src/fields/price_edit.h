// TNqPriceEdit: an amount with the decimals and the currency of its field.
#pragma once

#include "configuration/type_config.h"

#include <QLineEdit>

class TArvConfig;

// What is no price, or is too long for the field, is refused: the amount stays, and a hint at the edit tells
// why. But what is typed stays there until it is complete: "CHF 12" must not become 12 euros, letter by
// letter. An amount with more decimals than are shown keeps them until the user types another.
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

    QString GetValueText() const;            // as it is stored
    bool IsUnfinished() const;               // "1.234.5", "-" or "CHF 12" stands in it, not the amount
    bool SetValueText(const QString& text);  // an empty one is zero; false when it is refused

    // With the decimals of the field and this mark; "0.00" for zero. An NqException tells why it is refused.
    QString TextToValueText(const QString& text, const QString& decimalMark) const;

signals:
    void Refused(const QString& reason);

protected:
    void changeEvent(QEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    class TValidator;

    std::optional<qint64> AmountOf(const QString& text);  // none when it is refused
    QString NumberIn(const QString& text) const;          // without the field's currency
    bool AllowsTyping(QString& text);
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
    bool m_isTyping = false;   // it changes by a key
};
