/*
 * Runs a database export or import behind a form with two pages, one for the settings and one for
 * the progress. Start checks the folder, stores the settings and calls Transfer, which ends in
 * Run; Run switches to the progress page and back around the actual work. The work object belongs
 * to the subclass and reports through signals that Watch connects, so each subclass constructor
 * must call Watch before a transfer can start. Other code can skip Start and call ExportToFolder
 * or ImportFromFolder, and can have the progress shown in a window of its own.
 */
#include "installer/network/transfer_forms.h"

#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "installer/network/network_keys.h"
#include "interface/edits/file_edits.h"
#include "interface/edits/float_spin_edit.h"
#include "interface/forms/component_translation.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/form_building.h"
#include "interface/forms/progress.h"
#include "interface/style/looks.h"

#include <QCheckBox>
#include <QCloseEvent>
#include <QFileInfo>
#include <QFormLayout>
#include <QScopeGuard>
#include <QStackedWidget>

namespace {

constexpr double oldestVersion = 3.6;
const double newestVersion = keys::DataVersion.defaultValue;

}  // namespace

TTransferForm::TTransferForm(const TArvSession& session, TNqForm* owner, const TTexts& texts,
                             const TPathKey& folderKey)
    : TArvForm(session, owner),
      m_texts(texts),
      m_folderKey(folderKey),
      m_title(Named("Titel", new THeading(texts.settings))),
      m_pages(Named("Notebook", new QStackedWidget))
{
    SetCaption(texts.caption);
    m_title->setContentsMargins({});
    m_pages->addWidget(MakeSettings());
    m_pages->addWidget(new QWidget);
    // The second page must have been added by now, since widget(1) looks it up.
    m_progressHome = MakeTightLayout<QVBoxLayout>(m_pages->widget(1));
    m_progress = MakeProgress();
    // The progress controls sit in a panel of their own, so that EmbedProgress can move them as
    // one piece.
    m_progressHome->addWidget(m_progress);
    m_progressHome->addStretch();
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(Scaled(24), Scaled(16), Scaled(24), Scaled(16));
    layout->setSpacing(Scaled(16));
    layout->addWidget(m_title);
    layout->addWidget(m_pages, 1);
    layout->addWidget(MakeButtons());
    resize(Scaled(600), Scaled(320));
}

// After EmbedProgress the panel may be a child of another window, and then the destruction of this
// form's children would not reach it.
TTransferForm::~TTransferForm() { delete m_progress.data(); }

QWidget* TTransferForm::MakeSettings()
{
    m_folder = Named("DirectoryOutputPath", new TNqFileNameEdit(TFileEditKind::Folder));
    m_folder->request.title = m_texts.folderTitle;
    m_folder->setText(GetConfig().Read(m_folderKey));
    m_minimizes = Named("cb_prio", new QCheckBox(m_texts.minimizes));
    m_minimizes->setChecked(GetConfig().Read(keys::RunsInBackground));
    auto* page = new QWidget;
    // Kept in a member because the import form inserts a further row between these two.
    m_settings = MakeTightLayout<QFormLayout>(page, styleSpacing);
    m_settings->addRow(m_texts.folder, m_folder);
    m_settings->addRow(m_minimizes);
    return page;
}

QWidget* TTransferForm::MakeProgress()
{
    m_table = Named("Label1", new QLabel);
    SetTextKind(*m_table, TTextKind::Caption);
    m_rows = Named("Label2", new QLabel);
    SetTextKind(*m_rows, TTextKind::Second);
    m_tableBar = Named("ProgressBar1", new TNqProgressBar);
    m_rowBar = Named("ProgressBar2", new TNqProgressBar);
    auto* panel = new QWidget;
    auto* layout = MakeTightLayout<QVBoxLayout>(panel, Scaled(8));
    layout->addWidget(m_table);
    layout->addWidget(m_tableBar);
    layout->addSpacing(Scaled(8));
    layout->addWidget(m_rows);
    layout->addWidget(m_rowBar);
    return panel;
}

