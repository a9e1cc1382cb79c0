// What becomes of the user's lists, notes and prices when the catalogue changes around them: by a new
// edition, an update, or a move to a server.
//
// Who can't write beside the catalogue has his own copy of them. Several editions that are installed beside
// each other share the lists and notes, but never the prices: each edition but the first has a file for them,
// beside its updates.
#pragma once

#include "database/catalogue_database.h"
#include "database/transfer/table_xml.h"

#include <QTemporaryDir>
#include <memory>

QString OwnTablesFolder(const TArvConfig& config);  // where they lie from one run to the next
QString UserFileIn(const QString& folder);
bool WereTablesInstalled(const TArvConfig& config);
bool IsAsInstalled(const TArvConfig& config, const QString& userFile);
bool IsAsInstalled(const QString& installation, const QString& userFile);
void CopyUserTables(const QString& fromFolder, const QString& localFolder);
// A new copy of the installed tables keeps what the installation has brought, not what others have written
// there since. It isn't sent on: others may change or delete it meanwhile. What comes from the folder of an
// earlier edition is known again where both meet later. The configuration leads to the copy.
void MarkCopiedItems(TArvConfig& config, const QString& catalogueFolder, const QString& earlier);
// These change the tables that the configuration leads to.
void DropListsAndNotes(TArvConfig& config);
void AddListsAndNotes(TArvConfig& config, const QString& fromFolder,
                      const TTableProgressEvent& onProgress = {});
// From an edition before the last one, since that has begun; false when there is nothing new
bool AddRowsWrittenSince(TArvConfig& config, const QString& fromFolder,
                         const TTableProgressEvent& onProgress = {});
void AddWrittenRows(TArvConfig& config, const QString& fromFolder);    // only what has changed in the copy
void AddWaitingTables(TArvConfig& config, const QString& fromFolder);  // with imported prices

// Takes the configuration back to its tables, and to their prices, which may stand apart.
class TTablesGuard
{
public:
    explicit TTablesGuard(TArvConfig& config)
        : m_config(config),
          m_folder(config.GetLocalDatabaseDir()),
          m_priceFile(config.GetPriceFile())
    {}
    ~TTablesGuard()
    {
        m_config.SetLocalDatabaseDir(m_folder);
        m_config.SetPriceFile(m_priceFile);
    }
    Q_DISABLE_COPY_MOVE(TTablesGuard)

private:
    TArvConfig& m_config;
    const QString m_folder;
    const QString m_priceFile;
};

// Leads the configuration to the user's copy. NqException when it can't be told whose prices are there.
void ChooseOwnTables(TArvConfig& config, const QString& localFolder);
void OpenTables(TArvDbs& database);  // those to which the configuration leads
// The same; lists and notes get the form of the catalogue's data version. NqException when that fails.
void OpenOwnTables(TArvDbs& database);

// Lists and notes of another edition or installation. Its tables stay as they are: those of another data
// version are converted in a copy.
class TTablesOfOther
{
public:
    TTablesOfOther(TArvConfig& config, const QString& folder);

    TArvDbs& Dbs() { return m_converted ? *m_converted : m_dbs; }
    void KeepReceipts();  // after rows were taken: the copy is thrown away

private:
    const TTablesGuard m_takeBack;
    std::unique_ptr<QTemporaryDir> m_copy;
    TArvDbs m_dbs;
    std::unique_ptr<TArvDbs> m_converted;
};

bool HasListsOrNotes(TArvDbs& database);
// None are there, or only those of the disc, or those that colleagues have brought from another edition
bool AwaitsListsOfUser(TArvDbs& database);
bool HaveGoneToServer(TArvDbs& tables);  // where the user may have sent them since
bool HasChanged(TArvDbs& copy);  // it has other lists or notes than those that the catalogue has brought
// The order lists do, if there are any.
bool NamesAssembliesOf(TArvDbs& catalogue, TArvDbs& lists);
QSet<QString> ReadListsAndNotes(TArvDbs& database);
bool HasImportedPrices(TArvDbs& own);  // others than the catalogue's

// Notes of older programs on positions: the next edition or update may number those anew.
void RememberPartsOfNotes(TArvDbs& dbs);

// Takes what the catalogue has brought since. The user's copy is chosen, and nobody has it open.
void RefreshTables(TArvConfig& config, const QString& catalogueFolder, bool isNewCopy);
