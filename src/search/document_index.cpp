/*
 * Builds the full-text index of a catalogue's documents and searches it together with that of an
 * update database. IndexDocuments stores the text of each readable document under a key of
 * language, number and version. SearchDocuments asks the index folders in turn, the update's
 * first, and uses the same keys to leave out of the later folder what the earlier one already
 * holds. Titles come from the database at search time.
 */
#include "search/document_index.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "documents/document_files.h"
#include "documents/document_text.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/translation.h"
#include "sql/row_memory.h"

namespace {

const QString folderName = "/Lucene";

// The folders that have an index, the one with the newer documents first.
QStringList FoldersToSearch(TArvDbs& dbs)
{
    QStringList folders = {GetFullTextIndexFolder(dbs.GetConfig())};
    if (dbs.GetUpdateDataBase())
        folders.prepend(GetUpdateIndexFolder(dbs.GetConfig()));
    // The list may end up empty, which is how HasFullTextIndex learns that there is nothing to
    // search.
    folders.removeIf(std::not_fn(LuceneIndexExists));
    return folders;
}

QString TitleOf(const TArvRecord& document)
{
    const QString title = document.GetValue(DOKU::D_TITEL);
    // A record without a title goes by its file name: docs/pump.pdf is called pump.pdf.
    return title.isEmpty() ? QFileInfo(ToNativePath(document.GetValue(DOKU::D_FILE))).fileName() : title;
}

}  // namespace

QString GetFullTextIndexFolder(const TArvConfig& config)
{
    const QString documents = config.GetPdfPath();
    return ToDiskPath((documents.isEmpty() ? config.FolderOfKey({}) : documents) + folderName);
}

QString GetUpdateIndexFolder(const TArvConfig& config)
{
    return ToDiskPath(config.GetUpdateDir() + folderName);
}

QStringList IndexDocuments(TArvDbs& dbs, TProgressPrompt* progress)
{
    const QString password = GetDocumentPassword(dbs.GetConfig());
    const TArvRecords documents = dbs.ReadAllRecords(DOKU);
    TNqLucene index(GetFullTextIndexFolder(dbs.GetConfig()), password);
    index.OpenWriter(true);
    QStringList problems;
    int done = 0;
    for (const TArvRecord& row : documents) {
        if (progress) {
            progress->SetMessage(TitleOf(row));
            progress->SetProgress(done++, documents.Count());
            // Leaving without CloseWriter discards the new file when index goes out of scope.
            if (progress->IsCancelled())
                return problems;
        }
        QString text;
        try {
            text = ReadDocumentText(dbs.GetDataFilePath(row.GetValue(DOKU::D_FILE), row.IsFromUpdate()),
                                    password, row.GetValue(DOKU::D_SPRACH));
        } catch (const NqException& error) {
            // One unreadable document does not end the run: its text stays empty, so it is
            // reported here and not added below.
            problems += TranslateText(error.Text());
        }
        if (!text.isEmpty())
            index.AddText(text, FullTextKeyOf({row.GetValue(DOKU::D_SPRACH), row.GetValue(DOKU::D_NR),
                                               row.GetValue(DOKU::D_VER)}));
    }
    index.CloseWriter();
    return problems;
}

bool HasFullTextIndex(TArvDbs& dbs) { return !FoldersToSearch(dbs).isEmpty(); }

TFullTextHits SearchDocuments(TArvDbs& dbs, const QString& words,
                              const std::function<bool(const TDocumentKey&)>& isWanted, int mostHits)
{
    const TKeepRows keep(dbs);
    TFullTextHits found;
    QSet<QString> replaced;
    QHash<QString, QString> titles;
    // Holds replaced by reference, so the same filter becomes stricter for the second folder, once
    // the keys of the first are in it.
    const auto filter = [&](QList<TDocumentKey>& documents) {
        documents.removeIf([&](const TDocumentKey& key) { return replaced.contains(FullTextKeyOf(key)); });
        // Comes after the replaced keys are gone, so that no rows are read for them, and before
        // the single reads below.
        dbs.ReadDocumentsAhead(documents);
        documents.removeIf([&](const TDocumentKey& key) {
            const auto row = dbs.ReadDocumentRecord(key);
            if (row)
                titles[FullTextKeyOf(key)] = TitleOf(*row);
            // A document that is in the index but no longer in the database is dropped here.
            return !row || (isWanted && !isWanted(key));
        });
    };
    const QStringList folders = FoldersToSearch(dbs);
    for (const QString& folder : folders) {
        TNqLucene index(folder, GetDocumentPassword(dbs.GetConfig()));
        index.OpenReader();
        // The folders share one limit: with 1000 wanted and 300 found in the first, the second may
        // add 700. With 0 left, Search still tells whether there would be another hit.
        const TFullTextHits more = index.Search(words, filter, mostHits - int(found.hits.size()));
        found.hits += more.hits;
        found.hasMore = found.hasMore || more.hasMore;
        if (folder != folders.last())
            for (const QString& key : index.ListDocuments())
                replaced += key;
    }
    // Each hit has passed the filter, which has noted its title.
    for (TFullTextHit& hit : found.hits)
        hit.title = titles[FullTextKeyOf(hit.document)];
    return found;
}
