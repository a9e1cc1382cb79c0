#include "plugins/plugin_loader.h"

#include "foundation/files/file_tools.h"
#include "foundation/system/message_pump.h"
#include "frame/related_info_registry.h"
#include "plugins/plugin_callbacks.h"
#include "plugins/test_plugins.h"
#include "support/scripted_prompts.h"
#include "support/test_runner.h"

#include <QTimer>
#include <dlfcn.h>
#include <thread>

class TPluginLoaderTest : public QObject
{
    Q_OBJECT

private slots:
    void LoadsWhatIsAPlugin();
    void TakesOutAPluginWhoseStartFails();
    void KnowsItsPluginsByName();
    void AsksForANewerProgram();
    void AddsMenuItems();
    void AsksInTurn();
    void LetsPluginsReadNumbersWithAPoint();
    void GoesOnWhenAPluginFails();
    void AsksNothingOfAPluginThatHasEnded();
    void LetsOnlyCommandsChangeWindows();
    void EndsWhatHasNoEnd();
    void ForgetsWhatWasUnloaded();
    void LeavesATimerItsCode();
    void KeepsTheLibrariesOfAPlugin();
    void LeavesOutWhatIsHalfBuilt();
};

void TPluginLoaderTest::LoadsWhatIsAPlugin()
{
    TTestPlugins test({"Narrow", "None", "Wide"});
    QFile broken(test.folder.File("ArvPlugBroken.so"));
    QVERIFY(broken.open(QFile::WriteOnly) && broken.write("no library") > 0);
    broken.close();
    QTest::ignoreMessage(QtWarningMsg, QRegularExpression("ArvPlugBroken"));
    QStringList events;
    test.loader.OnBeforeLoad = [&](const QString& name) {
        events += name;
        return true;
    };
    test.Start();
    QCOMPARE(events.size(), 4);
    QCOMPARE(test.loader.PluginCount(), 2);
    QCOMPARE(test.loader.GetPlugin(0).name, "ArvPlugNarrow.so");
    QVERIFY(test.TakeCalls(1).startsWith("InitW(window) CheckFullVersion(" + GetFileVersion({})));
    QVERIFY(!test.loader.LoadPlugins(test.form));
    QCOMPARE(test.loader.LastError(), TPluginError::AlreadyActive);
    QVERIFY_EXCEPTION_THROWN(TPluginLoader(), std::logic_error);
}

void TPluginLoaderTest::TakesOutAPluginWhoseStartFails()
{
    TScriptedPrompts prompts;
    TTestPlugins test({"Failing", "Wide"});
    QStringList items;
    test.loader.OnNewMenuItem = [&](const TPluginMenuItem& item) { items += item.caption; };
    test.loader.OnAfterLoad = [](const QString& name) {
        if (name == "ArvPlugFailing.so")
            throw std::runtime_error("too late");
    };
    test.Start();
    const QString failure = "Error loading Plug-in \"ArvPlugFailing.so\"\r\n\r\n";
    QCOMPARE(prompts.TakeTexts(), QStringList({failure + "no licence", failure + "too late"}));
    QCOMPARE(test.loader.PluginCount(), 1);
    QCOMPARE(items, QStringList("!!Drucken"));
    QVERIFY(test.loader.StartPlugins());
}

void TPluginLoaderTest::KnowsItsPluginsByName()
{
    TTestPlugins test({"Wide", "Wide1"});
    TPluginLoader& loader = test.loader;
    QCOMPARE(loader.CheckPluginFile("ArvPlugWide.so"), TPluginFile::Missing);  // nothing is loaded yet
    test.Start();
    QCOMPARE(loader.CheckPluginFile("arvplugwide.SO"), TPluginFile::Loaded);
    QCOMPARE(loader.LoadPlugin("ArvPlugWide.so"), &loader.GetPlugin(0));

    loader.UnloadPlugin("arvplugwide.so");
    QCOMPARE(loader.PluginCount(), 2);
    loader.UnloadPlugin("ArvPlugWide.so");
    QCOMPARE(loader.PluginCount(), 1);
    QCOMPARE(loader.CheckPluginFile("ArvPlugWide.so"), TPluginFile::Found);
    QVERIFY(!loader.LoadPlugin("ArvPlugWide.dll"));
    QCOMPARE(loader.LastError(), TPluginError::WrongExtension);
    QVERIFY(loader.LoadPlugin("ArvPlugWide.so", false));
    loader.UnloadPlugin("ArvPlugWide.so");
    QCOMPARE(loader.LastError(), TPluginError::CannotBeUnloaded);
}

