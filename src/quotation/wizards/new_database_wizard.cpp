/*
 * Walks the user through up to four steps, either to a new quotation database or to one that
 * exists. The option pages work on a draft configuration with its own connection, and the live
 * quotation configuration is opened on the chosen file only after Finish has run its checks. GoOn
 * validates a page and hands the draft's engine on to the next. Finish then splits:
 * ConnectExisting looks for the quotes through the draft, while the two creating kinds pass
 * PrepareNewDatabase, IsPlaceFree and OpenChosenFile in that order, as each relies on what the one
 * before has settled.
 */
#include "quotation/wizards/new_database_wizard.h"

#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "dialogs/configure_forms.h"
#include "dialogs/database_settings_page.h"
#include "dialogs/database_type_page.h"
#include "dialogs/dialogs_keys.h"
#include "dialogs/stored_login_dialog.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/translation.h"
#include "interface/edits/file_edits.h"
#include "interface/forms/form_building.h"
#include "interface/forms/wizard_pages.h"
#include "interface/style/looks.h"
#include "quotation/quotation_keys.h"
#include "quotation/records/catalogue_lengths.h"
#include "quotation/records/quotation_database.h"
#include "quotation/records/quotation_tables.h"

#include <QButtonGroup>
#include <QRadioButton>
#include <QStandardPaths>
#include <algorithm>

// A catalogue that is read from a server or a disc leaves its data folder empty, until it is installed there.
static bool IsForCatalogue(const QString& dataFolder)
{
    // For C:/Cat/data the folder name matches in spite of its case, and the file looked for is
    // C:/Cat/Arv.nqk, beside the folder and not in it.
    const QFileInfo folder(ToDiskPath(dataFolder));
    return folder.fileName().compare("Data", Qt::CaseInsensitive) == 0 &&
           SafeFileExists(folder.path() + "/Arv.nqk");
}

// The type of the engine is stored under a key of its own, so ReadEngineOfChosenFile has to copy
// both to get a usable engine.
static QString EngineKey(const TArvConfig& config) { return "DATABASE\\" + config.GetDatabaseType(); }

bool ShowQuotationConfigWizard(TArvForm& owner)
{
    return TFormOrderOptionenWizard(owner).ShowModal() == ModalOk;
}

// The members are built before this body runs, so dbs already refers to config when the temporary
// project file is opened. From then on, writes to the draft land in that file.
TFormOrderOptionenWizard::TDraft::TDraft() { config.OpenProjectFile(MakeTempFileName("ovo")); }

TFormOrderOptionenWizard::TFormOrderOptionenWizard(TArvForm& owner)
    : TArvForm(&owner),
      m_pages(new TWizardPages(*this)),
      m_kinds(new QButtonGroup(this)),
      m_finish(MakeButton("btnFinish", "!!Fertigstellen", this, &TFormOrderOptionenWizard::Finish))
{
    HelpContext = quotationSetupHelpContext;
    SetCaption("!!Angebotssystem konfigurieren");
    // With these two pointers changed, the option pages load from the draft and save to it,
    // instead of the configuration and databases in use.
    TArvSession session = GetSession();
    session.config = &m_draft->config;
    session.dbs = &m_draft->dbs;
    m_typePage = new TFormOptDBAll(session, this);
    m_typePage->SetReadOnly(true);
    m_typePage->LoadSettings();
    m_enginePage = new TFormOptDBSpezial(session, this);
    // Pages must be added in the order of TStep, because ShowPage and CurrentPage are used with
    // its values. MakeKindStep also has to run before MakeFileStep, which checks one of its
    // buttons.
    m_pages->AddPage("tshSelectType", "!!Angebotssystem einrichten...", MakeKindStep());
    m_pages->AddPage("tshSelectConfigFile", "!!Konfigurationsdatei auswählen...", MakeFileStep());
    m_pages->AddPage("tshDBAll", "!!Datenbank allgemein:", m_typePage);
    m_pages->AddPage("tshDBSpecial", "!!Datenbank Eigenschaften:", m_enginePage);
    m_pages->SetLastStep(*m_finish);
    connect(m_pages, &TWizardPages::PageShown, this, &TFormOrderOptionenWizard::UpdateButtons);
    connect(m_pages, &TWizardPages::BackClicked, this, [this] {
        // ConnectExisting jumps from the file step straight to the engine step. Going back by one
        // would show the type step, which this kind does not pass.
        const bool isMoved = Kind() == ExistingDatabase && m_pages->CurrentPage() == EngineStep;
        m_pages->ShowPage(isMoved ? FileStep : m_pages->CurrentPage() - 1);
    });
    connect(m_pages, &TWizardPages::NextClicked, this, &TFormOrderOptionenWizard::GoOn);
    // Connected only now, because UpdateButtons uses both file edits, and MakeFileStep toggles a
    // button while the pages are still being built.
    connect(m_kinds, &QButtonGroup::idToggled, this, &TFormOrderOptionenWizard::UpdateButtons);
    resize(Scaled(680), Scaled(460));
    m_pages->ShowPage(KindStep);
}

