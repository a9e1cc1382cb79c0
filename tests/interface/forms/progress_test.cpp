/*
 * Checks the percent bar, the bar with the moving block and the progress dialog. The dialog has no
 * loop of its own: work calls Start and then CheckCancelled again and again, and it is this poll
 * that lets in the user's events, shows a delayed dialog and tells whether to stop. The tests
 * therefore post clicks and keys with a timer of zero and poll afterwards. A cancellation holds
 * until the next Start.
 */
#include "interface/forms/progress.h"

#include "support/scripted_windows.h"
#include "support/test_runner.h"

#include <QPushButton>

namespace {

// Gives null if no button has this object name.
QPushButton* CancelButton(const TNqFortDLG& dialog) { return dialog.findChild<QPushButton*>("ButtonCancel"); }

}  // namespace

class TProgressTest : public QObject
{
    Q_OBJECT

private slots:
    void BarShowsRoundedPercent_data();
    void BarShowsRoundedPercent();
    void BlockHasItsLengthAndColor();
    void CancelIsSeenAtNextPoll();
    void WorkThatCannotBeCancelled();
    void DelayedDialogAppearsAfterASecond();
    void StandsAboveModalForms();
};

void TProgressTest::BarShowsRoundedPercent_data()
{
    QTest::addColumn<int>("maximum");
    QTest::addColumn<int>("position");
    QTest::addColumn<QString>("text");
    // 2 of 3 is 66.7 and shows as 67; 1 of 3 is 33.3 and shows as 33.
    QTest::newRow("rounded up") << 3 << 2 << "67 %";
    QTest::newRow("rounded down") << 3 << 1 << "33 %";
    QTest::newRow("behind the end") << 100 << 150 << "100 %";
    // An empty range shows 0 % and must not lead to a division by zero.
    QTest::newRow("no range") << 0 << 5 << "0 %";
    // 100 times this position is 100,000,000,000, far beyond a 32-bit int, so the percentage needs
    // wider arithmetic.
    QTest::newRow("large") << 2'000'000'000 << 1'000'000'000 << "50 %";
}

void TProgressTest::BarShowsRoundedPercent()
{
    QFETCH(const int, maximum);
    QFETCH(const int, position);
    QFETCH(const QString, text);
    TNqProgressBar bar;
    bar.SetMax(maximum);
    bar.SetPosition(position);
    QCOMPARE(bar.text(), text);
    // With position 150 of 100 the bar is already at its end, and a further step must not take it
    // past the maximum.
    bar.StepIt();
    QVERIFY(bar.value() <= maximum);
}

void TProgressTest::BlockHasItsLengthAndColor()
{
    TNqBiAutoProgress bar;
    // The fill is kept within 1 and 99. The pair with 50 has to come last, since the measurement
    // below relies on it.
    for (const auto& [given, kept] : {std::pair(0, 1), {100, 99}, {50, 50}}) {
        bar.SetPercentFill(given);
        QCOMPARE(bar.GetPercentFill(), kept);
    }
    bar.SetProgressColor(Qt::red);
    bar.SetEnableAnimation(true);
    bar.resize(200, 20);
    int longest = 0;  // the block comes in and goes out
    // Counts the red pixels in the middle row of one picture after another and keeps the largest
    // count, as a block that is partly outside looks shorter. It stops at 90 pixels or after three
    // seconds.
    for (const QDeadlineTimer end(3000); longest < 90 && !end.hasExpired();) {
        const QImage image = bar.grab().toImage();
        int red = 0;
        for (int x = 0; x < image.width(); ++x)
            red += image.pixelColor(x, image.height() / 2) == QColor(Qt::red);
        longest = std::max(longest, red);
    }
    // 50 percent of 200 pixels is 100; the limits leave room for the edges.
    QVERIFY2(longest >= 90 && longest <= 102, qPrintable(QString::number(longest)));
}

