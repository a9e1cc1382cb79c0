/*
 * Follows an update from its row in update.txt to the folder it is installed from. TArvUpdates
 * reads the list and settles dates and numbers; the other functions compare it with what the
 * configuration and the database know as installed, leave out what is older, add what has to come
 * again, and plan folders and archives. Tests that need such a state build it in a TUpdateFixture
 * before the call they check. Scripted prompts get their answers beforehand and collect the texts
 * shown, so an empty TakeTexts() means that nobody was asked.
 */
#include "updates/installed_updates.h"
#include "updates/update_files.h"

#include "database/database_keys.h"
#include "database/last_prices.h"
#include "foundation/system/errors.h"
#include "foundation/text/dates.h"
#include "support/scripted_prompts.h"
#include "support/test_runner.h"
#include "update_fixture.h"

// The folder is deleted on return, so Folder of the result names one that is gone. The items have
// been read by then, and they are what the callers use.
static TArvUpdates ReadList(const QByteArray& text)
{
    const QTemporaryDir folder;
    WriteTextToFile(folder.filePath("update.txt"), text);
    TArvUpdates updates;
    updates.Folder = folder.path();
    updates.LoadFromFile();
    return updates;
}

static QStringList NumbersOf(const TArvUpdates& updates)
{
    QStringList numbers;
    for (const TArvUpdateItem& update : updates.Items)
        numbers += update.Number;
    return numbers;
}

class TUpdateFilesTest : public QObject
{
    Q_OBJECT

private slots:
    void AnArchiveOfPagesIsNoWebPage()
    {
        const QTemporaryDir folder;
        const QString file = folder.filePath("update_1.zip");
        const QByteArray page = "<!DOCTYPE html><html><body>Login</body></html>";
        WriteTextToFile(file, page);
        QVERIFY(IsWebPage(file));
        // The length is given because the zeros would otherwise end the array after five bytes.
        // The signature at the front marks a zip archive, and it has to outweigh the HTML that
        // stands readable further on.
        WriteTextToFile(file, QByteArray("PK\3\4\x14\0\0\0", 8) + "manual.html" + page);  // not packed
        QVERIFY(!IsWebPage(file));
    }

    void TheListIsReadAsItsColumnsSay()
    {
        const QTemporaryDir folder;
        TArvUpdates updates;
        updates.Folder = folder.path();
        // There is no update.txt yet. That gives an empty list and no exception.
        updates.LoadFromFile();
        QCOMPARE(updates.Count(), 0);
        // The rows differ on purpose: a byte order mark, a tab within quotes, a first row that
        // ends before the column Art, a date with day 00, and one in German notation.
        WriteTextToFile(folder.filePath("update.txt"), "\xEF\xBB\xBFNr\tCD\tDatum\tText\tZip\tDa\tArt\r\n"
                                                       "12\tPUMP\t20070531\t\"Neue\tTeile\"\t\tJa\r\n"
                                                       "7\tPUMP\t20070500\tPreise\t\tx\tP\r\n"
                                                       "K1\tPUMP\t31.12.2008\tWissen\tk.zip\tNein\tK\r\n");
        updates.LoadFromFile(QLocale(QLocale::German));
        QCOMPARE(updates.Count(), 3);
        const TArvUpdateItem& data = updates.GetItem(0);
        QCOMPARE(data.Date.date(), QDate(2007, 5, 31));
        QCOMPARE(data.Description, "Neue\tTeile");
        // The Zip cell is empty, so the name is made from the number. The row has no Art either,
        // which makes it data.
        QCOMPARE(data.GetZipName(), "update_12.zip");
        QVERIFY(data.Kind == TUpdateKind::Data);
        QVERIFY(data.Available && updates.GetItem(1).Available && !updates.GetItem(2).Available);
        // 20070500 is no date, so the row shows today's.
        QCOMPARE(updates.GetItem(1).Date.date(), QDate::currentDate());
        // For prices no archive name is made up, unlike for the data row above.
        QCOMPARE(updates.GetItem(1).GetZipName(), "");
        QCOMPARE(updates.GetItem(2).Date.date(), QDate(2008, 12, 31));
        // A number identifies an update only together with its kind, and it is compared as text:
        // "07" doesn't find "7".
        QCOMPARE(updates.IndexOfNumber("7", TUpdateKind::Prices), 1);
        QCOMPARE(updates.IndexOfNumber("7", TUpdateKind::Data), -1);
        QCOMPARE(updates.IndexOfNumber("07", TUpdateKind::Prices), -1);
    }

    void TheListMayBeWrittenInOtherWays()
    {
        const QTemporaryDir folder;
        TArvUpdates updates;
        updates.Folder = folder.path();
        // Fourteen spellings of one day, each read under two locales. 30 can't be a month, so the
        // order of day and month is never in doubt here; the two lists below are about that.
        for (const QByteArray date :
             {"30.12.26", "2026-12-30", "30/12/2026", "30.12.2026", "30.12.26 08:15", "30-12-2026",
              "2026/12/30", "30. 12. 2026", "2026-12-30T08:15:00", "20261230 08:15", "30-Dec-26",
              "Mi, 30. Dezember 2026", "Dec 30th, 2026 08:15", "30 décembre 2026"})
            for (const QLocale& locale : {QLocale("de_DE"), QLocale("en_GB")}) {
                WriteTextToFile(folder.filePath("update.txt"), "Nr;CD;Datum;Text;Zip;Da;Art\r\n12;PUMP;" +
                                                                   date + ";\"Neu; gut\";a.zip;j;p\r\n");
                updates.LoadFromFile(locale);
                const TArvUpdateItem& prices = updates.GetItem(0);
                QVERIFY(prices.Kind == TUpdateKind::Prices && prices.Available);
                QCOMPARE(prices.Description, "Neu; gut");
                QCOMPARE(prices.KnownDate(), QDate(2026, 12, 30));
            }
        WriteTextToFile(folder.filePath("update.txt"), "Nr;CD;Datum;Text;Zip;Da;Art\r\n"
                                                       "2;PUMP;18/01/2027;;b.zip;j;p\r\n"
                                                       "1;PUMP;05/01/2027;;a.zip;j;p\r\n");
        // 05/01 alone could be 5 January or 1 May. 18/01 in the other row can only have the day
        // first, and this decides for the whole column, against the American locale.
        updates.LoadFromFile(QLocale("en_US"));
        QCOMPARE(updates.GetItem(1).KnownDate(), QDate(2027, 1, 5));
        WriteTextToFile(folder.filePath("update.txt"), "Nr;CD;Datum;Text;Zip;Da;Art\r\n"
                                                       "2;PUMP;1/18/2027;;b.zip;j;p\r\n"
                                                       "1;PUMP;1/5/2027;;a.zip;j;p\r\n");
        // The reverse: 1/18 can only have the month first, so 1/5 is 5 January although a German
        // locale would put the day first.
        updates.LoadFromFile(QLocale("de_DE"));
        QCOMPARE(updates.GetItem(1).KnownDate(), QDate(2027, 1, 5));
    }

