/*
 * Keeps document texts in an SQLite file, with an FTS5 table over their words, and answers
 * searches from it. AddText normalises a text, stores it and indexes its words under the same row
 * number. Search turns the typed words into an FTS5 query for candidates, lets the caller's filter
 * thin them out in batches and checks the full text of the rest. Readers and writers are counted
 * and share the connection in m_file; the outermost CloseWriter commits and, after a creation,
 * puts the new file in the old one's place.
 */
#include "search/full_text_index.h"

#include "drivers/enciphered_file.h"
#include "drivers/local_engine.h"
#include "drivers/sql_connection.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/text_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/search_words.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QRegularExpression>

// The table "words" only narrows down which documents may be meant. Whether one is, and where, a regular
// expression tells from its text. Texts travel as blobs, which no report of an error quotes.

namespace {

constexpr int lineReach = 60;  // characters to either side of the word
// Size of the batches that a filter gets. A search that has its hits early asks for no further
// batch.
constexpr int documentsAtOnce = 100;

QString FileIn(const QString& folder) { return ToDiskPath(folder + u'/' + fullTextFileName); }

bool IsWrittenWithoutBlanks(QChar c)
{
    // Thai is the lowest of these scripts and starts at 0x0E00, so Latin, Greek and Cyrillic text
    // is spared the lookup.
    if (c.unicode() < 0x0E00)
        return false;
    const QChar::Script script = c.script();
    return script == QChar::Script_Han || script == QChar::Script_Hiragana ||
           script == QChar::Script_Katakana || script == QChar::Script_Thai;
}

// In such scripts each character counts as a word. All that is no part of a word becomes a blank.
QString SeparateWords(const QString& text)
{
    QString words;
    words.reserve(text.size());
    // "R2-D2" becomes "R2 D2", and two Han characters in a row become two words with blanks around
    // each.
    for (const QChar c : text) {
        if (IsWrittenWithoutBlanks(c))
            words.append(u' ').append(c).append(u' ');
        else
            words += c.isLetterOrNumber() ? c : QChar(u' ');
    }
    return words;
}

// The words by which a stored text is found; a word that was broken at a line's end counts whole and in its
// halves. The result for a text must never change, see DeleteDocument.
QString IndexedWords(const QString& text)
{
    static const QRegularExpression broken("\\S+" + QString(wordBreak) + "\\S+",
                                           QRegularExpression::UseUnicodePropertiesOption);
    QString words = SeparateWords(text);
    // With | for wordBreak, "Dich|tung" has given "Dich tung" above, and "Dichtung" is appended
    // here.
    for (const QRegularExpressionMatch& match : broken.globalMatch(text))
        words += u' ' + SeparateWords(match.captured().remove(wordBreak));
    return words;
}

// Composing comes first: SeparateWords would turn a loose combining mark into a blank and split
// the word. The blank before a fraction makes "2½" into "2 ½", so that the number is a word of its
// own.
QString StoredText(const QString& text)
{
    static const QRegularExpression fractionInWord("(?<=\\w)(?=[¼-¾⅐-⅞])",
                                                   QRegularExpression::UseUnicodePropertiesOption);
    return JoinBrokenWords(text.normalized(QString::NormalizationForm_C)).replace(fractionInWord, " ");
}

// An FTS5 query for words that begin so. Nothing is left in it that FTS5 would take for an operator.
QString BeginningOf(const QString& word, const TIsWritten& isWritten)
{
    QStringList spellings;
    // Two spellings "ab" and "a-b" give ("ab"* OR "a b"*), where the star applies to the last word
    // in the quotes. Quotation marks in the input have become blanks by then. An empty result
    // means that this word cannot narrow the search.
    for (const QString& beginning : CertainBeginnings(word, isWritten))
        if (const QString words = SeparateWords(beginning).simplified(); !words.isEmpty())
            spellings += u'"' + words + "\"*";
    return spellings.isEmpty() ? QString() : u'(' + spellings.join(" OR ") + u')';
}

// The text around a hit, cut at blanks where there are any.
QString LineAround(const QString& text, qsizetype start, qsizetype end)
{
    QString before = text.left(start).right(lineReach);
    QString after = text.mid(end, lineReach);
    static const QRegularExpression blank("\\s");
    // Shorter than start means that text was cut off on the left, perhaps within a word, so all up
    // to the first blank goes. Without a blank, indexOf gives -1 and mid(0) keeps everything.
    if (before.size() < start)
        before = u'…' + before.mid(before.indexOf(blank) + 1);
    // Without a blank, lastIndexOf gives -1, for which left returns the whole string.
    if (end + after.size() < text.size())
        after = after.left(after.lastIndexOf(blank)).append(u'…');
    // No word of many letters is broken before a capital.
    static const QRegularExpression hyphen(QString(wordBreak) + "(?=\\p{Lu})");
    QString line = before + text.mid(start, end - start) + after;
    // The hyphens must be set before the other breaks are removed: with | for wordBreak,
    // "Öl|Pumpe" shows as "Öl-Pumpe" and "Dich|tung" as "Dichtung".
    return line.replace(hyphen, "-").remove(wordBreak).simplified();
}

}  // namespace

