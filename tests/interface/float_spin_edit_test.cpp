/*
 * Types numbers into a TNqFloatSpinEdit as a user would and checks the text and value that result.
 * One test runs through locales and decimal marks, the other through decimals and the step keys.
 */
#include "interface/float_spin_edit.h"

#include "support/test_runner.h"

class TFloatSpinEditTest : public QObject
{
    Q_OBJECT

private slots:
    void ReadsEitherDecimalMark_data();
    void ReadsEitherDecimalMark();
    void StepsAndDecimals();
};

void TFloatSpinEditTest::ReadsEitherDecimalMark_data()
{
    QTest::addColumn<QLocale>("locale");
    QTest::addColumn<QString>("typed");
    QTest::addColumn<QString>("shown");
    const QLocale german("de_DE");
    QTest::newRow("comma") << german << "1,5"
                           << "1,50";
    QTest::newRow("point, which is no thousands separator") << german << "1.5"
                                                            << "1,50";
    QTest::newRow("mark typed twice") << german << "1,.5"
                                      << "1,50";
    QTest::newRow("comma elsewhere") << QLocale("en_US") << "-1234,5"
                                     << "-1234.50";
}

void TFloatSpinEditTest::ReadsEitherDecimalMark()
{
    QFETCH(const QLocale, locale);
    QFETCH(const QString, typed);
    TNqFloatSpinEdit edit;
    edit.setLocale(locale);
    // The typed text has to replace the value shown, not to be added to it.
    edit.selectAll();
    QTest::keyClicks(&edit, typed);
    QTest::keyClick(&edit, Qt::Key_Return);
    QTEST(edit.text(), "shown");
    // Reading the shown text in the same locale must give the value, so text and number cannot
    // drift apart.
    QCOMPARE(edit.value(), locale.toDouble(edit.text()));
}

void TFloatSpinEditTest::StepsAndDecimals()
{
    TNqFloatSpinEdit edit;
    edit.SetDecimal(4);
    // Zero leaves the 4 decimals as they are.
    edit.SetDecimal(0);
    QCOMPARE(edit.decimals(), 4);
    edit.setSingleStep(0.0001);
    // The page keys use this step and not ten single steps, as a plain spin box would: 0.0001 + 2
    // * 0.1 = 0.2001.
    edit.largeStep = 0.1;
    QTest::keyClick(&edit, Qt::Key_Up);
    QTest::keyClick(&edit, Qt::Key_PageUp);
    QTest::keyClick(&edit, Qt::Key_PageUp);
    QCOMPARE(edit.value(), 0.2001);
    QTest::keyClick(&edit, Qt::Key_PageDown);
    QCOMPARE(edit.value(), 0.1001);
}

ORVANE_TEST(TFloatSpinEditTest)
#include "float_spin_edit_test.moc"
