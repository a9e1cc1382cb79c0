/*
 * Runs the order store, order lines, order files and address settings through Qt Test, largely
 * against temporary catalogues that each test builds for itself, so no list carries over from one
 * test to the next. The usual path is Insert, which yields the list's number, then Read, which
 * yields a copy of the list. Tests keep such a copy and hand it back to ChangeLines, ChangeHead or
 * Delete after the stored list has moved on, which plays a viewer with an old display. Several
 * stores with different user names on one database play different logins.
 */
#include "orders/order_store.h"

#include "database/transfer/copied_items.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "foundation/system/user_name.h"
#include "orders/lists_elsewhere.h"
#include "orders/order_fields.h"
#include "orders/order_file.h"
#include "orders/orders_keys.h"
#include "support/child_process.h"
#include "support/full_disk.h"
#include "support/scripted_prompts.h"
#include "support/test_database.h"
#include "support/test_runner.h"
#include "test_orders.h"

// Qt Test runs the private slots as tests, and one ending in _data fills the table for the slot of
// the same name. QCOMPARE and QVERIFY leave the slot at the first failure, so later steps may
// build on earlier ones.
class TOrderStoreTest : public QObject
{
    Q_OBJECT

    static TOrderLine LineAt(TArvDbs& dbs, const TPositionKey& position)
    {
        return MakeOrderLine(dbs, "DE", {position});
    }

private slots:
    void QuantitiesAreReadAsPeopleTypeThem_data()
    {
        QTest::addColumn<QString>("locale");
        QTest::addColumn<QString>("typed");
        QTest::addColumn<double>("quantity");  // 0: refused
        // A separator's meaning depends on the locale and on the digits after it. In German
        // "1.000" is 1000, as three digits follow the dot, but "1.5" stays 1.5 and "0.125" stays a
        // fraction, as no group follows a lone zero. A word for pieces may stand beside the
        // number, while a measure such as "5 cm" is refused.
        const QList<std::tuple<QString, QString, double>> cases = {{"de", "1,5", 1.5},
                                                                   {"de", "1.5", 1.5},
                                                                   {"de", "1.000", 1000},
                                                                   {"de", "1,000", 1},
                                                                   {"en", "1,000", 1000},
                                                                   {"de", "0.125", 0.125},
                                                                   {"de", " 1.234,5 ", 1234.5},
                                                                   {"de", "0", 0},
                                                                   {"de", "-2", 0},
                                                                   {"de", "2 St", 2},
                                                                   {"de", "1.000 Stück", 1000},
                                                                   {"en", "2x", 2},
                                                                   {"en", "x 2", 2},
                                                                   {"en", "1.5 pcs.", 1.5},
                                                                   {"en", "5 cm", 0},
                                                                   {"en", "2x3", 0},
                                                                   {"de", "1e3", 0},
                                                                   {"de", "", 0},
                                                                   {"de", "1 5", 0},
                                                                   {"de", "5′", 0},
                                                                   {"de_CH", "1´250", 1250},
                                                                   {"en", "１２．５", 12.5},
                                                                   {"fr", "1 000,5", 1000.5},
                                                                   {"fr_BE", "1.000", 1000},
                                                                   {"fr_BE", "1.5", 1.5},
                                                                   {"de_AT", "1.250", 1250}};
        // The locale is part of the row name because the same text occurs under two locales:
        // "1,000" is 1 in German and 1000 in English.
        for (const auto& [locale, typed, quantity] : cases)
            QTest::newRow(qPrintable(locale + u':' + typed)) << locale << typed << quantity;
    }
    void QuantitiesAreReadAsPeopleTypeThem()
    {
        QFETCH(QString, locale);
        QFETCH(QString, typed);
        QFETCH(double, quantity);
        // An empty result counts as 0 here, so a refused text and a typed zero are expected alike.
        QCOMPARE(ParseQuantity(typed, QLocale(locale)).value_or(0), quantity);
        // What is shown must be readable again in the same locale. 1234.5 has to survive German
        // formatting without its separators being mistaken for each other. Refused rows make this
        // trip with 0.
        const QString shown = FormatQuantity(FloatToTextWithDot(quantity), QLocale(locale));
        QCOMPARE(ParseQuantity(shown, QLocale(locale)).value_or(0), quantity);
    }

