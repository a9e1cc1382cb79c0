// IArvOrderData: an order, a request or a quote as named values, which its print asks for.
#pragma once

#include <QStringList>
#include <array>

class TArvConfig;

// Each party is a section of its own.
inline const std::array<QString, 4> orderAddressSections = {"Supplier", "Buyer", "Bill", "Deliver"};

// What sections and fields are listed for: texts of the document take all but charges.
enum class TFieldListKind : quint8
{
    All = 0,
    Charges = 2  // MISC and ADDCHARGES only
};

struct TOrderValueRequest
{
    QString key;
    int position = -1;
    int charge = -1;
    bool isFormatted = true;  // for people, else as it is stored
};

// Keys are "SECTION.FIELD". POS holds the columns of the positions ("POS.MAT.M_BESTNR"), MISC the order
// itself with its sums, ADDCHARGES the additional charges, and HEADER the captions of its parts and the logo.
// What an order lacks is empty.
class IArvOrderData
{
public:
    virtual ~IArvOrderData() = default;

    virtual QStringList GetSections(TFieldListKind kind) const = 0;
    virtual QStringList GetSectionFields(const QString& section, TFieldListKind kind) const = 0;
    virtual QString GetSectionCaption(const QString& section) const = 0;  // these three are translated
    virtual QString GetHeaderCaption(const QString& key) const = 0;
    virtual QString GetFieldCaption(const QString& section, const QString& field,
                                    const QString& language) const = 0;

    virtual QString GetValue(const TArvConfig& catalogue, const TOrderValueRequest& request) const = 0;
    virtual bool IsNumber(const QString& /*key*/) const { return false; }  // it stands at the right
    virtual QString GetPictureFile(const QString& key) const = 0;          // "HEADER.DEALER-LOGO"
    virtual int GetPositionCount() const = 0;
    virtual int GetChargeCount() const = 0;

    // The fields that the default layout shows: columns of POS, and fields of MISC above and below the
    // positions
    virtual QStringList GetPositionFields() const { return GetSectionFields("POS", TFieldListKind::All); }
    virtual QStringList GetDetailFields() const;
    virtual QStringList GetTotalFields() const;
};

// The address or the details as text: a line for each field that has a value, with its caption where the
// value alone says too little
QString GetOrderAddressText(const IArvOrderData& order, const TArvConfig& catalogue, const QString& section);
QString GetOrderDetailsText(const IArvOrderData& order, const TArvConfig& catalogue);
