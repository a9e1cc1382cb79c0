// IArvOrderData: an order, a request or a quote as named values, which its print asks for.
#pragma once

#include "layouts/layout_node.h"

#include <array>

// The parties, each a section with the fields of an address
inline const std::array<QString, 4> orderAddressSections = {"Supplier", "Buyer", "Bill", "Deliver"};
inline const std::array<QString, 14> orderAddressFields = {"KndID", "Name", "UserName", "Contact", "Street",
                                                           "Zip",   "City", "Country",  "Phone",   "Fax",
                                                           "Email", "Url",  "Company",  "AddrId"};

// Keys are "SECTION.FIELD". Beside the addresses there are POS, the positions; ADDCHARGES, the additional
// charges; MISC, the order itself with its sums; and HEADER, the captions of its parts and the logo. What an
// order lacks is empty.
class IArvOrderData
{
public:
    virtual ~IArvOrderData() = default;

    // What the context may show: charges and the order's own fields, or all but the charges.
    virtual QStringList GetSections(TFieldContext context) const = 0;
    virtual QStringList GetSectionFields(const QString& section, TFieldContext context) const = 0;

    virtual QString GetSectionCaption(const QString& section) const = 0;  // these three are translated
    virtual QString GetHeaderCaption(const QString& key) const = 0;
    virtual QString GetFieldCaption(const QString& section, const QString& field,
                                    const QString& language) const = 0;

    // Positions and charges count from 0. Formatted texts are for people.
    virtual QString GetValue(int position, int charge, bool isFormatted, const QString& key) const = 0;
    virtual bool IsNumber(const QString& /*key*/) const { return false; }  // it stands at the right
    virtual QString GetPictureFile(const QString& key) const = 0;          // "HEADER.DEALER-LOGO"
    virtual int GetPositionCount() const = 0;
    virtual int GetChargeCount() const = 0;
};
