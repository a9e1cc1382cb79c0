/*
 * Installs data updates one by one: table rows, documents and full-text index. ImportDataUpdates
 * first clears up what another catalogue or a killed run has left, then gives each update to
 * ImportDataUpdate, which does the work in a transaction of its own. There the documents are
 * announced before the commit and put in place after it, and MarkUpdateDone enters the update in
 * the user's list last. FinishInterruptedUpdate makes up for these last steps at the next start of
 * an import. Progress goes through Report, whose false stops the run.
 */
#include "updates/update_imports.h"
#include "updates/installed_updates.h"

#include "configuration/built_in_tables.h"
#include "database/database_keys.h"
#include "database/last_prices.h"
#include "database/transfer/table_files.h"
#include "documents/document_files.h"
#include "foundation/containers/string_lists.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/translation.h"
#include "search/document_index.h"
#include "updates/document_import.h"
#include "updates/new_documents.h"
#include "updates/table_import.h"
#include "updates/updates_keys.h"
#include "updates/updates_on_server.h"

#include <QScopedValueRollback>

namespace {

// The tables that the catalogue describes and for which the update has an index file.
// ImportDataUpdate calls this twice and compares the results, so the order has to be the same each
// time.
QStringList ListTables(const TArvConfig& config, const QString& updateFolder)
{
    QStringList names;
    for (const TArvDataBaseTable& table : config.GetDataBaseDescription()->tables)
        if (SafeFileExists(TableIndexFile(updateFolder, table.Name())))
            names += table.Name();
    return names;
}

QString IndexFolderOf(const QString& updateFolder)
{
    return ToDiskPath(updateFolder + u'/' + fullTextFolder);
}

// An older program kept the full-text index beside the user's settings.
void AdoptOldIndex(const TArvConfig& config, const QString& folder)
{
    const QString oldFolder = ToDiskPath(config.Storage().GetUserConfigDir() + "/Lucene");
    if (LuceneIndexExists(oldFolder) && !LuceneIndexExists(folder)) {
        // The renaming fails if something already stands at the new place, so a folder without an
        // index is removed first.
        DeleteDirectoryTree(folder, true);
        QDir().rename(oldFolder, folder);
    }
}

// Adds the texts of this index to the user's, and returns that, still open.
std::unique_ptr<TNqLucene> AddTextsOf(const QString& indexFolder, const TArvConfig& config)
{
    const bool isSeparate = HasSeparateUpdateDatabase(config);
    const QString folder = isSeparate ? GetUpdateIndexFolder(config) : GetFullTextIndexFolder(config);
    if (isSeparate)
        AdoptOldIndex(config, folder);
    const QString password = GetDocumentPassword(config);
    TNqLucene source(indexFolder, password);
    source.OpenReader();
    auto target = std::make_unique<TNqLucene>(folder, password);
    // True begins a new index, false adds to the one that is there. AdoptOldIndex has to come
    // earlier: once a new index exists here, the old one would no longer be taken over.
    target->OpenWriter(!LuceneIndexExists(folder));
    for (const QString& key : source.ListDocuments())
        target->AddText(source.GetDocumentInfo(key), key);
    return target;
}

// Behind a list come those of its day with higher numbers: its corrections, or lists for other countries.
// They are installed once more when it is, and don't count until then.
QStringList WithoutListsBehind(const TArvConfig& catalogue, QStringList numbers, const TChosenUpdate& list)
{
    // If list 12 of 1 March is installed, list 13 of that day drops out, while 11 of the same day
    // and 14 of 2 March stay. A list without a valid date removes nothing.
    numbers.removeIf([&](const QString& number) {
        return list.date.isValid() && ReadDateOfPriceUpdate(catalogue, number) == list.date &&
               IsLowerNumber(list.number, number);
    });
    return numbers;
}

}  // namespace

QString TChosenUpdate::ArchiveFile() const
{
    return QString(archive).replace(u'/', u'∕');  // looks the same, and can stand in the name of a file
}

