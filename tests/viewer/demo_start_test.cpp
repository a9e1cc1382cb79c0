#include "interface/string_grid.h"
#include "support/demo_copy.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"
#include "support/test_session.h"
#include "viewer/fake_pages.h"
#include "viewer/test_viewer.h"

#include <QMenu>
#include <QRadioButton>

class TDemoStartTest : public QObject
{
    Q_OBJECT

    TDemoCopy m_demo;

private slots:
    void AUserPicksADeviceALanguageAndAnotherProject()
    {
        TScriptedWindows windows;
        windows.Answer([](QWidget& selection) {
            auto& tree = ControlOf<TNqStringGrid>(selection);
            const auto& ok = ControlOf<QAbstractButton>(selection, "ButtonOK");
            for (int step = 0; step < 6 && !ok.isEnabled(); ++step) {
                QTest::keyClick(&tree, Qt::Key_Right);
                QTest::keyClick(&tree, Qt::Key_Down);
                QTest::qWait(10);
            }
            QTest::keyClick(&tree, Qt::Key_Return);
        });
        const QString devices = "-STARTCONFIG:" + m_demo.ProjectFile("geraete.nqk");
        {
            TTestViewer viewer({devices}, FakePages());
            QVERIFY(viewer.Start());
            TMainWindow& window = viewer.window;
            const QString germanTitle = window.windowTitle();
            const auto* page = static_cast<TFakeCatalogue*>(window.ActiveView());
            QVERIFY(page && page->root.number != "0");

            windows.Answer([](QWidget& selection) { selection.close(); });
            viewer.Action("Maschinenauswahl1").trigger();
            QVERIFY(window.ActiveView() == page && page->isVisible() && window.IsStarted());

            windows.Answer([](QWidget& dialog) {
                for (auto* button :
                     ControlOf<QWidget>(dialog, "RadioGroup_Viewer").findChildren<QRadioButton*>())
                    if (button->text() == "FR")
                        button->click();
                QTest::keyClick(&dialog, Qt::Key_Return);
            });
            Click(window, "Flag");
            QCOMPARE(ControlOf<QMenu>(window, "Menu_Datei").title().remove(u'&'), "Fichier");
            QVERIFY(window.windowTitle() != germanTitle);

            windows.Choose(m_demo.ProjectFile("ARV.NQK"));
            viewer.Action("ProjektOeffnen").trigger();
            QCOMPARE(static_cast<TFakeCatalogue*>(window.ActiveView())->root.number, "0");
            QVERIFY(!viewer.Action("Maschinenauswahl1").isVisible());
            QCOMPARE(CurrentLanguage(), "FR");

            const QSignalSpy ended(&window, &TMainWindow::Ended);
            viewer.Action("Menu_Exit").trigger();
            QCOMPARE(ended.size(), 1);
        }
        windows.Answer([](QWidget& selection) { selection.close(); });
        QVERIFY(!TTestViewer({devices}).Start());
    }

    void TheProgramItselfShowsItsWindowAndEnds()
    {
        const QString picture = m_demo.folder.filePath("window.png");
        QProcess viewer;
        viewer.setProcessChannelMode(QProcess::ForwardedChannels);
        viewer.start(ARV_PROGRAM, {"-STARTCONFIG:" + m_demo.ProjectFile("ARV.NQK"), "-PICTURE:" + picture});
        QVERIFY(viewer.waitForFinished(120'000));
        QCOMPARE(viewer.exitStatus(), QProcess::NormalExit);
        QCOMPARE(viewer.exitCode(), 0);
        QCOMPARE(QImage(picture).size(), QSize(1280, 800));
    }
};

ORVANE_TEST(TDemoStartTest)
#include "demo_start_test.moc"
