// TFormQuotation: its configuration and its database.
#include "configuration/config_keys.h"
#include "database/catalogue_database.h"
#include "drivers/local_engine.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/special_folders.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/translation.h"
#include "interface/forms/message_dialogs.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"
#include "quotation/addresses/contacts.h"
#include "quotation/baskets/basket_items.h"
#include "quotation/baskets/quotation_page.h"
#include "quotation/conversion/conversion_window.h"
#include "quotation/quotation_keys.h"
#include "quotation/records/catalogue_lengths.h"
#include "quotation/records/item_calculation.h"
#include "quotation/records/quotation_database.h"
#include "quotation/wizards/new_database_wizard.h"

// Without its file, a local database opens empty, and the first quote would make a new file.
static QString FindMissingFile(const TArvConfig& config)
{
    // The result is the path for the message, and empty means that nothing is missing. A database
    // on a server has no such file and always gives an empty text.
    const QString file = ToDiskPath(config.Read(keys::AdsTableDataFolder) + u'/' + catalogueFileName);
    return config.IsDatabaseLocal() && !SafeFileExists(file) ? file : QString();
}

// Leaves one of three states. Either m_isConfigured is set; or m_isLost, if a configuration is
// named but it or its database can't be used; or neither, if none is named. EnsureDatabase and
// ToggleConnection decide by these.
bool TFormQuotation::OpenConfiguration()
{
    const QString file = ConfigurationFile();
    const bool exists = SafeFileExists(file);
    const bool isReadable = exists && m_config->OpenProjectFile(file);
    // Names the configuration file if that is absent, else the missing database file. If the
    // configuration exists but can't be read, it stays empty, and that is how a damaged file is
    // told from an unreachable one below.
    m_missingFile = exists ? QString() : file;
    if (isReadable)
        m_missingFile = FindMissingFile(*m_config);
    m_isConfigured = isReadable && m_missingFile.isEmpty();
    m_isLost = !m_isConfigured && !file.isEmpty();
    // Without a usable configuration a temporary file takes its place, so that m_config has one to
    // work with.
    if (m_isConfigured)
        RenewWholePath();
    else
        OpenTemporaryConfiguration();

    const QIcon basket = GetNamedPicture("ImgShopBasketBig");
    if (m_isLost && m_missingFile.isEmpty())
        m_emptyNotice->SetNotice(basket, "!!Die Datenbank ist beschädigt.",
                                 "!!Bitte prüfen Sie den Datenträger. Ist die Datei beschädigt, ersetzen Sie "
                                 "sie durch eine Sicherungskopie.");
    else if (m_isLost)
        m_emptyNotice->SetNotice(basket, "!!Die Angebotsdatenbank ist nicht erreichbar.",
                                 "!!Im Menü „Angebots-/Bestellsystem“ können Sie sie wieder verbinden.");
    else
        m_emptyNotice->SetNotice(basket, "!!Keine Angebotsdatenbank vorhanden!",
                                 "!!Im Menü „Angebots-/Bestellsystem“ können Sie eine anlegen.");
    return m_isConfigured;
}

// The former temporary file is deleted before the member gets a new name, else nobody would know
// its path any more.
void TFormQuotation::OpenTemporaryConfiguration()
{
    DeleteFileAndForget(m_temporaryFile);
    m_temporaryFile = MakeTempFileName("nqk");
    m_config->OpenProjectFile(m_temporaryFile);
    m_isConfigured = false;
}

void TFormQuotation::DatabaseChanged(TArvDbs&, bool& continueToChildren)
{
    // The forms of this page show the quotation database. They are refreshed by DbsConnected and
    // needn't follow a change of the catalogue.
    continueToChildren = false;
    if (GetDbs().IsConnected() && m_isConfigured)
        OpenDatabase();
    else
        m_dbs->SetConnected(false);
    // Also right after disconnecting: without a connection it returns true and asks nothing.
    CheckDatabaseVersion();
    UpdateState();
}

// Opens the database with the login that the quotation configuration keeps. A server that can't be reached
// may come back.
void TFormQuotation::OpenDatabase()
{
    if (m_dbs->IsConnected())
        return;
    UseLoginOfCatalogue(*m_dbs, GetDbs());
    m_dbs->Reconnect();
    // ShowDisconnected clears m_isConfigured, but m_isLost stays set. So the next EnsureDatabase
    // tries to open the same database again and doesn't offer a new one.
    m_isLost = !m_dbs->IsConnected();
    if (m_isLost)
        ShowDisconnected();
}

