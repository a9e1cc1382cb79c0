/*
 * Carries out what the user starts from the menus: opening another project, updating, importing
 * prices, changing the language, resetting settings, help. Opening waits until the pages may be
 * removed, closes the old project, and then tries files until one starts or none is chosen.
 * Updates and price imports share a pattern: a state is read before and after the work, and the
 * difference decides whether the price selection is offered or the load is noted. Most commands
 * end by having the pages read their texts and rows anew.
 */
#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "configuration/data_versions.h"
#include "configuration/prices.h"
#include "database/catalogue_database.h"
#include "database/database_keys.h"
#include "database/last_prices.h"
#include "dialogs/language_dialog.h"
#include "dialogs/password_dialog.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/message_pump.h"
#include "foundation/text/translation.h"
#include "frame/update_reminder.h"
#include "interface/forms/component_translation.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/waiting.h"
#include "updates/update_database.h"
#include "viewer/about_box.h"
#include "viewer/help_window.h"
#include "viewer/main_window.h"
#include "viewer/page_settings.h"
#include "viewer/user_settings_reset.h"
#include "viewer/viewer_keys.h"

using namespace std::chrono_literals;

std::optional<QString> TMainWindow::ChooseProject()
{
    const QString project = GetConfig().GetProjectFileName();
    // The dialog starts at the file of the open project or, if the configuration names none, at
    // the one from the start options. Callers take an empty result as "nothing chosen".
    return ShowFileDialog({.filter = TranslateText("!!Tellmar-Katalog (*.nqk)|*.nqk|Alle Dateien (*.*)|*.*"),
                           .fileName = project.isEmpty() ? StartOptions().projectFile : project});
}

void TMainWindow::ProjektOeffnenClick()
{
    if (const std::optional<QString> fileName = ChooseProject())
        CloseProjectAndOpen(*fileName);
}

// A page that is being loaded or has called a plug-in stays until that is over, and until the page's own
// dialogs have returned: one that is closed may still wait for another above it.
bool TMainWindow::MayRemovePages() const
{
    // The call may then come from inside a page's own work, and deleting the page would pull it
    // away from under that work.
    if (IsLettingMessagesThrough())
        return false;
    // Dialogs are looked at only where there is a plug-in manager. Without one, the first test
    // alone decides.
    return !HasApiPluginManager() || (!GetApiPluginManager().IsAnyAnswering() &&
                                      !QApplication::activeModalWidget() && OpenModalForms().isEmpty());
}

void TMainWindow::CloseProjectAndOpen(const QString& fileName)
{
    // Tries again every 100 ms until the pages are free. The lambda holds its own copy of the
    // name, since the caller's string may be gone by then; the timer is tied to the window and
    // ends with it.
    if (!MayRemovePages())
        return QTimer::singleShot(100ms, this, [=, this] { CloseProjectAndOpen(fileName); });
    // May refuse, and then the old project stays open as it was. Nothing has been changed up to
    // here.
    if (MayCloseProject()) {
        PrepareToClose();
        OpenAnotherProject(fileName);
    }
}

void TMainWindow::OpenAnotherProject(std::optional<QString> fileName)
{
    // Each failed file leads back to the file dialog. By then the views of the old project are
    // gone, so there is no way back to it: a dialog without a choice ends the loop and the window
    // closes.
    for (; fileName; fileName = ChooseProject()) {
        SetWorkAreaHidden(true);
        RemoveViews();
        // Commands that still wait were meant for the old project and would otherwise run in the
        // new one.
        m_links.ClearQueue();
        // StartUp runs only after the project has opened. If the window was closed meanwhile,
        // m_isClosed ends the loop without another dialog or message.
        if ((OpenProject(*fileName, false) && StartUp()) || m_isClosed)
            return;
    }
    ShowInfoMessage("!!Viewer muß beendet werden da keine gültige Konfiguration gewählt wurde");
    close();
}

