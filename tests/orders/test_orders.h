// TTestOrders: the order page on the small catalogue.
#pragma once

#include "configuration/parts_list_description_io.h"
#include "foundation/text/dates.h"
#include "interface/grid/grid_texts.h"
#include "interface/grid/string_grid.h"
#include "orders/order_page.h"
#include "orders/orders_keys.h"
#include "support/scripted_windows.h"
#include "support/test_page_host.h"
#include "support/test_session.h"

#include <QLineEdit>
#include <QTest>

inline const TPositionKey screws = {{"PUMP", "A"}, "00002"};  // four
inline const TPositionKey seal = {{"PUMP", "A"}, "00003"};
inline const QString numberKey = "MAT.M_MATNR";
inline const QString nameKey = "MAT.M_TEXTNR";
inline const QString priceKey = "PREISE.P_PREIS";

// Only writes the configuration. TBuyer calls Restart afterwards to get a page built with these
// fields.
inline void SetOrderFields(TArvConfig& config, const QList<TStuecklistenFeld>& settings)
{
    TStuecklistenFelder fields;
    for (const TStuecklistenFeld& setting : settings)
        fields.Add(setting);
    WriteStuecklistenFelder(config, keys::OrderFields, fields);
}

inline void Type(QWidget& window, const QString& name, const QString& text)
{
    auto& edit = ControlOf<QLineEdit>(window, name);
    // The insertion replaces the selected text and, unlike setText, respects the field's validator
    // and maximum length.
    edit.selectAll();
    edit.insert(text);
}

inline void Confirm(QWidget& dialog) { QTest::keyClick(&dialog, Qt::Key_Return); }

struct TTestOrders : TTestSession
{
    explicit TTestOrders(int dataVersion = 41) : TTestSession(dataVersion)
    {
        // Comes before Restart, which hands vis to the new form.
        vis.Setup(config, dbs);
        Restart();
    }

    void Restart(TAPIPluginManager* plugins = nullptr)
    {
        // The page was built on the owner, so it must go before the owner is replaced.
        // Configuration and database stay, so the new page finds what the old one stored.
        page.reset();
        owner = std::make_unique<TArvForm>(
            TArvSession{&config, &dbs, &vis, &userSettings, &languages, plugins}, nullptr);
        page = std::make_unique<TFormStdBestell>(*owner, host);
        page->show();
        page->SetActive(true);
    }
    void AddVersion(const QString& number, const QString& version, const QString& name,
                    const QString& assembly = "PUMP")
    {
        // Entered under a number of its own first, such as "P1B", and then renamed to "P1" with
        // version "B". The updates find rows by number alone and would otherwise also hit the
        // other versions of the part.
        AddMaterial(number + version, name, name);
        AddPart(assembly, number + version);
        const TArvRecord part =
            MakeRecord({{MAT::M_MATNR, number}, {MAT::M_VER, version}, {MAT::M_BESTNR, number}});
        dbs.UpdateRecord(MAT, {{MAT::M_MATNR, number + version}}, part);
        dbs.UpdateRecord(KATALOG, {{KATALOG::K_MATNR, number + version}},
                         MakeRecord({{KATALOG::K_MATNR, number}, {KATALOG::K_MVER, version}}));
    }
    void Add(const TPositionKey& position) const
    {
        page->AddToBasket({{.position = position, .asksUser = false}});
    }
    // The list that is shown was begun then, and not changed since.
    void LetPass(qint64 days)
    {
        // Dates back both the header of the list and the stamps of all its lines, then has the
        // page read them. The condition on the id keeps other lists as they are.
        const QDateTime begun = QDateTime::currentDateTime().addDays(-days);
        const QString id = page->Order().id;
        dbs.UpdateRecord(BEST_H, {{BEST_H::B_SATZID, id}},
                         MakeRecord({{BEST_H::B_BDATUM, DateToYYYYMMDD(begun.date())}}));
        TSqlCondition ofList;
        ofList.AddValueCondition({BESTELL, BESTELL::B_SATZID}, "=", id);
        dbs.ExecuteUpdate({BESTELL, BESTELL::T_STAMP, DateTimeToHexStamp(begun), ofList});
        page->ReadBasketAgain();
    }
    TNqStringGrid& Grid() const { return ControlOf<TNqStringGrid>(*page, "GridBestelliste"); }
    QString Shown() const  // rows with "|" between them
    {
        // Trimmed before the line breaks are replaced, so that no "|" stands at the end.
        return GetRowsText(Grid(), " ", false, true, false).remove(u'\r').trimmed().replace(u'\n', u'|');
    }

    TScriptedWindows windows;
    TTestHost host;
    // Declared before the page, so that it is destroyed after it.
    std::unique_ptr<TArvForm> owner;
    std::unique_ptr<TFormStdBestell> page;
};