    void AnotherDayThanThatOfTheBeginningIsNotTakenForIt()
    {
        const QLocale before;
        // The default locale belongs to the whole process, and a failing QCOMPARE returns early.
        // The guard puts it back on either way, or later tests would run under the last locale set
        // here.
        const auto restore = qScopeGuard([&] { QLocale::setDefault(before); });
        const auto dayOf = [](const QString& locale, const QString& begun, const QString& date) {
            QLocale::setDefault(QLocale(locale));
            TOrderList order;
            // The day of the beginning is stored as yyyyMMdd and can't be misread, so it helps to
            // interpret the date, which is free text.
            order.head.Set(BEST_H::B_BDATUM, begun);
            order.head.Set(BEST_H::B_DATUM, date);
            return order.Date().toString("yyyyMMdd");
        };
        QCOMPARE(dayOf("de", "20270202", "15.02.2027"), "20270215");
        QCOMPARE(dayOf("de", "20270102", "01.02.2027"), "20270201");
        QCOMPARE(dayOf("fr", "20270202", "15/02/2027"), "20270215");
        QCOMPARE(dayOf("C", "20270202", "2 Mar 2027"), "20270302");
        // Read the British way this is 1 February, but the other order gives 2 January, the very
        // day the list was begun, so that reading wins.
        QCOMPARE(dayOf("en_GB", "20270102", "1/2/2027"), "20270102");  // as an American has written it
        QCOMPARE(dayOf("de", "20261104", "4 Nov 2026"), "20261104");
        QCOMPARE(dayOf("de", "20261104", "3.1.27"), "20270103");
        QCOMPARE(dayOf("fr", "20261104", "3/1/27"), "20270103");
        QCOMPARE(dayOf("en_US", "20261104", "03.01.2027"), "20270103");
        // Neither 1 March nor 3 January is the day of the beginning, 4 November 2026, and slashes
        // aren't the German way to write a date. An ambiguous date yields no date instead of a
        // guess.
        QCOMPARE(dayOf("de", "20261104", "1/3/2027"), "");
        QCOMPARE(dayOf("de", "20261104", "bis 3.1.2027"), "");
    }

    // Of a line that names another part now, nothing has been ordered.
    void AddsAllOfAnotherPart()
    {
        const auto line = [](const QString& orderNumber, const QString& name, double quantity) {
            // Both sides of a change bear the same line number, so only the part's own values can
            // tell whether it is still the same part.
            TOrderLine typed = {.number = "00001"};
            typed.values.Set("MAT.M_BESTNR", orderNumber);
            typed.values.Set("MAT.M_TEXTNR", name);
            typed.SetQuantity(quantity);
            return typed;
        };
        const TOrderLine before = line("661", "Valve", 1);
        // The order number decides when there is one: 661 stays 661 although the name differs, so
        // 3 - 1 = 2 are added. With 881 the whole quantity counts, and without numbers the
        // differing names make it another part.
        QCOMPARE((TLineChange{before, line("661", "Valve 1", 3)}.Added()), 2);
        QCOMPARE((TLineChange{before, line("881", "Valve", 1)}.Added()), 1);
        QCOMPARE((TLineChange{line("", "Valve", 1), line("", "Seal", 3)}.Added()), 3);
        TOrderLine withNumber = line("661", "Valve", 3);
        withNumber.SetMaterial({"4711", "A"});
        QCOMPARE((TLineChange{before, withNumber}.Added()), 2);  // earlier programs have stored none
    }

