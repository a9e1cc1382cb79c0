#include "dialogs/password_dialog.h"

#include "interface/forms/dialog_layout.h"
#include "interface/forms/message_dialogs.h"
#include "interface/style/looks.h"

#include <QCloseEvent>
#include <QFormLayout>
#include <QLineEdit>

bool ShowPasswordDialog(const QString& expected)
{
    return TFormPasswort(TNqForm::MainForm(), expected).ShowModal() == ModalOk;
}

TFormPasswort::TFormPasswort(TNqForm* owner, const QString& expected)
    : TArvForm(owner),
      m_expected(expected),
      m_password(new QLineEdit)
{
    auto* layout = new TDialogLayout(*this, "!!Sicherheit");
    layout->Heading().setText("!!Bitte geben Sie das Passwort ein");
    m_password->setObjectName("EditPassword");
    m_password->setEchoMode(QLineEdit::Password);
    m_password->setMinimumWidth(Scaled(280));
    auto* rows = new QFormLayout;
    rows->addRow("!!Passwort:", m_password);
    layout->Fields().addLayout(rows);
    layout->AddOkAndCancel();
    m_password->setFocus();
}

void TFormPasswort::closeEvent(QCloseEvent* event)
{
    if (ModalResult() != ModalOk || m_password->text().compare(m_expected, Qt::CaseInsensitive) == 0) {
        TArvForm::closeEvent(event);
        return;
    }
    event->ignore();
    ShowInfoMessage("!!Falsches Passwort!");
    m_password->setFocus();
    m_password->selectAll();
}