void TFormQuotation::DbsConnected()
{
    m_items->Clear();
    if (m_dbs->IsConnected())
        m_items->RefreshTexts();  // the widths of its columns may have been reset
    // Without a connection the forms are refreshed, too. With one they are only if the table of
    // orders exists, as a new database may not have it yet.
    if (!m_dbs->IsConnected() || m_dbs->TableExists(ORDERTAB))
        ForEachForm([](TArvForm& form) { form.RefreshData(); });
    UpdateState();
}

// False means that the database is lost or not configured. If the user has declined a conversion,
// the result is still true, although CheckDatabaseVersion has disconnected and cleared
// m_isConfigured.
bool TFormQuotation::ReopenDatabase()
{
    if (!OpenConfiguration())
        return false;
    OpenDatabase();
    CheckDatabaseVersion();
    UpdateState();
    return !m_isLost;
}

// A network drive may not be connected yet. No other database takes its place unless the user opens the menu.
bool TFormQuotation::FindLostDatabase()
{
    while (!ReopenDatabase()) {
        const bool isTold = m_missingFile.isEmpty();  // that it is damaged, or its server away
        const QString complaint =
            TranslateText("!!Die Angebotsdatenbank ist nicht erreichbar.") + "\r\n" + m_missingFile;
        if (isTold || ShowMessageDialog(complaint, TPromptKind::Error, PromptRetry | PromptCancel,
                                        PromptRetry) != ModalRetry)
            return false;
    }
    // Not simply true: the loop also ends if the database was found but its conversion was
    // declined, and then there is none to work with.
    return m_isConfigured;
}

// True only if a configuration is in use. A lost database is looked for again. If the user has
// disconnected it or never had one, he is asked, and Yes leads to the wizard in both cases.
bool TFormQuotation::EnsureDatabase()
{
    m_isToOfferDatabase = false;
    if (m_isConfigured)
        return true;
    if (m_isLost)
        return FindLostDatabase();
    const bool isDisconnected = !ConfigurationFile().isEmpty();
    const QString question = isDisconnected
                                 ? TranslateText("!!Die Angebotsdatenbank ist getrennt.") + "\r\n" +
                                       TranslateText("!!Möchten Sie sie wieder verbinden?")
                                 : TranslateText("!!Keine Angebotsdatenbank vorhanden!") + "\r\n" +
                                       TranslateText("!!Möchten Sie eine Datenbank anlegen?");
    return ShowMessageDialog(question, TPromptKind::Confirmation, PromptYes | PromptNo, PromptYes) ==
               ModalYes &&
           CreateConfiguration();
}

// Cancelling the wizard changes none of the states here. Otherwise the path is stored and the
// flags are set before the database is opened, as OpenDatabase may set m_isLost again.
bool TFormQuotation::CreateConfiguration()
{
    if (!ShowQuotationConfigWizard(*this))
        return false;
    StoreConfigurationFile();
    m_isConfigured = true;
    m_isLost = false;
    OpenDatabase();
    // Both tests are needed, since CheckDatabaseVersion also returns true without a connection.
    // Suppliers are offered for import only if the database can really take them.
    const bool isUsable = CheckDatabaseVersion() && m_dbs->IsConnected();
    UpdateState();
    if (isUsable && ShowMessageDialog("!!Lieferantenadressen aus CD übernehmen?", TPromptKind::Confirmation,
                                      PromptYes | PromptNo, PromptYes) == ModalYes)
        ImportSuppliers(*m_dbs, ReadStoredAddresses(GetConfig(), TAddressKind::Recipient),
                        m_config->Read(keys::DeliveryAddressId));
    return isUsable;
}

// An unset path stays empty, and OpenConfiguration and EnsureDatabase take that as no
// configuration at all.
QString TFormQuotation::ConfigurationFile() const
{
    return QDir::cleanPath(GetConfig().Read(keys::QuotationConfiguration));
}