void FinishInterruptedUpdate(TArvConfig& catalogue, TArvDbs& dbs)
{
    const QString folder = GetUpdateDocumentFolder(catalogue);
    if (!TNewDocuments::HasUnfinished(folder))
        return;
    // The temporary TUpdateTarget lives until Finish returns, so its database can be used
    // throughout. The texts are added again, since the killed run may not have closed its index.
    TNewDocuments::Finish(TUpdateTarget(catalogue, dbs.GetLogin()).Dbs(), folder,
                          [&](const QString& number, const QString& indexFolder) {
                              if (!indexFolder.isEmpty() && LuceneIndexExists(indexFolder))
                                  AddTextsOf(indexFolder, catalogue)->CloseWriter();
                              if (number.isEmpty())  // older programs didn't note it
                                  return;
                              NoteFilesHere(catalogue, number);
                              MarkUpdateDone(catalogue, dbs, {.number = number, .folder = {}});
                          });
}

void MarkUpdateDone(TArvConfig& catalogue, TArvDbs& dbs, const TChosenUpdate& update)
{
    const bool hasPrices = update.kind == TUpdateKind::Prices;
    // Asked before the dates below are written. An older list that leaves newer prices in force is
    // still noted as installed, but doesn't change DateOfPrices.
    const bool isInEffect = IsInEffect(dbs, {.date = update.date, .keepsNewer = update.keepsNewer});
    TUpdateGuard batch(catalogue);
    if (hasPrices)
        NoteDateOfPriceUpdate(catalogue, update.number, update.date);
    if (isInEffect)
        ForgetNewerUpdates(catalogue, update.number, hasPrices);
    // Read inside the batch and after ForgetNewerUpdates, because WriteInstalledUpdates replaces
    // the list with this copy.
    TInstalledUpdates installed = ReadInstalledUpdates(catalogue);
    if (hasPrices)
        installed.prices = WithoutListsBehind(catalogue, installed.prices, update);
    QStringList& ofKind = installed.Of(hasPrices);
    // An update that is installed again moves to the end instead of standing there twice: 3, 4, 5
    // becomes 3, 5, 4 after another run of 4.
    ofKind.removeIf([&](const QString& number) { return IsSameNumber(number, update.number); });
    ofKind += update.number;
    WriteInstalledUpdates(catalogue, installed);
    ForgetRowsOfInstalled(catalogue, update.number, update.kind);  // another may have had the number
    if (hasPrices && update.date.isValid() && isInEffect)
        catalogue.Write(keys::DateOfPrices, update.date.toString(Qt::ISODate));
    catalogue.Write(keys::UpdateIsNew, false);
    NoteUpdatedCatalogue(catalogue, dbs);
    batch.Commit();
}

bool TUpdateImports::Report(int position, int maximum, const QString& message) const
{
    if (!message.isEmpty() && OnMessage)
        OnMessage(message);
    // Without a listener for progress the work goes on. Steps that can't be measured pass 0 for
    // both numbers.
    return !OnProgress || OnProgress(position, maximum);
}

bool TUpdateImports::ImportDataUpdates(const QList<TChosenUpdate>& updates)
{
    RemoveUpdatesOfOtherCatalogue(m_config, m_dbs);
    if (HasSeparateUpdateDatabase(m_config) && !PrepareUpdateDatabase(m_config, m_dbs))
        throw NqException("!!Es gibt keine Datenbank, in die Aktualisierungen importiert werden können.");
    FinishInterruptedUpdate(m_config, m_dbs);
    TUpdateTarget target(m_config, m_dbs.GetLogin());
    Report(0, 0, "!!Starte Import!");
    // When one update is cancelled or fails, those before it stay installed, as each has been
    // committed by itself.
    for (const TChosenUpdate& update : updates) {
        if (!ImportDataUpdate(target.Dbs(), update))
            return false;
        if (OnInstalled)
            OnInstalled(update);
    }
    return true;
}

