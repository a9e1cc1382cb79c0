// TDialogLoginInfos: edits the login with which the viewer enters a database server without asking.
#pragma once

#include "frame/arv_form.h"

class QCheckBox;
class QLineEdit;
class TArvDbsNat;

void ShowLoginInfoDialog(const QString& databaseType, TArvConfig& config);
// For a database that is set up: another user, such as an administrator, may have opened it, while the viewer
// uses the stored login. If that is refused, the user is asked. False when he wants to change it first.
bool ConfirmStoredLogin(const TArvDbsNat& database);

class TDialogLoginInfos : public TArvForm
{
    Q_OBJECT

public:
    TDialogLoginInfos(const QString& databaseType, TArvConfig& config);

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    QString m_databaseType;
    TArvConfig& m_config;
    QCheckBox* m_isAutomatic;
    QLineEdit* m_user;
    QLineEdit* m_password;
};
