// TFormPreisExcelImport: the window in which prices are imported by hand. It also shows the progress of an
// import that runs without questions (ShowRunOf).
#pragma once

#include "imports/import_wizard_form.h"
#include "imports/prices/price_importer.h"

class QCheckBox;
class QLabel;
class QPlainTextEdit;
class QPushButton;
class TFormFormatExcel;
class TFormFormatExcelAscii;
class THeading;
class TNqFileNameEdit;
class TNqMultiFileEdit;
class TNqProgressBar;

class TFormPreisExcelImport : public TArvImportWizardForm
{
    Q_OBJECT

public:
    // An enumerator converts to the int index that ShowPage and TurnToPage take. The values count
    // up from 0, so FilesPage is 0 and ImportPage is 4; a page put in between changes the numbers
    // of all pages behind it.
    enum TPage
    {
        FilesPage,
        TextFormatPage,
        MappingPage,
        CheckPage,
        ImportPage
    };

    explicit TFormPreisExcelImport(TArvForm& owner);

    void LoadSettings();
    void SaveSettings();
    void ShowRunOf(TFormImportPreise& importer);  // the importer must live until this window is closed

    // False until the flag is set, as it starts that way.
    bool MayKeepFocus() const override { return m_isShownNonModal; }
    void ShowPage(int index) override;
    void UpdateButtons() override;
    void SetInfoText(const QString& text) override;
    int GetErrorCount() const override;
    int GetWarningCount() const override;

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    void MakePages();
    QWidget* MakeFilesPage();
    QWidget* MakeLogGroup();
    QWidget* MakeCheckPage();
    QWidget* MakeImportPage();
    QWidget* MakeButtons();

    void TurnToPage(int index);
    void Watch(TFormImportPreise& importer);
    void ShowWork();
    void ShowEndOfWork();
    void StartImport();
    void SetupImporter();
    bool CheckImportSettings();
    void ShowProgressOfImport(bool isVisible, int value, int mode);
    void ShowWorkButtons(const QString& endCaption);
    void ButtonWeiterClick();
    void ButtonZurueckClick();
    void ButtonStartenClick();
    void ButtonEndeClick();

    bool m_isFinished = false;  // a run has ended
    // Kept apart from m_isFinished, since before the first run both are false: a window that is
    // not running need not have finished anything.
    bool m_isRunning = false;
    bool m_isShownNonModal = false;
    bool m_areSettingsChecked = false;
    TFormImportPreise m_ownImporter;  // set up from the controls of this window
    // Starts with the importer of this window, so it is never null after construction. It owns
    // nothing, which is why an importer handed in from outside has to outlive its use here.
    TFormImportPreise* m_importer = &m_ownImporter;

    // Unlike the flags above, the widget pointers from here on get no value in their declarations,
    // so nothing may read them before they are assigned.
    TFormFormatExcelAscii* m_textFormat;
    TFormFormatExcel* m_mapping;

    THeading* m_title;
    QStackedWidget* m_pages;
    QStringList m_pageCaptions;
    TNqMultiFileEdit* m_files;
    QCheckBox* m_deletesOld;
    QCheckBox* m_fillsPrice;
    QCheckBox* m_hasOldFormat;
    QCheckBox* m_usesOrderNumber;
    QCheckBox* m_writesLog;
    TNqFileNameEdit* m_logFile;
    QPlainTextEdit* m_messages;
    QCheckBox* m_runsInBackground;
    QLabel* m_info;
    TNqProgressBar* m_progress;
    QWidget* m_buttons;
    QPushButton* m_save;
    QPushButton* m_back;
    QPushButton* m_next;
    QPushButton* m_start;
    QPushButton* m_end;
};
