#include "dialogs/database_type_page.h"

#include "configuration/config_keys.h"
#include "database/catalogue_database.h"
#include "database/database_keys.h"
#include "dialogs/configure_forms.h"
#include "foundation/text/translation.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/style/looks.h"
#include "sql/driver_registry.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QRadioButton>

TFormOptDBAll::TFormOptDBAll(const TArvSession& session, TNqForm* owner)
    : TTamselOptForm(session, owner),
      m_typePanel(Named("RadioGroupTyp", new QWidget)),
      m_types(new QButtonGroup(this)),
      m_createsOnDelete(Named("CheckBoxCreateTableOnDelete",
                              new QCheckBox("!!Tabellen neu erzeugen, anstatt alle Datensätze zu löschen"))),
      m_settings(MakeButton("ButtonEinstellung", "!!Einstellungen", this, &TFormOptDBAll::EditSettings)),
      m_info(MakeButton("ButtonDBDriverError", "!!Info", this, &TFormOptDBAll::ShowMissingDrivers))
{
    HelpContext = 8006;
    SetCaption("!!Datenbank allgemein");
    auto* heading = new QLabel("!!Datenbanktyp");
    SetTextKind(*heading, TTextKind::Caption);
    auto* types = MakeTightLayout<QVBoxLayout>(m_typePanel, Scaled(8));
    const std::vector<TDriverType>& drivers = RegisteredDrivers();
    for (int i = 0; i < int(drivers.size()); ++i) {
        m_types->addButton(new QRadioButton, i);
        types->addWidget(m_types->button(i));
    }
    auto* buttons = MakeTightLayout<QHBoxLayout>(nullptr, Scaled(8));
    buttons->addWidget(m_settings);
    buttons->addWidget(m_info);
    buttons->addStretch();

    auto* layout = MakeTightLayout<QVBoxLayout>(this, Scaled(16));
    layout->addWidget(heading);
    layout->addWidget(m_typePanel);
    layout->addWidget(m_createsOnDelete);
    layout->addLayout(buttons);
    layout->addStretch();
}

const TDriverType& TFormOptDBAll::TypeOf(QAbstractButton* button) const
{
    return RegisteredDrivers().at(size_t(m_types->id(button)));
}

QString TFormOptDBAll::ChosenType() const
{
    QAbstractButton* chosen = m_types->checkedButton();
    return chosen ? TypeOf(chosen).name : QString();
}

void TFormOptDBAll::LoadSettings()
{
    m_storedType = GetConfig().ReadString(keys::DatabaseType.key);
    bool areAllAvailable = true;
    m_types->button(0)->setChecked(true);
    for (QAbstractButton* button : m_types->buttons()) {
        const TDriverType& type = TypeOf(button);
        button->setText(type.name + " (" + type.GetCaption() + u')');
        button->setEnabled(type.isClientAvailable());
        button->setVisible(TArvDbs::IsNativeDatabaseType(type.name) || type.name == m_storedType);
        areAllAvailable = areAllAvailable && (button->isEnabled() || button->isHidden());
        if (type.name == m_storedType)
            button->setChecked(true);
    }
    m_info->setVisible(!areAllAvailable);
    m_createsOnDelete->setChecked(GetConfig().Read(keys::CreateOnDelete));
}

void TFormOptDBAll::WriteSettings()
{
    if (const QString type = ChosenType(); !type.isEmpty()) {
        GetDbs().CreateDriver(type);
        GetConfig().Write(keys::DatabaseType, type);
    }
    GetConfig().Write(keys::CreateOnDelete, m_createsOnDelete->isChecked());
}

void TFormOptDBAll::SetReadOnly(bool isReadOnly)
{
    TTamselOptForm::SetReadOnly(isReadOnly);
    m_settings->setVisible(!isReadOnly);
}

bool TFormOptDBAll::CanContinue()
{
    return m_types->checkedButton() && m_types->checkedButton()->isEnabled();
}

void TFormOptDBAll::CheckUnchanged(bool& isUnchanged)
{
    isUnchanged = isUnchanged && ChosenType() == m_storedType;
}

void TFormOptDBAll::ShowMissingDrivers()
{
    QStringList lines = {
        TranslateText("!!Die folgenden Datenbanken sind aufgrund von fehlenden Treibern nicht verfügbar:"),
        {}};
    for (QAbstractButton* button : m_types->buttons()) {
        const TDriverType& type = TypeOf(button);
        if (!button->isHidden() && !type.isClientAvailable())
            lines += button->text() + ":   " +
                     (TArvDbs::IsNativeDatabaseType(type.name) ? TArvDbs::GetTypeUnavailableMessage(type.name)
                                                               : TranslateText("!!Veraltete Schnittstelle"));
    }
    ShowInfoMessage(lines.join("\r\n"));
}

void TFormOptDBAll::EditSettings()
{
    bool isUnchanged = true;
    CheckUnchanged(isUnchanged);
    const QString question =
        TranslateText("!!Konfiguration muss gespeichert werden, um Einstellungen vorzunehmen!") + "\r\n" +
        TranslateText("!!Wollen sie fortfahren?");
    if (!isUnchanged &&
        ShowMessageDialog(question, TPromptKind::Confirmation, PromptYes | PromptNo) != ModalYes)
        return;
    if (Save()) {
        AcceptState();
        ShowConfigForm(GetDbs(), this);
    }
}
