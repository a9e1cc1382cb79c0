/*
 * Lists the rows of ICONS with their pictures, and lets the user import, replace, export and drag
 * them or switch their transparency. The base form runs the queries and the record dialogs, while
 * this one supplies columns, select, cell texts and TArvIcon as the data set. Import, dropped
 * files and replacement meet in SaveWithPicture, which collects failures for its caller to report.
 * The pictures behind GetVis are shared with other windows, so they are renewed on notifications,
 * on changes by other programs, and by a connect event when a modal window closes after changes.
 */
#include "editing/icons_form.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "editing/edit_helpers.h"
#include "editing/editing_clipboard.h"
#include "editing/icon_record.h"
#include "editing/picture_transfer.h"
#include "editing/table_select.h"
#include "fields/vis_object.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/translation.h"
#include "frame/error_details.h"
#include "interface/forms/form_building.h"
#include "interface/forms/progress.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"

#include <QBoxLayout>
#include <QCloseEvent>
#include <QFileInfo>
#include <QMenu>
#include <QPushButton>
#include <QScopeGuard>
#include <QUrl>

namespace {

QStringList FilesOf(const QMimeData& dragged)
{
    QStringList files;
    // Addresses that are not local files are left out: two files and a web address give two paths.
    // An empty list makes the grid refuse the drag.
    for (const QUrl& url : dragged.urls())
        if (url.isLocalFile())
            files.append(url.toLocalFile());
    return files;
}

std::optional<QString> AskForPictureFile(const QString& proposed)
{
    const QString filter = TranslateText("!!Zusatzgrafiken (*.bmp, *.png, *.gif) |*.bmp;*.png;*.gif") + u'|' +
                           TranslateText("!!Alle Dateien(*.*)|*.*");
    return ShowFileDialog({.title = "!!Öffnen", .filter = filter, .fileName = proposed});
}

}  // namespace

TFormEditIcons::TFormEditIcons(TNqForm* owner) : TArvGridForm(owner), m_buttons(new QWidget)
{
    SetCaption("!!Zusatzgrafiken bearbeiten");
    HelpContext = 8073;
    TableName = ICONS;
    // Every data set that the base creates is thus an icon, so its edits and deletions run through
    // TArvIcon.
    DataSetClass = [] { return std::make_unique<TArvIcon>(); };
    SetSortEnabled(true);
    SetResultOfClosing(ModalOk);

    TFormArvRecordGrid& grid = GetRecordGrid();
    grid.SetFormattedDisplay(true);
    grid.SetOnSearchUnused({});
    grid.OnGetCellText = std::bind_front(&TFormEditIcons::GetIconCellText, this);
    grid.OnStartDrag = [this] { return StartDrag(); };
    grid.OnTargetDrag = [](const QMimeData& dragged) {
        return FilesOf(dragged).isEmpty() ? Qt::IgnoreAction : Qt::CopyAction;
    };
    grid.OnTargetDrop = std::bind_front(&TFormEditIcons::DropFiles, this);
    MakeMenu();

    auto* buttonRow = new QHBoxLayout(m_buttons);
    buttonRow->setContentsMargins(Scaled(24), Scaled(16), Scaled(24), Scaled(16));
    buttonRow->addWidget(MakeButton("ButtonClose", "!!Schließen", this, &QWidget::close), 0, Qt::AlignRight);
    auto* layout = MakeTightLayout<QVBoxLayout>(this);
    layout->addWidget(&grid, 1);
    layout->addWidget(m_buttons);
    resize(Scaled(760), Scaled(520));
}

void TFormEditIcons::MakeMenu()
{
    QMenu& menu = GetGridPopupMenu();
    const auto add = [&](const QString& name, const QString& caption, const QString& picture, auto run) {
        return AddCommand(menu, name, GetThemePicture(picture), caption, this, run);
    };
    menu.addSeparator();
    m_import = add("miImport", "!!Importieren...", "document-import", &TFormEditIcons::Import);
    m_export = add("miExport", "!!Exportieren...", "document-export", &TFormEditIcons::Export);
    m_replace = add("miReplace", "!!Ersetzen...", "document-replace", &TFormEditIcons::Replace);
    menu.addSeparator();
    m_transparency =
        add("miTransparency", "!!Transparent", "edit-opacity", &TFormEditIcons::SwitchTransparency);
    m_transparency->setCheckable(true);
    // Connected when the actions exist, since UpdateIconMenu uses three of them.
    connect(&GetRecordGrid(), &TFormArvRecordGrid::OnRecordSelected, this, &TFormEditIcons::UpdateIconMenu);
    GetRecordGrid().UpdateMenu();
}

