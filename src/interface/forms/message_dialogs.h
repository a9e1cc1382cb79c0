// The message box, the input dialog and the file dialogs of the system. Texts may be "!!" texts.
#pragma once

#include "foundation/system/user_prompts.h"
#include "interface/forms/dialog_form.h"

#include <QMap>
#include <QStringList>
#include <functional>
#include <optional>

class QFileDialog;
class QLineEdit;
class NqException;

// The result is the modal result of the button that was pressed. When the default button is not among the
// buttons, the first of them is. Esc is "cancel", "OK" or the only button; with other buttons it does
// nothing.
int ShowMessageDialog(const QString& message, TPromptKind kind, TPromptButtons buttons,
                      TPromptButton defaultButton = PromptOk);
// The styles 0 to 5 are: OK; OK, cancel; abort, retry, ignore; yes, no, cancel; yes, no; retry, cancel.
int ShowMessageBox(const QString& message, TPromptKind kind, int style);
int ShowErrorMessage(const QString& message);
int ShowInfoMessage(const QString& message);
int ShowListMessageDialog(const QString& message, const QStringList& lines, TPromptKind kind,
                          TPromptButtons buttons, TPromptButton defaultButton = PromptOk);
// OK, which is the default, and a button with a caption of its own, which ends with ModalNo.
int ShowMessageWithExtraButton(const QString& message, const QString& extraCaption, TPromptKind kind);
bool AskToDiscardChanges(const QString& message, TPromptKind kind);  // else the user goes on editing
// What every window says of input that it couldn't store
QString DescribeUnstored(const NqException& error);
// False when storing fails, and the user goes on editing. Else it is done, or he has given the input up.
bool StoreOrDiscard(const std::function<void()>& store);
QString GetMessageTitle();
TPromptButton ButtonOfResult(int modalResult);

// The new value, when the user confirms.
std::optional<QString> ShowInputDialog(const QString& caption, const QString& prompt, const QString& value,
                                       bool isHtmlPrompt = false);

struct TFileRequest
{
    QString title = {};
    QString filter = {};    // text|pattern|text|pattern, a pattern being "*.a;*.b"
    QString folder = {};    // none: where the user was last with files of this kind
    QString fileName = {};  // with its folder, if that is another one
    QString defaultExtension = {};
    int filterIndex = 0;  // of the pair that is chosen at first
    // Asked every second, for a file on a medium that the user still has to insert: true chooses fileName.
    std::function<bool()> hasArrived = {};
};

// The path, when the user confirms. Saving asks before it replaces a file.
std::optional<QString> ShowFileDialog(const TFileRequest& request);
std::optional<QString> ShowSaveFileDialog(const TFileRequest& request, int* chosenFilter = nullptr);
std::optional<QString> ShowFolderDialog(const TFileRequest& request);
QStringList ShowFilesDialog(const TFileRequest& request);  // one or more; empty when the user cancels

// For a dialog of one's own: makes the file's folder when it is missing, and lets the dialog begin there.
void PrepareSaveDialog(QFileDialog& dialog, const QString& fileName);

// TMessageForm: the message box as a form.
class TMessageForm : public TDialogForm
{
    Q_OBJECT

public:
    TMessageForm(const QString& message, TPromptKind kind, TPromptButtons buttons,
                 TPromptButton defaultButton,
                 const QMap<TPromptButton, QString>& captions = {});  // that say more than "Yes"
};

// TFXmlError: what is wrong with a configuration file, to be read and copied.
class TFXmlError : public TDialogForm
{
    Q_OBJECT

public:
    TFXmlError(const QString& caption, const QString& errors);
};

// TInputForm: the input dialog as a form.
class TInputForm : public TDialogForm
{
    Q_OBJECT

public:
    TInputForm(const QString& caption, const QString& prompt, const QString& value, bool isHtmlPrompt);

    QString Value() const;

private:
    QLineEdit* m_value;
};
