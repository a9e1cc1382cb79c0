/*
 * Runs the viewer with plug-ins loaded from a folder and checks what passes between the two: the
 * calls the viewer makes into them, and the menus, buttons, pages and basket entries they ask it
 * for. The tests drive it through the main window and the plug-in loader. The plug-in "Wide" is
 * steered by named parameters such as "waits" or "button", and its record of calls comes back
 * through the parameter "calls". Much is checked while a plug-in is still answering, so scripted
 * answers and queued actions have to be set up before the call that needs them.
 */
#include "catalogue/assembly_form.h"
#include "catalogue/catalogue_page.h"
#include "catalogue/drawing_list_form.h"
#include "foundation/system/message_pump.h"
#include "frame/frame_keys.h"
#include "interface/forms/component_translation.h"
#include "interface/grid/grid_model.h"
#include "interface/grid/string_grid.h"
#include "support/plugin_folder.h"
#include "support/scripted_prompts.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"
#include "support/test_session.h"
#include "viewer/main_tool_bar.h"
#include "viewer/test_viewer.h"
#include "viewer/viewer_keys.h"
#include "viewer/viewer_parts.h"

#include <QMenu>
#include <QMenuBar>
#include <QToolButton>

namespace {

// The real viewer with plug-ins. The wide one notes what it is asked.
struct TViewerWithPlugins
{
    // The default names put "Wide" at index 1, and the parameter calls of the tests rely on that
    // index. With another list it moves.
    explicit TViewerWithPlugins(const TTestProject& project, const QStringList& names = {"Narrow", "Wide"})
        : folder(names),
          viewer({project.Option()}, RegisterViewerParts(), folder.Path())
    {}

    // The tests count on a read that empties the record: one throws a first result away before it
    // counts clicks, another adds up the pieces while it polls.
    QString TakeCalls() { return plugins.GetPluginParam(1, "calls"); }
    // Collects the entries of the top-level menus whose title contains "Zubehör", and is empty if
    // there is none. The entries follow the interface language, but this word has to be in the
    // title in French too.
    QStringList MenuTexts() const
    {
        QStringList texts;
        for (const QAction* menu : ControlOf<QMenuBar>(window).actions())
            if (menu->text().contains("Zubehör"))
                for (const QAction* item : menu->menu()->actions())
                    texts += item->text();
        return texts;
    }
    // Searches the tool bars anew on each call and gives null while no bar has the action. So it
    // can serve as the condition to wait for when the button is hidden, shown or built again.
    QAction* Button()
    {
        for (const QToolBar* bar : ControlOf<TMainToolBar>(window).findChildren<QToolBar*>())
            for (QAction* action : bar->actions())
                if (action->text() == "Werkzeug")
                    return action;
        return nullptr;
    }

    // The order of these members matters: the viewer is built with the path of the folder, and the
    // two references point into the viewer.
    TPluginFolder folder;
    TTestViewer viewer;
    TMainWindow& window = viewer.window;
    TPluginLoader& plugins = viewer.objects.plugins;
};

}  // namespace

class TPluginsTest : public QObject
{
    Q_OBJECT

private slots:
    void AddMenusAndButtons();
    void AnswerWhatTheUserLooksAt();
    void PutAnIconIntoRowsAndAPageIntoTheInformation();
    void WaitWhileTheUserGoesOn();
    void RefuseTheStart();
    void FailAndStopNobody();
};

