/*
 * Sends keystrokes, pastes and clicks to a TNqDateEdit and checks the date it ends up with. The
 * main table pairs a display format with typed text and plays each row twice, once with the first
 * section selected and once with the whole text selected. The other tests look at moments in
 * between: when a typed date becomes readable, which part a click picks, and whether a button may
 * be clicked after the field is left.
 */
#include "interface/edits/date_edit.h"

#include "support/test_runner.h"

#include <QClipboard>
#include <QLineEdit>
#include <QPushButton>
#include <QVBoxLayout>

class TDateEditTest : public QObject
{
    Q_OBJECT

private slots:
    void TakesDatesAsPeopleWriteThem_data()
    {
        QTest::addColumn<QString>("format");
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QDate>("date");
        const auto row = [](const char* format, const char* typed, const QDate& date) {
            QTest::newRow(typed) << format << typed << date;
        };
        row("dd.MM.yyyy", "28.02.2027", {2027, 2, 28});
        row("dd.MM.yyyy", "28022027", {2027, 2, 28});
        row("dd.MM.yyyy", "28.2.2027", {2027, 2, 28});
        row("dd.MM.yyyy", "31.03.2027", {2027, 3, 31});
        row("dd.MM.yyyy", "31.3.27", {2027, 3, 31});
        row("dd.MM.yyyy", "29.02.2028", {2028, 2, 29});
        row("dd.MM.yyyy", "310327", {2027, 3, 31});
        // \b is sent as Backspace: 16 becomes 1 and then 15, 04 is wiped and replaced by 03, and
        // 2028 loses its 8 and gains a 7, which gives 15.03.2027.
        row("dd.MM.yyyy", "16\b5.04\b\b03.2028\b7", {2027, 3, 15});
        row("dd. MM. yyyy.", "20. 10. 2027.", {2027, 10, 20});
        row("M/d/yyyy", "1/31/27", {2027, 1, 31});
        row("M/d/yyyy", "12/24/2027", {2027, 12, 24});
        row("M/d/yyyy", "24.12.2027", {2027, 12, 24});
        row("yyyy-MM-dd", "24.12.27", {2027, 12, 24});
        // In the format's own order this would be day 20 of month 27, so the digits have to be
        // read as year, month, day. 28022027 above fits the format and stays day first.
        row("dd.MM.yyyy", "20271224", {2027, 12, 24});
        row("dd.MM.yyyy", "24.12.27 14:30", {2027, 12, 24});
        row("dd.MM.yyyy", "24.12.98", {1998, 12, 24});
        row("yyyy-MM-dd", "2027-12-31", {2027, 12, 31});
        row("dd.MM.yyyy", "2027-12-30", {2027, 12, 30});
        // A lone number sets the day; month and year stay those of the start date, 14 February
        // 2026.
        row("dd.MM.yyyy", "15", {2026, 2, 15});
        row("d MMM yyyy", "31 Mar 2027", {2027, 3, 31});
        row("M/d/yyyy", "Dec 31, 2026", {2026, 12, 31});
        row("d MMM yyyy", "5.3.27", {2027, 3, 5});
        // An unknown month name or a month 13 leaves the start date as it was, whereas a day too
        // large for its month is cut to the last one, as with 31 April below.
        row("dd.MM.yyyy", "7. Foo 2027", {2026, 2, 14});
        row("dd.MM.yyyy", "5.13.2027", {2026, 2, 14});
        row("dd.MM.yyyy", "31.4.2027", {2027, 4, 30});  // as it shows
        row("dd.MM.yyyy", "bis 31.1.2027", {2027, 1, 31});
        for (const char* noDate : {"heute", "KW 3", "2027", "3/2027"})
            row("dd.MM.yyyy", noDate, {2026, 2, 14});
    }
    void TakesDatesAsPeopleWriteThem()
    {
        QFETCH(const QString, format);
        QFETCH(const QString, typed);
        QFETCH(const QDate, date);
        for (const bool selectsAll : {false, true}) {
            TNqDateEdit edit;
            edit.setDisplayFormat(format);
            edit.setDate({2026, 2, 14});
            edit.show();
            edit.setSelectedSection(edit.sectionAt(0));
            if (selectsAll)
                edit.selectAll();
            for (const QChar key : typed)
                key == u'\b' ? QTest::keyClick(&edit, Qt::Key_Backspace)
                             : QTest::keyClick(&edit, key.toLatin1());
            QTest::keyClick(&edit, Qt::Key_Return);
            QCOMPARE(edit.date(), date);
        }
    }