struct TNqLucene::TFile
{
    TFile(const QString& path, const QString& password, bool isNew);
    ~TFile();
    void PutInPlace();

    QString path;
    QString newPath;  // where a new one lies until it is whole
    // Declared before sql, so that it is destroyed after the connection that was opened on its
    // address.
    std::unique_ptr<TEncipheredFile> cipher;
    TSqlConnection sql = TSqlConnection("QSQLITE");
};

TNqLucene::TFile::TFile(const QString& path, const QString& password, bool isNew) : path(path)
{
    if (isNew) {
        newPath = path + ".new";
        QFileInfo(path).dir().mkpath(".");
        QFile::remove(newPath);  // of a program that was killed
    } else if (!SafeFileExists(path)) {
        throw NqException("!!Für diesen Katalog gibt es keinen Volltextindex");
    }
    try {
        cipher = TEncipheredFile::Unlock(isNew ? newPath : path, password);
        if (!cipher)
            throw NqException(
                TranslateText("!!Passwort in Konfigurationsdatei passt nicht zu Datenbankpasswort"));
        sql.Open(cipher->Address());
        if (isNew) {
            // No rollback is needed for a new file: if the work fails, the file is thrown away as
            // a whole.
            sql.Execute("pragma journal_mode = off");
            sql.Execute("create table documents (number integer primary key, name text unique, text blob)");
            // The empty content makes FTS5 keep its index without the texts. With
            // remove_diacritics 0, "u" does not find "ü".
            sql.Execute("create virtual table words using fts5(text, content = '', "
                        "tokenize = 'unicode61 remove_diacritics 0')");
        }
        // SQLite reads a file when it is first asked for something, so a file that is no index
        // fails here, within the try, and gets the message below.
        sql.ReadRows("select rowid from words limit 0");
        // Lies in the temp schema and so writes nothing to the index file. HasTerm looks up words
        // in it.
        sql.Execute("create virtual table temp.terms using fts5vocab(main, words, instance)");
    } catch (const NqException& error) {
        const QString text = TranslateText("!!Die Datenbank %s kann nicht geöffnet werden.");
        throw NqException(WideFormat(text, {path}) + "\r\n(" + error.Text() + ")");
    }
}

TNqLucene::TFile::~TFile()
{
    // Closing rolls back what was not committed, and it comes first because Windows does not
    // delete an open file. After PutInPlace nothing is left at newPath to remove.
    sql.Close();
    if (!newPath.isEmpty())
        QFile::remove(newPath);
}

void TNqLucene::TFile::PutInPlace()
{
    // A writer on an existing file is done with its commit.
    if (newPath.isEmpty())
        return;
    sql.Close();
    QFile::remove(path + "-journal");  // SQLite would play it into the new file
    // If this fails, the old index is still there, and the destructor removes the new file.
    if (const int error = RenameOver(newPath, path))
        throw NqException(qt_error_string(error));
}

QString FullTextKeyOf(const TDocumentKey& document)
{
    // Search splits the key at its first two tabs, so language and number must not contain one.
    return document.language + u'\t' + document.number + u'\t' + document.version;
}

// An empty file counts as no index.
bool LuceneIndexExists(const QString& folder) { return GetFileSize64(FileIn(folder)) > 0; }

