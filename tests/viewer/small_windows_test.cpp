/*
 * Drives the viewer's smaller windows without a user: the start screen, the about box, the
 * selection of a start device, the reset of user settings and the help. Most tests build a
 * TTestSession, write the settings or structure rows they need, and then open the window on the
 * session's form. Modal windows block their caller, so a test first hands its checks and clicks to
 * TScriptedWindows, which carries them out while the window is open. What the window returns or
 * has stored is compared afterwards.
 */
#include "configuration/config_keys.h"
#include "fields/fields_keys.h"
#include "interface/forms/component_translation.h"
#include "interface/grid/string_grid.h"
#include "orders/addresses.h"
#include "orders/orders_keys.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"
#include "support/test_session.h"
#include "viewer/about_box.h"
#include "viewer/help_window.h"
#include "viewer/main_selection.h"
#include "viewer/start_screen.h"
#include "viewer/start_selection.h"
#include "viewer/user_settings_reset.h"
#include "viewer/viewer_keys.h"
#include "viewer/window_keys.h"

#include <QtWidgets>

class TSmallWindowsTest : public QObject
{
    Q_OBJECT

private slots:
    // Qt Test calls this after each test function and each data row. The help test ends in
    // Italian, and later tests expect German texts again.
    void cleanup() { ChangeInterfaceLanguage("DE"); }
    void StartScreenEndsItsWait_data();
    void StartScreenEndsItsWait();
    void AboutBoxNamesTheCustomer_data();
    void AboutBoxNamesTheCustomer();
    void AboutBoxKeepsItsInformationInside();
    void ChoosesASingleDeviceWithoutAsking();
    void LetsTheUserChooseDevicesOnly();
    void ShowsAllOfTheTextAboveTheDevices();
    void APluginChoosesOnlyDevicesWithPages();
    void ResetsTheTickedSettings();
    void HelpFollowsLinksAndTheLanguage();
};

// Each row is: parent, node, type. The node is its own caption.
static void AddStructure(TArvDbs& dbs, const QStringList& rows)
{
    // The third row thus gets 10, which would come before 8 and 9 if the numbers were sorted as
    // text. LetsTheUserChooseDevicesOnly depends on it: RVK has 9 and TP has 10, and RVK must be
    // the first child.
    int number = 8;  // "10" comes behind "9"
    for (const QString& row : rows) {
        const QStringList parts = row.split(u' ');
        // S_KNOTEN takes the parent and S_VKNOTEN the node itself, so "Pumps RVK B" puts RVK below
        // Pumps. A test that hides rows by S_VKNOTEN therefore hides the node's own row, not those
        // of its children.
        dbs.InsertRecord(STRUKT, MakeRecord({{STRUKT::S_KNOTEN, parts[0]},
                                             {STRUKT::S_VER, {}},
                                             {STRUKT::S_LFDNR, QString::number(number++)},
                                             {STRUKT::S_VKNOTEN, parts[1]},
                                             {STRUKT::S_TEXT, parts[1]},
                                             {STRUKT::S_TYP, parts[2]}}));
        TArvMultiSprache texts;
        texts.SetText("DE", parts[1]);
        dbs.WriteTexts("STRUKT.S_TEXT", parts[1], texts);
    }
}

void TSmallWindowsTest::StartScreenEndsItsWait_data()
{
    QTest::addColumn<QString>("way");
    for (const char* way : {"click", "enter", "time", "close"})
        QTest::newRow(way) << QString::fromLatin1(way);
}

