// TDialogADOMSSQLConfig: the settings of SQL Server. Its lists of servers and of databases are filled when
// they drop down.
#pragma once

#include "dialogs/server_dialogs.h"

class TDialogADOMSSQLConfig final : public TServerConfigureForm
{
    Q_OBJECT

public:
    TDialogADOMSSQLConfig(TArvDbsNat& database, TNqForm* owner);

    // What fills the lists. At first, these are the functions of drivers/server_lists.h.
    std::function<QStringList()> OnListServers;
    std::function<QStringList(const QString& server, const TLogin& login)> OnListDatabases;

    void LoadSettings() override;
    bool SaveSettings() override;

protected:
    void RefreshTexts() override;

private:
    QComboBox* AddList(const QString& caption, const QString& name, const std::function<void()>& fill);
    void ServerChanged();
    void FillServers();
    void FillDatabases();
    bool EnsureLogin();  // false: the user has cancelled

    QComboBox* m_server;
    QComboBox* m_databaseName;
    QComboBox* m_networkLibrary;
    QCheckBox* m_usesAccount;
    TNqFloatSpinEdit* m_maxRows;
    TLogin m_login;  // for the server that is shown
    bool m_hasDatabases = false;
};