QWidget* TTransferForm::MakeButtons()
{
    m_end = MakeButton("ButtonEnde", "!!Abbruch", this, &TTransferForm::RequestAbort);
    KeepFromLateKeys(*m_end);
    m_toBackground = MakeButton("Btn_BackGround", "!!Hintergrund", this, &TArvForm::ApplyPriorityAndMinimize);
    QPushButton* start = MakeButton("ButtonStarten", "!!Starten", this, &TTransferForm::Start);
    start->setDefault(true);
    // Close and start share one panel, so that ShowProgressPage can swap both for the abort button
    // in one step.
    m_buttons = Named("PanelUnten", new QWidget);
    auto* buttons = MakeTightLayout<QHBoxLayout>(m_buttons, Scaled(8));
    buttons->addWidget(MakeButton("Btn_cancel", "!!Abbruch", this, &QWidget::close));
    buttons->addWidget(start);
    auto* bar = new QWidget;
    auto* row = MakeTightLayout<QHBoxLayout>(bar, Scaled(8));
    row->addStretch();
    for (QWidget* part : {static_cast<QWidget*>(m_toBackground), static_cast<QWidget*>(m_end), m_buttons})
        row->addWidget(part);
    // ShowProgressPage isn't called before the first run, so the buttons for a running transfer
    // are hidden here.
    m_end->hide();
    m_toBackground->hide();
    return bar;
}

void TTransferForm::Watch(TDatabaseTransfer& work)
{
    // Start asks this object later whether a failed transfer was aborted. It is not owned here.
    m_work = &work;
    connect(&work, &TDatabaseTransfer::TableStarted, this,
            [this](int number, int count, const QString& name) {
                m_table->setText(name);
                m_rows->clear();
                m_tableBar->setMaximum(count);
                // The number counts from 1 and the bar shows finished tables: when table 3 of 40
                // starts, it stands at 2.
                m_tableBar->setValue(number - 1);
                m_rowBar->setValue(0);
            });
    connect(&work, &TDatabaseTransfer::RowProgress, this,
            [this](int position, int total, const QString& text) {
                m_rows->setText(text);
                // With a maximum of 0 a Qt progress bar shows a busy animation. An empty table
                // therefore gets the range 0 to 1 and stays at 0.
                m_rowBar->setMaximum(std::max(total, 1));
                m_rowBar->setValue(position);
                SetMinimizedTitle(text);
            });
}

// Moves the panel into the host, which must have a layout, or back into this form when the host is
// null. Adding it to a layout also takes it away from its former parent.
void TTransferForm::EmbedProgress(QWidget* host)
{
    if (host) {
        host->layout()->addWidget(m_progress);
        TranslateComponent(m_progress);  // the window may have been translated already
    } else {
        // Index 0 puts it above the stretch that keeps it at the top of the page.
        m_progressHome->insertWidget(0, m_progress);
    }
}

void TTransferForm::ShowProgressPage(bool isRunning)
{
    // closeEvent reads this to decide between aborting and closing.
    m_isRunning = isRunning;
    m_title->setText(TranslateText(isRunning ? m_texts.progress : m_texts.settings));
    m_pages->setCurrentIndex(isRunning ? 1 : 0);
    m_buttons->setVisible(!isRunning);
    m_end->setVisible(isRunning);
}

bool TTransferForm::Run(const std::function<bool()>& transfer)
{
    ShowProgressPage(true);
    // Read once, so that lowering and restoring the priority stay paired even if the box changes
    // during the transfer.
    const bool isMinimized = m_minimizes->isChecked();
    if (isMinimized) {
        m_toBackground->show();
        LowerPriorityAndMinimize(TProcessPriority::Background);
    }
    // A guard, so that the settings page and the window also come back when the transfer throws.
    const auto showSettings = qScopeGuard([&] {
        ShowProgressPage(false);
        m_toBackground->hide();
        if (isMinimized)
            RestorePriorityAndWindow();
    });
    return transfer();
}

void TTransferForm::Start()
{
    if (!CheckFolder())
        return;
    // Stored before the transfer begins, so the folder and the choice are kept even when it fails
    // or is aborted.
    TUpdateGuard batch(GetConfig());
    GetConfig().Write(keys::RunsInBackground, m_minimizes->isChecked());
    GetConfig().Write(m_folderKey, m_folder->text());
    batch.Commit();
    // Success and abort both end the dialog, with different results. After any other failure it
    // stays open on the settings page, where the user can correct them and start again.
    if (Transfer())
        SetModalResult(ModalOk);
    else if (m_work->IsAborted())
        SetModalResult(ModalCancel);
}

// Closing is another way to abort.
void TTransferForm::closeEvent(QCloseEvent* event)
{
    if (m_isRunning) {
        RequestAbort();
        // The transfer is still using this form, so the window stays until the work has stopped.
        // Start then closes it by setting the modal result.
        event->ignore();
    } else {
        TArvForm::closeEvent(event);
    }
}

