/*
 * Lets the user edit the stored login of a database type, and tests whether that login can open a
 * database. ReadLoginInfo and WriteLoginInfo link the dialog with the configuration: an absent
 * login stands for no automatic login, which the check box shows. The dialog writes when it
 * closes, and ConfirmStoredLogin tries to connect with what is stored.
 */
#include "dialogs/stored_login_dialog.h"

#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "sql/connection.h"
#include "sql/stored_login.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QLineEdit>

void ShowLoginInfoDialog(const QString& databaseType, TArvConfig& config)
{
    TDialogLoginInfos(databaseType, config).ShowModal();
}

bool ConfirmStoredLogin(const TArvDbsNat& database)
{
    TArvConfig& config = database.GetConfig();
    const std::optional<TLogin> stored = ReadLoginInfo(config, config.GetDatabaseType());
    // There is nothing to test without a stored login, or if it names the user of the given
    // database; passwords aren't compared.
    if (!stored || stored->user == database.GetLogin().user)
        return true;
    try {
        // Connects through a temporary object of its own, so the given database keeps its login. A
        // refusal arrives as an exception.
        TArvDbsNat(config).GetDataBase().Connect(*stored, false);
        return true;
    } catch (const NqException& error) {
        const QString question = TranslateText(
            "!!Mit den gespeicherten Anmeldedaten (Benutzer %s) kann der Viewer die Datenbank nicht öffnen. "
            "Bitte geben Sie diesem Benutzer auf dem Server die Rechte dafür, oder ändern Sie die "
            "Anmeldedaten. Möchten Sie trotzdem fortfahren?");
        return ShowMessageDialog(WideFormat(question, {stored->user}) + "\r\n\r\n" + error.Text(),
                                 TPromptKind::Warning, PromptYes | PromptNo, PromptNo) == ModalYes;
    }
}

TDialogLoginInfos::TDialogLoginInfos(const QString& databaseType, TArvConfig& config)
    : m_databaseType(databaseType),
      m_config(config),
      m_isAutomatic(new QCheckBox("!!Beim Start des Viewers automatisch an der Datenbank anmelden")),
      m_user(new QLineEdit),
      m_password(new QLineEdit)
{
    auto* layout = new TDialogLayout(*this, "!!Anmeldeinformationen für den Viewer");
    m_user->setObjectName("EditUser");
    m_password->setObjectName("EditPassword");
    m_password->setEchoMode(QLineEdit::Password);
    auto* fields = new QWidget;
    auto* rows = MakeTightLayout<QFormLayout>(fields, styleSpacing);
    rows->addRow("!!Benutzer:", m_user);
    rows->addRow("!!Passwort:", m_password);
    layout->Fields().addWidget(m_isAutomatic);
    layout->Fields().addWidget(fields);
    layout->AddOkAndCancel();

    // Connected before the box is checked below, since that signal is what enables the fields for
    // a stored login.
    fields->setEnabled(false);
    connect(m_isAutomatic, &QCheckBox::toggled, fields, &QWidget::setEnabled);
    if (const std::optional<TLogin> stored = ReadLoginInfo(config, databaseType)) {
        m_isAutomatic->setChecked(true);
        m_user->setText(stored->user);
        m_password->setText(stored->password);
    }
}

void TDialogLoginInfos::closeEvent(QCloseEvent* event)
{
    // Cancelling leaves the configuration alone. With OK and an unchecked box, nullopt is written
    // even if the fields still hold text.
    if (ModalResult() == ModalOk) {
        const TLogin entered = {m_user->text(), m_password->text()};
        WriteLoginInfo(m_config, m_databaseType,
                       m_isAutomatic->isChecked() ? std::optional(entered) : std::nullopt);
    }
    TArvForm::closeEvent(event);
}
