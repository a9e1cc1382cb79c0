// TExportDataBaseToXML and TImportDataBaseFromXML: the windows in which a whole database is exported and
// imported.
#pragma once

#include "frame/arv_form.h"
#include "installer/network/database_transfer.h"

class QBoxLayout;
class QCheckBox;
class QFormLayout;
class QPushButton;
class QStackedWidget;
class THeading;
class TNqFileNameEdit;
class TNqFloatSpinEdit;
class TNqProgressBar;

// TTransferForm: the base of both. It shows the settings, then the progress, which can also be embedded in
// another window.
class TTransferForm : public TArvForm
{
    Q_OBJECT

public:
    ~TTransferForm() override;

    void EmbedProgress(QWidget* host);  // null: back into this form
    void RequestAbort() { m_work->RequestAbort(); }

protected:
    struct TTexts
    {
        QString caption;
        QString settings;
        QString folder;
        QString folderTitle;
        QString minimizes;
        QString progress;
    };
    TTransferForm(const TArvSession& session, TNqForm* owner, const TTexts& texts, const TPathKey& folderKey);

    virtual bool CheckFolder() = 0;  // false, with a message, when the folder can't be used
    virtual bool Transfer() = 0;     // false when it did not run through
    void Watch(TDatabaseTransfer& work);
    bool Run(const std::function<bool()>& transfer);  // shows the progress meanwhile

    void closeEvent(QCloseEvent* event) override;

    TNqFileNameEdit* m_folder;
    QFormLayout* m_settings;
    TNqProgressBar* m_rowBar;

private:
    QWidget* MakeSettings();
    QWidget* MakeProgress();
    QWidget* MakeButtons();
    void Start();
    void ShowProgressPage(bool isRunning);

    const TTexts m_texts;
    const TPathKey& m_folderKey;
    TDatabaseTransfer* m_work = nullptr;
    THeading* m_title;
    QStackedWidget* m_pages;
    QCheckBox* m_minimizes;
    QBoxLayout* m_progressHome;
    QPointer<QWidget> m_progress;  // a window that shows it may be deleted first
    QLabel* m_table;
    QLabel* m_rows;
    TNqProgressBar* m_tableBar;
    QWidget* m_buttons;
    QPushButton* m_end;
    QPushButton* m_toBackground;
    bool m_isRunning = false;
};

class TExportDataBaseToXML : public TTransferForm
{
    Q_OBJECT

public:
    TExportDataBaseToXML(const TArvSession& session, TNqForm* owner);

    bool ExportAll();
    bool ExportToFolder(const QString& folder);  // true when it did not run through
    const TRowCounts& RowCounts() const { return m_export.RowCounts(); }

protected:
    bool CheckFolder() override;
    bool Transfer() override { return ExportAll(); }

private:
    TDatabaseExport m_export;
};

class TImportDataBaseFromXML : public TTransferForm
{
    Q_OBJECT

public:
    TImportDataBaseFromXML(const TArvSession& session, TNqForm* owner);

    bool ImportAll(int dataVersion);
    // Imports without asking whether the database may be replaced: the user has agreed already. Any data
    // version (in tenths) is possible here; the form offers only newer ones. True when the import did not run
    // through.
    bool ImportFromFolder(const QString& folder, int dataVersion, const QStringList& keptTables);

protected:
    bool CheckFolder() override;
    bool Transfer() override;

private:
    TDatabaseImport m_import;
    TNqFloatSpinEdit* m_newVersion;
};
