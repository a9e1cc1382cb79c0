// TNqElTreeInplaceAdvancedEdit: edits the text of a cell, and tells of the keys that end it. The grid takes
// the value when the user leaves the cell, drops it at Esc, and moves on with the arrow keys and Tab.
#pragma once

#include "interface/edits/inplace_editor.h"

#include <QObject>

class QLineEdit;

class TNqElTreeInplaceAdvancedEdit : public QObject, public TNqTreeInplaceEditor
{
public:
    using TTake = std::function<bool(const QString& text)>;  // false refuses the text
    TNqElTreeInplaceAdvancedEdit(const QString& text, const TTake& take);

    // In place of the move to another cell. They come when the value is taken and the editor has closed.
    std::function<void()> OnEnterKey;
    std::function<void()> OnUpKey;
    std::function<void()> OnDownKey;
    std::function<void()> OnEscapeKey;  // only where there is no change to drop
    // Navigation mode: in place of all moves, with the columns and rows to go, by Tab or by pages.
    std::function<void(int dx, int dy, bool tab, bool page)> OnNavigate;
    std::function<void(QKeyEvent& key)> OnEditKeyUp;

    QWidget* MakeControl(QWidget* parent) override;
    void EditorChosen() override;
    bool TakeValue() override { return m_plain->TakeValue(); }
    bool UsesKey(const QKeyEvent& key) const override { return m_plain->UsesKey(key); }

    bool Navigate(int dx, int dy, bool tab, bool page);  // false: the value is refused, or the mode is off
    void RevertAndCancel();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    bool LeaveAndTell(const std::function<void()>& tell);
    bool HandleNavigationKey(const QKeyEvent& press);

    QString m_startText;
    TInplaceEditor m_plain;
    QLineEdit* m_edit = nullptr;
};
