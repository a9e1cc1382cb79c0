/*
 * Checks that notes are stored, found again and kept when the catalogue or another viewer changes.
 * A note is saved for a subject, such as a position in an assembly, a part or a chapter, and is
 * looked up by subject. The tests save notes, then move, replace or remove what they were written
 * for, and ask where they appear now. Others save or delete with a note read earlier, which has to
 * match the stored state, or check numbers, failed saves and attachment names.
 */
#include "database/notes.h"

#include "database/database_keys.h"
#include "database/document_links.h"
#include "database/katalog_rows.h"
#include "database/position_notes.h"
#include "database/transfer/copied_items.h"
#include "foundation/files/checked_files.h"
#include "foundation/system/errors.h"
#include "support/test_database.h"
#include "support/test_runner.h"

namespace {

// The fields are type, key, version, language and position. The two subjects differ in type, so
// Summary tells a note on one from a note on the other.
const TNotizParameter position = {"S", "PUMP", "A", "DE", "00002"};
const TNotizParameter material = {"M", "4711", "A", "DE"};

// Sorting makes the result independent of the reading order. Only notes found at the two subjects
// above appear.
QString Summary(TArvDbs& dbs)
{
    QStringList notes;
    for (const TNote& note : ReadNotes(dbs, {position, material}))
        notes += note.subject.type + u':' + note.content.text + note.content.attachment.fileName;
    notes.sort();
    return notes.join(u' ');
}

}  // namespace

class TNotesTest : public QObject
{
    Q_OBJECT

private slots:
    void StoresInEveryDataVersion_data();
    void StoresInEveryDataVersion();
    void FindsPartsWhateverTheirPositions();
    void FollowsReplacedNeighbours_data();
    void FollowsReplacedNeighbours();
    void FindsNotesOfOtherVersions();
    void FindsNotesOfRemovedAssembliesAtTheirParts();
    void FindsNotesOfReplacedParts();
    void FollowsPartsThatAnotherEditionHasMoved();
    void FollowsChaptersByTheirText();
    void KeepsWhatAnotherViewerWrote();
    void ANewNoteDoesNotTakeTheNumberOfACopiedOne();
    void StoresAllOrNothing();
    void TellsChaptersApartThatBeginAlike();
    void NamesAttachments_data();
    void NamesAttachments();
};

void TNotesTest::StoresInEveryDataVersion_data()
{
    QTest::addColumn<int>("dataVersion");
    // Of these, 18 knows neither change dates, which begin with 25, nor attachments, which this
    // test uses from 28 on.
    for (const int version : {18, 28, 41})
        QTest::addRow("%d", version) << version;
}

void TNotesTest::StoresInEveryDataVersion()
{
    QFETCH(int, dataVersion);
    TTestDatabase database(dataVersion);
    TArvDbs& dbs = database.dbs;
    TNoteContent content = {"Title", "one\ntwo"};
    if (dataVersion >= 28)
        content.attachment = {"Maß.txt", "a\nb"};

    SaveNote(dbs, {}, material, {"", "other"});
    TNote note = SaveNote(dbs, {}, position, content);
    QCOMPARE(note.changed.isValid(), dataVersion >= 25);
    // Saving a note that was read for another subject moves it, so nothing may be left at the
    // position.
    note = SaveNote(dbs, note, material, content);
    QVERIFY(!HasNotesFor(dbs, position));
    // Notes are read back with the attachment in its stored form, so the expected content has to
    // be brought into that form before comparing.
    content.attachment = content.attachment.AsStored();
    QCOMPARE(ReadNotes(dbs, {material}).at(0).content, content);

    if (dataVersion >= 28) {
        const QString file = database.folder.filePath("Maß.txt");
        QVERIFY(dbs.SaveNoteAttachment(material, note.runningNumber, file));
        QCOMPARE(TSourceFile(file).readAll(), "a\nb");
        QVERIFY(dbs.LoadNoteAttachment(material, note.runningNumber, file));
        QCOMPARE(ReadNotes(dbs, {material}).at(0).content, content);
        const auto stored = ListStoredAttachments(dbs);
        // The same attachments pass a limit of 1000 and fail a limit of 1, as the file content
        // alone has three bytes.
        CheckAttachmentSizes(stored, 1000);
        QVERIFY_EXCEPTION_THROWN(CheckAttachmentSizes(stored, 1), NqException);
    }

    // The content is replaced as a whole: without an attachment in the new content, the old one
    // goes too.
    note = SaveNote(dbs, note, material, {"", "bare"});
    QCOMPARE(Summary(dbs), "M:bare M:other");
    QVERIFY(DeleteNoteAsRead(dbs, note));
    QCOMPARE(Summary(dbs), "M:other");
}