// The forms on the pages look at the draft, which is gone when the base class would delete them.
TFormOrderOptionenWizard::~TFormOrderOptionenWizard()
{
    delete m_typePage;
    delete m_enginePage;
}

QWidget* TFormOrderOptionenWizard::MakeKindStep()
{
    auto* page = new QWidget;
    auto* layout = MakeTightLayout<QVBoxLayout>(page, Scaled(8));
    for (const QString& caption : QStringList{"!!Neue Datenbank anlegen", "!!Erweiterte Konfiguration",
                                              "!!Mit bestehender Datenbank verbinden"}) {
        // The count of buttons so far gives the ids 0, 1 and 2. The captions must keep the order
        // of TKind, since Kind() casts the id back.
        const int kind = int(m_kinds->buttons().size());
        auto* button = Named("ConfigType" + QString::number(kind), new QRadioButton(caption));
        m_kinds->addButton(button, kind);
        layout->addWidget(button);
    }
    layout->addStretch();
    return page;
}

QWidget* TFormOrderOptionenWizard::MakeFileStep()
{
    m_openFile = Named("edtExistingConfigFile", new TNqFileNameEdit(TFileEditKind::Open));
    m_saveFile = Named("edtConfigFile", new TNqFileNameEdit(TFileEditKind::Save));
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    for (TNqFileNameEdit* edit : {m_openFile, m_saveFile}) {
        edit->request.filter = "!!Orvane Angebotskonfiguration (*.ovo)|*.ovo";
        edit->request.defaultExtension = "ovo";
        edit->request.folder = folder;
    }
    const QString name = TranslateText("!!Angebot");
    QString place = folder + u'/' + name;  // another catalogue may have its quotes there
    // If Angebot/Angebot.ovo exists in the documents folder, Angebot 2/Angebot.ovo is tried next,
    // then Angebot 3/Angebot.ovo. Only the folder gets the number, and so each database has a
    // folder Data of its own beside its configuration file.
    for (int number = 2; SafeFileExists(place + u'/' + name + ".ovo"); ++number)
        place = folder + u'/' + name + u' ' + QString::number(number);
    m_saveFile->request.fileName = place + u'/' + name + ".ovo";
    m_saveFile->setText(m_saveFile->request.fileName);

    // The user's quotes may be on a drive that is away: no new database is to take their place unnoticed.
    const QString stored = QDir::cleanPath(GetConfig().Read(keys::QuotationConfiguration));
    m_openFile->setText(stored);
    // An empty setting is still empty after cleanPath and selects NewDatabase. A stored path
    // selects ExistingDatabase without a look at whether the file can be reached.
    m_kinds->button(stored.isEmpty() ? NewDatabase : ExistingDatabase)->setChecked(true);

    auto* page = new QWidget;
    auto* layout = MakeTightLayout<QVBoxLayout>(page, Scaled(8));
    layout->addWidget(new QLabel("!!Konfigurationsdatei"));
    layout->addWidget(m_openFile);
    layout->addWidget(m_saveFile);
    layout->addStretch();
    return page;
}

// checkedId would be -1 with no button checked. MakeFileStep checks one, and the exclusive group
// keeps one checked, so the cast gives a valid kind.
TFormOrderOptionenWizard::TKind TFormOrderOptionenWizard::Kind() const { return TKind(m_kinds->checkedId()); }

QString TFormOrderOptionenWizard::ChosenFile() const
{
    // The two edits keep separate texts, so a change of kind neither loses the suggested new file
    // nor the path of the existing one.
    return (Kind() == ExistingDatabase ? m_openFile : m_saveFile)->text().trimmed();
}