bool TMainWindow::UpdatesEnabled() const
{
    // Both switches must be on. UpdateMarksEnabled adds a third to them, so it is false whenever
    // this is.
    return GetConfig().Read(keys::WithUpdates) && GetConfig().Read(keys::UserWantsUpdates);
}

bool TMainWindow::UpdateMarksEnabled() const
{
    return UpdatesEnabled() && GetConfig().Read(keys::WithUpdateMarks);
}

void TMainWindow::StartUpdate(bool checksAtOnce)
{
    const TArvConfig& config = GetConfig();
    // Without the password setting, the dialog is skipped. With it, a dialog that returns false
    // ends the command before the manager runs.
    if (!config.Read(keys::WithUpdatePassword) ||
        ShowPasswordDialog(config.ReadEncryptedString(keys::UpdatePassword)))
        RunUpdateManager(checksAtOnce);
}

// Whether the import has brought prices in another currency for the user's country. He isn't asked again
// about one that he has kept.
static bool BringsOtherCurrency(const TArvConfig& config, const std::function<void()>& import)
{
    // Must be read before the import, which may change the answer. No before and yes after gives
    // true; yes before gives false, whatever the import brought.
    const bool hadOther = HasCountryOtherCurrency(config);
    import();
    return !hadOther && HasCountryOtherCurrency(config);
}

// The password of the catalogue was asked for when it opened, and is not asked for again.
void TMainWindow::RunUpdateManager(bool checksAtOnce)
{
    // Filled inside the lambda, while BringsOtherCurrency compares the currencies around that same
    // call.
    TUpdateResult result;
    const bool hasNewCurrency =
        BringsOtherCurrency(GetConfig(), [&] { result = m_registry.RunUpdateManager(*this, checksAtOnce); });
    if (result.hasImported)
        TNqDateSlice::StoreLastUpdate();
    CheckPendingUpdate();  // the manager may have detached the updates
    if (result.hasImported && hasNewCurrency && m_registry.ShowPriceSelection)
        m_registry.ShowPriceSelection(*this, true);
    if (result.settingsChanged || result.marksSettingChanged || result.hasImported) {
        UpdateUpdateMarks();
        RefreshPositions();
    }
    // A choice deletes the user pages and builds new ones, so it stands at the end: nothing after
    // it relies on the old pages.
    if (result.hasNewStructure && HasMainSelection()) {
        m_selection.ExpectChoice();
        ChooseMainSelection();
    }
}

void TMainWindow::RefreshPositions()
{
    const auto cursor = CreateWaitCursor();
    // The dialog that has just closed leaves a gap on the screen, which would otherwise stay until
    // the long reading is over.
    PaintUncoveredWindows();
    // Earlier hits may carry position numbers that are no longer valid.
    if (m_searchPage)
        m_searchPage->ClearSearches();
    RefreshTexts();
}

void TMainWindow::Sprache1Click()
{
    const TArvConfig& config = GetConfig();
    // The dialog changes the configuration itself, so the old language has to be kept here for the
    // comparison below.
    const QString before = config.GetViewerLanguage();
    {
        // The block destroys the dialog before the texts are read, which may take a while.
        TFormStdSpracheSelect dialog(this);
        dialog.SetDocumentationVisible(config.Read(keys::WithDocuments) ||
                                       config.Read(keys::WithDocumentLinks));
        if (dialog.ShowModal() != ModalOk)
            return;
    }
    const auto cursor = CreateWaitCursor();
    // Confirming the same language still refreshes all texts but leaves the price selection alone.
    if (m_registry.InitPriceSelection && config.GetViewerLanguage() != before)
        m_registry.InitPriceSelection(*this);
    // Every form refreshes its texts, those of the data too.
    ChangeInterfaceLanguage(config.GetViewerLanguage());
    SetSearchScope();  // in the documents of another language
}

