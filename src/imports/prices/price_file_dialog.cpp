/*
 * Lets the user choose a price file and imports it, or the lists inside it when it is a zip
 * archive. Load picks the way by the extension, and both ways end in ImportFiles, which hands the
 * files to RunPriceImport when the catalogue's prices have countries and to LegacyImport when not.
 * The work runs in the thread of the window: ShowLoading lets messages through from time to time,
 * so a click on the close button can set Cancelled, which the callbacks pass on as false. Unpacked
 * files lie in random temporary folders that scope guards delete.
 */
#include "imports/prices/price_file_dialog.h"

#include "configuration/config.h"
#include "database/catalogue_database.h"
#include "exchange/archive.h"
#include "foundation/containers/string_lists.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/special_folders.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/message_pump.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "frame/plugin_manager.h"
#include "imports/imports_keys.h"
#include "imports/prices/legacy_price_import.h"
#include "imports/prices/list_of_catalogue.h"
#include "imports/prices/price_codes.h"
#include "imports/prices/price_import.h"
#include "interface/edits/file_edits.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/progress.h"
#include "interface/style/looks.h"

#include <QCloseEvent>
#include <QPushButton>
#include <QScopeGuard>

// Prepare comes last because it needs the file field and also m_load, which is created in the body
// and not in the initialiser list.
TFormPreisDlg::TFormPreisDlg(TArvForm& owner)
    : TArvForm(&owner),
      m_file(Named("Fne1", new TNqFileNameEdit)),
      m_info(Named("lb_info", new QLabel("!!Preisinformation wird eingelesen!"))),
      m_progress(Named("Bar1", new TNqProgressBar))
{
    HelpContext = priceHelpContext;
    m_file->setMinimumWidth(Scaled(480));
    auto* layout = new TDialogLayout(*this, "!!Preisinformation einlesen...");
    SetCaption("!!Preise");
    layout->Fields().setSpacing(Scaled(8));
    layout->Fields().addWidget(new QLabel("!!Bitte wählen Sie eine Preisdatei "));
    layout->Fields().addWidget(m_file);
    if (!GetDbs().IsLocal())
        layout->Fields().addWidget(
            new QLabel("!!Die Preise gelten dann für alle, die mit diesem Katalog arbeiten."));
    layout->Fields().addWidget(m_info);
    layout->Fields().addWidget(m_progress);
    layout->AddButton("!!Abbruch", ModalCancel);
    m_load = layout->AddSideButton("!!Preise jetzt laden");
    m_load->setObjectName("BtnLoad");
    layout->SetMainStep(*m_load);
    connect(m_load, &QPushButton::clicked, this, &TFormPreisDlg::Load);
    connect(m_file, &TNqFileNameEdit::OnBeforeDialogExecute, this, &TFormPreisDlg::Fne1BeforeDialogExecute);
    Prepare();
}

// The user may have loaded the list that the edition before had brought. This one has its own in the same
// place.
static QString FileOfThisEdition(const TArvConfig& config, const QString& file)
{
    // An example: the catalogue is in "/new" and the last file was "/old/prices/list.txt". At
    // "/old", where an nqk file lies, the rest "/prices/list.txt" is put behind "/new", and
    // "/new/prices/list.txt" is taken if it exists.
    const QString own = QFileInfo(ToDiskPath(config.GetProjectFileName())).path();
    const QString there = ToDiskPath(file);
    // Goes up from the folder of the file, one level at a time. Paths of one character, "/" and
    // ".", end the walk.
    for (QString folder = QFileInfo(there).path(); folder.size() > 1; folder = QFileInfo(folder).path()) {
        const bool isCatalogue = !ListFolder(folder, "*.nqk").isEmpty();
        const QString here = own + there.mid(folder.size());
        // A folder that no longer exists counts like a catalogue's, as the edition before may have
        // been removed. An existing folder without a catalogue is passed over, even when a file
        // would match there.
        if ((isCatalogue || !QFileInfo::exists(folder)) && SafeFileExists(here))
            return here;
        // Above the catalogue's own folder, the rest of the path would contain that folder's name,
        // which says nothing about places in this edition.
        if (isCatalogue)
            break;
    }
    return file;
}

// Puts the dialog into its state before a load. It also replaces the text of the file field, so a
// caller with a file of its own has to set it afterwards.
void TFormPreisDlg::Prepare()
{
    const TArvConfig& config = GetConfig();
    m_load->setEnabled(true);
    Cancelled = false;
    m_info->hide();
    m_progress->hide();
    OldPriceFormat = config.Read(keys::PricesWithoutCountry);
    SetFileFilter();

    const QString last = FileOfThisEdition(config, config.Read(keys::LastPriceFile));
    // A path without a suffix is taken for a folder. PriceFileIn then adds the name that the
    // catalogue expects, or gives the bare name when there is no last file.
    m_file->request.folder = QFileInfo(last).suffix().isEmpty() ? last : QFileInfo(last).path();
    m_file->setText(PriceFileIn(config, last));
}

