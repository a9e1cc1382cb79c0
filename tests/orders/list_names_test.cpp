/*
 * Checks the names under which order lists of one day are shown when their subjects are alike.
 * SubjectOf adds a number where one is needed, and SubjectWithoutNumber takes it off again. Both
 * compare a list with the whole day, which ListsOf builds from plain strings.
 */
#include "orders/list_names.h"

#include "configuration/built_in_tables.h"
#include "database/sent_mark.h"
#include "support/test_runner.h"

// Lists of one day, by their subjects; one with "!" has gone out.
static QList<TOrderList> ListsOf(const QStringList& subjects)
{
    QList<TOrderList> lists;
    for (const QString& subject : subjects) {
        // The ids count from 1, so lists with the same subject can still be told apart.
        TOrderList list = {.id = QString::number(lists.size() + 1)};
        list.head.Set(BEST_H::B_BETREFF, QString(subject).remove(u'!'));
        list.head.Set(SentField(), subject.endsWith(u'!') ? "20270102T080000" : QString());
        lists += list;
    }
    return lists;
}

class TListNamesTest : public QObject
{
    Q_OBJECT

private slots:
    void EachListOfADayHasAnotherSubject_data()
    {
        QTest::addColumn<QStringList>("stored");
        QTest::addColumn<QStringList>("shown");
        const auto add = [](const char* name, const QStringList& stored, const QStringList& shown) {
            QTest::newRow(name) << stored << shown;
        };
        // Empty subjects may repeat and get no number.
        add("typed again", {"Pump", "Pump", "", "", "Pump"}, {"Pump", "Pump (2)", "", "", "Pump (3)"});
        // The copy drops its own (2) and takes the next free number, 3, instead of becoming "Pump
        // (2) (2)".
        add("a copy of a numbered one", {"Pump!", "Pump (2)!", "Pump (2)"}, {"Pump", "Pump (2)", "Pump (3)"});
        // The list that went out has the first claim to the name, although it comes second.
        add("what went out keeps its name", {"Pump", "Pump!"}, {"Pump (2)", "Pump"});
        // There is no plain "Hall", so (3) is part of the subject.
        add("a number of the user's", {"Hall (3)", "Hall (3)"}, {"Hall (3)", "Hall (3) (2)"});
        // Both numbers are dropped from the last one, and 2 is the lowest that is free.
        add("by earlier programs", {"Pump!", "Pump (4)!", "Pump (4) (5)!", "Pump (4) (5)"},
            {"Pump", "Pump (4)", "Pump (4) (5)", "Pump (2)"});
    }
    void EachListOfADayHasAnotherSubject()
    {
        QFETCH(QStringList, stored);
        QFETCH(QStringList, shown);
        const QList<TOrderList> lists = ListsOf(stored);
        QStringList subjects;
        for (const TOrderList& list : lists)
            subjects += SubjectOf(list, lists);
        QCOMPARE(subjects, shown);
    }

    void OnlyANumberOfOursIsLeftOut()
    {
        const QList<TOrderList> lists = ListsOf({"Pump", "Pump (2)", "Hall (3)"});
        QCOMPARE(SubjectWithoutNumber(lists[1], lists), "Pump");
        QCOMPARE(SubjectWithoutNumber(lists[2], lists), "Hall (3)");
    }
};

ORVANE_TEST(TListNamesTest)
#include "list_names_test.moc"
