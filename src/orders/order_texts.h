// TOrderTexts: an order in the words and numbers of the user, for the screen, for paper and for mail.
#pragma once

#include "configuration/parts_list_description.h"
#include "foundation/containers/string_table.h"
#include "orders/order_list.h"

class TArvForm;
class TNqSimplePrinter;

struct TOrderColumn
{
    QString key;  // of the value in a line
    TStuecklistenFeld field;
    QString caption;
    bool isNumber = false;
    bool isBoolean = false;
};

std::vector<TOrderColumn> MakeOrderColumns(const TArvForm& form, const TStuecklistenFelder& fields);
QString GetOrderValueText(const TArvForm& form, const TOrderColumn& column, const TOrderValues& values);

class TOrderTexts
{
public:
    TOrderTexts(const TArvForm& form, const TOrderList& order, const TStuecklistenFelder& fields);

    const std::vector<TOrderColumn>& Columns() const { return m_columns; }  // the visible ones
    QString Title() const;
    QStringList Totals() const;  // of the accumulated fields, each with its caption
    QString AsPlainText() const;
    T2DStringArray Prepare(TNqSimplePrinter& printer) const;  // gives the table to print

private:
    QStringList Captions() const;  // the first column counts the lines
    T2DStringArray Table() const;
    QString TotalOf(const TOrderColumn& column) const;
    QStringList Details() const;

    const TArvForm& m_form;
    const TOrderList& m_order;
    std::vector<TOrderColumn> m_columns;
};