void TFormOrderOptionenWizard::UpdateButtons()
{
    const int step = m_pages->CurrentPage();
    // The extended kind ends at EngineStep, the others at FileStep. When ConnectExisting has moved
    // to EngineStep, 3 < 1 is false, so Finish stays enabled there and Next does not.
    const bool hasNext = step < (Kind() == ExtendedConfiguration ? EngineStep : FileStep);
    m_openFile->setVisible(Kind() == ExistingDatabase);
    m_saveFile->setVisible(Kind() != ExistingDatabase);
    m_finish->setEnabled(!hasNext);
    m_pages->SetWays(step > KindStep, hasNext);
}

QString TFormOrderOptionenWizard::ComplaintAboutFile() const
{
    const QString file = ChosenFile();
    // The project file of the catalogue's configuration is refused for all kinds, because
    // finishing can write database settings into the chosen file.
    if (!file.isEmpty() && ToDiskPath(file) == ToDiskPath(GetConfig().GetProjectFileName()))
        return "!!Konfigurationsdatei darf nicht ausgewählt werden!";
    if (!IsAbsolutePath(file))
        return "!!Bitte wählen Sie einen gültigen Dateinamen";
    const bool exists = SafeFileExists(file);
    if (Kind() == ExistingDatabase && !exists)
        return "!!Die Angebotsdatenbank ist nicht erreichbar.";
    // An existing database has to pass this too: if its server has moved, ConnectExisting writes
    // the new engine settings into the file.
    if (CanCreateFile(file))
        return {};
    return exists ? QString("!!Die Konfigurationsdatei ist scheibgeschützt !")
                  : "!!Bitte wählen Sie einen gültigen Dateinamen";
}

bool TFormOrderOptionenWizard::ValidatePage()
{
    // The file step reports through messages, the type step through isOk, and the engine step may
    // use both. A page passes only if isOk is still true and no message was collected; the kind
    // step has nothing to check.
    bool isOk = true;
    QStringList messages;
    switch (m_pages->CurrentPage()) {
    case FileStep:
        if (const QString complaint = ComplaintAboutFile(); !complaint.isEmpty())
            messages += TranslateText(complaint);
        break;
    case TypeStep:
        isOk = m_typePage->CanContinue();
        break;
    case EngineStep:
        m_enginePage->Validate(isOk, messages);
        break;
    default:
        break;
    }
    if (!messages.isEmpty())
        ShowErrorMessage(messages.join("\r\n"));
    return isOk && messages.isEmpty();
}

void TFormOrderOptionenWizard::GoOn()
{
    if (!ValidatePage())
        return;
    if (m_pages->CurrentPage() == TypeStep) {
        // The engine page reads the draft, so the type must be saved and the folders suggested
        // before LoadSettings. IsLocal also depends on the type just saved.
        m_typePage->Save();
        if (IsLocal())
            SuggestDataFolder();
        m_enginePage->LoadSettings();
        m_enginePage->SetDialogOptions(false, false, true);
    }
    m_pages->ShowPage(m_pages->CurrentPage() + 1);
}

void TFormOrderOptionenWizard::Finish()
{
    if (!ValidatePage())
        return;
    if (Kind() == ExistingDatabase) {
        ConnectExisting();
        return;
    }
    if (ShowMessageDialog("!!Soll die Datenbank jetzt erzeugt werden?", TPromptKind::Confirmation,
                          PromptYes | PromptNo, PromptYes) != ModalYes)
        return;
    // The first refusal ends the attempt, with the chosen file not yet opened by the live
    // configuration. PrepareNewDatabase comes first because it settles the engine and folders that
    // IsPlaceFree then opens.
    if (!PrepareNewDatabase() || !IsPlaceFree() || !ConfirmStoredLogin(m_draft->dbs))
        return;
    OpenChosenFile();
    GetQuotationDbs().SetLogin(m_draft->dbs.GetLogin());  // asked for when the place was checked
    if (CreateNewDatabase(GetQuotationDbs(), quotationDataVersion))
        SetModalResult(ModalOk);
}

