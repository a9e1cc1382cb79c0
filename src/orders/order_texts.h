// TOrderTexts: an order list in the words and numbers of the user, for the screen, for paper and for mail.
#pragma once

#include "configuration/parts_list_description.h"
#include "foundation/containers/string_table.h"
#include "orders/order_list.h"
#include "prints/orders/order_data.h"

class TArvForm;

struct TOrderColumn
{
    QString key;  // of the value in a line
    TStuecklistenFeld field;
    QString caption;
    bool isNumber = false;
    bool isBoolean = false;
};

std::vector<TOrderColumn> MakeOrderColumns(const TArvForm& form, const TStuecklistenFelder& fields);
// The currency of the line's prices. Old lists have stored none; it is unknown then where the catalogue has
// prices in several currencies.
std::optional<QString> FindOrderCurrency(const TArvConfig& config, const TOrderColumn& column,
                                         const TOrderValues& values);
// Of the token that an enumeration's field has, or of a yes or no. Other values stay as they are.
QString GetPrintedText(const TArvForm& form, const QString& fieldKey, const QString& value);
QString GetOrderValueText(const TArvForm& form, const TOrderColumn& column, const TOrderValues& values);

class TOrderTexts : public IArvOrderData
{
public:
    TOrderTexts(const TArvForm& form, const TOrderList& order, const TStuecklistenFelder& fields);

    const std::vector<TOrderColumn>& Columns() const { return m_columns; }  // the visible ones
    QString Title() const;
    QStringList Totals() const;  // of the accumulated fields, each with its caption
    QString AsPlainText() const;

    // The address sections stand for the recipient, the sender, and the addresses of invoice and delivery.
    QStringList GetSections(TFieldListKind kind) const override;
    QStringList GetSectionFields(const QString& section, TFieldListKind kind) const override;
    QString GetSectionCaption(const QString& section) const override;
    QString GetHeaderCaption(const QString&) const override { return {}; }
    QString GetFieldCaption(const QString& section, const QString& field,
                            const QString& language) const override;
    QString GetValue(const TArvConfig& catalogue, const TOrderValueRequest& request) const override;
    bool IsNumber(const QString& key) const override;
    QString GetPictureFile(const QString&) const override { return {}; }
    int GetPositionCount() const override { return int(m_order.lines.size()); }
    int GetChargeCount() const override { return 0; }
    QStringList GetDetailFields() const override;
    QStringList GetTotalFields() const override;

private:
    QString Name() const;
    const TOrderColumn* FindColumn(const QString& key) const;
    bool HasPriceOfEachPart(const TOrderColumn& column) const;
    bool HaveSamePriceList(const TOrderColumn& column, const TOrderLine& line, const TOrderLine& first) const;
    QString TotalOf(const TOrderColumn& column, const QList<TOrderLine>& lines) const;
    QString TotalsOfPriceLists(const TOrderColumn& column, QList<TOrderLine> lines) const;
    QString KnownTotalOf(const TOrderColumn& column) const;
    QString GetMiscValue(const QString& field, int position) const;

    const TArvForm& m_form;
    const TOrderList& m_order;
    std::vector<TOrderColumn> m_columns;
};
