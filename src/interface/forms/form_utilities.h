// Small helpers that forms share: the wait cursor, properties by name, edits, the save dialog.
#pragma once

#include <QStringList>

class QFileDialog;
class QLineEdit;
class QObject;
class QTableView;

// TWaitCursorHelperObject: another mouse cursor over all windows, as long as it lives.
class [[nodiscard]] TWaitCursorHelperObject
{
public:
    explicit TWaitCursorHelperObject(Qt::CursorShape cursor);
    ~TWaitCursorHelperObject();
    Q_DISABLE_COPY_MOVE(TWaitCursorHelperObject)
};

inline TWaitCursorHelperObject CreateWaitCursor(Qt::CursorShape cursor = Qt::WaitCursor)
{
    return TWaitCursorHelperObject(cursor);
}

// Opens a file or an address with the desktop's program for it. False when either is missing.
bool OpenWithShell(const QString& fileOrAddress);

// Properties are found by the names that plug-ins and settings use (Caption, Hint …) or by Qt's, in any
// letter case. Nothing happens without a control or without such a property of this kind.
void SetStringPropertyByName(QObject* control, const QString& name, const QString& text);
void SetIntegerPropertyByName(QObject* control, const QString& name, int value);
void SetBooleanProperty(QObject* control, const QString& name, bool value);
int GetEnumPropertyOrdinal(const QObject* control, const QString& name);      // -1 when there is none
bool InheritsFromClassName(const QObject* object, const QString& className);  // QObject itself doesn't count

// A disabled edit shows no text.
void SetEditEnabled(QLineEdit& edit, bool enabled, const QString& text);
void SetEditEnabledWithDefault(QLineEdit& edit, bool enabled, const QString& text,
                               const QString& defaultText);

// Removes what matches none of the patterns (see CharMatchesAnyPattern). The caret stays where it was in the
// rest.
void FilterEditChars(QLineEdit& edit, const QStringList& patterns);

// Makes the file's folder when it is missing, and lets the dialog begin there.
void PrepareSaveDialog(QFileDialog& dialog, const QString& fileName);

void SetRowHeightFromFont(QTableView& grid);  // and that of its header
