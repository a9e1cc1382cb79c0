#include "foundation/containers/null_separated_list.h"
#include "foundation/system/errors.h"
#include "foundation/text/encodings.h"
#include "foundation/text/translation.h"
#include "plugins/api/arv_api.h"
#include "plugins/pair_lists.h"
#include "plugins/plugin.h"
#include "plugins/test_plugins.h"
#include "support/test_runner.h"

#include <QTimer>
#include <thread>

namespace {

struct TOneText : TTextSource
{
    TOneText() { SetTextSource(this); }
    ~TOneText() override { SetTextSource(nullptr); }
    int FindTextId(const QString&) const override { return 1; }
    QString GetText(const QString&, int) const override { return "Translated"; }
};

}  // namespace

// The sanitizer finds what is not given back.
class TApiLibraryTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<TTestPlugins> m_test;

    static const ApiExportRecordW& Wide() { return GetRegisteredApi()->wide; }
    static TWideBuffer List(const QStringList& texts) { return WideListToNullBasedString(texts); }
    static QString Value(char16_t* record, const QString& field)
    {
        const QString value = record ? RecordFromWidePairs(record).GetValue(field) : "none";
        Wide().FreeRecord(record);
        return value;
    }

private slots:
    void init()
    {
        m_test = std::make_unique<TTestPlugins>(QStringList());
        m_test->Start();
    }
    void cleanup()
    {
        m_test.reset();
        QCOMPARE(GetRegisteredApi(), nullptr);
    }

    void KeepsWhatTheViewerRegisters();
    void ReadsAndWritesRows();
    void AnswersOnlyTheThreadOfTheWindows();
    void AnErrorEndsTheTransactionsOfItsPlugin();
    void HoldsTheUserBackDuringATransaction();
    void ReadsNarrowRows();
    void ForgetsQueriesWithTheirDatabase();
    void WritesNamesAndValuesAsTheDatabaseDoes();
    void ReadsAndWritesSettings_data();
    void ReadsAndWritesSettings();
    void StoresListsAndRawValues();
};

void TApiLibraryTest::KeepsWhatTheViewerRegisters()
{
    const ArvApi& api = *GetRegisteredApi();
    QVERIFY(api.getConfig && api.translate && api.translateW && api.addMenu);
    QCOMPARE(api.mainWindow, &m_test->form);
    QCOMPARE(api.ansi.size, sizeof(ApiExportRecord));
    QCOMPARE(api.wide.size, sizeof(ApiExportRecordW));
    // Every slot but the unused ones has its function.
    const auto countEmpty = [](const auto& record) {
        const auto* entries = reinterpret_cast<const quintptr*>(&record);
        return std::count(entries, entries + sizeof(record) / sizeof(*entries), quintptr(0));
    };
    QCOMPARE(countEmpty(api.ansi), 7);
    QCOMPARE(countEmpty(api.wide), 3);
}

void TApiLibraryTest::ReadsAndWritesRows()
{
    const TWideBuffer names = List({"M_MATNR", "M_VER"});
    const TWideBuffer screw = List({"4711", "A"});
    const TWideBuffer nothing = List({"none", "A"});
    QVERIFY(Wide().RecordExists(u"MAT", names.get(), screw.get()));
    QCOMPARE(Wide().ReadRecord(u"MAT", names.get(), nothing.get()), nullptr);
    char16_t** rows = Wide().ReadRecords(u"MAT", names.get(), nothing.get());
    QCOMPARE(rows[0], nullptr);
    Wide().FreeRecords(rows);
    rows = Wide().ReadAllRecords(u"MAT");
    QVERIFY(rows[0] && rows[1]);
    Wide().FreeRecords(rows);

    const TWideBuffer row = List({"M_MATNR", "Ω", "M_VER", "A"});
    Wide().InsertRecord(u"MAT", row.get());
    const TWideBuffer change = List({"M_TEXTNR", "17"});
    Wide().UpdateRecord(u"MAT", names.get(), List({"Ω", "A"}).get(), change.get());
    QCOMPARE(Value(Wide().ReadRecord(u"MAT", names.get(), List({"Ω", "A"}).get()), "M_TEXTNR"), "17");
    Wide().DeleteRecords(u"MAT", names.get(), List({"Ω", "A"}).get());
    QVERIFY(!Wide().RecordExists(u"MAT", names.get(), List({"Ω", "A"}).get()));

    QVERIFY_EXCEPTION_THROWN(Wide().ReadAllRecords(u"NOWHERE"), NqException);
    QVERIFY_EXCEPTION_THROWN(Wide().CreateTable(u"NOWHERE"), NqException);
    const TOneText text;
    try {
        Wide().ReadRecords(u"MAT", names.get(), List({"4711"}).get());
        QFAIL("the second value is missing");
    } catch (const std::exception& error) {  // the plug-in can't translate it
        QCOMPARE(error.what(), "Translated");
    }
    QVERIFY_EXCEPTION_THROWN(Wide().ReadRecords(u"MAT", u"M_MATNR", screw.get()), NqException);
}

