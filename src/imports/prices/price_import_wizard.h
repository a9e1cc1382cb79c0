// TFormPreisExcelImport: the window in which prices are imported. RunPriceImport runs it by itself, with the
// settings that the catalogue has.
#pragma once

#include "imports/import_wizard_form.h"

class QCheckBox;
class QLabel;
class QPushButton;
class TFormFormatExcel;
class TFormFormatExcelAscii;
class TFormImportPreise;
class THeading;
class TNqProgressBar;

struct TPriceImportOptions
{
    QString logFileName = {};  // gets the whole log at the end
    bool fillPriceWithText = false;
    bool oldPriceFormat = false;  // without countries
    bool isLogUnicode = false;
};

// False when the settings are not fit for it, when it failed or was cancelled. The problems then say why, and
// are empty when the user cancelled. An NqException for a file that can't be read. In each case the prices
// are as before. The files are imported together.
bool RunPriceImport(TArvForm& owner, const QStringList& priceFiles, const TPriceImportOptions& options,
                    QStringList* problems = nullptr);

class TFormPreisExcelImport : public TArvImportWizardForm
{
    Q_OBJECT

public:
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
    bool Run(const QStringList& priceFiles, const TPriceImportOptions& options, QStringList* problems);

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
    void StartImport();
    void RunCheckedImport();
    void SetupImporter();
    bool CheckImportSettings();
    void ShowProgressOfImport(bool isVisible, int value, int mode);
    void ShowWorkButtons(const QString& endCaption);
    void ButtonWeiterClick();
    void ButtonZurueckClick();
    void ButtonStartenClick();
    void ButtonEndeClick();

    bool m_isFinished = false;  // a run has ended
    bool m_isRunning = false;
    bool m_isShownNonModal = false;
    bool m_areSettingsChecked = false;

    TFormFormatExcelAscii* m_textFormat;
    TFormFormatExcel* m_mapping;
    TFormImportPreise* m_importer;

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