    // Each price list: number, month and day of its date, and the year where it isn't 2021
    void ListsOfJanuaryMayHaveLastYearsNumber_data()
    {
        // The name of each row is also its input, so it must keep to the form above, with single
        // spaces between the lists. inOrder holds the numbers as they stand after sorting by
        // KnownDate.
        QTest::addColumn<QString>("inOrder");
        // As written, number 2 would be a year older than number 1. It follows 1 by number and by
        // day, so its 2020 has to be read as 2021.
        QTest::newRow("2:0105/2020 1:0104") << "1 2";
        QTest::newRow("1:0104 2:0105/2020 3:0118/2020 4:0201") << "1 2 3 4";
        // Here nothing is dated 2021. December's 12 shows that 13 and 14, dated January 2020,
        // belong to the January after it.
        QTest::newRow("12:1214/2020 13:0104/2020 14:0105/2020") << "12 13 14";
        QTest::newRow("2021-01:0104 2021-01a:0105/2020 2021-02:0118/2020") << "2021-01 2021-01a 2021-02";
        QTest::newRow("2021-01:0201 2021-02:0121") << "2021-01 2021-02";   // valid from February
        QTest::newRow("11:0101 12:1105/2020 13:1205/2020") << "11 12 13";  // valid from January
        // 12 counts as a correction of 11 and moves up to 1 January 2021. 13 is dated before 12,
        // keeps its 5 November 2020 and so comes first.
        QTest::newRow("11:0101 12:1205/2020 13:1105/2020") << "13 11 12";  // the last one was late
        QTest::newRow("20201214:1214/2020 20210105:0105/2020") << "20201214 20210105";
        QTest::newRow("2021-01:0104/2020 2020-12:1201/2020") << "2020-12 2021-01";
        QTest::newRow("2021-01:1215/2020 2020-12:1201/2020") << "2020-12 2021-01";
        // numbers that begin anew
        QTest::newRow("1:0104 2:0120/2020 3:0210/2020") << "2 3 1";
        // The year must not be corrected here: the second 5 is the list of January 2021, so the
        // first one really is from 2020.
        QTest::newRow("5:0104/2020 6:0120/2020 5:0104") << "5 6 5";
        // 47 and 1 don't continue each other, so 47 keeps its January 2020.
        QTest::newRow("47:0110/2020 1:0104") << "47 1";
    }
    void ListsOfJanuaryMayHaveLastYearsNumber()
    {
        QFETCH(QString, inOrder);
        QByteArray text = "Nr\tCD\tDatum\tText\tZip\tDa\tArt\r\n";
        for (const QByteArray& list : QByteArray(QTest::currentDataTag()).split(' ')) {
            const QByteArray date = list.split(':')[1];
            // "2:0105/2020" gives number 2 with the date 20200105, and "1:0104" gives number 1
            // with 20210104.
            text += list.split(':')[0] + "\tPUMP\t" + (date.contains('/') ? date.last(4) : "2021") +
                    date.first(4) + "\t\ta.zip\tJ\tP\r\n";
        }
        TArvUpdates updates = ReadList(text);
        // Corrections can have the same KnownDate as their list. A stable sort leaves those in the
        // order of the file, which the expected results rely on.
        std::ranges::stable_sort(updates.Items, {}, &TArvUpdateItem::KnownDate);
        QCOMPARE(NumbersOf(updates).join(u' '), inOrder);
    }

    void NumbersThatBecameMonthsStayInOrder()
    {
        // Jan 27 and Mrz 27 are read as month and year and become 2027-01 and 2027-03, which sort
        // correctly as text. Jan27b has a letter too many and MA is no month, so both stay as they
        // are.
        const TArvUpdates updates = ReadList("Nr;CD;Datum;Text;Zip;Da;Art\r\n"
                                             "Jan 27;PUMP;;;;j\r\nMrz 27;PUMP;;;;j\r\n"
                                             "Jan27b;PUMP;;;;j\r\nMA 27;PUMP;;;;j\r\n");
        QCOMPARE(NumbersOf(updates), QStringList({"2027-01", "2027-03", "Jan27b", "MA 27"}));
    }

    void RowsNeedNoHeading()
    {
        // The first line is a row already and must not be taken for a heading. The blank lines and
        // the one of nothing but tabs give no items.
        const TArvUpdates updates = ReadList("2\tPUMP\t20210118\t\tb.zip\tJ\tP\r\n"
                                             "\r\n\t\t\t\t\t\t\r\n"
                                             "1\tPUMP\t20210105\t\ta.zip\tJ\tP\r\n\r\n");
        QCOMPARE(updates.Count(), 2);
    }

