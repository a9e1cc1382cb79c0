/*
 * Drives the gear for XVL models with scripted players, which log the calls they get and let a
 * test act as the user. A test starts with a new gear and a new set of players from init. Load
 * then opens the model, turns its groups into hotspots and empties the log, so that later checks
 * see only what the test itself caused. Players are numbered in the order they come into use, so
 * Player(1) belongs to whatever opened the model second, such as the detail window.
 */
#include "imaging/xvl_gear.h"

#include "foundation/files/file_tools.h"
#include "imaging/detail_windows.h"
#include "imaging/drawing_viewer_form.h"
#include "imaging/gear_classes.h"
#include "imaging/image_viewer.h"
#include "scripted_players.h"
#include "support/test_runner.h"

#include <QAction>
#include <QLabel>

namespace {

// Each value is the position of a part in the model below, counted from 1, so the two lists must
// change together. Ring is the seventh row and therefore WasherShell, and its parent Washer is the
// sixth.
enum
{
    Root = 1,
    Arm,
    Base,
    Bolt,
    OtherBolt,
    Washer,
    WasherShell,
    BoltShell,
    BareShell,
    OtherBoltShell
};

// The washer is used in the arm and in the base.
const QList<TScriptedPart> model = {
    {"Root", {}},           {"Arm", {Root}, "No. 10%"}, {"Base", {Root}, "No. 20"}, {"Bolt M8 %1", {Arm}},
    {"Bolt M8 %2", {Base}}, {"A%", {Arm, Base}},        {"Ring", {Washer}},         {"", {Bolt}},
    {"Plate", {Root}},      {"Head", {OtherBolt}},
};

}  // namespace

class TXvlGearTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void cleanup();
    void GroupsBecomeHotspots_data();
    void GroupsBecomeHotspots();
    void HotspotsFindTheirGroups();
    void SelectsOnceAndOnlyWhenIdle();
    void Picks_data();
    void Picks();
    void RowCanBeChosenAgainAfterAPick();
    void HoverAndDoubleClick();
    void HotspotsAndGearMayGoInAClick();
    void SettingsReachThePlayer();
    void Animations();
    void ProcessAnimations();
    void DetailWindowFollows();
    void ToolsOfTheFormWork();
    void Pictures();
    void WithoutAPlayer();

private:
    TScriptedXvlPlayer& Player(int index = 0) { return (*m_players)[index]; }
    void Load(int level = 1);

    // The initial value of m_file uses this folder, so the folder has to be declared first.
    QTemporaryDir m_folder;
    const QString m_file = m_folder.filePath("pump.xv3");
    std::optional<TInstalledPlayers<TScriptedXvlPlayer, TXVL3Player>> m_players;
    std::unique_ptr<TNqXVLGearIE> m_gear;
    QString m_clicked;
};

void TXvlGearTest::init()
{
    // The parts come from the scripted model and not from this text.
    WriteTextToFile(m_file, "model");
    m_players.emplace(xvlPlayerSource, model);
    m_gear = std::make_unique<TNqXVLGearIE>();
    EchoClicks(*m_gear, m_clicked);
}

void TXvlGearTest::cleanup()
{
    // The gear has to go before the players it talks to. Where a test has released the gear, this
    // reset finds null and does nothing.
    m_gear.reset();
    m_players.reset();
}

void TXvlGearTest::Load(int level)
{
    // The level has to be set before the file is loaded and its hotspots are made.
    m_gear->options.linkSource.importLevel = level;
    m_gear->LoadFromFile(m_file);
    AddLinksOfModel(*m_gear);
    Player().TakeLog();
}

// Levels are counted below a single root: level 1 gives the root and its children, level 2 adds
// their children. Plate hangs directly below the root but has no children itself, and gives no
// hotspot at either level.
void TXvlGearTest::GroupsBecomeHotspots_data()
{
    QTest::addColumn<TLinkSource>("source");
    QTest::addColumn<QString>("keys");
    QTest::newRow("a single root takes no level") << TLinkSource{"", "", "", 0, 1} << "Root,Arm,Base";
    // A number behind a percent sign is cut off, so "Bolt M8 %1" and "Bolt M8 %2" share one key,
    // while "A%" has no number and stays whole. The washer is listed once for each group that uses
    // it.
    QTest::newRow("percent suffix") << TLinkSource{"", "", "", 0, 2} << "Root,Arm,Bolt M8,A%,Base,Bolt M8,A%";
    // Arm and Base are the parts with a number, so the others give no key.
    QTest::newRow("property") << TLinkSource{"PDM", "Number", "", 0, 2} << "No. 10%,No. 20";
    // Group 1 of the expression takes 10 out of "No. 10%".
    QTest::newRow("expression") << TLinkSource{"PDM", "Number", "\\. (\\d+)", 1, 1} << "10,20";
}