void TPluginsTest::AddMenusAndButtons()
{
    const TTestProject project, second;
    TViewerWithPlugins test(project);
    QVERIFY(test.viewer.Start());
    const QList<QAction*> menus = ControlOf<QMenuBar>(test.window).actions();
    // The help menu has to stay the last one, also after the plug-ins have added theirs.
    QCOMPARE(menus.indexOf(test.window.findChild<QMenu*>("Menu_Hilfe")->menuAction()), menus.size() - 1);
    QCOMPARE(test.MenuTexts().size(), 2);

    ChangeInterfaceLanguage("FR");
    QCOMPARE(test.MenuTexts().last(), "Imprimer");
    // The interface is French here, while the plug-in names the menu by its German caption. Both
    // with the translated title and with the raw one the entry must go into the existing menu, so
    // the number of top-level menus stays the same.
    for (const bool isTranslated : {true, false}) {  // not yet when plug-ins are loaded
        if (!isTranslated)
            test.window.findChild<QMenu*>("MenueAnsicht")->setTitle("!!&Ansicht");
        test.plugins.OnNewMenuItem({.menuCaption = "Ansicht", .caption = "Preise", .plugin = 1});
        QCOMPARE(ControlOf<QMenuBar>(test.window).actions().size(), menus.size());
    }
    ChangeInterfaceLanguage("DE");
    QCOMPARE(test.MenuTexts().last(), "Drucken");

    // Empties the record, so that the count below covers the mouse events only.
    test.TakeCalls();
    QVERIFY(test.Button());
    // An action knows the tool bar as well as the button made for it there. The button is the one
    // associated last.
    auto& button = *qobject_cast<QToolButton*>(test.Button()->associatedObjects().last());
    // A single click with a double click right after it must reach the plug-in as one call, not as
    // two or three.
    QTest::mouseClick(&button, Qt::LeftButton);
    QTest::mouseDClick(&button, Qt::LeftButton);
    QTest::mouseRelease(&button, Qt::LeftButton);
    QCOMPARE(test.TakeCalls().count("clicked"), 1);
    test.plugins.SetPluginParam(1, "button", "hidden");
    // The change may come only after messages have been handled, so the test polls instead of
    // looking once.
    QTRY_VERIFY(!test.Button());
    test.plugins.SetPluginParam(1, "button", "shown");
    QTRY_VERIFY(test.Button());

    TScriptedWindows windows;
    windows.Choose(second.File());
    const TArvConfig& config = test.window.GetConfig();
    const QString before = config.GetProjectFileName();
    QString whileAnswering;
    // Notes the project right after the trigger, that is, while the plug-in is still busy with its
    // click.
    const auto open = [&] {
        test.viewer.Action("ProjektOeffnen").trigger();
        whileAnswering = config.GetProjectFileName();
    };
    // Queued, so that it runs only when messages are handled, which happens while the plug-in
    // waits inside the click below. As whileAnswering starts out empty, the comparison also fails
    // if this has not run by the time the click returns.
    QMetaObject::invokeMethod(&test.window, open, Qt::QueuedConnection);
    test.plugins.SetPluginParam(1, "waits", "click");
    test.Button()->trigger();
    QCOMPARE(whileAnswering, before);
    // The project is changed only once the plug-in has answered. The entries and the button must
    // then be there again, and the entries not doubled.
    QTRY_VERIFY(config.GetProjectFileName() != before && test.window.IsStarted());
    QCOMPARE(test.MenuTexts().size(), 2);
    QVERIFY(test.Button());

    windows.Choose(project.File());  // while a document is being loaded
    QMetaObject::invokeMethod(&test.window, open, Qt::QueuedConnection);
    // The condition never holds, so messages pass until the time is up. The second project must
    // still be open then, and the first one comes back later.
    LetMessagesThroughUntil([] { return false; }, std::chrono::milliseconds(300));
    QVERIFY(config.GetProjectFileName() != before);
    QTRY_VERIFY(config.GetProjectFileName() == before && test.window.IsStarted());
}

