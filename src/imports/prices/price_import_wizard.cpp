/*
 * A window that leads through a price import page by page: files, text format, mapping of columns,
 * check and import. It can also just show the run of an importer that belongs to someone else. In
 * both cases Watch connects the importer in m_importer to the log, the info line and the progress
 * bar, and ShowWork turns to the last page. In the wizard, SetupImporter copies the controls into
 * the importer before the check and again before the start. m_isRunning and m_isFinished decide
 * whether the end button and closing stop the import or close the window.
 */
#include "imports/prices/price_import_wizard.h"

#include "configuration/config.h"
#include "configuration/data_versions.h"
#include "foundation/text/translation.h"
#include "imports/imports_keys.h"
#include "imports/mapping/mapping_form.h"
#include "imports/mapping/text_format_form.h"
#include "imports/prices/price_selection.h"
#include "interface/edits/file_edits.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/form_building.h"
#include "interface/forms/progress.h"
#include "interface/forms/waiting.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"

#include <QCheckBox>
#include <QCloseEvent>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScopeGuard>
#include <QStackedWidget>

// The order matters: LoadSettings may tick the box for the log, which calls UpdateButtons at once,
// and that needs the pages and all the buttons. ShowPage leaves the buttons of the first page
// alone, hence the last call.
TFormPreisExcelImport::TFormPreisExcelImport(TArvForm& owner)
    : TArvImportWizardForm(owner),
      m_ownImporter(GetDbs()),
      m_textFormat(new TFormFormatExcelAscii(*this)),
      m_mapping(new TFormFormatExcel(*this)),
      m_title(Named("Titel", new THeading)),
      m_pages(Named("Notebook", new QStackedWidget))
{
    HelpContext = priceHelpContext;
    SetCaption("!!Preise importieren...");
    m_title->setContentsMargins(0, 0, 0, 0);
    m_mapping->SetImportKinds(ImportKinds(TImportKind::Prices));
    MakePages();

    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(Scaled(24), Scaled(20), Scaled(24), Scaled(20));
    layout->setSpacing(Scaled(16));
    layout->addWidget(m_title);
    layout->addWidget(m_pages, 1);
    layout->addWidget(MakeButtons());
    resize(Scaled(860), Scaled(600));
    Watch(m_ownImporter);

    LoadSettings();
    ShowPage(FilesPage);
    UpdateButtons();
}

void TFormPreisExcelImport::MakePages()
{
    // Pages are addressed by index, so the order of these calls must match the page constants. The
    // captions grow in step, as TurnToPage uses one index for both.
    const auto addPage = [this](const QString& name, const QString& caption, QWidget* page) {
        page->setObjectName(name);
        m_pages->addWidget(page);
        m_pageCaptions += caption;
        return page;
    };
    addPage("tshDateiwahl", "!!Dateien auswählen...", MakeFilesPage());
    // The two format forms are complete forms of their own; each is put into an empty widget that
    // serves as the page.
    m_textFormat->EmbedInto(addPage("tshPriceAscii", "!!Format der ASCII-Datei...", new QWidget));
    m_mapping->EmbedInto(addPage("tshPriceExcel", "!!Preise importieren...", new QWidget));
    addPage("tshPruefung", "!!Einstellungen werden geprüft...", MakeCheckPage());
    addPage("tshIMPORT", "!!Import läuft...", MakeImportPage());
}

QWidget* TFormPreisExcelImport::MakeFilesPage()
{
    m_files = Named("FilenameEditPreis", new TNqMultiFileEdit);
    m_files->request.filter = "!!Excel und Ascii Dateien (*.xls,*.txt,*.seq,*.asc,*.csv)|"
                              "*.xls;*.txt;*.seq;*.asc;*.csv";
    m_deletesOld = Named("CheckBoxDelete", new QCheckBox("!!Alle vorhandenen Einträge löschen"));
    m_fillsPrice = Named("cb_FillPreisWithText", new QCheckBox("!!Ersetze Preis = 0.00 durch Ersatztext "));
    m_hasOldFormat = Named("cb_AltesFormat", new QCheckBox("!!Datei im alten Preisformat importieren"));
    m_usesOrderNumber = Named("cb_UseBestNr", new QCheckBox("!!Preise über Bestellnummer zugeordnet"));

    auto* page = new QWidget;
    auto* layout = MakeTightLayout<QVBoxLayout>(page, Scaled(8));
    layout->addWidget(new QLabel("!!Import-Datei:"));
    layout->addWidget(m_files, 1);
    for (QCheckBox* box : {m_deletesOld, m_fillsPrice, m_hasOldFormat, m_usesOrderNumber})
        layout->addWidget(box);
    layout->addWidget(MakeLogGroup());
    return page;
}

