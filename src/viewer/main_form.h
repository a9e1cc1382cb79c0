// TArvMainForm: what the main window does apart from its pages: it opens a project, checks it, keeps the
// history and drives the idle work of all forms.
#pragma once

#include "frame/tab_key.h"
#include "frame/viewer_form.h"
#include "viewer/data_location.h"
#include "viewer/program_disc.h"
#include "viewer/start_options.h"

#include <QTimer>

// Implemented in a file a duty: main_form.cpp, main_form_project.cpp.
class TArvMainForm : public TArvForm
{
    Q_OBJECT

public:
    TArvMainForm(const TArvSession& session, TStartOptions options);
    ~TArvMainForm() override;

    // Opens the project; the rest of the start follows from the event loop. False when the program is to end.
    bool Start();

    bool AddHistoryEntry();  // false at a place that has none
    bool ReturnToHistoryEntry(const std::function<bool(const std::any& data)>& isMeant);  // of the same page
    bool CanGoBack() const { return m_historyPosition > 0 || (m_historyPosition == 0 && !m_isAtKeptPlace); }
    bool CanGoForward() const { return m_historyPosition + 1 < m_history.size(); }
    void GoBack();
    void GoForward();
    void ClearHistory();

    void ApplicationIdle();
    void RefreshTexts() override;  // those of all forms
    void UpdateCaption();
    void LoadApplicationIcon();

signals:
    void Ended(bool wasStarted);  // the window has closed; without an open project, its start has failed

protected:
    // The steps of a start, in their order. They tell the user why they fail.
    bool OpenProject(const QString& fileName, bool isPlainFile);  // the next three
    bool OpenConfiguration(const QString& fileName, bool isPlainFile);
    virtual bool CreateViews() = 0;
    bool RunStartupChecks();
    virtual bool StartUp() = 0;

    virtual std::optional<QString> ChooseProject() = 0;
    virtual void ShowStartScreen() = 0;
    virtual void HideStartScreen() = 0;
    virtual void StartHasFailed() = 0;
    void CloseProject();  // closes its database and detaches the updates
    void StartApi();      // the plug-ins and the API library, once
    bool PluginHandlesStartScreen();

    virtual void FillHistoryEntry(THistoryObject& entry) = 0;
    virtual bool GoToHistoryEntry(const THistoryObject& entry) = 0;
    virtual bool SameHistoryEntry(const THistoryObject& a, const THistoryObject& b) const = 0;

    const TStartOptions& StartOptions() const { return m_options; }
    bool HasProjectMenu() const { return m_hasProjectMenu.value_or(false); }
    void CheckPendingUpdate();
    bool AreUpdatesMissing() const { return m_areUpdatesMissing; }  // the server was away when it was called

    bool event(QEvent* event) override;
    bool focusNextPrevChild(bool next) override { return FocusNextControl(*this, next); }

private:
    void WMStartUp();
    bool CheckSecurity();
    bool AcceptCatalogueRow(const QString& table, const TArvDbsQuery& query) const;
    void ShowHistoryEntry(qsizetype position, int direction);
    void FollowEdition();

    const TStartOptions m_options;
    std::optional<bool> m_hasProjectMenu;    // as the first project says
    std::optional<TFolderUse> m_projectUse;  // no uninstaller may remove it meanwhile
    TDataLocation m_dataLocation;
    std::unique_ptr<TArvConfig> m_updateProject;
    bool m_areUpdatesMissing = false;
    TProgramDisc m_programDisc;

    QList<THistoryObject> m_history;
    qsizetype m_historyPosition = -1;
    bool m_isAtKeptPlace = false;  // else at one that has no entry, behind the last that has
    bool m_isNavigating = false;
    bool m_isAtNewPlace = false;
    bool m_isApiStarted = false;

    QTimer m_idleTimer;
    bool m_isIdling = false;
    bool m_isChangingLanguage = false;
};
