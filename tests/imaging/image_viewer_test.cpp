/*
 * Exercises TNqImgViewer, the host widget that chooses a gear for each drawing, forwards calls to
 * it and replaces it on the next load. Every test starts from init with a fresh, visible viewer
 * that has loaded a PNG, and TNamingGear stands in under "JT" for gears that load by file name.
 * Replaced gears live on until their deferred deletion is carried out, so tests that look for
 * their end call DeleteReplacedGears first. Other tests follow settings, links, protected streams
 * and events through such replacements.
 */
#include "imaging/image_viewer.h"

#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/crypt.h"
#include "foundation/system/errors.h"
#include "imaging/gear_classes.h"
#include "imaging/raster_view.h"
#include "support/test_runner.h"
#include "test_drawings.h"

#include <QDragEnterEvent>
#include <QLabel>
#include <QMimeData>

namespace {

// A gear that loads by name, as those of 3-D drawings do.
class TNamingGear : public TNqGearDll
{
public:
    using TNqGearDll::TNqGearDll;

    // Fails before the name is stored, so a damaged file leaves the earlier GetFileName in place.
    void LoadFromFile(const QString& fileName) override
    {
        if (fileName.endsWith("damaged.jt"))
            throw NqException("damaged");
        m_fileName = fileName;
    }
    bool LoadFromStreamDefault(QIODevice& stream) override { return LoadFromStream(stream, "jt"); }
    QString GetFileName() const override { return m_fileName; }
    void LoadLinks(THotSpotLinksArray& links) override
    {
        // Joins the link source and the property into one key, so that a single comparison shows
        // that both reached the gear: "Pos" and "Ada" give "PosAda".
        links.AddSenRow(options.linkSource.key + GetProperty("User").value_or(""), {}, {}, {}, {}, {});
    }

private:
    QString m_fileName;
};

const TGearClass namingClass = {.create = [](QWidget* parent) { return new TNamingGear(parent); }};

// Qt holds back deleteLater until control returns to the event loop, which does not happen inside
// a test function; sending these events by hand destroys the gears now.
void DeleteReplacedGears() { QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); }

}  // namespace

class TImageViewerTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void init();
    void PicksTheGear();
    void SettingsOutliveTheGear();
    void MarksExactlyTheChosenKeys();
    void GearMayBeReplacedInItsOwnClick();
    void ProtectedStreamIsNeverWrittenPlain();
    void ReadsHotspotsOfDrawings();
    void NoticeIsMadeOnce();
    void PassesOnMouseAndDrags();

private:
    QTemporaryDir m_folder;
    const QString m_png = m_folder.filePath("pump.tif");  // converted drawings keep their extension
    std::unique_ptr<TNqImgViewer> m_viewer;
};

void TImageViewerTest::initTestCase() { WriteTextToFile(m_png, ToPng(MakeDrawing())); }

void TImageViewerTest::init()
{
    // ReadsHotspotsOfDrawings leaves another class under JT, whose prepareFile refers to a local
    // of that test. Registering again before each test puts the plain one back.
    RegisterGearClass("JT", namingClass);
    m_viewer = std::make_unique<TNqImgViewer>();
    m_viewer->resize(500, 500);
    m_viewer->show();
    m_viewer->LoadFromFile(m_png);
}

void TImageViewerTest::PicksTheGear()
{
    QCOMPARE(m_viewer->GetImageWidth(), 2000);
    TSourceFile stream(m_png);
    // Without an extension the content decides: the stream comes from pump.tif but holds a PNG,
    // hence the name FileStream.png.
    QVERIFY(m_viewer->LoadFromStream(&stream, {}));
    QCOMPARE(m_viewer->GetFileName(), "FileStream.png");
    // The leading dot and the case of the extension do not matter.
    QVERIFY(m_viewer->LoadFromStream(&stream, ".jT"));
    QVERIFY(dynamic_cast<TNamingGear*>(m_viewer->Gear()));

    QBuffer damaged;
    damaged.setData("no picture");
    damaged.open(QIODevice::ReadOnly);
    QVERIFY(!m_viewer->LoadFromStream(&damaged, {}));
    // After unreadable data a gear remains but has no picture. The wheel and the painting that
    // follow must cope with that state.
    QVERIFY(m_viewer->HasGear() && !m_viewer->IsLoaded());
    TurnWheel(*m_viewer->Gear(), {9, 9}, 1);
    m_viewer->grab();

    m_viewer->LoadFromFile(m_folder.filePath("missing.tif"));
    QVERIFY(!m_viewer->HasGear());
    // With no gear there is nothing to hold a link, and the call must return 0 instead of reaching
    // through a null gear.
    QCOMPARE(m_viewer->AddLink(MakeLink("1")), 0);
    DeleteReplacedGears();
    QVERIFY(!m_viewer->findChild<TNqImageView*>());
}