    void ACorrectionIsNoOlderThanItsPriceList()
    {
        // 2 and 3 have higher numbers than list 1 but earlier dates, so they count as its
        // corrections and get its 1 February as KnownDate. 12 and the lower 2 also have higher
        // numbers, but their dates of 2026 are left alone.
        TArvUpdates updates = ReadList("Nr\tCD\tDatum\tText\tZip\tDa\tArt\r\n"
                                       "3\tPUMP\t20270125\tand once more\tc.zip\tJ\tP\r\n"
                                       "2\tPUMP\t20270121\tcorrected\tb.zip\tJ\tP\r\n"
                                       "1\tPUMP\t20270201\tvalid from February\ta.zip\tJ\tP\r\n"
                                       "12\tPUMP\t20261210\tof the edition before\td.zip\tJ\tP\r\n"
                                       "2\tPUMP\t20260710\tof the edition before\te.zip\tJ\tP\r\n");
        QList<QDate> dates;
        for (const TArvUpdateItem& update : updates.Items)
            dates += update.KnownDate();
        const QDate valid(2027, 2, 1);
        QCOMPARE(dates, QList<QDate>({valid, valid, valid, {2026, 12, 10}, {2026, 7, 10}}));
        QCOMPARE(updates.GetItem(1).Date.date(), QDate(2027, 1, 21));  // shown as it is
        // Number 2 occurs twice, but with different dates, so it isn't reported. The copy added
        // below agrees in its date as well, and is.
        QCOMPARE(updates.FindRepeatedNumbers(), QStringList());

        updates.Items.push_back(updates.GetItem(1));
        QCOMPARE(updates.FindRepeatedNumbers(), QStringList("2"));
    }

    void UpdatesFollowThoseThatAreInstalled_data()
    {
        QTest::addColumn<QStringList>("installed");
        QTest::addColumn<QStringList>("chosen");
        QTest::addColumn<bool>("mayFollow");
        // 6 could follow 5, but one update that is too old is enough to refuse the whole choice.
        QTest::newRow("an older one") << QStringList({"4", "5"}) << QStringList({"3", "6"}) << false;
        // Numbers may be missing between the installed and the chosen ones, and the choice needn't
        // be in order.
        QTest::newRow("gaps") << QStringList("5") << QStringList({"9", "7"}) << true;
        // Compared as text, "10" and "11" would come before "9".
        QTest::newRow("by value") << QStringList("9") << QStringList({"11", "10"}) << true;
        QTest::newRow("twice") << QStringList("5") << QStringList({"7", "7"}) << false;
        QTest::newRow("first") << QStringList() << QStringList("3") << true;
        QTest::newRow("no number") << QStringList() << QStringList("x") << false;
        QTest::newRow("nothing") << QStringList("5") << QStringList() << false;
        // Number 2 is built as prices below. The installed 5 is data, and each kind is only
        // compared with its own.
        QTest::newRow("prices behind newer data") << QStringList("5") << QStringList({"2", "6"}) << true;
        QTest::newRow("those of another catalogue") << QStringList({"40", "50"}) << QStringList("3") << true;
    }
    void UpdatesFollowThoseThatAreInstalled()
    {
        QFETCH(QStringList, installed);
        QFETCH(QStringList, chosen);
        QFETCH(bool, mayFollow);
        TUpdateFixture fixture;
        fixture.config.Write(keys::InstalledUpdates, installed);
        fixture.config.Write(keys::CatalogIdentifier, "P/80");
        TArvUpdates updates;
        // 50 belongs to another catalogue. When it is among the installed numbers, the whole list
        // is taken for that catalogue's and emptied, 40 included, so that 3 can follow. 5 belongs
        // to this one, because p/80 and P/80 are the same without regard to case.
        updates.Items = {{.Number = "50", .CdId = "OTHER"}, {.Number = "5", .CdId = "p/80"}};
        QList<TArvUpdateItem> items;
        for (const QString& number : chosen)
            items += {.Number = number,
                      .CdId = {},
                      .Kind = number == "2" ? TUpdateKind::Prices : TUpdateKind::Data};
        QCOMPARE(CheckUpdateOrder(fixture.config, updates, items), mayFollow);
        QCOMPARE(fixture.Installed().isEmpty(), installed.isEmpty() || installed.contains("50"));
    }

    void StoredListsTellDataFromPrices()
    {
        TUpdateFixture fixture;
        const TArvUpdateItem data = {.Number = "1", .CdId = {}};
        const TArvUpdateItem prices = {.Number = "1", .CdId = {}, .Kind = TUpdateKind::Prices};
        TArvUpdates updates;
        updates.Items = {data, {.Number = "2", .CdId = {}, .Kind = TUpdateKind::Prices}};
        // The old list holds bare numbers. The rows decide their kind: 2 is listed as prices and
        // moves there, while 1 is listed as data and stays.
        fixture.config.Write(keys::InstalledUpdates, {"1", "2"});  // as older programs left it
        FindPricesInOldList(fixture.config, updates);
        QVERIFY(ReadInstalledUpdates(fixture.config).Contains(data));
        QVERIFY(ReadInstalledUpdates(fixture.config).Contains(updates.Items[1]));
        QVERIFY(!ReadInstalledUpdates(fixture.config).Contains(prices));
        MarkUpdateDone(fixture.config, fixture.dbs,
                       {.number = "1", .folder = {}, .kind = TUpdateKind::Prices});
        QVERIFY(ReadInstalledUpdates(fixture.config).Contains(data));
        QVERIFY(ReadInstalledUpdates(fixture.config).Contains(prices));
        // Both price lists have numbers above 0 and are forgotten. Data 1 stays, although its
        // number is above 0 too.
        ForgetNewerUpdates(fixture.config, "0", true);
        QCOMPARE(fixture.Installed(), "1");
        QVERIFY(ReadInstalledUpdates(fixture.config).Contains(data));
    }