void TProgressTest::CancelIsSeenAtNextPoll()
{
    TNqFortDLG dialog;
    // Starting again must forget the cancellation of the run before, so the first poll reports
    // false.
    const auto start = [&] {
        dialog.Start("Export", {.isDelayed = false});
        QVERIFY(!dialog.CheckCancelled());
    };
    start();
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Space})  // for the question before
        QTest::keyClick(dialog.windowHandle(), key);
    QVERIFY(!dialog.CheckCancelled());
    QTimer::singleShot(0, &dialog, [&] { QTest::mouseClick(CancelButton(dialog), Qt::LeftButton); });
    QVERIFY(dialog.CheckCancelled());
    // The answer stays true when asked again, so work that polls in several places stops in all of
    // them.
    QVERIFY(dialog.CheckCancelled());
    start();
    QTimer::singleShot(0, &dialog, [&] { QTest::keyClick(&dialog, Qt::Key_Escape); });
    QVERIFY(dialog.CheckCancelled());
    start();
    // Closing the window counts as cancelling but does not hide it; it stays up until the work has
    // ended.
    dialog.close();
    QVERIFY(dialog.CheckCancelled());
    QVERIFY(dialog.isVisible());
}

void TProgressTest::WorkThatCannotBeCancelled()
{
    TNqFortDLG dialog;
    dialog.Start("Datenbank wird umgestellt", {.canBeCancelled = false, .isDelayed = false});
    // Neither Escape nor closing may cancel here, and the window must not disappear while the work
    // goes on.
    QTest::keyClick(&dialog, Qt::Key_Escape);
    dialog.close();
    QVERIFY(!dialog.CheckCancelled());
    QVERIFY(dialog.isVisible());
}

void TProgressTest::DelayedDialogAppearsAfterASecond()
{
    QGuiApplication::setOverrideCursor(Qt::WaitCursor);
    {
        TNqFortDLG dialog;
        dialog.Start("Suche");
        dialog.CheckCancelled();
        QVERIFY(!dialog.isVisible());
        // qSleep handles no events, so the dialog can appear in the poll that follows and not
        // before.
        QTest::qSleep(1010);
        dialog.CheckCancelled();
        QVERIFY(dialog.isVisible());
        // A second Start does not hide the dialog to begin a new delay.
        dialog.Start("Suche im zweiten Katalog");
        QVERIFY(dialog.isVisible());
        QCOMPARE(QGuiApplication::overrideCursor()->shape(), Qt::ArrowCursor);
        // However often Start is called, the end of the dialog must bring back the wait cursor, so
        // no arrow cursor may be left on Qt's stack.
        dialog.Start("Export", {.isDelayed = false});
    }
    QCOMPARE(QGuiApplication::overrideCursor()->shape(), Qt::WaitCursor);
    QGuiApplication::restoreOverrideCursor();
}

void TProgressTest::StandsAboveModalForms()
{
    TNqForm outer;
    TNqForm inner;
    auto* work = new QPushButton("Export", &inner);
    int started = 0;
    connect(work, &QPushButton::clicked, &inner, [&] {
        ++started;
        TNqFortDLG dialog;
        dialog.Start("Export", {.isDelayed = false});
        QCOMPARE(QApplication::activeModalWidget(), &dialog);
        // Must leave the progress dialog active and not give the focus back to one of the forms.
        CorrectModalFocus();
        QVERIFY(dialog.isActiveWindow());
        // What the user does to the window below must not start the work again.
        QTimer::singleShot(0, &dialog, [&] {
            // The click goes to the window handle and so takes the way of real input, where Qt
            // holds it back from a window below a modal one. Sent to the button itself, it would
            // get around that.
            QTest::mouseClick(inner.windowHandle(), Qt::LeftButton, {}, work->geometry().center());
            QTest::mouseClick(CancelButton(dialog), Qt::LeftButton);
        });
        QVERIFY(dialog.CheckCancelled());
    });
    TScriptedWindows windows;
    // Used for the outer form. It opens the inner form from within, and the second answer runs
    // there while this one is still waiting.
    windows.Answer([&](QWidget&) {
        inner.ShowModal();
        outer.close();
    });
    windows.Answer([&](QWidget&) {
        QTest::mouseClick(inner.windowHandle(), Qt::LeftButton, {}, work->geometry().center());
        // By now the work has ended and its dialog is gone, so the inner form must be the modal
        // one again.
        QCOMPARE(QApplication::activeModalWidget(), &inner);
        inner.close();
    });
    outer.ShowModal();
    QCOMPARE(started, 1);
}

ORVANE_TEST(TProgressTest)
#include "progress_test.moc"