    void ATypedDateShowsBeforeTheFieldIsLeft()
    {
        TNqDateEdit edit;
        edit.setDisplayFormat("d MMM yyyy");
        edit.setDate({2027, 1, 14});
        edit.show();
        QTest::keyClicks(&edit, "1.2.27");
        QCOMPARE(edit.date(), QDate(2027, 2, 1));
    }

    void APastedDateReplacesTheWhole()
    {
        TNqDateEdit edit;
        edit.setDisplayFormat("dd.MM.yyyy");
        edit.show();
        QGuiApplication::clipboard()->setText(" 31.12.28 ");
        QTest::keyClick(&edit, Qt::Key_V, Qt::ControlModifier);
        QCOMPARE(edit.date(), QDate(2028, 12, 31));
    }

    void AClickChoosesThePartThatIsTyped_data()
    {
        QTest::addColumn<int>("clicked");
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QDate>("date");
        QTest::newRow("in the day") << 1 << "01" << QDate(2026, 12, 1);
        QTest::newRow("behind the day") << 2 << "01" << QDate(2026, 12, 1);
        // Positions count characters in 30/12/2026: 5 lies between the month and the second slash,
        // and a click there must pick the month.
        QTest::newRow("behind the month") << 5 << "11" << QDate(2026, 11, 30);
        QTest::newRow("behind the year") << 10 << "2027" << QDate(2027, 12, 30);
        QTest::newRow("a whole date") << 1 << "16.03.27" << QDate(2027, 3, 16);
    }
    void AClickChoosesThePartThatIsTyped()
    {
        QFETCH(const int, clicked);
        QFETCH(const QString, typed);
        TNqDateEdit edit;
        edit.setDisplayFormat("dd/MM/yyyy");
        edit.setDate({2026, 12, 30});
        edit.show();
        auto& line = *edit.findChild<QLineEdit*>();
        QPoint point(0, line.height() / 2);
        // Walks right pixel by pixel until the wanted cursor position is reached. It must not
        // exceed the ten characters of dd/MM/yyyy, or the loop would not end.
        while (line.cursorPositionAt(point) < clicked)
            ++point.rx();
        QTest::mouseClick(&line, Qt::LeftButton, {}, point);
        QTest::keyClicks(&edit, typed);
        QTest::keyClick(&edit, Qt::Key_Tab);
        QTEST(edit.date(), "date");
    }

    void NoButtonIsClickedBehindWhatIsNoDate()
    {
        QWidget window;
        auto* layout = new QVBoxLayout(&window);
        // Edit and button are declared after the window, which becomes their parent through the
        // layout. They are destroyed first, so the window does not try to delete objects on the
        // stack.
        TNqDateEdit edit;
        QPushButton ok("OK");
        layout->addWidget(&edit);
        layout->addWidget(&ok);
        window.show();
        QVERIFY(QTest::qWaitForWindowActive(&window));
        int clicks = 0;
        connect(&ok, &QPushButton::clicked, &window, [&] { ++clicks; });
        for (const QString& typed : QStringList{"KW 3", "1.2.27"}) {
            edit.setFocus();
            QTest::keyClicks(&edit, typed);
            ok.setFocus(Qt::MouseFocusReason);
            QTest::mousePress(&ok, Qt::LeftButton);
            QCoreApplication::processEvents();
            QTest::mouseRelease(&ok, Qt::LeftButton);
            // The counter runs on through both rounds: after KW 3 the click must not arrive,
            // leaving 0, and after the real date it must, making 1.
            QCOMPARE(clicks, typed == "KW 3" ? 0 : 1);
        }
    }

    void TheMouseEndsWhatIsTyped()
    {
        TNqDateEdit edit;
        edit.setDisplayFormat("dd.MM.yyyy");
        edit.show();
        QTest::keyClicks(&edit, "15.3.27");
        edit.setSelectedSection(QDateTimeEdit::DaySection);  // by a double click
        // Selecting the section has to end the earlier input. Appended to it, these digits would
        // read 15.3.2720, which the year check below would catch.
        QTest::keyClicks(&edit, "20");
        QTest::keyClick(&edit, Qt::Key_Return);
        QCOMPARE(edit.date().day(), 20);
        QVERIFY(edit.date().year() < 2100);
    }
};

ORVANE_TEST(TDateEditTest)
#include "date_edit_test.moc"
