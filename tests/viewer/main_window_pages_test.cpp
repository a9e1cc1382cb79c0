/*
 * Drives the real main window with fake pages, which note what they are asked to show in
 * pageCalls, so that the tests can compare it as text. Page 0 is the fake catalogue and page 1 the
 * fake documents. One project serves the whole class, while init gives each test a fresh, started
 * viewer and an empty pageCalls. Links, the history of places, broken connections, idle work,
 * menus and the tool bar are tried in turn. What the window does at once is compared directly;
 * what it does later from its message loop is awaited with the QTRY macros.
 */
#include "configuration/built_in_tables.h"
#include "foundation/system/message_pump.h"
#include "frame/link_command.h"
#include "imaging/pdf_application.h"
#include "interface/forms/dialog_form.h"
#include "interface/style/application.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"
#include "viewer/fake_pages.h"
#include "viewer/main_tool_bar.h"
#include "viewer/test_viewer.h"
#include "viewer/viewer_keys.h"

#include <QMenu>
#include <QToolButton>
#include <future>

class TMainWindowPagesTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<TTestProject> m_project;
    // Declared after the project it reads, so it is destroyed first even if cleanup did not run.
    std::unique_ptr<TTestViewer> m_viewer;

    TMainWindow& Window() { return m_viewer->window; }
    // The cast is unchecked: it relies on FakePages putting the catalogue on page 0.
    TFakeCatalogue& Catalogue() { return *static_cast<TFakeCatalogue*>(Window().UserPageForm(0)); }

