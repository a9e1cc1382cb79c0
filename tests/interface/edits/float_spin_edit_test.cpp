/*
 * Types or pastes text into a TNqFloatSpinEdit and checks which number comes out, which texts are
 * refused and how the stepping keys work. The tests that enter text first select all, so that the
 * input replaces what stands there. Most then press Return, on which the edit takes the text and
 * writes it anew in its locale. In a form, the edit also has to hold back the modal result while
 * its text can't be taken.
 */
#include "interface/edits/float_spin_edit.h"

#include "interface/forms/form.h"
#include "support/test_runner.h"

#include <QClipboard>

class TFloatSpinEditTest : public QObject
{
    Q_OBJECT

private slots:
    void ReadsEitherDecimalMark_data();
    void ReadsEitherDecimalMark();
    void TakesTheMinusOfWordProcessors();
    void TakesThousandsBesideDecimals();
    void KeepsWhatIsNoNumber();
    void StepsAndDecimals();
};

void TFloatSpinEditTest::ReadsEitherDecimalMark_data()
{
    QTest::addColumn<QLocale>("locale");
    QTest::addColumn<QString>("typed");
    QTest::addColumn<QString>("shown");
    const QLocale german("de_DE");
    const QLocale american("en_US");
    const auto row = [](const char* name, const QLocale& locale, const QString& typed, const QString& shown) {
        QTest::newRow(name) << locale << typed << shown;
    };
    row("comma", german, "1,5", "1,50");
    // A group of thousands has three digits, so the point before a lone 5 can only mark decimals.
    row("point, which is no thousands separator", german, "1.5", "1,50");
    row("mark typed twice", german, "1,.5", "1,50");
    row("comma elsewhere", american, "-1234,5", "-1234.50");
    row("thousands", german, "1.234,50", "1234,50");
    row("thousands alone", german, "1.234", "1234,00");
    row("millions", german, "1.234.567", "1234567,00");
    // With both marks present, the last one marks the decimals, even against the locale.
    row("foreign thousands", german, "1,234.5", "1234,50");
    row("blanks", QLocale("fr_FR"), "1 234,5", "1234,50");
    row("point where blanks part thousands", QLocale("fr_FR"), "1.234", "1234,00");
    row("too many decimals", german, "1,236", "1,24");
    // No group of thousands follows a lone 0, so 0.126 is a fraction and rounds to 0,13.
    row("no thousands after 0", german, "0.126", "0,13");
    // The double nearest to 2.675 lies just below it and would round to 2.67, so the decimal
    // digits as typed have to decide.
    row("half", american, "2.675", "2.68");
}

void TFloatSpinEditTest::ReadsEitherDecimalMark()
{
    QFETCH(const QLocale, locale);
    QFETCH(const QString, typed);
    TNqFloatSpinEdit edit;
    edit.setLocale(locale);
    edit.selectAll();
    QTest::keyClicks(&edit, typed);
    QTest::keyClick(&edit, Qt::Key_Return);
    QTEST(edit.text(), "shown");
    // The value is rounded together with the text: 1,236 gives 1.24, not 1.236 behind a shown
    // 1,24.
    QCOMPARE(edit.value(), locale.toDouble(edit.text()));

    // A paste arrives in one piece instead of key by key. The 0 clears the typed result, so that
    // the second check can't pass on it.
    edit.setValue(0);
    edit.selectAll();
    QGuiApplication::clipboard()->setText(typed);
    QTest::keySequence(&edit, QKeySequence::Paste);
    QTest::keyClick(&edit, Qt::Key_Return);
    QTEST(edit.text(), "shown");
}

void TFloatSpinEditTest::TakesTheMinusOfWordProcessors()
{
    TNqFloatSpinEdit edit;
    edit.selectAll();
    // This is the minus sign U+2212, not the hyphen of the keyboard.
    QGuiApplication::clipboard()->setText("−5");
    QTest::keySequence(&edit, QKeySequence::Paste);
    QTest::keyClick(&edit, Qt::Key_Return);
    QCOMPARE(edit.value(), -5);
}

