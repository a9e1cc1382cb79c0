#include "fields/price_edit.h"

#include "configuration/config.h"
#include "configuration/countries_and_currencies.h"
#include "configuration/prices.h"
#include "foundation/system/errors.h"
#include "foundation/text/field_keys.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/edits/typed_numbers.h"
#include "interface/edits/value_clicks.h"

#include <QKeyEvent>
#include <QPainter>
#include <QScopedValueRollback>
#include <QStyleOptionFrame>
#include <QToolTip>
#include <QValidator>

namespace {

// What stands in the edit before the first digit is typed.
bool IsBeginningOfPrice(const QString& text)
{
    static const QRegularExpression beginning("^[+-]?[.,]?$");
    return text.contains(beginning);
}

// Has a word, a sign or a second mark: only the whole text tells what they mean.
bool IsMoreThanNumber(const QString& text)
{
    static const QRegularExpression more("[\\p{L}\\p{Sc}]|[.,].*[.,]");
    return text.contains(more);
}

QString StoredText(qint64 amount)
{
    static const QRegularExpression needlessZeros("\\.?0{1,4}$");
    return amount == 0 ? QString("0.00") : FormatCurrencyAmount(amount, 4, ".").remove(needlessZeros);
}

// A price has no other marks, whatever the system's are.
QString ShownMark(const TPriceTypeConfig& settings)
{
    return GetPriceDecimalMark(settings).startsWith(u',') ? QString(",") : QString(".");
}

// Without the marks between thousands, and rounded to the decimals of the field. The text itself when it is
// no price.
QString TypedPrice(const QString& text, const TPriceTypeConfig& settings)
{
    QString groupMark = GroupMarkOf(QLocale());
    if (groupMark == ShownMark(settings))  // the field has a decimal mark of its own
        groupMark.clear();
    const std::optional<qint64> amount = PriceTextToCurrency(WithoutGroupMarks(text, groupMark));
    return amount ? FormatCurrencyAmount(*amount, settings.priceDecCount, ".") : text;
}

}  // namespace

class TNqPriceEdit::TValidator : public QValidator
{
public:
    explicit TValidator(TNqPriceEdit& edit) : QValidator(&edit), m_edit(edit) {}

    State validate(QString& text, int& position) const override
    {
        const bool isAllowed = m_edit.m_isShowing || m_edit.AllowsTyping(text);
        position = std::min(position, int(text.size()));
        return isAllowed ? Acceptable : Invalid;
    }

private:
    TNqPriceEdit& m_edit;
};

TNqPriceEdit::TNqPriceEdit(QWidget* parent) : QLineEdit(parent)
{
    new TValueClicks(*this);
    setAlignment(Qt::AlignRight);
    setValidator(new TValidator(*this));
    // The first of all who listen, so that the others find the new amount.
    for (const auto signal : {&QLineEdit::textEdited, &QLineEdit::textChanged}) {
        connect(this, signal, this, [this](const QString& text) {
            if (m_isShowing)
                return;
            QToolTip::hideText();  // about the text before this one
            if (!EndsInsideGroup(text))
                SetAmount(PriceTextToCurrency(TypedPrice(NumberIn(text), m_settings)).value_or(0));
        });
    }
    ShowAmount();
}

void TNqPriceEdit::SetField(const QString& table, const QString& field, const TArvConfig& config)
{
    m_table = table;
    m_field = field;
    m_config = &config;
    ApplyFieldSettings();
}

void TNqPriceEdit::ApplyFieldSettings()
{
    if (!m_config)
        return;
    m_settings = m_config->GetDataBaseDescription()->GetPriceSettings(JoinTableField(m_table, m_field));
    SetCurrency(m_settings.priceUseDefCurr ? GetCurrentCurrency(*m_config)
                                           : GetCurrencyOfCountryCode(m_settings.priceLandCode, *m_config));
    ShowAmount();
}

void TNqPriceEdit::SetCurrency(const QString& currency)
{
    m_currency = currency;
    MakeRoomForCurrency();
    update();
}

void TNqPriceEdit::SetZeroIsEmpty()
{
    m_isZeroEmpty = true;
    ShowAmount();
}

QString TNqPriceEdit::GetValueText() const
{
    return m_isZeroEmpty && m_amount == 0 ? QString() : StoredText(m_amount);
}

bool TNqPriceEdit::IsUnfinished() const
{
    const QString number = NumberIn(text());
    const std::optional<qint64> amount = PriceTextToCurrency(TypedPrice(number, m_settings));
    const bool isPrice = amount && FitsPriceFormat(StoredText(*amount), m_settings);
    return !text().isEmpty() && (IsBeginningOfPrice(number) || EndsInsideGroup(number) || !isPrice);
}

bool TNqPriceEdit::SetValueText(const QString& text)
{
    const std::optional<qint64> amount = AmountOf(text);
    if (amount) {
        SetAmount(*amount);
        ShowAmount();
    }
    return amount.has_value();
}