TNqLucene::TNqLucene(const QString& folder, const QString& password) : m_folder(folder), m_password(password)
{}

// Defined here because the unique_ptr needs the complete TFile, which the header just declares.
TNqLucene::~TNqLucene() = default;

void TNqLucene::SetIndexPath(const QString& folder)
{
    if (m_readers + m_writers > 0)
        throw std::logic_error("The full-text index is open");
    m_folder = folder;
}

TNqLucene::TFile& TNqLucene::File()
{
    if (m_readers + m_writers == 0)
        throw std::logic_error("The full-text index is closed");
    // CloseWriter gives up the connection even if readers are still open. The next access then
    // opens the file afresh and so sees the new index.
    if (!m_file)  // a writer has closed it
        m_file = std::make_unique<TFile>(FileIn(m_folder), m_password, false);
    return *m_file;
}

void TNqLucene::OpenReader()
{
    // With a writer open, the reader shares its connection and sees its uncommitted work.
    if (!m_file)
        m_file = std::make_unique<TFile>(FileIn(m_folder), m_password, false);
    // Counted after the opening, so that a failed one leaves the count as it was.
    ++m_readers;
}

void TNqLucene::CloseReader()
{
    // A close without an opening has no effect on the count.
    m_readers = std::max(m_readers - 1, 0);
    if (m_readers + m_writers == 0)
        m_file.reset();
}

void TNqLucene::OpenWriter(bool create)
{
    // A nested call just counts, whatever its create says.
    if (m_writers == 0) {
        auto file = std::make_unique<TFile>(FileIn(m_folder), m_password, create);
        // Takes the write lock now and not at the first change. Should this fail, m_file still
        // holds the connection of the readers.
        file->sql.Execute("begin immediate");
        m_file = std::move(file);
    }
    ++m_writers;
}

void TNqLucene::CloseWriter()
{
    // With two writers the count falls to 1 and nothing is committed; the next call brings it to 0
    // and goes on.
    if (m_writers == 0 || --m_writers > 0)
        return;
    // Taken out of m_file first, so that the connection is given up even when the commit throws.
    const std::unique_ptr<TFile> file = std::move(m_file);
    file->sql.Execute("commit");
    file->PutInPlace();
}

QStringList TNqLucene::ListDocuments()
{
    QStringList keys;
    for (const QStringList& row : File().sql.ReadRows("select name from documents order by name"))
        keys += row[0];
    return keys;
}

std::optional<QString> TNqLucene::FindDocument(const QString& key)
{
    const auto rows = File().sql.ReadRows("select number from documents where name = :Key", {{":Key", key}});
    return rows.empty() ? std::nullopt : std::optional(rows[0][0]);
}

QString TNqLucene::ReadText(const QString& number)
{
    const auto text = File().sql.ReadBlob("select text from documents where number = :N", {{":N", number}});
    return QString::fromUtf8(text.value_or(QByteArray()));
}

QString TNqLucene::GetDocumentInfo(const QString& key)
{
    const std::optional<QString> number = FindDocument(key);
    return number ? ReadText(*number) : QString();
}

bool TNqLucene::DeleteDocument(const QString& key)
{
    if (m_writers == 0) {
        // An unknown key is settled without a write lock. The writer below has a connection of its
        // own and looks the key up again, since others may have deleted it in between.
        if (!HasDocument(key))
            return false;
        TNqLucene writer(m_folder, m_password);
        writer.OpenWriter(false);
        const bool wasThere = writer.DeleteDocument(key);
        writer.CloseWriter();
        return wasThere;
    }
    const std::optional<QString> number = FindDocument(key);
    if (!number)
        return false;
    // The FTS5 table keeps no texts, so it must be told which words to forget.
    File().sql.WriteBlob(
        "insert into words (words, rowid, text) values ('delete', cast(:N as integer), :Blob)",
        {{":N", *number}}, IndexedWords(ReadText(*number)).toUtf8());
    // Must come last, since the words to forget were derived from the text in this row.
    File().sql.Execute("delete from documents where number = :N", {{":N", *number}});
    return true;
}