// The server may have moved since the file was written. Then its settings are asked for, and the file gets
// those that lead to the quotes.
void TFormOrderOptionenWizard::ConnectExisting()
{
    // On the engine step an earlier try has found no quotes, and the user has entered other
    // settings. Those are saved to the draft; reading the file again would overwrite them.
    const bool isMoved = m_pages->CurrentPage() == EngineStep;
    if (!isMoved)
        ReadEngineOfChosenFile();
    else if (!m_enginePage->Save())
        return;
    if (!FindsQuotes()) {
        // The local engine takes its folder from the chosen file, so there are no server settings
        // to ask for, and the user stays where he can choose another file.
        if (IsLocal())
            return;
        m_enginePage->LoadSettings();
        m_enginePage->SetDialogOptions(false, false, false);
        m_pages->ShowPage(EngineStep);
        return;
    }
    // The live connection is closed before its configuration changes to another file.
    GetQuotationDbs().SetConnected(false);
    TArvConfig& config = GetQuotationConfig();
    if (!config.OpenProjectFile(ChosenFile()))
        throw NqException(TranslateText("!!Bitte wählen Sie einen gültigen Dateinamen"));
    // Only the key of the engine is replaced, and only after the draft has found quotes with it.
    // Without a move, nothing is copied into the file.
    if (isMoved)
        config.CopyKeyFrom(m_draft->config, EngineKey(m_draft->config));
    GetQuotationDbs().SetLogin(m_draft->dbs.GetLogin());
    SetModalResult(ModalOk);
}

void TFormOrderOptionenWizard::ReadEngineOfChosenFile()
{
    // A configuration of its own reads the file, so the live one stays on its present file if the
    // quotes are not found.
    TOrderArvConfig file;
    if (!file.OpenProjectFile(ChosenFile()))
        throw NqException(TranslateText("!!Bitte wählen Sie einen gültigen Dateinamen"));
    for (const QString& key : {keys::DatabaseType.key, EngineKey(file)})
        m_draft->config.CopyKeyFrom(file, key);
    // IsLocal asks the draft, so it gives the right answer only after the loop has copied the
    // type.
    if (IsLocal())
        UseDataFolder(file.Read(keys::AdsTableDataFolder));  // relative to that file
}

// The connection tells why it fails.
bool TFormOrderOptionenWizard::FindsQuotes()
{
    TOrderArvDbs& dbs = m_draft->dbs;
    // Drops the login of an earlier try, which may have been for another server, before the
    // catalogue's is considered.
    dbs.SetLogin({});
    UseLoginOfCatalogue(dbs, GetDbs());
    dbs.Reconnect();
    if (!dbs.IsConnected())
        return false;
    // The table can be looked for only while connected, so the answer is kept. The draft's
    // connection is then closed whether there are quotes or not.
    const bool hasQuotes = dbs.TableExists(ORDERTAB);
    dbs.SetConnected(false);
    if (!hasQuotes)
        ShowErrorMessage("!!Keine Angebotsdatenbank vorhanden!");
    return hasQuotes;
}

bool TFormOrderOptionenWizard::IsLocal() const
{
    // The default type stands for the local engine; PrepareNewDatabase writes the same default for
    // a simple new database.
    return m_draft->config.GetDatabaseType() == keys::DatabaseType.defaultValue;
}

QDir TFormOrderOptionenWizard::ChosenFolder() const { return QFileInfo(ToDiskPath(ChosenFile())).dir(); }

// The page hides the folder of the user's tables, but complains about a database there. So it gets one that
// is free, until both folders become the same.
void TFormOrderOptionenWizard::SuggestDataFolder()
{
    // For D:/Quotes/Angebot.ovo this suggests D:/Quotes/Data. GoOn calls it each time the type
    // step is left with the local engine, so a suggestion follows a changed file name.
    m_draft->config.Write(keys::AdsTableDataFolder, ChosenFolder().filePath("Data"));
    m_draft->config.Write(keys::AdsTableLocalFolder, MakeTempFileName({}));
}

void TFormOrderOptionenWizard::UseDataFolder(const QString& folder)
{
    // Makes both folders the same, which also replaces the temporary one from SuggestDataFolder.
    TArvConfig& config = m_draft->config;
    config.Write(keys::AdsTableDataFolder, folder);
    config.Write(keys::AdsTableLocalFolder, folder);
}