// Puts the kind of file that the catalogue expects first. Apart from packed lists, a name decides
// this just when it has a star, such as "*.txt"; with "prices.txt" the filter for all files stays
// first.
void TFormPreisDlg::SetFileFilter()
{
    const QString packed = "!!gepackte Preisdateien (*.zip)|*.zip";
    const QString texts = "!!Preisdateien (*.txt)|*.txt";
    const QString workbooks = "!!Preisdateien (*.xls)|*.xls";
    const QString name = WideLowerCase(PriceFileIn(GetConfig(), {}));
    QStringList filters = {"!!Alle Dateien(*.*)|*.*", workbooks, texts, packed};
    if (GetConfig().Read(keys::PriceFileIsPacked))
        filters = {packed, texts, workbooks};
    else if (name.contains("*.txt"))
        filters = {texts, workbooks, packed};
    else if (name.contains("*.xls"))
        filters = {workbooks, texts, packed};
    // Each filter is a text of its own for the translation, so they are joined afterwards.
    std::ranges::transform(filters, filters.begin(),
                           [](const QString& filter) { return TranslateText(filter); });
    m_file->request.filter = filters.join(u'|');
}

// Without a folder, the dialog begins in that of the user's documents.
void TFormPreisDlg::Fne1BeforeDialogExecute()
{
    // A slash of either kind means that the field already holds a path. A bare file name replaces
    // the folder that Prepare has set.
    if (m_file->text().contains(u'/') || m_file->text().contains(u'\\'))
        return;
    m_file->request.folder = GetPersonalFolder();
}

// All plug-ins that answer must agree.
bool TFormPreisDlg::IsForbiddenByPlugin() const
{
    TAPIPluginManager* plugins = FindApiPluginManager();
    QStringList answers;
    for (int i = 0; plugins && i < plugins->PluginCount(); ++i)
        answers += plugins->QueryPluginText("AllowPriceImport", i);
    answers.removeAll(QString());
    answers.removeDuplicates();
    return answers.size() == 1 && TextToBool(answers[0]);
}

bool TFormPreisDlg::ImportPriceFile(const QString& fileName)
{
    if (IsForbiddenByPlugin())
        return Cancelled;
    // Also clears Cancelled, which is the result here and may still be set from an earlier load.
    Prepare();
    m_file->setText(fileName);
    Load();
    return Cancelled;
}

// Returns when the import is over, but messages are handled in between. The button is disabled
// meanwhile, so that a second click can't start another load inside this one.
void TFormPreisDlg::Load()
{
    m_load->setEnabled(false);
    m_isLoading = true;
    Cancelled = false;  // as the load before may have been
    m_sinceMessages.start();
    // The guard restores the controls on an exception too; otherwise closeEvent would go on
    // refusing to close the dialog.
    const auto end = qScopeGuard([this] {
        m_isLoading = false;
        m_load->setEnabled(true);
        m_info->hide();
        m_progress->hide();
    });
    const QString fileName = TrimWide(m_file->text());
    int result = ModalNone;
    if (!FileExistsNoWildcard(fileName)) {
        TellNothingFound();
    } else {
        const bool isArchive = ExtractExtNoDot(fileName).compare("zip", Qt::CaseInsensitive) == 0;
        result = isArchive ? LoadArchive(fileName) : LoadFile(fileName);
        // The list that the catalogue brings is told from its folder, and the next edition has another there.
        if (result != ModalNone && fileName != GetConfig().Read(keys::LastPriceFile))
            GetConfig().Write(keys::LastPriceFile, fileName);
    }
    // Must come before SetModalResult: the guard runs at the return, and closeEvent ignores a
    // close while this is set.
    m_isLoading = false;
    if (result != ModalNone)
        SetModalResult(result);
}

int TFormPreisDlg::LoadFile(const QString& fileName) { return ImportFiles({fileName}) ? ModalOk : ModalNone; }

// Turns the bytes of one entry into percent: 300 of 1200 give 25. The product is formed in 64
// bits, since a hundred times a large file's size doesn't fit into an int. An empty entry counts
// as 0, which avoids a division by zero. The callback holds this form and must not outlive it.
TUnpackProgress TFormPreisDlg::ShowUnpacking()
{
    return [this](const TArchiveEntry& entry, qint64 done) {
        return ShowLoading(entry.size > 0 ? int(done * 100 / entry.size) : 0, 100);
    };
}