    void AMailThatNeverLeftIsTakenBack()
    {
        TTestCatalogue catalogue;
        TOrderStore store(catalogue.dbs, "anna");
        const TOrderList order = *store.Read(store.Insert({.lines = {LineAt(catalogue.dbs, screws)}}));
        // Each call passes the same early copy of the order. What decides is how the mark given as
        // before compares with the one stored by then, not the head in that copy.
        const auto mark = [&](const QString& before, const QString& after, bool isTakenBack = false) {
            store.ChangeHead(order,
                             {{SentField(), {.before = before, .after = after, .isTakenBack = isTakenBack}}});
            return store.Read(order.id)->head.Get(SentField());
        };
        const QString mailed = "20261228T140000";
        QCOMPARE(mark({}, mailed), mailed);
        // A mark with an asterisk doesn't replace one that is already there, whether its time is
        // later or, as in the next line, earlier.
        QCOMPARE(mark(mailed, "20261228T150000*"), mailed);
        QCOMPARE(mark(mailed, "20261228T130000*"), mailed);   // by another clock
        QCOMPARE(mark("20261228T130000", {}, true), mailed);  // another viewer has mailed it since
        // Only now does the mark given as before equal the stored one, so taking it back empties
        // the field.
        QCOMPARE(mark(mailed, {}, true), QString());
    }

    void AMailThatIsNotedLateLeavesOutWhatHasComeSince()
    {
        TTestCatalogue catalogue;
        TOrderStore store(catalogue.dbs, "anna");
        for (const bool isMailedElsewhere : {false, true}) {
            const TOrderList order = *store.Read(store.Insert({.lines = {LineAt(catalogue.dbs, screws)}}));
            // The result tells whether the stored list holds lines other than those that went out
            // with this mail.
            const auto send = [&](const QString& mark, const QList<TOrderLine>& lines) {
                return store
                    .ChangeHead(order, {{SentField(), {.before = {}, .after = mark, .linesGoneOut = lines}}})
                    .hasOtherLines;
            };
            // The seal is added after the order was read, so order.lines has one line and the
            // stored list two.
            const TOrderList longer = *store.ChangeLines(order, {{{}, LineAt(catalogue.dbs, seal)}});
            // The other viewer mails both lines at 14:05, before the mail of 14:00 is noted.
            // Nothing is missing from his mail, hence the false.
            if (isMailedElsewhere)
                QVERIFY(!send("20261228T140500", longer.lines));
            QVERIFY(send("20261228T140000", order.lines));
            const TOrderList stored = *store.Read(order.id);
            // The seal is new only if no later mail has carried it. In the second round the mark
            // of 14:05 stays, as an older sending noted late must neither replace it nor make the
            // seal count as unsent.
            QCOMPARE(stored.HasNewLinesSinceSent(), !isMailedElsewhere);
            QCOMPARE(stored.head.Get(SentField()), isMailedElsewhere ? "20261228T140500" : "20261228T140000");
        }
    }

    void AMailThatCouldNotBeStoredIsStoredAtTheNextStart()
    {
        // The mail's time lies a minute after the line was added, then a minute before it. Only in
        // the second round may the line count as new once the sending is stored.
        for (const int secondsSinceLastLine : {60, -60}) {
            TEngineSpy spy;
            TTestCatalogue catalogue;
            // StoreLateSendings is given no user name, so the list has to belong to the login that
            // runs the test.
            TOrderStore store(catalogue.dbs, GetCurrentUserName());
            const TOrderList order = *store.Read(store.Insert({.lines = {LineAt(catalogue.dbs, screws)}}));
            const QString mailed =
                FormatSent(QDateTime::currentDateTime().addSecs(secondsSinceLastLine), true);
            spy.failing = "Commit";
            // The commit fails after the mail has gone out, so the exception must not be the end
            // of it: the sending stays known outside the order's head, and MayBeSentElsewhere
            // warns about the list until it is stored.
            QVERIFY_THROWS_EXCEPTION(
                NqException, store.ChangeHead(order, {{SentField(), {.before = {}, .after = mailed}}}));
            QVERIFY(MayBeSentElsewhere(catalogue.config, *store.Read(order.id)));
            // The database has to work again before the late sendings are stored, as that step
            // writes the mark that failed above.
            spy.failing.clear();
            StoreLateSendings(catalogue.dbs);
            const TOrderList stored = *store.Read(order.id);
            QCOMPARE(stored.head.Get(SentField()), mailed);
            QCOMPARE(stored.HasNewLinesSinceSent(), secondsSinceLastLine < 0);
        }
    }

