// TFormInstOptionenWizard: where the database of a network installation goes. It makes the empty database on
// the server.
#pragma once

#include "frame/data_forms.h"

class QCheckBox;
class QLineEdit;
class QPushButton;
class TFormInstOptDBAll;
class TFormOptDBSpezial;
class TNqFileNameEdit;
class TWizardPages;

// Writes the settings into the session's configuration. True when the database was created. exportFolder may
// be changed by the user. agreedCatalogue gets what he wants to replace there. An NqException tells why he
// has cancelled, if that is known.
bool ShowNetworkInstallWizard(const TArvSession& session, TNqForm& owner, QString& exportFolder,
                              QString& agreedCatalogue);

// Each page is saved when the user goes on.
class TFormInstOptionenWizard : public TTamselWizardOptForm
{
    Q_OBJECT

public:
    TFormInstOptionenWizard(const TArvSession& session, TNqForm* owner, const QString& exportFolder);

    const QString& ExportFolder() const { return m_exportFolder; }
    const QString& AgreedCatalogue() const { return m_agreedCatalogue; }
    bool KeepsNewerEdition() const { return m_keepsNewerEdition; }  // the user wanted no older one there
    void SetCanContinue(bool canContinue) override;

private:
    enum TStep
    {
        FolderStep,
        TypeStep,
        EngineStep
    };

    QWidget* MakeFolderStep();
    void LendFolderToDialog();
    void UpdateButtons();
    bool ValidatePage();  // tells the user what is wrong
    void GoOn();
    void SaveFolderStep();
    void Finish();
    // Asks before the long export. The first login may not have seen what is there: then it seems new.
    bool MayFillDatabase(bool seemsNew);
    bool CreateDatabase();

    QString m_exportFolder;
    QString m_agreedCatalogue;
    bool m_keepsNewerEdition = false;
    TFormInstOptDBAll* m_typePage;
    TFormOptDBSpezial* m_enginePage;
    TWizardPages* m_pages;
    TNqFileNameEdit* m_folder;
    QString m_madeFolder;  // the folder that was made for the folder dialog, while that is open
    QCheckBox* m_hasPassword;
    QLineEdit* m_password;
    QPushButton* m_finish;
};