QWidget* TFormPreisExcelImport::MakeLogGroup()
{
    m_writesLog = Named("CheckBoxLogdatei", new QCheckBox("!!Log - Datei erzeugen"));
    m_logFile = Named("FilenameEditLogdatei", new TNqFileNameEdit(TFileEditKind::Save));
    m_logFile->request.title = "!!Speichern unter";
    m_logFile->request.filter = "!!Alle Dateien(*.*)|*.*";
    // UpdateButtons also enables the field for the log's name, so it has to run at each change of
    // this box.
    connect(m_writesLog, &QCheckBox::toggled, this, &TFormPreisExcelImport::UpdateButtons);
    // The folder is created before the dialog opens, so that it can begin there even when no log
    // has been written yet.
    connect(m_logFile, &TNqFileNameEdit::OnBeforeDialogExecute, this, [this] {
        const QString folder = QFileInfo(m_logFile->text()).path();
        QDir().mkpath(folder);
        m_logFile->request.folder = folder;
    });
    auto* group = new QWidget;
    auto* layout = MakeTightLayout<QHBoxLayout>(group, Scaled(8));
    layout->addWidget(m_writesLog);
    layout->addSpacing(Scaled(16));
    layout->addWidget(new QLabel("!!Logdatei"));
    layout->addWidget(m_logFile, 1);
    return group;
}

QWidget* TFormPreisExcelImport::MakeCheckPage()
{
    m_runsInBackground = Named("cb_prio", new QCheckBox("!!Anwendung als Icon während des Imports"));
    m_messages = Named("MemoFehler", new QPlainTextEdit);
    m_messages->setReadOnly(true);
    auto* page = new QWidget;
    auto* layout = MakeTightLayout<QVBoxLayout>(page, Scaled(8));
    layout->addWidget(new QLabel("!!Meldungen"));
    layout->addWidget(m_messages, 1);
    layout->addWidget(m_runsInBackground);
    return page;
}

QWidget* TFormPreisExcelImport::MakeImportPage()
{
    m_info = Named("LabelInfo", new QLabel);
    m_progress = Named("ProgressBar", new TNqProgressBar);
    auto* animation = Named("Animate", new TNqBiAutoProgress);
    auto* page = new QWidget;
    auto* layout = MakeTightLayout<QVBoxLayout>(page, Scaled(8));
    layout->addWidget(new QLabel("!!Meldungen"));
    layout->addWidget(MakeLogList(), 1);
    // The type of the list is spelled out because the three pointers have different types, from
    // which none could be deduced. All three stay hidden until an import has something to show.
    for (QWidget* control : std::initializer_list<QWidget*>{m_info, m_progress, animation}) {
        control->hide();
        layout->addWidget(control);
    }
    return page;
}

QWidget* TFormPreisExcelImport::MakeButtons()
{
    using TForm = TFormPreisExcelImport;
    m_save = MakeButton("Btn_save", "!!Einstellungen speichern", this, &TForm::SaveSettings);
    m_back = MakeButton("ButtonZurueck", "!!< zurück", this, &TForm::ButtonZurueckClick);
    m_next = MakeButton("ButtonWeiter", "!!weiter >", this, &TForm::ButtonWeiterClick);
    m_start = MakeButton("ButtonStarten", "!!Starten", this, &TForm::ButtonStartenClick);
    m_end = MakeButton("ButtonEnde", "!!Abbrechen", this, &TForm::ButtonEndeClick);
    m_end->hide();

    m_buttons = Named("PanelUnten", new QWidget);
    auto* buttons = MakeTightLayout<QHBoxLayout>(m_buttons, Scaled(8));
    buttons->addWidget(MakeButton("Btn_Help", "!!Hilfe", this, [this] { ShowHelp(HelpContext); }));
    buttons->addWidget(m_save);
    buttons->addStretch();
    buttons->addWidget(MakeButton("Btn_cancel", "!!Abbruch", this, &TForm::close));
    for (QPushButton* button : {m_back, m_next, m_start})
        buttons->addWidget(button);
    // The end button lies beside m_buttons and not in it, so it can stay visible while the whole
    // panel is hidden during work.
    auto* bar = new QWidget;
    auto* row = MakeTightLayout<QHBoxLayout>(bar);
    row->addWidget(m_buttons, 1);
    row->addWidget(m_end, 0, Qt::AlignRight);
    return bar;
}

