// The information window in the real viewer: beside the order list, the link queue and the pages of a device.
#include "database/notes.h"
#include "frame/frame_keys.h"
#include "frame/plugin_manager.h"
#include "interface/forms/component_translation.h"
#include "interface/grid/grid_texts.h"
#include "interface/grid/string_grid.h"
#include "support/full_disk.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"
#include "support/test_session.h"
#include "viewer/test_viewer.h"
#include "viewer/viewer_parts.h"

#include <QLineEdit>
#include <QPlainTextEdit>

namespace {

// Used by the tests both as a place in an assembly and as a material, whose successor there is
// "4120-0062".
const TRelInfoPart fillerPlug = {.position = {{"4120-0000", "A"}, "00006"}, .material = {"4120-0060", "A"}};

struct TDemoViewer
{
    // Doesn't start the viewer, so a test can first script the windows that open during Start().
    explicit TDemoViewer(const QString& project = "ARV.NQK")
        : viewer({"-STARTCONFIG:" + demo.ProjectFile(project)}, RegisterViewerParts())
    {}

    // The cast is unchecked and relies on user page 0 being the catalogue.
    TCataloguePage& Catalogue() const { return static_cast<TCataloguePage&>(*window.UserPageForm(0)); }
    // Without an event loop of its own, so that the test goes on.
    TRelatedInfoWindow& ShowInformation(const QString& page, const TRelInfoPart& part) const
    {
        // Held in a variable because the iterator found below points into this list.
        const auto forms = window.OwnedForms();
        // The window is looked up by object name and must exist, as the result is dereferenced
        // without a test for the end.
        auto& information = static_cast<TRelatedInfoWindow&>(
            **std::ranges::find(forms, QString("FormRelatedInfo"), &QObject::objectName));
        information.SetRequest({keys::PartRelatedInfo, page, part, {}, {}});
        // Blocks the main window as a dialog run with exec() would, although show() returns at
        // once.
        information.setWindowModality(Qt::ApplicationModal);
        information.show();
        return information;
    }

    // The order matters: the viewer's constructor needs the demo's project file, and the demo must
    // outlive the viewer. The reference comes last, as it points into the viewer.
    TOwnDemo demo;
    TTestViewer viewer;
    TMainWindow& window = viewer.window;
};

}  // namespace

class TInformationInViewerTest : public QObject
{
    Q_OBJECT

private slots:
    // Typed text has to survive a queued link, a change of language, a failed save and a refused
    // close, and is stored once the window closes normally.
    void KeepsANoteWhateverComesBetween()
    {
        TDemoViewer test;
        QVERIFY(test.viewer.Start());
        TScriptedWindows windows;
        TRelatedInfoWindow& information = test.ShowInformation(keys::NotesPage, fillerPlug);
        ControlOf<QPlainTextEdit>(information).insertPlainText("typed");
        {
            // Lasts to the end of this block, so the save on closing further down is no longer
            // affected.
            const TFullDisk disk(0);
            // Has to wait while the information window is open. The test checks below that it
            // hasn't run yet, and after closing that it has.
            test.window.QueueLinkCommand("E\t4160-0000\tA");
            ChangeInterfaceLanguage("FR");
            QVERIFY(QTest::qWaitForWindowActive(&information));
            // The answer is scripted before the key is sent, because the message blocks until it
            // is answered.
            windows.Press(ModalOk);
            QTest::keySequence(&information, QKeySequence::Save);
            windows.Press(ModalOk);
            // The main window must refuse to close while the note can't be stored.
            QVERIFY(!test.window.close());
        }
        // One message for the save by key and one for the attempt to close.
        QCOMPARE(windows.TakeTexts().size(), 2);
        QVERIFY(test.window.IsStarted() && information.isVisible());
        QVERIFY(test.Catalogue().GetShownAssembly().number != "4160-0000");

        QVERIFY(information.close());
        // The link is carried out from the event loop some time after closing, hence the repeated
        // comparison.
        QTRY_COMPARE(test.Catalogue().GetShownAssembly().number, "4160-0000");
        const auto subjects = NoteSubjectsOf(fillerPlug, test.window.GetDatabaseLanguage());
        // Read back from the database, which proves that closing stored the text.
        QCOMPARE(ReadNotes(test.window.GetDbs(), subjects).at(0).content.text, "typed");
    }