QString TNqPriceEdit::TextToValueText(const QString& text, const QString& decimalMark) const
{
    const bool mayHaveCurrency = m_config && !IsValidPriceText(text);
    const QString price = TrimWide(mayHaveCurrency ? StripCurrency(text, *m_config) : text);
    const std::optional<qint64> amount = PriceTextToCurrency(price);
    if (TrimWide(text).isEmpty() || amount == 0)
        return "0.00";
    if (!amount)
        throw NqException(
            WideFormat(TranslateText("!!Preisformatierung - Ungültiger Preis: %s"), {ShortenEnd(text, 40)}));
    if (!FitsPriceFormat(StoredText(*amount), m_settings)) {
        const int fieldSize = m_settings.pricePreDecCount + m_settings.priceDecCount + 1;
        throw NqException(
            WideFormat(TranslateText("!!Preis größer als Feldgröße (%s)"), {QString::number(fieldSize)}));
    }
    return NormalizePriceText(PadPriceDecimals(price, m_settings.priceDecCount), decimalMark);
}

std::optional<qint64> TNqPriceEdit::AmountOf(const QString& text)
{
    try {
        return PriceTextToCurrency(TextToValueText(text, "."));
    } catch (const NqException& error) {
        if (isVisible())
            QToolTip::showText(mapToGlobal(rect().bottomLeft()), Qt::convertFromPlainText(error.Text()),
                               this);
        emit Refused(error.Text());
        return std::nullopt;
    }
}

QString TNqPriceEdit::NumberIn(const QString& text) const
{
    static const QRegularExpression name("[\\p{L}\\p{Sc}]+\\.?");
    const QString sign = name.match(text).captured();
    const bool isOwn = JudgeCurrencySign(sign, m_currency) == TCurrencySign::Fitting;
    return WithoutDigitSpacing(QString(text).remove(isOwn ? sign : m_currency));
}

// A price that is pasted from a cell loses its currency and its line end.
bool TNqPriceEdit::AllowsTyping(QString& text)
{
    if (m_isTyping && IsMoreThanNumber(text))
        return true;
    text = NumberIn(text);
    if (IsBeginningOfPrice(text) || EndsInsideGroup(text))
        return true;
    const QString price = TypedPrice(text, m_settings);
    return AmountOf(price) && IsValidPriceText(price);
}

void TNqPriceEdit::SetAmount(qint64 amount)
{
    m_amount = amount;
    ColorBySign();
}

void TNqPriceEdit::ColorBySign()
{
    QPalette colors;  // what is not set follows the window
    if (testAttribute(Qt::WA_SetPalette) && palette().isBrushSet(QPalette::Active, QPalette::Base))
        colors.setBrush(QPalette::Base, palette().brush(QPalette::Active, QPalette::Base));
    if (m_amount < 0)
        colors.setColor(QPalette::Text, palette().color(QPalette::BrightText));
    setPalette(colors);
}

void TNqPriceEdit::ShowAmount()
{
    const QScopedValueRollback isShowing(m_isShowing, true);
    const QString shown =
        m_isZeroEmpty && m_amount == 0
            ? QString()
            : FormatCurrencyAmount(m_amount, m_settings.priceDecCount, ShownMark(m_settings));
    if (shown != text())
        setText(shown);
}

void TNqPriceEdit::MakeRoomForCurrency()
{
    setTextMargins(0, 0, m_currency.isEmpty() ? 0 : fontMetrics().horizontalAdvance("  " + m_currency), 0);
}

void TNqPriceEdit::changeEvent(QEvent* event)
{
    if (event->type() == QEvent::FontChange)
        MakeRoomForCurrency();
    else if (event->type() == QEvent::PaletteChange && m_amount < 0)
        ColorBySign();
    QLineEdit::changeEvent(event);
}

// What is unfinished stays for the user to see: the click that takes the focus may be the one that saves.
void TNqPriceEdit::focusOutEvent(QFocusEvent* event)
{
    if (event->reason() != Qt::PopupFocusReason && event->reason() != Qt::ActiveWindowFocusReason &&
        !IsUnfinished())
        ShowAmount();
    QLineEdit::focusOutEvent(event);
}

void TNqPriceEdit::keyPressEvent(QKeyEvent* event)
{
    const QScopedValueRollback isTyping(m_isTyping, !event->matches(QKeySequence::Paste));
    QLineEdit::keyPressEvent(event);
}

void TNqPriceEdit::paintEvent(QPaintEvent* event)
{
    QLineEdit::paintEvent(event);
    QStyleOptionFrame option;
    initStyleOption(&option);
    QPainter painter(this);
    painter.setPen(palette().color(QPalette::PlaceholderText));
    painter.drawText(style()->subElementRect(QStyle::SE_LineEditContents, &option, this),
                     Qt::AlignRight | Qt::AlignVCenter | Qt::TextIncludeTrailingSpaces, m_currency + u' ');
}
