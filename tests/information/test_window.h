// TTestWindow: the information window on the small catalogue, with a host that notes what it is asked.
#pragma once

#include "frame/frame_keys.h"
#include "information/information_window.h"
#include "interface/grid/string_grid.h"
#include "support/test_page_host.h"
#include "support/test_session.h"

#include <QCoreApplication>

struct TNotingHost : TTestHost
{
    QStringList asked;
    bool hasDocumentPage = true;

    void RefreshNoteMarks() override { asked += "refresh"; }
    bool IsChapterInDocumentPage(const TDocumentKey&) const override { return hasDocumentPage; }
    void ShowDocumentFromRelatedInfo(const TDocumentKey& document, const QString& page) override
    {
        asked += document.number + u':' + page;
    }
    // Notes one entry for each assembly from the top down and the running number last, so a joined
    // list reads like "0 PUMP MOTOR 00002".
    void ShowAssemblyPath(const TAssemblyPath& path, const QString& runningNumber) override
    {
        for (const TAssemblyKey& assembly : path)
            asked += assembly.number;
        asked += runningNumber;
    }
    // An order is one entry however many parts it has: two of 4711 and one of 4712 give "order
    // 2x4711 1x4712".
    bool AddToBasket(const QList<TBasketAddition>& parts) override
    {
        asked += "order";
        for (const TBasketAddition& part : parts)
            asked.last() += u' ' + part.quantity + u'x' + part.material.number;
        return true;
    }
};

inline TRelInfoPart Screw()  // the second position of the pump
{
    return {.position = {{"PUMP", "A"}, "00002"}, .material = {"4711", "A"}};
}

inline void Settle()  // selections are told later, and so is what follows from them
{
    // Handling an event can queue further work, so a single pass might stop halfway along such a
    // chain.
    for (int pass = 0; pass < 3; ++pass)
        QCoreApplication::processEvents();
}

// Rows with "|" between them, cells with ","; a ">" for each level below the first.
inline QString TextsOf(TNqStringGrid& grid, const QList<int>& columns = {0})
{
    QStringList rows;
    for (TNqGridItem* item : grid.Items()) {
        QStringList cells;
        for (const int column : columns)
            cells += grid.TextOf(*item, column);
        // Climbs to the top and puts one ">" in front for each parent, so a row on the third level
        // starts with ">>". The mark goes into the first cell, hence columns must not be empty.
        for (const TNqGridItem* above = item->Parent(); above; above = above->Parent())
            cells[0].prepend(u'>');
        rows += cells.join(u',');
    }
    return rows.join(u'|');
}

struct TTestWindow : TTestSession
{
    explicit TTestWindow(int dataVersion = 41) : TTestSession(dataVersion)
    {
        // The window member is already built here, but it gets its first request in Show(), when
        // the pages are registered and vis is set up.
        RegisterBuiltInRelatedInfoPages();
        vis.Setup(config, dbs);
    }

    void Show(const QString& page, const TRelInfoPart& part = Screw())
    {
        window.SetRequest({keys::PartRelatedInfo, page, part, {}, {}});
        window.show();
        Settle();
    }
    TNqStringGrid& Grid(const QString& name) const { return ControlOf<TNqStringGrid>(window, name); }
    QString CurrentPage() const { return Grid("Pages").TextOf(*Grid("Pages").GetSelectedItem(), 0); }

    // Must stay above window, which is built with it: members are destroyed in reverse order, so
    // the host outlives the window.
    TNotingHost host;
    TFormRelatedInfo window = TFormRelatedInfo(form, host);
};