    void ANumberMayBeUsedAgain_data()
    {
        QTest::addColumn<QByteArray>("row");  // in January, when 1 to 12 are installed
        QTest::addColumn<bool>("isOffered");
        QTest::addColumn<int>("year");
        QTest::newRow("as it was") << QByteArray("1\t20260105\tJanuar 2026\ta1.zip") << false << 2026;
        // Installed as 02. Spreadsheets drop such zeros, and the row is still the same update.
        QTest::newRow("zeros lost") << QByteArray("2\t20260205\tFebruar 2026\ta2.zip") << false << 2026;
        // Text and archive have changed, but number and date are the same, so this is no new list.
        QTest::newRow("tidied") << QByteArray("1\t20260105\tJanuary\tprices.zip") << false << 2026;
        QTest::newRow("next year") << QByteArray("1\t20270104\tJanuar 2027\tb1.zip") << true << 2027;
        QTest::newRow("last year's date") << QByteArray("1\t20260104\tJanuar 2027\tb1.zip") << true << 2027;
        // The archive has the name of last year's, yet the other date and text are enough to make
        // it a new list.
        QTest::newRow("same archive") << QByteArray("1\t20260104\tJanuar 2027\ta1.zip") << true << 2027;
        // A new list whose date is left as it is: it is offered, but stays in 2026.
        QTest::newRow("February") << QByteArray("2\t20260201\tFebruar 2027\tb2.zip") << true << 2026;
        QTest::newRow("the next") << QByteArray("13\t20260104\tJanuar 2027\ta13.zip") << true << 2027;
    }
    void ANumberMayBeUsedAgain()
    {
        QFETCH(QByteArray, row);
        QFETCH(bool, isOffered);
        QFETCH(int, year);
        TUpdateFixture fixture;
        // Writes each row twice, first as prices and then as data, and puts the catalogue's
        // identifier in as the second cell. That is why GetItem(0) is the prices and GetItem(1)
        // the data further down.
        const auto readList = [&](const QList<QByteArray>& rows) {
            QByteArray text;
            for (const QByteArray& cells : rows)
                for (const char* kind : {"P", "D"})
                    text += QByteArray(cells).replace(
                                cells.indexOf('\t'), 1,
                                '\t' + fixture.config.GetCatalogIdentifier().toLatin1() + '\t') +
                            "\tJ\t" + kind + '\n';
            return ReadList(text);
        };
        TArvUpdates updates =
            readList({"1\t20260105\tJanuar 2026\ta1.zip", "02\t20260205\tFebruar 2026\ta2.zip",
                      "12\t20261205\tDezember 2026\ta12.zip"});
        for (const TArvUpdateItem& update : updates.Items)
            MarkUpdateDone(
                fixture.config, fixture.dbs,
                {.number = update.Number, .folder = {}, .kind = update.Kind, .date = update.KnownDate()});
        // Keeps the rows as they were at installation. The next list is compared with them, which
        // is how a number that is used again can be told from the one installed.
        NoteRowsOfInstalled(fixture.config, updates);

        updates = readList({row});
        // The years are corrected first, so that the steps behind it work with the dates the rows
        // are meant to have: 4 January 2026 has become 2027 by then.
        CorrectYears(fixture.config, updates);
        ForgetPricesOfEarlierList(fixture.config, updates);
        const TArvUpdateItem &prices = updates.GetItem(0), &data = updates.GetItem(1);
        QCOMPARE(!ReadInstalledUpdates(fixture.config).Contains(prices), isOffered);
        QCOMPARE(prices.Date.date().year(), year);
        // Prices can start again at 1, data can't: its number counts as installed, so a new row
        // under it is refused and made unavailable. 13 wasn't installed and stays available.
        const bool isTaken = isOffered && data.Number != "13";
        QCOMPARE(RefuseTakenNumbers(fixture.config, updates),
                 isTaken ? QStringList(data.Number) : QStringList());
        QCOMPARE(data.Available, !isTaken);
    }

    // Those of last year may still be offered. They would undo it.
    void APriceListWithAUsedNumberComesAlone()
    {
        TUpdateFixture fixture;
        TArvUpdates updates;
        for (const int month : {1, 2})
            updates.Items.push_back({.Number = QString::number(month),
                                     .CdId = fixture.config.GetCatalogIdentifier(),
                                     .Date = QDate(2026, month, 5).startOfDay(),
                                     .Description = "2026",
                                     .Available = true,
                                     .Kind = TUpdateKind::Prices});
        WriteInstalledUpdates(fixture.config, {{}, {"1", "2"}});
        NoteRowsOfInstalled(fixture.config, updates);
        TArvUpdateItem next = updates.Items[0];
        // The new list 1 is dated 4 January 2026, a day before the installed 1. Going by dates
        // alone, the installed 1 and 2 would both have to come again behind it; the single result
        // shows that they don't.
        next.Date = next.Date.addDays(-1);
        next.Description = "2027";
        updates.Items.push_back(next);
        QCOMPARE(FindUpdatesToInstall(fixture.dbs, updates, {next}).size(), 1);
    }

