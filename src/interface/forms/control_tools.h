// What forms need around their controls: tab order, widths in a font, focus, repainting, a message meanwhile.
#pragma once

#include <QFont>
#include <QPoint>
#include <QWidget>
#include <memory>

class TNqForm;

// The caption of a form without a trailing " - " and name of an existing file; of other controls, their text.
QString GetFormTitle(const QWidget* control);

// Rows from top to bottom, each from left to right, also within the controls.
void SortTabOrderByPosition(QWidget& parent);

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

void TrySetFocus(QWidget* control);  // unless it can't take it
void RestoreActiveControlFocus();    // to the control of the active window that has lost it

// The kept controls and their children stay as they are, and so do tabs: every page can be looked at.
void DisableControlsExcept(QWidget& parent, const QList<QWidget*>& kept);

// Shows the window and lets it paint itself, for work that lets no messages through.
void ShowAtOnce(QWidget& window);

// A message in a small window on top of all others. A control that needs a window to work in gets it there,
// below the message.
std::unique_ptr<TNqForm> CreateHostMessageForm(const QString& message, bool show, QWidget* hosted = nullptr);

void ProcessMessagesAndIdle();
