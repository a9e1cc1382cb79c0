// What can be done to the controls of a window: tab order, widths in a font, focus, repainting, properties by
// name. How they are made is told in form_building.h.
#pragma once

#include <QFont>
#include <QPoint>
#include <QWidget>

class QLineEdit;
class QTableView;

// The caption of a form without a trailing " - " and name of an existing file; of other controls, their text.
QString GetFormTitle(const QWidget* control);

// Rows from top to bottom, each from left to right, also within the controls. The first one is returned, for
// Qt may begin with another one.
QWidget* SortTabOrderByPosition(QWidget& parent);

int GetFontCharWidth(const QFont& font);  // of the letter "A"; widths are at least 1
int GetTextWidthInFont(const QFont& font, const QString& text);
int GetFontHeight(const QFont& font);

void PlaceOverPanel(const QWidget& panel, QWidget& control);  // top left corner on top left corner
void CenterControlHorizontally(QWidget& control);
inline bool IsControlShowing(const QWidget* control) { return control && control->isVisible(); }

void InvalidateControlTree(QWidget& control);  // to be painted soon
void UpdateComponentTree(QWidget& control);    // painted before this returns
void UpdateMainFormControls();

template <typename TControl>
TControl* FindParentControlOfClass(const QWidget* control)
{
    QWidget* parent = control->parentWidget();
    while (parent && !qobject_cast<TControl*>(parent))
        parent = parent->parentWidget();
    return qobject_cast<TControl*>(parent);
}

QPoint GetCursorPosSafe();  // on the screen

// For a button that stops long work: a key that was meant for the window before doesn't press it. Esc does.
void KeepFromLateKeys(QWidget& button);
void TrySetFocus(QWidget* control);  // unless it can't take it
void RestoreActiveControlFocus();    // to the control of the active window that has lost it

// The kept controls and their children stay as they are, and so do tabs: every page can be looked at.
void DisableControlsExcept(QWidget& parent, const QList<QWidget*>& kept);

// Properties are found by the names of the system (Caption, Hint …) or by Qt's, in any letter case.
// Nothing happens without a control or without such a property of this kind.
void SetStringPropertyByName(QObject* control, const QString& name, const QString& text);
void SetIntegerPropertyByName(QObject* control, const QString& name, int value);
void SetBooleanProperty(QObject* control, const QString& name, bool value);
int GetEnumPropertyOrdinal(const QObject* control, const QString& name);      // -1 when there is none
bool InheritsFromClassName(const QObject* object, const QString& className);  // QObject itself doesn't count

// A disabled edit shows no text.
void SetEditEnabled(QLineEdit& edit, bool enabled, const QString& text);
void SetEditEnabledWithDefault(QLineEdit& edit, bool enabled, const QString& text,
                               const QString& defaultText);

// The text as the user sees it: the line breaks and tabs that he has pasted are blanks. Those of a stored
// text stay until he edits it.
QString GetLineText(const QLineEdit& edit);

void TellBelow(QLineEdit& edit, const QString& text);  // translated, in a hint
// Tells the user when the edit can't hold all that he types or pastes. Qt drops the rest without a word.
void TellWhenFull(QLineEdit& edit);

// Removes what matches none of the patterns (see CharMatchesAnyPattern). The caret stays where it was in the
// rest.
void FilterEditChars(QLineEdit& edit, const QStringList& patterns);

void SetRowHeightFromFont(QTableView& grid);  // and that of its header
