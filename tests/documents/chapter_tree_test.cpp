// The tree of chapters on what the demo catalogue lacks: old data versions, a filter, an update.
#include "documents/chapter_tree.h"

#include "configuration/built_in_tables.h"
#include "database/database_keys.h"
#include "database/notes.h"
#include "frame/plugin_manager.h"
#include "interface/grid/string_grid.h"
#include "support/test_catalogue.h"
#include "support/test_runner.h"

namespace {

// 0 has "Pump", which opens PUMP with "Oil" (2) and "Seal" (10); their documents are named as they are.
struct TChapters : TTestCatalogue
{
    // The base class makes config and dbs first, so the form can be given their addresses. The
    // rows go in before the root is set, because the tree is built from there: the first test
    // calls Shown without a LoadTree of its own.
    explicit TChapters(int dataVersion, TAPIPluginManager* plugins = nullptr)
        : TTestCatalogue(dataVersion),
          form({.config = &config, .dbs = &dbs, .plugins = plugins}, nullptr)
    {
        Add("0", "1", "Pump", "PUMP");
        // Seal goes in first, and as text its "10" comes before "2". The expected order, Pump Oil
        // Seal, therefore needs the numbers compared as numbers.
        Add("PUMP", "10", "Seal");
        Add("PUMP", "2", "Oil");
        tree.SetRootDocument({"DE", "0"});
    }

    // The text doubles as the number of the document, so a chapter can be looked up by what it
    // shows. An empty nodeBelow makes a chapter that opens no further node.
    void Add(const QString& node, const QString& number, const QString& text, const QString& nodeBelow = {})
    {
        TArvRecord row;
        for (const auto& [field, value] : TArvKey{{KAPITEL::K_SPRACH, "DE"},
                                                  {KAPITEL::K_KNOTEN, node},
                                                  {KAPITEL::K_LFDNR, number},
                                                  {KAPITEL::K_TEXT, text},
                                                  {KAPITEL::K_NR, text},
                                                  {KAPITEL::K_VKNOTEN, nodeBelow}})
            row.SetValue(field, value);
        // Of the versions tested, 30 and 31 go without these two fields and 41 gets them.
        if (config.GetDataVersion() >= 32)
            for (const QString& field : {KAPITEL::K_DSPRACH, KAPITEL::K_VSPRACH})
                row.SetValue(field, "DE");
        dbs.InsertRecord(KAPITEL, row);
    }

    QString Shown() const  // with a star for each mark
    {
        QStringList lines;
        for (TNqGridItem* item : tree.TreeView().Items()) {
            TNqCellStyle style;
            tree.TreeView().OnStyleNeeded(*item, 0, style);
            // The first icon is the book and no mark, so it is taken off: one icon gives "Oil",
            // two give "Oil*".
            lines += TArvKapitelTreeView::ChapterOf(*item).text + QString(style.icons.size() - 1, u'*');
        }
        return lines.join(u' ');
    }

    // The form stands before the tree, which takes its address; in this order it is also destroyed
    // after the tree.
    TArvForm form;
    TArvKapitelTreeView tree = TArvKapitelTreeView(&form);
};

}  // namespace

class TChapterTreeTest : public QObject
{
    Q_OBJECT

private slots:
    void FindsChaptersInEveryDataVersion()
    {
        for (const int version : {30, 31, 41}) {
            TChapters chapters(version);
            QCOMPARE(chapters.Shown(), "Pump Oil Seal");
            QVERIFY(chapters.tree.SelectDocumentChapter({"DE", "Seal"}));
            QCOMPARE(chapters.tree.SelectedChapter()->document, TDocumentKey({"DE", "Seal"}));
            // This looks for the chapter that opens a node, not for a document: PUMP is opened by
            // the chapter "Pump" in node 0.
            QVERIFY(chapters.tree.GotoChapter({"DE", "PUMP"}));
            QCOMPARE(chapters.tree.SelectedChapter()->text, "Pump");
        }
    }

    void WhatTheFilterHidesIsNotFound()
    {
        TChapters chapters(41);
        chapters.tree.SetUseDisplayFilter(true);
        QVERIFY(chapters.tree.SelectDocumentChapter({"DE", "Oil"}));
        chapters.HideRows(KAPITEL, KAPITEL::K_TEXT, {"Oil"});
        // Oil is still selected when it is hidden, so the reload has to drop the selection as well
        // as the row.
        chapters.tree.LoadTree();
        QCOMPARE(chapters.Shown(), "Pump Seal");
        QVERIFY(!chapters.tree.SelectedChapter() && !chapters.tree.SelectDocumentChapter({"DE", "Oil"}));
        // Seal is reached through Pump alone. There is no reload after this, so the search must
        // heed the filter itself and not rely on the tree as last loaded.
        chapters.HideRows(KAPITEL, KAPITEL::K_TEXT, {"Pump"});
        QVERIFY(chapters.tree.FindDocumentChapter({"DE", "Seal"}).isEmpty());
    }

