// TNqLucene: the full-text index, one SQLite file in a folder of its own. search/document_index.h fills and
// searches that of a catalogue.
#pragma once

#include "database/places.h"

#include <functional>
#include <memory>
#include <optional>

struct TFullTextHit
{
    TDocumentKey document;
    QString line;        // of text around the first of the words
    QString title = {};  // the index knows none; see SearchDocuments
};

struct TFullTextHits
{
    QList<TFullTextHit> hits;
    bool hasMore = false;  // than were wanted
};

// Takes out what a search is not to find. It gets many at once, since it may have to ask a database.
using TDocumentFilter = std::function<void(QList<TDocumentKey>&)>;

QString FullTextKeyOf(const TDocumentKey& document);
bool LuceneIndexExists(const QString& folder);

// Every failure is an NqException. Opening may be nested; each opening needs its closing.
class TNqLucene
{
public:
    // With the documents' password, the index file is enciphered.
    explicit TNqLucene(const QString& folder = {}, const QString& password = {});
    ~TNqLucene();  // takes back what a writer that is still open has done

    void SetIndexPath(const QString& folder);  // while it is closed

    void OpenReader();  // also on a read-only medium
    void CloseReader();
    // Others see nothing of the work before the last close. With create, it then replaces the old index.
    void OpenWriter(bool create);
    void CloseWriter();

    // The next functions need an open reader or writer.
    QStringList ListDocuments();
    QString GetDocumentInfo(const QString& key);  // its text; empty for an unknown key
    bool HasDocument(const QString& key) { return FindDocument(key).has_value(); }
    bool DeleteDocument(const QString& key);  // false for an unknown key

    // The documents that have all the words (see foundation/text/search_words.h), the best first. A word is
    // found at the beginning of longer ones, in any letter case.
    TFullTextHits Search(const QString& words, const TDocumentFilter& filter = {}, int mostHits = 1000);

    // Adding needs an open writer, and replaces what the key had.
    void AddDocument(const QString& textFileName, const QString& key);
    void AddText(const QString& text, const QString& key);

private:
    struct TFile;

    TFile& File();
    std::optional<QString> FindDocument(const QString& key);  // its number
    QStringList FindCandidates(const QStringList& words);     // their keys
    bool HasTerm(const QString& beginning);                   // a stored word that begins so
    QString ReadText(const QString& number);

    QString m_folder;
    QString m_password;
    std::unique_ptr<TFile> m_file;
    int m_readers = 0;
    int m_writers = 0;
};