void TFormEditIcons::SetReadOnly()
{
    // Export and dragging rows out remain, as they don't change the table.
    TFormArvRecordGrid& grid = GetRecordGrid();
    grid.SetOnNew({});
    grid.SetOnEdit({});
    grid.SetOnDelete({});
    grid.OnTargetDrag = {};
    grid.OnTargetDrop = {};
    for (QAction* action : {m_import, m_replace, m_transparency})
        action->setVisible(false);
}

void TFormEditIcons::UpdateIconMenu(const TArvRecord* record)
{
    for (QAction* action : {m_export, m_replace, m_transparency})
        action->setEnabled(record);
    TArvIcon icon;
    // The order matters: without a row or a connection, nothing is loaded. IsTransparent fetches
    // the picture into a temporary file, which goes with the local icon, so each call with a row
    // costs a look into the database.
    m_transparency->setChecked(record && GetDbs().IsConnected() && LoadFocusedIcon(icon) &&
                               icon.IsTransparent(GetDbs()));
}

void TFormEditIcons::LoadColumns()
{
    Columns.LoadIconFields(GetConfig());
    Columns.SetFieldLanguage(GetDatabaseLanguage());
    // Position 0 puts the picture first and keeps it out of the record dialog. The column must be
    // there before NameColumn looks for it.
    AddColumn({.table = ICONS, .field = ICONS::I_DATA, .width = 8}, {}, {}, 0);
    NameColumn(ICONS::I_DATA, "!!Grafik");
    NameColumn(ICONS::I_ICON, "!!Name");
    NameColumn(ICONS::I_HINT, "!!Hinweistext");
}

// Few catalogues have captions for these fields.
void TFormEditIcons::NameColumn(const QString& field, const QString& caption)
{
    const int index = Columns.IndexOfKey(JoinTableField(ICONS, field));
    if (index < 0)
        return;
    TArvMultiSprache& captions = Columns.GetField(index).caption;
    for (const QString& language : GetConfig().GetViewerLanguages())
        if (captions.GetText(language).isEmpty())
            captions.SetText(language, TranslateText(caption, language));
}

std::optional<TArvDbsQuery> TFormEditIcons::BuildSelect(TQueryMode mode, int maxRows)
{
    TSqlSelectBuilderAnyTable select;
    select.SetPlainColumns(false);
    if (mode == TQueryMode::All)
        select.BuildAll(GetDbs(), ICONS, GetSortFields());
    else if (mode == TQueryMode::Filtered)
        select.Build(GetDbs(), ICONS, {Columns, FilterTexts, GetSortFields()});
    else
        return {};
    select.maxRows = maxRows;
    return GetDbs().OpenSelect(select);
}

std::optional<QString> TFormEditIcons::GetIconCellText(const TArvRecord& record,
                                                       const THeaderSectionInfo& column) const
{
    // None leaves the text of all other columns to the grid.
    if (column.GetFieldName() != ICONS::I_DATA)
        return {};
    try {
        return GetVis().GetPictureCellText(record.GetValue(ICONS::I_ICON));
    } catch (const NqException&) {
        // The failure stays within its cell, so one bad picture doesn't keep the other rows from
        // being shown.
        return TranslateText("!!Text ist nicht darstellbar.");
    }
}

QStringList TFormEditIcons::GetSelectedIconNames()
{
    QStringList names;
    for (const TArvRecord& record : GetRecordGrid().GetSelectedRecords())
        names.append(record.GetValue(ICONS::I_ICON));
    return names;
}