void TPluginLoaderTest::AsksForANewerProgram()
{
    TScriptedPrompts prompts;
    TTestPlugins test({"Narrow", "Wide"});
    test.Start();
    test.loader.SetPluginParam(1, "CheckFullVersion", "no");
    test.loader.CheckPluginVersions("1.0");
    QCOMPARE(prompts.TakeTexts(), QStringList(" Plug-in \"ArvPlugWide.so\" need newer main program version"));
}

void TPluginLoaderTest::AddsMenuItems()
{
    TTestPlugins test({"Narrow", "Wide"});
    QStringList items;
    test.loader.OnNewMenuItem = [&](const TPluginMenuItem& item) {
        items += item.menuCaption + '/' + item.caption + '/' + QString::number(item.plugin);
        item.command();
    };
    test.Start();
    QCOMPARE(items, QStringList({"Zubehör/Schmal/0", "Zubehör/!!Drucken/1"}));
    QVERIFY(test.TakeCalls(1).contains("clicked"));
}

void TPluginLoaderTest::AsksInTurn()
{
    TTestPlugins test({"Narrow", "Wide", "Wide1", "Wide2"});
    test.Start();
    TPluginLoader& loader = test.loader;
    const auto callsAfter = [&](const std::function<void()>& ask) {
        for (int plugin = 1; plugin < 4; ++plugin)
            test.TakeCalls(plugin);
        ask();
        return QString::number(test.TakeCalls(1).count('(')) + QString::number(test.TakeCalls(2).count('(')) +
               QString::number(test.TakeCalls(3).count('('));
    };

    loader.SetPluginParam(2, "StartPlugins", "no");
    QCOMPARE(callsAfter([&] { QVERIFY(!loader.StartPlugins()); }), "110");
    QCOMPARE(callsAfter([&] { QVERIFY(loader.ConfirmOrderAction("1", TOrderAction::Mail)); }), "111");
    loader.SetPluginParam(2, "QueryAllPluginsFlag", "yes");
    QCOMPARE(callsAfter([&] { QVERIFY(loader.QueryAllPluginsFlag()); }), "111");
    loader.SetPluginParam(3, "QueryOrderFlag", "no");
    QCOMPARE(callsAfter([&] { QVERIFY(!loader.QueryOrderFlag("1", "me")); }), "111");
    loader.SetPluginParam(1, "EditOrderFieldEx", "no");
    TPluginOrderEdit edit;
    QCOMPARE(callsAfter([&] { QVERIFY(loader.EditOrderField(edit)); }), "110");
}

void TPluginLoaderTest::LetsPluginsReadNumbersWithAPoint()
{
    TTestPlugins test({"Wide"});
    test.Start();
    QVERIFY(setlocale(LC_NUMERIC, "C.UTF-8"));  // as a toolkit sets the user's, which may have commas
    test.loader.QueryAllPluginsFlag();
    QCOMPARE(setlocale(LC_NUMERIC, nullptr), "C");
}

