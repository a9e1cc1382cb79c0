#include "interface/forms/message_dialogs.h"

#include "foundation/containers/string_lists.h"
#include "foundation/files/moved_home.h"
#include "foundation/files/paths.h"
#include "foundation/files/special_folders.h"
#include "foundation/system/errors.h"
#include "foundation/system/registry.h"
#include "foundation/text/translation.h"
#include "interface/edits/value_clicks.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/foreign_call.h"
#include "interface/forms/waiting.h"
#include "interface/style/looks.h"

#include <QAction>
#include <QApplication>
#include <QBoxLayout>
#include <QEventLoop>
#include <QFileDialog>
#include <QFileSystemModel>
#include <QHeaderView>
#include <QLineEdit>
#include <QPushButton>
#include <QRegularExpression>
#include <QScreen>
#include <QShortcut>
#include <QStyle>
#include <QTimer>
#include <QUrl>
#include <algorithm>

using namespace std::chrono_literals;

namespace {

struct TMessageButton
{
    TPromptButton button;
    QString caption;
    int result;
};

// In the order in which they stand in a box, but for "cancel" and the default one. There is no button for
// help, as no box has a page of its own there.
const std::vector<TMessageButton>& MessageButtons()
{
    static const std::vector<TMessageButton> buttons = {
        {PromptYes, "!!&Ja", ModalYes},
        {PromptNo, "!!&Nein", ModalNo},
        {PromptOk, "!!OK", ModalOk},
        {PromptCancel, "!!Abbrechen", ModalCancel},
        {PromptAbort, "!!&Abbruch", ModalAbort},
        {PromptRetry, "!!&Wiederholen", ModalRetry},
        {PromptIgnore, "!!&Ignorieren", ModalIgnore},
        {PromptAll, "!!&Alle", ModalAll},
        {PromptNoToAll, "!!&Alle Nein", ModalNoToAll},
        {PromptYesToAll, "!!A&lle Ja", ModalYesToAll},
    };
    return buttons;
}

QIcon PictureOf(TPromptKind kind)
{
    constexpr QStyle::StandardPixmap signs[] = {QStyle::SP_MessageBoxWarning, QStyle::SP_MessageBoxCritical,
                                                QStyle::SP_MessageBoxInformation,
                                                QStyle::SP_MessageBoxQuestion};
    return kind == TPromptKind::Custom ? QApplication::windowIcon()
                                       : QApplication::style()->standardIcon(signs[int(kind)]);
}

// From text|*.a;*.b|text|*.* to the list that Qt wants. Some texts tell their patterns themselves.
QStringList NameFilters(const QString& filter)
{
    static const QRegularExpression ownPatterns(" *\\([^()]*\\*[^()]*\\) *$");
    const QStringList parts = SplitText(TranslateText(filter), "|");
    QStringList filters;
    for (qsizetype i = 0; i + 1 < parts.size(); i += 2) {
        const QString patterns = QString(parts[i + 1]).replace(u';', u' ').replace("*.*", "*");
        filters += QString(parts[i]).remove(ownPatterns) + " (" + patterns + ')';
    }
    return filters;
}

// "Order 02/01/2027" is a name, and no folder "Order 02". Folders that are there may stand before a name.
QString WithoutNewFolders(const QString& name, const QString& folder)
{
    if (!name.startsWith(folder + u'/'))
        return name;
    QString known = QFileInfo(name).path();
    while (!QFileInfo(known).isDir())
        known = QFileInfo(known).path();
    return known + u'/' + name.mid(known.size() + 1).replace(u'/', u'_');
}

// A name with another ending gets the right one as well, if there is only one kind of file: "a.png" becomes
// "a.png.tif". Otherwise the user may choose his own, but that of "Order 28.12.2026" is none.
class TFileDialog : public QFileDialog
{
public:
    using QFileDialog::QFileDialog;