// Two viewers share the notes, and one of them has an update.
void TNotesTest::FindsPartsWhateverTheirPositions()
{
    TTestDatabase database;
    TTestDatabase update;
    TArvDbs& dbs = database.dbs;
    // A second connection to the same database, so both viewers read and write the same notes.
    // Only this one gets the update with the changed catalogue.
    TArvDbs updated(database.config);
    updated.SetConnected(true);
    const auto setPart = [](TArvDbs& catalogue, int number, const QString& part) {
        catalogue.InsertRecord(KATALOG, MakeRecord({{KATALOG::K_VARI, "PUMP"},
                                                    {KATALOG::K_VER, "A"},
                                                    {KATALOG::K_LFDNR, FormatFiveDigits(number)},
                                                    {KATALOG::K_MATNR, part},
                                                    {KATALOG::K_MVER, "A"}}));
    };
    const auto subject = [](int number) {
        return TNotizParameter{"S", "PUMP", "A", "DE", FormatFiveDigits(number)};
    };
    const auto notesAt = [&](TArvDbs& viewer, const TNotizParameter& place) {
        QStringList texts;
        for (const TNote& note : ReadNotes(viewer, {place}))
            texts += note.content.text + note.content.attachment.fileName;
        texts.sort();
        // Both sides are true or false together only when the two lookups disagree. The extra text
        // then makes the comparison that follows fail visibly.
        if (HasNotesFor(viewer, place) == texts.isEmpty())
            texts += "HasNotesFor differs";
        return texts.join(u' ');
    };
    // Positions 1 to 5 are separated by bars, and after "M:" come the notes shown at part 4711
    // itself. That end stays empty while the assembly still shows them.
    const auto notesOf = [&](TArvDbs& viewer) {
        QStringList notes;
        for (int number = 1; number <= 5; ++number)
            notes += notesAt(viewer, subject(number));
        return notes.join(u'|') + " M:" + notesAt(viewer, material);
    };
    const QStringList parts = {"ring", "4711", "bolt", "ring"};
    for (int i = 0; i < parts.size(); ++i)
        setPart(dbs, i + 1, parts[i]);
    SaveNote(dbs, {}, subject(1), {"", "upper"});
    SaveNote(dbs, {}, subject(2), {"", "gasket", {"photo", "bytes"}});
    // Written directly, this note lacks the part it belongs to. RememberParts adds it from the
    // catalogue, which must happen before the positions change, since afterwards position 3 holds
    // something else for the updated viewer.
    dbs.InsertRecord(NOTIZ, MakeRecord(NoteKey(subject(3), "00001", 41)));  // as older programs do
    dbs.UpdateRecord(NOTIZ, NoteKey(subject(3), "00001", 41), MakeRecord({{NOTIZ::N_TEXT, "bolt"}}));
    RememberParts(dbs, ReadNotesWithoutPart(dbs));
    QCOMPARE(ReadNotesWithoutPart(dbs).Count(), 0);
    SaveNote(dbs, {}, subject(4), {"", "lower"});

    // The inserted part pushes the others down by one. The gasket note follows 4711 from 2 to 3,
    // and the note on the second ring goes from 4 to 5 without being mixed up with the one on the
    // first.
    const QStringList newParts = {"ring", "new", "4711", "bolt", "ring"};
    for (int i = 0; i < newParts.size(); ++i)
        setPart(update.dbs, i + 1, newParts[i]);
    database.config.Write(keys::UpdateIsNew, false);
    QVERIFY(updated.AttachUpdateDataBase(&update.config));
    QCOMPARE(notesOf(dbs), "upper|gasketphoto|bolt|lower| M:");
    QCOMPARE(notesOf(updated), "upper||gasketphoto|bolt|lower M:");

    // What stands at a position that the other viewer lacks is at the next one there.
    SaveNote(updated, {}, subject(2), {"", "new"});
    SaveNote(updated, {}, subject(3), {"", "second"});
    SaveNote(updated, ReadNotes(updated, {subject(4)}).at(0), subject(4), {"", "changed"});
    QVERIFY(DeleteNoteAsRead(updated, ReadNotes(updated, {subject(5)}).at(0)));
    // For the viewer without the update, 4711 stands at 2 and bolt at 3. So "second" appears at 2
    // and "changed" at 3, while "new" joins 4711 because its own part is missing there.
    QCOMPARE(notesOf(updated), "upper|new|gasketphoto second|changed| M:");
    QCOMPARE(notesOf(dbs), "upper|gasketphoto new second|changed|| M:");

    // A position that gets another part keeps its notes, also when a part like the former one stands
    // elsewhere.
    const auto replace = [&](int number, const QString& part) {
        update.dbs.UpdateRecord(KATALOG, {{KATALOG::K_LFDNR, FormatFiveDigits(number)}},
                                MakeRecord({{KATALOG::K_MATNR, part}}));
    };
    replace(3, "seal");
    // Another ring still stands at 5, yet the note stays at 1 and reports the ring it was written
    // for.
    replace(1, "cover");
    QCOMPARE(notesOf(updated), "upper|new|gasketphoto second|changed| M:");
    QCOMPARE(ReadNotes(updated, {subject(1)}).at(0).writtenFor, "ring");
    QCOMPARE(ReadNotes(updated, {subject(4)}).at(0).writtenFor, "");
    // Saving ties the note to the seal. It must then stay there, even when both neighbours are
    // replaced next.
    SaveNote(updated, ReadNotes(updated, {subject(3)}).at(0), subject(3), {"", "of the seal"});
    replace(2, "first");
    replace(4, "last");
    QVERIFY(notesAt(updated, subject(3)).contains("of the seal"));

    // The whole assembly gets version B. Its notes were written for version A and must still be
    // found.
    for (int number = 1; number <= 4; ++number)
        dbs.UpdateRecord(KATALOG, PositionKey({{"PUMP", "A"}, FormatFiveDigits(number)}),
                         MakeRecord({{KATALOG::K_VER, "B"}}));
    QCOMPARE(notesAt(dbs, {"S", "PUMP", "B", "DE", "00001"}), "upper");
}