private slots:
    void initTestCase()
    {
        m_project = std::make_unique<TTestProject>();
        // Sheet 00002 is inserted before 00001 on purpose. The link to PLAN expects index 1, so
        // sheets have to be counted by their number and not by the order of their rows.
        for (const auto& [sheet, drawing] : {std::pair{"00002", "PLAN"}, {"00001", "OTHER"}})
            m_project->dbs.InsertRecord(IMAGES,
                                        MakeRecord({{IMAGES::I_TIFFNAME, "MOTOR"},
                                                    {IMAGES::I_VER, "A"},
                                                    {IMAGES::I_BLATT, QString::fromLatin1(sheet)},
                                                    {IMAGES::I_IMAGES, QString::fromLatin1(drawing)}}));
    }

    void init()
    {
        m_viewer = std::make_unique<TTestViewer>(QStringList{m_project->Option()}, FakePages());
        QVERIFY(m_viewer->Start());
        // Drops the calls made during the start, which would otherwise stand before those of the
        // test.
        pageCalls.clear();
    }

    void cleanup() { m_viewer.reset(); }

    void LinksShowWhatTheyName_data()
    {
        QTest::addColumn<QString>("command");
        QTest::addColumn<int>("page");  // -1: none can show it
        QTest::addColumn<QString>("calls");
        // A "|" stands for the tab between fields. That keeps the command readable as the name of
        // its row.
        const auto row = [](const char* command, int page, const char* calls) {
            QTest::newRow(command) << QString::fromLatin1(command).replace(u'|', u'\t') << page
                                   << QString::fromLatin1(calls);
        };
        row("E|PUMP|A|4711|A|3", 0, "show PUMP/A on 0, part 4711/A, sheet 3");
        row("E|0||||99", 0, "show 0/ on 0, sheet 99");
        row("E|NOWHERE", -1, "");
        row("M|4713|A", 0, "show BEARING/A on 0, part 4713/A");
        row("M|none", -1, "");
        row("I|PLAN", 0, "show MOTOR/A on 1");
        row("BP|PUMP|A|MOTOR|A|||BEARING", 0, "path of 2 to MOTOR");
        row("BP||", -1, "");
        row("D|MANUAL|5", 1, "document MANUAL/ in EN, at 5");
        row("D2|MANUAL|2|5|DE", -1, "");
        row("K2|C1|2", 1, "chapter C1/2 at ");
        row("K3|DE|C1|2|7", 1, "chapter C1/2 at 7");
        row("S|ROOT", -1, "");
        // Commands are told apart by case: the same link with a capital E is found.
        row("e|PUMP|A", -1, "");
    }

    void LinksShowWhatTheyName()
    {
        QFETCH(QString, command);
        QFETCH(int, page);
        // Begins on the other page, so that a change of page can be seen. For page 0 it starts on
        // 1; for page 1, and for -1, it starts on 0.
        const int before = page == 0 ? 1 : 0;
        Window().SelectPage(TMainWindow::UserPages, before);
        // With true the command is merely checked: it gives the same answer as the real run below,
        // but calls no page and leaves the active one in place.
        QCOMPARE(Window().RunLinkCommand(command, true), page >= 0);
        QCOMPARE(pageCalls, QStringList());
        QCOMPARE(Window().ActiveView(), Window().UserPageForm(before));

        QCOMPARE(Window().RunLinkCommand(command, false), page >= 0);
        QTEST(pageCalls.join(", "), "calls");
        // A link that cannot be followed leaves the user on the page where he was.
        QCOMPARE(Window().ActiveView(), Window().UserPageForm(page < 0 ? before : page));
    }

    // The sheet of another assembly that shows the same drawing does as well.
    void NoLinkLeadsToASheetThatTheFilterHides()
    {
        TArvFilter& filter = Window().GetDbs().GetFilter();
        TArvFilterTyp onlyOther;
        onlyOther.Name = "sheet";
        onlyOther.Active = true;
        onlyOther.Art = TFilterKind::Text;
        // Rows whose I_IMAGES is OTHER stay visible, so of the two sheets made in initTestCase the
        // one with PLAN is hidden.
        onlyOther.Values = {"OTHER"};
        TArvFilterItem& item = onlyOther.Items.emplace_back();
        item.Tabelle = IMAGES;
        item.Von = IMAGES::I_IMAGES;
        filter.AddFilter(onlyOther);
        filter.Enabled = true;
        // Check and real run must agree here too; a check that overlooked the filter would promise
        // a sheet that cannot be shown.
        QVERIFY(!Window().RunLinkCommand("I\tPLAN", true) && !Window().RunLinkCommand("I\tPLAN", false));
        QVERIFY(Window().RunLinkCommand("I\tOTHER", false));
        QCOMPARE(pageCalls.join(", "), "show MOTOR/A on 0");
    }

    void QueuedLinksKeepTheirOrderAndWaitForDialogs()
    {
        TScriptedWindows windows;
        // Has to be set up before ShowModal, which does not return until this answer closes the
        // dialog.
        windows.Answer([&](QWidget& dialog) {
            // A link from a PDF has line breaks between its fields where a queued one has tabs.
            // Both go through the same queue, so PUMP, which came first, is also shown first.
            emit GetAcrobatApp().OnArvLinkCommando("E\r\nPUMP\r\nA");
            Window().QueueLinkCommand("E\tMOTOR");
            // Gives the queue 150 ms in which it could wrongly run under the open dialog.
            QTest::qWait(150);
            QCOMPARE(pageCalls, QStringList());
            dialog.close();
        });
        TDialogForm("busy").ShowModal();
        QTRY_COMPARE(pageCalls.join(", "), "show PUMP/A on 0, show MOTOR/ on 0");
    }

    void LinksWaitForLongWork()
    {
        Window().QueueLinkCommand("E\tMOTOR");
        // Long work lets messages through in this way to keep the window alive. A queued link must
        // not change the page beneath such work, so it stays in the queue until the ordinary
        // message loop is back.
        LetMessagesThrough(QEventLoop::ExcludeUserInputEvents);
        QCOMPARE(pageCalls, QStringList());
        QTRY_COMPARE(pageCalls.join(", "), "show MOTOR/ on 0");
    }

    void AfterABrokenConnectionAHiddenPageIsReadOnceItShows()
    {
        // Two forms that count their readings, one on page 0 and the other on page 1.
        struct TReader : TArvForm
        {
            using TArvForm::TArvForm;
            void DisplayFilterChanged(TArvForm&) override { ++readings; }
            int readings = 0;
        } hidden(&Catalogue()), shown(Window().UserPageForm(1));
        Window().SelectPage(TMainWindow::UserPages, 1);
        // Reports the cut by the application's own signal, as if the exception had reached it.
        emit static_cast<TNqApplication*>(qApp)->Failed(TConnectionCut("cut"));
        QTRY_COMPARE(shown.readings, 1);
        QCOMPARE(hidden.readings, 0);
        // Showing page 0 makes up for the missed reading. The further changes to 1 and back to 0
        // must not read again, so both counters stay at 1.
        for (const int page : {0, 1, 0})
            Window().SelectPage(TMainWindow::UserPages, page);
        QCOMPARE(hidden.readings, 1);
        QCOMPARE(shown.readings, 1);
    }

    void AFilterThatCouldNotBeReadIsReadAfterTheBreak()
    {
        struct TReader : TArvForm
        {
            using TArvForm::TArvForm;
            void DisplayFilterChanged(TArvForm&) override
            {
                // The first reading fails as if the connection broke in the middle of it; later
                // ones succeed.
                if (++readings == 1)
                    throw TConnectionCut("cut");
            }
            int readings = 0;
        } besidePages(&Window());
        // The exception reaches the caller, and the form has not taken in the filter. The window
        // must remember this, so that after the break the count goes from 1 to 2.
        QVERIFY_EXCEPTION_THROWN(Window().GetDbs().DoFilterChanged(), TConnectionCut);
        emit static_cast<TNqApplication*>(qApp)->Failed(TConnectionCut("cut"));
        QTRY_COMPARE(besidePages.readings, 2);
    }

    void IdleWorkWaitsForLongWork()
    {
        struct TIdler : TArvForm
        {
            using TArvForm::TArvForm;
            void DoIdle(bool&) override { ++slices; }
            int slices = 0;
        } form(&Window());
        // Runs messages for the full 300 ms, as long work would. Idle work in between could change
        // what that work is using, so no slice may be done until the plain message loop runs
        // again.
        LetMessagesThroughUntil([] { return false; }, std::chrono::milliseconds(300));
        QCOMPARE(form.slices, 0);
        QTRY_VERIFY(form.slices > 0);
    }

    void AFailingFormDoesNotHoldUpTheOthers()
    {
        struct TFailing : TArvForm
        {
            using TArvForm::TArvForm;
            // Throws at each slice. The window has to catch this form by form, or the one created
            // after it might not get its turn.
            void DoIdle(bool&) override { throw std::runtime_error("no idle work"); }
        } failing(&Window());
        struct TWaiting : TArvForm
        {
            using TArvForm::TArvForm;
            void DoIdle(bool&) override { hasWorked = true; }
            bool hasWorked = false;
        } waiting(&Window());
        QTRY_VERIFY(waiting.hasWorked);
    }

    void OtherProgramsGetAnAnswer()
    {
        // The window answers from this thread, while SendLinkCommand blocks until it has an
        // answer. So the command is sent from a second thread and this one keeps its messages
        // running; a direct call would wait for itself.
        const auto send = [](TLinkRequest request, const QString& command) {
            auto answer = std::async(std::launch::async, SendLinkCommand, request, command);
            while (answer.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
                QTest::qWait(5);
            return answer.get();
        };
        QVERIFY(send(TLinkRequest::Check, "E\tNOWHERE") == false);
        QVERIFY(send(TLinkRequest::Check, "E\tMOTOR") == true);
        QVERIFY(send(TLinkRequest::Show, "E\tPUMP") == true);
        // The call for PUMP stands alone: the two checks before it have shown nothing.
        QTRY_COMPARE(pageCalls.join(", "), "show PUMP/ on 0");
    }

    void ASecondStartHandsOverItsLinkAndEnds()
    {
        QProcess second;
        // Commas separate the fields on the command line. The last one, "more", leaves no trace in
        // the expected call, which names the assembly and the part but no sheet.
        second.start(ARV_PROGRAM, {"", "/LINK:PUMP,A,4711,A,more"});
        // Waiting here also keeps the messages running that take the link from the second program.
        // Starting a whole program can be slow, hence the long limit.
        QTRY_COMPARE_WITH_TIMEOUT(pageCalls.join(", "), "show PUMP/A on 0, part 4711/A", 60'000);
        // waitForFinished returns false for a process that has already ended, so the state is
        // asked first.
        QVERIFY(second.state() == QProcess::NotRunning || second.waitForFinished());
        QCOMPARE(second.exitCode(), 0);
    }

    void ANewPlaceDropsThoseThatLayAhead()
    {
        // Notes the place being left, then shows the new one, in the order the history needs.
        const auto visit = [&](const QString& assembly) {
            Window().AddHistoryEntry();
            Window().ShowAssemblySheet({assembly}, 0);
        };
        visit("PUMP");
        // The same place twice in a row counts once. From BEARING below, two steps back lead over
        // a single PUMP to "0".
        visit("PUMP");
        visit("MOTOR");
        Window().AddHistoryEntry();
        Window().SelectPage(TMainWindow::UserPages, 1);
        // The first step leads from page 1 back to MOTOR, the second on to PUMP, so MOTOR and page
        // 1 now lie ahead.
        Window().GoBack();
        Window().GoBack();
        QCOMPARE(Window().ActiveView(), &Catalogue());
        QCOMPARE(Catalogue().shown.number, "PUMP");
        QTRY_VERIFY(m_viewer->Action("SpeedButtonVor").isEnabled());

        // Leaves PUMP for a new place, which cuts off MOTOR and page 1. The button for going
        // forward follows a little later, so it is awaited.
        visit("BEARING");
        QTRY_VERIFY(!m_viewer->Action("SpeedButtonVor").isEnabled());
        Window().GoBack();
        Window().GoBack();
        QCOMPARE(Catalogue().shown.number, "0");
        QVERIFY(!Window().CanGoBack());
    }

    void BackLeadsToThePlaceThatWasLeftAndPassesOverWhatIsGone()
    {
        Catalogue().shown = {"PUMP"};
        // No entry is added by hand: changing the page notes the place that is left, with PUMP as
        // it was shown at that moment.
        Window().SelectPage(TMainWindow::UserPages, 1);
        Window().GoBack();
        QCOMPARE(Catalogue().shown.number, "PUMP");

        Window().GoForward();
        Window().SelectPage(TMainWindow::UserPages, 0);
        // From here on the documents cannot return to their place. The step back passes over it,
        // and over the PUMP before it, which is what the catalogue already shows, and ends on "0".
        static_cast<TFakeDocuments*>(Window().UserPageForm(1))->hasPlaces = false;
        Window().GoBack();
        QCOMPARE(Window().ActiveView(), &Catalogue());
        QCOMPARE(Catalogue().shown.number, "0");
        // Forward leads first to PUMP. The next step passes over the documents again and reaches
        // the last entry, after which nothing lies ahead.
        Window().GoForward();
        QVERIFY(Window().CanGoForward());
        Window().GoForward();
        QCOMPARE(Window().ActiveView(), &Catalogue());
        QCOMPARE(Catalogue().shown.number, "PUMP");
        QVERIFY(!Window().CanGoForward());
    }

    void APageReturnsToAPlaceOfItsOwn()
    {
        // any_cast throws for a place of another type, so ReturnToPlace may ask this about places
        // of the catalogue but not about one of another page.
        const auto isPump = [](const std::any& place) {
            return std::any_cast<TAssemblyKey>(place).number == "PUMP";
        };
        for (const char* place : {"0", "PUMP", "MOTOR"}) {
            Catalogue().shown = {QString::fromLatin1(place)};
            Window().AddHistoryEntry();
        }
        // A visit to the search page lies between MOTOR and the return, and must not stop the way
        // back to PUMP.
        Window().SelectPage(TMainWindow::SearchPage);
        Window().SelectPage(TMainWindow::UserPages, 0);
        Window().AddHistoryEntry();
        QVERIFY(Window().ReturnToPlace(isPump));
        QCOMPARE(Catalogue().shown.number, "PUMP");
        // PUMP is already shown and no earlier place fits, so the second call finds nothing.
        QVERIFY(!Window().ReturnToPlace(isPump));
        Window().GoForward();
        QCOMPARE(Catalogue().shown.number, "MOTOR");
        Window().GoBack();
        Window().GoBack();
        QCOMPARE(Catalogue().shown.number, "0");
        QVERIFY(!Window().CanGoBack());
    }

    void CommandsAreThoseOfThePageAndOfWhatTheViewerHas()
    {
        for (const char* missing :
             {"Suche1", "Bestellung1", "EmailOptionen1", "Aktualisierung1", "mnu_ImportPreise",
              "MenuItemPrintPdf", "MenuItemPrintComplete", "Maschinenauswahl1"})
            QVERIFY2(!m_viewer->Action(QString::fromLatin1(missing)).isVisible(), missing);
        // Names the visible print commands that have the Print key. Expecting a single name shows
        // that the key belongs to one command at a time, as two with the same shortcut would be
        // ambiguous.
        const auto printedByKey = [&] {
            QStringList names;
            for (const QAction* print : Window().findChild<QMenu*>("ElMenuItemPrint")->actions())
                if (print->isVisible() && print->shortcut() == QKeySequence::Print)
                    names += print->objectName();
            return names.join(u' ');
        };
        QVERIFY(!m_viewer->Action("Menu_AktuelleZeichnung").isEnabled());
        QCOMPARE(printedByKey(), "Menu_AktuelleStckliste");
        // Without sheets the key prints the parts list; with 2 sheets it moves to the drawing
        // together with the list. The menu learns of the change later, hence the wait.
        Catalogue().sheets = 2;
        QTRY_VERIFY(m_viewer->Action("MenuItemPrintComplete").isVisible());
        QVERIFY(m_viewer->Action("Menu_AktuelleZeichnung").isEnabled());
        QCOMPARE(printedByKey(), "AktuelleZeichnungundStckliste1");

        // The second entry of this menu stands for page 1, where the key passes to the PDF.
        Window().findChild<QMenu*>("MenueAnsicht")->actions().at(1)->trigger();
        QVERIFY(Window().UserPageForm(1)->IsActive() && !Catalogue().IsActive());
        QCOMPARE(printedByKey(), "MenuItemPrintPdf");
        QVERIFY(!m_viewer->Action("Menu_AktuelleZeichnung").isVisible());
    }

    void TheSearchNamesThePagesWithoutTheirShortcuts()
    {
        QCOMPARE(Window().NameCataloguePages(), "");
        // A catalogue page is named once it has a root; before that the result is empty.
        Catalogue().root = {"PUMP", "A"};
        QCOMPARE(Window().NameCataloguePages(), "Teilekatalog");
    }

    void ButtonsWrapInANarrowWindow()
    {
        const auto* bar = Window().findChild<TMainToolBar*>();
        // Tells whether the button for going back shows more than its icon. It is also false when
        // no such button is visible.
        const auto hasWordOfBack = [&] {
            for (const QToolButton* button : bar->findChildren<QToolButton*>())
                if (button->isVisible() && button->defaultAction() == &m_viewer->Action("SpeedButtonZurueck"))
                    return button->toolButtonStyle() != Qt::ToolButtonIconOnly;
            return false;
        };
        int width = 1200;
        // A maximised window need not follow a resize.
        Window().showNormal();
        Window().resize(width, 600);
        QTRY_VERIFY(bar->RowCount() == 1 && hasWordOfBack());
        // Narrows the window by 20 at a time, at most 42 times from 1200 to 360. Messages run
        // after each step, so that the bar is laid out anew before the next look at the button.
        for (; hasWordOfBack() && width > 360; QApplication::processEvents())
            Window().resize(width -= 20, 600);
        QCOMPARE(bar->RowCount(), 1);  // the arrows lose their words before they need a row
        Window().resize(360, 600);
        QTRY_VERIFY(bar->RowCount() > 1);
        Window().resize(1200, 600);
        QTRY_COMPARE(bar->RowCount(), 1);
    }
};

ORVANE_TEST(TMainWindowPagesTest)
#include "main_window_pages_test.moc"