void TImageViewerTest::SettingsOutliveTheGear()
{
    TurnWheel(*m_viewer->Gear(), {250, 250}, 1);
    m_viewer->SetColorLink(Qt::blue);
    m_viewer->SetColorLinkMarkiert(Qt::cyan);
    m_viewer->SetGearProperty("User", "Ada");
    m_viewer->SetAsyncLoading(true);
    m_viewer->SetDetailWindowRect({-3, 7, 2, 90});
    m_viewer->SetPaintEnabled(false);
    // Of the settings above, only the link colour reaches the present gear at once. The marked
    // colour, the property and the asynchronous loading are kept by the viewer and given to the
    // next gear.
    QCOMPARE(m_viewer->Options().colorLink, Qt::blue);
    QVERIFY(m_viewer->Options().colorLinkMarkiert != Qt::cyan);
    QVERIFY(!m_viewer->Gear()->GetProperty("User") && !m_viewer->GetAsyncLoading());

    // An empty name closes the drawing; the zoom must survive that as well as the load that
    // follows.
    m_viewer->LoadFromFile({});
    QCOMPARE(m_viewer->GetZoom(), 125);
    m_viewer->LoadFromFile(m_png);
    QCOMPARE(m_viewer->GetZoom(), 125);
    QCOMPARE(m_viewer->Options().colorLink, Qt::blue);
    QCOMPARE(m_viewer->Options().colorLinkMarkiert, Qt::cyan);
    QCOMPARE(m_viewer->Gear()->GetProperty("User"), "Ada");
    // The rectangle comes back within bounds: left -3 becomes 0 and width 2 becomes 5, while top
    // and height stay as they were.
    QCOMPARE(m_viewer->GetDetailWindowRect(), QRect(0, 7, 5, 90));
    // Painting was switched off for the old gear only; a new one starts with it on.
    QVERIFY(m_viewer->Gear()->IsPaintEnabled());
}

void TImageViewerTest::MarksExactlyTheChosenKeys()
{
    // The keys differ just by case or a trailing space, and A1 occurs twice, so folding, trimming
    // or stopping at the first hit would each show in the marks.
    for (const QString& key : QStringList{"A1", "a1", "A1 ", "A1", "B"})
        m_viewer->AddLink(MakeLink(key));
    const TNqImageView& gear = *m_viewer->Gear();
    const auto marks = [&] {
        QString text;
        for (int index = 0; index < gear.GetLinkCount(); ++index)
            text += gear.GetLink(index).selected ? u'x' : u'-';
        return text;
    };
    QCOMPARE(m_viewer->CountLinksWithKey("A1"), 2);
    QCOMPARE(m_viewer->FindLinkByKey("A1"), &gear.GetLink(0));
    // The order of the list plays no part and the unknown key C is ignored: a1 at index 1 and B at
    // index 4 give "-x--x".
    m_viewer->SelectLinksByList({"B", "a1", "C"});
    QCOMPARE(marks(), "-x--x");
    QVERIFY(gear.SelectionMatchesList({"a1", "B"}) && !gear.SelectionMatchesList({"B"}));
    m_viewer->SelectLinksByKey("A1");
    QCOMPARE(marks(), "x--x-");
    // A key that no link has still clears the earlier selection.
    m_viewer->SelectLinksByKey("C");
    QCOMPARE(marks(), "-----");
}

void TImageViewerTest::GearMayBeReplacedInItsOwnClick()
{
    QStringList keys;
    // The first click replaces the links but keeps the gear, as keys is still empty. The second
    // also loads the file again, which replaces the gear while it is still handling that very
    // click.
    connect(m_viewer.get(), &TNqImgViewer::LinkClicked, [&](const TGearLink* link) {
        m_viewer->ClearLinks();
        m_viewer->AddLink(MakeLink("again", calloutRect, "hint"));
        if (!keys.isEmpty())
            m_viewer->LoadFromFile(m_png);
        // Read only after the links were cleared and perhaps the gear replaced, so the link passed
        // to the signal must stay valid until the emission ends.
        keys << link->key;
    });
    m_viewer->AddLink(MakeLink("first", calloutRect, "hint"));
    const QPointer<TNqImageView> gear = m_viewer->Gear();
    // The clicks go through the window, so that Qt itself finds the widget below the point and
    // sets the focus. The pause of 1000 ms keeps the two from becoming a double click.
    for (int click = 0; click < 2; ++click)
        QTest::mouseClick(m_viewer->windowHandle(), Qt::LeftButton, {}, {105, 205}, 1000);
    QCOMPARE(keys, QStringList({"first", "again"}));
    QVERIFY(m_viewer->Gear() != gear && m_viewer->IsLoaded());
    QCOMPARE(m_viewer->focusWidget(), m_viewer->Gear());
    DeleteReplacedGears();
    QVERIFY(!gear);

    // The whole host goes, as when its window is closed.
    m_viewer->disconnect();
    // Here the handler destroys the viewer that is emitting, so the code that runs after the
    // emission may no longer rely on it.
    connect(m_viewer.get(), &TNqImgViewer::LinkClicked, this, [&] { m_viewer.reset(); });
    QTest::mouseClick(m_viewer->Gear(), Qt::LeftButton);
    QVERIFY(!m_viewer);
}