    void InstalledUpdatesComeAgainBehindOlderOnes_data()
    {
        QTest::addColumn<QString>("chosen");
        QTest::addColumn<QString>("installed");
        QTest::addColumn<QString>("all");
        // The lowest number chosen is 3. The installed 7 and 12 lie above it and come again behind
        // the choice, in order; 1 lies below it and doesn't.
        QTest::newRow("between and behind") << "3D 10D"
                                            << "1D 7D 12D"
                                            << "3D 10D 7D 12D";
        // 7P is above 5P and comes again. 9D is below 10D, and the chosen 5P has no bearing on it,
        // as prices are compared with prices.
        QTest::newRow("each kind for itself") << "10D 5P"
                                              << "3P 7P 9D"
                                              << "10D 5P 7P";
    }
    void InstalledUpdatesComeAgainBehindOlderOnes()
    {
        QFETCH(QString, chosen);
        QFETCH(QString, installed);
        QFETCH(QString, all);
        TUpdateFixture fixture;
        // "10D" is data with number 10, "5P" prices with number 5. The items have no date, so only
        // the numbers can put them in order.
        const auto read = [&](const QString& texts) {
            QList<TArvUpdateItem> updates;
            for (const QString& text : texts.split(u' '))
                updates += {.Number = text.chopped(1),
                            .CdId = fixture.config.GetCatalogIdentifier(),
                            .hasDate = false,
                            .Available = true,
                            .Kind = text.endsWith(u'P') ? TUpdateKind::Prices : TUpdateKind::Data};
            return updates;
        };
        const auto numbersOf = [](const QList<TArvUpdateItem>& updates) {
            QStringList numbers;
            for (const TArvUpdateItem& update : updates)
                numbers += update.Number;
            return numbers;
        };
        for (const TArvUpdateItem& update : read(installed))
            MarkUpdateDone(fixture.config, fixture.dbs,
                           {.number = update.Number, .folder = {}, .kind = update.Kind});
        const QList<TArvUpdateItem> listed = read(chosen + u' ' + installed);
        TArvUpdates updates;
        updates.Items = {listed.begin(), listed.end()};
        QCOMPARE(numbersOf(FindUpdatesToInstall(fixture.dbs, updates, read(chosen))), numbersOf(read(all)));
    }

    void NewerDataOfOtherUsersCountToo()
    {
        TUpdateFixture fixture;
        fixture.config.Write(keys::UpdatesMainDatabase, true);
        // This update really goes into the main database. Once the configuration forgets it below,
        // only the database can tell that 10 is installed.
        const TChosenUpdate update = fixture.MakeUpdate("10", [](TArvDbs& rows) {
            rows.InsertRecord(KATALOG, TUpdateFixture::Position("00005", "4711"));
        });
        QVERIFY(TUpdateImports(fixture.config, fixture.dbs).ImportDataUpdates({update}));
        fixture.config.Write(keys::InstalledUpdates, {});  // as another user has it
        TArvUpdates updates;
        for (const QString& number : QStringList{"9", "10"})
            updates.Items.push_back({.Number = number, .CdId = fixture.config.GetCatalogIdentifier()});
        const TArvUpdateItem older = updates.Items[0];
        const TArvUpdateItem newer = updates.Items[1];
        TScriptedPrompts prompts;
        prompts.Answer(PromptNo);
        QVERIFY(LeaveOutOlder(fixture.dbs, updates, {older}).isEmpty());
        // 10 is chosen as well and is installed behind 9, so nothing older remains in the end and
        // no question is asked. The one text counted below belongs to the call before.
        QVERIFY(!LeaveOutOlder(fixture.dbs, updates, {older, newer}).isEmpty());
        QCOMPARE(prompts.TakeTexts().size(), 1);
    }

    void NewerPricesCountAlsoWhenTheSourceDoesNotKnowThem()
    {
        TUpdateFixture fixture;
        // Only the database knows of 59. No list with it is given to the function, so it has to
        // work from this note.
        NoteLastPrices(fixture.dbs, {.update = "59", .date = QDate(2025, 3, 4)});
        const auto list = [](const QString& number, const QDate& date) {
            return TArvUpdateItem{
                .Number = number, .CdId = {}, .Date = date.startOfDay(), .Kind = TUpdateKind::Prices};
        };
        const TArvUpdateItem older = list("47", {2025, 2, 20});
        const TArvUpdateItem newer = list("60", {2025, 3, 5});
        TScriptedPrompts prompts;
        // 47 is from 20 February and the noted list from 4 March, so the question comes both
        // times. Choosing 60 as well doesn't prevent it, and the answer becomes the result.
        for (const auto& [chosen, answer] :
             {std::pair(QList{older}, PromptNo), {{older, newer}, PromptYes}}) {
            prompts.Answer(answer);
            QCOMPARE(MayReplaceNewerPrices(fixture.dbs, chosen), answer == PromptYes);
            QVERIFY(prompts.TakeTexts().value(0).contains("installiert sind: 47 ("));
        }
        // False without a question: 60 is newer than the noted list, so there is nothing to
        // consent to.
        QVERIFY(!MayReplaceNewerPrices(fixture.dbs, {newer}));
        QVERIFY(!MayReplaceNewerPrices(fixture.dbs, {older, list("59", {2025, 3, 4})}));  // comes again
        // A date nine months ahead can't be right and is ignored, or 59 would make each coming
        // list look older. One day ahead, as below, still counts.
        NoteLastPrices(fixture.dbs, {.update = "59", .date = QDate::currentDate().addMonths(9)});
        QVERIFY(!MayReplaceNewerPrices(fixture.dbs, {newer}));  // the date was a mistake
        QCOMPARE(prompts.TakeTexts(), QStringList());
        NoteLastPrices(fixture.dbs, {.update = "59", .date = QDate::currentDate().addDays(1)});
        prompts.Answer(PromptYes);
        QVERIFY(MayReplaceNewerPrices(fixture.dbs, {newer}));
        QCOMPARE(prompts.TakeTexts().size(), 1);
    }

