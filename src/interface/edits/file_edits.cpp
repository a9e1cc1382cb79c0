/*
 * Edits for one file name or a growing list of them, and a check that the files exist. In a single
 * edit, files from the dialog and dropped ones meet in TakeFiles, which puts the first into the
 * edit or hands all to OnFilesChosen. The list sets that hook on each row, and so turns several
 * files into several rows. CompleteRows must run after each change of the rows, as other methods
 * rely on a last row that is there and empty.
 */
#include "interface/edits/file_edits.h"

#include "foundation/files/file_search.h"
#include "foundation/files/file_types.h"
#include "foundation/files/paths.h"
#include "foundation/text/patterns.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/forms/component_translation.h"
#include "interface/forms/form_building.h"
#include "interface/style/named_pictures.h"

#include <QAction>
#include <QDropEvent>
#include <QMimeData>
#include <QRegularExpression>
#include <QUrl>
#include <QVBoxLayout>

namespace {

// The files that a name stands for. One without "*" and "?" stands for one file at most.
QStringList FilesOf(const QString& name)
{
    const QString folder = ExtractPathUpToDelimiter(name, "/\\");
    if (HasWildcards(name))
        return ListFiles(folder, name.mid(folder.size()));
    // A folder with this name doesn't count, so the name is then listed as missing.
    const QFileInfo file(FindFileIgnoringCase(name));
    return file.isFile() ? QStringList(file.absoluteFilePath()) : QStringList();
}

// File managers copy "file:///home/anna/Prices%202027.xlsx", and some put quotes around a path.
QString PathOfCopy(const QString& text)
{
    static const QRegularExpression quoted("^\\s*\"([^\"]+)\"\\s*$");
    // This is empty for anything but a "file:" URL, so a plain path goes on to the removal of
    // quotes. It also decodes the URL: "%20" becomes a space.
    const QString file = QUrl(text.trimmed()).toLocalFile();
    return file.isEmpty() ? QString(text).replace(quoted, "\\1") : file;
}

}  // namespace

TNqFileNameEdit::TNqFileNameEdit(TFileEditKind kind, QWidget* parent)
    : QLineEdit(parent),
      m_kind(kind),
      m_browse(new QAction(this))
{
    m_browse->setIcon(GetNamedPicture("imgFolderOpen"));
    m_browse->setText(kind == TFileEditKind::Folder ? QString("!!Ordner auswählen") : "!!Datei auswählen");
    m_browse->setShortcut(Qt::ALT | Qt::Key_Down);
    // The key works only in the edit that has the focus. The rows of a list all use the same one,
    // which would be ambiguous across a window.
    m_browse->setShortcutContext(Qt::WidgetShortcut);
    addAction(m_browse, TrailingPosition);
    connect(m_browse, &QAction::triggered, this, &TNqFileNameEdit::Browse);
    // The signal textEdited comes from the user's changes and not from setText, so the correction
    // doesn't call itself again.
    connect(this, &QLineEdit::textEdited, this, [this](const QString& typed) {
        if (const QString path = PathOfCopy(typed); path != typed)
            setText(path);
    });
}

void TNqFileNameEdit::Browse()
{
    emit OnBeforeDialogExecute();
    TakeFiles(AskForFiles());
    emit OnAfterDialogExecute();
}

QStringList TNqFileNameEdit::AskForFiles() const
{
    // A copy, so that the title and the name filled in here don't stay in the request for the next
    // dialog.
    TFileRequest present = request;
    if (present.title.isEmpty())
        present.title = m_browse->text();
    if (!text().isEmpty())
        present.fileName = text();
    if (m_kind == TFileEditKind::Open && OnFilesChosen)
        return ShowFilesDialog(present);
    const std::optional<QString> file = m_kind == TFileEditKind::Open   ? ShowFileDialog(present)
                                        : m_kind == TFileEditKind::Save ? ShowSaveFileDialog(present)
                                                                        : ShowFolderDialog(present);
    // After a cancel the list is empty, and TakeFiles then leaves the edit as it is.
    return file ? QStringList(*file) : QStringList();
}

void TNqFileNameEdit::TakeFiles(const QStringList& files)
{
    if (files.isEmpty() || isReadOnly())  // it may have become so while the dialog was open
        return;
    if (OnFilesChosen) {
        OnFilesChosen(files);
    } else {
        // Unlike setText, replacing the selection keeps the undo history, so the user can get the
        // former name back.
        selectAll();
        insert(files.constFirst());
    }
}