void TNotesTest::FollowsReplacedNeighbours_data()
{
    QTest::addColumn<QString>("now");
    // The note is on c. The parts b1, c1 and d1 have no entry in the history, so only their places
    // tell what they replaced.
    QTest::newRow("all in their places") << "z a b1 c1 d1 e f";
    QTest::newRow("behind a new one") << "z new a b1 c1 d1 e f";
    QTest::newRow("without an earlier one") << "a b1 c1 d1 e f";
    // Here c3 follows c in two steps, by way of c2, and its place has shifted because b is gone.
    QTest::newRow("by a successor, without one of them") << "z a c3 d1 e f";
    // A known successor counts more than the place: x stands where c was, but the note belongs to
    // c3 at the end.
    QTest::newRow("by a successor that moved") << "z a b1 x d1 e f c3";
    QTest::newRow("moved, and there twice now") << "z a b x d e f c c";
}

// A note on c, beside others that are replaced too
void TNotesTest::FollowsReplacedNeighbours()
{
    QFETCH(QString, now);
    TTestDatabase database;
    TArvDbs& dbs = database.dbs;
    const auto setParts = [&](const QString& parts) {
        dbs.DeleteRecords(KATALOG, {{KATALOG::K_VARI, "PUMP"}});
        int number = 0;
        for (const QString& part : parts.split(u' '))
            dbs.InsertRecord(KATALOG, MakeRecord({{KATALOG::K_VARI, "PUMP"},
                                                  {KATALOG::K_VER, "A"},
                                                  {KATALOG::K_LFDNR, FormatFiveDigits(++number)},
                                                  {KATALOG::K_MATNR, part}}));
    };
    // The note has to be saved while c still stands at 00004, before the parts are exchanged.
    setParts("z a b c d e f");
    SaveNote(dbs, {}, {"S", "PUMP", "A", "DE", "00004"}, {"", "text"});
    // The history runs in a circle, c to c2 to c3 and back to c, so the search for successors has
    // to end by itself.
    for (const auto& [older, newer] : {std::pair<QString, QString>("c", "c2"), {"c2", "c3"}, {"c3", "c"}})
        dbs.InsertRecord(HISTORY, MakeRecord({{HISTORY::H_MATNR_A, older}, {HISTORY::H_MATNR_N, newer}}));
    setParts(now);
    QString found;
    for (const TArvRecord& row : dbs.ReadRecords(KATALOG, {{KATALOG::K_VARI, "PUMP"}}))
        if (HasNotesFor(dbs, {"S", "PUMP", "A", "DE", row.GetValue(KATALOG::K_LFDNR)}))
            found += row.GetValue(KATALOG::K_MATNR);
    // Rows are visited by position and only the first hit counts. It must be c or what came after
    // it; a note shown at x would come first and fail.
    QCOMPARE(found.left(1), "c");
}

