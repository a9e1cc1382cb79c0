#include "../imaging/test_drawings.h"
#include "prints/orders/order_layout.h"
#include "prints/orders/order_objects.h"
#include "prints/test_prints.h"
#include "support/test_runner.h"

namespace {

// Parts at 2.50 each, of which the second has no price
struct TSampleOrder : IArvOrderData
{
    int positionCount = 3;
    int chargeCount = 1;
    QString logo;
    QMap<QString, QString> values = {
        {"MISC.O_DISPID", "2024-117"},       {"MISC.TOTAL-PRICE", "7,50"},  {"MISC.PaymentTerm", "30 Tage"},
        {"Buyer.Company", "Werkstatt Nord"}, {"Buyer.Zip", "24103"},        {"Buyer.City", "Kiel"},
        {"Buyer.Phone", "0431 7"},           {"ADDCHARGES.TEXT", "Fracht"}, {"ADDCHARGES.AMOUNT", "9,00"}};

    QStringList GetSections(TFieldListKind) const override { return {"POS", "MISC"}; }
    QStringList GetSectionFields(const QString&, TFieldListKind) const override
    {
        return {"MAT.M_BESTNR", "PREISE.P_PREIS"};
    }
    QString GetSectionCaption(const QString& section) const override { return '<' + section + '>'; }
    QString GetHeaderCaption(const QString&) const override { return {}; }
    QString GetFieldCaption(const QString&, const QString& field, const QString&) const override
    {
        return field.section(u'.', -1);
    }
    QString GetValue(const TArvConfig&, const TOrderValueRequest& request) const override
    {
        if (request.key == "MISC.POS-NO")
            return QString::number(request.position + 1);
        if (request.key == "POS.MAT.M_BESTNR")
            return "Teil" + QString::number(request.position + 1);
        if (request.key == "POS.PREISE.P_PREIS")
            return request.position == 1 ? QString() : "2,50";
        return values.value(request.key);
    }
    bool IsNumber(const QString& key) const override { return key.endsWith("PREIS"); }
    QString GetPictureFile(const QString&) const override { return logo; }
    int GetPositionCount() const override { return positionCount; }
    int GetChargeCount() const override { return chargeCount; }
    QStringList GetTotalFields() const override { return {"TOTAL-PRICE", "TOTAL-TAX"}; }
};

}  // namespace

class TOrderPrintTest : public QObject
{
    Q_OBJECT

private slots:
    void PrintsAQuoteWithEverything();
    void GoesOnOverPages();
    void TakesTheSectionOfItsKind();

private:
    QStringList Print(const TSampleOrder& order, TOrderDocumentKind kind)
    {
        TPrintDataObjectBestell data(m_session.form.GetSession(), order, kind, "DE");
        TPrintConfigBestell layout;
        layout.SetDataObject(data);
        layout.BuildDefault();
        return PrintPages(layout, data);
    }

    TPrintSession m_session;
};

void TOrderPrintTest::PrintsAQuoteWithEverything()
{
    TSampleOrder order;
    order.logo = m_session.folder.filePath("logo.png");
    QVERIFY(MakeDrawing().scaled(80, 40).save(order.logo));
    const QString page = Print(order, TOrderDocumentKind::Quote).join(u'|');
    qsizetype at = -1;
    for (const QString& text :
         QStringList{"Angebot 2024-117", "#", "<Buyer>", "Werkstatt Nord 24103 Kiel Phone: 0431 7",
                     "PaymentTerm: 30 Tage", "M_BESTNR P_PREIS", "1 Teil1 2,50 2 Teil2 – 3 Teil3",
                     "Fracht 9,00", "TOTAL-PRICE TOTAL-TAX 7,50 –", "Seite 1 von 1"}) {
        QVERIFY2(page.indexOf(text) > at, qPrintable(text + " | " + page));
        at = page.indexOf(text);
    }
    QVERIFY(!page.contains("<Supplier>"));
}

void TOrderPrintTest::GoesOnOverPages()
{
    TSampleOrder order;
    order.positionCount = 60;
    const QStringList pages = Print(order, TOrderDocumentKind::Order);
    QCOMPARE(pages.size(), 2);
    for (const QString& page : pages)
        QVERIFY(page.startsWith("Bestellung 2024-117") && page.contains("M_BESTNR"));
    QVERIFY(pages[0].contains("Werkstatt") && !pages[1].contains("Werkstatt"));
    QVERIFY(!pages[0].contains("Fracht") && !pages[0].contains("7,50"));
    QVERIFY(pages[1].contains("Teil60 2,50 ") && pages[1].contains("Fracht") && pages[1].contains("7,50"));
}

void TOrderPrintTest::TakesTheSectionOfItsKind()
{
    TPrintConfigBestell layout;
    layout.Add<TPrintOrderTypSection>();
    auto* quote = &layout.Add<TPrintQuoteTypSection>();
    layout.SaveToConfig(m_session.config, "VIEWER\\Print\\Bestell");
    TPrintConfigBestell stored;
    stored.LoadFromConfig(m_session.config, "VIEWER\\Print\\Bestell");
    QCOMPARE(stored.GetSectionForKind(TOrderDocumentKind::Quote)->GetClassName(), quote->GetClassName());
    QCOMPARE(stored.GetSectionForKind(TOrderDocumentKind::Request)->GetClassName(), "TPrintOrderTypSection");
}

ORVANE_TEST(TOrderPrintTest)
#include "order_print_test.moc"
