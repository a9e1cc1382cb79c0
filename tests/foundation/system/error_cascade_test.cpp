/*
 * Checks how an error is built from names and values and written as one line for the log, and how
 * a cascade collects errors.
 */
#include "foundation/system/error_cascade.h"

#include "support/test_runner.h"

class TErrorCascadeTest : public QObject
{
    Q_OBJECT

private slots:
    void FormatsErrorsForTheLog();
    void CollectsErrors();
};

void TErrorCascadeTest::FormatsErrorsForTheLog()
{
    TNqError error;
    // There are two names but one value: "Wert" has no partner and is left out.
    error.SetNamedValues("Falsch", {"Feld", "Wert"}, {"K_VER"});
    QCOMPARE(error.details, QStringList(" Feld : K_VER"));
    QVERIFY(error.time.secsTo(QDateTime::currentDateTime()) < 60);
    error.details += "Zeile 2";
    error.time = QDateTime({2026, 3, 1}, {14, 5, 9});
    QCOMPARE(error.FormatLine(""), "2026-03-01 14:05:09 Falsch  Feld : K_VER Zeile 2  ");
}

void TErrorCascadeTest::CollectsErrors()
{
    TNqErrorCascade cascade;
    cascade.AddTextLines({"a", "b"});
    cascade.AddErrorWithContext("c", {"n"}, {"v"});
    // Adds the list to itself: 3 entries become 6, and the growing list must not keep the copying
    // going.
    cascade.AddErrors(cascade);
    QCOMPARE(cascade.Count(), 6);
    QCOMPARE(cascade.GetError(5).GetDetailsText(), " n : v ");
    QVERIFY_EXCEPTION_THROWN(cascade.GetError(6), std::out_of_range);
}

ORVANE_TEST(TErrorCascadeTest)
#include "error_cascade_test.moc"