QMimeData* TFormEditIcons::StartDrag()
{
    // Carries the names of the icons, not their pictures. The pointer owns the object until
    // release hands it to the caller, so an exception on the way doesn't leak it.
    auto rows = std::make_unique<TDovRelDragObject>(*this);
    for (const QString& name : GetSelectedIconNames()) {
        TDovrelClipBoardEntry entry;
        entry.Reset({{ICONS::I_ICON, name}});
        rows->entries.Add(entry);
    }
    return rows.release();
}

// Later: the program that the files come from waits until the drop is over.
void TFormEditIcons::DropFiles(const QMimeData& dropped)
{
    // The paths are taken out now, because the dropped data need not live until the queued call
    // runs.
    QMetaObject::invokeMethod(
        this, [this, files = FilesOf(dropped)] { ImportFiles(files); }, Qt::QueuedConnection);
}

// Commas and semicolons stand between the names in a picture field.
QString TFormEditIcons::UniqueIconName(const QString& name) const
{
    // "a,b.png" becomes "a_b.png". If that is taken, the suffixes "(1)", "(2)" and so on are tried
    // until a name is free, each time fitted to the length of the database field.
    const QString usable = QString(name).replace(u',', u'_').replace(u';', u'_');
    const int maxLength = GetDbs().GetFieldInfo(ICONS, ICONS::I_ICON).value().length;
    QString candidate = FitNameWithSuffix(usable, {}, maxLength);
    for (int number = 1; GetDbs().RecordExists(ICONS, {{ICONS::I_ICON, candidate}}); ++number)
        candidate = FitNameWithSuffix(usable, QString("(%1)").arg(number), maxLength);
    return candidate;
}

bool TFormEditIcons::LoadFocusedIcon(TArvIcon& icon)
{
    const TArvRecord* record = GetSelectedRecord();
    // Done without a focused row too: the icon is then empty, and the result is false.
    AssignRecordToDataSet(icon, record);
    return record;
}

// Shows nothing itself, so that many files make one report.
bool TFormEditIcons::SaveWithPicture(TArvIcon& icon, const QString& file, TNqErrorCascade& errors)
{
    QStringList problems;
    QString converted;
    // Runs on every way out. The icon doesn't own this file, so after the call its PictureFile
    // names one that is gone, and callers should use just the record.
    const auto removeConverted = qScopeGuard([&] { DeleteFileAndForget(converted); });
    // A conversion that reports success but names no file counts as failed too.
    if (!ImportPictureToBitmap(file, converted, false, &problems) || converted.isEmpty()) {
        errors.AddError("!!Die Datei konnte nicht in das interne Format gewandelt werden.",
                        QStringList(file) + problems);
        return false;
    }
    try {
        icon.SetPictureFile(converted);
        // An icon from LoadFocusedIcon is stored and gets updated; one from ImportPictureFile is
        // new and gets inserted.
        if (icon.IsStored())
            icon.UpdateInDataBase(GetDbs());
        else
            icon.InsertIntoDataBase(GetDbs());
    } catch (const NqException& error) {
        errors.AddError("!!Icon konnte nicht gespeichert werden.", {file, TranslateText(error.Text())});
        return false;
    }
    DataChanged = true;
    return true;
}

bool TFormEditIcons::ImportPictureFile(TArvIcon& icon, const QString& file, TNqErrorCascade& errors)
{
    // Before the name is set, which it would otherwise wipe out. The file name keeps its
    // extension, so "logo.png" is also the name of the icon.
    icon.InitEmpty(GetDbs());
    icon.SetIconName(UniqueIconName(QFileInfo(file).fileName()));
    return SaveWithPicture(icon, file, errors);
}

void TFormEditIcons::Import()
{
    const std::optional<QString> file = AskForPictureFile({});
    if (!file)
        return;
    TArvIcon icon;
    TNqErrorCascade errors;
    if (ImportPictureFile(icon, *file, errors))
        Reload(&icon.GetRecord());
    else
        ReportWithDetails(errors, TranslateText("!!Import mit Fehlern abgebrochen!") + "\r\n" +
                                      TranslateText(errors.GetError(0).message));
}

