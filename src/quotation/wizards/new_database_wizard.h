// TFormOrderOptionenWizard: makes a quotation database, or connects the page with one that there is.
#pragma once

#include "frame/arv_form.h"
#include "quotation/records/quotation_database.h"

#include <QDir>

class QButtonGroup;
class QPushButton;
class TFormOptDBAll;
class TFormOptDBSpezial;
class TNqFileNameEdit;
class TWizardPages;

// True when the quotation configuration of the owner is the chosen file, and its database can be opened.
bool ShowQuotationConfigWizard(TArvForm& owner);

// Until the last step, settings are written into a draft: a file that was chosen by mistake stays as it is.
class TFormOrderOptionenWizard : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormOrderOptionenWizard(TArvForm& owner);
    ~TFormOrderOptionenWizard() override;

private:
    enum TKind
    {
        NewDatabase,  // on the local engine, beside the configuration file
        ExtendedConfiguration,
        ExistingDatabase
    };
    enum TStep
    {
        KindStep,
        FileStep,
        TypeStep,
        EngineStep
    };
    struct TDraft
    {
        TDraft();

        TOrderArvConfig config;
        TOrderArvDbs dbs = TOrderArvDbs(config);
    };

    QWidget* MakeKindStep();
    QWidget* MakeFileStep();
    TKind Kind() const;
    QString ChosenFile() const;
    void UpdateButtons();

    bool ValidatePage();  // tells the user what is wrong
    QString ComplaintAboutFile() const;
    void GoOn();
    void Finish();
    void ConnectExisting();
    void ReadEngineOfChosenFile();  // into the draft
    bool FindsQuotes();             // on the server of the draft; tells the user when there are none
    bool IsLocal() const;           // the engine that keeps its tables in a folder
    QDir ChosenFolder() const;
    void SuggestDataFolder();
    void UseDataFolder(const QString& folder);
    bool PrepareNewDatabase();  // false when its settings were not saved
    bool IsPlaceFree();
    void OpenChosenFile();

    const std::unique_ptr<TDraft> m_draft = std::make_unique<TDraft>();
    TFormOptDBAll* m_typePage;
    TFormOptDBSpezial* m_enginePage;

    TWizardPages* m_pages;
    QButtonGroup* m_kinds;
    TNqFileNameEdit* m_openFile;
    TNqFileNameEdit* m_saveFile;
    QPushButton* m_finish;
};