static void LoadPrices(TArvDbs& catalogue, const std::function<void()>& load)
{
    // These change with each load, unless all of its prices are in effect by an update or the catalogue.
    const auto readMarks = [&] {
        return std::pair(catalogue.GetConfig().Read(keys::StampsOfLoadedPrices),
                         ReadNumberOfLastPrices(catalogue));
    };
    // The marks are read on both sides of the load, and a difference in either of the two is
    // enough to have it noted.
    const auto before = readMarks();
    load();
    if (readMarks() != before)
        NoteLoadedPrices(catalogue);
}

void TMainWindow::ImportPricesClick()
{
    if (m_searchPage)
        m_searchPage->ClearSearches();
    ShowProgress(false);
    bool hasImported = false;
    // The calls are nested: the currency comparison surrounds the comparison of marks, which
    // surrounds the import itself. The result comes out through hasImported.
    const bool hasNewCurrency = BringsOtherCurrency(
        GetConfig(), [&] { LoadPrices(GetDbs(), [&] { hasImported = m_registry.ShowPriceImport(*this); }); });
    // A new currency leads to the selection even if the import reports nothing, but not where
    // prices have no country. The last argument tells the selection which of the two cases it is.
    if ((hasImported || hasNewCurrency) && m_registry.ShowPriceSelection &&
        !GetConfig().Read(keys::PricesWithoutCountry))
        m_registry.ShowPriceSelection(*this, hasNewCurrency);
    RefreshPositions();
}

void TMainWindow::ImportPriceFile(const QString& fileName)
{
    const bool hasPrices =
        GetConfig().GetDataVersion() >= firstWith::Currencies && GetConfig().Read(keys::WithPrices);
    // A project without prices, or a registry without this import, is passed over silently. Only a
    // named file that doesn't exist is reported.
    if (!hasPrices || !m_registry.ImportPriceFile || fileName.isEmpty())
        return;
    if (!SafeFileExists(fileName)) {
        ShowErrorMessage(TranslateText("!!Datei wurde nicht gefunden:") + u' ' + fileName);
        return;
    }
    LoadPrices(GetDbs(), [&] { m_registry.ImportPriceFile(*this, fileName); });
    RefreshTexts();
}

// Pages may forget where they were while they are read anew.
void TMainWindow::StayInPlace(const std::function<bool()>& readAnew)
{
    // Keyed by page and used again after readAnew, so that function must not delete or replace
    // user pages.
    std::map<TArvViewerForm*, THistoryObject> places;
    for (TArvViewerForm* page : m_userPages.OfKind<TArvViewerForm>())
        page->FillHistoryEntry(places[page]);
    // After false nothing was read anew, so the pages are left where they are.
    if (readAnew())
        for (const auto& [page, place] : places)
            page->GoToHistoryEntry(place);
}

void TMainWindow::Menu_BestAdrUpdateClick()
{
    StayInPlace([this] {
        // False as well if the connection is gone after the reset: the settings couldn't be read
        // for the pages then.
        if (!ShowUserSettingsReset(*this) || !GetDbs().IsConnected())
            return false;
        for (TCataloguePage* page : m_userPages.OfKind<TCataloguePage>())
            page->ApplySettings(ReadCataloguePageSettings(GetConfig(), GetUserSettings()));
        return true;
    });
}

void TMainWindow::AutoPreviewClick(bool isOn)
{
    for (TCataloguePage* page : m_userPages.OfKind<TCataloguePage>())
        page->SetAutoPreview(isOn);
    // The loop reaches the pages that exist now; MakeCataloguePage reads this value for those made
    // later.
    GetConfig().Write(keys::AutoPreview, isOn);
}

void TMainWindow::ShowHelp(int context)
{
    // Made at the first request and then kept, so later topics show in the same window.
    if (!m_help)
        m_help = new THelpWindow(this);
    // Where context help is switched off, every context leads to the table of contents.
    m_help->ShowTopic(GetConfig().Read(keys::ContextHelp) ? context : helpContents);
}

void TMainWindow::ShowAboutBox(bool endsByItself)
{
    TProtoAboutBox box(this);
    // Has to come before ShowModal, which returns only when the box has closed.
    box.SetTimerEnabled(endsByItself);
    box.ShowModal();
}