void TNotesTest::FindsNotesOfOtherVersions()
{
    TTestDatabase database;
    TArvDbs& dbs = database.dbs;
    const QList<TNotizParameter> subjects = {
        material, {"B", "PLAN", "1", "DE"}, {"K", "MANUAL", "Betriebsanleitung", "DE", {}, "3"}};
    // Taken by value, since the version is changed below and the list is const.
    for (TNotizParameter subject : subjects) {
        SaveNote(dbs, {}, subject, {"", "text"});
        (subject.type == u"K" ? subject.documentVersion : subject.version) = "next";
        const TNote note = ReadNotes(dbs, {subject}).at(0);
        QVERIFY(!note.writtenFor.isEmpty());
        SaveNote(dbs, note, subject, {"", "changed"});
        // Saving under the new version must replace the note, not leave a second one beside the
        // old.
        QCOMPARE(ReadNotes(dbs, {subject}).size(), 1u);
        QCOMPARE(ReadNotes(dbs, {subject}).at(0).content.text, "changed");
    }
}

void TNotesTest::KeepsWhatAnotherViewerWrote()
{
    TTestDatabase database;
    TArvDbs& dbs = database.dbs;
    // The name begins with a plus sign so that Summary, which puts text and file name together,
    // stays readable.
    const TNoteAttachment photo = {"+photo", "bytes"};
    const TNote read = SaveNote(dbs, {}, position, {"", "first", photo});

    const TNote theirs = SaveNote(dbs, read, position, {"", "theirs", photo});
    // The note has changed since it was read, so it is not deleted, and saving from the old state
    // adds "mine" beside "theirs" instead of overwriting it.
    QVERIFY(!DeleteNoteAsRead(dbs, read));
    SaveNote(dbs, read, position, {"", "mine", photo});
    QCOMPARE(Summary(dbs), "S:mine+photo S:theirs+photo");

    // A text alone was changed in two viewers. Each note has the file then.
    const TNoteAttachment stored = photo.AsStored();
    // This save still matches and replaces "theirs". The next starts from the same, now outdated
    // note and becomes a separate one, which must have the file's bytes as well.
    SaveNote(dbs, theirs, position, {"", "ours", stored});
    const TNote copy = SaveNote(dbs, theirs, position, {"", "late", stored});
    QCOMPARE(Summary(dbs), "S:late+photo S:mine+photo S:ours+photo");
    QCOMPARE(ReadAttachment(dbs, copy), *photo.data);

    QVERIFY(DeleteNoteAsRead(dbs, copy));
    // The note it was read from is gone, so the text is stored as a new one and not lost.
    SaveNote(dbs, copy, position, {"", "again", photo});
    QCOMPARE(Summary(dbs), "S:again+photo S:mine+photo S:ours+photo");
}