// All that needs room on the disk is written before the commit. After it, files only get their final names
// and the update its mark, which FinishInterruptedUpdate completes when the program was killed in between.
bool TUpdateImports::ImportDataUpdate(TArvDbs& target, const TChosenUpdate& update)
{
    const QStringList tables = ListTables(target.GetConfig(), update.folder);
    if (tables.isEmpty() && !LuceneIndexExists(IndexFolderOf(update.folder)))
        throw NqException(
            WideFormat(TranslateText("!!Die Aktualisierung %s enthält keine Daten für diesen Katalog."),
                       {update.number}));
    TNewDocuments documents(GetUpdateDocumentFolder(m_config), GetDocumentFolder(m_config));
    const QString password = GetDocumentPassword(m_config);
    TDocumentImport documentImport(documents, update.folder, password,
                                   [this](const QString& message) { Report(0, 0, message); });
    TUpdateFileOptions options = {.isSeparate = HasSeparateUpdateDatabase(m_config),
                                  .password = password,
                                  .documents = &documentImport,
                                  .progress = [this](int position, int total, const QString& message) {
                                      return Report(position, total, message);
                                  }};
    // Sets ImportMode until the method is left, and restores it also after a cancellation or an
    // exception.
    const QScopedValueRollback keepStamps(target.ImportMode, true);
    bool hasStructure = false;
    std::unique_ptr<TNqLucene> index;
    {
        // Read before the wait for the transaction and compared after it. If it has changed
        // meanwhile, another site has installed data, and this update might be older than that.
        const QString last = target.ReadKeyValue(keys::LastDataUpdate);
        const auto transaction =
            BeginWhenFree(target, tables, [this](const QString& text) { return Report(0, 0, text); });
        if (!transaction)
            return false;
        if (!UpdatesBelongToCatalogue(m_config, m_dbs))  // another site was quicker
            throw NqException("!!Der Katalog wird gerade installiert");
        // Asked inside the transaction, since another site may have brought the same update during
        // the wait. Its rows are then there, and the check for newer data is passed over.
        options.hasRows = IsUpdateOnServer(m_dbs, update.number);
        if (!options.hasRows && target.ReadKeyValue(keys::LastDataUpdate) != last)  // it may be a newer one
            RefuseUpdatesAfterOthers();
        for (const QString& table : tables) {
            int rows = 0;
            if (!UpdateFileImport(target, table, update.folder, options, &rows))
                return false;
            hasStructure |= table == STRUKT && rows > 0 && !options.hasRows;
        }
        documentImport.CopyOthers();
        // If a table file has vanished during the import, the rows may be incomplete. The
        // exception comes before the commit, so they aren't kept.
        if (ListTables(target.GetConfig(), update.folder) != tables)
            throw NqException(TranslateText("!!Datei wurde nicht gefunden:") + u' ' + update.folder);
        index = RefreshFullTextIndex(update.folder);
        if (!options.isSeparate && !options.hasRows) {
            NoteLastData(target, update.number);
            NoteUpdateOnServer(target, update.number, index || !documents.IsEmpty());
        }
        // Notes the number, and the index folder if texts were added, which
        // FinishInterruptedUpdate needs to complete the update. The Report after it is the last
        // chance to cancel.
        documents.Announce(target, update.number, index ? IndexFolderOf(update.folder) : QString());
        if (!Report(0, 0, {}))
            return false;
        transaction->Commit();
    }
    // The mark comes last: an update that counted as installed before its index was closed could
    // lack texts that nobody would add later.
    documents.PutInPlace([&] {
        if (index)
            index->CloseWriter();
        NoteFilesHere(m_config, update.number);
        MarkUpdateDone(m_config, m_dbs, update);
    });
    for (const QString& text : documentImport.Missing())
        if (OnWarning)
            OnWarning(text);
    // Set only now, so that a cancelled import doesn't report a changed structure. Once true, it
    // stays so for the updates that follow.
    StructureChanged |= hasStructure;
    return true;
}

std::unique_ptr<TNqLucene> TUpdateImports::RefreshFullTextIndex(const QString& updateFolder)
{
    // An empty result means that there is no writer to close and no index folder to announce.
    if (!m_config.Read(keys::WithFullTextIndex) || !LuceneIndexExists(IndexFolderOf(updateFolder)))
        return {};
    Report(0, 0, "!!Volltextindex aktualisieren");
    return AddTextsOf(IndexFolderOf(updateFolder), m_config);
}
