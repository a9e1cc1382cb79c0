/*
 * Plays through what becomes of a user's notes and lists when catalogues meet: a file and a
 * server, a copy that comes back, an older edition. TCatalogueInUse fills a catalogue at fixed
 * minutes of one day, the functions under test carry rows from one to the other, and Notes and
 * Lists turn the tables into one line that can be compared. TCopiedItems keeps what both sides had
 * at their last meeting, and with it a deletion on one side can be told from an addition on the
 * other. Many tests make the visit twice, because a repeated one must bring nothing new.
 */
#include "database/transfer/sent_rows.h"

#include "database/sent_mark.h"
#include "database/transfer/edition_rows.h"
#include "database/transfer/user_computers.h"
#include "foundation/system/user_name.h"
#include "foundation/text/dates.h"
#include "support/test_database.h"
#include "support/test_runner.h"
#include "support/test_server.h"

namespace {

// A catalogue in which one user writes notes and lists, with the times when he does it.
struct TCatalogueInUse : TTestDatabase
{
    // Without a server it stays the database of TTestDatabase. With one, config is handed to the
    // server before the connection is opened anew, and CreateDataBase runs on that connection.
    explicit TCatalogueInUse(TTestServer* server = nullptr)
    {
        dbs.ImportMode = true;
        if (!server)
            return;
        server->AddDatabase(config);
        dbs.Reconnect();
        dbs.CreateDataBase(41);
        dbs.Reconnect();
    }

    // Replaces a note of the same number, so a second call stands for a change. The attachment
    // ends with the byte 0x80, which isn't valid UTF-8 after the text, so it would be damaged if
    // it were read as text.
    void AddNote(const QString& number, const QString& text, int minute = 0)
    {
        const TArvKey key = {{NOTIZ::N_KVARI, "4110-0010"}, {NOTIZ::N_LFDNR, number}};
        TArvRecord row = MakeRecord(key);
        row.SetValue(NOTIZ::N_TEXT, text);
        row.SetValue(NOTIZ::T_STAMP, StampOf(minute));
        dbs.DeleteRecords(NOTIZ, key);
        dbs.InsertRecord(NOTIZ, row);
        dbs.WriteBlob(NOTIZ, key, NOTIZ::N_ATTACH, text.toUtf8() + '\x80');
    }
    void AddList(const QString& number, const QString& subject, const QStringList& parts, int minute = 0)
    {
        const auto row = [&](const TArvKey& values) {
            TArvRecord made = MakeRecord(values);
            made.SetValue(BEST_H::B_USER, user);
            made.SetValue(BEST_H::B_SATZID, number);
            made.SetValue(BEST_H::T_STAMP, StampOf(minute));
            return made;
        };
        dbs.InsertRecord(BEST_H, row({{BEST_H::B_BETREFF, subject},
                                      {BEST_H::B_BDATUM, DateTimeToCompactIso(TimeOf(minute))}}));
        for (qsizetype i = 0; i < parts.size(); ++i)
            dbs.InsertRecord(BESTELL, row({{BESTELL::B_LFDNR, FormatFiveDigits(int(i) + 1)},
                                           {BESTELL::B_FELD[0], parts[i]}}));
    }

    void DeleteList(const QString& number)
    {
        for (const QString& table : {BEST_H, BESTELL})
            dbs.DeleteRecords(table, {{BEST_H::B_SATZID, number}});
    }
    void AddLine(const QString& list, const QString& part, int minute)
    {
        dbs.InsertRecord(BESTELL, MakeRecord({{BESTELL::B_USER, user},
                                              {BESTELL::B_SATZID, list},
                                              {BESTELL::B_LFDNR, "0000" + QString::number(minute)},
                                              {BESTELL::B_FELD[0], part},
                                              {BESTELL::T_STAMP, StampOf(minute)}}));
    }
    void RaiseFirstLine(const QString& list, const QString& quantity, int minute)
    {
        dbs.UpdateRecord(BESTELL, {{BESTELL::B_SATZID, list}, {BESTELL::B_LFDNR, "00001"}},
                         MakeRecord({{BESTELL::B_FELD[0], quantity}, {BESTELL::T_STAMP, StampOf(minute)}}));
    }
    // Puts a list in the state of having gone out at minute 5. Lines that are added or raised at
    // minute 6 or later therefore come after the mailing. The mark is appended to the time in the
    // last field of B_RECH.
    void MailList(const QString& number, const QString& mark = {})
    {
        dbs.UpdateRecord(BEST_H, {{BEST_H::B_SATZID, number}},
                         MakeRecord({{BEST_H::B_RECH.back(), "20261201T120500" + mark},
                                     {BEST_H::B_DATUM, "01.12.2026"},
                                     {BEST_H::T_STAMP, StampOf(5)}}));
    }
    // What an installer does when the catalogue leaves that server
    void CopyFrom(TCatalogueInUse& server)
    {
        for (const QString& table : {NOTIZ, BEST_H, BESTELL})
            dbs.CopyTableFrom(server.dbs, table);
        TCopiedItems::OfServer(server.dbs, dbs).Write(dbs);
    }

    QString user = GetCurrentUserName();