TExportDataBaseToXML::TExportDataBaseToXML(const TArvSession& session, TNqForm* owner)
    : TTransferForm(session, owner,
                    {.caption = "!!Datenbank exportieren",
                     .settings = "!!Geben Sie den Ausgabepfad an",
                     .folder = "!!Ausgabepfad:",
                     .folderTitle = "!!Wählen Sie den Ausgabepfad",
                     .minimizes = "!!Anwendung als Icon während des Exports",
                     .progress = "!!Daten werden exportiert..."},
                    keys::LastExportFolder),
      m_export(GetDbs())
{
    HelpContext = 8094;
    // Only the bar goes. The label above it still shows the text that comes with RowProgress.
    m_rowBar->hide();
    Watch(m_export);
}

bool TExportDataBaseToXML::CheckFolder()
{
    const QString folder = m_folder->text();
    // Blank input is refused first. mkpath creates missing parent folders too, and also succeeds
    // when the folder exists already.
    if (!TrimWide(folder).isEmpty() && QDir().mkpath(folder))
        return true;
    ShowErrorMessage(WideFormat(TranslateText("!!Verzeichnis %s konnte nicht angelegt werden"), {folder}));
    return false;
}

bool TExportDataBaseToXML::ExportAll()
{
    return Run([this] { return m_export.Run(m_folder->text()); });
}

// Returns true on failure, the reverse of ExportAll. It bypasses Start, so the folder isn't stored
// and no modal result is set, but the minimize box still counts because Run reads it.
bool TExportDataBaseToXML::ExportToFolder(const QString& folder)
{
    m_folder->setText(folder);
    return !CheckFolder() || !ExportAll();
}

TImportDataBaseFromXML::TImportDataBaseFromXML(const TArvSession& session, TNqForm* owner)
    : TTransferForm(session, owner,
                    {.caption = "!!Datenbank importieren",
                     .settings = "!!Geben Sie den Quellpfad an",
                     .folder = "!!Importpfad:",
                     .folderTitle = "!!Wählen Sie den Quellpfad",
                     .minimizes = "!!Anwendung als Icon während des Imports",
                     .progress = "!!Daten werden importiert..."},
                    keys::LastImportFolder),
      m_import(GetDbs()),
      m_newVersion(Named("edtNewVersion", new TNqFloatSpinEdit))
{
    HelpContext = 8095;
    m_newVersion->SetDecimal(1);
    m_newVersion->setRange(oldestVersion, newestVersion);
    m_newVersion->setSingleStep(0.1);
    m_newVersion->largeStep = 1;
    // The stored version is a whole number of tenths, so 42 appears as 4.2. One decimal is enough
    // to show it exactly.
    m_newVersion->setValue(GetConfig().GetDataVersion() / 10.0);
    m_settings->insertRow(1, "!!Neue Datenbankversion:", m_newVersion);
    Watch(m_import);
}

bool TImportDataBaseFromXML::CheckFolder()
{
    // Unlike an export, an import creates nothing: an empty path, a missing folder or a plain file
    // is refused.
    if (QFileInfo(m_folder->text()).isDir())
        return true;
    ShowErrorMessage("!!Verzeichnis nicht gefunden");
    m_folder->setFocus();
    return false;
}

bool TImportDataBaseFromXML::ImportAll(int dataVersion)
{
    return Run([=, this] { return m_import.Run(m_folder->text(), dataVersion); });
}

bool TImportDataBaseFromXML::Transfer()
{
    // An invalid version stops here, before anything is imported. A double holds 4.2 only nearly,
    // so the product is rounded to get 42 and not cut off.
    return m_newVersion->Check() && ImportAll(qRound(m_newVersion->value() * 10));
}

// Returns true on failure, as ExportToFolder does. The version is given in tenths and goes
// straight to the import, past the version field and its check.
bool TImportDataBaseFromXML::ImportFromFolder(const QString& folder, int dataVersion,
                                              const QStringList& keptTables)
{
    // Both must be set before the run starts. They stay set in m_import, so a later import from
    // this form would use them as well.
    m_import.IsReplacingAllowed = true;
    m_import.KeptTables = keptTables;
    m_folder->setText(folder);
    return !CheckFolder() || !ImportAll(dataVersion);
}
