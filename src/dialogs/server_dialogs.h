// The settings dialogs of the database servers. That of SQL Server is in sql_server_dialog.h.
#pragma once

#include "dialogs/configure_form.h"

class QCheckBox;
class QComboBox;
class QLineEdit;
class TNqFloatSpinEdit;

// TServerConfigureForm: the controls that they share.
class TServerConfigureForm : public TConfigureForm
{
    Q_OBJECT

protected:
    using TConfigureForm::TConfigureForm;

    QLineEdit* AddEdit(const QString& caption, const QString& name);
    QCheckBox* AddCheckBox(const QString& caption, const QString& name);
    TNqFloatSpinEdit* AddMaxTransactionRows();  // its parent holds it with its labels
    void AddLoginInfoButton(const QString& databaseType);
};

// TDialogADOConfig: for an engine that is reached by a connection text, which is never stored.
class TDialogADOConfig final : public TServerConfigureForm
{
    Q_OBJECT

public:
    TDialogADOConfig(TArvDbsNat& database, TNqForm* owner);

    void LoadSettings() override;
    bool SaveSettings() override;

private:
    QLineEdit* m_connectionText;
    TNqFloatSpinEdit* m_maxRows;
};

class TDialogMySQLDACConfig final : public TServerConfigureForm
{
    Q_OBJECT

public:
    TDialogMySQLDACConfig(TArvDbsNat& database, TNqForm* owner);

    void LoadSettings() override;
    bool SaveSettings() override;

private:
    QLineEdit* m_server;
    QLineEdit* m_databaseName;
    TNqFloatSpinEdit* m_port;
    QCheckBox* m_hasTransactions;
    TNqFloatSpinEdit* m_maxRows;
};

class TDialogOracleConfigNative final : public TServerConfigureForm
{
    Q_OBJECT

public:
    TDialogOracleConfigNative(TArvDbsNat& database, TNqForm* owner);

    void LoadSettings() override;
    bool SaveSettings() override;

private:
    QComboBox* m_service;
    QLineEdit* m_tableOwner;
    QCheckBox* m_deletesAndInserts;
    QCheckBox* m_usesClobs;
    TNqFloatSpinEdit* m_maxRows;
};