    // Gives each note as the last digit of its number and its text, such as 1here 2there. They are
    // sorted because the order of the rows doesn't matter, and unambiguous only for numbers below
    // 10.
    QString Notes()
    {
        QStringList notes;
        for (const TArvRecord& row : dbs.ReadAllRecords(NOTIZ))
            notes += row.GetValue(NOTIZ::N_LFDNR).right(1) + row.GetValue(NOTIZ::N_TEXT);
        notes.sort();
        return notes.join(u' ');
    }
    // Writes a list as the last digit of its number, subject, equals sign and parts: list 00001
    // with the subject pump and two parts gives 1pump=casing+gasket. A missing subject or missing
    // lines leave gaps, as in 4=, and an empty last line shows as a plus at the end. Lines without
    // a head don't appear.
    QString Lists()
    {
        QStringList lists;
        for (const TArvRecord& head : dbs.ReadAllRecords(BEST_H)) {
            const QString number = head.GetValue(BEST_H::B_SATZID);
            QStringList parts;
            for (const TArvRecord& line : dbs.ReadRecords(BESTELL, {{BESTELL::B_SATZID, number}}))
                parts += line.GetValue(BESTELL::B_FELD[0]);
            lists += number.right(1) + head.GetValue(BEST_H::B_BETREFF) + '=' + parts.join(u'+');
        }
        lists.sort();
        return lists.join(u' ');
    }

    // A list counts when its ChangedField repeats the value of its SentField. Lists that were
    // never sent are left out first, because two empty fields would be equal as well.
    QString ListsChangedSinceSent()
    {
        QStringList lists;
        for (const TArvRecord& head : dbs.ReadAllRecords(BEST_H))
            if (!head.GetValue(SentField()).isEmpty() &&
                head.GetValue(ChangedField()) == head.GetValue(SentField()))
                lists += head.GetValue(BEST_H::B_SATZID);
        return lists.join(u' ');
    }

    static QDateTime TimeOf(int minute) { return QDateTime({2026, 12, 1}, {12, minute}); }
    static QString StampOf(int minute) { return DateTimeToHexStamp(TimeOf(minute)); }
};

}  // namespace