void TXvlGearTest::GroupsBecomeHotspots()
{
    QFETCH(TLinkSource, source);
    QFETCH(QString, keys);
    m_gear->options.linkSource = source;
    m_gear->LoadFromFile(m_file);
    const QStringList found = AddLinksOfModel(*m_gear);
    QCOMPARE(found.join(u','), keys);
    for (const QString& key : found) {
        m_gear->SelectLinksByKey(key);
        // A key may be shortened or come from a property, and still has to lead back to a part.
        QVERIFY2(!Player().selected.isEmpty(), qPrintable(key));
    }
}

void TXvlGearTest::HotspotsFindTheirGroups()
{
    THotSpotLinksArray rows;
    ReadDrawingHotspots(m_file, rows, {"", "", "", 0, 2});
    // The path keeps the full names of the parts, while the value is the shortened key. The path
    // is what tells the two bolts apart.
    QCOMPARE(rows.GetExtInfo(2), "XVL1:\rPath=Root\nArm\nBolt M8 %1\rValue=Bolt M8");
    QCOMPARE(rows.GetArt(2) + rows.GetLeft(2) + rows.GetBottom(2), "N22");

    m_gear->options.linkSource.importLevel = 2;
    m_gear->LoadFromFile(m_file);
    // The key "7" names no part, so this hotspot can find its bolt only by the path.
    m_gear->AddLink({.key = "7", .extInfo = rows.GetExtInfo(2)});
    m_gear->AddLink({.key = "7", .extInfo = rows.GetExtInfo(2)});
    m_gear->AddLink({.key = "Bolt M8"});
    m_gear->SelectLinksByKey("7");
    // Both hotspots with this key lead to the same bolt, which is selected once. Player 0 served
    // ReadDrawingHotspots, so the gear has player 1.
    QCOMPARE(Player(1).selected, TModelParts{Bolt});
    m_gear->SelectLinksByKey("Bolt M8");
    // A hotspot without a path is looked up by its name, which fits both bolts.
    QCOMPARE(Player(1).selected, (TModelParts{Bolt, OtherBolt}));

    m_gear->SetPartVisible("Bolt M8", false);
    QCOMPARE(Player(1).hidden, (TModelParts{Bolt, OtherBolt}));
    // "7" shares the bolt that was just hidden through another key. A key that leads to no part
    // counts as visible.
    QVERIFY(!m_gear->IsPartVisible("7") && m_gear->IsPartVisible("unknown"));
}

void TXvlGearTest::SelectsOnceAndOnlyWhenIdle()
{
    Load();
    m_gear->SetDisplayMode(dmFocusSelected);
    QCOMPARE(Player().TakeLog(), "call 5 true; fit");
    Player().busy = true;
    // The selection has to wait for the player and let events run meanwhile, or this timer could
    // not end the busy state.
    QTimer::singleShot(20, this, [this] { Player().busy = false; });
    m_gear->SelectLinksByList({"Arm", "Base"});
    m_gear->SelectLinksByList({"Base", "Arm"});
    // The second list holds the same parts in another order, and one fit is logged for both calls.
    QCOMPARE(Player().TakeLog(), "select; select; call 5 true; fit");
    QVERIFY(Player().redraws);

    Player().busy = true;
    // The gear is deleted from a timer while its own call waits for the busy player, and the call
    // must then return without touching it. The pointer is released first so that cleanup does not
    // delete the gear again.
    TNqXVLGearIE* gear = m_gear.release();
    QTimer::singleShot(0, this, [gear] { delete gear; });
    gear->SelectLinksByKey("Root");
}