void TSmallWindowsTest::StartScreenEndsItsWait()
{
    QFETCH(QString, way);
    TTestSession session;
    // In the "time" row the timer below does nothing, so only this one second can end the wait.
    session.config.Write(keys::StartScreenSeconds, way == "time" ? 1 : 0);
    TArvStartBild screen(&session.form);
    screen.show();
    // The zero timer fires only once events are handled, so the click, key or closing reaches the
    // screen while WaitUntilReady is already waiting. It has to be set up before that call blocks.
    QTimer::singleShot(0, &screen, [&] {
        if (way == "click")
            QTest::mouseClick(&ControlOf<QLabel>(screen, "Label1"), Qt::LeftButton);
        else if (way == "enter")
            QTest::keyClick(&screen, Qt::Key_Enter);
        else if (way == "close")
            screen.close();
    });
    // The second call gets no further click or key, as the timer fires once. It must still give
    // the same answer: false after closing, otherwise true.
    for (int again = 0; again < 2; ++again)
        QCOMPARE(screen.WaitUntilReady(), way != "close");
}

void TSmallWindowsTest::AboutBoxNamesTheCustomer_data()
{
    QTest::addColumn<int>("version");
    QTest::addColumn<QString>("stored");
    QTest::addColumn<QString>("shown");
    // Only version 1 holds the name as Base64, and what can't be decoded shows as nothing.
    // Versions 2 and 3 show "Berg" just as it is stored.
    QTest::newRow("Base64") << 1 << "TfxsbGVy" << QString::fromUtf16(u"Müller");
    QTest::newRow("damaged") << 1 << "?!"
                             << "";
    QTest::newRow("plain") << 2 << "Berg"
                           << "Berg";
    QTest::newRow("languages") << 3 << "Berg"
                               << "Berg";
}

void TSmallWindowsTest::AboutBoxNamesTheCustomer()
{
    QFETCH(int, version);
    QFETCH(QString, stored);
    TTestSession session;
    session.config.Write(keys::CustomEnabled, true);
    session.config.WriteAttributeInt(keys::CustomSection, "Version", version);
    session.config.WriteString(keys::CustomName, stored);
    const TProtoAboutBox box(&session.form);
    const auto* name = box.findChild<QLabel*>("lb_Custom");
    // A missing label counts as a null string, which Qt compares as equal to an empty one. The
    // "damaged" row therefore passes with an empty label as well as with none.
    QTEST(name ? name->text() : QString(), "shown");
}

void TSmallWindowsTest::AboutBoxKeepsItsInformationInside()
{
    // The data version 35 is what the box has to show as "3.5" below.
    TTestSession session(35);
    const QString picture = session.folder.filePath("about.png");
    QImage strip(500, 20, QImage::Format_RGB32);
    strip.fill(Qt::white);
    QVERIFY(strip.save(picture));
    session.config.Write(keys::CustomEnabled, true);
    session.config.Write(keys::CustomPicture, picture);
    // The picture is 500 pixels wide and sets the width of the box. A panel at 490 would have only
    // 10 pixels left, so the box must move it to keep it inside.
    session.config.WriteAttributeInt(keys::CustomInfoPlace, "Left", 490);
    TProtoAboutBox box(&session.form);
    box.SetTimerEnabled(true);
    TScriptedWindows windows;
    windows.Answer([](QWidget& window) {
        QCOMPARE(window.width(), 500);
        QVERIFY(window.rect().contains(ControlOf<QWidget>(window, "PanelInfo").geometry()));
        QCOMPARE(ControlOf<QLabel>(window, "Lb_Database").text(), "3.5");
        QVERIFY(!window.findChild<QLabel*>("lb_kennung"));
    });
    QCOMPARE(box.ShowModal(), ModalOk);  // by itself

    // With no stored place the panel must lie below the picture, so its top is at 20 or more, the
    // height of the strip.
    session.config.DeleteKey(keys::CustomInfoPlace);
    TProtoAboutBox withoutPlace(&session.form);
    withoutPlace.show();
    QVERIFY(ControlOf<QWidget>(withoutPlace, "PanelInfo").y() >= strip.height());
}

