#include "dialogs/email_setup_dialog.h"

#include "configuration/config.h"
#include "foundation/text/translation.h"
#include "interface/edits/float_spin_edit.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/scrolling_rows.h"
#include "interface/style/looks.h"

#include <QCloseEvent>
#include <QComboBox>
#include <QFormLayout>
#include <QLineEdit>

namespace {

QComboBox* AddChoice(QFormLayout& rows, const QString& caption, const QString& name, const QStringList& items,
                     int chosen)
{
    auto* choice = new QComboBox;
    choice->setObjectName(name);
    for (const QString& item : items)
        choice->addItem(TranslateText(item));
    choice->setCurrentIndex(chosen);
    rows.addRow(caption, choice);
    return choice;
}

QLineEdit* AddEdit(QFormLayout& rows, const QString& caption, const QString& name, const QString& text)
{
    auto* edit = new QLineEdit(text);
    edit->setObjectName(name);
    edit->setMinimumWidth(Scaled(Measure::FieldColumnWidth));
    rows.addRow(caption, edit);
    return edit;
}

QLabel* AddError(QFormLayout& rows, const QString& text)
{
    auto* error = new QLabel(text);
    SetTextKind(*error, TTextKind::Error);
    error->setWordWrap(true);
    rows.addRow(QString(), error);
    return error;
}

}  // namespace

TFormEmailSetup::TFormEmailSetup(TArvForm& owner, const TEmailSettings& settings, bool offersSystems,
                                 bool offersAttachments)
    : TArvForm(&owner),
      m_rows(new QFormLayout),
      m_system(AddChoice(*m_rows, "!!Senden mit:", "ComboSystem",
                         {"!!Eigenem E-Mail-Server (SMTP)", "!!Meinem E-Mail-Programm"}, settings.system))
{
    auto* layout = new TDialogLayout(*this, "!!E-Mail-Optionen");
    layout->Fields().addWidget(new TScrollingRows(*m_rows));
    AddServerRows(settings);
    m_attachment = AddChoice(*m_rows, "!!Bestellung anhängen als", "ComboAttachment",
                             {"!!Textdatei", "!!XML-Datei (kann importiert werden)"}, settings.attachesXml);
    m_rows->setRowVisible(m_attachment, offersAttachments);
    m_system->setEnabled(offersSystems);
    layout->AddOkAndCancel();

    connect(m_system, &QComboBox::currentIndexChanged, this, &TFormEmailSetup::EnableServerRows);
    EnableServerRows();
}

void TFormEmailSetup::AddServerRows(const TEmailSettings& settings)
{
    const TMailServer& server = settings.server;
    m_host = AddEdit(*m_rows, "!!Server:", "EditServer", server.host);
    m_hostError = AddError(*m_rows, "!!Bitte den Namen des Servers angeben, etwa smtp.example.com.");
    m_encryption = AddChoice(*m_rows, "!!Verschlüsselung:", "ComboEncryption",
                             {"!!Keine (Passwort und Inhalt sind mitlesbar)", "STARTTLS", "TLS"},
                             int(server.encryption));
    m_port = new TNqFloatSpinEdit;
    m_port->setObjectName("EditPort");
    m_port->SetNumberRange({.minimum = 1, .maximum = 65535});
    m_port->setValue(server.port);
    m_rows->addRow("!!Port:", m_port);
    m_user = AddEdit(*m_rows, "!!Benutzer:", "EditUser", server.user);
    m_password = AddEdit(*m_rows, "!!Passwort:", "EditPassword", server.password);
    m_password->setEchoMode(QLineEdit::Password);
    m_sender = AddEdit(*m_rows, "!!Absenderadresse:", "EditSender", settings.sender);
    m_senderError = AddError(*m_rows, "!!Bitte Ihre E-Mail-Adresse angeben, etwa name@example.com.");

    connect(m_host, &QLineEdit::textChanged, this, [this](const QString& host) {
        if (IsMailHost(host.trimmed()))
            m_rows->setRowVisible(m_hostError, false);
    });
    connect(m_sender, &QLineEdit::textChanged, this, [this](const QString& sender) {
        if (IsMailAddress(WithoutNames(sender)))
            m_rows->setRowVisible(m_senderError, false);
    });
    // A port of the user's own stays.
    connect(m_encryption, &QComboBox::currentIndexChanged, this,
            [this, before = server.encryption](int chosen) mutable {
                if (m_port->value() == GetUsualPort(std::exchange(before, TMailEncryption(chosen))))
                    m_port->setValue(GetUsualPort(before));
            });
}

void TFormEmailSetup::EnableServerRows()
{
    const bool usesServer = m_system->currentIndex() == nqdSmtp;
    for (QWidget* field : QWidgetList{m_host, m_encryption, m_port, m_user, m_password, m_sender}) {
        field->setEnabled(usesServer);
        m_rows->labelForField(field)->setEnabled(usesServer);
    }
    m_rows->setRowVisible(m_hostError, false);
    m_rows->setRowVisible(m_senderError, false);
}

TEmailSettings TFormEmailSetup::GetSettings() const
{
    return {TNqEmailSystem(m_system->currentIndex()),
            {m_host->text().trimmed(), m_port->WholeNumber(), TMailEncryption(m_encryption->currentIndex()),
             m_user->text().trimmed(), m_password->text()},
            WithoutNames(m_sender->text()),
            m_attachment->currentIndex() == 1};
}

bool TFormEmailSetup::Check(const TEmailSettings& settings)
{
    const bool usesServer = settings.system == nqdSmtp;
    const bool lacksHost = usesServer && !IsMailHost(settings.server.host);
    const bool lacksSender = usesServer && !IsMailAddress(settings.sender);
    m_rows->setRowVisible(m_hostError, lacksHost);
    m_rows->setRowVisible(m_senderError, lacksSender);
    if (lacksHost || lacksSender)
        (lacksHost ? m_host : m_sender)->setFocus();
    return !lacksHost && !lacksSender;
}

void TFormEmailSetup::closeEvent(QCloseEvent* event)
{
    if (ModalResult() == ModalOk) {
        const TEmailSettings settings = GetSettings();
        if (!Check(settings)) {
            event->ignore();
            return;
        }
        settings.Save(GetConfig());
    }
    TArvForm::closeEvent(event);
}