// Settings and quotes may move to another home with all of the user's documents. So the settings tell the way
// from their own folder. Those of a variant stand beside the catalogue, perhaps.
void TFormQuotation::StoreConfigurationFile()
{
    TArvConfig& config = GetConfig();
    const TPathKey& setting = keys::QuotationConfiguration;
    // The slash at the end keeps a neighbour such as Documents2 from passing for a folder within
    // Documents.
    const QString documents = GetPersonalFolder() + u'/';
    const QString settings = config.FolderOfKey(setting.key);
    QString file = m_config->GetProjectFileName();
    // With the settings in Documents/Settings, the file Documents/Quotes/a becomes ../Quotes/a. If
    // one of the two lies elsewhere or a variant is edited, the whole path stays.
    if (file.startsWith(documents) && settings.startsWith(documents) && config.EditVariant.isEmpty())
        file = QDir(settings).relativeFilePath(file);
    // Compared in the form in which it is stored, so an unchanged path causes no writing.
    if (ToStoredPath(file) != config.ReadString(setting.key))
        config.Write(setting, file);
}

// Earlier versions have stored one. A full disk must not keep the page from opening.
void TFormQuotation::RenewWholePath()
{
    try {
        // A relative path has already been renewed and is left alone. If writing fails, the old
        // path stays in use and the failure is only logged.
        if (IsAbsolutePath(GetConfig().ReadString(keys::QuotationConfiguration.key)))
            StoreConfigurationFile();
    } catch (const NqException& error) {
        LogFailure(error);
    }
}

void TFormQuotation::ToggleConnection()
{
    if (!m_dbs->IsConnected()) {
        // A lost database is tried first, and the wizard comes only if that fails or none was
        // lost.
        if (!m_isLost || !ReopenDatabase())
            CreateConfiguration();
        return;
    }
    ShowDisconnected();
    m_dbs->SetConnected(false);
}

void TFormQuotation::ShowDisconnected()
{
    m_isConfigured = false;
    m_emptyNotice->SetNotice(GetNamedPicture("ImgShopBasketBig"), "!!Die Angebotsdatenbank ist getrennt.",
                             "!!Im Menü „Angebots-/Bestellsystem“ können Sie sie wieder verbinden.");
}

// The version alone isn't enough: the tables described in both configurations must fit, too. So
// another catalogue can make a conversion necessary although the version is recent enough.
bool TFormQuotation::IsDatabaseCompatible() const
{
    const int version = m_config->GetDataVersion();
    return version >= quotationDataVersion && version != 38 &&
           FitsCatalogue(*GetConfig().GetDataBaseDescription(), *m_config->GetDataBaseDescription());
}

// False means that the user has declined or the conversion has failed. Then the page is left
// disconnected with a temporary configuration, so that nothing works on tables that don't fit.
bool TFormQuotation::CheckDatabaseVersion()
{
    if (!m_dbs->IsConnected() || IsDatabaseCompatible())
        return true;
    QStringList question;
    for (const QString& line : QStringList{
             "!!Die Angebotsdatenbank liegt in einer älteren Version vor.",
             "!!Um weiter damit arbeiten zu können muss diese auf die aktuelle Version konvertiert werden.",
             "!!Bitte sorgen Sie dafür das keine weiteren Aktiviäten auf der Datenbank durchgeführt werden.",
             "!!Möchten Sie fortfahren?"})
        question += TranslateText(line);
    if (ShowMessageDialog(question.join("\r\n"), TPromptKind::Confirmation, PromptYes | PromptNo,
                          PromptYes) == ModalYes &&
        ConvertDatabase())
        return true;
    m_dbs->SetConnected(false);
    OpenTemporaryConfiguration();
    ShowDisconnected();
    UpdateState();
    return false;
}

// The stored description is that of the stored tables, so it is written after them: else tables that a failed
// conversion has left would pass for fitting at the next start.
bool TFormQuotation::ConvertDatabase()
{
    TUpdateGuard settings(*m_config);
    // A copy and not a reference, since the description is overwritten below and has to be put
    // back if the conversion fails.
    const TArvDataBaseDescription old = *m_config->GetDataBaseDescription();
    TArvDataBaseDescription fitting = old;
    FitToCatalogue(*GetConfig().GetDataBaseDescription(), fitting);
    m_config->WriteDataBaseDescription(fitting);
    if (RunConversionDialog(*this, {.targetVersion = quotationDataVersion,
                                    .isOfQuotations = true,
                                    .onImport = FixImportedOrderItem})) {
        // Only a finished conversion commits the settings. The result then depends on whether the
        // converted database could be opened.
        settings.Commit();
        OpenDatabase();
        return m_dbs->IsConnected();
    }
    m_config->WriteDataBaseDescription(old);
    return false;
}
