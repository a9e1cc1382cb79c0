// TFileExportQuoteBase: what the exports of a closed quote or order share: its fields, and its summary as
// text.
#pragma once

#include "quotation/exports/export_fields.h"
#include "quotation/exports/file_exporter.h"
#include "quotation/exports/order_data.h"

struct TBasketKey  // a name such as "BASKET.2.3.-1.POS.MAT.M_BESTNR", taken apart
{
    int item;
    int posField;
    int charge;
    QString key;
};

// To export, set FileName and OrderData.Mode, call Load, and then Export. Fields and summary can be asked for
// afterwards.
class TFileExportQuoteBase : public TFileExporter
{
public:
    TFileExportQuoteBase(const TArvConfig& catalogue, TArvDbs& quotation)
        : m_catalogue(catalogue),
          m_quotation(quotation)
    {}

    TArvOrderData OrderData;
    TExportFields Fields;

    void Load(const QString& orderId) { OrderData.Load(orderId, m_catalogue, m_quotation); }
    bool IsQuoteDocument() const;  // a closed quote; what is neither has hardly any fields
    bool IsOrderDocument() const;

    virtual QStringList GetCreatedFiles() const { return {}; }  // beside FileName
    void AddEgoFields();                   // what the order file of fixed columns needs beside the others
    QStringList BuildTextSummary() const;  // for an e-mail

    static std::optional<TBasketKey> ParseBasketKey(const QString& name);

protected:
    const TArvConfig& Catalogue() const { return m_catalogue; }
    const TArvConfig& QuotationConfig() const;

    void PrepareFields(bool formatsAll);
    virtual void AddFormatFields() {}  // of this kind of export
    void FillFieldValues(bool formatsAll);
    QStringList CollectHeaderValues() const;
    std::vector<QStringList> CollectBasketValues() const;  // a list for each item

    QString GetValue(const QString& key, bool isFormatted = true) const;
    QString GetItemValue(int item, const QString& key, bool isFormatted = true) const;
    QString GetChargeValue(int charge, const QString& key, bool isFormatted = true) const;
    QString GetCaption(const QString& key) const;

private:
    QString ShownKey(const QString& key) const;
    QString FieldLine(const QString& key) const;
    QStringList AddressBlock(const QString& section) const;
    QStringList TableLines(const QString& section, int rowCount, const QString& separator) const;
    void AddDefaultHeaderFields();
    void AddBasketFields();

    const TArvConfig& m_catalogue;
    TArvDbs& m_quotation;
};
