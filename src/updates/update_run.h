// TUpdateRun: installs chosen updates: downloads, unpacks and imports them, and writes the log. It opens no
// window.
#pragma once

#include "updates/update_imports.h"
#include "updates/update_list.h"

class TAPIPluginManager;
class TNqWebClient;
struct TPriceImportOptions;
struct TPriceImportReport;

struct TUpdateRunResult
{
    enum TEnd : quint8
    {
        Done,
        Cancelled,  // by the user
        Failed
    };

    TEnd end = Done;  // updates before the one that was interrupted stay installed
    QString failure;  // the first one, translated; a run is Done although some updates can't be read
    bool hasImported = false;
    bool hasReplacedLoadedPrices = false;  // by anybody, as far as anybody can tell
    bool hasNewStructure = false;          // the main selection has got new rows
};

// Each run needs a new object, made before the user is asked about what the updates would replace.
class TUpdateRun
{
public:
    // The client knows the source. The folder gets the archives, their contents and the log.
    TUpdateRun(TArvConfig& catalogue, TArvDbs& dbs, TNqWebClient& client, const QString& importFolder);

    TAPIPluginManager* Plugins = nullptr;  // told of each import
    // Imports price files like RunPriceImport. Must be set for price updates.
    std::function<bool(const QStringList& files, const TPriceImportOptions& options,
                       TPriceImportReport* report)>
        ImportPrices;

    bool ReplacesNewerPrices = false;  // by those of older lists

    std::function<void(const QString& text)> OnMessage;  // a new line of the log
    std::function<void(const QString& text)> OnStatus;
    std::function<void(qint64 position, qint64 maximum)> OnProgress;
    std::function<void()> OnInstalled;  // the list of installed updates has changed

    TUpdateRunResult Install(const QList<TArvUpdateItem>& chosen);
    void Cancel();  // call it from one of the functions above

private:
    using TPluginHook = bool (TAPIPluginManager::*)(const QString& folder, QStringList& messages);

    // The steps return false when the user has cancelled the run. A failure is an NqException.
    bool RunSteps(QList<TChosenUpdate> plan);
    bool Download(const QList<TChosenUpdate>& plan);
    // And finds their files. The plan loses the updates whose archives are damaged, and the data that build
    // on them: all behind damaged data.
    bool UnzipUpdates(QList<TChosenUpdate>& plan);
    bool ImportDataUpdates(const QList<TChosenUpdate>& updates);
    bool ImportPriceUpdates(const QList<TChosenUpdate>& updates);

    void MakeUpdateFolders(const QList<TChosenUpdate>& plan);
    TChosenUpdate Unzip(TChosenUpdate update);
    void TellUnreadPrices(const QList<TChosenUpdate>& plan);  // among data
    bool ImportPriceFile(const TChosenUpdate& update, const QString& file, TPriceImportReport& report);
    bool ImportPriceUpdate(const TChosenUpdate& update, bool isOnlyOne, TPriceImportReport& report);
    void WarnOfPrices(const TChosenUpdate& update, const TPriceImportReport& report);
    void TellPlugins(const QList<TChosenUpdate>& plan, TPluginHook hook);
    void Warn(const QString& text);
    void NoteFailure(const QString& text);
    void TellInstalled(const TChosenUpdate& update);
    void TellEnd();
    void AddMessage(const QString& text);  // may be a "!!" text, as the next one
    void ShowStatus(const QString& text) const;
    bool Report(qint64 position, qint64 maximum) const;
    void WriteLog() const;

    TArvConfig& m_config;
    TArvDbs& m_dbs;
    TNqWebClient& m_client;
    const QString m_importFolder;
    const QStringList m_lastUpdates;  // when the user decided
    TUpdateRunResult m_result;
    QStringList m_log;
    bool m_isCancelled = false;
    bool m_hasNewData = false;
    QString m_warning;  // the last about an update that was installed
    int m_warningCount = 0;
    QStringList m_unreadable;  // updates, by their numbers
    QStringList m_olderLists;  // with the number of parts that keep newer prices
};
