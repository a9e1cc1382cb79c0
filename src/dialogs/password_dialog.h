// TFormPasswort: asks for a password that the caller knows.
#pragma once

#include "frame/arv_form.h"

class QLineEdit;

bool ShowPasswordDialog(const QString& expected);  // true when the user has entered it, in any letter case

class TFormPasswort : public TArvForm
{
    Q_OBJECT

public:
    TFormPasswort(TNqForm* owner, const QString& expected);

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    QString m_expected;
    QLineEdit* m_password;
};
