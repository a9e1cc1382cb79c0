/*
 * Tests the full-text index by writing short texts, closing the writer and searching for them
 * again. Several cases share Fill, which writes five fixed documents, and Find, which turns the
 * hits into a string such as A:Vor+ausbauen: the document number, then the words marked in its
 * line. One compare thus covers both what is found and what is marked. The later cases deal with
 * limits, excerpts, replaced and deleted documents, unfinished writers and read-only folders.
 */
#include "search/full_text_index.h"

#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/text_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/search_words.h"
#include "support/ordinary_rights.h"
#include "support/test_runner.h"

class TFullTextIndexTest : public QObject
{
    Q_OBJECT

private slots:
    // Qt Test runs this once before the other slots. The read-only folder in the last case depends
    // on permission bits, which do not hold back a superuser on Unix.
    void initTestCase() { KeepOrdinaryRights(); }
    void FindsWhatIsTyped_data();
    void FindsWhatIsTyped();
    void FindsWordsWithoutTheirAccents_data();
    void FindsWordsWithoutTheirAccents();
    void TheLimitCountsOnlyWhatIsWanted();
    void CutsTheLineAtBlanks();
    void TakesInTheDocumentsOfAnother();
    void KeepsTheOldOneUntilTheWriterCloses();
    void HidesItsTextsAndOpensOnADisc();
};

namespace {

void Fill(TNqLucene& index)
{
    index.OpenWriter(true);
    index.AddText("Vor der PRÜFUNG die Gleitringdichtung 4115-0000 ausbauen (M8x20).", "DE\tA\t1");
    index.AddText("Dichtung AND Öl: 50% near d'abord", "DE\tB\t");
    index.AddText("更换机械密封之前, 螺栓 M12, モーター M9", "DE\tC\t");
    index.AddText("Dichtung means seal", "EN\tD\t");
    // Imitates text with broken lines and words: U+FFFE and soft hyphens inside words, a line
    // break after a hyphen, a no-break space. The rows below expect U+FFFE to vanish in
    // Wellendichtring but to read as a hyphen in E-Motor.
    index.AddText(
        "Wellen\uFFFEdichtring und 4115-\r\n0200, E\uFFFEMotor, Sechs\u00ADkant\u00ADmutter M12\u00A0× 40, "
        "Rohr G1½ und ⅜, K 80, 1,5 mm, VA-50, İSTANBUL, İşlem, IŞIK, ışık, değişim, łożysko, šroub",
        "DE\tE\t");
    index.CloseWriter();
}

QString Find(TNqLucene& index, const QString& words)  // the numbers, each with the words to mark in its line
{
    QStringList found;
    index.OpenReader();
    // The filter removes unwanted keys from the list in place, so the English document D is left
    // out of the results.
    const auto inGerman = [](QList<TDocumentKey>& documents) {
        documents.removeIf([](const TDocumentKey& document) { return document.language != "DE"; });
    };
    for (const TFullTextHit& hit : index.Search(words, inGerman).hits) {
        QStringList marked;
        // Matches are collected in the order of the line, not of the query: "ausbauen, vor." gives
        // Vor+ausbauen.
        for (const QRegularExpressionMatch& match : PatternOfAnyWord(words).globalMatch(hit.line))
            marked += match.captured();
        found += hit.document.number + u':' + marked.join(u'+');
    }
    index.CloseReader();
    return found.join(u' ');
}

}  // namespace