void TXvlGearTest::Picks_data()
{
    QTest::addColumn<int>("shell");
    QTest::addColumn<QString>("path");
    QTest::addColumn<bool>("complete");
    QTest::addColumn<QString>("clicked");
    QTest::addColumn<int>("selected");
    QTest::addColumn<QString>("log");
    // The plus turns the value of the unnamed enum into an int, which the column's type requires.
    // The washer is in two groups, and only the path says that Base was meant; "face" lies below
    // the shell and is dropped from the path that is selected.
    QTest::newRow("the path tells the uses apart") << +WasherShell << "Root/Base/A%/Ring/face" << false
                                                   << "Base" << +WasherShell << "select Root/Base/A%/Ring";
    // In this mode the whole group of the hotspot is selected and not the shell that was hit.
    QTest::newRow("complete") << +WasherShell << "Root/Arm/A%/Ring" << true << "Arm" << +Arm
                              << "select Root/Arm";
    // A shell without a name cannot be selected by its path, so the bolt above it is taken.
    QTest::newRow("nameless shell") << +BoltShell << "Root/Arm/Bolt M8 %1" << false << "Arm" << +Bolt
                                    << "select Root/Arm/Bolt M8 %1";
    // The shell is still selected, even in the complete mode, as there is no group of a hotspot to
    // take instead.
    QTest::newRow("no hotspot") << +BareShell << "Root/Plate" << true << "-" << +BareShell << "select";
}

void TXvlGearTest::Picks()
{
    QFETCH(int, shell);
    QFETCH(QString, path);
    QFETCH(bool, complete);
    QFETCH(int, selected);
    Load();
    // Load also made a hotspot for Root. It has to go, or Plate would lie below a hotspot and the
    // last row would test nothing.
    m_gear->ClearLinks();
    m_gear->AddLink({.key = "Arm"});
    m_gear->AddLink({.key = "Base"});
    m_gear->SetDisplayMode(complete ? dmSelectComplete : TDisplayMode());
    Player().UserPicks(shell, path);
    QTEST(m_clicked, "clicked");
    QTEST(Player().TakeLog(), "log");
    QCOMPARE(Player().selected, TModelParts{selected});

    m_gear->HideSelectedParts();
    QCOMPARE(Player().hidden, TModelParts{selected});
    m_gear->ShowSelectedParts();
    QVERIFY(Player().hidden.isEmpty());
}

void TXvlGearTest::RowCanBeChosenAgainAfterAPick()
{
    Load();
    m_gear->SelectLinksByKey("Arm");
    Player().UserPicks(OtherBoltShell, "Root/Base/Bolt M8 %2/Head");
    // Arm was also the last key chosen here, but the pick has changed the selection since, so the
    // call must not be skipped as a repetition.
    m_gear->SelectLinksByKey("Arm");
    QCOMPARE(Player().selected, TModelParts{Arm});
}

void TXvlGearTest::HoverAndDoubleClick()
{
    Load();
    emit Player().ShellEntered(WasherShell);
    // No path comes with this signal, and the washer is in both Arm and Base, so no hotspot can be
    // named. The bolt's shell below is only in Arm.
    QVERIFY(!m_gear->GetLinkAtCursor());
    emit Player().ShellEntered(BoltShell);
    QString key;
    connect(m_gear.get(), &TNqImageView::LinkDoubleClicked, [&](const TGearLink* link) { key = link->key; });
    QTest::mouseDClick(&Player(), Qt::LeftButton);
    QTRY_COMPARE(key, "Arm");
    emit Player().ShellLeft();
    QVERIFY(!m_gear->GetLinkAtCursor());
}

void TXvlGearTest::HotspotsAndGearMayGoInAClick()
{
    TNqImgViewer viewer;
    viewer.SetLinkSource({"", "", "", 0, 1});
    viewer.LoadFromFile(m_file);
    AddLinksOfModel(*viewer.Gear());
    // The handler removes the hotspot whose click is still being delivered, so the gear must not
    // use the link after the signal.
    connect(&viewer, &TNqImgViewer::LinkClicked, [&] { viewer.ClearLinks(); });
    Player().UserPicks(BoltShell, "Root/Arm/Bolt M8 %1");
    QVERIFY(!viewer.Gear()->GetLinkAtCursor());

    QCOMPARE(AddLinksOfModel(*viewer.Gear()).size(), 3);
    // Both handlers are now connected and run in this order: the hotspots go first, then the file
    // is loaded again in the middle of the click. The new load uses player 1.
    connect(&viewer, &TNqImgViewer::LinkClicked, [&] { viewer.LoadFromFile(m_file); });
    Player().UserPicks(BoltShell, "Root/Arm/Bolt M8 %1");
    QVERIFY(viewer.IsLoaded());
    QCOMPARE(QFileInfo(Player(1).openedFile).suffix(), "xv3");
}