int TFormPreisDlg::LoadArchive(const QString& fileName)
{
    const QString folder = MakeRandomFileName(GetWritableTempDir(), "prices");
    // The folder has to last until ImportFiles has read the lists, so it is deleted on return,
    // whichever way that is.
    const auto clean = qScopeGuard([&] { DeleteDirectoryTree(folder, true); });
    m_progress->SetPosition(0);
    m_progress->show();
    const QStringList files = UnpackPriceFile(GetDbs(), fileName, folder, ShowUnpacking());
    m_progress->SetPosition(0);
    // Asked before the list is looked at: a stopped unpacking can leave no files, and the user who
    // cancelled it should not be told that nothing was found.
    if (Cancelled)
        return ModalNone;
    if (files.isEmpty()) {
        TellNothingFound();
        return ModalNone;
    }
    if (!ImportFiles(files))
        return ModalNone;
    if (IsQuotationSystem())
        return ModalOk;
    Cancelled = true;
    return ModalCancel;
}

void TFormPreisDlg::TellNothingFound()
{
    ShowMessageDialog(NoPricesFoundText(), TPromptKind::Confirmation, PromptOk);
}

bool TFormPreisDlg::ImportFiles(const QStringList& fileNames)
{
    const TArvConfig& config = GetConfig();
    const bool hasCountries = HasPriceCountries(config);
    const QString folder = MakeRandomFileName(GetWritableTempDir(), "catalogue_prices");
    // The catalogue's lists are compared byte by byte after the import as well, so their folder
    // has to stay until the end of this method.
    const auto clean = qScopeGuard([&] { DeleteDirectoryTree(folder, true); });
    const QStringList catalogueLists = ReadListOfCatalogue(GetDbs(), folder, ShowUnpacking());
    TPriceImportReport report;
    const TPriceImportOptions options = {.fillPriceWithText = config.Read(keys::TextForZeroPrice),
                                         .oldPriceFormat = config.Read(keys::PricesWithoutCountry),
                                         .catalogueLists = catalogueLists};
    const bool isDone = hasCountries ? RunPriceImport(*this, fileNames, options, &report)
                                     : LegacyImport(fileNames, catalogueLists, report);
    const TPromptKind kind = report.hasWarnings ? TPromptKind::Warning : TPromptKind::Information;
    // No findings, no message, as after a cancelled RunPriceImport. On success the first line,
    // which is the count when there is one, becomes the headline; after a failure a fixed text
    // does, and all the findings stay below it.
    if (QStringList& findings = report.findings; !findings.isEmpty())
        ShowListMessageDialog(isDone ? findings.takeFirst() : QString("!!Import mit Fehler abgebrochen"),
                              findings, isDone ? kind : TPromptKind::Error, PromptOk);
    // One file that differs from the catalogue's lists is enough to leave this out.
    if (isDone && hasCountries && AreAmong(fileNames, catalogueLists))
        NoteLoadedListOfCatalogue(GetConfig());
    return isDone;
}

bool TFormPreisDlg::LegacyImport(const QStringList& fileNames, const QStringList& catalogueLists,
                                 TPriceImportReport& report)
{
    // The catalogue's own lists get an origin with an empty update; other files keep the default
    // one.
    const TPriceOrigin origin =
        AreAmong(fileNames, catalogueLists) ? TPriceOrigin{.update = {}} : TPriceOrigin();
    // RunPriceImport shows its progress elsewhere, but here the dialog's own bar is used. The
    // guard in Load hides both controls again.
    m_info->show();
    m_progress->show();
    const bool isDone =
        ImportLegacyPrices(GetDbs(), fileNames, origin, report,
                           [this](int position, int maximum) { return ShowLoading(position, maximum); });
    if (isDone && GetConfig().IsHostMode()) {  // a host's windows follow the connection
        GetDbs().SetConnected(false);
        GetDbs().SetConnected(true);
    }
    return isDone;
}

// The importers may call this as often as they like: within 100 ms of the last update it just
// returns the flag, and that position is not shown. Load must have started the timer.
bool TFormPreisDlg::ShowLoading(int position, int maximum)
{
    constexpr int interval = 100;
    if (!m_sinceMessages.hasExpired(interval))
        return !Cancelled;
    m_sinceMessages.start();
    m_progress->SetMax(maximum);
    m_progress->SetPosition(position);
    // Nothing that the user does elsewhere may get into the transaction.
    LetMessagesThrough(isVisible() ? QEventLoop::AllEvents : QEventLoop::ExcludeUserInputEvents);
    return !Cancelled;
}

// While a file is loaded, closing only stops that.
void TFormPreisDlg::closeEvent(QCloseEvent* event)
{
    // With ModalOk the import is done, and closing must not make it look cancelled.
    if (ModalResult() != ModalOk)
        Cancelled = true;
    if (m_isLoading)
        event->ignore();
    else
        TArvForm::closeEvent(event);
}
