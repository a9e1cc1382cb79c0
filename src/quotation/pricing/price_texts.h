// Prices and their captions as the quotation system shows them everywhere.
#pragma once

#include "foundation/text/field_keys.h"
#include "interface/edits/inplace_editor.h"

#include <QLocale>

class IArvConfigNat;
class TArvConfig;
class TArvForm;
class TBasketItem;
class TOrder;
enum class TOrderMode : quint8;
struct TStuecklistenFeld;

// The fields whose prices quotes or orders may have: "PREISE.P_PREIS" and the like. A catalogue that names
// none for either has the one that it shows itself.
QStringList ReadPriceFields(const TArvConfig& catalogue, TOrderMode mode);
bool IsOrderItemPriceField(const QString& key);   // "ORDERITEM.OI_QPRICE" and the like
bool IsOrderItemNumberField(const QString& key);  // quantities and percentages
bool IsOrderItemDiscountField(const QString& key);
// The catalogue's configuration says whether prices are shown at all, and whether the currency stands at each
// price or in the heading.
QString FormatPriceValue(const IArvConfigNat& catalogue, const QString& currency, double price,
                         bool isHeading = false, const QLocale& locale = QLocale());
QString FormatAmount(const QString& currency, double amount);  // in a sentence, which has no heading
constexpr int mostRateDecimals = 8;                            // small currencies need them
// "1 HUF = 0,0025 EUR": banks name the same rate as 400, so a bare number doesn't tell its direction.
QString FormatRate(const QString& base, const QString& currency, double rate, int leastDecimals = 0);
QString FormatPriceCaption(const IArvConfigNat& catalogue, const QString& key, const QString& caption,
                           const QString& currency, bool isHeading);  // of the field; of others as it is
QString FormatPriceLabel(const IArvConfigNat& catalogue, const QString& label, const QString& currency);
QString FormatItemNumber(double number, const QLocale& locale = QLocale());  // with four decimals at most
TUnitCheck UnitOfCurrency(const QString& currency);  // its code, sign or name, beside a typed amount
TInplaceEditor MakeTaxEditor(double percent, const std::function<bool(double)>& take);
QString FormatDiscount(double discount);  // a surcharge has a "+"
// A value of an item as all windows, prints and exports show it: a discount only where it is granted, a
// surcharge with "+", and a missing price as the catalogue shows it. The key is
// TStuecklistenFeld::GetValueKey.
QString GetItemText(const TArvConfig& catalogue, const TOrder& order, TOrderMode mode,
                    const TBasketItem& item, const QString& key);
// The same for people, who read the catalogue's values as the basket shows them.
QString GetReadableItemText(const TArvForm& form, const TOrder& order, TOrderMode mode,
                            const TBasketItem& item, const TStuecklistenFeld& column);