void TFormPreisExcelImport::LoadSettings()
{
    const TArvConfig& config = GetConfig();
    const int version = config.GetDataVersion();
    // The replacement text for zero prices is offered from the data version with PriceCountries up
    // to, but not including, the one with ShownZeroPriceTexts. Outside that range the box is
    // hidden and also cleared, because SetupImporter reads it whether it is visible or not.
    const bool canFill = version >= firstWith::PriceCountries && version < firstWith::ShownZeroPriceTexts;
    m_runsInBackground->setChecked(config.Read(keys::RunsInBackground));
    m_fillsPrice->setVisible(canFill);
    m_fillsPrice->setChecked(canFill && config.Read(keys::TextForZeroPrice));
    m_hasOldFormat->setChecked(config.Read(keys::PricesWithoutCountry));
    m_usesOrderNumber->setChecked(config.Read(keys::PricesByOrderNumber));
    // The box is just hidden here and may still be ticked by the next line. SetupImporter
    // therefore asks for the same setting again.
    m_deletesOld->setVisible(!config.Read(keys::PriceImportMayNotDelete));
    m_deletesOld->setChecked(config.Read(keys::PriceImportDeletesOld));
    m_files->SetFiles(config.ReadPathList(keys::PriceImportFiles));
    // The name comes before the tick, since the tick can call UpdateButtons, which reads the name.
    m_logFile->setText(config.Read(keys::PriceImportLog));
    m_writesLog->setChecked(config.Read(keys::PriceImportWritesLog));
    m_textFormat->LoadSettings(config, keys::PriceImportTextFormat);
    m_mapping->LoadSettings(config, keys::PriceImportMapping);
}

void TFormPreisExcelImport::SaveSettings()
{
    TArvConfig& config = GetConfig();
    // All the writes belong to one update, which Commit ends after the last of them.
    TUpdateGuard update(config);
    config.Write(keys::RunsInBackground, m_runsInBackground->isChecked());
    // From that version on, LoadSettings has cleared the box whatever was stored, so writing it
    // would overwrite the stored setting with false.
    if (config.GetDataVersion() < firstWith::ShownZeroPriceTexts)
        config.Write(keys::TextForZeroPrice, m_fillsPrice->isChecked());
    config.Write(keys::PricesWithoutCountry, m_hasOldFormat->isChecked());
    config.Write(keys::PricesByOrderNumber, m_usesOrderNumber->isChecked());
    config.Write(keys::PriceImportDeletesOld, m_deletesOld->isChecked());
    config.WritePathList(keys::PriceImportFiles, m_files->Files());
    config.Write(keys::PriceImportWritesLog, m_writesLog->isChecked());
    config.Write(keys::PriceImportLog, m_logFile->text());
    m_textFormat->SaveSettings(config, keys::PriceImportTextFormat);
    m_mapping->SaveSettings(config, keys::PriceImportMapping);
    update.Commit();
}

// For an import that the caller starts afterwards, as RunPriceImport does. The window is shown at
// once because the caller then goes straight on with the import. m_isFinished stays false, so the
// end button and closing cancel the run but leave the window to the caller. The importer must live
// as long as the window uses it.
void TFormPreisExcelImport::ShowRunOf(TFormImportPreise& importer)
{
    m_isShownNonModal = true;
    Watch(importer);
    ShowWork();
    BecomeModalWindow();
    ShowAtOnce(*this);
}

// Replaces the callbacks that the importer had, so a caller who wants others sets them afterwards.
// They hold this window: the importer must not call them once it is gone.
void TFormPreisExcelImport::Watch(TFormImportPreise& importer)
{
    m_importer = &importer;
    importer.LetsUserCancel = true;  // this window is modal
    importer.OnInfo = [this](const QString& text) { SetInfoText(text); };
    importer.OnCount = [](const QString& count) { SetMinimizedTitle(count); };
    importer.OnMessage = [this](const QString& text, int kind, bool isHighlighted) {
        AddLogLine(text, kind, isHighlighted);
    };
    importer.OnProgress = [this](bool isVisible, int value, int mode) {
        ShowProgressOfImport(isVisible, value, mode);
    };
}

