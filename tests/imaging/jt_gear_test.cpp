// With the queue and the failures that both 3-D gears share.
#include "imaging/jt_gear.h"

#include "imaging/model_pictures.h"
#include "interface/style/looks.h"
#include "scripted_players.h"
#include "support/test_runner.h"

namespace {

// The values are the positions in model counted from 1, so a new part must be put at the same
// place in both lists.
enum
{
    Root = 1,
    Machine,
    Pump,
    Screw,
    OtherScrew,
    Cover,
    Seal
};

// Each entry has a name, its parents and, for the two screws, a Number. A parent may come later
// than its child, as Cover does for the second Screw. Both screws have the same name and differ
// only in Number and place, while Seal has no Number of its own.
const QList<TScriptedPart> model = {
    {"pump.jt", {}},         {"Machine", {Root}}, {"Pump", {Machine}}, {"Screw", {Pump}, "1"},
    {"Screw", {Cover}, "2"}, {"Cover", {Pump}},   {"Seal", {Screw}},
};

class TKeyCounter : public QWidget
{
public:
    int keys = 0;

protected:
    void keyPressEvent(QKeyEvent* event) override
    {
        // Keys typed by QTest count as spontaneous, so this counts only those that the gear sends
        // on itself.
        keys += event->key() == Qt::Key_F && !event->spontaneous();
    }
};

}  // namespace

class TJtGearTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void cleanup();
    void LoadsOneAtATime_data();
    void LoadsOneAtATime();
    void UnreadableFilesEndTheWait();
    void PartsBecomeHotspots();
    void PicksByKeyAndNotByName();
    void SelectionHidingAndDetails();
    void KeysAndMenu();
    void PictureForThePrint();

private:
    TScriptedJtViewer& Viewer(int index = 0) { return (*m_viewers)[index]; }
    QString Load(const TLinkSource& source = {"", "Number", "", 0, 2});

    // Declared before m_gear, and therefore destroyed after it; cleanup keeps to the same order,
    // so that no gear outlives its players.
    std::optional<TInstalledPlayers<TScriptedJtViewer, TWebViewer3D>> m_viewers;
    std::unique_ptr<TNqJTGear> m_gear;
    QString m_clicked;
};

void TJtGearTest::init()
{
    m_viewers.emplace(jtViewerSource, model);
    m_gear = std::make_unique<TNqJTGear>();
    EchoClicks(*m_gear, m_clicked);
}

void TJtGearTest::cleanup()
{
    m_gear.reset();
    m_viewers.reset();
}

QString TJtGearTest::Load(const TLinkSource& source)
{
    m_gear->options.linkSource = source;
    m_gear->ClearLinks();
    m_gear->LoadFromFile("pump.jt");
    // Gives the keys of the links made from the model, in their order and joined by commas.
    return AddLinksOfModel(*m_gear).join(u',');
}

void TJtGearTest::LoadsOneAtATime_data()
{
    QTest::addColumn<bool>("firstIsDeleted");
    QTest::newRow("the first loads") << false;
    QTest::newRow("the first is deleted") << true;
}

void TJtGearTest::LoadsOneAtATime()
{
    QFETCH(bool, firstIsDeleted);
    TNqJTGear second;
    QSignalSpy loaded(&second, &TNqImageView::Loaded);
    m_gear->SetAsyncLoading(true);
    second.SetAsyncLoading(true);
    // slow.jt stays open until Finish is called and holds up the queue. The second gear must wait,
    // and the further request for ignored.jt never reaches a viewer.
    m_gear->LoadFromFile("slow.jt");
    m_gear->LoadFromFile("ignored.jt");
    second.LoadFromFile("pump.jt");
    second.SetDisplayMode(dmSelectComplete);
    QCoreApplication::processEvents();
    QCOMPARE(Viewer(0).openedFile + Viewer(1).openedFile, "slow.jt");
    // A display mode set during the wait is not in force yet; it is kept and applied after
    // loading.
    QCOMPARE(second.GetDisplayMode(), TDisplayMode());

    // The turn must pass on in both cases: a gear deleted in the middle of loading may not block
    // the queue for the others.
    if (firstIsDeleted)
        m_gear.reset();
    else
        Viewer(0).Finish();
    QVERIFY(loaded.wait());
    QVERIFY(second.IsLoaded());
    QCOMPARE(second.GetDisplayMode(), dmSelectComplete);
}

void TJtGearTest::UnreadableFilesEndTheWait()
{
    // Shortens the wait to 20 ms, so that a file that gets no answer fails quickly.
    m_viewers->prepare = [](TScriptedJtViewer& viewer) { viewer.GiveUpAfter(std::chrono::milliseconds(20)); };
    for (const QString& file : QStringList{"damaged.jt", "mute.jt"}) {
        QTest::ignoreMessage(QtWarningMsg, QRegularExpression(file));
        m_gear->LoadFromFile(file);
        // An answer that comes after the failure must not turn the gear into a loaded one.
        Viewer().Finish();  // too late
        m_gear->AddLink({.key = "1"});
        QVERIFY(!m_gear->IsLoaded() && m_gear->GetLinkCount() == 0 && m_gear->findChild<TEmptyNotice*>());
    }
    // The failures leave nothing behind: the same gear loads the next file and removes its notice.
    QCOMPARE(Load(), "1,2");
    QVERIFY(!m_gear->findChild<TEmptyNotice*>());
}