bool TNqFileNameEdit::event(QEvent* event)
{
    if (event->type() == QEvent::ReadOnlyChange)
        m_browse->setVisible(!isReadOnly());
    return QLineEdit::event(event);
}

QStringList TNqFileNameEdit::FilesIn(const QMimeData& dropped) const
{
    QStringList files;
    // Only what fits the kind is taken: of two files and a folder, an edit for folders takes the
    // folder, and the others take the two files.
    for (const QUrl& url : dropped.urls())
        if (url.isLocalFile() && QFileInfo(url.toLocalFile()).isDir() == (m_kind == TFileEditKind::Folder))
            files += url.toLocalFile();
    return isReadOnly() ? QStringList() : files;
}

void TNqFileNameEdit::dragMoveEvent(QDragMoveEvent* event)
{
    if (FilesIn(*event->mimeData()).isEmpty())
        QLineEdit::dragMoveEvent(event);
    else
        event->acceptProposedAction();
}

void TNqFileNameEdit::dropEvent(QDropEvent* event)
{
    const QStringList files = FilesIn(*event->mimeData());
    if (files.isEmpty()) {
        QLineEdit::dropEvent(event);
    } else {
        event->setDropAction(Qt::CopyAction);  // the source may delete what was moved
        event->accept();
        TakeFiles(files);
    }
}

TNqMultiFileEdit::TNqMultiFileEdit(QWidget* parent) : QScrollArea(parent)
{
    auto* content = new QWidget;
    auto* layout = MakeTightLayout<QVBoxLayout>(content, styleSpacing);
    m_rows = new QVBoxLayout;
    layout->addLayout(m_rows);
    layout->addStretch();
    setWidget(content);
    setWidgetResizable(true);
    setFrameShape(NoFrame);
    viewport()->setAcceptDrops(true);
    // This starts the tab order at widget(), so it has to come after setWidget.
    CompleteRows();
}

TNqFileNameEdit* TNqMultiFileEdit::Row(int index) const
{
    return static_cast<TNqFileNameEdit*>(m_rows->itemAt(index)->widget());
}

void TNqMultiFileEdit::InsertRow(int index, const QString& file)
{
    auto* row = new TNqFileNameEdit;
    // Set before textChanged is connected: CompleteRows must not run while the row isn't in the
    // layout yet.
    row->setText(file);
    row->setAcceptDrops(false);  // what is dropped anywhere becomes new rows
    row->OnFilesChosen = [this, row](const QStringList& files) { ReplaceRow(row, files); };
    // Fetched before each dialog, so a later change to the list's request also reaches the rows
    // that exist already.
    connect(row, &TNqFileNameEdit::OnBeforeDialogExecute, this, [this, row] { row->request = request; });
    connect(row, &QLineEdit::textChanged, this, &TNqMultiFileEdit::CompleteRows);
    // Queued, because RemoveEmptyRows may delete the very row that is still sending this signal.
    connect(row, &QLineEdit::editingFinished, this, &TNqMultiFileEdit::RemoveEmptyRows, Qt::QueuedConnection);
    m_rows->insertWidget(index, row);
    TranslateComponent(row);
}

void TNqMultiFileEdit::CompleteRows()
{
    if (RowCount() == 0 || !Row(RowCount() - 1)->text().isEmpty())
        InsertRow(RowCount(), {});
    // The whole chain is set anew, since rows can also be inserted in the middle or deleted.
    QWidget* previous = widget();
    for (int i = 0; i < RowCount(); ++i) {
        setTabOrder(previous, Row(i));
        previous = Row(i);
    }
    // Focus given to the list goes to its first row, which may be another one than before.
    setFocusProxy(Row(0));
}

// The row in which the user is stays, also while a file is being chosen for it.
void TNqMultiFileEdit::RemoveEmptyRows()
{
    // It runs backwards, so that a deletion doesn't shift the rows still to come. The last row is
    // left out, as it is the empty one for the next name.
    for (int i = RowCount() - 2; i >= 0; --i)
        if (Row(i)->text().isEmpty() && Row(i) != window()->focusWidget())
            delete Row(i);
    CompleteRows();
}

