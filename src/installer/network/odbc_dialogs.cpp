/*
 * Builds the dialogs that edit the TOdbcSettings of one database type. The base form owns the
 * alias box and reads and writes the shared fields, while each subclass adds its own controls and
 * passes just its own fields to Save. A subclass constructor has to create m_maxRows before it
 * calls LoadSettings, because the base leaves that pointer null and ShowSharedSettings uses it.
 */
#include "installer/network/odbc_dialogs.h"

#include "drivers/odbc.h"
#include "interface/edits/float_spin_edit.h"
#include "old_drivers/odbc_settings.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QLineEdit>

TOdbcConfigureForm::TOdbcConfigureForm(const QString& databaseType, TArvDbsNat& database, TNqForm* owner,
                                       const QString& caption)
    : TServerConfigureForm(database, owner, caption),
      m_databaseType(databaseType),
      m_alias(new QComboBox)
{
    m_alias->setObjectName("cbxAlias");
    m_alias->setEditable(true);
    // A typed alias is used as it stands but doesn't become an entry of the list.
    m_alias->setInsertPolicy(QComboBox::NoInsert);
    m_alias->addItems(LoadAliases());
    Rows().addRow("!!BDE-Alias", m_alias);
}

// Returns what it has loaded, so that a subclass can fill its own controls without loading a
// second time.
TOdbcSettings TOdbcConfigureForm::ShowSharedSettings()
{
    const TOdbcSettings settings = TOdbcSettings::Load(Settings(), m_databaseType);
    m_alias->setEditText(settings.alias);
    m_maxRows->setValue(settings.maxTransactionRows);
    return settings;
}

bool TOdbcConfigureForm::Save(TOdbcSettings settings)
{
    // These three fields are overwritten whatever the caller has passed, so a subclass needs to
    // name only the others.
    settings.typeName = m_databaseType;
    settings.alias = m_alias->currentText().trimmed();
    settings.maxTransactionRows = m_maxRows->WholeNumber();
    return WhileClosed([&] { settings.Save(Settings()); });
}

TDialogBdeConfig::TDialogBdeConfig(const QString& databaseType, TArvDbsNat& database, TNqForm* owner)
    : TOdbcConfigureForm(databaseType, database, owner, "!!BDE-Datenbank konfigurieren")
{
    AddLoginInfoButton(m_databaseType);
    AddCodings(TNqPersistStringType::pstUTF8String);
    m_maxRows = AddMaxTransactionRows();
    LoadSettings();
}

void TDialogBdeConfig::LoadSettings() { ShowCoding(ShowSharedSettings().persistStringType, true); }

bool TDialogBdeConfig::SaveSettings() { return Save({.persistStringType = ChosenCoding()}); }

TDialogOracleConfig::TDialogOracleConfig(TArvDbsNat& database, TNqForm* owner)
    : TOdbcConfigureForm(TOdbcSettings::oracle, database, owner, "!!Oracle-Datenbank konfigurieren"),
      m_tableOwner(AddEdit("!!Owner der Tabellen", "EditTableSpace"))
{
    AddLoginInfoButton(m_databaseType);
    m_maxRows = AddMaxTransactionRows();
    m_deletesAndInserts = AddCheckBox("!!Delete/Insert anstatt Update verwenden", "CheckBoxDeleteInsert");
    LoadSettings();
}

void TDialogOracleConfig::LoadSettings()
{
    const TOdbcSettings settings = ShowSharedSettings();
    m_tableOwner->setText(settings.tableSpace);
    m_deletesAndInserts->setChecked(settings.specialUpdateMode);
}

bool TDialogOracleConfig::SaveSettings()
{
    return Save({.tableSpace = m_tableOwner->text().trimmed(),
                 .specialUpdateMode = m_deletesAndInserts->isChecked()});
}