void TPluginLoaderTest::GoesOnWhenAPluginFails()
{
    TScriptedPrompts prompts;
    TTestPlugins test({"Wide", "Wide1"});
    test.Start();
    test.TakeCalls(1);
    const auto restore = qScopeGuard([] { qunsetenv("FAILING_ENTRIES"); });
    qputenv("FAILING_ENTRIES", "IsFieldVisible StartPlugins NotifyClosing ConfirmOrderAction click");
    const QString failure = "!!Fehler im Plug-in „ArvPlugWide%1.so“\r\n\r\nout of order";

    QTest::ignoreMessage(QtWarningMsg, QRegularExpression("ArvPlugWide.so"));
    QTest::ignoreMessage(QtWarningMsg, QRegularExpression("ArvPlugWide1.so"));
    QVERIFY(test.loader.IsFieldVisible("MAT.M_MATNR") && test.loader.StartPlugins());
    QVERIFY(prompts.TakeTexts().isEmpty());  // a window may be painting
    QCoreApplication::processEvents();
    QCOMPARE(prompts.TakeTexts(), QStringList({failure.arg(""), failure.arg(1)}));

    const auto failureOf = [](const std::function<void()>& ask) -> QString {
        try {
            ask();
            return "what the user has asked for goes on";
        } catch (const NqException& error) {
            return error.Text();
        }
    };
    QCOMPARE(failureOf([&] { test.loader.ConfirmOrderAction("1", TOrderAction::Mail); }), failure.arg(""));
    QCOMPARE(failureOf([&] { test.loader.RunCommand(0, test.loader.GetToolButton(0, 0)->click); }),
             "!!Fehler im Plug-in „ArvPlugWide.so“\r\n\r\n!!Unbekannter Fehler");
}

void TPluginLoaderTest::AsksNothingOfAPluginThatHasEnded()
{
    TTestPlugins test({"Wide"});
    test.Start();
    const std::optional<TPluginToolButton> button = test.loader.GetToolButton(0, 0);
    test.loader.SetPluginParam(0, "button", "hidden");
    test.loader.SetPluginParam(0, "IsFieldVisible", "no");
    for (const bool hasEnded : {false, true}) {
        TPluginCommandState look = {.isEnabled = true, .isVisible = true};
        button->updateState(look);
        QCOMPARE(look.isVisible, hasEnded);
        QCOMPARE(test.loader.IsFieldVisible("MAT.M_MATNR"), hasEnded);
        test.loader.NotifyClosing();
    }
    QVERIFY(test.loader.GetPlugin(0).Has(&ArvWideTable::GetAppParam));  // which it may call itself
}

void TPluginLoaderTest::LetsOnlyCommandsChangeWindows()
{
    TTestPlugins test({"Wide"});
    test.Start();
    TPluginLoader& loader = test.loader;
    int changes = 0;
    loader.OnShowRelInfoEvent = [&](const TRelInfoData&) { ++changes; };
    loader.OnAddBasket = [&](const TArvRecords&, bool) { return ++changes > 0; };
    loader.OnChangeFilter = [&] {
        ++changes;
        loader.NotifyFilterChanged();
    };
    for (const QString& function : QStringList{"ShowRelatedInfo", "AddToBasket", "FilterChanged"})
        QTest::ignoreMessage(QtWarningMsg, QRegularExpression(function));

    loader.SetPluginParam(0, "changesWindows", "NotifyFilterChanged");
    loader.NotifyFilterChanged();
    loader.SetPluginParam(0, "changesWindows", "QueryItemInfoEx");
    QVERIFY(loader.QueryItemInfo(0, {}));
    QCOMPARE(changes, 0);
    loader.SetPluginParam(0, "changesWindows", "ShowItemInfoEx");
    loader.ShowItemInfo(0, {}, {});
    QCOMPARE(changes, 3);

    for (const QString& function : QStringList{"ShowRelatedInfo", "AddToBasket"})
        QTest::ignoreMessage(QtWarningMsg, QRegularExpression(function + " during other work"));
    QTimer::singleShot(0, [&] { loader.ShowItemInfo(0, {}, {}); });
    LetMessagesThrough();  // as while a page is being loaded
    QCOMPARE(changes, 4);

    QTest::ignoreMessage(QtWarningMsg, QRegularExpression("FilterChanged in a thread"));
    std::thread(PluginCallbackFilterChanged).join();
    QCOMPARE(changes, 4);
}