    void WhatTheCatalogueReplacedCountsAsOlder()
    {
        TUpdateFixture fixture;
        fixture.config.Write(keys::CatalogueEdition, "4096-20261201120000");
        // Day 30 suits the months used here, 10 to 12. With February the date would be invalid.
        const auto dated = [](int month, TUpdateKind kind) {
            return TArvUpdateItem{.Number = QString::number(month),
                                  .CdId = {},
                                  .Date = QDate(2026, month, 30).startOfDay(),
                                  .Kind = kind};
        };
        const auto data = TUpdateKind::Data;
        const auto prices = TUpdateKind::Prices;
        TScriptedPrompts prompts;
        // Passes no list at all, so the edition and the notes of what is installed are all there
        // is to compare with. A call that should ask needs its answer set before it.
        const auto mayInstall = [&](const TArvUpdateItem& update) {
            return !LeaveOutOlder(fixture.dbs, {}, {update}).isEmpty();
        };
        // The edition's 20261201 lies between the two dates used here: 30 December is newer than
        // the catalogue, 30 November older.
        QVERIFY(mayInstall(dated(12, data)));
        prompts.Answer(PromptNo);
        QVERIFY(!mayInstall(dated(11, prices)));
        prompts.Answer(PromptNo);
        QVERIFY(!mayInstall(dated(11, data)));
        QVERIFY(prompts.TakeTexts().last().contains(": 11."));
        prompts.Answer(PromptNo);
        // Refusing takes out only November's update; December's remains.
        QCOMPARE(LeaveOutOlder(fixture.dbs, {}, {dated(11, data), dated(12, data)}).size(), 1);
        prompts.TakeTexts();
        // With price list 10 installed, 11 is measured against that and no longer against the
        // catalogue. Data 10 is on record as installed, so repeating it raises no question.
        WriteInstalledUpdates(fixture.config, {{"10"}, {"10"}});  // the prices are no longer the catalogue's
        QVERIFY(mayInstall(dated(11, prices)));
        QVERIFY(mayInstall(dated(10, data)));  // once more
        QCOMPARE(prompts.TakeTexts(), QStringList());
        const QDate november = dated(11, prices).KnownDate();
        QVERIFY(!HasNewerLoadedPrices(fixture.dbs, november));
        NoteLastPrices(fixture.dbs, {.date = QDate(2026, 6, 1)});  // the user has loaded an old list himself
        NoteLoadedRows(fixture.dbs, "00000000");
        // The list he loaded dates from June, before November, and still counts as newer. Noting
        // update 11 afterwards doesn't change that.
        QVERIFY(HasNewerLoadedPrices(fixture.dbs, november));
        NoteLastPrices(fixture.dbs, {.update = "11"});  // most of his prices are there still
        QVERIFY(HasNewerLoadedPrices(fixture.dbs, november));
    }

    void RowsOfUpdatesMakeACopiedCatalogueNoNewer()
    {
        TUpdateFixture fixture;
        const TArvUpdateItem update = {
            .Number = "5", .CdId = {}, .Date = QDate(2025, 3, 1).startOfDay(), .Kind = TUpdateKind::Data};
        for (const QString& lastChange : {QString("5CD6000"), QString("5D4C000")}) {  // January and May
            fixture.config.Write(keys::CatalogueEdition, "4096-20261201120000-a-" + lastChange);
            // The update is from March 2025. It is older than a last change in May but not than
            // one in January, and the December 2026 in the middle of the edition has no say once
            // the last change is given.
            QCOMPARE(FindOlderThanCatalogue(fixture.dbs, {update}).isEmpty(), lastChange == "5CD6000");
        }
    }

    // Its files may have the date of the copy. Its rows have theirs.
    void PricesCanBeNewerThanACopiedCatalogue()
    {
        TUpdateFixture fixture;
        fixture.config.Write(keys::CatalogueEdition, "4096-20261201120000");
        // Gives all price rows the same stamp, so that their age is known whatever the fixture put
        // in.
        fixture.dbs.GetDataBase().CreateAbfrageSqlString("update preise set t_stamp = '5CD68000'", {});
        const auto isOlder = [&](const QDate& date) {  // than 9 January 2025
            const TArvUpdateItem prices = {
                .Number = "5", .CdId = {}, .Date = date.startOfDay(), .Kind = TUpdateKind::Prices};
            return !FindOlderThanCatalogue(fixture.dbs, {prices}).isEmpty();
        };
        QVERIFY(isOlder({2024, 11, 1}));
        QVERIFY(!isOlder({2025, 3, 1}));
        NoteLastPrices(fixture.dbs, {});  // the user has loaded a few of his own, which don't count
        NoteLoadedRows(fixture.dbs, HexStampNow());
        fixture.dbs.InsertRecord(PREISE, MakeRecord({{PREISE::P_MATNR, "4799"}, {PREISE::P_IDKEY, "DE"}}));
        QVERIFY(isOlder({2024, 11, 1}));
        // The user's row is newer than 1 March. If it counted, the catalogue's prices would look
        // newer than they are and this list would be taken for older.
        QVERIFY(!isOlder({2025, 3, 1}));
        // With no prices for the chosen country there is nothing that the list could be older
        // than, so even November 2024 passes.
        fixture.config.Write(keys::PriceCountry, "AT");  // for which the catalogue has none
        QVERIFY(!isOlder({2024, 11, 1}));
    }

    void PricesOfAListThatCountsAnewCanBeInstalled()
    {
        TUpdateFixture fixture;
        for (const int month : {1, 2, 3})
            MarkUpdateDone(fixture.config, fixture.dbs,
                           {.number = QString::number(month),
                            .folder = {},
                            .kind = TUpdateKind::Prices,
                            .date = {2025, month, 1}});
        TArvUpdates updates;
        // Offers lists 1 to 4 of the given year and returns what is still on record as installed
        // afterwards.
        const auto installedAmong = [&](int year) {
            updates.Items.clear();
            for (const int month : {1, 2, 3, 4})
                updates.Items.push_back({.Number = QString::number(month),
                                         .CdId = fixture.config.GetCatalogIdentifier(),
                                         .Date = QDate(year, month, 1).startOfDay(),
                                         .Kind = TUpdateKind::Prices});
            ForgetPricesOfEarlierList(fixture.config, updates);
            return fixture.Installed();
        };
        // The dates match those installed, so it is the same list and the record stays. In 2026
        // the same numbers have later dates: counting has begun anew, and 1, 2 and 3 are
        // forgotten.
        QCOMPARE(installedAmong(2025), "1 2 3");
        QCOMPARE(installedAmong(2026), "");
        const TScriptedPrompts prompts;  // "older" would be one
        QVERIFY(!LeaveOutOlder(fixture.dbs, updates, {updates.Items[0]}).isEmpty());
    }