void TNotesTest::ANewNoteDoesNotTakeTheNumberOfACopiedOne()
{
    TTestDatabase database;
    TArvDbs& dbs = database.dbs;
    SaveNote(dbs, {}, position, {"", "first"});
    const TNote last = SaveNote(dbs, {}, position, {"", "last"});
    TCopiedItems("server", dbs).Write(dbs);
    QVERIFY(DeleteNoteAsRead(dbs, last));
    // Number 00002 is free again but was recorded as copied. Reusing it would make a different
    // note look like the copied one, so 00003 follows. Other subjects count for themselves.
    QCOMPARE(SaveNote(dbs, {}, position, {"", "new"}).runningNumber, "00003");
    QCOMPARE(SaveNote(dbs, {}, material, {"", "new"}).runningNumber, "00001");
}

void TNotesTest::StoresAllOrNothing()
{
    const TEngineSpy spy;
    TTestDatabase database;
    TArvDbs& dbs = database.dbs;
    const TNote read = SaveNote(dbs, {}, position, {"", "first"});
    QVERIFY_THROWS_EXCEPTION(NqException, SaveNote(dbs, read, position, {"", QString(51, u'x')}));
    // The failing save would also have moved the note to the part. The old one must still be at
    // its position, and nothing may have arrived at the part.
    QVERIFY_THROWS_EXCEPTION(NqException,
                             SaveNote(dbs, read, material, {"", "second", {"film", QByteArray(2000, 'x')}}));
    QCOMPARE(Summary(dbs), "S:first");
}

void TNotesTest::FindsNotesOfRemovedAssembliesAtTheirParts()
{
    TTestDatabase database;
    TArvDbs& dbs = database.dbs;
    dbs.InsertRecord(KATALOG, MakeRecord({{KATALOG::K_VARI, "PUMP"},
                                          {KATALOG::K_VER, "2"},
                                          {KATALOG::K_LFDNR, "00001"},
                                          {KATALOG::K_MATNR, material.key},
                                          {KATALOG::K_MVER, material.version}}));
    SaveNote(dbs, {}, {"S", "PUMP", "2", "DE", "00001"}, {"", "text"});
    dbs.DeleteRecords(KATALOG, {{KATALOG::K_VARI, "PUMP"}});
    const std::vector<TNote> notes = ReadNotes(dbs, {material});
    QCOMPARE(notes.size(), 1u);
    // The part is the very one that stood at the position, so no former part is named although the
    // assembly is gone.
    QCOMPARE(notes[0].writtenFor, "");
}

void TNotesTest::FindsNotesOfReplacedParts()
{
    TTestDatabase database;
    TArvDbs& dbs = database.dbs;
    SaveNote(dbs, {}, material, {"", "text"});
    dbs.InsertRecord(HISTORY, MakeRecord({{HISTORY::H_MATNR_A, "4711"},
                                          {HISTORY::H_MVER_A, "A"},
                                          {HISTORY::H_MATNR_N, "NEW"},
                                          {HISTORY::H_MVER_N, "A"}}));
    const std::vector<TNote> notes = ReadNotes(dbs, {{"M", "NEW", "A", "DE"}});
    QCOMPARE(notes.size(), 1u);
    QCOMPARE(notes[0].writtenFor, "4711");
    // Deleting through the successor removes the one stored note, so the old part has none left
    // either.
    QVERIFY(DeleteNoteAsRead(dbs, notes[0]));
    QVERIFY(!HasNotesFor(dbs, material));
}

