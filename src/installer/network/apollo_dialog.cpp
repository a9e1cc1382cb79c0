/*
 * Edits the two folders of the database and the coding of its texts. The constructor builds the
 * fields and then loads them; SaveSettings writes them back inside WhileClosed and returns its
 * result. The box for conversion governs the choice of codings through FollowConvert.
 */
#include "installer/network/apollo_dialog.h"

#include "old_drivers/apollo_engine.h"
#include "old_drivers/old_drivers_keys.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QFormLayout>
#include <QLineEdit>
#include <QRadioButton>

TDialogApolloConfig::TDialogApolloConfig(TArvDbsNat& database, TNqForm* owner)
    : TConfigureForm(database, owner, "!!Apollo-Datenbank konfigurieren"),
      m_convert(new QCheckBox("!!Für internationale Windows-Versionen"))
{
    HelpContext = 8006;
    AddSection("!!Datenbankverzeichnisse");
    m_dataFolder = AddFolder("!!Allgemein", "DirectoryEditData");
    m_localFolder = AddFolder("!!Lokal", "DirectoryEditLocal");
    m_convert->setObjectName("CheckBoxConvert");
    Rows().addRow(m_convert);
    AddCodings(TNqPersistStringType::pstUTF8String);
    connect(m_convert, &QCheckBox::toggled, this, &TDialogApolloConfig::FollowConvert);
    LoadSettings();
}

void TDialogApolloConfig::LoadSettings()
{
    const TApolloFolders folders = TApolloFolders::Load(Settings());
    m_dataFolder->setText(folders.data);
    m_localFolder->setText(folders.local);
    // The coding must be shown before the box is set, as FollowConvert replaces it when the box is
    // off.
    ShowCoding(StringToNqPersistStringType(Settings().Read(keys::ApolloCoding)), true);
    m_convert->setChecked(Settings().Read(keys::ApolloHexConvert));
    // The box signals only a change, so the buttons need this call when its state stays the same.
    FollowConvert();
}

void TDialogApolloConfig::FollowConvert()
{
    // Switching the box on again does not bring back the coding chosen before.
    if (!m_convert->isChecked())
        Codings().button(int(TNqPersistStringType::pstString))->setChecked(true);
    for (QAbstractButton* button : Codings().buttons())
        button->setEnabled(m_convert->isChecked());
}

bool TDialogApolloConfig::SaveSettings()
{
    // An empty local folder becomes the data folder, in the field as well as in the settings.
    if (m_localFolder->text().isEmpty())
        m_localFolder->setText(m_dataFolder->text());
    return WhileClosed([this] {
        TApolloFolders{m_dataFolder->text(), m_localFolder->text()}.Write(Settings());
        Settings().Write(keys::ApolloCoding, NqPersistStringTypeToString(ChosenCoding()));
        Settings().Write(keys::ApolloHexConvert, m_convert->isChecked());
    });
}
