/*
 * Checks the helpers around the drivers: names of string storage types, warnings about long
 * fields, stored logins and the statement history. QTest runs init before every test function, so
 * each gets a new config object. The temporary folder belongs to the test object and stays the
 * same for all of them.
 */
#include "sql/driver.h"

#include "foundation/system/errors.h"
#include "sql/sql_history.h"
#include "sql/stored_login.h"
#include "support/test_runner.h"

class TDriverTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void NamesWaysToStoreTexts();
    void WarnsOfFieldsThatAreTooLong();
    void ReadsAStoredLoginOnlyWhenItIsOn();
    void RemembersTheLastStatement();

private:
    QTemporaryDir m_folder;
    std::unique_ptr<TArvConfig> m_config;
};

void TDriverTest::init()
{
    m_config = std::make_unique<TArvConfig>();
    QVERIFY(m_config->OpenProjectFile(m_folder.filePath("Arv.nqk")));
}

void TDriverTest::NamesWaysToStoreTexts()
{
    for (const QString& name : QStringList{"pstString", "pstUTF8String", "pstWideString"})
        QCOMPARE(NqPersistStringTypeToString(StringToNqPersistStringType(name)), name);
    // An empty name falls back to pstString, but a name in another letter case throws.
    QCOMPARE(StringToNqPersistStringType({}), TNqPersistStringType::pstString);
    QVERIFY_THROWS_EXCEPTION(NqException, StringToNqPersistStringType("PSTSTRING"));
}

void TDriverTest::WarnsOfFieldsThatAreTooLong()
{
    TArvDataBaseTable table("T");
    table.fields.Add({"A", 100});
    table.fields.Add({"B", 200});
    table.fields.Add({"C", 1000, TDataType::Binary});
    const QString error = "T: !!Summe variable Feldlängen, übersteigt %1 Bytes (%2)";
    // 100 + 200 = 300 exceeds 250; the 1000 of the binary field doesn't count.
    QCOMPARE(CheckRowLength(table, 250, TNqPersistStringType::pstString), {error.arg(250).arg(300)});
    // Wide strings count two bytes per character, so the same fields need 600.
    QCOMPARE(CheckRowLength(table, 500, TNqPersistStringType::pstWideString), {error.arg(500).arg(600)});
    // A sum equal to the limit gives no message.
    QCOMPARE(CheckRowLength(table, 300, TNqPersistStringType::pstString), {});

    const QString fieldError = "T.B: !!Definierte Feldlänge 200 übersteigt maximal zulässige Länge 199";
    // B is over by one; the binary C isn't reported despite its 1000.
    QCOMPARE(CheckFieldLengths(*m_config, table, 199), {fieldError});
}

void TDriverTest::ReadsAStoredLoginOnlyWhenItIsOn()
{
    m_config->WriteString("DATABASE\\MySQLNative\\LoginInfo\\User", "Anna");
    m_config->WriteEncryptedString("DATABASE\\MySQLNative\\LoginInfo\\Password", "geheim", 0);
    // A stored name and password don't suffice until Auto is on.
    QVERIFY(!ReadLoginInfo(*m_config, "MySQLNative"));
    m_config->WriteBool("DATABASE\\MySQLNative\\LoginInfo\\Auto", true);
    const auto login = ReadLoginInfo(*m_config, "MySQLNative");
    QCOMPARE(login->user + "/" + login->password, "Anna/geheim");

    WriteLastLoginName("Anna");
    QCOMPARE(ReadLastLoginName(), "Anna");
}

void TDriverTest::RemembersTheLastStatement()
{
    for (int i = 0; i <= 100; ++i)
        AddSqlHistory("select " + QString::number(i));
    QCOMPARE(GetLastSqlHistory(), "select 100");
}

ORVANE_TEST(TDriverTest)
#include "driver_test.moc"