void TNotesTest::FollowsPartsThatAnotherEditionHasMoved()
{
    TTestDatabase database;
    TArvDbs& dbs = database.dbs;
    for (const auto& [number, part] :
         {std::pair<QString, QString>("00002", "OTHER"), std::pair<QString, QString>("00003", "4711")})
        dbs.InsertRecord(KATALOG, MakeRecord({{KATALOG::K_VARI, "PUMP"},
                                              {KATALOG::K_VER, "A"},
                                              {KATALOG::K_LFDNR, number},
                                              {KATALOG::K_MATNR, part},
                                              {KATALOG::K_MVER, "A"}}));
    TNotizParameterList subjects = {position, material};
    // The part in the second subject tells where to look: it stands at 00003, and the position in
    // the first subject is changed to that.
    FollowPosition(dbs, subjects);
    QCOMPARE(subjects[0].position, "00003");
    // A part that the assembly does not contain leaves the position as it is.
    subjects[1].key = "GONE";
    FollowPosition(dbs, subjects);
    QCOMPARE(subjects[0].position, "00003");
}

void TNotesTest::FollowsChaptersByTheirText()
{
    TTestDatabase database;
    TArvDbs& dbs = database.dbs;
    const auto chapter = [](const QString& number, const QString& text) {
        return MakeRecord({{KAPITEL::K_SPRACH, "DE"},
                           {KAPITEL::K_KNOTEN, "0"},
                           {KAPITEL::K_LFDNR, number},
                           {KAPITEL::K_TEXT, text}});
    };
    const TNotizParameter second = {"K", "0", {}, "DE", "00002"};
    const TNotizParameter third = {"K", "0", {}, "DE", "00003"};
    dbs.InsertRecord(KAPITEL, chapter("00002", "Werkstatt"));
    SaveNote(dbs, {}, second, {"", "text"});
    // The old row has to move before the new one is inserted, because the condition names only the
    // number and would otherwise match both rows.
    dbs.UpdateRecord(KAPITEL, {{KAPITEL::K_LFDNR, "00002"}}, chapter("00003", "Werkstatt"));
    dbs.InsertRecord(KAPITEL, chapter("00002", "Tauchpumpen"));
    QVERIFY(!HasNotesFor(dbs, second));
    QCOMPARE(ReadNotes(dbs, {third}).size(), 1u);
}

void TNotesTest::TellsChaptersApartThatBeginAlike()
{
    TTestDatabase database;
    TRelInfoDocument chapter = {{"DE", "0"}, "00001", {"DE", "BA", "1"}, "5", "Bedienung vorne"};
    SaveNote(database.dbs, {}, NoteSubjectOf(chapter), {"", "front"});
    QVERIFY(HasNotesFor(database.dbs, NoteSubjectOf(chapter)));
    // Number and document stay the same, and the texts differ only after the first word. The whole
    // text therefore has to count in the subject.
    chapter.chapterText = "Bedienung hinten";
    QVERIFY(!HasNotesFor(database.dbs, NoteSubjectOf(chapter)));
}

void TNotesTest::NamesAttachments_data()
{
    QTest::addColumn<QByteArray>("blob");
    QTest::addColumn<QString>("name");
    // Content that was not packed carries no name. A general one is used, with the suffix taken
    // from the signature at the start.
    QTest::newRow("bare file") << QByteArray("%PDF-1.4") << "attachment.pdf";
    // Both kinds of slash separate folders, and only the last part is kept.
    QTest::newRow("folders") << PackAttachment({"../..\\x/.profile", "%PDF-1.4"}) << ".profile";
    QTest::newRow("dots") << PackAttachment({"..", "%PDF-1.4"}) << "attachment.pdf";
    // The character U+202E turns the display of what follows around, so this name would look like
    // "aexe.pdf". It is removed, as is the line end.
    QTest::newRow("turned around") << PackAttachment({"a\u202Efdp.exe\r", "%PDF-1.4"}) << "afdp.exe";
    // The letter ä takes two bytes in UTF-8, so 118 of them and the four of ".pdf" make 240 bytes.
    // The cut is made before the suffix, which survives.
    QTest::newRow("too long") << PackAttachment({QString(300, u'ä') + ".pdf", "%PDF-1.4"})
                              << QString(118, u'ä') + ".pdf";
}

void TNotesTest::NamesAttachments()
{
    QFETCH(QByteArray, blob);
    QTEST(UnpackAttachment(blob).fileName, "name");
    QCOMPARE(*UnpackAttachment(blob).data, "%PDF-1.4");
}

ORVANE_TEST(TNotesTest)
#include "notes_test.moc"
