#include "dialogs/local_engine_dialog.h"

#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "dialogs/dialogs_keys.h"
#include "drivers/local_engine.h"
#include "drivers/table_password.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/system/message_pump.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/message_dialogs.h"
#include "interface/style/looks.h"

#include <QFormLayout>
#include <QListWidget>

bool ConvertTablePasswords(const TArvConfig& config, const QString& dataFolder, const QString& oldPassword,
                           const QString& newPassword)
{
    try {
        TDialogADSTablePwChanger progress;
        ChangeTablePassword(dataFolder, oldPassword, newPassword, [&](const QString& name) {
            const TArvDataBaseTable* table = config.GetDataBaseDescription()->FindTable(name);
            if (!progress.isVisible())
                progress.Start();
            progress.AddTable(table ? table->GetCaption() : name);
        });
        return true;
    } catch (const NqException& error) {
        ShowErrorMessage(TranslateText("!!Datenbank konnte für Konvertierung nicht exclusiv geöffnet werden "
                                       "oder Konvertierungsfehler aufgetreten") +
                         "\r\n(" + ToDiskPath(dataFolder + u'/' + catalogueFileName) + ")\r\n\r\n" +
                         TranslateText(error.Text()));
        return false;
    }
}

TDialogADSTableConfig::TDialogADSTableConfig(TArvDbsNat& database, TNqForm* owner)
    : TConfigureForm(database, owner, "!!ADS-Datenbank konfigurieren"),
      m_password(new QLineEdit)
{
    HelpContext = 8006;
    AddSection("!!Datenbankverzeichnisse");
    m_dataFolder = AddFolder("!!Allgemein", "DirectoryEditData");
    m_dataFolder->setToolTip("!!Der Ordner mit den Tabellen des Katalogs");
    m_localFolder = AddFolder("!!Lokal", "DirectoryEditLocal");
    m_localFolder->setToolTip("!!Der Ordner mit den eigenen Notizen, Bestellungen und Preisen");
    AddCodings(TNqPersistStringType::pstUTF8String);

    m_passwordSection = AddSection("!!Passwort");
    m_password->setObjectName("edtPassword");
    m_password->setEchoMode(QLineEdit::Password);
    m_password->setToolTip(
        "!!Verschlüsselt die Tabellen des Katalogs. Umlaute und Akzente sind nicht erlaubt.");
    Rows().addRow("!!Passwort:", m_password);
    connect(m_password, &QLineEdit::textEdited, this,
            [this] { FilterEditChars(*m_password, {"\x01..\x7f"}); });
    LoadSettings();
}

void TDialogADSTableConfig::LoadSettings()
{
    m_dataFolder->setText(Settings().Read(keys::AdsTableDataFolder));
    m_localFolder->setText(Settings().ReadPath(keys::AdsTableLocalFolder.key, m_dataFolder->text()));
    Rows().setRowVisible(m_localFolder, ShowLocalFolder);

    // There is no way back to 8 bits.
    const bool isAnsi = !FixUtf8 && StringToNqPersistStringType(Settings().Read(keys::AdsTableCoding)) ==
                                        TNqPersistStringType::pstString;
    ShowCoding(isAnsi ? TNqPersistStringType::pstString : TNqPersistStringType::pstUTF8String, isAnsi);

    m_loadedPassword = Settings().ReadEncryptedString(keys::AdsTablePassword);
    m_password->setText(m_loadedPassword);
    Rows().setRowVisible(m_passwordSection, ShowPassword);
    Rows().setRowVisible(m_password, ShowPassword);
}

// A relative folder counts from the project file.
static QString FullFolder(const TArvConfig& config, const QString& folder)
{
    const QDir project = QFileInfo(ToDiskPath(config.GetProjectFileName())).dir();
    return QDir::cleanPath(project.absoluteFilePath(ToNativePath(folder)));
}

QString TDialogADSTableConfig::DataFolder() const
{
    const QString folder = m_dataFolder->text().trimmed();
    return FullFolder(Settings(), folder.isEmpty() ? keys::AdsTableDataFolder.defaultValue : folder);
}