void TFullTextIndexTest::FindsWhatIsTyped_data()
{
    QTest::addColumn<QString>("words");
    QTest::addColumn<QString>("found");
    // The typed words also serve as the row's name, so a failure shows which query it was.
    const auto row = [](const char* words, const char* found) { QTest::newRow(words) << words << found; };
    row("prüf", "A:PRÜF");
    // A plain word matches from the start of a word, so Gleitringdichtung in A is found only with
    // the leading asterisk of the next row.
    row("dichtung", "B:Dichtung");
    row("*dichtung*", "A:dichtung B:Dichtung");
    row("gleit*ung", "A:Gleitringdichtung");
    row("m?x20", "A:M8x20");
    row("4115-00", "A:4115-00");
    row("(M8", "A:(M8");
    row("ausbauen, vor.", "A:Vor+ausbauen");
    // Both words must occur in the same document, but ausbauen is in A and öl in B.
    row("ausbauen öl", "");
    row("\"öl", "B:Öl");
    // Search operators are ordinary words here, found because B contains them.
    row("AND NEAR", "B:AND+near");
    row("d'abord", "B:d'abord");
    row("%", "B:%");
    // Chinese text has no blanks between words, so a match must be possible in the middle of a
    // run.
    row("密封", "C:密封");
    row("螺栓M12", "C:螺栓 M12");
    row("モーターM9", "C:モーター M9");
    // Query syntax must not raise an error, and a lone asterisk must not match everything.
    row("text: ^x OR \\ {", "");
    row(" * ", "");
    row("wellendichtring", "E:Wellendichtring");
    row("4115-0200", "E:4115-0200");
    row("41150200", "E:4115-0200");
    row("e-motor", "E:E-Motor");
    row("sechskantm", "E:Sechskantm");
    row("M12 x 40", "E:M12 × 40");
    row("m12x40", "E:M12 × 40");
    row("M8 × 20", "A:M8x20");
    // A typed fraction finds the single character, 1/2 for ½ and 3/8 for ⅜, while 1/4 finds
    // neither of them.
    row("G1 1/2", "E:G1+½");
    row("3/8", "E:⅜");
    row("1/4", "");
    // An umlaut may be typed as two letters or as the bare vowel.
    row("pruefung", "A:PRÜFUNG");
    row("prufung", "A:PRÜFUNG");
    row("OEL", "B:Öl");
    row("vor der prüfung die gleitringdichtung 4115-0000 ausbauen",
        "A:Vor+der+PRÜFUNG+die+Gleitringdichtung+4115-0000+ausbauen");
    // Number and unit match whether joined or parted by a blank or hyphen, and a point stands for
    // a decimal comma.
    row("k80", "E:K 80");
    row("1.5mm", "E:1,5 mm");
    row("va50", "E:VA-50");
    // Dotted and dotless i count as the same letter in either case, whichever the text or the
    // query uses.
    for (const char* word : {"İSTANBUL", "istanbul", "ISTANBUL", "ıstanbul"})
        row(word, "E:İSTANBUL");
    // The third spelling has an s with a comma below, the text one with a cedilla.
    for (const char* word : {"İşlem", "işlem", "ișlem", "islem", "IŞLEM"})
        row(word, "E:İşlem");
    for (const char* word : {"ışık", "IŞIK", "isik", "İŞİK"})
        row(word, "E:IŞIK+ışık");
    row("degisim", "E:değişim");
    // The ł has no Unicode decomposition, so stripping combining marks alone would not turn it
    // into l.
    row("lozysko", "E:łożysko");
    row("sroub", "E:šroub");
}

void TFullTextIndexTest::FindsWhatIsTyped()
{
    QFETCH(QString, words);
    const QTemporaryDir folder;
    TNqLucene index(folder.path());
    Fill(index);
    QTEST(Find(index, words), "found");
}

void TFullTextIndexTest::FindsWordsWithoutTheirAccents_data()
{
    QTest::addColumn<QString>("typed");
    QTest::addColumn<QString>("written");
    const auto row = [](const char* typed, const char* written) { QTest::newRow(typed) << typed << written; };
    row("pressao", "pressão");
    row("conexoes", "conexões");
    row("insurubati", "ÎNȘURUBAȚI");
    row("placa", "placă");
    row("erosito", "erősítő");
    row("gyuru", "gyűrű");
    row("kluka", "kľuka");
    row("mrtvy", "mŕtvy");
    row("dak", "Đak");
    row("uzasny", "ūžasný");
    row("keta", "ķeta");
    row("bang", "bằng");
    // Works the other way round too: typed accents find a word written without them.
    row("bằng", "bang");
    row("мои", "мой");
    row("احمد", "أحمد");
}

void TFullTextIndexTest::FindsWordsWithoutTheirAccents()
{
    QFETCH(QString, typed);
    QFETCH(QString, written);
    const QTemporaryDir folder;
    TNqLucene index(folder.path());
    index.OpenWriter(true);
    index.AddText(written, "DE\tA\t");
    index.CloseWriter();
    QCOMPARE(Find(index, typed), "A:" + written);
}

void TFullTextIndexTest::TheLimitCountsOnlyWhatIsWanted()
{
    const QTemporaryDir folder;
    TNqLucene index(folder.path());
    index.OpenWriter(true);
    for (int i = 0; i < 250; ++i)
        index.AddText("Dichtung", "EN\t" + QString::number(i) + u'\t');
    // The one German text comes after 250 English ones. If the limit were applied before the
    // filter, an English text could take the only place, or hasMore would be wrongly set.
    index.AddText("Dichtung " + QString("und vieles mehr ").repeated(50), "DE\tA\t");
    const auto german = [](QList<TDocumentKey>& documents) {
        documents.removeIf([](const TDocumentKey& document) { return document.language != "DE"; });
    };
    const TFullTextHits found = index.Search("dichtung", german, 1);
    QVERIFY(found.hits.size() == 1 && !found.hasMore);
    // Without a filter 251 documents match, one more than the limit.
    QVERIFY(index.Search("dichtung", {}, 250).hasMore);
}