void TPluginsTest::AnswerWhatTheUserLooksAt()
{
    const TTestProject project;
    TViewerWithPlugins test(project);
    QVERIFY(test.viewer.Start());
    // Turns a missing answer into "none", which keeps it apart from an empty text and from an
    // answer such as "0".
    const auto param = [&](const QString& name) { return test.plugins.OnGetAppParam(name).value_or("none"); };
    QCOMPARE(param("ActiveWindow"), "ArvActive");
    QCOMPARE(param("ActiveKatalogKVari"), "0");
    QCOMPARE(param("ActiveKapNr"), "none");
    QCOMPARE(param("ActiveStructText"), "none");
    test.window.SelectPage(TMainWindow::SearchPage);
    QCOMPARE(param("ActiveWindow"), "SearchActive");
    test.window.SelectPage(TMainWindow::BasketPage);
    QCOMPARE(param("ActiveWindow"), "BasketActive");
}

void TPluginsTest::PutAnIconIntoRowsAndAPageIntoTheInformation()
{
    const TTestProject project;
    TViewerWithPlugins test(project);
    QVERIFY(test.viewer.Start());
    // Taking the calls here also keeps those of the start out of the checks further down.
    const QString atStart = test.TakeCalls();
    for (const char* call : {"NotifyWindow(MAINWINDOW, window)", "StartPlugins()", "NotifyCatalogueReady()",
                             "NotifyOrderWindow(window)"})
        QVERIFY2(atStart.contains(QString::fromLatin1(call)), call);

    QVERIFY(test.window.RunLinkCommand("E\tPUMP\tA", false));
    QString calls;
    // The rows are asked about some time after the link command. Each poll takes what has come
    // since the last one, so the pieces have to be added up.
    QTRY_VERIFY2((calls += test.TakeCalls()).contains("QueryItemInfoEx(K|PUMP|A|00002|||4711|A|"),
                 qPrintable(calls));

    // The same part as in the query above: position 00002 of PUMP A with the material 4711 A.
    TRelInfoData request = {.contextKey = keys::PartRelatedInfo,
                            .preferredKey = {},
                            .part = {.position = {{"PUMP", "A"}, "00002"}, .material = {"4711", "A"}},
                            .drawing = {},
                            .document = {}};
    TScriptedWindows windows;
    // Set up before the event, because the window is already answered when the call returns. The
    // page of the plug-in is the last in the list, and the events are processed so that it can
    // appear before its label is read.
    windows.Answer([&](QWidget& information) {
        auto& pages = ControlOf<TNqStringGrid>(information, "Pages");
        pages.SelectItem(pages.Items().last());
        QApplication::processEvents();
        QCOMPARE(ControlOf<QLabel>(information, "Stock").text(), "Auf Lager: 7");
        information.close();
    });
    test.plugins.OnShowRelInfoEvent(request);
    QVERIFY(test.TakeCalls().contains("SetRelatedInfoRequest(10, Plugin"));

    TArvRecords parts;
    parts.Add(*test.window.GetDbs().ReadRecord("KATALOG", {{"K_VARI", "PUMP"}, {"K_LFDNR", "00002"}}));
    // The return value tells whether the user went through with it: Return in the quantity window
    // gives true, closing the window gives false.
    windows.Answer([](QWidget& quantity) { QTest::keyClick(&quantity, Qt::Key_Return); });
    QVERIFY(test.plugins.OnAddBasket(parts, false));
    windows.Answer(&QWidget::close);
    QVERIFY(!test.plugins.OnAddBasket(parts, false));

    parts.Clear();
    // Neither record can be ordered. A single message has to name both, the first by its assembly
    // and running number, the second, which has no position, by its material number.
    parts.Add(MakeRecord({{"K_VARI", "PUMP"}, {"K_LFDNR", "00099"}}));
    parts.Add(MakeRecord({{"K_MATNR", "0815"}}));
    // Drops the texts of the windows before, so that only the complaint is left to check.
    windows.TakeTexts();
    windows.Press(ModalOk);
    QVERIFY(!test.plugins.OnAddBasket(parts, false));
    const QString told = windows.TakeTexts().join(u'\n');
    QVERIFY2(told.contains("PUMP 00099, 0815"), qPrintable(told));
}