void TXvlGearTest::SettingsReachThePlayer()
{
    m_gear->SetDisplayMode(dmSemiTransparent | dmComments);
    // Colours are numbers with red in the lowest byte: 255 is #FF0000, and $FF8000 is #0080FF.
    m_gear->SetProperty("BGColorTop", "255");
    m_gear->SetProperty("BGColorBottom", "$FF8000");
    m_gear->SetProperty("FilePassword", "a);b");
    m_gear->LoadFromFile(m_file);
    QCOMPARE(Player().openedWith.TryGetValue("BGColor"), "#FFFFFF");
    // The bracket and the semicolon have to arrive as part of the value.
    QCOMPARE(Player().openedWith.TryGetValue("FilePwd"), "a);b");
    QCOMPARE(Player().TakeLog(), "call 50 #0080FF; call 52 1; call 15 true; fit");
    QCOMPARE(Player().settings["BGColor"] + Player().settings["drawComment"], "#FF0000on");
    QVERIFY(Player().semiTransparent);

    Player().version = "8.2";
    m_gear->SetProperty("BGColorBottom", "0");
    // With this version the change of the lower colour sends no call.
    QCOMPARE(Player().TakeLog(), "");

    Player().settings["behavior"] = "measure";
    // The gear sets the mode back by itself a little later, hence the waiting comparison.
    QTRY_COMPARE(Player().settings["behavior"], "viewer");
}

void TXvlGearTest::Animations()
{
    // The animations have to be in the player before the file is loaded, as the gear's
    // capabilities depend on them.
    m_players->prepare = [](TScriptedXvlPlayer& player) {
        player.animations = {"ProcAnim_1", "Open", "Close"};
    };
    m_gear->options.imageFitMode = ifmSet;
    m_gear->LoadFromFile(m_file);
    // With this fit mode the "fit" that other loads log is left out.
    QCOMPARE(Player().TakeLog(), "call 15 true");
    QCOMPARE(m_gear->GetCapabilities().toInt(), 3999u | capAnimation);
    QCOMPARE(m_gear->GetAnimationNames(), (QStringList{"Open", "Close"}));
    // The index counts the names offered, without "ProcAnim_1", so 1 is "Close".
    m_gear->SelectAnimation(1);

    using enum TAnimationCommand;
    // Each step starts from the state the one before it left. Reverse does nothing until something
    // plays, turns the direction only if it runs forward, and otherwise just resumes. Pause
    // toggles, and Play turns back to forward. Stop logs nothing for these animations.
    const QList<std::pair<TAnimationCommand, QString>> steps = {
        {Reverse, ""},         {Play, "play Close"}, {Pause, "pause"}, {Reverse, "turn; resume"},
        {Reverse, "resume"},   {Stop, ""},           {Pause, "pause"}, {Pause, "resume"},
        {Play, "turn; resume"}};
    for (const auto& [command, log] : steps) {
        m_gear->AnimationCommand(command);
        QCOMPARE(Player().TakeLog(), log);
    }
}

void TXvlGearTest::ProcessAnimations()
{
    m_players->prepare = [](TScriptedXvlPlayer& player) {
        player.actions = {"UEProcAct_Play", "UEProcAct_JumpOriginal"};
    };
    Load();
    QVERIFY(m_gear->GetCapabilities() & capAnimationStop);
    for (const auto command : {TAnimationCommand::Play, TAnimationCommand::Pause, TAnimationCommand::Stop})
        m_gear->AnimationCommand(command);
    // Play and Stop each have an action of the player, Pause has none and is passed over.
    QCOMPARE(Player().TakeLog(), "UEProcAct_Play; UEProcAct_JumpOriginal");
}