void TFormEditIcons::ImportFiles(const QStringList& files)
{
    TNqErrorCascade errors;
    std::optional<TArvRecord> last;
    {
        // Has a block of its own, so that it is gone before the grid reloads and the report opens.
        TNqFortDLG progress;
        progress.Start("!!Importiere Zusatzgrafiken...");
        progress.SetProgressMax(int(files.size()));
        // Cancelling takes effect between two files, and those already imported stay.
        for (int i = 0; i < files.size() && !progress.CheckCancelled(); ++i) {
            progress.SetMessage(
                QString("%1/%2: %3").arg(i + 1).arg(files.size()).arg(QFileInfo(files[i]).fileName()));
            progress.SetProgressPosition(i + 1);
            if (TArvIcon icon; ImportPictureFile(icon, files[i], errors))
                last = icon.GetRecord();
        }
    }
    if (last)
        Reload(&*last);
    if (errors.Count() > 0)
        ReportWithDetails(errors, TranslateText("!!Beim Importieren sind Fehler aufgetreten"));
}

void TFormEditIcons::Replace()
{
    TArvIcon icon;
    if (!LoadFocusedIcon(icon))
        return;
    const std::optional<QString> file = AskForPictureFile(ReplaceInvalidFileNameChars(icon.GetIconName()));
    if (!file)
        return;
    TNqErrorCascade errors;
    if (!SaveWithPicture(icon, *file, errors))
        ReportWithDetails(errors, TranslateText("!!Fehler beim Ersetzen der Datei.") + "\r\n" +
                                      TranslateText(errors.GetError(0).message));
    // Also after a failure. Without a record to go to, the user stays in his row.
    Reload();
}

void TFormEditIcons::Export()
{
    for (const QString& name : GetSelectedIconNames())
        if (!ExportIcon({.title = "!!Speichern"}, GetDbs(), name))
            return;
}

void TFormEditIcons::SwitchTransparency(bool isTransparent)
{
    // The click has already switched the mark. Putting it back first means that each way out
    // before the update leaves the old state showing.
    m_transparency->setChecked(!isTransparent);  // until it is done
    TArvIcon icon;
    if (!LoadFocusedIcon(icon) || !icon.SetTransparent(GetDbs(), isTransparent))
        return;
    icon.UpdateInDataBase(GetDbs());
    DataChanged = true;
    GetRecordGrid().UpdateMenu();
}

// So that the pictures in all other windows follow.
void TFormEditIcons::DbsNotification(const TDbsNotificationInfo& change)
{
    TArvGridForm::DbsNotification(change);
    if (change.table != ICONS)
        return;
    if (change.Kind == TChange::AfterUpdate && !change.key.empty()) {
        // A rename from "a" to "b" concerns both names: "a" must no longer show the picture, and
        // "b" may still be cached from before.
        GetVis().DeletePictureFromCache(change.key.front().value);
        GetVis().DeletePictureFromCache(change.record.GetValue(ICONS::I_ICON));
    } else if (change.Kind == TChange::AfterDelete) {
        // The key of a deletion may be a pattern or stand for the whole table, so single names
        // would not do.
        GetVis().Refresh();
    }
}

void TFormEditIcons::CatchUp()
{
    // Before the rows are read again, so that their cells ask for pictures from a renewed cache.
    GetVis().Refresh();
    TArvGridForm::CatchUp();
}

void TFormEditIcons::SetActive(bool active)
{
    TArvGridForm::SetActive(active);
    if (!active)
        return;
    QString message;
    if (RequireDataVersion36(GetDbs(), message))
        return Refresh();
    if (!message.isEmpty())
        ShowInfoMessage(message);
    // Later, because the form is still in the middle of being activated. It closes even if there
    // was no message to show.
    QMetaObject::invokeMethod(this, &QWidget::close, Qt::QueuedConnection);
}

void TFormEditIcons::showEvent(QShowEvent* event)
{
    // Decided at each showing, as the same form can be embedded or modal, and a modal window alone
    // needs its own button.
    m_buttons->setVisible(isWindow() && isModal());
    TArvGridForm::showEvent(event);
}

void TFormEditIcons::closeEvent(QCloseEvent* event)
{
    TArvGridForm::closeEvent(event);
    // The base may have refused to close. The exchange resets the flag, so that closing again
    // without new changes fires no second event.
    if (event->isAccepted() && isModal() && std::exchange(DataChanged, false))
        GetDbs().FireConnectEvent();  // all windows read their pictures anew
}