    // Their rows show the date of today.
    void PricesWithoutADateGoByTheirNumbers()
    {
        TUpdateFixture fixture;
        const QTemporaryDir folder;
        // Only 600 has a usable date. 601 has none, and "Juli 26" names no day.
        WriteTextToFile(folder.filePath("update.txt"), "Nr\tCD\tDatum\tText\tZip\tDa\tArt\r\n"
                                                       "600\t\t20260501\tMai\ta.zip\tJ\tP\r\n"
                                                       "601\t\t\tJuni\tb.zip\tJ\tP\r\n"
                                                       "602\t\tJuli 26\tJuli\tc.zip\tJ\tP\r\n");
        TArvUpdates updates;
        updates.Folder = folder.path();
        updates.LoadFromFile();
        for (TArvUpdateItem& update : updates.Items)
            update.CdId = fixture.config.GetCatalogIdentifier();
        const QList<TArvUpdateItem> all(updates.Items.begin(), updates.Items.end());
        for (const TChosenUpdate& update : PlanUpdates(all, "/import"))
            MarkUpdateDone(fixture.config, fixture.dbs, update);
        // The undated rows must not pass for a list that counts anew, or the record of what was
        // just installed would be lost.
        ForgetPricesOfEarlierList(fixture.config, updates);
        QCOMPARE(fixture.Installed(), "600 601 602");
        TScriptedPrompts prompts;
        // 602 is the highest number installed, so repeating it asks nothing. 601 is below it and
        // does ask, though neither has a date to go by.
        QVERIFY(!LeaveOutOlder(fixture.dbs, updates, {all[2]}).isEmpty());
        prompts.Answer(PromptNo);
        QVERIFY(LeaveOutOlder(fixture.dbs, updates, {all[1]}).isEmpty());
        QCOMPARE(prompts.TakeTexts().size(), 1);
    }

    void WhoRefusesOlderDataGetsWhatIsNew()
    {
        TUpdateFixture fixture;
        TArvUpdates updates;
        for (const auto& [number, kind] :
             {std::pair(QString("7"), TUpdateKind::Data), std::pair(QString("8"), TUpdateKind::Data),
              std::pair(QString("9"), TUpdateKind::Data), std::pair(QString("9"), TUpdateKind::Prices)})
            updates.Items.push_back(
                {.Number = number, .CdId = fixture.config.GetCatalogIdentifier(), .Kind = kind});
        fixture.config.Write(keys::InstalledUpdates, {"8"});
        TScriptedPrompts prompts;
        prompts.Answer(PromptNo);
        const QList<TArvUpdateItem> wanted =
            LeaveOutOlder(fixture.dbs, updates, {updates.Items[0], updates.Items[2], updates.Items[3]});
        // 7 is below the installed 8 and is dropped. Data 9 is above it, and prices 9 aren't
        // affected by installed data, so both remain after the No.
        QCOMPARE(wanted, QList<TArvUpdateItem>({updates.Items[2], updates.Items[3]}));
        // 8 is no longer in the list. Its number in the configuration has to be enough to
        // recognize 7 as older.
        updates.Items.erase(updates.Items.begin() + 1);  // a stick holds only the older one
        prompts.Answer(PromptNo);
        QVERIFY(LeaveOutOlder(fixture.dbs, updates, {updates.Items[0]}).isEmpty());
        prompts.TakeTexts();
    }

    void PricesAreOlderByTheirDate()
    {
        TUpdateFixture fixture;
        TArvUpdates updates;
        for (const QDate date : {QDate(2027, 12, 1), QDate(2028, 1, 1)})
            updates.Items.push_back({.Number = QString::number(date.month()),
                                     .CdId = fixture.config.GetCatalogIdentifier(),
                                     .Date = date.startOfDay(),
                                     .Kind = TUpdateKind::Prices});
        const TScriptedPrompts prompts;  // "older" would be one
        WriteInstalledUpdates(fixture.config, {{}, {"12"}});
        // 1 is below the installed 12, but January 2028 is after December 2027, and the date
        // decides.
        QVERIFY(!LeaveOutOlder(fixture.dbs, updates, {updates.Items[1]}).isEmpty());
        WriteInstalledUpdates(fixture.config, {{}, {"1"}});
        TArvUpdateItem ofOtherCountry = updates.Items[1];
        // Has the date of the installed list 1 and a lower number. That puts 1 behind it, which
        // makes two updates to install.
        ofOtherCountry.Number = "0";
        updates.Items[1].Available = true;  // may correct that one, and comes again behind it
        QCOMPARE(FindUpdatesToInstall(fixture.dbs, updates, {ofOtherCountry}).size(), 2);
    }

