/*
 * Keeps two forms of one price in step: the text in the edit and the amount in m_amount. Typing
 * runs from TypedAmount to SetAmount and leaves the text alone; values set by code run the other
 * way and end in ShowAmount, which writes the text while m_isShowing keeps the change handler from
 * reading it back. Losing the focus either tidies the text or tells what is wrong with it.
 * SetField comes first where settings matter, since the decimals, the mark and the currency all
 * come from there.
 */
#include "fields/price_edit.h"

#include "configuration/config.h"
#include "configuration/countries_and_currencies.h"
#include "configuration/prices.h"
#include "foundation/text/field_keys.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/edits/typed_numbers.h"
#include "interface/edits/value_clicks.h"
#include "interface/forms/control_tools.h"

#include <QPainter>
#include <QScopedValueRollback>
#include <QStyleOptionFrame>
#include <QToolTip>

namespace {

// Amounts are in ten-thousandths, and zeros at the end are cut: 125000 becomes "12.5000" and then
// "12.5", 120000 becomes "12". Zero has its own text because the pattern would leave a bare "0".
QString StoredText(qint64 amount)
{
    static const QRegularExpression needlessZeros("\\.?0{1,4}$");
    return amount == 0 ? QString("0.00") : FormatCurrencyAmount(amount, 4, ".").remove(needlessZeros);
}

// A price has no other marks, whatever the system's are.
QString ShownMark(const TPriceTypeConfig& settings)
{
    // Whatever does not start with a comma, an empty mark included, becomes a dot.
    return GetPriceDecimalMark(settings).startsWith(u',') ? QString(",") : QString(".");
}

}  // namespace

TNqPriceEdit::TNqPriceEdit(QWidget* parent) : QLineEdit(parent)
{
    new TValueClicks(*this);
    setAlignment(Qt::AlignRight);
    // The first of all who listen, so that the others find the new amount.
    for (const auto signal : {&QLineEdit::textEdited, &QLineEdit::textChanged}) {
        // Both signals are needed, because listeners of either one ask for the amount; a key press
        // runs this twice with the same result.
        connect(this, signal, this, [this] {
            // Reading back what ShowAmount writes would cost decimals: 12.3456 shown as 12.35
            // would become 12.35.
            if (m_isShowing)
                return;
            QToolTip::hideText();  // about the text before this one
            // A text that is no price counts as zero here; only InputError tells it from a real
            // zero.
            SetAmount(TypedAmount().value_or(0));
        });
    }
    ShowAmount();
}

void TNqPriceEdit::SetField(const QString& table, const QString& field, const TArvConfig& config)
{
    // The configuration is kept by pointer for later calls of ApplyFieldSettings, so it must
    // outlive this edit or be replaced by another call.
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
    // The amount stays, only its look changes. A text that was no price gives way to the zero it
    // counted as.
    ShowAmount();
}

void TNqPriceEdit::SetCurrency(const QString& currency)
{
    m_currency = currency;
    // The currency is painted beside the text and is no part of text(), so it needs a margin and a
    // repaint.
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
    // Taken from the amount and not from the text, so decimals that are not shown are stored too.
    return m_isZeroEmpty && m_amount == 0 ? QString() : StoredText(m_amount);
}

QString TNqPriceEdit::InputError() const
{
    const std::optional<qint64> amount = TypedAmount();
    if (!amount)
        return WideFormat(TranslateText("!!Preisformatierung - Ungültiger Preis: %s"),
                          {ShortenEnd(text(), 40)});
    // The decimal mark counts as well: 5 digits before it and 2 behind it make a size of 8.
    const int fieldSize = m_settings.pricePreDecCount + m_settings.priceDecCount + 1;
    return Fits(*amount) ? QString()
                         : WideFormat(TranslateText("!!Preis größer als Feldgröße (%s)"), {fieldSize});
}

std::optional<QString> TNqPriceEdit::TextToValueText(const QString& text, const QString& decimalMark) const
{
    // A text that is already a price is left alone; only others are searched for a currency, which
    // takes a configuration.
    const bool mayHaveCurrency = m_config && !IsValidPriceText(text);
    const QString price = TrimWide(mayHaveCurrency ? StripCurrency(text, *m_config) : text);
    const std::optional<qint64> amount = price.isEmpty() ? 0 : PriceTextToCurrency(price);
    if (!amount || !Fits(*amount))
        return std::nullopt;
    return *amount == 0 ? QString("0.00")
                        : NormalizePriceText(PadPriceDecimals(price, m_settings.priceDecCount), decimalMark);
}