    void MarksWhatAnUpdateBrings()
    {
        // Declared before the chapters, so that it outlives the catalogue it is attached to. Its
        // one document has the key of Seal, which is why that chapter gets the star.
        TTestDatabase update;
        TArvRecord document;
        document.SetValue(DOKU::D_SPRACH, "DE");
        document.SetValue(DOKU::D_NR, "Seal");
        update.dbs.InsertRecord(DOKU, document);
        TChapters chapters(41);
        chapters.config.Write(keys::UpdateIsNew, false);
        QVERIFY(chapters.dbs.AttachUpdateDataBase(&update.config));
        chapters.tree.SetShowUpdateMarks(true);
        chapters.tree.LoadTree();
        QCOMPARE(chapters.Shown(), "Pump Oil Seal*");
    }

    void MarksNewNotes()
    {
        TChapters chapters(41);
        chapters.tree.SetShowNotes(true);
        QCOMPARE(chapters.Shown(), "Pump Oil Seal");
        SaveNote(chapters.dbs, {}, {"K", "Oil", "Oil", "DE"}, {.title = "Watch it", .text = {}});
        // New notes show after this call alone; the tree is not loaded again.
        chapters.tree.RefreshNoteMarks();
        QCOMPARE(chapters.Shown(), "Pump Oil* Seal");
    }

    void NothingThatPaintsAsksPluginsAboutNotes()
    {
        struct TPlugins : TAPIPluginManager
        {
            // A true answer keeps the marks of notes away; the counter shows who asked.
            bool QueryAllPluginsFlag() override
            {
                ++questions;
                return refusesNotes;
            }
            bool refusesNotes = true;
            int questions = 0;
        } plugins;
        TChapters chapters(41, &plugins);
        chapters.tree.SetShowNotes(true);
        SaveNote(chapters.dbs, {}, {"K", "Oil", "Oil", "DE"}, {.title = "Watch it", .text = {}});
        for (const QString& shown : QStringList{"Pump Oil Seal", "Pump Oil* Seal"}) {
            chapters.tree.LoadTree();
            // Loading may ask the plug-ins, so the count starts after it and covers just the
            // painting done by Shown. The changed answer at the end of the first round takes
            // effect with the LoadTree of the second, which brings the star.
            plugins.questions = 0;
            QCOMPARE(chapters.Shown(), shown);
            QCOMPARE(plugins.questions, 0);
            plugins.refusesNotes = false;
        }
    }

    void PluginsMarkChaptersAndTellMoreAboutThem()
    {
        struct TPlugins : TAPIPluginManager
        {
            int PluginCount() override { return 2; }
            bool QueryItemInfo(int, const TItemInfoSubject& chapter) override
            {
                return chapter.kind == "D" && chapter.document.document.number == "Oil";
            }
            // Both plug-ins have something to say about Oil, but number 0 gives an empty icon.
            // That takes no place in the cell, so there is one star and icon 1 belongs to plug-in
            // 1, not to plug-in 0.
            QIcon GetItemInfoIcon(int plugin, const TItemInfoSubject&) override
            {
                return plugin == 1 ? QPixmap(16, 16) : QIcon();
            }
            void ShowItemInfo(int plugin, const QPoint&, const TItemInfoSubject& chapter) override
            {
                told += chapter.document.chapterText + QString::number(plugin);
            }
            QStringList told;
        } plugins;
        const TChapters chapters(41, &plugins);
        QCOMPARE(chapters.Shown(), "Pump Oil* Seal");
        TNqStringGrid& tree = chapters.tree.TreeView();
        // Clicks on the text and the book must tell nothing. The third has to be led back from its
        // place among the icons to the plug-in's number, which gives "Oil1".
        for (const int icon : {-1, 0, 1})  // the text, the book, the plug-in's
            emit tree.CellClicked({.item = tree.Items().at(1), .column = 0, .icon = icon}, {});
        QCOMPARE(plugins.told, QStringList("Oil1"));
    }
};

ORVANE_TEST(TChapterTreeTest)
#include "chapter_tree_test.moc"
