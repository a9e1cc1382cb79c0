// TNqFileNameEdit and TNqMultiFileEdit: edits for the names of files and folders. Names can be typed, chosen
// in a dialog, or dropped as files.
#pragma once

#include "interface/forms/message_dialogs.h"

#include <QDragEnterEvent>
#include <QLineEdit>
#include <QScrollArea>
#include <QVBoxLayout>
#include <functional>

class QMimeData;

enum class TFileEditKind
{
    Open,
    Save,
    Folder
};

// TNqFileNameEdit: one name, and a button for the dialog.
class TNqFileNameEdit : public QLineEdit
{
    Q_OBJECT

public:
    explicit TNqFileNameEdit(TFileEditKind kind = TFileEditKind::Open, QWidget* parent = nullptr);

    TFileRequest request;  // for the dialog, which begins at the name in the edit if there is one
    // With this, several files can be chosen or dropped at once, and it gets them in place of the edit.
    std::function<void(const QStringList& files)> OnFilesChosen;

    void Browse();

    bool event(QEvent* event) override;  // a host may hand on what was dropped beside the edit

signals:
    void OnBeforeDialogExecute();  // the request may still be changed
    void OnAfterDialogExecute();   // also when the user has cancelled

protected:
    void dragEnterEvent(QDragEnterEvent* event) override { dragMoveEvent(event); }
    void dragMoveEvent(QDragMoveEvent* event) override;
    void dropEvent(QDropEvent* event) override;

private:
    QStringList AskForFiles() const;
    QStringList FilesIn(const QMimeData& dropped) const;
    void TakeFiles(const QStringList& files);

    TFileEditKind m_kind;
    QAction* m_browse;
};

// TNqMultiFileEdit: a row for each file, and an empty one for the next. A name may hold "*" and "?"; it then
// stands for all files that it fits.
class TNqMultiFileEdit : public QScrollArea
{
    Q_OBJECT

public:
    explicit TNqMultiFileEdit(QWidget* parent = nullptr);

    TFileRequest request;  // for the dialogs of all rows

    QStringList Files() const;
    void SetFiles(const QStringList& files);

    QStringList ExpandFiles() const;  // the files that exist, with their full paths
    QStringList ListMissingFiles() const;
    int FirstMissingFileIndex() const;  // -1 when none is missing
    bool AllFilesExist() const { return FirstMissingFileIndex() < 0; }
    bool HasNonSpreadsheetFile() const;
    void FocusFirstMissing();

protected:
    bool viewportEvent(QEvent* event) override;

private:
    int RowCount() const { return m_rows->count(); }
    TNqFileNameEdit* Row(int index) const;
    void InsertRow(int index, const QString& file);
    void CompleteRows();  // an empty one at the end
    void RemoveEmptyRows();
    void ReplaceRow(TNqFileNameEdit* row, const QStringList& files);

    QVBoxLayout* m_rows;
};

// Takes a message for a log. Kind 2 is an error, and 0 a line that belongs to it.
using TMessageReporter = std::function<void(const QString& text, int kind, bool isHighlighted)>;

// Whether all files exist. What is wrong goes to the reporter, or without one to the user.
bool ValidateFileSelection(TNqMultiFileEdit& edit, bool needsFile, const TMessageReporter& reporter = {});