    void ANewListGoesToWhomTheUserHasSaved()
    {
        TTestCatalogue catalogue;
        const TOrderStore store(catalogue.dbs, "anna");
        // The same store is asked before and after each StoreAddress, so MakeNew has to look up
        // the address at each call. The one stored last is taken.
        QVERIFY(store.MakeNew().Address(TAddressKind::Recipient).IsEmpty());
        StoreAddress(catalogue.config, {.Kind = TAddressKind::Recipient, .Name = "Neuwerk"}, {});
        QCOMPARE(store.MakeNew().Address(TAddressKind::Recipient).Name, "Neuwerk");
        StoreAddress(catalogue.config, {.Kind = TAddressKind::Recipient, .Name = "Handel"});
        QCOMPARE(store.MakeNew().Address(TAddressKind::Recipient).Name, "Handel");
    }

    void ListsFollowALoginThatGetsAnotherName()
    {
        TTestCatalogue catalogue;
        const TOrderList order = {.lines = {LineAt(catalogue.dbs, screws)}};
        // This first call makes anna known as the owner of the lists here. Without it the store
        // under the new name would have nothing to tell her lists from ben's.
        TOrderStore(catalogue.dbs, "anna").FollowLogin();
        const QString id = TOrderStore(catalogue.dbs, "anna").Insert(order);
        TOrderStore(catalogue.dbs, "ben").Insert(order);

        TOrderStore renamed(catalogue.dbs, "anna.berg");
        renamed.FollowLogin();
        QCOMPARE(renamed.ReadHeads().size(), 1);
        QCOMPARE(renamed.ReadLines(id).size(), 1);
        QCOMPARE(TOrderStore(catalogue.dbs, "ben").ReadHeads().size(), 1);

        // Lists of an earlier edition may come when he has some already.
        TOrderStore(catalogue.dbs, "anna").Insert({.lines = {LineAt(catalogue.dbs, screws)}});
        // Following the login has made anna.berg the owner, so the old name is put back to let the
        // next call take over once more. The list that comes has to get a number beside the one he
        // has, here 00002.
        catalogue.config.Write(keys::OwnerOfOrders, "anna");
        renamed.FollowLogin();
        QCOMPARE(renamed.ReadHeads().size(), 2);
        QCOMPARE(renamed.ReadLines("00002").size(), 1);
        // Deleting it frees the number 00002 for the head record inserted next.
        QVERIFY(renamed.Delete(*renamed.Read("00002")));

        // As an edition with older data leaves them
        catalogue.dbs.InsertRecord(BEST_H, MakeRecord({{BEST_H::B_SATZID, "00002"}}));
        catalogue.dbs.InsertRecord(BESTELL,
                                   MakeRecord({{BESTELL::B_SATZID, id}, {BESTELL::B_LFDNR, "00002"}}));
        renamed.FollowLogin();
        QCOMPARE(renamed.ReadHeads().size(), 2);
        QCOMPARE(renamed.ReadLines(id).size(), 2);
    }