    void OrdersASuccessorAndTellsAboutIt()
    {
        TDemoViewer test;
        QVERIFY(test.viewer.Start());
        TScriptedWindows windows;
        // Answers are used in the order in which the windows open: the choice of a part, the
        // question, then the quantity. They must all be waiting before AddToBasket() is called.
        windows.Answer([](QWidget& choice) {
            auto& tree = ControlOf<TNqStringGrid>(choice, "treeNewerParts");
            tree.SelectItem(tree.Items().last());
            Click(choice, "btnOrder");
        });
        windows.Press(ModalYes);  // the demo's list is of long ago
        // Return accepts the quantity on offer, and the 8 expected further down counts on that
        // being 1.
        windows.Answer([](QWidget& quantity) { QTest::keyClick(&quantity, Qt::Key_Return); });
        // An update has moved it since it was picked.
        test.window.AddToBasket({{.position = {{"4120-0000", "A"}, "00001"}, .shown = fillerPlug.material}});
        test.window.SelectPage(TMainWindow::BasketPage);
        const QString ordered =
            GetColumnText(ControlOf<TNqStringGrid>(test.window, "GridBestelliste"), 1, false, true);
        // The list shows numbers without hyphens. Both the old 41200060 and the new 41200062
        // contain "412000", so a count of one means that the old part isn't listed beside its
        // successor.
        QVERIFY2(ordered.contains("41200062") && ordered.count("412000") == 1, qPrintable(ordered));

        // A plug-in may leave much out.
        const auto order = [&](const QString& number, const QString& quantity) {
            // The record holds no more than a number and a quantity, without a version or a
            // position.
            TArvRecords cart;
            cart.Add(MakeRecord({{KATALOG::K_MATNR, number}, {KATALOG::K_MENGE, quantity}}));
            return test.window.GetApiPluginManager().OnAddBasket(cart, true);
        };
        // An unknown number brings up one message, and the order is refused.
        windows.Press(ModalOk);
        QVERIFY(!order("NOWHERE", "1"));
        // The old number is ordered again, so the successor has to be chosen once more.
        windows.Answer([](QWidget& choice) {
            auto& tree = ControlOf<TNqStringGrid>(choice, "treeNewerParts");
            tree.SelectItem(tree.Items().last());
            Click(choice, "btnOrder");
        });
        windows.Answer([](QWidget& quantity) {
            // The 7 ordered here and the 1 already listed for the successor make 8.
            QCOMPARE(ControlOf<QLineEdit>(quantity, "edtQuantity").text(), "8");  // with the one in the list
            QTest::keyClick(&quantity, Qt::Key_Return);
        });
        QVERIFY(order("4120-0060", "7"));

        // The same place in the assembly, now with the successor as its material.
        TRelInfoPart successor = fillerPlug;
        successor.material.number = "4120-0062";
        const QString told = GetColumnText(
            ControlOf<TNqStringGrid>(test.ShowInformation({}, successor), "gridInfo"), 1, false, true);
        // This grid shows numbers with hyphens, unlike the order list. The old number must be gone
        // from the column altogether.
        QVERIFY2(told.contains("4120-0062") && !told.contains("4120-0060"), qPrintable(told));
    }

    // A path inside the chosen device is followed. One outside it brings a message and leaves the
    // page where it was.
    void GoesToAUseWithinTheDevice()
    {
        TDemoViewer test("geraete.nqk");
        TScriptedWindows windows;
        // Scripted before Start(), which opens the selection of a device and waits for its answer.
        windows.Answer([](QWidget& selection) {
            // Goes to the first row, opens it, steps down to the first entry beneath and picks
            // that.
            for (const Qt::Key key : {Qt::Key_Home, Qt::Key_Right, Qt::Key_Down, Qt::Key_Return})
                QTest::keyClick(&ControlOf<TNqStringGrid>(selection), key);
        });
        QVERIFY(test.viewer.Start());

        // The path names each assembly from the root "0" down to the one to be shown, followed by
        // the position in it.
        test.window.ShowAssemblyPath(
            {{"0", ""}, {"4000-0000", "A"}, {"4100-0000", "A"}, {"4101-0000", "A"}, {"4120-0000", "A"}},
            "00004");
        QCOMPARE(test.Catalogue().GetShownAssembly().number, "4120-0000");

        windows.Press(ModalOk);
        test.window.ShowAssemblyPath({{"0", ""}, {"5000-0000", "A"}, {"5040-0000", "A"}}, "00001");
        // Exactly one message has come up, and the assembly of the first path is still shown.
        QCOMPARE(windows.TakeTexts().size(), 1);
        QCOMPARE(test.Catalogue().GetShownAssembly().number, "4120-0000");
    }
};

ORVANE_TEST(TInformationInViewerTest)
#include "information_window_test.moc"
