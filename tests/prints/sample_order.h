// An order that isn't stored anywhere, with charges and sums. Every second price is missing.
#pragma once

#include "prints/orders/order_data.h"

#include <QMap>

// Answers the printing code from plain public fields, so a test sets up its case by changing a few
// of them before it prints.
struct TSampleOrder : IArvOrderData
{
    explicit TSampleOrder(int count = 3) : positionCount(count) {}

    int positionCount;
    QStringList positionFields = {"MAT.M_BESTNR", "PREISE.P_PREIS"};
    QStringList totals = {"TOTAL-PRICE", "TOTAL-TAX"};
    QString logo;
    // A key is section and field joined by a dot. One that isn't here, such as MISC.TOTAL-TAX,
    // yields an empty value.
    QMap<QString, QString> values = {{"MISC.O_DISPID", "2024-117"},  {"MISC.PaymentTerm", "30 Tage"},
                                     {"MISC.TOTAL-PRICE", "7,50"},   {"Buyer.Company", "Werkstatt Nord"},
                                     {"Buyer.Street", "Am Hafen 3"}, {"Buyer.Zip", "24103"},
                                     {"Buyer.City", "Kiel"},         {"Buyer.Phone", "0431 7"},
                                     {"ADDCHARGES.TEXT", "Fracht"},  {"ADDCHARGES.AMOUNT", "9,00"}};

    QStringList GetSections(TFieldListKind) const override { return {"POS", "MISC"}; }
    QStringList GetSectionFields(const QString&, TFieldListKind) const override { return positionFields; }
    QString GetSectionCaption(const QString& section) const override { return '<' + section + '>'; }
    QString GetHeaderCaption(const QString&) const override { return {}; }
    QString GetFieldCaption(const QString&, const QString& field, const QString&) const override
    {
        // MAT.M_BESTNR becomes M_BESTNR, and a name without a dot stays whole.
        return field.section(u'.', -1);
    }
    QString GetValue(const TArvConfig&, const TOrderValueRequest& request) const override
    {
        // The three computed keys come first, so an entry for one of them in values has no effect.
        // Positions count from 0: index 1 is printed as number 2, is called Teil2 and, being odd,
        // has no price.
        if (request.key == "MISC.POS-NO")
            return QString::number(request.position + 1);
        if (request.key == "POS.MAT.M_BESTNR")
            return "Teil" + QString::number(request.position + 1);
        if (request.key == "POS.PREISE.P_PREIS")
            return request.position % 2 == 1 ? QString() : "2,50";
        return values.value(request.key);
    }
    // Upper and lower case matter: PREISE.P_PREIS is a number, Einzelpreis isn't.
    bool IsNumber(const QString& key) const override { return key.endsWith("PREIS"); }
    QString GetPictureFile(const QString&) const override { return logo; }
    int GetPositionCount() const override { return positionCount; }
    int GetChargeCount() const override { return 1; }
    QStringList GetTotalFields() const override { return totals; }
};