void TFullTextIndexTest::CutsTheLineAtBlanks()
{
    const QTemporaryDir folder;
    TNqLucene index(folder.path());
    index.OpenWriter(true);
    const QString filler = QString("Wellendichtring\n").repeated(9);
    index.AddText(filler + "Trockenlauf " + filler, "DE\tA\t1");
    const TFullTextHit hit = index.Search("trocken").hits.value(0);
    const QString three = "Wellendichtring Wellendichtring Wellendichtring";
    // Of nine words on each side three remain, cut at whole words, with line breaks turned into
    // blanks and an ellipsis at each cut end.
    QCOMPARE(hit.line, u'…' + three + " Trockenlauf " + three + u'…');
    QCOMPARE(hit.document, (TDocumentKey{"DE", "A", "1"}));
}

void TFullTextIndexTest::TakesInTheDocumentsOfAnother()
{
    const QTemporaryDir folder;
    TNqLucene index(folder.filePath("Lucene"));
    // Opening a reader on a missing index must throw and must not create one.
    QVERIFY_THROWS_EXCEPTION(NqException, index.OpenReader());
    QVERIFY(!LuceneIndexExists(folder.filePath("Lucene")));
    Fill(index);
    QVERIFY(LuceneIndexExists(folder.filePath("LUCENE")));

    // Opened twice and closed once, so a reader is still open while documents are deleted and
    // written below.
    index.OpenReader();
    index.OpenReader();
    index.CloseReader();
    QVERIFY(index.DeleteDocument("EN\tD\t"));
    QVERIFY(!index.DeleteDocument("EN\tD\t"));
    // The temporary writer is destroyed at the end of this statement, before AddDocument reads the
    // file.
    TUnicodeFileWriter(folder.filePath("a.txt"), TTextEncoding::Utf16LittleEndian).WriteLine("Größe");
    index.OpenWriter(false);
    // Adding under an existing key replaces the old text, so 密封 is no longer found in C. With
    // empty text, E stays in the list.
    index.AddDocument(folder.filePath("a.txt"), "DE\tC\t");
    index.AddText("", "DE\tE\t");
    index.CloseWriter();
    QCOMPARE(index.ListDocuments(), QStringList({"DE\tA\t1", "DE\tB\t", "DE\tC\t", "DE\tE\t"}));
    QCOMPARE(index.GetDocumentInfo("DE\tC\t"), "Größe");
    QCOMPARE(Find(index, "größe"), "C:Größe");
    QCOMPARE(Find(index, "密封"), "");
}

void TFullTextIndexTest::KeepsTheOldOneUntilTheWriterCloses()
{
    const QTemporaryDir folder;
    TNqLucene index(folder.path());
    WriteTextToFile(folder.filePath("fulltext.db"), "damaged");
    QVERIFY_THROWS_EXCEPTION(NqException, index.OpenReader());
    Fill(index);
    for (const bool create : {true, false}) {
        TNqLucene writer(folder.path());
        writer.OpenWriter(create);
        // Two opens need two closes. The single CloseWriter leaves the writing unfinished, so
        // readers must still see the old text of B, both now and after writer is destroyed.
        writer.OpenWriter(create);
        writer.AddText("Laufrad", "DE\tB\t");
        writer.CloseWriter();
        QCOMPARE(Find(index, "öl"), "B:Öl");
    }
    QCOMPARE(Find(index, "öl"), "B:Öl");
    // Unfinished writers must leave no extra files behind.
    QCOMPARE(QDir(folder.path()).entryList(QDir::Files), QStringList("fulltext.db"));
}

void TFullTextIndexTest::HidesItsTextsAndOpensOnADisc()
{
    const QTemporaryDir folder;
    const QString file = folder.filePath("fulltext.db");
    TNqLucene index(folder.path(), "geheim");
    Fill(index);
    QVERIFY(!TSourceFile(file).readAll().contains("ausbauen"));
    QVERIFY_THROWS_EXCEPTION(NqException, TNqLucene(folder.path()).OpenReader());

    QFile::setPermissions(file, QFile::ReadOwner);
    QFile::setPermissions(folder.path(), QFile::ReadOwner | QFile::ExeOwner);
    // Declared after folder, so it runs first and makes the folder writable again before
    // QTemporaryDir removes it.
    const auto restore = qScopeGuard([&] {
        QFile::setPermissions(folder.path(), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    });
    QCOMPARE(Find(index, "ausbauen"), "A:ausbauen");
    QVERIFY_THROWS_EXCEPTION(NqException, index.OpenWriter(true));
}

ORVANE_TEST(TFullTextIndexTest)
#include "full_text_index_test.moc"
