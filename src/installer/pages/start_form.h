// TFormStartDlg: the installer's start screen, where the user chooses a language and what to do. The maker of
// a catalogue may design his own.
#pragma once

#include "frame/picture_form.h"
#include "installer/pages/install_page.h"
#include "installer/setup/start_design.h"

class QComboBox;
class QPushButton;

class TFormStartDlg : public TPictureForm
{
    Q_OBJECT

public:
    enum TResult  // of ShowModal
    {
        Install = ModalCancel,
        StartFromMedium = ModalOk,
        InstallAcrobat = ModalRetry,
        Exit = ModalAbort
    };

    TFormStartDlg(TArvForm& owner, TInstallRun& run);

    void SetStartLanguage(const QString& code);  // the one at the start stays when the code isn't offered

protected:
    void RefreshTexts() override;

private:
    QPushButton* AddButton(const QString& name, const QString& caption, TResult result);
    void StartLanguageChange();
    void ShowLanguageFlag();
    void UpdateStartButtons();
    void ApplyCustomLayout();
    void ArrangeControls();

    TInstallRun& m_run;
    TStartDesign m_design;
    QString m_startLanguage;
    QLabel* m_customName;
    QLabel* m_customText;
    QComboBox* m_language;
    QLabel* m_flag;
    QList<QPushButton*> m_buttons;  // from left to right
};
