// The settings dialogs of the engines that name an ODBC data source.
#pragma once

#include "dialogs/server_dialogs.h"

struct TOdbcSettings;

// TOdbcConfigureForm: the controls that all these dialogs have.
class TOdbcConfigureForm : public TServerConfigureForm
{
    Q_OBJECT

protected:
    TOdbcConfigureForm(const QString& databaseType, TArvDbsNat& database, TNqForm* owner,
                       const QString& caption);

    TOdbcSettings ShowSharedSettings();
    bool Save(TOdbcSettings settings);

    QString m_databaseType;
    QComboBox* m_alias;
    TNqFloatSpinEdit* m_maxRows = nullptr;
};

// TDialogBdeConfig: for "MSQL" and "MySQL".
class TDialogBdeConfig final : public TOdbcConfigureForm
{
    Q_OBJECT

public:
    TDialogBdeConfig(const QString& databaseType, TArvDbsNat& database, TNqForm* owner);

    void LoadSettings() override;
    bool SaveSettings() override;
};

class TDialogOracleConfig final : public TOdbcConfigureForm
{
    Q_OBJECT

public:
    TDialogOracleConfig(TArvDbsNat& database, TNqForm* owner);

    void LoadSettings() override;
    bool SaveSettings() override;

private:
    QLineEdit* m_tableOwner;
    QCheckBox* m_deletesAndInserts;
};