    // A backup has brought them to a computer where his login has another name.
    void ListsOfAnUnknownNameAreTheUsersWhenHeSaysSo()
    {
        TTestCatalogue catalogue;
        TScriptedPrompts prompts;
        const TOrderList order = {.lines = {LineAt(catalogue.dbs, screws)}};
        TOrderStore(catalogue.dbs, "the maker").Insert(order);
        TCopiedItems::OfInstalled(catalogue.dbs).Write(catalogue.dbs);
        TOrderStore renamed(catalogue.dbs, "anna.berg");
        // Gives the number of questions asked and of lists then visible under the new name.
        // Without an answer no prompt is prepared, which suits the calls that must ask nothing.
        const auto follow = [&](std::optional<TPromptButton> answer = {}) {
            if (answer)
                prompts.Answer(*answer);
            renamed.FollowLogin();
            return std::pair(prompts.TakeTexts().size(), renamed.ReadHeads().size());
        };
        const std::pair<qsizetype, qsizetype> unasked = {0, 0}, refused = {1, 0}, taken = {1, 1};
        QCOMPARE(follow(), unasked);
        TOrderStore(catalogue.dbs, "anna").Insert(order);
        QCOMPARE(follow(PromptCancel), refused);  // Esc decides nothing
        // The question comes again because Cancel wasn't remembered. No is remembered, so the next
        // call asks nothing.
        QCOMPARE(follow(PromptNo), refused);
        QCOMPARE(follow(), unasked);

        // Forgets the refusal, so that the steps below depend on the folder's permissions and the
        // noted owner alone.
        catalogue.config.DeleteKey(keys::OthersWithOrders.key);
        const auto share = [&](bool isShared) {
            const auto ofOthers = isShared ? QFile::WriteOther | QFile::ExeOther : QFile::Permissions();
            // On Unix another user reaches a folder only if he may pass through those above it, so
            // the permissions are changed along the way down to Data.
            for (const QString& folder :
                 {QDir::tempPath(), catalogue.folder.path(), catalogue.folder.filePath("Data")})
                QFile::setPermissions(folder,
                                      QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner | ofOthers);
        };
        share(true);
        // Where others can write, lists under an unknown name may well be theirs, so nothing is
        // asked until the settings name their owner as anna.
        QCOMPARE(follow(), unasked);
        catalogue.config.Write(keys::OwnerOfOrders, "anna");  // the settings are a copy of hers
        QCOMPARE(follow(PromptCancel), refused);
        QCOMPARE(follow(PromptNo), refused);
        share(false);
        // The refusal given while the folder was shared doesn't hold now, so one question comes.
        // Yes brings in one list, anna's; the one stored under "the maker" stays out of the count.
        QCOMPARE(follow(PromptYes), taken);
        TOrderStore(catalogue.dbs, "ben").Insert(order);
        QCOMPARE(follow().first, 0);
    }

    void EachCatalogueHasACurrentListWhereverItMoves()
    {
        TTestCatalogue catalogue, other;
        TOrderStore store(catalogue.dbs, "anna"), otherStore(other.dbs, "anna");
        for (TOrderStore* lists : {&store, &otherStore})
            for (int i = 0; i < 2; ++i)
                lists->Insert({.lines = {LineAt(catalogue.dbs, screws)}});
        // Copies the noted current lists from one catalogue's settings to the other's, as when
        // both use the same settings in turn.
        const auto shareSettings = [](TTestCatalogue& from, TTestCatalogue& to) {
            to.config.Write(keys::CurrentOrders, from.config.Read(keys::CurrentOrders));
        };
        store.NoteCurrent("00001");
        shareSettings(catalogue, other);
        // The entry that came along was noted for the first catalogue and must not count here,
        // though a list 00001 exists in this one too.
        QCOMPARE(otherStore.ReadCurrent(), "00002");  // the newest
        otherStore.NoteCurrent("00002");
        shareSettings(other, catalogue);
        // Noting a list for one catalogue has to keep the entries of the others, or 00001 would
        // have been lost on the way there and back.
        QCOMPARE(store.ReadCurrent(), "00001");

        const QString folder = catalogue.config.GetLocalDatabaseDir();
        // The entry must not hang on the database folder: it is found under another path, and what
        // is noted there is still found after the move back.
        catalogue.config.SetLocalDatabaseDir("/elsewhere");
        QCOMPARE(store.ReadCurrent(), "00001");
        store.NoteCurrent("00002");
        catalogue.config.SetLocalDatabaseDir(folder);
        QCOMPARE(store.ReadCurrent(), "00002");
    }

