#include "interface/edits/date_edit.h"

#include "support/test_runner.h"

class TDateEditTest : public QObject
{
    Q_OBJECT

private slots:
    void TakesDatesAsPeopleWriteThem_data()
    {
        QTest::addColumn<bool>("selectsAll");
        QTest::addColumn<QString>("typed");
        for (const QString& typed : QStringList{"28.02.2027", "28022027", "28.2.2027"}) {
            QTest::newRow(qPrintable(typed + " over the day")) << false << typed;
            QTest::newRow(qPrintable(typed + " over all")) << true << typed;
        }
    }
    void TakesDatesAsPeopleWriteThem()
    {
        QFETCH(const bool, selectsAll);
        QFETCH(const QString, typed);
        TNqDateEdit edit;
        edit.setDisplayFormat("dd.MM.yyyy");
        edit.setDate({2026, 12, 31});
        edit.show();
        edit.setSelectedSection(QDateTimeEdit::DaySection);
        if (selectsAll)
            edit.selectAll();
        QTest::keyClicks(&edit, typed);
        QTest::keyClick(&edit, Qt::Key_Return);
        QCOMPARE(edit.date(), QDate(2027, 2, 28));
    }
};

ORVANE_TEST(TDateEditTest)
#include "date_edit_test.moc"
