// TUninstallWindow (TMainWindow of NqUninstall): removes an installation and ticks off each step. Its texts
// are English: the language libraries are among what it removes.
#pragma once

#include "installer/setup/uninstallation.h"
#include "interface/forms/form.h"

class QBoxLayout;
class QLabel;
class QListWidget;
class QPushButton;
class QStackedWidget;

class TUninstallWindow : public TNqForm
{
    Q_OBJECT

public:
    explicit TUninstallWindow(TUninstallation& uninstallation);

    bool AskToRemove() const;  // and to close the catalogue; before the window is shown
    void Start();              // begins soon after the window is shown, so that the user sees each step

signals:
    void Finished();  // the result is shown

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    QWidget* MakeInfoPage();
    QWidget* MakeDetailPage();
    void AddStep(QBoxLayout& steps, const QString& caption);
    void RunStep();
    void RunNextStep();
    void ShowResult();
    QString DescribeWhatStays() const;
    void ShowDetails(bool areShown);
    void CopyLeftovers() const;

    TUninstallation& m_uninstallation;
    QStackedWidget* m_notebook;
    QList<QLabel*> m_ticks;
    int m_step = 0;  // the number of the next step
    QLabel* m_info2;
    QListWidget* m_files;
    QPushButton* m_details;
    QPushButton* m_clipboard;
    QPushButton* m_close;
    QPushButton* m_finish;
};