bool TNqPriceEdit::SetValueText(const QString& text)
{
    const std::optional<QString> price = TextToValueText(text, ".");
    if (!price)
        return false;
    // The text is known to be a price that fits by now, so nothing was changed before a refusal.
    SetAmount(PriceTextToCurrency(*price).value_or(0));
    ShowAmount();
    return true;
}

// Judged without the zeros at the end, so that 12.5000 counts as one decimal and not as four.
bool TNqPriceEdit::Fits(qint64 amount) const { return FitsPriceFormat(StoredText(amount), m_settings); }

// Rounded to the decimals of the field
std::optional<qint64> TNqPriceEdit::TypedAmount() const
{
    if (text().trimmed().isEmpty())
        return 0;
    const auto isOwn = [this](const QString& sign) {
        return JudgeCurrencySign(sign, m_currency) == TCurrencySign::Fitting;
    };
    QString groupMark = GroupMarkOf(QLocale());
    // Where the system groups with dots and the field has a decimal dot, "12.50" could otherwise
    // be read as 1250.
    if (groupMark == ShownMark(m_settings))  // the field has a decimal mark of its own
        groupMark.clear();
    const std::optional<qint64> exact =
        PriceTextToCurrency(PlainNumber(WithoutUnits(text(), isOwn), groupMark));
    // Rounds by way of the text: with two decimals, 12.3456 becomes "12.35" and then 123500
    // ten-thousandths. No price stays no price.
    return exact ? PriceTextToCurrency(FormatCurrencyAmount(*exact, m_settings.priceDecCount, ".")) : exact;
}

void TNqPriceEdit::SetAmount(qint64 amount)
{
    // The text is not touched, so that typing is not disturbed; code that sets an amount calls
    // ShowAmount afterwards.
    m_amount = amount;
    ColorBySign();
}

void TNqPriceEdit::ColorBySign()
{
    QPalette colors;  // what is not set follows the window
    // A background that was set on this edit is carried over, since the new palette would drop it.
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
    // Setting even the same text would move the cursor and clear the undo history.
    if (shown != text())
        setText(shown);
}

void TNqPriceEdit::MakeRoomForCurrency()
{
    // Two spaces, because paintEvent puts one behind the currency; the other parts it from the
    // amount.
    setTextMargins(0, 0, m_currency.isEmpty() ? 0 : fontMetrics().horizontalAdvance("  " + m_currency), 0);
}

void TNqPriceEdit::changeEvent(QEvent* event)
{
    // The width of the currency depends on the font, and the color of a negative amount is copied
    // from the palette, so both are taken afresh.
    if (event->type() == QEvent::FontChange)
        MakeRoomForCurrency();
    else if (event->type() == QEvent::PaletteChange && m_amount < 0)
        ColorBySign();
    QLineEdit::changeEvent(event);
}

void TNqPriceEdit::focusOutEvent(QFocusEvent* event)
{
    QLineEdit::focusOutEvent(event);
    // A context menu or another window is no end of the input, so the text stays as typed.
    if (event->reason() == Qt::PopupFocusReason || event->reason() == Qt::ActiveWindowFocusReason)
        return;
    if (const QString error = InputError(); error.isEmpty())
        ShowAmount();
    else if (isVisible())
        TellBelow(*this, error);
}

void TNqPriceEdit::paintEvent(QPaintEvent* event)
{
    QLineEdit::paintEvent(event);
    QStyleOptionFrame option;
    initStyleOption(&option);
    QPainter painter(this);
    painter.setPen(palette().color(QPalette::PlaceholderText));
    // The flag for trailing spaces keeps the last space in the alignment, as a gap to the right
    // border.
    painter.drawText(style()->subElementRect(QStyle::SE_LineEditContents, &option, this),
                     Qt::AlignRight | Qt::AlignVCenter | Qt::TextIncludeTrailingSpaces, m_currency + u' ');
}