    void ViewersAtTheSameListLoseNothing()
    {
        TTestCatalogue catalogue;
        TOrderStore store(catalogue.dbs, "anna");
        const TOrderLine screw = LineAt(catalogue.dbs, screws);
        const TOrderList read = *store.Read(store.Insert({.lines = {screw}}));

        // The connection is closed before the second process starts, and each process opens its
        // own in addTen. Sharing one across processes would mix up their traffic.
        catalogue.dbs.SetConnected(false);
        const auto addTen = [&] {
            catalogue.dbs.SetConnected(true);
            // Both processes add four screws ten times from the same old copy. The additions must
            // join the existing line, which makes 4 + 2 * 10 * 4 = 84.
            for (int i = 0; i < 10; ++i)
                store.ChangeLines(read, {{{}, screw}});
        };
        const pid_t other = StartProcess(addTen);
        addTen();
        QVERIFY(WaitForSuccess(other));

        // All that follows is done by a viewer that still shows four screws.
        TOrderLine five = read.lines[0];
        five.SetQuantity(5);
        // The change from 4 to 5 is applied as a difference of 1 to the stored 84, so 85 remain
        // and the additions of the others survive.
        store.ChangeLines(read, {{read.lines[0], five}});
        QCOMPARE(store.Read(read.id)->lines.size(), 1);
        QCOMPARE(store.Read(read.id)->lines[0].Quantity(), 85);
        // Deleting needs the lines as they are stored now. This viewer knows of 4 and not of 85,
        // so both the lines and the list stay.
        QVERIFY(!store.DeleteLines(read, read.lines));
        QVERIFY(!store.Delete(read));
        // With the third value set, the old line must match the stored one, or the call throws.
        // The next call passes the line freshly read and gets exactly 5.
        QVERIFY_THROWS_EXCEPTION(TChangedMeanwhile, store.ChangeLines(read, {{read.lines[0], five, true}}));
        store.ChangeLines(read, {{store.ReadLines(read.id)[0], five, true}});
        QCOMPARE(store.Read(read.id)->lines[0].Quantity(), 5);

        store.ChangeHead(read, {{SentField(), {{}, "20261228"}}});
        const TOrderList sent = *store.Read(read.id);
        // A change that changes nothing must not make a sent list look altered, whereas the step
        // from 4 to 5 below does, in the returned order as well as in the stored one.
        store.ChangeLines(sent, {{five, five}});
        QVERIFY(!store.Read(read.id)->HasChangedSinceSent());
        QVERIFY(store.ChangeLines(sent, {{read.lines[0], five}})->HasChangedSinceSent());
        QVERIFY(store.Read(read.id)->HasChangedSinceSent());
        store.ChangeHead(read, {{SentField(), {{}, "20261229"}}});
        QVERIFY(!store.Read(read.id)->HasChangedSinceSent());
        // The head counts too: a new remark alone makes the list differ from what was sent.
        store.ChangeHead(read, {{BEST_H::B_BEMERK, {{}, "Express"}}});
        QVERIFY(store.Read(read.id)->HasChangedSinceSent());
        store.ChangeHead(read, {{BEST_H::B_BEMERK, {"Express", {}}}});
        QVERIFY(store.DeleteLines(read, store.Read(read.id)->lines));
        // With its last line gone, the list also loses its sent mark.
        QCOMPARE(store.Read(read.id)->head.Get(SentField()), "");
        store.ChangeLines(read, {{{}, LineAt(catalogue.dbs, seal)}});  // which gets the screws' number
        // The number of the old line now belongs to the seal. The change must not be applied to
        // it, so the screw arrives as a second line and the first keeps its quantity of 1.
        store.ChangeLines(read, {{read.lines[0], five}});
        QCOMPARE(store.Read(read.id)->lines.size(), 2);
        QCOMPARE(store.Read(read.id)->lines[0].Quantity(), 1);

        QVERIFY(store.Delete(*store.Read(read.id)));
        QVERIFY(!store.ChangeLines(read, {{read.lines[0], five}}));
        QVERIFY(store.ReadHeads().isEmpty());
        QVERIFY(TOrderStore(catalogue.dbs, "ben").ReadHeads().isEmpty());
    }

    void AnotherPriceLeavesAMissingQuantityToBeAskedFor()
    {
        TTestCatalogue catalogue;
        TOrderStore store(catalogue.dbs, "anna");
        TOrderLine line = LineAt(catalogue.dbs, screws);
        // An empty quantity means it is still to be entered. The difference between two empty
        // quantities is zero, and writing that back as "0" would hide that it is missing.
        line.values.Set(quantityKey, {});
        const TOrderList read = *store.Read(store.Insert({.lines = {line}}));
        TOrderLine priced = read.lines[0];
        priced.values.Set(priceKey, "0.60");
        store.ChangeLines(read, {{read.lines[0], priced}});
        QCOMPARE(store.ReadLines(read.id), QList<TOrderLine>{priced});
    }

