// TTestQuotationPage: the page of the quotation system on the small catalogue, which also has the parts of
// the test baskets.
#pragma once

#include "interface/grid/grid_texts.h"
#include "interface/grid/string_grid.h"
#include "layouts/layout_classes.h"
#include "prints/prints.h"
#include "quotation/baskets/basket_items.h"
#include "quotation/baskets/orders_grid.h"
#include "quotation/baskets/quotation_page.h"
#include "quotation/quotation_keys.h"
#include "support/scripted_windows.h"
#include "support/test_page_host.h"
#include "support/test_quotation.h"
#include "support/test_session.h"

#include <QLineEdit>
#include <QTest>

inline const TPositionKey screws = {{"PUMP", "A"}, "00002"};  // four
inline const TPositionKey seal = {{"PUMP", "A"}, "00003"};

inline void Settle()  // grids follow the database in messages of their own
{
    // The handling of one event can lead to others, hence three passes. This doesn't wait, so what
    // comes by a timer or another process may still be missing afterwards.
    for (int pass = 0; pass < 3; ++pass)
        QCoreApplication::processEvents();
}

// With isTaken false the grid must refuse the text, and Escape then drops the editor so that the
// next call can open one. If the refusal brings a message, its answer has to be queued before. A
// failed check leaves this function, but not the calling test.
inline void EnterInCell(TNqStringGrid& grid, int row, int column, const QString& text, bool isTaken = true)
{
    QVERIFY(grid.EditCell(grid.Row(row), column));
    QLineEdit* edit = grid.viewport()->findChildren<QLineEdit*>().last();  // others go soon
    // Otherwise the typed text would be added to what the cell had.
    edit->selectAll();
    QTest::keyClicks(edit, text);
    QCOMPARE(grid.FinishEditing(), isTaken);
    if (!isTaken)
        QTest::keyClick(edit, Qt::Key_Escape);
}

struct TTestQuotationPage : TTestSession
{
    TTestQuotationPage()
    {
        RegisterPrintClasses();
        RegisterPrints();
        vis.Setup(config, dbs);
        AddMaterial("4110-0030", "Spaltring", "Wear ring");
        AddMaterial("4110-0040", "Scheibe", "Washer");
        // With two of the first and ten of the second, as in the test baskets, this makes 2 *
        // 64.50 + 10 * 2.10 = 150.
        AddPrice("4110-0030", "64.50");
        AddPrice("4110-0040", "2.10");
        for (const TOrderMode mode : {TOrderMode::Quote, TOrderMode::Order})
            config.Write(keys::KeysOf(mode).priceFields, {"PREISE.P_PREIS"});
    }

    void Open()  // as another start of the viewer
    {
        // The old page goes first, so that two of them don't work on the same host and database.
        page.reset();
        page = std::make_unique<TFormStdQuotation>(form, host);
        page->resize(1000, 700);
        page->show();
        bool continueToChildren = true;
        page->Page().DatabaseChanged(dbs, continueToChildren);
        page->SetActive(true);
        Settle();
    }
    void OpenBaskets()
    {
        quotation = std::make_unique<TTestQuotation>(&config);
        // Written before Open(), so that the new page finds the settings of this quotation.
        config.Write(keys::QuotationConfiguration, quotation->config.GetProjectFileName());
        Open();
    }

    TFormOrders& Orders() const { return *page->findChild<TFormOrders*>(); }
    TFormOrderItems& Items() const { return *page->findChild<TFormOrderItems*>(); }
    void Select(const QString& id) const
    {
        Orders().SelectOrder(id);
        Settle();
    }
    // As text. 0 answers by Enter whether the quote or order may be closed.
    void Export(TOrderMode mode, int mayClose)
    {
        const auto pressEnter = [](QWidget& window) { QTest::keyClick(&window, Qt::Key_Return); };
        // Answers are used in the order queued, so they follow the dialogs of the export, and the
        // command is triggered last.
        windows.Answer(pressEnter);  // the kind of file
        windows.Choose(quotation->folder.filePath("export.txt"));
        mayClose ? windows.Press(mayClose) : windows.Answer(pressEnter);
        if (mayClose == ModalYes)
            windows.Press(ModalOk);  // the export is complete
        page->findChild<QAction*>(mode == TOrderMode::Quote ? "menuExportQuote" : "menuExportOrder")
            ->trigger();
    }
    QString Shown() const  // the items, with "|" between them
    {
        return GetRowsText(ControlOf<TNqStringGrid>(Items(), "GridBestelliste"), " ", false, true, false)
            .remove(u'\r')
            .trimmed()
            .replace(u'\n', u'|');
    }
    // Reads the database anew and so shows what was really saved. Changes to the result stay in
    // memory until its UpdateInDataBase().
    std::unique_ptr<TOrder> Stored(const QString& id) const
    {
        auto order = std::make_unique<TOrder>();
        order->LoadById(page->GetQuotationDbs(), id);
        return order;
    }

    // Members are destroyed from the last to the first: the page goes before the quotation, host
    // and windows that it works with.
    TScriptedWindows windows;
    TTestHost host;
    std::unique_ptr<TTestQuotation> quotation;
    std::unique_ptr<TFormStdQuotation> page;
};