void TNqLucene::AddDocument(const QString& textFileName, const QString& key)
{
    QStringList lines;
    for (TUnicodeFileReader file(textFileName); !file.Eof();)
        lines += file.ReadLine();
    AddText(lines.join(u'\n'), key);
}

void TNqLucene::AddText(const QString& text, const QString& key)
{
    if (m_writers == 0)
        throw std::logic_error("The full-text index has no writer");
    // The name is unique, so the old row has to go before the new one is inserted.
    DeleteDocument(key);
    const QString stored = StoredText(text);
    File().sql.WriteBlob("insert into documents (name, text) values (:Key, :Blob)", {{":Key", key}},
                         stored.toUtf8());
    // Row number and document number must be the same, so no other insert may come between the
    // two. The words are taken from the stored text, because DeleteDocument has just that one to
    // derive them from again.
    File().sql.WriteBlob("insert into words (rowid, text) values (last_insert_rowid(), :Blob)", {},
                         IndexedWords(stored).toUtf8());
}

// FTS5 stores its words in small letters, and "İ" as it is.
bool TNqLucene::HasTerm(const QString& beginning)
{
    // Just the last word may be unfinished: "XY-12" is looked up as "12".
    QString term = SeparateWords(beginning).simplified().section(u' ', -1);
    std::ranges::transform(term, term.begin(), [](QChar c) { return c.toCaseFolded(); });
    // If some term begins so, the first one not below it does. Among "dichte", "dichtung" and
    // "draht", "dichtu" leads to "dichtung" and is found, while "dicz" leads to "draht" and is
    // not. This relies on the table giving its terms in ascending order.
    const auto next =
        File().sql.ReadRows("select term from terms where term >= :Term limit 1", {{":Term", term}});
    return !next.empty() && next[0][0].startsWith(term);
}

QStringList TNqLucene::FindCandidates(const QStringList& words)
{
    QStringList beginnings;
    for (const QString& word : words)
        beginnings += BeginningOf(word, [this](const QString& beginning) { return HasTerm(beginning); });
    // A word without a usable beginning is left to the regular expressions. If no word has one,
    // every document is a candidate.
    beginnings.removeAll({});
    const auto rows =
        beginnings.isEmpty()
            ? File().sql.ReadRows("select name from documents order by name")
            : File().sql.ReadRows("select name from words join documents on number = words.rowid "
                                  "where words match :Words order by rank, name",
                                  {{":Words", beginnings.join(" AND ")}});
    QStringList keys;
    for (const QStringList& row : rows)
        keys += row[0];
    return keys;
}

TFullTextHits TNqLucene::Search(const QString& typed, const TDocumentFilter& filter, int mostHits)
{
    QList<QRegularExpression> patterns;
    const QStringList words = SplitSearch(typed);
    for (const QString& word : words)
        patterns += PatternOfWord(word);
    // Nothing typed finds nothing, where FindCandidates would return all documents.
    if (patterns.isEmpty())
        return {};

    TFullTextHits found;
    const QStringList candidates = FindCandidates(words);
    // 250 candidates go to the filter as 100, 100 and 50, in the order of their rank.
    for (qsizetype next = 0; next < candidates.size(); next += documentsAtOnce) {
        QList<TDocumentKey> documents;
        for (const QString& key : candidates.mid(next, documentsAtOnce))
            documents += {key.section(u'\t', 0, 0), key.section(u'\t', 1, 1), key.section(u'\t', 2)};
        if (filter)
            filter(documents);
        for (const TDocumentKey& document : std::as_const(documents)) {
            const QString text = GetDocumentInfo(FullTextKeyOf(document));
            if (!std::ranges::all_of(patterns, [&](const auto& pattern) { return text.contains(pattern); }))
                continue;
            // Tested before adding, so the flag means that one more document really passed the
            // filter and all patterns: with mostHits 2 it is set at the third match.
            found.hasMore = found.hits.size() == mostHits;
            if (found.hasMore)
                return found;
            // The line shows the first typed word, wherever the others are; the check above has
            // made sure that it occurs.
            const QRegularExpressionMatch first = patterns.first().match(text);
            found.hits += {document, LineAround(text, first.capturedStart(), first.capturedEnd())};
        }
    }
    return found;
}