QString TDialogADSTableConfig::LocalFolder() const
{
    const QString folder = m_localFolder->text().trimmed();
    return folder.isEmpty() ? DataFolder() : FullFolder(Settings(), folder);
}

QStringList TDialogADSTableConfig::CheckSettings() const
{
    if (SafeFileExists(DataFolder() + u'/' + catalogueFileName) ||
        SafeFileExists(LocalFolder() + u'/' + userTablesFileName))
        return {TranslateText("!!In den Verzeichnissen befindet sich bereits eine Datenbank.")};
    return {};
}

bool TDialogADSTableConfig::SaveSettings()
{
    if (m_password->text() != m_loadedPassword) {
        if (Settings().Storage().IsReadOnly(true))  // it would drop the new password without a word
            return false;
        const QString question =
            TranslateText("!!Passwort wurde geändert. Datenbank muß konvertiert werden!") + "\r\n" +
            TranslateText("!!Möchten Sie fortfahren?");
        if (ShowMessageDialog(question, TPromptKind::Confirmation, PromptYes | PromptNo) != ModalYes)
            return false;
    }
    m_hasDocuments = !Database().IsConnected() || Database().GetTableRecordCount(DOKU) > 0;
    bool isSaved = false;
    WhileClosed([&] { isSaved = ConvertAndWrite(); });
    return isSaved;
}

// The catalogue that is converted is the one that the new settings will open.
bool TDialogADSTableConfig::ConvertAndWrite()
{
    const QString password = m_password->text();
    const bool isNewPassword = password != m_loadedPassword;
    if (isNewPassword && !ConvertTablePasswords(Settings(), DataFolder(), m_loadedPassword, password))
        return false;
    const bool isSameFolder =
        DataFolder() == FullFolder(Settings(), Settings().Read(keys::AdsTableDataFolder));
    try {
        WriteSettings();
    } catch (const NqException&) {
        if (isNewPassword && isSameFolder)  // the settings still hold the old one
            ConvertTablePasswords(Settings(), DataFolder(), password, m_loadedPassword);
        throw;
    }
    m_loadedPassword = password;
    return true;
}

void TDialogADSTableConfig::WriteSettings()
{
    TArvConfig& config = Settings();
    const QString oldLocalFolder =
        config.ReadPath(keys::AdsTableLocalFolder.key, config.Read(keys::AdsTableDataFolder));
    TUpdateGuard update(config);
    // Only the tables are converted. The documents and their index stay readable with the password they have.
    if (m_password->text() != m_loadedPassword && m_hasDocuments && !config.KeyExists(keys::DocumentPassword))
        config.WriteEncryptedString(keys::DocumentPassword, m_loadedPassword, 0);
    config.Write(keys::AdsTableCoding, NqPersistStringTypeToString(ChosenCoding()));
    config.Write(keys::AdsTableDataFolder, DataFolder());
    config.Write(keys::AdsTableLocalFolder, LocalFolder());
    if (m_password->text().isEmpty())
        config.DeleteKey(keys::AdsTablePassword);
    else
        config.WriteEncryptedString(keys::AdsTablePassword, m_password->text(), 0);
    update.Commit();
    // A viewer that was started from a disc keeps its own folder, unless the user has named another.
    if (LocalFolder() != FullFolder(config, oldLocalFolder))
        config.SetLocalDatabaseDir(LocalFolder());
}

TDialogADSTablePwChanger::TDialogADSTablePwChanger() : m_lines(new QListWidget)
{
    auto* layout = new TDialogLayout(*this, "!!ADS-Datenbank konvertieren");
    m_lines->setObjectName("lbxMain");
    m_lines->setMinimumWidth(Scaled(420));
    layout->Fields().addWidget(m_lines);
    SetResultOfClosing(ModalNone);
}

void TDialogADSTablePwChanger::Start()
{
    BecomeModalWindow();
    show();
}

void TDialogADSTablePwChanger::AddTable(const QString& caption)
{
    m_lines->addItem(WideFormat(TranslateText("!!Tabelle %s wird konvertiert"), {caption}));
    m_lines->setCurrentRow(m_lines->count() - 1);
    LetMessagesThrough(QEventLoop::ExcludeUserInputEvents);
}
