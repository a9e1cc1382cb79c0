// The names under which TArvOrderData gives its values, and their captions.
#pragma once

#include "orders/addresses.h"
#include "quotation/records/order.h"

namespace order_values {

inline const QString positions = "POS";
inline const QString misc = "MISC";
inline const QString charges = "ADDCHARGES";
inline const QString header = "HEADER";
inline const QString dealerLogo = "HEADER.DEALER-LOGO";

struct TNamedCaption
{
    QString name;
    QString caption;  // a "!!" text
};

inline const std::array<TNamedCaption, 3> chargeFields = {
    {{"TEXT", "!!Text"}, {"AMOUNT", "!!Betrag"}, {"TAX", "!!Steuer"}}};

enum class TMiscKind : quint8
{
    OrderField,  // of ORDERTAB
    Detail,
    DeliveryTerm,
    PositionNumber,
    Sum
};

struct TMiscFieldValue
{
    QString name;
    QString caption;
    TMiscKind kind = TMiscKind::OrderField;
    double (*sumOf)(const TOrder& order, TOrderMode mode) = nullptr;
};

const std::vector<TMiscFieldValue>& MiscFieldValues();
const TMiscFieldValue* FindMiscField(const QString& name);  // none when absent

struct TAddressValue
{
    QString name;
    QString caption;
    QString TArvBestAdress::*value;
};

const std::array<TAddressValue, 14>& AddressValues();
// The address fields that exports write, in this order
inline const QStringList addressFieldsOfExports = {"Name",    "Contact", "Street", "Zip",   "City",
                                                   "Country", "Fax",     "Phone",  "Email", "AddrId"};

QString FormatStoredDate(const QString& text);  // yyyymmdd, with a time behind it; today when it is none

}  // namespace order_values
