// TPrintDataObjectBestell: an order, a request or a quote for its print layout.
#pragma once

#include "layouts/data_object.h"
#include "prints/orders/order_data.h"
#include "prints/orders/order_print.h"

inline const QString missingNumber = "–";

// Beside the order's own keys, these give whole blocks of lines: ADDRESS and CAPTION of an address section,
// and DETAILS of MISC. A number that is missing among the positions is a dash.
class TPrintDataObjectBestell : public TPrintDataObjectBase
{
public:
    TPrintDataObjectBestell(const TArvSession& session, const IArvOrderData& order, TOrderDocumentKind kind,
                            const QString& language);

    struct TCursor
    {
        int index = 0;
        int columnPage = 0;
    };
    TCursor Position;
    TCursor Charge;

    const IArvOrderData& GetOrder() const { return m_order; }
    bool AllPositionsDone() const { return Position.index >= m_order.GetPositionCount(); }
    TOrderDocumentKind GetKind() const { return m_kind; }
    QString GetValue(const QString& key) const;

    void BeginPrint() override { Position = Charge = {}; }
    // The document may be for a customer, so the place of a missing picture stays empty.
    QString NoticeOfMissingPicture(const QString& fileName) override;
    const QStringList& GetMissingPictures() const { return m_missingPictures; }
    QList<int> GetCursors() const override
    {
        return {Position.index, Position.columnPage, Charge.index, Charge.columnPage};
    }
    void FillFields(const TPrintFields& fields) override;
    bool HasDisplayTexts() const override { return true; }
    QString GetPluginFieldValue(const QString& table, const QString& field) override;
    QString GetMainAssemblyDrawingFile() override { return {}; }
    QString ResolveLanguage(const QString&) const override { return m_language; }

private:
    const IArvOrderData& m_order;
    const TOrderDocumentKind m_kind;
    const QString m_language;  // of the catalogue's texts
    QStringList m_missingPictures;
};