void TXvlGearTest::DetailWindowFollows()
{
    m_gear->ShowDetailWindow(true);
    Load();
    m_gear->SelectLinksByList({"Arm", "Base"});  // before the window's own model has loaded
    QVERIFY(m_gear->IsDetailWindowVisible());
    // The selection was made too early for the window and must be applied once its model is there.
    QTRY_COMPARE(Player(1).Visible(), (TModelParts{Arm, Base}));
    Player().UserPicks(BoltShell, "Root/Arm/Bolt M8 %1");
    // The shell has no name, so the window shows the bolt that holds it.
    QCOMPARE(Player(1).Visible(), TModelParts{Bolt});

    auto* window = m_gear->findChild<TfrmXvlDetailWindow*>();
    window->ShowPart("Ring", {});
    QCOMPARE(Player(1).Visible(), TModelParts{WasherShell});
    window->ShowPart("Arm", "Root\nArm\nNut\n");
    // The path ends in a part the model does not have. The window then shows nothing and does not
    // fall back on the name "Arm".
    QCOMPARE(Player(1).Visible(), TModelParts());
    window->resize(300, 250);
    QTRY_COMPARE(m_gear->GetDetailWindowRect().size(), QSize(300, 250));
}

void TXvlGearTest::ToolsOfTheFormWork()
{
    TFormBaseImageViewer form;
    form.ImageViewer().SetLinkSource({"", "", "", 0, 1});
    form.LoadDrawingFile(m_file);
    AddLinksOfModel(*form.ImageViewer().Gear());
    // Selecting from within the click must not disturb the pick: the part hidden below is still
    // Arm.
    connect(&form, &TFormBaseImageViewer::LinkClicked,
            [&](const TGearLink* link) { form.SelectPart(link->key); });
    const auto tool = [&](const char* name) { return form.findChild<QAction*>(QString::fromLatin1(name)); };

    tool("SemiTransparent")->trigger();
    QVERIFY(Player().semiTransparent);
    tool("SelectComplete")->trigger();
    Player().UserPicks(BoltShell, "Root/Arm/Bolt M8 %1");
    tool("HidePart")->trigger();
    QCOMPARE(Player().hidden, TModelParts{Arm});
    QVERIFY(tool("HidePart")->isChecked());

    tool("DetailWindow")->trigger();
    QVERIFY(tool("DetailWindow")->isChecked());
    // The window is closed directly and not by its tool, which has to follow all the same.
    form.findChild<TModelDetailWindow*>()->close();
    QVERIFY(!tool("DetailWindow")->isChecked());
}

void TXvlGearTest::Pictures()
{
    const QString picture = m_folder.filePath("picture");
    QSize size(400, 100);
    ConvertDrawingForPrint(m_file, picture, size);
    // The picture is square although 400 × 100 was asked for. The file name has no suffix, so the
    // format is given.
    QCOMPARE(QImage(picture, "PNG").size(), QSize(400, 400));
    m_gear->LoadFromFile(m_file);
    m_gear->SaveAsImage(picture, 10);
    // A pixel outside the picture would have no valid colour, so this also proves at least 2000 ×
    // 2000 pixels.
    QCOMPARE(QImage(picture, "BMP").pixelColor(1999, 1999), Qt::red);
}

void TXvlGearTest::WithoutAPlayer()
{
    // The players go before the file is loaded, so the gear finds none to open it with.
    m_players.reset();
    m_gear->LoadFromFile(m_file);
    QVERIFY(!m_gear->IsLoaded());
    QVERIFY(m_gear->findChild<QLabel*>("NoticePanel")->text().contains("XVL"));
    QCOMPARE(m_gear->AddLink({.key = "Arm"}) + m_gear->GetLinkCount(), 0);
    m_gear->SetDisplayMode(dmComments);
    QCOMPARE(m_gear->GetDisplayMode(), dmComments);  // it does not block the queue
    // These two calls have nothing to act on and only need to return.
    m_gear->SelectLinksByKey("Arm");
    m_gear->ShowDetailWindow(true);

    QSize size(400, 400);
    ConvertDrawingForPrint(m_file, m_folder.filePath("none.png"), size);
    QVERIFY(!QFile::exists(m_folder.filePath("none.png")));
}

ORVANE_TEST(TXvlGearTest)
#include "xvl_gear_test.moc"
