// TARVInstallForm: the installer's window. It walks the user through the pages, whose names stand at its
// left.
#pragma once

#include "installer/pages/install_page.h"

class QPushButton;
class QStackedWidget;
class TInstExternDlg;
class TNqStringGrid;

class TARVInstallForm : public TArvForm, public TInstHost
{
    Q_OBJECT

public:
    explicit TARVInstallForm(TInstallRun& run);

    void Start();         // the start screen, and what the user chooses there
    void BringToFront();  // when the installer is started again

    void FirstPage() { ShowPage(0); }
    void NextPage();
    void PreviousPage();
    TInstBaseForm* CurrentPage() const { return m_pages.value(m_current); }

    TInstallRun& Run() override { return m_run; }
    void SetButtonState(TInstButtonState state, bool isOn) override;
    void SetButtonCaption(TInstButton button, const QString& caption) override;
    void SetStartOnClose(bool isWanted) override { m_startsOnClose = isWanted; }
    void GoNext() override;
    void Finish() override;
    void StartFromMedium() override;
    void AppendAfterCopyPages() override;
    void AppendFailurePages() override;

signals:
    void Ended();

protected:
    void RefreshTexts() override;
    void closeEvent(QCloseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void RunStartScreen();
    void CreatePages();
    QWidget* MakeStepColumn();
    QWidget* MakeNavigationPanel();
    void ShowPage(int index);
    void LeavePage();
    // The captions of pages already seen stay in the column
    void SetPages(const QList<TInstBaseForm*>& pages);
    void ShowSteps();
    void Abort();
    void StartInstalledProgram();
    void ShowParameters();

    TInstallRun& m_run;
    QList<TInstBaseForm*> m_pages;
    int m_current = -1;
    QStringList m_pastSteps;  // captions of pages that have given way to others
    bool m_startsOnClose = false;

    TNqStringGrid* m_steps;
    QStackedWidget* m_pageArea;
    QLabel* m_version;
    QLabel* m_copyright;
    QPushButton* m_details;
    QPushButton* m_back;
    QPushButton* m_abort;
    QPushButton* m_cancel;
    QPushButton* m_next;

    TInstBaseForm* m_copyPage = nullptr;
    TInstBaseForm* m_networkPage = nullptr;
    TInstBaseForm* m_svgPage = nullptr;
    TInstBaseForm* m_acrobatPage = nullptr;
    TInstExternDlg* m_externalPage = nullptr;
    TInstBaseForm* m_goodPage = nullptr;
    TInstBaseForm* m_badPage = nullptr;
};