    QString suggestedName;

protected:
    void accept() override
    {
        if (!isVisible())  // a button that was pressed by its letter clicks a moment later
            return;
        const QString typed = selectedFiles().value(0);
        QString name = typed;
        const QString patterns = nameFilters().size() == 1 ? nameFilters().first() : QString();
        const bool isSaved = acceptMode() == AcceptSave && !name.isEmpty() && !QFileInfo(name).isDir();
        const bool isOneKind = patterns.endsWith("(*." + defaultSuffix() + u')', Qt::CaseInsensitive);
        static const QRegularExpression anyEnding("\\.[a-z]\\w{0,4}$",
                                                  QRegularExpression::CaseInsensitiveOption);
        if (isSaved)
            name = WithoutNewFolders(name, directory().path());
        if (isSaved && !defaultSuffix().isEmpty() && (isOneKind || !name.contains(anyEnding)) &&
            !name.endsWith(u'.' + defaultSuffix(), Qt::CaseInsensitive))
            name += u'.' + defaultSuffix();
        // A file whose name differs in capitals alone would be replaced, so the question has to be about
        // that.
        if (isSaved)
            name = ToDiskPath(name);
        if (name != typed) {
            if (focusWidget())
                focusWidget()->clearFocus();  // Qt leaves alone what is being typed
            selectFile(name);
        }
        QFileDialog::accept();
        if (auto* edit = findChild<QLineEdit*>("fileNameEdit"); edit && isVisible()) {
            if (acceptMode() == AcceptSave && QFileInfo(typed).isDir()) {  // it is open now
                edit->clearFocus();
                selectFile(suggestedName);
                edit->selectAll();
            }
            edit->setFocus();  // he doesn't want to replace the file, and types another name
        }
    }
};

// The dialog's thread may be waiting for a dead network drive in the folder that was shown, and the
// destructor for the thread. So the dialog goes when the thread has read another folder, which nobody else
// opens.
void DeleteFileDialog(TFileDialog* dialog)
{
    // Its list would open when the folder of a quickly typed name has been read, and keep the keyboard.
    for (auto* edit : dialog->findChildren<QLineEdit*>())
        edit->setCompleter(nullptr);
    auto* files = dialog->findChild<QFileSystemModel*>();
    if (!files) {
        delete dialog;
        return;
    }
    dialog->setDirectory(GetPersonalFolder());  // Qt lets the next dialog begin with it
    const QString folder = "/proc/self/task";
    QEventLoop wait;
    QObject::connect(dialog, &QObject::destroyed, &wait, &QEventLoop::quit);
    QTimer::singleShot(200ms, &wait, &QEventLoop::quit);
    QObject::connect(files, &QFileSystemModel::directoryLoaded, dialog, [=](const QString& loaded) {
        if (loaded == folder)
            dialog->deleteLater();
    });
    files->setRootPath(folder);
    wait.exec(QEventLoop::ExcludeUserInputEvents);
}

// Qt's own dialog would delete a folder with all that is in it, past the wastebasket: by the key that clears
// the name a moment later.
void ForbidDeleting(QFileDialog& dialog)
{
    if (auto* remove = dialog.findChild<QAction*>("qt_delete_action"))
        remove->setVisible(false);
    for (auto* shortcut : dialog.findChildren<QShortcut*>())
        if (shortcut->key() == QKeySequence(QKeySequence::Delete))
            shortcut->setEnabled(false);
}

// Qt's own list has neither the documents and downloads nor what is plugged in, and keeps what has gone.
QList<QUrl> PlacesBeside(const QList<QUrl>& listed)
{
    const QStringList media = GetMediaFolders();
    QStringList folders = {GetPersonalFolder()};
    if (const QString downloads = GetDownloadFolder(); QFileInfo::exists(downloads))
        folders += downloads;
    for (const QString& place : media)
        for (const QString& name : ListFolder(place, "*", QDir::Dirs | QDir::NoDotAndDotDot))
            folders += place + u'/' + name;
    QList<QUrl> places = listed;
    places.removeIf([&](const QUrl& url) {
        return std::ranges::any_of(
            media, [&](const QString& place) { return url.toLocalFile().startsWith(place + u'/'); });
    });
    for (const QString& folder : folders)
        if (const QUrl url = QUrl::fromLocalFile(folder); !places.contains(url))
            places += url;
    return places;
}

const QString lastFoldersPath = "SOFTWARE\\Tellmar\\Viewer\\Folders";

// Order lists lie elsewhere than pictures. The first pattern of the filter tells them apart.
QString KindOfFiles(const TFileRequest& request)
{
    return SplitText(request.filter, "|").value(1).section(u';', 0, 0);
}

QString ReadLastFolder(const QString& kind)
{
    const QString noted = ReadRegistryStringDefault(TRegistryRoot::CurrentUser, lastFoldersPath, kind, {});
    const QString folder = FindFileIgnoringCase(InPresentHome(noted));
    return folder.isEmpty() ? GetPersonalFolder() : folder;  // Qt would begin among the program's files
}

void NoteLastFolder(const QString& kind, const QString& chosen)
{
    const QFileInfo file(chosen);
    WriteRegistryValue(TRegistryRoot::CurrentUser, lastFoldersPath, kind,
                       file.isDir() ? chosen : file.path());
}

QStringList RunFileDialog(const TFileRequest& request, QFileDialog::FileMode mode,
                          int* chosenFilter = nullptr)
{
    const QString kind = KindOfFiles(request);
    const QString file = ToDiskPath(request.fileName);
    const QString folderOfFile = ExtractPathUpToDelimiter(file, "/");
    const QString folder =
        QFileInfo::exists(folderOfFile) ? folderOfFile : FindFileIgnoringCase(request.folder);
    std::optional<TForeignCall> wayBack;  // as from every modal form; it ends when the dialog is deleted
    const std::unique_ptr<TFileDialog, decltype(&DeleteFileDialog)> owned(
        new TFileDialog(nullptr, TranslateText(request.title),
                        folder.isEmpty() ? ReadLastFolder(kind) : folder),
        &DeleteFileDialog);
    TFileDialog& dialog = *owned;
    // A desktop's own dialog would ask about the name as it was typed. The file with its ending would then be
    // replaced without a question.
    dialog.setOption(QFileDialog::DontUseNativeDialog, mode == QFileDialog::AnyFile);
    dialog.setAcceptMode(mode == QFileDialog::AnyFile ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
    dialog.setFileMode(mode);
    dialog.setSidebarUrls(PlacesBeside(dialog.sidebarUrls()));
    if (!request.filter.isEmpty())
        dialog.setNameFilters(NameFilters(request.filter));
    dialog.selectNameFilter(dialog.nameFilters().value(request.filterIndex));
    dialog.setDefaultSuffix(request.defaultExtension);
    dialog.suggestedName = file.mid(folderOfFile.size());
    dialog.selectFile(dialog.suggestedName);
    ForbidDeleting(dialog);
    const QSize frame(Scaled(8), Scaled(32));
    dialog.resize(dialog.size()
                      .expandedTo({Scaled(760), Scaled(520)})
                      .boundedTo(dialog.screen()->availableSize() - frame));
    if (auto* columns = dialog.findChild<QHeaderView*>()) {  // Qt's own dialog cuts sizes and dates short
        columns->setSectionResizeMode(QHeaderView::ResizeToContents);
        columns->setSectionResizeMode(0, QHeaderView::Stretch);
    }
    constexpr int hasArrived = QDialog::Accepted + 1;
    QTimer arrival;
    QObject::connect(&arrival, &QTimer::timeout, &dialog, [&] {
        if (request.hasArrived())
            static_cast<QDialog&>(dialog).done(hasArrived);
    });
    if (request.hasArrived)
        arrival.start(1s);
    TNqForm::StackAboveActiveWindow(dialog);
    QObject::connect(&dialog, &QDialog::finished, &arrival, [&] { wayBack.emplace(); });
    const int result = dialog.exec();
    if (result == hasArrived)
        return {file};
    if (result != QDialog::Accepted)
        return {};
    if (chosenFilter)
        *chosenFilter = int(dialog.nameFilters().indexOf(dialog.selectedNameFilter()));
    const QStringList files = dialog.selectedFiles();
    NoteLastFolder(kind, files.constFirst());
    return files;
}

std::optional<QString> First(const QStringList& files)
{
    return files.isEmpty() ? std::nullopt : std::optional(files.constFirst());
}

}  // namespace

int ShowMessageDialog(const QString& message, TPromptKind kind, TPromptButtons buttons,
                      TPromptButton defaultButton)
{
    const int result = TMessageForm(message, kind, buttons, defaultButton).ShowModal();
    PaintUncoveredWindows();
    return result;
}

int ShowMessageBox(const QString& message, TPromptKind kind, int style)
{
    static const std::vector<TPromptButtons> styles = {
        PromptOk,
        PromptOk | PromptCancel,
        PromptAbort | PromptRetry | PromptIgnore,
        PromptYes | PromptNo | PromptCancel,
        PromptYes | PromptNo,
        PromptRetry | PromptCancel,
    };
    return ShowMessageDialog(message, kind, styles.at(style));
}

int ShowErrorMessage(const QString& message)
{
    return ShowMessageDialog(message, TPromptKind::Error, PromptOk);
}

int ShowInfoMessage(const QString& message)
{
    return ShowMessageDialog(message, TPromptKind::Information, PromptOk);
}

int ShowListMessageDialog(const QString& message, const QStringList& lines, TPromptKind kind,
                          TPromptButtons buttons, TPromptButton defaultButton)
{
    const QString text = TranslateText(message) + "\r\n\r\n" + JoinWideLines(lines);
    return ShowMessageDialog(text, kind, buttons, defaultButton);
}

int ShowMessageWithExtraButton(const QString& message, const QString& extraCaption, TPromptKind kind)
{
    return TMessageForm(message, kind, PromptNo | PromptOk, PromptOk, {{PromptNo, extraCaption}}).ShowModal();
}

bool AskToDiscardChanges(const QString& message, TPromptKind kind)
{
    return TMessageForm(message, kind, PromptNo | PromptOk, PromptOk,
                        {{PromptNo, "!!Änderungen verwerfen"}, {PromptOk, "!!Weiter bearbeiten"}})
               .ShowModal() == ModalNo;
}

QString DescribeUnstored(const NqException& error)
{
    return TranslateText("!!Ihre Eingaben sind noch nicht gespeichert.") + u'\n' +
           TranslateText(error.Text());
}

bool StoreOrDiscard(const std::function<void()>& store)
{
    try {
        store();
        return true;
    } catch (const NqException& error) {
        return AskToDiscardChanges(DescribeUnstored(error), TPromptKind::Error);
    }
}

QString GetMessageTitle()
{
    return TNqForm::MainForm() ? GetFormTitle(TNqForm::MainForm()) : QApplication::applicationDisplayName();
}

TPromptButton ButtonOfResult(int modalResult)
{
    for (const TMessageButton& button : MessageButtons())
        if (button.result == modalResult)
            return button.button;
    return PromptCancel;
}

std::optional<QString> ShowInputDialog(const QString& caption, const QString& prompt, const QString& value,
                                       bool isHtmlPrompt)
{
    TInputForm form(caption, prompt, value, isHtmlPrompt);
    if (form.ShowModal() != ModalOk)
        return std::nullopt;
    return form.Value();
}

std::optional<QString> ShowFileDialog(const TFileRequest& request)
{
    return First(RunFileDialog(request, QFileDialog::ExistingFile));
}

std::optional<QString> ShowSaveFileDialog(const TFileRequest& request, int* chosenFilter)
{
    return First(RunFileDialog(request, QFileDialog::AnyFile, chosenFilter));
}

std::optional<QString> ShowFolderDialog(const TFileRequest& request)
{
    return First(RunFileDialog(request, QFileDialog::Directory));
}

QStringList ShowFilesDialog(const TFileRequest& request)
{
    return RunFileDialog(request, QFileDialog::ExistingFiles);
}

void PrepareSaveDialog(QFileDialog& dialog, const QString& fileName)
{
    const QString folder = ToDiskPath(ExcludeTrailingSlash(ExtractPathUpToDelimiter(fileName, "/\\")));
    if (!folder.isEmpty())
        QDir().mkpath(folder);
    dialog.setWindowTitle(TranslateText("!!Speichern unter"));
    dialog.setDirectory(folder);
}

TMessageForm::TMessageForm(const QString& message, TPromptKind kind, TPromptButtons buttons,
                           TPromptButton defaultButton, const QMap<TPromptButton, QString>& captions)
    : TDialogForm(GetMessageTitle())
{
    SetPicture(PictureOf(kind));
    SetText(message);
    int resultOfClosing = ModalNone;
    QPushButton* chosen = nullptr;
    for (const TMessageButton& button : MessageButtons()) {
        if (!buttons.testFlag(button.button))
            continue;
        QPushButton* added = AddButton(captions.value(button.button, button.caption), button.result);
        if (!chosen || button.button == defaultButton)
            chosen = added;
        const bool isNoToOneQuestion = button.button == PromptNo && buttons == (PromptYes | PromptNo);
        if (button.button == buttons || button.button == PromptOk || button.button == PromptCancel ||
            isNoToOneQuestion)
            resultOfClosing = button.result;
    }
    SetMainStep(*chosen);
    chosen->setFocus();
    SetResultOfClosing(resultOfClosing);
}

TFXmlError::TFXmlError(const QString& caption, const QString& errors) : TDialogForm(caption)
{
    SetText(errors);
    QPushButton* closing = AddButton("!!Schließen", ModalCancel);
    SetMainStep(*closing);
    closing->setFocus();
}

TInputForm::TInputForm(const QString& caption, const QString& prompt, const QString& value, bool isHtmlPrompt)
    : TDialogForm(caption),
      m_value(new QLineEdit(value))
{
    SetText(prompt, isHtmlPrompt);
    m_value->setMinimumWidth(fontMetrics().averageCharWidth() * 50);
    m_value->selectAll();
    new TValueClicks(*m_value);
    Fields()->addWidget(m_value);
    m_value->setFocus();
    AddOkAndCancel();
}

QString TInputForm::Value() const { return m_value->text(); }
