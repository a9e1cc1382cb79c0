/*
 * Checks the search for switches in an argument list, and the packing of arguments into one block
 * of NUL-terminated texts and back into readable text.
 */
#include "foundation/system/command_line.h"

#include "support/test_runner.h"

class TCommandLineTest : public QObject
{
    Q_OBJECT

private slots:
    void FindsSwitches_data();
    void FindsSwitches();
    void HandsArgumentsOn();
};

void TCommandLineTest::FindsSwitches_data()
{
    QTest::addColumn<QString>("name");
    QTest::addColumn<QString>("expected");
    // The value is whatever follows the name, so the colon stays unless it is asked for, as in
    // "LINK:". The first match wins: /CONFIGURE would give "URE".
    QTest::newRow("any case") << "CONFIG"
                              << ":xyz";
    QTest::newRow("slash") << "LINK:"
                           << "a,b";
    QTest::newRow("beginning of a longer one") << "open"
                                               << "CONFIG";
    QTest::newRow("without a sign") << "plain"
                                    << "";
    // The program's path starts with a slash too, but the first entry isn't searched.
    QTest::newRow("program") << "opt"
                             << "";
}

void TCommandLineTest::FindsSwitches()
{
    QFETCH(const QString, name);
    const QStringList arguments = {"/opt/arv",   "-",         "plain",      "-config:xyz",
                                   "/CONFIGURE", "/Link:a,b", "/OPENCONFIG"};
    QTEST(SwitchValueFromList(name, arguments), "expected");
}

void TCommandLineTest::HandsArgumentsOn()
{
    const QByteArray block = BuildParamBlock({"/opt/Größe", "", "-LINK:Ключ"});
    // The empty argument is left out. In UTF-8 the two texts have 12 and 14 bytes, with a NUL
    // after each and two more at the end: 30.
    QCOMPARE(block, QByteArray("/opt/Größe\0-LINK:Ключ\0\0\0", 30));
    QCOMPARE(ParamBlockToText(block), "/opt/Größe\t-LINK:Ключ\t");
    QCOMPARE(ParamBlockToText(""), "");
    QCOMPARE(ParamBlockToText("no end"), "no end\t");
}

ORVANE_TEST(TCommandLineTest)
#include "command_line_test.moc"
