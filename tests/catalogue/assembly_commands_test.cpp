/*
 * Checks which commands GetCommandStates hides, disables or enables in a given situation. The data
 * slot sets up rows, each with a situation and three lists of commands, and the slot of the same
 * name runs once for each row. The lists are samples: a command that a row doesn't name isn't
 * checked there.
 */
#include "catalogue/assembly_commands.h"

#include "support/test_runner.h"

using TCommands = QList<TAssemblyCommand>;

class TAssemblyCommandsTest : public QObject
{
    Q_OBJECT

private slots:
    void CommandsFollowTheSituation_data()
    {
        QTest::addColumn<TAssemblySituation>("now");
        QTest::addColumn<TCommands>("hidden");
        QTest::addColumn<TCommands>("disabled");
        QTest::addColumn<TCommands>("enabled");
        const auto add = [](const char* name, const TAssemblySituation& now, const TCommands& hidden,
                            const TCommands& disabled, const TCommands& enabled) {
            QTest::newRow(name) << now << hidden << disabled << enabled;
        };
        using enum TAssemblyCommand;
        // Filled by position, so a feature added at the end of TAssemblyFeatures would keep its
        // default here until this list grows too.
        const TAssemblyFeatures all = {true, true, true, true, true, true, true,
                                       true, true, true, true, true, true, true};

        // No feature is offered, so the commands that depend on one are hidden, while moving
        // between levels and sheets and copying rows need none.
        add("nothing switched on", {.sheetCount = 2, .selectedCount = 1},
            {ShowTree, ModuleBack, RelatedInfo, Filter, Preview, ItemsOnImage, Search, OrderRows, PrintList,
             RowInfo, RowNotes, RowUsage, RowHistory, DrawingNotes, PrintDrawing, CopyDrawing},
            {}, {LevelUp, SheetForward, CopyRows});
        add("nothing shown", {.offers = all, .isShown = false}, {}, {ShowTree, Root, Filter, CopyAll}, {});
        add("the root, without sheets", {.offers = all, .isRoot = true},
            {SheetBack, SheetForward, Preview, Show3D, ItemsOnImage, ListBelow, ListRight, SheetInfo},
            {Root, LevelUp, FocusPart, RowInfo, OrderRows, PrintDrawing}, {RelatedInfo, PrintList});
        add("one sheet", {.offers = all, .sheetCount = 1}, {},
            {SheetBack, SheetForward, Preview, PrintSection}, {SheetInfo, ItemsOnImage});
        // Sheets are counted from 0, so sheet 2 of 3 is the last and there is no way forward.
        // Being zoomed is what enables PrintSection, which is disabled in the row above.
        add("the last sheet, zoomed", {.offers = all, .sheetCount = 3, .sheet = 2, .isZoomed = true}, {},
            {SheetForward}, {SheetBack, Preview, PrintSection});
        // The overview shows no single sheet, so even a zoomed one has no section to print.
        add("the overview", {.offers = all, .sheetCount = 3, .sheet = 1, .isPreview = true, .isZoomed = true},
            {SheetInfo}, {SheetBack, SheetForward, ItemsOnImage, PrintSection}, {Preview});
        // Commands about one row are hidden although history and features are there. Ordering
        // still works with two rows.
        add("several rows",
            {.offers = all,
             .selectedCount = 2,
             .canOrderSelection = true,
             .hasHistory = true,
             .isRowOnThisSheet = true},
            {RowInfo, RowNotes, RowUsage, RowHistory}, {FocusPart}, {OrderRows, OrderHotspot});
        // Compared with the first row, which hides RowHistory, a history alone brings the command
        // in, without any feature.
        add("a replaced part", {.selectedCount = 1, .hasHistory = true}, {}, {}, {RowHistory});
        // This row and the next differ just in capFocusPart, so the capability decides about
        // FocusPart.
        add("a model that can't focus",
            {.capabilities = capThreeD, .selectedCount = 1, .isRowOnThisSheet = true}, {}, {FocusPart}, {});
        add("one that can",
            {.capabilities = capThreeD | capFocusPart, .selectedCount = 1, .isRowOnThisSheet = true}, {}, {},
            {FocusPart});
    }
    void CommandsFollowTheSituation()
    {
        QFETCH(TAssemblySituation, now);
        QFETCH(TCommands, hidden);
        QFETCH(TCommands, disabled);
        QFETCH(TCommands, enabled);
        const QMap<TAssemblyCommand, TCommandState> states = GetCommandStates(now);
        // Commands are numbered from 0 with CopyDrawing last, so this demands a state for each of
        // them. The lookup below would return a default value for a missing one instead of
        // failing.
        QCOMPARE(states.size(), int(TAssemblyCommand::CopyDrawing) + 1);
        for (const auto& [commands, state] : {std::pair(hidden, TCommandState::Hidden),
                                              {disabled, TCommandState::Disabled},
                                              {enabled, TCommandState::Enabled}})
            for (const TAssemblyCommand command : commands)
                QVERIFY2(states[command] == state, qPrintable(QString("command %1").arg(int(command))));
    }
};

ORVANE_TEST(TAssemblyCommandsTest)
#include "assembly_commands_test.moc"