    void NoCorrectionIsLostBetweenOlderAndNewerPrices()
    {
        TUpdateFixture fixture;
        TArvUpdates updates;
        for (int month = 1; month <= 4; ++month)
            updates.Items.push_back({.Number = "2027-0" + QString::number(month),
                                     .CdId = fixture.config.GetCatalogIdentifier(),
                                     .Date = QDate(2027, month, 5).startOfDay(),
                                     .Available = true,
                                     .Kind = TUpdateKind::Prices});
        const QList<TArvUpdateItem> chosen = {updates.Items[1], updates.Items[3]};
        const auto note = [&](const TArvUpdateItem& update) {
            NoteLastPrices(fixture.dbs, {.update = update.Number, .date = update.KnownDate()});
        };
        MarkUpdateDone(
            fixture.config, fixture.dbs,
            {.number = "2027-01", .folder = {}, .kind = TUpdateKind::Prices, .date = {2027, 1, 5}});
        // The note is in the database only; the user's own record ends with 2027-01.
        note(updates.Items[3]);  // by a colleague
        const TScriptedPrompts prompts;
        // 2027-03 lies between the two that were chosen and is added. Without it, a correction it
        // brings would be missing after 02 has been installed again.
        QCOMPARE(FindUpdatesToInstall(fixture.dbs, updates, chosen).size(), 3);
        RemoveUpdatesOfOtherCatalogue(fixture.config, fixture.dbs);
        // 2027-04 joins the user's record from the note in the database. 02 and 03 were only
        // planned, so they don't appear.
        QCOMPARE(fixture.Installed(), "2027-01 2027-04");

        TArvUpdateItem repeated = updates.Items[3];  // the next one, with the same number
        repeated.Date = repeated.Date.addMonths(6);
        // Both have the number 2027-04, one from April and one from October. Only the later one is
        // installed.
        const QList<TArvUpdateItem> newest =
            FindUpdatesToInstall(fixture.dbs, {}, {repeated, updates.Items[3]});
        QCOMPARE(newest.size(), 1);
        QCOMPARE(newest[0].Date, repeated.Date);
    }

    // A correction that was installed before that belongs to the former one.
    void AListThatIsIssuedAnewReplacesItsCorrections()
    {
        TUpdateFixture fixture;
        const TArvUpdates updates =
            ReadList(QByteArray("Nr\tCD\tDatum\tText\tZip\tDa\tArt\r\n"
                                "1\tPUMP\t20270601\tall\ta.zip\tJ\tP\r\n"
                                "2\tPUMP\t20270520\tcorrected\tb.zip\tJ\tP\r\n")
                         .replace("PUMP", fixture.config.GetCatalogIdentifier().toLatin1()));
        // The correction is dated 20 May, but its KnownDate is the list's 1 June, as it can't be
        // older than what it corrects.
        const TArvUpdateItem &list = updates.GetItem(0), &correction = updates.GetItem(1);
        // Records the correction as installed with the given date and counts what follows the list
        // when that is installed again; the 1 taken off is the list itself.
        const auto countBehind = [&](const QDate& installedAs) {
            MarkUpdateDone(fixture.config, fixture.dbs,
                           {.number = correction.Number,
                            .folder = {},
                            .kind = TUpdateKind::Prices,
                            .date = installedAs});
            return FindUpdatesToInstall(fixture.dbs, updates, {list}).size() - 1;
        };
        const TScriptedPrompts prompts;
        // Recorded with 1 June, the correction belongs to this list and comes again behind it.
        // Recorded with 20 May, it belonged to the one before, and the new list already replaces
        // it.
        QCOMPARE(countBehind(correction.KnownDate()), 1);
        QCOMPARE(countBehind(correction.Date.date()), 0);
    }

    void OnlyNamesInTheImportFolderAreAccepted()
    {
        const auto plan = [](const QList<TArvUpdateItem>& chosen) {
            QStringList folders;
            try {
                for (const TChosenUpdate& update : PlanUpdates(chosen, "/import"))
                    folders += update.folder;
            } catch (const NqException&) {
                return QString("refused");
            }
            return folders.join(u' ');
        };
        // Sorted by the value of the number: 9 before 10.
        QCOMPARE(plan({{.Number = "10", .CdId = {}}, {.Number = "9", .CdId = {}}}), "/import/9 /import/10");
        // Data and prices can share a number. The prices get a folder of their own, marked with P,
        // and come after the data although they were chosen first.
        QCOMPARE(plan({{.Number = "1", .CdId = {}, .ZipName = "a.zip", .Kind = TUpdateKind::Prices},
                       {.Number = "1", .CdId = {}}}),
                 "/import/1 /import/1 P");
        // The number becomes the name of a folder, so an empty one, dots or a path would lead to
        // the import folder itself or out of it.
        for (const QString& number : QStringList{"", ".", "..", "../x", "a\\b", "a\nb"})
            QCOMPARE(plan({{.Number = number, .CdId = {}, .ZipName = "a.zip"}}), "refused");
        QCOMPARE(plan({{.Number = "1", .CdId = {}, .ZipName = "../a.zip"}}), "refused");
        // An archive may lie in a subfolder, unlike a number. Its backslash is turned into a
        // slash; only a way out with ".." is refused, as above.
        QCOMPARE(PlanUpdates({{.Number = "1", .CdId = {}, .ZipName = "a\\b.zip"}}, "/import")[0].archive,
                 "a/b.zip");
        // Two data updates with the same number would share one folder.
        QCOMPARE(plan({{.Number = "1", .CdId = {}}, {.Number = "1", .CdId = {}}}), "refused");
    }

    void OnlyWhatAnUpdateIsMadeOfIsCleared()
    {
        const QTemporaryDir folder;
        const auto files = [&] {
            return QDir(folder.path()).entryList(QDir::AllEntries | QDir::NoDotAndDotDot).join(u' ');
        };
        WriteTextToFile(folder.filePath("12/data.bin"), "x");
        WriteTextToFile(folder.filePath("price.log"), "x");
        QDir().mkpath(folder.filePath("empty"));
        ClearUpdateFolder(folder.path());
        // The empty folder is gone. 12 holds nothing that is known as part of an update, so it
        // stays, as does the log.
        QCOMPARE(files(), "12 price.log");
        // MAT.xml marks the folder as an update's. Now it goes as a whole, with data.bin in it.
        WriteTextToFile(folder.filePath("12/MAT.xml"), "x");
        ClearUpdateFolder(folder.path());
        QCOMPARE(files(), "price.log");
    }
};

ORVANE_TEST(TUpdateFilesTest)
#include "update_files_test.moc"
