// TDialogADSTableConfig: the folders and the table password of the local engine. TDialogADSTablePwChanger
// lists the tables while they get a new password.
#pragma once

#include "dialogs/configure_form.h"

class QLineEdit;
class QListWidget;

// For the catalogue in the folder, which must be closed. False, after telling why, when it is as it was.
bool ConvertTablePasswords(const TArvConfig& config, const QString& dataFolder, const QString& oldPassword,
                           const QString& newPassword);

class TDialogADSTableConfig final : public TConfigureForm
{
    Q_OBJECT

public:
    TDialogADSTableConfig(TArvDbsNat& database, TNqForm* owner);

    void LoadSettings() override;
    bool SaveSettings() override;  // with a new password it asks, and converts the catalogue
    QStringList CheckSettings() const override;

private:
    QString DataFolder() const;
    QString LocalFolder() const;
    bool ConvertAndWrite();
    void WriteSettings();

    QLineEdit* m_dataFolder;
    QLineEdit* m_localFolder;
    QLabel* m_passwordSection;
    QLineEdit* m_password;
    QString m_loadedPassword;
    bool m_hasDocuments = true;  // or nobody knows
};

class TDialogADSTablePwChanger : public TNqForm
{
    Q_OBJECT

public:
    TDialogADSTablePwChanger();

    void Start();  // it shows, and the caller goes on
    void AddTable(const QString& caption);

private:
    QListWidget* m_lines;
};