void TFormPreisExcelImport::ShowWork()
{
    // Set before the page turns, as closeEvent relies on it to cancel the import and keep the
    // window open.
    m_isRunning = true;
    TNqBiAutoProgress* animation = GetAnimation(true);
    animation->show();
    animation->SetEnableAnimation(true);
    // Not ShowPage, which would run the check of the settings again for this page.
    TurnToPage(ImportPage);
    ShowWorkButtons("!!Abbrechen");
    // Out of host mode the setting has no effect here, even when it is stored.
    if (GetConfig().IsHostMode() && GetConfig().Read(keys::RunsInBackground))
        LowerPriorityAndMinimize(TProcessPriority::Background);
}

// The panel with the other buttons stays hidden, so the end button, now with the caption for
// closing, is what remains. Clearing m_isRunning lets closeEvent close the window.
void TFormPreisExcelImport::ShowEndOfWork()
{
    m_isRunning = false;
    m_isFinished = true;  // also after an error: the window has no other button now
    m_end->setText(TranslateText("!!Schließen"));
    GetAnimation(true)->SetEnableAnimation(false);
    GetAnimation(true)->hide();
    UpdateButtons();
}

void TFormPreisExcelImport::StartImport()
{
    // Comes first because the name of the log, which the next line asks for, is set by it.
    SetupImporter();
    SetLogFileName(m_importer->GetLogFileName());
    ShowWork();
    // An exception from the import must also end the work; otherwise m_isRunning would stay set
    // and the window could not be closed.
    const auto end = qScopeGuard([this] {
        SetLogFileName({});
        ShowEndOfWork();
    });
    m_importer->CheckAndRun();
}

// Used for the check and for the start alike, so that the import runs with the controls as they
// are then. The separator and the quotes come from the text format, the header row and the leading
// spaces from the mapping.
void TFormPreisExcelImport::SetupImporter()
{
    m_importer->SetLogFileName(m_writesLog->isChecked() ? m_logFile->text() : QString());
    m_importer->SetFileFormat(0, {.separator = m_textFormat->GetSeparator(),
                                  .removesQuotes = m_textFormat->GetRemoveQuotes(),
                                  .hasHeader = m_mapping->HasHeaderRow(),
                                  .trimsLeadingSpaces = m_mapping->GetTrimLeadingSpaces()});
    m_importer->SetMapping(0, m_mapping->Mapping());
    m_importer->SetFileLists({m_files->ExpandFiles()});
    // The box can be ticked while it is hidden, as LoadSettings fills it from the stored setting.
    // Without the second condition, old prices would be deleted in a catalogue that doesn't allow
    // it.
    m_importer->DeleteAll = m_deletesOld->isChecked() && !GetConfig().Read(keys::PriceImportMayNotDelete);
    m_importer->OldPriceFormat = m_hasOldFormat->isChecked();
    m_importer->UseOrderNumber = m_usesOrderNumber->isChecked();
    m_importer->FillPriceWithText = m_fillsPrice->isChecked();
}

bool TFormPreisExcelImport::CheckImportSettings()
{
    ShowWorkButtons("!!Prüfung abbrechen");
    const auto cursor = CreateWaitCursor();
    // Undoes ShowWorkButtons on every way out. During a mere check m_isRunning is false, so the
    // panel comes back and the end button goes.
    const auto end = qScopeGuard([this] {
        m_end->setVisible(m_isRunning);
        m_buttons->setVisible(!m_isRunning);
    });
    SetupImporter();
    const bool isFine = m_importer->CheckSettings();
    // Shown whatever the result is, since the messages may also explain a check that went well.
    m_messages->setPlainText(m_importer->GetMessages().join(u'\n'));
    return isFine;
}

void TFormPreisExcelImport::ShowWorkButtons(const QString& endCaption)
{
    m_buttons->hide();
    m_end->setText(TranslateText(endCaption));
    m_end->show();
}

void TFormPreisExcelImport::TurnToPage(int index)
{
    m_pages->setCurrentIndex(index);
    m_title->setText(TranslateText(m_pageCaptions[index]));
}

// Turns to a page and gives it what the pages before have set. The window is disabled meanwhile,
// so that no click can change the files or the page until that is done; the guard enables it again
// on an exception too.
void TFormPreisExcelImport::ShowPage(int index)
{
    TurnToPage(index);
    const auto cursor = CreateWaitCursor();
    setEnabled(false);
    const auto end = qScopeGuard([this] { setEnabled(true); });
    const QStringList files = m_files->ExpandFiles();
    if (index == TextFormatPage) {
        m_textFormat->SetFileList(files);
    } else if (index == MappingPage) {
        // Handed over even when the text format page was skipped, because the mapping form doesn't
        // know the other form's settings.
        m_mapping->SetRemoveQuotes(m_textFormat->GetRemoveQuotes());
        m_mapping->SetSeparator(m_textFormat->GetSeparator());
        // The first file stands for all of them: the mapping that is made with it is applied to
        // the whole list.
        if (!files.isEmpty())
            m_mapping->SetFileName(files[0]);
    } else if (index >= CheckPage) {
        // Cleared before the check, so the start button is off while it runs and stays off if it
        // throws. The callers update the buttons again when the result is known.
        m_areSettingsChecked = false;
        UpdateButtons();
        UpdateComponentTree(*this);
        m_areSettingsChecked = CheckImportSettings();
    }
}