// Two threads at one database end the program at some later time.
void TApiLibraryTest::AnswersOnlyTheThreadOfTheWindows()
{
    QTest::ignoreMessage(QtWarningMsg, QRegularExpression("the database in a thread"));
    QTest::ignoreMessage(QtWarningMsg, QRegularExpression("the database in a thread"));
    QTest::ignoreMessage(QtWarningMsg, QRegularExpression("getConfig in a thread"));
    std::thread([] {
        QCOMPARE(Wide().OpenTable(u"MAT", u""), 0);
        char16_t** rows = Wide().ReadAllRecords(u"MAT");
        QCOMPARE(rows[0], nullptr);
        Wide().FreeRecords(rows);
        char count[ARV_LONG_TEXT] = "1";
        GetRegisteredApi()->getConfig(ARV_IS_HOST_MODE, "", count, count);
        QCOMPARE(count[0], '\0');
    }).join();
}

void TApiLibraryTest::AnErrorEndsTheTransactionsOfItsPlugin()
{
    TPluginFailures failures;
    m_test->dbs.StartTransaction();
    const auto fail = [] {
        Wide().StartTransaction();
        throw std::runtime_error("half done");
    };
    QVERIFY_THROWS_EXCEPTION(NqException, TPlugin({}, failures).Run(fail));
    QCOMPARE(m_test->dbs.GetTransactionCount(), 1);
    m_test->dbs.Rollback();
}

// What the user does meanwhile would be lost with it.
void TApiLibraryTest::HoldsTheUserBackDuringATransaction()
{
    TPluginFailures failures;
    QTest::ignoreMessage(QtWarningMsg, QRegularExpression("hasn't ended its transaction"));
    TPlugin({}, failures).Run([] { Wide().StartTransaction(); });
    QCOMPARE(m_test->dbs.GetTransactionCount(), 0);
    QVERIFY(!TForeignCall::IsHoldingBack());
    QTest::ignoreMessage(QtWarningMsg, QRegularExpression("hasn't ended its transaction"));
    QTimer::singleShot(0, [&] {
        Wide().StartTransaction();
        QTest::qWait(200);  // for a server
        QCOMPARE(m_test->dbs.GetTransactionCount(), 1);
        QVERIFY(TForeignCall::IsHoldingBack());
    });
    QTRY_COMPARE(m_test->dbs.GetTransactionCount(), 1);
    QTRY_COMPARE(m_test->dbs.GetTransactionCount(), 0);
    QVERIFY(!TForeignCall::IsHoldingBack());
}

void TApiLibraryTest::ReadsNarrowRows()
{
    const ApiExportRecord& narrow = GetRegisteredApi()->ansi;
    const TAnsiBuffer names = ListToNullBasedString({"M_MATNR"});
    char** rows = narrow.ReadRecords("MAT", names.get(), ListToNullBasedString({"4711"}).get());
    QVERIFY(rows[0] && !rows[1]);
    QCOMPARE(RecordFromAnsiPairs(rows[0]).GetValue("M_VER"), "A");
    narrow.FreeRecords(rows);
    int32_t type = 0, length = 0;
    QVERIFY(narrow.GetFieldInfo("MAT", "M_MATNR", &type, &length));
    QVERIFY(length > 0);
    QVERIFY(!narrow.GetFieldInfo("MAT", "NOWHERE", &type, &length));
}

void TApiLibraryTest::ForgetsQueriesWithTheirDatabase()
{
    const TWideBuffer order = List({"M_MATNR"});
    const int32_t first = Wide().OpenTable(u"MAT", order.get());
    const int32_t limited = Wide().OpenTableLimited(u"MAT", order.get(), 2);
    QCOMPARE(Wide().GetQueryRecordCount(limited), 2);
    QCOMPARE(Value(Wide().ReadQueryRecord(first), "M_MATNR"), "4711");
    Wide().Next(first);
    char16_t* number = Wide().ReadQueryField(first, u"M_MATNR");
    QCOMPARE(QStringView(number), u"4712");
    Wide().FreeText(number);
    Wide().CloseQuery(limited);
    QVERIFY_EXCEPTION_THROWN(Wide().Eof(limited), NqException);

    m_test->dbs.ConnectEventsEnabled = false;
    TPluginFailures failures;
    TPlugin plugin({}, failures);
    plugin.isWide = true;
    plugin.GetWideInterface().ConfirmOrderAction = [](const char16_t*, int) -> ArvBool {
        Wide().SetConnected(0);
        return 1;
    };
    QTest::ignoreMessage(QtWarningMsg, QRegularExpression("SetConnected before it has answered"));
    plugin.AskOrThrow(&ArvWideTable::ConfirmOrderAction, QString("1"), 1);
    QVERIFY(Wide().IsConnected());  // the order list goes on with it
    Wide().SetConnected(0);
    QVERIFY_EXCEPTION_THROWN(Wide().Next(first), NqException);
    Wide().SetConnected(-1);
    QVERIFY_EXCEPTION_THROWN(Wide().Next(first), NqException);
}