bool TFormOrderOptionenWizard::PrepareNewDatabase()
{
    TArvConfig& config = m_draft->config;
    if (Kind() == ExtendedConfiguration) {
        if (!m_enginePage->Save())
            return false;
        // A server keeps no tables in a folder, so the settings saved by the page are complete.
        if (!IsLocal())
            return true;
        // A relative folder counts from the chosen file, not from the draft, which goes with the program.
        const QString folder = ToDiskPath(config.Read(keys::AdsTableDataFolder));
        const QDir draft = QFileInfo(ToDiskPath(config.GetProjectFileName())).dir();
        // With the draft in T and the folder T/Quotes, relativeFilePath gives Quotes, which
        // becomes D:/Offers/Quotes for a chosen file in D:/Offers. A folder outside T, such as
        // E:/Data, is kept.
        const bool isRelative = IsInside(draft.path(), folder);
        UseDataFolder(isRelative ? ChosenFolder().filePath(draft.relativeFilePath(folder)) : folder);
        return true;
    }
    UseDataFolder(ChosenFolder().filePath("Data"));
    // The user may have chosen a server in the extended steps and then gone back to this kind, so
    // type and coding are set to their defaults again.
    config.Write(keys::DatabaseType, keys::DatabaseType.defaultValue);
    config.Write(keys::AdsTableCoding, keys::AdsTableCoding.defaultValue);
    return true;
}

// Creating replaces the tables that are there. Beside a project file, those are the catalogue's.
bool TFormOrderOptionenWizard::IsPlaceFree()
{
    // Opening a database makes the file of the user's tables when it is missing.
    m_draft->config.SetLocalDatabaseDir(MakeTempFileName({}));
    TOrderArvDbs& dbs = m_draft->dbs;
    dbs.Reconnect(TOpenFor::Filling);
    if (!dbs.IsConnected())  // the user knows why
        return false;
    const auto description = m_draft->config.GetDataBaseDescription();
    // One table is enough to count as taken, be it KATALOG or one that the description names.
    const bool isTaken = dbs.TableExists(KATALOG) ||
                         std::ranges::any_of(description->tables, [&](const TArvDataBaseTable& table) {
                             return dbs.TableExists(table.Name());
                         });
    dbs.SetConnected(false);
    // Asked separately, since a catalogue's folder can hold no tables at all. With a server there
    // is no folder to test.
    const bool isForCatalogue = IsLocal() && IsForCatalogue(m_draft->config.Read(keys::AdsTableDataFolder));
    if (isTaken)
        ShowErrorMessage("!!In den Verzeichnissen befindet sich bereits eine Datenbank.");
    else if (isForCatalogue)
        ShowErrorMessage("!!Eine Angebotsdatenbank kann nicht im Ordner eines Katalogs angelegt werden.");
    return !isTaken && !isForCatalogue;
}

void TFormOrderOptionenWizard::OpenChosenFile()
{
    TArvConfig& config = GetQuotationConfig();
    GetQuotationDbs().SetConnected(false);
    if (!config.OpenProjectFile(ChosenFile()))
        throw NqException(TranslateText("!!Bitte wählen Sie einen gültigen Dateinamen"));
    // The guard spans all writes into the chosen file, and Commit is the last step, so an
    // exception on the way leaves it uncommitted.
    TUpdateGuard update(config);
    config.CopyKeyFrom(m_draft->config, "DATABASE");
    // Has to follow the copy of DATABASE, whose folders were stored for the draft's location. A
    // folder that the draft has no key for is not written.
    for (const TPathKey& folder : {keys::AdsTableDataFolder, keys::AdsTableLocalFolder})
        if (m_draft->config.KeyExists(folder.key))
            config.Write(folder, m_draft->config.Read(folder));  // relative to the new file
    // Built for the version that Finish also passes to CreateNewDatabase, then fitted to the
    // catalogue's tables. It must be written after the fitting, which works on this object and not
    // on the file.
    TArvDataBaseDescription description = config.BuildDataBaseDescription(quotationDataVersion);
    FitToCatalogue(*GetConfig().GetDataBaseDescription(), description);
    config.WriteDataBaseDescription(description);
    // Quotes and orders start with the catalogue's discounts. Where the catalogue has no key for a
    // mode, nothing is copied for it.
    for (const TOrderMode mode : {TOrderMode::Quote, TOrderMode::Order}) {
        const QString& discounts = keys::KeysOf(mode).discounts;
        if (GetConfig().KeyExists(discounts))
            config.CopyKeyFrom(GetConfig(), discounts);
    }
    update.Commit();
}
