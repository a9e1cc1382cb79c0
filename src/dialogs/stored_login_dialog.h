// TDialogLoginInfos: edits the login with which the viewer enters a database server without asking.
#pragma once

#include "frame/arv_form.h"

class QCheckBox;
class QLineEdit;

void ShowLoginInfoDialog(const QString& databaseType, TArvConfig& config);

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