void TApiLibraryTest::WritesNamesAndValuesAsTheDatabaseDoes()
{
    char16_t buffer[8];
    QCOMPARE(Wide().ToLowerCase(u"M_MATNR", buffer, 8), 7);
    QCOMPARE(QStringView(buffer), u"m_matnr");
    m_test->dbs.SetLogin({"me", "Passwort"});
    QCOMPARE(Wide().GetPassword(buffer, 4), 8);
    QCOMPARE(QStringView(buffer), u"Pas");
    QVERIFY(Wide().IsNativeDatabaseType());
    char16_t text[] = u"0123456789012345678901234567890123456789";
    Wide().TruncateToFieldLength(text, u"MAT", u"M_VER", 0);
    QVERIFY(QStringView(text).size() < 40 && QStringView(text).endsWith(u'9'));
    Wide().TruncateToFieldLength(nullptr, u"MAT", u"M_VER", 0);  // what ReadQueryField gives for an empty one
}

void TApiLibraryTest::ReadsAndWritesSettings_data()
{
    QTest::addColumn<int>("command");
    QTest::addColumn<QString>("value");
    QTest::addColumn<int>("result");
    QTest::addColumn<QString>("answer");
    const auto row = [](const char* name, int command, const QString& value, int result,
                        const QString& answer) {
        QTest::newRow(name) << command << value << result << answer;
    };
    row("a missing text", 1, "Vorgabe", 7, "Vorgabe");
    row("in UTF-8", 101, "Größe", 7, "Größe");
    row("a missing flag", 5, "J", 0, "1");
    row("a missing number", 9, "12", 0, "12");
    row("no number", 9, "zwölf", 0, "0");
    row("a missing key", 22, "", 0, "");
    row("the files are open", 27, "", 0, "1");
    row("a host", 18, "", 0, "0");
    row("nothing stored", 125, "1", 0, "before");
    row("an unknown command", 99, "", 0, "");
}

void TApiLibraryTest::ReadsAndWritesSettings()
{
    QFETCH(const int, command);
    QFETCH(const QString, value);
    std::vector<char> argument(ARV_LONG_TEXT), buffer(ARV_LONG_TEXT);
    const bool isUtf8 = command > 100;
    CopyToCharBuffer(isUtf8 ? WideToUtf8(value) : WideToCp1252(value), argument.data(), ARV_LONG_TEXT);
    CopyToCharBuffer("before", buffer.data(), ARV_LONG_TEXT);
    QTEST(GetRegisteredApi()->getConfig(command, "TEST\\Missing", argument.data(), buffer.data()), "result");
    QTEST(isUtf8 ? Utf8ToWide(buffer.data()) : Cp1252ToWide(buffer.data()), "answer");
}

void TApiLibraryTest::StoresListsAndRawValues()
{
    std::vector<char> value(ARV_LONG_TEXT), buffer(ARV_LONG_TEXT);
    const auto call = [&](int command, const char* key, QByteArrayView argument, QByteArrayView text = {}) {
        CopyToCharBuffer(argument, value.data(), ARV_LONG_TEXT);
        CopyToCharBuffer(text, buffer.data(), ARV_LONG_TEXT);
        return GetRegisteredApi()->getConfig(command, key, value.data(), buffer.data());
    };
    call(ARV_WRITE_LIST, "TEST\\List", QByteArrayView("sone\0stwo\0", 10));
    call(ARV_READ_LIST, "TEST\\List", {});
    QCOMPARE(NullBasedStringToList(buffer.data()), QStringList({"one", "two"}));
    call(ARV_WRITE_SUB_KEYS, "TEST", QByteArrayView("sA\0sB\0", 6));
    QCOMPARE(m_test->config.ReadSubKeyNames("TEST"), QStringList({"A", "B"}));

    call(ARV_WRITE_RAW, "TEST\\A", "105", "42");  // the code of "i"
    QCOMPARE(m_test->config.ReadInteger("TEST\\A"), 42);
    QCOMPARE(call(ARV_READ_RAW, "TEST\\A", "0"), 1);
    QCOMPARE(QByteArrayView(value.data()), "105");
    QCOMPARE(QByteArrayView(buffer.data()), "42");
    QCOMPARE(call(ARV_READ_RAW, "TEST\\A", "x", "before"), 0);
    QCOMPARE(QByteArrayView(buffer.data()), "before");

    call(ARV_WRITE_ATTRIBUTE + 100, "TEST\\A", "Name", "Größe");
    call(ARV_READ_ATTRIBUTES, "TEST\\A", {});
    QCOMPARE(NullBasedStringToList(buffer.data(), true), QStringList("Name|Größe"));
    QCOMPARE(call(ARV_PATH_HAS_ATTRIBUTE, "TEST\\A\\Below", "Name", "Größe"), 1);
}

ORVANE_TEST(TApiLibraryTest)
#include "api_library_test.moc"