void TImageViewerTest::ProtectedStreamIsNeverWrittenPlain()
{
    TSourceFile stream(m_png);
    m_viewer->SetCryptPassword("secret");
    // A gear that loads by name needs a file, and a plain one would reveal the protected content.
    // Without a document server the load is therefore refused.
    QVERIFY(!m_viewer->LoadFromStream(&stream, "JT"));  // nobody could decipher it

    QStringList files;
    TNqImageView::SetDocumentServer([&](const QString& file, const QString&) {
        files << file;
        return QString("http://127.0.0.1/drawing");
    });
    // The server is static and its function holds a reference to files, so it must be removed even
    // when a failed check leaves the test early.
    const auto noServer = qScopeGuard([] { TNqImageView::SetDocumentServer({}); });
    QVERIFY(m_viewer->LoadFromStream(&stream, "JT"));
    QCOMPARE(m_viewer->GetFileName(), "http://127.0.0.1/drawing");
    // The server is handed a file that is still encrypted; only with the password does it give the
    // original bytes.
    QCOMPARE(DecryptWithPassword(TSourceFile(files[0]).readAll(), "secret"), TSourceFile(m_png).readAll());

    // Loading directly into the gear hands out a second file, files[1]. Both must be gone once the
    // viewer is destroyed.
    QVERIFY(m_viewer->Gear()->LoadFromStream(stream, "JT"));
    m_viewer.reset();
    QVERIFY(!SafeFileExists(files[0]) && !SafeFileExists(files[1]));
}

void TImageViewerTest::ReadsHotspotsOfDrawings()
{
    THotSpotLinksArray links;
    TMapStrToStr properties;
    properties.SetValue("User", "Ada");
    TLinkSource source;
    source.key = "Pos";
    ReadDrawingHotspots("pump.jt", links, source, true, properties);
    // There is no pump.sen beside the picture yet, so this finds nothing and the row from the JT
    // file stays. Once the file exists, its row replaces that one.
    ReadDrawingHotspots(m_png, links);
    QCOMPARE(links.GetColumn(THotSpotLinksArray::Text), QStringList("PosAda"));
    WriteTextToFile(m_folder.filePath("pump.sen"), "00001000020000300004 12");
    ReadDrawingHotspots(m_png, links);
    QCOMPARE(links.GetColumn(THotSpotLinksArray::Text), QStringList("12"));

    const QString copy = m_folder.filePath("damaged.jt");
    TGearClass preparing = namingClass;
    // The comma operator writes the copy first and then returns its name. As that ends in
    // damaged.jt, TNamingGear throws, and the prepared copy must be removed all the same.
    preparing.prepareFile = [&](const QString&) { return WriteTextToFile(copy, "x"), copy; };
    RegisterGearClass("JT", preparing);
    QVERIFY_THROWS_EXCEPTION(NqException, ReadDrawingHotspots("pump.jt", links));
    QVERIFY(!SafeFileExists(copy));
}

void TImageViewerTest::NoticeIsMadeOnce()
{
    // Address and label are escaped for HTML: & becomes &amp; and the angle brackets become
    // entities, so neither can break the link's markup.
    m_viewer->Gear()->ShowViewerMissingNotice("!!JT-Viewer", "https://example.org/?a&b", "<here>");
    m_viewer->Gear()->ShowViewerMissingNotice("!!JT-Viewer", {}, {});
    const auto notices = m_viewer->findChildren<QLabel*>("NoticePanel");
    QCOMPARE(notices.size(), 1);
    QVERIFY(notices[0]->text().contains("<a href=\"https://example.org/?a&amp;b\">&lt;here&gt;</a>"));
    QVERIFY(!BuildViewerMissingHtml("!!JT-Viewer", {}, {}).contains("href"));
}

void TImageViewerTest::PassesOnMouseAndDrags()
{
    QWidget* drawing = m_viewer->Gear()->GetPaintWindow();
    QList<QPoint> pressed;
    connect(m_viewer.get(), &TNqImgViewer::MouseUsed, this, [&](const QMouseEvent* event) {
        if (event->type() == QEvent::MouseButtonPress)
            pressed += event->position().toPoint();
    });
    QTest::mouseClick(drawing, Qt::LeftButton, {}, {30, 40});
    QCOMPARE(pressed, {QPoint(30, 40)});

    // The answer given by the receiver must travel back into the event that was sent to the
    // drawing, as the drag source reads it there.
    connect(m_viewer.get(), &TNqImgViewer::Dragged, this,
            [](QDropEvent* event) { event->setAccepted(event->mimeData()->hasText()); });
    const auto isAccepted = [&](const QMimeData& data) {
        QDragEnterEvent event({30, 40}, Qt::CopyAction, &data, Qt::LeftButton, {});
        QCoreApplication::sendEvent(drawing, &event);
        return event.isAccepted();
    };
    QMimeData text;
    text.setText("4110-0030");
    QVERIFY(isAccepted(text) && !isAccepted(QMimeData()));
}

ORVANE_TEST(TImageViewerTest)
#include "image_viewer_test.moc"