void TJtGearTest::PartsBecomeHotspots()
{
    QCOMPARE(Load({"", "", "", 0, 1}), "Screw,Cover");
    QCOMPARE(m_gear->GetLink(1).extInfo, "XVL1:\rPath=pump.jt\nMachine\nPump\nCover\rValue=Cover");
    // The bracketed part of the pattern becomes the key: Screw gives cr, Seal ea and the second
    // Screw cr, while Cover does not match. Each branch is followed down before the next begins.
    QCOMPARE(Load({"", "", "^S(..)", 1, 2}), "cr,ea,cr");
    QCOMPARE(Load(), "1,2");

    // This path leaves out pump.jt at its start and must still lead to Cover.
    m_gear->AddLink({.key = "below the root", .extInfo = "XVL1:\rPath=Machine\nPump\nCover"});
    m_gear->AddLink({.key = "Cover"});
    m_gear->SelectLinksByList({"1", "below the root", "Cover"});
    // Three links are selected but two parts result: key 1 is the first Screw, and Cover stands in
    // the list once.
    QCOMPARE(Viewer().selected, (TModelParts{Screw, Cover}));
}

void TJtGearTest::PicksByKeyAndNotByName()
{
    Load();
    Viewer().UserPicks({OtherScrew});
    QCOMPARE(m_clicked, "2");
    // Picking several parts at once reports no click, so the earlier 2 remains.
    Viewer().UserPicks({Screw, Seal, Cover});
    QCOMPARE(m_clicked, "2");
    // Seal has no Number, so the click goes to the nearest part above it that has a link, Screw
    // with key 1. The selection stays on Seal itself until dmSelectComplete widens it to Screw.
    Viewer().UserPicks({Seal});
    QCOMPARE(m_clicked, "1");
    QCOMPARE(Viewer().selected, TModelParts{Seal});
    m_gear->SetDisplayMode(dmSelectComplete);
    Viewer().UserPicks({Seal});
    QCOMPARE(Viewer().selected, TModelParts{Screw});
    // Neither Cover nor a part above it has a Number, so the click is reported without a link,
    // which shows as "-".
    Viewer().UserPicks({Cover});
    QCOMPARE(m_clicked, "-");
    QCOMPARE(Viewer().selected, TModelParts{Cover});
    Viewer().UserPicks({});
    QVERIFY(!m_gear->GetLinkAtCursor());
}

void TJtGearTest::SelectionHidingAndDetails()
{
    Load({"", "", "", 0, 1});
    m_clicked.clear();
    m_gear->SelectLinksByKey("Cover");
    // Selecting from code must not look like a click by the user.
    QCOMPARE(m_clicked, "");
    m_gear->HideSelectedParts();
    QVERIFY(!m_gear->IsPartVisible("Cover"));
    m_gear->ShowSelectedParts();
    QVERIFY(Viewer().hidden.isEmpty());

    m_gear->ShowDetailWindow(true);
    // The detail window has a viewer of its own, the second one, and fills it with a delay. It
    // then follows the picks made in the main viewer.
    QTRY_COMPARE(Viewer(1).Visible(), TModelParts{Cover});
    Viewer().UserPicks({Seal});
    QVERIFY(Viewer(1).IsPartVisible(Screw) && !Viewer(1).IsPartVisible(Cover));
    m_gear->LoadFromFile({});
    QVERIFY(!m_gear->IsDetailWindowVisible());
}

void TJtGearTest::KeysAndMenu()
{
    TKeyCounter parent;
    auto* gear = new TNqJTGear(&parent);
    gear->LoadFromFile("pump.jt");
    QTest::keyClick(&Viewer(), Qt::Key_F);
    QTest::keyClick(&Viewer(), Qt::Key_F, Qt::ControlModifier);
    // The gear passes the key on later, through the event loop. Resetting the counter here leaves
    // just that delivery, and the result of 1 shows that Ctrl+F is not passed on.
    parent.keys = 0;
    QCoreApplication::processEvents();
    QCOMPARE(parent.keys, 1);

    QTest::mouseClick(&Viewer(), Qt::RightButton, {}, {17, 5});
    // The menu opens where the right click was, so the gear must remember its position: x is 17.
    gear->ShowExtraFunctions();
    QCOMPARE(Viewer().TakeLog(), "menu 17");
}

void TJtGearTest::PictureForThePrint()
{
    const QTemporaryDir folder;
    QSize size(4000, 300);
    QTest::ignoreMessage(QtWarningMsg, QRegularExpression("damaged"));
    RenderJtToPng("damaged.jt", folder.filePath("a.png"), size);
    QVERIFY(!QFile::exists(folder.filePath("a.png")));
    RenderJtToPng("pump.jt", folder.filePath("a.png"), size);
    // The width is limited to 2000, and the size passed in is changed to that of the picture
    // written.
    QCOMPARE(size, QSize(2000, 300));
    QCOMPARE(QImage(folder.filePath("a.png")).size(), size);
}

ORVANE_TEST(TJtGearTest)
#include "jt_gear_test.moc"
