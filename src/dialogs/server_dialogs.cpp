#include "dialogs/server_dialogs.h"

#include "dialogs/stored_login_dialog.h"
#include "drivers/ado_engine.h"
#include "drivers/server_lists.h"
#include "drivers/server_settings.h"
#include "interface/edits/float_spin_edit.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QLineEdit>
#include <QPushButton>

QLineEdit* TServerConfigureForm::AddEdit(const QString& caption, const QString& name)
{
    auto* edit = Named(name, new QLineEdit);
    Rows().addRow(caption, edit);
    return edit;
}

QCheckBox* TServerConfigureForm::AddCheckBox(const QString& caption, const QString& name)
{
    auto* box = Named(name, new QCheckBox(caption));
    Rows().addRow(box);
    return box;
}

TNqFloatSpinEdit* TServerConfigureForm::AddMaxTransactionRows()
{
    auto* edit = Named("EditMaxTransaktion", new TNqFloatSpinEdit);
    edit->SetNumberRange({.maximum = 10'000'000});
    auto* caption = new QLabel("!!Anzahl der maximalen Datensätze pro Transaktion");
    caption->setBuddy(edit);
    auto* remark = new QLabel("!!0 = unbegrenzt");
    SetTextKind(*remark, TTextKind::Second);
    auto* row = new QWidget;
    auto* line = MakeTightLayout<QHBoxLayout>(row, styleSpacing);
    line->addWidget(caption);
    line->addWidget(edit);
    line->addWidget(remark, 1);
    Rows().addRow(row);
    return edit;
}

// Among the controls, so that it goes with them into a page.
void TServerConfigureForm::AddLoginInfoButton(const QString& databaseType)
{
    QPushButton* button = MakeButton("ButtonLoginInfos", "!!Anmeldeinformationen", this,
                                     [=, this] { ShowLoginInfoDialog(databaseType, Settings()); });
    button->setToolTip("!!Beim Start des Viewers automatisch an der Datenbank anmelden");
    button->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    Rows().addRow(QString(), button);
}

TDialogADOConfig::TDialogADOConfig(TArvDbsNat& database, TNqForm* owner)
    : TServerConfigureForm(database, owner, "!!ADO-Datenbank konfigurieren"),
      m_connectionText(AddEdit("!!Connection String", "edtConnectionString")),
      m_maxRows(AddMaxTransactionRows())
{
    m_maxRows->setMaximum(std::numeric_limits<int>::max());
    LoadSettings();
}

void TDialogADOConfig::LoadSettings()
{
    m_connectionText->setText(TArvDbsDataBaseADO::TypedConnectionText);
    m_maxRows->setValue(TAdoSettings::Load(Settings(), Settings().GetDatabaseType()).maxTransactionRows);
}

bool TDialogADOConfig::SaveSettings()
{
    const QString type = Settings().GetDatabaseType();
    TAdoSettings settings = TAdoSettings::Load(Settings(), type);
    settings.maxTransactionRows = m_maxRows->WholeNumber();
    return WhileClosed([&] {
        TArvDbsDataBaseADO::TypedConnectionText = m_connectionText->text();
        settings.Save(Settings(), type);
    });
}

TDialogMySQLDACConfig::TDialogMySQLDACConfig(TArvDbsNat& database, TNqForm* owner)
    : TServerConfigureForm(database, owner, "!!MySQL-Datenbank konfigurieren"),
      m_port(new TNqFloatSpinEdit)
{
    AddSection("!!Konfigurationsdaten");
    m_server = AddEdit("!!Server:", "edtServer");
    m_databaseName = AddEdit("!!Datenbank:", "edtDatabase");
    AddLoginInfoButton(TMySqlSettings::typeName);
    AddCodings(TNqPersistStringType::pstUTF8String);

    AddSection("!!Erweitert");
    m_port->setObjectName("edtPort");
    m_port->SetNumberRange({.maximum = 65535});
    m_port->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    Rows().addRow("!!Port:", m_port);
    m_hasTransactions = AddCheckBox("!!Transaktionsunterstützung", "cbxSupportTransaction");
    m_maxRows = AddMaxTransactionRows();
    m_maxRows->parentWidget()->setEnabled(false);
    connect(m_hasTransactions, &QCheckBox::toggled, m_maxRows->parentWidget(), &QWidget::setEnabled);
    LoadSettings();
}

void TDialogMySQLDACConfig::LoadSettings()
{
    const TMySqlSettings settings = TMySqlSettings::Load(Settings());
    m_server->setText(settings.host);
    m_databaseName->setText(settings.databaseName);
    m_port->setValue(settings.port);
    m_hasTransactions->setChecked(settings.supportTransactions);
    m_maxRows->setValue(settings.maxTransactionRows);
    ShowCoding(settings.persistStringType, true);
}

bool TDialogMySQLDACConfig::SaveSettings()
{
    const TMySqlSettings settings = {.host = m_server->text().trimmed(),
                                     .databaseName = m_databaseName->text().trimmed(),
                                     .port = m_port->WholeNumber(),
                                     .supportTransactions = m_hasTransactions->isChecked(),
                                     .maxTransactionRows = m_maxRows->WholeNumber(),
                                     .persistStringType = ChosenCoding()};
    return WhileClosed([&] { settings.Save(Settings()); });
}

TDialogOracleConfigNative::TDialogOracleConfigNative(TArvDbsNat& database, TNqForm* owner)
    : TServerConfigureForm(database, owner, "!!Oracle-Datenbank konfigurieren"),
      m_service(new QComboBox)
{
    AddSection("!!Konfigurationsdaten");
    m_service->setObjectName("EditAlias");
    m_service->setEditable(true);
    m_service->setInsertPolicy(QComboBox::NoInsert);
    m_service->addItems(ListNetServiceNames());
    Rows().addRow("!!Oracle Service Name", m_service);
    m_tableOwner = AddEdit("!!Owner der Tabellen", "EditTableSpace");
    AddLoginInfoButton(TOracleSettings::typeName);

    AddSection("!!Erweitert");
    m_deletesAndInserts = AddCheckBox("!!Delete/Insert anstatt Update verwenden", "CheckBoxDeleteInsert");
    m_usesClobs = AddCheckBox("!!Oracle CLOBS verwenden", "CheckBoxUseClobs");
    m_maxRows = AddMaxTransactionRows();
    LoadSettings();
}

void TDialogOracleConfigNative::LoadSettings()
{
    const TOracleSettings settings = TOracleSettings::Load(Settings());
    m_service->setEditText(settings.alias);
    m_tableOwner->setText(settings.tableSpace);
    m_deletesAndInserts->setChecked(settings.specialUpdateMode);
    m_usesClobs->setChecked(settings.useCLob);
    m_maxRows->setValue(settings.maxTransactionRows);
}

bool TDialogOracleConfigNative::SaveSettings()
{
    const TOracleSettings settings = {.alias = m_service->currentText().trimmed(),
                                      .tableSpace = m_tableOwner->text().trimmed(),
                                      .maxTransactionRows = m_maxRows->WholeNumber(),
                                      .specialUpdateMode = m_deletesAndInserts->isChecked(),
                                      .useCLob = m_usesClobs->isChecked()};
    return WhileClosed([&] { settings.Save(Settings()); });
}