void TFormPreisExcelImport::UpdateButtons()
{
    const int page = m_pages->currentIndex();
    // Starting needs a passed check on the page in view. Going back and changing something leads
    // through the check page again, which repeats the check.
    m_start->setEnabled(page == CheckPage && m_areSettingsChecked);
    // As this is off on the check page, ButtonWeiterClick can't step on to the import page, which
    // is left to ShowWork.
    m_next->setEnabled(page != CheckPage);
    m_back->setEnabled(page != FilesPage);
    (m_start->isEnabled() ? m_start : m_next)->setDefault(true);
    SetEditEnabledWithDefault(*m_logFile, m_writesLog->isChecked(), m_logFile->text(),
                              GetConfig().ExpandProjectPath(keys::PriceImportLog.defaultValue));
    m_save->setEnabled(!GetConfig().Storage().IsReadOnly());
}

void TFormPreisExcelImport::SetInfoText(const QString& text)
{
    m_info->setText(text);
    m_info->setVisible(!text.isEmpty());
}

// These counts are of the importer being watched, which after ShowRunOf is the caller's and not
// m_ownImporter.
int TFormPreisExcelImport::GetErrorCount() const { return m_importer->GetErrorCount(); }

int TFormPreisExcelImport::GetWarningCount() const { return m_importer->GetWarningCount(); }

// A positive mode is the new maximum, with value as the position; a negative one adds value to the
// position; 0 changes just the visibility. So mode 200 with value 50 shows 50 of 200, and mode -1
// with value 5 then moves it to 55. The animation stands in for the bar while an import runs
// without one.
void TFormPreisExcelImport::ShowProgressOfImport(bool isVisible, int value, int mode)
{
    if (mode > 0)
        m_progress->SetMax(mode);
    m_progress->setVisible(isVisible);
    GetAnimation(true)->setVisible(m_isRunning && !isVisible);
    if (mode != 0)
        m_progress->SetPosition(mode > 0 ? value : m_progress->value() + value);
}

void TFormPreisExcelImport::ButtonWeiterClick()
{
    const int page = m_pages->currentIndex();
    // A selection that isn't valid keeps the user on the first page, before any later page reads
    // the files.
    if (page == FilesPage && !ValidateFileSelection(*m_files, true))
        return;
    // Workbooks have no text format.
    ShowPage(page == FilesPage && !m_files->HasNonSpreadsheetFile() ? int(MappingPage) : page + 1);
    UpdateButtons();
}

void TFormPreisExcelImport::ButtonZurueckClick()
{
    const int page = m_pages->currentIndex();
    // The counterpart of the jump in ButtonWeiterClick: with nothing but workbooks, going back
    // from the mapping skips the text format too. Both conditions have to change together.
    ShowPage(page == MappingPage && !m_files->HasNonSpreadsheetFile() ? int(FilesPage) : page - 1);
    UpdateButtons();
}

void TFormPreisExcelImport::ButtonStartenClick()
{
    // The settings are stored before the run, so they are kept even when the import fails or is
    // cancelled.
    SaveSettings();
    StartImport();
    // StartImport returns after a failure or a cancelled run as well; the selection of prices is
    // for new prices that were really stored.
    if (m_importer->HasSucceeded())
        ShowPriceSelectionFromWizard(*this);
}

// During an import this just leaves a request that the importer has to notice. The window closes
// when the work is over, so that the importer never calls back into a closed one.
void TFormPreisExcelImport::ButtonEndeClick()
{
    m_importer->SetCancelled(true);
    if (m_isFinished)
        close();
}

// An import goes on until it sees that it was cancelled.
void TFormPreisExcelImport::closeEvent(QCloseEvent* event)
{
    if (m_isRunning) {
        // Can't come back here through close, because m_isFinished is still false while an import
        // runs.
        ButtonEndeClick();
        event->ignore();
        return;
    }
    TArvImportWizardForm::closeEvent(event);
}
