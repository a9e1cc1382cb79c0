// TFormupdateManager: the window in which the user looks for updates and installs them.
#pragma once

#include "frame/page_registry.h"
#include "frame/viewer_form.h"
#include "updates/update_files.h"
#include "updates/web_client.h"

#include <QElapsedTimer>

class QCheckBox;
class QPlainTextEdit;
class QPushButton;
class TFileLock;
class TNqGridItem;
class TNqProgressBar;
class TNqStringGrid;

TUpdateResult RunUpdateManager(TArvForm& owner, bool checksAtOnce);

// update_manager_run.cpp has the installation, update_manager.cpp the rest.
class TFormupdateManager : public TArvViewerForm
{
    Q_OBJECT

public:
    explicit TFormupdateManager(TArvForm& owner);

    bool CheckOnShow = false;
    const TUpdateResult& Result() const { return m_result; }

    void btn_CheckupdatesClick();
    void btnStartUpdClick();
    void BtnBreakClick();
    void btnCloseClick();
    void BtnDownloadConfigClick();

protected:
    void showEvent(QShowEvent* event) override;
    void closeEvent(QCloseEvent* event) override;

private:
    struct TRow
    {
        TArvUpdateItem update;
        bool isInstalled = false;
        bool isForced = false;
        bool isChecked = false;

        bool HasCheckBox() const { return update.Available && !isInstalled; }
    };

    QWidget* MakeUpdatesArea();
    void SetUpGrid();
    void EnableControls();
    void SaveSwitches();
    void AddMessage(const QString& text);  // may be a "!!" text, as the next one
    void SetStatus(const QString& text);

    // The folder of downloads is that of all viewers of this user.
    bool MayUseImportFolder(const TFileLock& lock) const;
    bool AskPluginsBeforeCheck();
    void BindClient();
    void DownloadUpdateList();
    void LoadUpdateList();
    void ApplyDoneMarks();
    void ToggleRow(TNqGridItem& item);
    QList<TArvUpdateItem> ChosenUpdates() const;  // without knowledge, which brings no files
    bool IsOnlyKnowledgeChosen() const;
    void WebClientError(int code, const QString& message);
    bool WebClientSLLAuth(const QStringList& issuer, const QString& status);

    void RunUpdates();
    bool CheckChoice(const QList<TArvUpdateItem>& chosen);
    void InstallUpdates(const QList<TArvUpdateItem>& chosen);
    void Download(const QList<TChosenUpdate>& plan);
    void MakeUpdateFolders(const QList<TChosenUpdate>& plan);
    void UnzipUpdates(const QList<TChosenUpdate>& plan);
    void ImportUpdates(const QList<TChosenUpdate>& plan);
    void ImportPriceUpdates(const QList<TChosenUpdate>& updates);
    bool ImportPriceUpdate(const TChosenUpdate& update);
    void WriteLog() const;
    void SyncKnowledge();
    bool ShowWorkProgress(qint64 position, qint64 maximum);  // false when the user has cancelled

    int CallPluginUpdateHook(int code);
    QString GetPluginValue(const QString& name);
    void SetPluginValue(const QString& name, const QString& value);

    TUpdateResult m_result;
    TArvUpdates m_updates;
    TNqWebClient m_client;
    const QString m_importFolder;
    QString m_pluginCookies;
    bool m_isListLoaded = false;
    bool m_isRunning = false;
    bool m_isCancelled = false;
    QString m_failure;  // of the last installation, the first
    QElapsedTimer m_sinceProgress;

    QCheckBox* m_enable;
    QPushButton* m_configure;
    QWidget* m_area;
    TNqStringGrid* m_grid;
    QPlainTextEdit* m_messages;
    QPushButton* m_check;
    QPushButton* m_start;
    QPushButton* m_break;
    QPushButton* m_close;
    QLabel* m_status;
    TNqProgressBar* m_progress;
};
