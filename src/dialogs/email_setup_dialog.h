// TFormEmailSetup: asks how e-mails are to leave, and stores that.
#pragma once

#include "dialogs/email_settings.h"
#include "frame/arv_form.h"

class QComboBox;
class QFormLayout;
class QLineEdit;
class TNqFloatSpinEdit;

class TFormEmailSetup : public TArvForm
{
    Q_OBJECT

public:
    TFormEmailSetup(TArvForm& owner, const TEmailSettings& settings, bool offersSystems,
                    bool offersAttachments);

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    void AddServerRows(const TEmailSettings& settings);
    TEmailSettings GetSettings() const;
    void EnableServerRows();
    bool Check(const TEmailSettings& settings);

    // m_rows and m_system have no initial value here, so the constructor must set them before
    // anything reads them.
    QFormLayout* m_rows;
    QComboBox* m_system;
    // From here on the pointers start as null, so that a control that has not been made can be
    // told from one that has.
    QLineEdit* m_host = nullptr;
    QComboBox* m_encryption = nullptr;
    TNqFloatSpinEdit* m_port = nullptr;
    QLineEdit* m_user = nullptr;
    QLineEdit* m_password = nullptr;
    QLineEdit* m_sender = nullptr;
    QComboBox* m_attachment = nullptr;
    QLabel* m_hostError = nullptr;
    QLabel* m_senderError = nullptr;
};