void TFloatSpinEditTest::TakesThousandsBesideDecimals()
{
    TNqFloatSpinEdit edit;
    edit.setLocale(QLocale("de_DE"));
    // With takesThousands, 1.234 is 1234 although four decimals would have room for it as a
    // fraction.
    edit.SetNumberRange({.keptDecimals = 4, .takesThousands = true});
    for (const auto& [typed, value] : {std::pair(QString("1.234"), 1234.0), {"1,234", 1.234}, {"1.5", 1.5}}) {
        edit.selectAll();
        QTest::keyClicks(&edit, typed);
        QTest::keyClick(&edit, Qt::Key_Return);
        QCOMPARE(edit.value(), value);
    }

    // The usual number settles what the point means: near 1900, 1.905 is 1905, but near 1.09,
    // 1.085 stays a fraction.
    const std::tuple<double, QString, double> rates[] = {
        {1900, "1.905", 1905}, {1900, "1905", 1905}, {163, "163.250", 163.25}, {1.09, "1.085", 1.085}};
    for (const auto& [former, typed, rate] : rates) {
        edit.SetNumberRange({.keptDecimals = 8, .usual = former});
        edit.selectAll();
        QTest::keyClicks(&edit, typed);
        QTest::keyClick(&edit, Qt::Key_Return);
        QCOMPARE(edit.value(), rate);
    }
}

void TFloatSpinEditTest::KeepsWhatIsNoNumber()
{
    // 0 and 1000 are numbers, but lie outside 1 to 999.
    const QStringList texts = {"5-6", "1e3", "12½", "~5", "O5",  "l0", "1/2",  "3*4",   "ca. 3",
                               "5k",  "1 5", "5'",  "5-", "2.5", "0",  "1000", "1.2.3", "KW 3"};
    for (const QString& text : texts) {
        for (const bool isPasted : {false, true}) {
            TNqForm form;
            auto* pages = new TNqFloatSpinEdit(&form);
            pages->SetNumberRange({.minimum = 1, .maximum = 999});
            pages->setSuffix(" mm");
            pages->setValue(7);
            form.show();
            pages->selectAll();
            QGuiApplication::clipboard()->setText(text);
            if (isPasted)
                QTest::keySequence(pages, QKeySequence::Paste);
            else
                for (const QChar key : text)
                    QTest::sendKeyEvent(QTest::Click, pages, Qt::Key_unknown, QString(key), {});
            pages->clearFocus();
            form.SetModalResult(ModalOk);
            // The refused text stays for correction, the value is still 7 and the form doesn't
            // close.
            QCOMPARE(form.ModalResult(), int(ModalNone));
            QCOMPARE(pages->cleanText(), text);
            QCOMPARE(pages->value(), 7);
            pages->selectAll();
            // The suffix may be typed along. Once the number is right, the earlier refusal no
            // longer holds the form.
            QTest::keyClicks(pages, "12 mm");
            form.SetModalResult(ModalOk);
            QCOMPARE(form.ModalResult(), int(ModalOk));
            QCOMPARE(pages->value(), 12);
        }
    }
}

void TFloatSpinEditTest::StepsAndDecimals()
{
    TNqFloatSpinEdit edit;
    edit.SetDecimal(4);
    // Fewer decimals than before don't take any away.
    edit.SetDecimal(0);
    QCOMPARE(edit.decimals(), 4);
    edit.setSingleStep(0.0001);
    edit.largeStep = 0.1;
    // Up adds singleStep and Page Up adds largeStep: 0.0001 + 0.1 + 0.1 = 0.2001.
    QTest::keyClick(&edit, Qt::Key_Up);
    QTest::keyClick(&edit, Qt::Key_PageUp);
    QTest::keyClick(&edit, Qt::Key_PageUp);
    QCOMPARE(edit.value(), 0.2001);
    QTest::keyClick(&edit, Qt::Key_PageDown);
    QCOMPARE(edit.value(), 0.1001);
}

ORVANE_TEST(TFloatSpinEditTest)
#include "float_spin_edit_test.moc"