void TNqMultiFileEdit::ReplaceRow(TNqFileNameEdit* row, const QStringList& files)
{
    const int index = m_rows->indexOf(row);
    // If this was the last row, textChanged has now put an empty one behind it. The other files go
    // in between: a, b and c in row 0 give a, b, c and the empty row. The list of files must not
    // be empty, which TakeFiles ensures.
    row->setText(files.constFirst());
    for (int i = 1; i < files.size(); ++i)
        InsertRow(index + i, files[i]);
    CompleteRows();
}

QStringList TNqMultiFileEdit::Files() const
{
    QStringList files;
    for (int i = 0; i < RowCount(); ++i)
        files += TrimWide(Row(i)->text());
    files.removeAll(QString());  // also one that the user is just entering anew
    return files;
}

void TNqMultiFileEdit::SetFiles(const QStringList& files)
{
    // Deleting a widget also takes it out of its layout, so the count falls and the loop ends.
    while (RowCount() > 0)
        delete Row(0);
    for (const QString& file : files)
        InsertRow(RowCount(), file);
    CompleteRows();
}

QStringList TNqMultiFileEdit::ExpandFiles() const
{
    // Names without a file add nothing here; ListMissingFiles tells them.
    QStringList files;
    for (const QString& name : Files())
        files += FilesOf(name);
    return files;
}

QStringList TNqMultiFileEdit::ListMissingFiles() const
{
    QStringList missing = Files();
    // A pattern that fits no file counts as missing too.
    missing.removeIf([](const QString& name) { return !FilesOf(name).isEmpty(); });
    return missing;
}

int TNqMultiFileEdit::FirstMissingFileIndex() const
{
    const QStringList missing = ListMissingFiles();
    // The index counts the names in Files(), without blank rows. With rows "", "a" and a missing
    // "b" it is 1, though "b" stands in row 2.
    return missing.isEmpty() ? -1 : int(Files().indexOf(missing.constFirst()));
}

bool TNqMultiFileEdit::HasNonSpreadsheetFile() const
{
    const QStringList files = ExpandFiles();
    // Only the extension counts, not the content. Missing files aren't looked at, and without any
    // files the answer is false.
    return !std::ranges::all_of(
        files, [](const QString& file) { return IsExcelExtension(QFileInfo(file).suffix()); });
}

void TNqMultiFileEdit::FocusFirstMissing()
{
    const QStringList missing = ListMissingFiles();
    for (int i = 0; i < RowCount() && !missing.isEmpty(); ++i) {
        // Trimmed as in Files(), else a name typed with a space behind it would not be found
        // again.
        if (TrimWide(Row(i)->text()) != missing.constFirst())
            continue;
        Row(i)->setFocus();
        Row(i)->selectAll();
        return;
    }
}

bool TNqMultiFileEdit::viewportEvent(QEvent* event)
{
    switch (event->type()) {
    case QEvent::DragEnter:
    case QEvent::DragMove:
    case QEvent::DragLeave:
    case QEvent::Drop:
        // Dropped files go to the empty last row, so they overwrite no name. Calling event()
        // directly reaches it although the row itself accepts no drops. Its OnFilesChosen then
        // makes the rows.
        return Row(RowCount() - 1)->event(event);
    default:
        return QScrollArea::viewportEvent(event);
    }
}

bool ValidateFileSelection(TNqMultiFileEdit& edit, bool needsFile, const TMessageReporter& reporter)
{
    if (needsFile && edit.Files().isEmpty()) {
        const QString message = "!!Bitte wählen Sie mindestens eine Datei aus!";
        edit.setFocus();
        if (reporter)
            reporter(TranslateText(message), 2, true);
        else
            ShowErrorMessage(message);
        return false;
    }
    // An empty selection gets here only if no file is needed. It has no missing names and passes.
    const QStringList missing = edit.ListMissingFiles();
    if (missing.isEmpty())
        return true;

    const QString message = "!!Datei nicht gefunden:";
    edit.FocusFirstMissing();
    if (!reporter) {
        ShowListMessageDialog(message, missing, TPromptKind::Error, PromptOk);
        return false;
    }
    // The reporter gets one highlighted error, and then a plain line for each missing name.
    reporter(TranslateText(message), 2, true);
    for (const QString& file : missing)
        reporter(file, 0, false);
    return false;
}