void TPluginLoaderTest::EndsWhatHasNoEnd()
{
    TScriptedPrompts prompts;
    TTestPlugins test({"Wide"});
    test.Start();
    test.loader.SetPluginParam(0, "endless", "yes");
    for (const QString& function :
         QStringList{"GetToolButton", "GetItemMenuEntry", "GetRelatedInfoPageCount"})
        QTest::ignoreMessage(QtWarningMsg, QRegularExpression("ArvPlugWide.so[^$]*" + function));
    int buttons = 0, entries = 0;
    while (test.loader.GetToolButton(0, buttons))
        ++buttons;
    while (test.loader.GetItemMenuEntry(0, entries, {}))
        ++entries;
    QCOMPARE(buttons + entries, 200);
    test.loader.RegisterPluginRelatedInfoPages();
    QCOMPARE(RelatedInfoPageCount(), 0);
    QCoreApplication::processEvents();
    QCOMPARE(prompts.TakeTexts().size(), 1);
}

void TPluginLoaderTest::ForgetsWhatWasUnloaded()
{
    TTestPlugins test({"Wide"});
    test.Start();
    test.loader.RegisterPluginRelatedInfoPages();
    QCOMPARE(RelatedInfoPageCount(), 1);
    const TRelatedInfoEntry& page = GetRelatedInfoEntry(0);
    QCOMPARE(page.displayText, "!!Lager");
    QVERIFY(page.isCommonInfo && page.isVisibleByDefault && page.isVisibleInHostMode);
    QVERIFY(test.loader.ServesPrintField(0, "answer", "answer"));
    test.loader.SetPluginParam(0, "section", "Parts");
    QTest::ignoreMessage(QtWarningMsg, QRegularExpression("ArvPlugWide.so.*Parts"));
    test.loader.RegisterPluginRelatedInfoPages();

    test.loader.UnloadAll();
    QCOMPARE(RelatedInfoPageCount(), 0);
    QVERIFY(!test.loader.ServesPrintField(0, "answer", "answer"));
    QVERIFY(test.loader.StartPlugins());
    QVERIFY(test.loader.GetVersion().isEmpty());
}

void TPluginLoaderTest::LeavesATimerItsCode()
{
    {
        TTestPlugins test({"Wide"});
        test.Start();
        QVERIFY(test.loader.StartPlugins());
        QVERIFY(test.loader.SetPluginParam(0, "timer", "1"));
        QVERIFY(test.loader.SetPluginParam(0, "timer", "3600000"));  // until the program has ended
    }
    QTest::qWait(20);
}

void TPluginLoaderTest::KeepsTheLibrariesOfAPlugin()
{
    TTestPlugins test({"Narrow"});
    test.Start();
    test.loader.UnloadAll();
    QVERIFY(dlopen("libplugin_part.so", RTLD_LAZY | RTLD_NOLOAD));
}

void TPluginLoaderTest::LeavesOutWhatIsHalfBuilt()
{
    TScriptedPrompts prompts;
    TTestPlugins test({"HalfBuilt", "Wide"});
    QFile copy(test.folder.File("ArvPlugCopied.so"));
    QVERIFY(QFile::copy(test.folder.File("ArvPlugWide.so"), copy.fileName()));
    QVERIFY(copy.resize(copy.size() / 2));
    for (int i = 0; i < 2; ++i)
        QTest::ignoreMessage(QtWarningMsg, QRegularExpression("ArvPlugCopied.*incomplete"));
    for (int start = 0; start < 2; ++start) {
        test.loader.ShutdownApi();
        test.Start();
        QCOMPARE(test.loader.PluginCount(), 1);
        test.loader.NotifyCatalogueReady();
    }
    const QStringList told = prompts.TakeTexts();
    QCOMPARE(told.size(), 1);
    QVERIFY(told[0].startsWith("Error loading Plug-in \"ArvPlugHalfBuilt.so\"\r\n\r\nno settings\r\n\r\n!!"));
}

ORVANE_TEST(TPluginLoaderTest)
#include "plugin_loader_test.moc"