    void AChangeNeverLandsInAListThatHasGotTheNumber()
    {
        TTestCatalogue catalogue;
        TOrderStore store(catalogue.dbs, "anna");
        const TOrderLine screw = LineAt(catalogue.dbs, screws);
        const TOrderList read = *store.Read(store.Insert({.lines = {screw}}));
        QVERIFY(store.Delete(read));
        TOrderList theirs = store.MakeNew();
        theirs.head.Set(BEST_H::B_BETREFF, "Meier");
        const QString next = store.Insert(theirs);
        // The number of a deleted list isn't given out again as long as the settings remember the
        // last one used.
        QVERIFY(next != read.id);

        QVERIFY(store.Delete(*store.Read(next)));
        catalogue.config.DeleteKey("USER");  // as on another machine, which doesn't know the last number
        QCOMPARE(store.Insert(theirs), read.id);
        // The number fits, but the list behind it is another one, so a viewer still showing the
        // deleted list gets an empty result and their list stays without lines.
        QVERIFY(!store.ChangeLines(read, {{{}, screw}}));
        QVERIFY(store.Read(read.id)->lines.isEmpty());
    }

    void AListIsDeletedEvenWhenItsNumberCannotBeNoted()
    {
        TTestCatalogue catalogue;
        TOrderStore store(catalogue.dbs, "anna");
        const TOrderList read = *store.Read(store.Insert(store.MakeNew()));
        constexpr int roomForDatabase = 4'000'000;
        // The settings grow beyond the room the full disk leaves, while the database still fits.
        // This has to happen before the disk is limited, as the padding itself must be written.
        catalogue.config.WriteString("A", QString(roomForDatabase, u'x'));
        const TFullDisk disk(roomForDatabase);
        // Qt Test fails the test if no such warning comes, so this also requires that the failed
        // write is reported. Delete succeeds nonetheless.
        QTest::ignoreMessage(QtWarningMsg, QRegularExpression("."));
        QVERIFY(store.Delete(read));
        QVERIFY(!store.Read(read.id));
    }

    void EachOrderNamesItsOwnColumns()
    {
        TTestCatalogue catalogue;
        TOrderStore store(catalogue.dbs, "anna");
        const auto orderWith = [](const QString& id, const QString& table) {
            // Each line brings 19 columns named after its table, so two such orders have no column
            // in common.
            TOrderLine line = {"00001"};
            for (int i = 0; i < 19; ++i)
                line.values.Set(table + ".A_RATHER_LONG_NAME" + QString::number(i), QString::number(i));
            return TOrderList{id, {}, {line}};
        };
        const TOrderList first = orderWith("00001", "OLD");
        const TOrderList second = orderWith("00002", "NEW");
        store.Insert(first);
        store.Insert(second);
        // The first order would need 19 + 19 = 38 columns, more than a list can hold. The
        // comparison with first below also shows that the failed change left nothing behind.
        QVERIFY_THROWS_EXCEPTION(NqException, store.ChangeLines(first, {{{}, second.lines[0]}}));

        catalogue.config.DeleteKey("USER");  // as on another machine
        // The columns set up for new orders differ from now on. Stored orders must still come back
        // under their own names, so these can't be taken from the settings.
        SetOrderFields(catalogue.config, {{.key = "KATALOG.K_POS"}});
        QCOMPARE(store.Read(first.id), first);
        QCOMPARE(store.Read(second.id), second);
    }

    void TheCountryOfPricesGivesWayToATwentiethColumn()
    {
        TTestCatalogue catalogue;
        SetOrderFields(catalogue.config, {{.key = "KATALOG.K_POS"}});
        TOrderStore store(catalogue.dbs, "anna");
        TOrderLine line = {"00001"};
        line.SetQuantity(1);
        line.values.Set(priceCountryKey, "DE");
        // Quantity, country of prices and these 17 fields make 19, which still fit together.
        for (int i = 0; i < 17; ++i)
            line.values.Set("OLD.FIELD" + QString::number(i), "1");
        const TOrderList list = *store.Read(store.Insert({.lines = {line}}));
        QCOMPARE(list.lines, QList{line});

        TOrderLine other;
        other.values.Set("OLD.LAST", "2");
        QVERIFY(store.ChangeLines(list, {{{}, other}}));
        // OLD.LAST would be the twentieth field, so the country is dropped from the whole list,
        // even from the first line, which the change didn't touch. All other values stay.
        line.values.Set(priceCountryKey, {});
        QCOMPARE(store.ReadLines(list.id), QList({line, TOrderLine{"00002", {}, other.values}}));
    }

