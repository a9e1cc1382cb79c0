// TFormupdateManager: the window in which the user looks for updates and installs them.
#pragma once

#include "frame/page_registry.h"
#include "frame/viewer_form.h"
#include "updates/update_list.h"
#include "updates/web_client.h"

#include <QElapsedTimer>

class QCheckBox;
class QPlainTextEdit;
class QPushButton;
class TEmptyNotice;
class TFileLock;
class TNqProgressBar;
class TUpdateGrid;
class TUpdateRun;

TUpdateResult RunUpdateManager(TArvForm& owner, bool checksAtOnce);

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
    QWidget* MakeUpdatesArea();
    void EnableControls();
    void SaveSwitches();
    void AddMessage(const QString& text);  // may be a "!!" text, as the next one
    void ClearMessages();                  // and the status
    void SetStatus(const QString& text);

    // False, with a message, while another viewer of this user works in the folder of downloads.
    bool MayUseImportFolder(const TFileLock& lock) const;
    bool IsSourceInImportFolder() const;
    bool AskPluginsBeforeCheck();
    void DownloadUpdateList();
    void LoadUpdateList();
    bool WebClientSLLAuth(const QStringList& issuer, const QString& status);

    bool CheckChoice(const QList<TArvUpdateItem>& chosen);
    bool RunUpdates();  // false when the user has cancelled them, or has chosen none
    void SyncKnowledge();
    void ShowWorkProgress(qint64 position, qint64 maximum);

    TUpdateResult m_result;
    TArvUpdates m_updates;
    TNqWebClient m_client;
    const QString m_importFolder;
    bool m_isListLoaded = false;
    bool m_isRunning = false;
    TUpdateRun* m_run = nullptr;  // while it installs updates
    QElapsedTimer m_sinceProgress;

    QCheckBox* m_enable;
    QPushButton* m_configure;
    QWidget* m_area;
    TUpdateGrid* m_grid;
    TEmptyNotice* m_emptyNotice;
    QPlainTextEdit* m_messages;
    QPushButton* m_check;
    QPushButton* m_start;
    QPushButton* m_break;
    QPushButton* m_close;
    QLabel* m_status;
    TNqProgressBar* m_progress;
};