void TSmallWindowsTest::ChoosesASingleDeviceWithoutAsking()
{
    TTestSession session;
    // RVK and Gate are the two devices (type B) to choose from, so nothing can be selected
    // automatically yet. "Below" lies beneath the device RVK and must not count as a further
    // choice. The row that puts Pumps below itself makes a loop, in which the search for devices
    // must not get stuck.
    AddStructure(session.dbs, {"0 Pumps G", "Pumps Pumps G", "Pumps RVK B", "RVK Parts K", "Parts Below B",
                               "0 Valves G", "Valves Gate B"});
    TFormDlgEinstieg dialog(&session.form);
    dialog.Load({"0"});
    QVERIFY(!dialog.IsAutoSelect());

    session.HideRows(STRUKT, STRUKT::S_VKNOTEN, {"Valves"});
    // The dialog was loaded before Valves was hidden, so it has to be told of the filter. With
    // Gate out of reach RVK is the only device left, and Choose succeeds with no scripted answer
    // waiting.
    dialog.DisplayFilterChanged(session.form);
    QVERIFY(dialog.Choose());
    QCOMPARE(dialog.GetSelectedNode(), "RVK");

    // This setting brings up the window even for a single device. Cancelling it makes Choose
    // return false, although RVK could have been taken.
    session.config.Write(keys::AlwaysShowsStartSelection, true);
    TScriptedWindows windows;
    windows.Press(ModalCancel);
    QVERIFY(!dialog.Choose());
}

void TSmallWindowsTest::LetsTheUserChooseDevicesOnly()
{
    TTestSession session;
    AddStructure(session.dbs, {"0 Pumps G", "Pumps RVK B", "Pumps TP B", "TP Manual D"});
    TFormDlgEinstieg dialog(&session.form);
    dialog.Load({"0"});
    TScriptedWindows windows;
    windows.Answer([](QWidget& window) {
        auto& tree = ControlOf<TNqStringGrid>(window);
        TNqGridItem& pumps = tree.Row(0);
        QVERIFY(tree.IsExpanded(pumps));
        QCOMPARE(tree.TextOf(pumps.Child(0), 0), "RVK");
        tree.SelectItem(&pumps.Child(0));
        // The button may follow the selection a little later, hence the repeated check. A device
        // enables it, while the group Pumps does not.
        QTRY_VERIFY(ControlOf<QPushButton>(window, "ButtonOK").isEnabled());
        tree.SelectItem(&pumps);
        QTRY_VERIFY(!ControlOf<QPushButton>(window, "ButtonOK").isEnabled());
        // End goes to the last row, and Return accepts it and closes the window. The result must
        // be TP, so the manual below TP must not appear as a row of its own.
        QTest::keyClick(&tree, Qt::Key_End);
        QTest::keyClick(&tree, Qt::Key_Return);
        QVERIFY(!window.isVisible());
    });
    QVERIFY(dialog.Choose());
    QCOMPARE(dialog.GetSelectedNode(), "TP");
}

void TSmallWindowsTest::ShowsAllOfTheTextAboveTheDevices()
{
    TTestSession session;
    // Five sentences are too long for one line, so the label has to wrap them. The blank at the
    // end is trimmed because the label is looked up by its exact text.
    const QString text = QString("Das Typenschild ist links am Rahmen. ").repeated(5).trimmed();
    TArvMultiSprache texts;
    texts.SetText("DE", text);
    session.config.WriteMultiSprache(keys::StartSelectionText, texts);
    TFormDlgEinstieg dialog(&session.form);
    dialog.Load({"0"});
    dialog.show();
    const QList<QLabel*> labels = dialog.findChildren<QLabel*>();
    const auto heading = std::ranges::find(labels, text, &QLabel::text);
    QVERIFY(heading != labels.end());
    const QRect area = (*heading)->contentsRect();
    // boundingRect works out the space that the wrapped text needs at the label's present width.
    // If it reached beyond the contents, the last lines would be cut off.
    QVERIFY(area.contains((*heading)->fontMetrics().boundingRect(area, Qt::TextWordWrap, text)));
}

