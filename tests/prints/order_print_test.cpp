#include "../imaging/test_drawings.h"
#include "prints/orders/order_layout.h"
#include "prints/orders/order_objects.h"
#include "prints/sample_order.h"
#include "prints/test_prints.h"
#include "support/test_runner.h"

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
         QStringList{"Angebot 2024-117", "#", "<Buyer>", "Werkstatt Nord Am Hafen 3 24103 Kiel Phone: 0431 7",
                     "PaymentTerm: 30 Tage", "M_BESTNR P_PREIS", "1 Teil1 2,50 2 Teil2 – 3 Teil3",
                     "Fracht 9,00", "TOTAL-PRICE TOTAL-TAX 7,50 –", "Seite 1 von 1"}) {
        QVERIFY2(page.indexOf(text) > at, qPrintable(text + " | " + page));
        at = page.indexOf(text);
    }
    QVERIFY(!page.contains("<Supplier>"));
}

void TOrderPrintTest::GoesOnOverPages()
{
    const TSampleOrder order(61);
    const QStringList pages = Print(order, TOrderDocumentKind::Order);
    QCOMPARE(pages.size(), 2);
    for (const QString& page : pages)
        QVERIFY(page.startsWith("Bestellung 2024-117") && page.contains("M_BESTNR"));
    QVERIFY(pages[0].contains("Werkstatt") && !pages[1].contains("Werkstatt"));
    QVERIFY(!pages[0].contains("Fracht") && !pages[0].contains("7,50"));
    QVERIFY(pages[1].contains("Teil61 2,50 ") && pages[1].contains("Fracht") && pages[1].contains("7,50"));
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