class TSentRowsTest : public QObject
{
    Q_OBJECT

private slots:
    // Users' files keep them from one version of the program to the next.
    void AnItemKeepsItsChecksum()
    {
        // NOTIZ, its line break and N_ATTACH= take 15 characters. With the 16368 letters that
        // makes 16383, so the surrogate pair that follows lies across the mark of 16384, where
        // work in blocks of that size would cut it in two.
        const QString photo = QString(16'368, u'x') + "\U0001F527" + QString(9, u'\u00FF');
        TArvRecords notes;
        for (const QString& title : QStringList{"second", "first"})
            notes.Add(MakeRecord({{NOTIZ::N_TITEL, title},
                                  {NOTIZ::N_TEXT, {}},
                                  {NOTIZ::N_ATTACH, photo},
                                  {NOTIZ::T_STAMP, "5CD68000"}}));
        // The expected content has, for each row, the table name and the filled fields by name,
        // with a null character between the rows. The empty text and the stamp are left out, and
        // "first" comes before "second" although it was added later, so neither stamps nor the
        // order of rows alter the checksum.
        const QString note = "NOTIZ\nN_ATTACH=" + photo + "\nN_TITEL=";
        const QByteArray content = (note + "first" + QChar(0) + note + "second").toUtf8();
        QCOMPARE(ChecksumOf({{NOTIZ, notes}}),
                 QString::fromLatin1(QCryptographicHash::hash(content, QCryptographicHash::Sha256).toHex()));
    }

    void ListsAndNotesOfTwoComputersStayApart()
    {
        TTestServer mariaDb;
        TCatalogueInUse local, server(&mariaDb);
        server.AddList("00002", "both ", {"Dichtung Ø 5 "});
        server.AddList("00003", "server", {"casing"});
        server.AddNote("00001", "server");
        local.AddList("00002", "both ", {"Dichtung Ø 5 "});
        local.AddList("00003", "local", {"casing", "gasket", "washer"});
        local.AddList("00004", "next", {"casing"});
        local.AddNote("00001", "local");
        local.AddNote("00002", "next");
        for (int i = 0; i < 2; ++i) {  // an installation may be repeated
            // With an empty TCopiedItems only the contents can tell what is there already. List 2
            // is the same on both sides and isn't added. List 4 keeps its free number, so the
            // local list 3 moves on to 5, and the local note 1 to 3.
            SendUserRows(local.dbs, server.dbs, TCopiedItems());
            QCOMPARE(server.Lists(),
                     "2both =Dichtung Ø 5  3server=casing 4next=casing 5local=casing+gasket+washer");
            QCOMPARE(server.Notes(), "1server 2next 3local");
        }
    }

    // Colleagues who share the next edition go over to it one by one.
    void AnEarlierEditionBringsOnlyWhatIsNewThere()
    {
        TCatalogueInUse earlier, ofColleague, next;
        earlier.AddNote("00001", "deleted");
        earlier.AddList("00001", "open", {"casing"});
        earlier.AddList("00002", "deleted", {"casing"});
        earlier.AddList("00003", "sent", {"casing"});
        earlier.AddList("00004", "", {"casing"});
        earlier.AddList("00005", "", {});  // nobody has used it
        ofColleague.AddList("00001", "other", {"washer"});
        TakeRowsOfEarlierEdition(earlier.dbs, next.dbs);
        QCOMPARE(next.Lists(), "1open=casing 2deleted=casing 3sent=casing 4=casing");
        // What is done in the new edition from here on must survive the next round: the emptied
        // notes, list 2 and the lines of list 3 don't return. List 1 is untouched here and follows
        // its change in the earlier edition, as list 4 follows the loss of its line. The
        // colleague's list 1 finds its number taken and becomes 5.
        next.dbs.EmptyTable(NOTIZ);
        next.DeleteList("00002");
        next.dbs.DeleteRecords(BESTELL, {{BESTELL::B_SATZID, "00003"}});
        earlier.DeleteList("00001");
        earlier.AddList("00001", "open", {"casing", "gasket"});
        earlier.dbs.DeleteRecords(BESTELL, {{BESTELL::B_SATZID, "00004"}});
        TakeRowsOfEarlierEdition(ofColleague.dbs, next.dbs);
        TakeRowsOfEarlierEdition(earlier.dbs, next.dbs);
        QCOMPARE(next.Lists(), "1open=casing+gasket 3sent= 4= 5other=washer");
        QCOMPARE(next.Notes(), "");
    }

    void ChangesOfACopyComeBack()
    {
        TTestServer mariaDb;
        TCatalogueInUse local, server(&mariaDb);
        for (TCatalogueInUse* catalogue : {&local, &server}) {
            for (const QString& number : QStringList{"00001", "00002", "00003", "00004", "00005"})
                catalogue->AddNote(number, "old", 5);
            catalogue->AddList("00001", "pump ", {"Dichtung Ø 5 ", "casing"}, 5);
            catalogue->AddList("00002", "gear ", {"washer"}, 5);
        }
        TCopiedItems("server", local.dbs).Write(local.dbs);
        const auto deleteNote = [&](const QString& number) {
            server.dbs.DeleteRecords(NOTIZ, {{NOTIZ::N_KVARI, "4110-0010"}, {NOTIZ::N_LFDNR, number}});
        };
        // Note 1 changed here alone and replaces the old one. Note 2 changed on both sides, so the
        // server keeps its own and ours becomes 6. Note 3 changed there and stays, 4 stays
        // deleted, and 5 returns because it was changed here. The server's changes bear minute 0,
        // earlier than the common state of minute 5, so times can't decide this.
        local.AddNote("00001", "here", 10);
        local.AddNote("00002", "mine", 10);
        server.AddNote("00002", "there", 0);  // by a clock that is slow
        server.AddNote("00003", "there", 0);
        deleteNote("00004");
        local.AddNote("00005", "here", 10);
        deleteNote("00005");
        local.dbs.DeleteRecords(BESTELL, {{BESTELL::B_SATZID, "00001"}, {BESTELL::B_LFDNR, "00002"}});
        server.dbs.DeleteRecords(BEST_H, {{BEST_H::B_SATZID, "00002"}});
        server.dbs.DeleteRecords(BESTELL, {{BESTELL::B_SATZID, "00002"}});
        // Both sides have begun a list 3 since the copy was made. They are different orders, so
        // the server's keeps the number and ours becomes 4.
        local.AddList("00003", "here", {"gasket"}, 10);
        server.AddList("00003", "there", {"casing"}, 0);
        for (int i = 0; i < 2; ++i) {
            const TCopiedItems copied = TCopiedItems::Read(local.dbs);
            QCOMPARE(copied.Origin(), "server");
            SendUserRows(local.dbs, server.dbs, copied);
            QCOMPARE(server.Notes(), "1here 2there 3there 5here 6mine");
            QCOMPARE(server.Lists(), "1pump =Dichtung Ø 5  3there=casing 4here=gasket");
        }
    }

    void ADatabaseFromAnOldDumpGetsWhatItLacks()
    {
        TTestServer mariaDb;
        TCatalogueInUse local, server(&mariaDb), dump(&mariaDb);
        server.AddNote("00001", "old");
        SendUserRows(local.dbs, server.dbs, TFileOf::User);  // an earlier visit
        // KEYVALUE comes along, so the dump bears the marks the server had at that time. It is
        // taken before note 2 and before the receipt below.
        for (const QString& table : {KEYVALUE, NOTIZ})
            dump.dbs.CopyTableFrom(server.dbs, table);
        server.AddNote("00002", "new");
        local.dbs.CopyTableFrom(server.dbs, NOTIZ);
        TCopiedItems copied(IdentifyUserTables(server.dbs), local.dbs);
        copied.LeaveReceipt(server.dbs);
        copied.Write(local.dbs);
        // The file has noted note 2 as common to both, but the dump is older than that, so its
        // absence there must not pass for a deletion. Once the dump has got the note, deleting it
        // is a real deletion and the note stays away.
        SendUserRows(local.dbs, dump.dbs, TFileOf::User);
        QCOMPARE(dump.Notes(), "1old 2new");
        dump.dbs.DeleteRecords(NOTIZ, {{NOTIZ::N_LFDNR, "00002"}});
        SendUserRows(local.dbs, dump.dbs, TFileOf::User);
        QCOMPARE(dump.Notes(), "1old");
    }

    void WhatHasMovedOnIsntBroughtAgain()
    {
        TTestServer mariaDb;
        TCatalogueInUse user, copy, first(&mariaDb), second(&mariaDb);
        user.AddList("00001", "pump", {"casing"});
        SendUserRows(user.dbs, first.dbs, TFileOf::User);
        first.dbs.UpdateRecord(BESTELL, {{BESTELL::B_SATZID, "00001"}},
                               MakeRecord({{BESTELL::B_FELD[0], "gasket"}}));
        // The user's casing went to the first server and became a gasket there. The second server
        // is made from that state, with only the copy to tell it where the rows came from. It must
        // still know the user's older version as a forerunner, or that would arrive as list 2.
        copy.CopyFrom(first);
        for (const QString& table : {BEST_H, BESTELL})
            second.dbs.CopyTableFrom(first.dbs, table);
        NoteImportedUserRows(copy.dbs, second.dbs);
        SendUserRows(user.dbs, second.dbs, TFileOf::User);
        QCOMPARE(second.Lists(), "1pump=gasket");
    }

    // The user has looked at it on his disk first, and has gone on with his lists here and there.
    void TheNextEditionFollowsToTheServerOfTheLastOne()
    {
        TTestServer mariaDb;
        TCatalogueInUse last, next, server(&mariaDb);
        for (const QString& number : QStringList{"00001", "00002", "00003", "00004", "00005"})
            last.AddList(number, "open", {"casing"});
        SendUserRows(last.dbs, server.dbs, TFileOf::Installation);
        // The new edition takes over lists that the old one has sent, and the server must know
        // them again. Then each side's change is carried through: list 1 gets the new subject, 2
        // is deleted on the server, 3 keeps the server's subject and 4 stays deleted.
        TakeRowsOfEarlierEdition(last.dbs, next.dbs);
        const auto send = [](TCatalogueInUse& catalogue, const QString& number, const QString& remark) {
            catalogue.dbs.UpdateRecord(BEST_H, {{BEST_H::B_SATZID, number}},
                                       MakeRecord({{BEST_H::B_BETREFF, remark}}));
        };
        send(next, "00001", "sent here");
        next.DeleteList("00002");
        send(server, "00003", "sent there");
        server.DeleteList("00004");
        SendUserRows(next.dbs, server.dbs, TFileOf::Installation);
        QCOMPARE(server.Lists(), "1sent here=casing 3sent there=casing 5open=casing");
    }

    // The server is at the end of a slow line.
    void NobodyFetchesAColleaguesPhotoToCompareIt()
    {
        TTestServer mariaDb;
        TCatalogueInUse colleague, local, server(&mariaDb);
        const auto addPhoto = [](TCatalogueInUse& catalogue, char content) {
            catalogue.AddNote("00002", "photo");
            catalogue.dbs.WriteBlob(NOTIZ, {{NOTIZ::N_LFDNR, "00002"}}, NOTIZ::N_ATTACH,
                                    QByteArray(500'000, content));
        };
        for (TCatalogueInUse* site : {&colleague, &local}) {
            site->AddNote("00001", "shipped");
            TCopiedItems::OfInstalled(site->dbs).Write(site->dbs);
            // The two photos have the same number, text and length and differ in their bytes
            // alone. The local one must still be told from the colleague's, and gets number 3.
            addPhoto(*site, site == &local ? '\x80' : '\x81');
        }
        SendUserRows(colleague.dbs, server.dbs, TFileOf::Installation);
        const auto sentBytes = [&] {
            return server.dbs.OpenSqlQuery("show session status like 'Bytes_sent'")
                .ReadQueryFieldByIndex(1)
                .toInt();
        };
        const int before = sentBytes();
        SendUserRows(local.dbs, server.dbs, TFileOf::Installation);
        SendUserRows(local.dbs, server.dbs, TCopiedItems());  // all are there
        // One photo has 500000 bytes, so a single one fetched in either visit would break the
        // limit.
        QVERIFY2(sentBytes() - before < 400'000, qPrintable(QString::number(sentBytes() - before)));
        QCOMPARE(server.Notes(), "1shipped 2photo 3photo");
    }

    // Its administrator may let users write in the tables of notes and orders alone.
    void AServerThatTakesNoMarksGetsEachListOnce()
    {
        TTestServer mariaDb;
        TCatalogueInUse local, server(&mariaDb);
        // Has to come before the trigger, after which no row can be inserted into keyvalue.
        IdentifyUserTables(server.dbs);
        server.dbs.GetDataBase().CreateAbfrageSqlString(
            "create trigger readonly before insert on keyvalue for each row signal sqlstate '45000'", {});
        local.AddList("00001", "open", {"casing"});
        SendUserRows(local.dbs, server.dbs, TFileOf::User);
        // The list is altered on the server, so its contents no longer match the user's. As the
        // server couldn't note its arrival, the knowledge has to be on the user's side, or the
        // list would come again beside list 2.
        server.DeleteList("00001");
        server.AddList("00001", "sent", {"casing"});
        local.AddList("00002", "next", {"washer"});
        SendUserRows(local.dbs, server.dbs, TFileOf::User);
        QCOMPARE(server.Lists(), "1sent=casing 2next=washer");
    }

    // There was no backup of it, and each site has no more than its own lists.
    void ALostServerThatASiteMakesAnewGetsTheListsOfTheOthers()
    {
        TTestServer mariaDb;
        TCatalogueInUse first, second, third, lost(&mariaDb), made(&mariaDb);
        const std::pair<TCatalogueInUse*, QString> sites[] = {
            {&second, "second"}, {&first, "first"}, {&third, "third"}};
        for (const auto& [site, subject] : sites) {
            site->AddList("00001", subject, {"casing"});
            SendUserRows(site->dbs, lost.dbs, TFileOf::Installation);
        }
        for (const QString& table : {BEST_H, BESTELL})
            made.dbs.CopyTableFrom(second.dbs, table);
        // The new server has the second site's list alone. That site finds it known. The first is
        // told that the server stands for a backup, brings its list as 2, and finds the server
        // known the next time. The third needs no such step, since a full visit brings its
        // forgotten list as well.
        NoteImportedUserRows(second.dbs, made.dbs);
        QVERIFY(!StampOfLeaving(made.dbs).isEmpty());  // its list may have been sent
        QVERIFY(SendForgottenRows(second.dbs, made.dbs, TFileOf::Installation) == TServerState::Known);
        QVERIFY(SendForgottenRows(first.dbs, made.dbs, TFileOf::Installation) == TServerState::FromBackup);
        SendUserRows(third.dbs, made.dbs, TFileOf::Installation);  // installs the catalogue again
        QCOMPARE(made.Lists(), "1second=casing 2first=casing 3third=casing");
        QVERIFY(SendForgottenRows(first.dbs, made.dbs, TFileOf::Installation) == TServerState::Known);
    }

    // It may have been sent before.
    void AListIsInDoubtWhenBothSidesHaveChangedOrDeletedIt()
    {
        TTestServer mariaDb;
        TCatalogueInUse server(&mariaDb), laptop;
        const auto inDoubt = [&] {
            QStringList numbers = NumbersOfListsInDoubt(server.dbs, server.dbs.ReadAllRecords(BEST_H));
            numbers.sort();
            return numbers.join(u' ');
        };
        IdentifyUserTables(server.dbs);
        server.AddList("00001", "yearly", {"casing"});
        server.AddList("00002", "pump", {"washer"});
        server.AddList("00003", "fan", {"belt"});
        server.AddList("00005", "gear", {"key"});
        server.AddList("00006", "valve", {"disc"});
        laptop.CopyFrom(server);
        for (const QString& list : QStringList{"00005", "00006"}) {
            server.AddLine(list, "bolt", 4);
            laptop.AddLine(list, "nut", list.toInt());
        }
        server.MailList("00006");
        // Number 3 is used again for a different list, begun on another day. The laptop's fan must
        // not be mixed with it, and gets number 7.
        server.DeleteList("00003");
        server.AddList("00003", "another", {"ring"}, 3);
        server.dbs.UpdateRecord(BEST_H, {{BEST_H::B_SATZID, "00003"}},
                                MakeRecord({{BEST_H::B_BDATUM, "20261202"}}));
        server.DeleteList("00001");
        server.AddLine("00002", "seal", 4);
        laptop.AddLine("00001", "seal", 4);
        laptop.AddLine("00003", "seal", 4);
        laptop.DeleteList("00002");
        QCOMPARE(inDoubt(), "");
        SendUserRows(laptop.dbs, server.dbs, TFileOf::Installation);
        // Lists 1 and 2 were changed on one side and deleted on the other: the changed one
        // survives, in doubt. Gear was changed on both, so both versions stay, as 5 and 8, in
        // doubt. Valve had been mailed, so 9 keeps only the nut that the sent copy lacks, and
        // neither is in doubt. New numbers start after 6, the highest in use, and leave the gap at
        // 4.
        QCOMPARE(server.Lists(),
                 "1yearly=casing+seal 2pump=washer+seal 3another=ring 5gear=key+bolt 6valve=disc+bolt "
                 "7fan=belt+seal 8gear=key+nut 9valve=nut");
        QCOMPARE(inDoubt(), "00001 00002 00005 00007 00008");
        SendUserRows(laptop.dbs, server.dbs, TFileOf::Installation);
        QCOMPARE(inDoubt(), "00001 00002 00005 00007 00008");
    }

    void ANoteThatWasDeletedOnTheRoadIsDeletedThere()
    {
        TTestServer mariaDb;
        TCatalogueInUse server(&mariaDb), laptop;
        for (const QString& number : QStringList{"00001", "00002", "00003"})
            server.AddNote(number, "old");
        laptop.CopyFrom(server);
        for (const QString& number : QStringList{"00001", "00002"})
            laptop.dbs.DeleteRecords(NOTIZ, {{NOTIZ::N_LFDNR, number}});
        server.AddNote("00002", "changed", 5);
        server.AddNote("00004", "new", 5);
        // Note 1 was the same there as when the laptop left, so its deletion is carried over. Note
        // 2 has changed meanwhile and outlives the deletion.
        for (int visit = 0; visit < 2; ++visit) {
            SendUserRows(laptop.dbs, server.dbs, TFileOf::Installation);
            QCOMPARE(server.Notes(), "2changed 3old 4new");
        }
    }

    void AListThatWasDeletedHereIsDeletedThere()
    {
        TTestServer mariaDb;
        TCatalogueInUse user, server(&mariaDb);
        for (const QString& number : QStringList{"00001", "00002", "00003"})
            user.AddList(number, "pump", {"casing"});
        SendUserRows(user.dbs, server.dbs, TFileOf::User);
        server.AddList("00004", "colleague", {"casing"});
        // Changed there since the visit, so deleting it in the user's file no longer removes it.
        // List 4 was never in his file, which must not count as a deletion either.
        server.dbs.UpdateRecord(BEST_H, {{BEST_H::B_SATZID, "00003"}},
                                MakeRecord({{BEST_H::B_BETREFF, "sent"}}));
        user.DeleteList("00002");
        user.DeleteList("00003");
        SendUserRows(user.dbs, server.dbs, TFileOf::User);
        QCOMPARE(server.Lists(), "1pump=casing 3sent=casing 4colleague=casing");
    }

    void AListThatGotAnotherNumberIsKnownAgain()
    {
        TTestServer mariaDb;
        TCatalogueInUse user, server(&mariaDb);
        server.AddList("00001", "there", {"casing"});
        user.AddList("00001", "here", {"casing"});
        SendUserRows(user.dbs, server.dbs, TFileOf::User);
        // The list takes its new number in the user's own file as well. Later edits and the
        // deletion under 00002 thus meet the right list, and list 1 of the server stays as it was.
        QCOMPARE(user.Lists(), "2here=casing");
        user.dbs.UpdateRecord(BESTELL, {{BESTELL::B_SATZID, "00002"}},
                              MakeRecord({{BESTELL::B_FELD[0], "gasket"}}));
        SendUserRows(user.dbs, server.dbs, TFileOf::User);
        QCOMPARE(server.Lists(), "1there=casing 2here=gasket");
        user.DeleteList("00002");
        SendUserRows(user.dbs, server.dbs, TFileOf::User);
        QCOMPARE(server.Lists(), "1there=casing");
    }

    void WhatABackupOfTheFileHadSentIsntBroughtAgain()
    {
        TTestServer mariaDb;
        TCatalogueInUse user, server(&mariaDb);
        for (const QString& number : QStringList{"00001", "00003"}) {
            // Only this record goes back to its earlier state, while the lists stay. The file has
            // then forgotten that it sent the list, and the server has to remember it, or a
            // deleted list would return. The first round puts back a record from before the first
            // visit, the second one that knows the first round.
            const TCopiedItems backup = TCopiedItems::Read(user.dbs);
            user.AddList(number, "pump", {"casing"});
            SendUserRows(user.dbs, server.dbs, TFileOf::User);
            server.DeleteList(number);
            backup.Write(user.dbs);
            user.AddList(FormatFiveDigits(number.toInt() + 1), "new", {"casing"});
            SendUserRows(user.dbs, server.dbs, TFileOf::User);
        }
        QCOMPARE(server.Lists(), "2new=casing 4new=casing");
    }

    void AListUnderAnEarlierNumberIsKnownAgain()
    {
        TCatalogueInUse backup, copy;
        copy.AddList("00001", "other", {"casing"});
        for (const QString& number : QStringList{"00003", "00004"})  // two of the same kind
            copy.AddList(number, "pump", {"casing"}, 5);
        backup.AddList("00001", "pump", {"casing"}, 5);
        // The backup's pump matches one of the two in the copy, not both, so the other is added as
        // 4. AddRowsOfServer keeps the numbers of the backup, and the list named other moves to 5
        // because 1 is taken. TakeRowsOfServer below does the reverse: the backup's pump goes from
        // 1 to 3, and other takes number 1.
        AddRowsOfServer(copy.dbs, backup.dbs);
        QCOMPARE(backup.Lists(), "1pump=casing 4pump=casing 5other=casing");
        backup.DeleteList("00004");
        backup.DeleteList("00005");
        QCOMPARE(TakeRowsOfServer(copy.dbs, backup.dbs, TCopiedItems()).listNumbers.value("00001"), "00003");
        QCOMPARE(backup.Lists(), copy.Lists());
    }

    // Each of them has sent another list since, and both move to a server.
    void AListIsOrderedOnceWhenOneComputerWasACopyOfTheOther()
    {
        TTestServer mariaDb;
        TCatalogueInUse first, second, other, server(&mariaDb);
        TCopiedItems::OfInstalled(other.dbs).Write(other.dbs);
        // The first two begin with the same lists at minute 0, as copies do. The third needs the
        // same parts but began at minute 5, which makes its lists orders of their own.
        for (TCatalogueInUse* computer : {&first, &second, &other})
            for (const QString& number : QStringList{"00001", "00002", "00003"})
                computer->AddList(number, {}, {"part " + number.right(1)}, computer == &other ? 5 : 0);
        first.MailList("00003");
        second.MailList("00002");
        second.dbs.InsertRecord(BESTELL, MakeRecord({{BESTELL::B_USER, second.user},
                                                     {BESTELL::B_SATZID, "00001"},
                                                     {BESTELL::B_LFDNR, "00002"}}));
        for (int visit = 0; visit < 2; ++visit)
            for (TCatalogueInUse* computer : {&first, &second})
                SendUserRows(computer->dbs, server.dbs, TFileOf::Installation);
        const auto numbersOfSent = [&] {
            QStringList numbers;
            for (const TArvRecord& head : server.dbs.ReadAllRecords(BEST_H))
                if (!head.GetValue(BEST_H::B_RECH.back()).isEmpty())
                    numbers += head.GetValue(BEST_H::B_SATZID).right(1);
            numbers.sort();
            return numbers.join(u' ');
        };
        // Lists 2 and 3 were each mailed on one computer and open on the other, and each must end
        // as one sent list. An open twin left beside it could be ordered twice.
        QCOMPARE(server.Lists(), "1=part 1 2=part 2 3=part 3 4=part 1+");  // 4 has got a line more
        QCOMPARE(numbersOfSent(), "2 3");
        SendUserRows(other.dbs, server.dbs, TFileOf::Installation);  // needs the same parts
        QCOMPARE(server.Lists(), "1=part 1 2=part 2 3=part 3 4=part 1+ 5=part 1 6=part 2 7=part 3");
        QCOMPARE(numbersOfSent(), "2 3");
    }

    // It was open when a laptop left with it. Then it went out on one side, and got other parts on the other.
    void AnOpenListKeepsWhatItsSentCopyLacks()
    {
        TTestServer mariaDb;
        for (const TFileOf owner : {TFileOf::Installation, TFileOf::User})
            for (const bool isSentThere : {true, false}) {
                TCatalogueInUse laptop, server(&mariaDb);
                laptop.AddList("00001", "pump", {"casing", "gasket"});
                laptop.AddList("00002", "inquiry", {"casing"}, 1);
                SendUserRows(laptop.dbs, server.dbs, owner);
                TCatalogueInUse &sent = isSentThere ? server : laptop, &open = isSentThere ? laptop : server;
                sent.MailList("00001");
                sent.MailList("00002", "A");
                open.AddLine("00001", "washer", 6);
                open.AddLine("00002", "washer", 8);
                // The open copy gives up casing and gasket, which have gone out, and keeps the
                // washer. The list already on the server keeps number 1 either way, and the one
                // from the laptop becomes 3. The inquiry, mailed with a mark, isn't divided: its
                // open copy keeps the casing too.
                const QString lists =
                    isSentThere ? QString("1pump=casing+gasket 2inquiry=casing 3pump=washer")
                                : QString("1pump=washer 2inquiry=casing+washer 3pump=casing+gasket");
                const QString inquiry =
                    isSentThere ? QString(" 4inquiry=casing+washer") : QString(" 4inquiry=casing");
                for (int visit = 0; visit < 2; ++visit) {
                    SendUserRows(laptop.dbs, server.dbs, owner);
                    QCOMPARE(server.Lists(), lists + inquiry);
                    QCOMPARE(server.ListsChangedSinceSent(), "");
                }
                if (!isSentThere)
                    continue;
                // In a user's file the open list has taken its new number 3, in an installation it
                // is still 1. Either way the server's washer list gets the seal and nothing that
                // was sent.
                laptop.AddLine(owner == TFileOf::User ? "00003" : "00001", "seal", 7);
                SendUserRows(laptop.dbs, server.dbs, owner);
                QCOMPARE(server.Lists(), lists + "+seal" + inquiry);
            }
    }

    // More are needed of its only part, or of one of two.
    void AQuantityThatWasRaisedBesideTheSentCopyTellsOfThat()
    {
        TTestServer mariaDb;
        for (const TFileOf owner : {TFileOf::Installation, TFileOf::User}) {
            const bool isSentThere = owner == TFileOf::User;
            TCatalogueInUse laptop, server(&mariaDb);
            laptop.AddList("00001", "ring", {"2"});
            laptop.AddList("00002", "pump", {"2", "gasket"}, 1);
            SendUserRows(laptop.dbs, server.dbs, owner);
            for (const QString& list : QStringList{"00001", "00002"}) {
                (isSentThere ? server : laptop).MailList(list);
                (isSentThere ? laptop : server).RaiseFirstLine(list, "5", 5 + list.toInt());
            }
            for (int visit = 0; visit < 2; ++visit) {
                SendUserRows(laptop.dbs, server.dbs, owner);
                // The raised line goes into the open list with its whole new quantity, 5 and not
                // the 3 that are missing, and the gasket is left out as already sent. Since that
                // line repeats something that has gone out, the open list bears the sign of a
                // change since sending.
                QCOMPARE(server.Lists(), isSentThere ? "1ring=2 2pump=2+gasket 3ring=5 4pump=5"
                                                     : "1ring=5 2pump=5 3ring=2 4pump=2+gasket");
                QCOMPARE(server.ListsChangedSinceSent(), isSentThere ? "00003 00004" : "00001 00002");
            }
        }
    }

    // Each computer was alone until now, and both lists have the first number. Older programs noted only the
    // day on which a list was begun, so those may be copies.
    void AnOpenListIsntSentBecauseAnotherOfItsNumberWas()
    {
        TTestServer mariaDb;
        for (const bool isOfOlderProgram : {false, true})
            for (const bool isSentThere : {true, false}) {
                TCatalogueInUse local, server(&mariaDb);
                TCatalogueInUse &sent = isSentThere ? server : local, &open = isSentThere ? local : server;
                sent.AddList("00001", "", {"21"}, 1);
                open.AddList("00001", "", {"5"}, 2);
                // With the minute in B_BDATUM the lists show themselves to be two orders. With the
                // day alone they might be copies, one of them sent, so the open one has to be in
                // doubt. In both cases it stays open and whole.
                if (isOfOlderProgram)
                    for (TCatalogueInUse* computer : {&local, &server})
                        computer->dbs.UpdateRecord(BEST_H, {{BEST_H::B_SATZID, "00001"}},
                                                   MakeRecord({{BEST_H::B_BDATUM, "20261201"}}));
                sent.MailList("00001");
                SendUserRows(local.dbs, server.dbs, TFileOf::Installation);
                QCOMPARE(server.Lists(), isSentThere ? "1=21 2=5" : "1=5 2=21");
                QCOMPARE(server.ListsChangedSinceSent(), "");
                TArvRecords openLists = server.dbs.ReadAllRecords(BEST_H);
                openLists.DeleteIf(
                    [](const TArvRecord& head) { return !head.GetValue(SentField()).isEmpty(); });
                QCOMPARE(openLists.Count(), 1);
                QCOMPARE(NumbersOfListsInDoubt(server.dbs, openLists).size(), isOfOlderProgram ? 1 : 0);
            }
    }

    // There, nothing could note that the user is to be asked.
    void AnOpenListOfAnOlderProgramCountsAsSentInAUsersFile()
    {
        TCatalogueInUse added, own;
        added.AddList("00001", "", {"21"}, 1);
        own.AddList("00001", "", {"5"}, 2);
        for (TCatalogueInUse* computer : {&added, &own})
            computer->dbs.UpdateRecord(BEST_H, {{BEST_H::B_SATZID, "00001"}},
                                       MakeRecord({{BEST_H::B_BDATUM, "20261201"}}));
        own.MailList("00001");
        // The added list might be a copy of the sent list 1, so instead of a doubt it gets the
        // sign that ListsChangedSinceSent looks for.
        SendUserRows(added.dbs, own.dbs, TCopiedItems::Read(added.dbs));
        QCOMPARE(own.Lists(), "1=5 2=21");
        QCOMPARE(own.ListsChangedSinceSent(), "00002");
    }

    // They have followed the user's new login, for example.
    void ListsThatWereWrittenAtOnceAreSeveralOrders()
    {
        TTestServer mariaDb;
        TCatalogueInUse user, server(&mariaDb);
        user.AddList("00001", "sent", {"casing"});
        user.MailList("00001");
        SendUserRows(user.dbs, server.dbs, TFileOf::User);
        // Begun at the same minute 0 and with the same part as list 1, which has been mailed. It
        // must still arrive as an open list of its own.
        user.AddList("00002", "open", {"casing"});
        SendUserRows(user.dbs, server.dbs, TFileOf::User);
        QCOMPARE(server.Lists(), "1sent=casing 2open=casing");
    }

    void AListThatComesFromTheServerIsDividedLikewise()
    {
        TTestServer mariaDb;
        for (const bool isSentThere : {true, false}) {
            TCatalogueInUse own, copy, server(&mariaDb);
            own.AddList("00001", "pump", {"casing", "gasket"});
            SendUserRows(own.dbs, server.dbs, TFileOf::User);
            (isSentThere ? server : own).MailList("00001");
            (isSentThere ? own : server).AddLine("00001", "washer", 6);
            (isSentThere ? own : server).RaiseFirstLine("00001", "casings", 6);
            // The server's state reaches the user's file through a copy, not by a visit. The
            // file's own record is read before the rows are taken, because it has to tell what the
            // file knew until then, and is joined with the copy's record afterwards.
            copy.CopyFrom(server);
            const TCopiedItems known = TCopiedItems::Read(own.dbs);
            const TSeenItems taken = TakeRowsOfServer(copy.dbs, own.dbs, known);
            TCopiedItems::Read(copy.dbs).TakenBy(known, taken.items).Write(own.dbs);
            const QString lists = isSentThere ? QString("1pump=casing+gasket 2pump=casings+washer")
                                              : QString("1pump=casings+washer 2pump=casing+gasket");
            QCOMPARE(own.Lists(), lists);
            QCOMPARE(own.ListsChangedSinceSent(), isSentThere ? "00002" : "00001");
            SendUserRows(own.dbs, server.dbs, TFileOf::User);
            QCOMPARE(server.Lists(), lists);
        }
    }

    // They began as copies of each other, or were installed apart.
    void ListsOfTheSamePartsAreSeveralOrders()
    {
        TTestServer mariaDb;
        for (const bool areCopies : {true, false}) {
            TCatalogueInUse first, second, server(&mariaDb);
            // The second computer either takes over this record, as a copy does, or has none. In
            // both cases the lists have the same part and differ in the minute, so three must
            // reach the server.
            TCopiedItems::OfInstalled(first.dbs).Write(first.dbs);
            if (areCopies)
                TCopiedItems::Read(first.dbs).Write(second.dbs);
            first.AddList("00001", "", {"washer"}, 1);
            second.AddList("00001", "", {"washer"}, 2);
            second.AddList("00002", "", {"washer"}, 3);
            for (int visit = 0; visit < 3; ++visit) {
                for (TCatalogueInUse* computer : {&first, &second})
                    SendUserRows(computer->dbs, server.dbs, TFileOf::Installation);
                QCOMPARE(server.Lists(), "1=washer 2=washer 3=washer");
                // With KEYVALUE the server loses its marks as well, and the last visit has to
                // bring the three lists again without taking them for deleted.
                if (visit == 1)  // the server is lost
                    for (const QString& table : {KEYVALUE, BEST_H, BESTELL})
                        server.dbs.EmptyTable(table);
            }
        }
    }

    // Programs before these marks copied them, and their users may have changed them since.
    void AUsersFileBringsNoListsOfOthersAndNoUnusedOnes()
    {
        TTestServer mariaDb;
        TCatalogueInUse user, server(&mariaDb);
        user.AddList("00001", "mine", {"casing"});
        user.AddList("00003", "", {});
        // Changed only now, so the first two lists are the user's own and the next one isn't. List
        // 3 has neither subject nor parts, which leaves list 1 alone to be sent.
        user.user = "somebody else";
        user.AddList("00002", "old", {"casing"});
        SendUserRows(user.dbs, server.dbs, TFileOf::User);
        QCOMPARE(server.Lists(), "1mine=casing");
    }
};

ORVANE_TEST(TSentRowsTest)
#include "sent_rows_test.moc"