void TSmallWindowsTest::APluginChoosesOnlyDevicesWithPages()
{
    struct TPlugins : TAPIPluginManager
    {
        bool HasStartAssemblyEntry() override { return true; }
        // Ignores the suggested assembly and answers with whatever device the test has set last.
        std::optional<TStartAssembly> GetStartAssembly(const TStartAssembly&) override
        {
            return TStartAssembly{{device}};
        }
        QString device;
    } plugins;
    TTestSession test;
    test.config.Write(keys::StructureRoot, "0");
    AddStructure(test.dbs, {"0 RVK B", "RVK Parts K", "Old Manual D"});
    // The plugins are put into a session of the test's own, on which a second form is built. The
    // plugin object is declared before both and so outlives them.
    TArvSession session = test.form.GetSession();
    session.plugins = &plugins;
    TArvForm form(session, nullptr);
    TMainSelection selection(form);

    // "Old" has no row as a node; it only occurs as the parent of a manual. That is enough for the
    // plugin's choice to be accepted.
    plugins.device = "Old";
    QCOMPARE(selection.Choose()->node.number, "Old");
    plugins.device = "Gone";
    // "Gone" occurs nowhere in the structure, so a warning is expected and the choice falls back
    // to RVK. The message must be announced before the call, and the test fails if it doesn't
    // come.
    QTest::ignoreMessage(QtWarningMsg, QRegularExpression("\"Gone "));
    QCOMPARE(selection.Choose()->node.number, "RVK");  // the only one
}

void TSmallWindowsTest::ResetsTheTickedSettings()
{
    TTestSession session;
    TArvConfig& config = session.config;
    // CHF is written before the user file is mounted and USD after it, so USD covers CHF.
    // Resetting the user's settings uncovers CHF again.
    config.Write(keys::Currency, "CHF");
    config.MountUserFile();
    config.Write(keys::Currency, "USD");
    session.userSettings.SetInt(TArvUserSettings::PixelTree, 777);
    session.userSettings.Save(config);
    session.HideRows(KATALOG, KATALOG::K_MATNR, {"4711"});
    WriteBestAdressConfig({.Name = "Pompes"}, config, keys::ChosenRecipient);
    config.Write(keys::OwnerOfOrders, "huber");

    TScriptedWindows windows;
    // The pass without the tick has to come first: it checks that USD, the filter and the
    // recipient are still there, and the second pass removes them. The tree width is reset in
    // both, and the owner of the orders stays in both.
    for (const bool resetsOthers : {false, true}) {
        windows.Answer([resetsOthers](QWidget& dialog) {
            ControlOf<QCheckBox>(dialog, "cbxOtherSettings").setChecked(resetsOthers);
            Click(dialog, "btnOk");
        });
        ShowUserSettingsReset(session.form);
        QVERIFY(session.dbs.IsConnected());
        QVERIFY(session.userSettings.GetInt(TArvUserSettings::PixelTree) != 777);
        QCOMPARE(config.Read(keys::Currency), resetsOthers ? "CHF" : "USD");
        QCOMPARE(session.dbs.IsFilterActive(), !resetsOthers);
        QCOMPARE(config.KeyExists(keys::ChosenRecipient), !resetsOthers);
        QCOMPARE(config.Read(keys::OwnerOfOrders), "huber");
    }
}

void TSmallWindowsTest::HelpFollowsLinksAndTheLanguage()
{
    THelpWindow help(nullptr);
    auto& page = ControlOf<QTextBrowser>(help);
    help.ShowTopic(4711);
    QVERIFY(page.toPlainText().startsWith("Hilfe zu Orvane"));
    // Tab moves to the first link of the page and Return follows it, so the help must be usable
    // without a mouse.
    QTest::keyClick(&page, Qt::Key_Tab);
    QTest::keyClick(&page, Qt::Key_Return);
    QVERIFY(page.toPlainText().startsWith("Die Sprache wechseln"));
    ChangeInterfaceLanguage("FR");
    QTRY_VERIFY(page.toPlainText().startsWith("Changer de langue"));
    // The topic stays the same when the language changes. For Italian the English text is expected
    // instead.
    ChangeInterfaceLanguage("IT");
    QTRY_VERIFY(page.toPlainText().startsWith("Changing the language"));
}

ORVANE_TEST(TSmallWindowsTest)
#include "small_windows_test.moc"
