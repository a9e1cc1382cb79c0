/*
 * Types dates key by key into a plain QDateEdit prepared by AcceptTypedSeparators and compares the
 * result after Tab. Each row runs twice, first with only the first section selected and then with
 * everything selected by Ctrl+A, and both must give the same date.
 */
#include "interface/edits/date_typing.h"

#include "support/test_runner.h"

#include <QDateEdit>

class TDateTypingTest : public QObject
{
    Q_OBJECT

private slots:
    void ADateIsTakenAsItIsTyped_data()
    {
        QTest::addColumn<QString>("format");
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QDate>("date");
        const auto row = [](const QString& format, const QString& typed, const QDate& date) {
            QTest::newRow(qPrintable(typed)) << format << typed << date;
        };
        row("dd.MM.yyyy", "28.02.2027", {2027, 2, 28});
        row("dd.MM.yyyy", "28022027", {2027, 2, 28});
        // One digit does not fill a two-digit section, so the typed dot has to move the input on
        // to the month.
        row("dd.MM.yyyy", "3.2.2027", {2027, 2, 3});
        row("dd.MM.yyyy", "31.12.2025", {2025, 12, 31});
        row("M/d/yyyy", "12/31/2025", {2025, 12, 31});
        row("M/d/yyyy", "2/3/2027", {2027, 2, 3});
        row("yyyy-MM-dd", "2027-02-28", {2027, 2, 28});
    }
    void ADateIsTakenAsItIsTyped()
    {
        QFETCH(QString, format);
        QFETCH(QString, typed);
        QFETCH(QDate, date);
        for (const bool isAllSelected : {false, true}) {
            QDateEdit edit(QDate(2027, 1, 10));
            edit.setDisplayFormat(format);
            AcceptTypedSeparators(edit);
            edit.show();
            // Keyboard focus only takes effect in an active window, so the wait comes before
            // setFocus.
            QVERIFY(QTest::qWaitForWindowActive(&edit));
            edit.setFocus(Qt::TabFocusReason);
            edit.setSelectedSection(edit.sectionAt(0));
            if (isAllSelected)
                QTest::keyClick(&edit, Qt::Key_A, Qt::ControlModifier);
            QTest::keyClicks(&edit, typed);
            QTest::keyClick(&edit, Qt::Key_Tab);
            QCOMPARE(edit.date(), date);
        }
    }
};

ORVANE_TEST(TDateTypingTest)
#include "date_typing_test.moc"