    void FilesMayBeIndented()
    {
        const QTemporaryDir folder;
        const QString file = folder.filePath("order.xml");
        // Line breaks and indentation around the subject and the quantity are layout and fall
        // away, while the remark keeps its outer spaces and its inner line break.
        WriteTextToFile(file, "<Order><Head><Subject>\r\n  Tor 3\r\n</Subject><Remark> a\nb </Remark></Head>"
                              "<Item><Field name='KATALOG.K_MENGE'> \n 2\n </Field></Item></Order>");
        const TOrderList order = ReadOrderFile(file);
        QCOMPARE(order.head.Get(BEST_H::B_BETREFF), "Tor 3");
        QCOMPARE(order.head.Get(BEST_H::B_BEMERK), " a\nb ");
        QCOMPARE(order.lines.first().Quantity(), 2);
    }

    void FilesThatHoldNoWholeOrderAreRefused()
    {
        const QTemporaryDir folder;
        const QString file = folder.filePath("order.xml");
        // In turn: no content, a file cut short, another root element, an item without fields, a
        // quantity beyond reason, and a field name without a table.
        for (const char* text :
             {"", "<Order><Item>", "<Other/>", "<Order><Item/></Order>",
              "<Order><Item><Field name='KATALOG.K_MENGE'>1e300</Field></Item></Order>",
              "<Order><Item><Field name='KATALOG.K_MENGE'>1</Field><Field name='x'/></Item></Order>"}) {
            WriteTextToFile(file, text);
            QVERIFY_THROWS_EXCEPTION(NqException, ReadOrderFile(file));
        }
        // A file is read more strictly than typing: "3 pcs" is refused here. The first item is
        // valid, so the message has to count from one and name position 2 together with the text
        // found.
        for (const QString& quantity : QStringList{"", "0", "3 pcs"}) {
            const QString item = "<Item><Field name='KATALOG.K_MENGE'>%1</Field></Item>";
            WriteTextToFile(file, ("<Order>" + item.arg(2) + item.arg(quantity) + "</Order>").toUtf8());
            try {
                ReadOrderFile(file);
                // Without this line a file that was wrongly accepted would pass unnoticed, since
                // the check sits in the handler.
                QFAIL("it was read");
            } catch (const NqException& error) {
                QVERIFY(error.Text().endsWith("Position 2 hat keine gültige Menge: \"" + quantity + u'"'));
            }
        }
        // 17 << 20 is 17,825,792 blanks, which XML allows after the root element, so the file is
        // well-formed but far larger than an order.
        WriteTextToFile(file, "<Order/>" + QByteArray(17 << 20, ' '));
        QVERIFY_THROWS_EXCEPTION(NqException, ReadOrderFile(file));
    }

    void AddressesComeBackFromTheConfiguration()
    {
        TTestDatabase database;
        TArvBestAdress address = {TAddressKind::Delivery};
        // Fills the fields through member pointers, each with its own name, so a mixed-up field
        // shows. The angle brackets and the umlaut must survive storing.
        for (const TAddressField& field : AddressFields())
            address.*field.value = field.name + " <ü>";
        StoreAddress(database.config, {.Kind = TAddressKind::Delivery, .Name = "Werk 2"});
        StoreAddress(database.config, address);
        address.Street = "Neue Straße";
        // An address that differs only in its street replaces the stored one, so there are two and
        // not three, and being stored last it is the one a new list gets.
        StoreAddress(database.config, address);
        const TBestAdressRecords stored = ReadStoredAddresses(database.config, TAddressKind::Delivery);
        QCOMPARE(stored.Count(), 2);
        QCOMPARE(stored.IndexOf(address), 1);
        QCOMPARE(TOrderStore(database.dbs, "anna").MakeNew().Address(TAddressKind::Delivery), address);
    }
};

// The class with Q_OBJECT is defined in a .cpp file, so the code moc generates for it has to be
// included here, after the class.
ORVANE_TEST(TOrderStoreTest)
#include "order_store_test.moc"