void TPluginsTest::WaitWhileTheUserGoesOn()
{
    const TTestProject project;
    TViewerWithPlugins test(project);
    QVERIFY(test.viewer.Start());
    QVERIFY(test.window.RunLinkCommand("E\tPUMP\tA", false));
    auto& page = *test.window.findChild<TFormTreeImageView*>();
    auto& tree = ControlOf<TNqStringGrid>(page, "TreeView");
    bool wasAnswering = false;
    QTimer user;
    user.callOnTimeout([&] {
        // The timer fires again and again, but the click must happen once and only during an
        // answer. The exchange is reached only while a plug-in is answering, and it lets the first
        // such pass through alone.
        if (!test.plugins.IsAnyAnswering() || std::exchange(wasAnswering, true))
            return;
        // The click goes to the native window, as one from a real mouse would, so the centre of
        // the first row is mapped from the list to the main window.
        const QPoint root = tree.visualRect(tree.model()->index(0, 0)).center();
        QTest::mouseClick(test.window.windowHandle(), Qt::LeftButton, {},
                          tree.viewport()->mapTo(&test.window, root));
    });
    user.start(0);
    test.plugins.SetPluginParam(1, "waits", "QueryItemInfoEx");
    page.RefreshNoteMarks();  // asks for the icons of all rows
    QVERIFY(wasAnswering);
    // The root was clicked during the query, yet the page must still show PUMP when the query
    // returns. The change to "0" follows afterwards.
    QCOMPARE(page.GetShownAssembly().number, "PUMP");
    QTRY_COMPARE(page.GetShownAssembly().number, "0");

    user.stop();
    TScriptedWindows windows;
    windows.Answer(&QWidget::close);
    test.plugins.SetPluginParam(1, "changesWindows", "click");
    test.Button()->trigger();  // shows the information window
}

void TPluginsTest::RefuseTheStart()
{
    const TTestProject project;
    // "Refusing" takes index 1 here and moves "Wide" to index 2. One refusal ends the start of the
    // viewer, and the plug-in behind it must not get StartPlugins.
    TViewerWithPlugins test(project, {"Narrow", "Refusing", "Wide"});
    QVERIFY(!test.viewer.Start());
    QVERIFY(!test.plugins.GetPluginParam(2, "calls").contains("StartPlugins"));
}

void TPluginsTest::FailAndStopNobody()
{
    // Made first, because a failing check leaves the function early and the variable would
    // otherwise reach the tests that run later in this process.
    const auto restore = qScopeGuard([] { qunsetenv("FAILING_ENTRIES"); });
    qputenv(
        "FAILING_ENTRIES",
        "DeclinesStartScreen RequestsProgramEnd NotifyWindow StartPlugins NotifyDatabaseChanged "
        "NotifyCatalogueReady HasRecordFilter IsFieldVisible QueryItemInfoEx GetItemInfoIconEx "
        "QueryAllPluginsFlag NotifyOrderWindow QueryOrderButtonState DestroyRelatedInfoPage NotifyClosing");
    const TTestProject project;
    TScriptedPrompts prompts;
    TScriptedWindows windows;
    TViewerWithPlugins test(project);
    QVERIFY(test.viewer.Start());
    QStringList told;
    // Each poll takes the messages away, so they are gathered. Many entries fail, but there may be
    // just one message, which names the library.
    QTRY_VERIFY(!(told += prompts.TakeTexts()).isEmpty());
    QVERIFY(told.size() == 1 && told[0].contains("ArvPlugWide.so"));

    TRelInfoData request;
    request.contextKey = keys::PartRelatedInfo;
    windows.Answer(&QWidget::close);
    test.plugins.OnShowRelInfoEvent(request);
    // Closing the viewer must succeed although NotifyClosing is among the entries that fail.
    QVERIFY(test.window.close());
    QVERIFY(prompts.TakeTexts().isEmpty());  // of each plug-in, one error is enough
}

ORVANE_TEST(TPluginsTest)
#include "plugins_test.moc"
