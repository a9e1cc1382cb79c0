// TNqElTreeInplaceAdvancedEdit: edits the text of a cell, beginning with the caret behind it. The grid takes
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

    QWidget* MakeControl(QWidget* parent) override;
    void EditorChosen() override;
    bool TakeValue() override { return m_plain->TakeValue(); }
    bool UsesKey(const QKeyEvent& key) const override { return m_plain->UsesKey(key); }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    TInplaceEditor m_plain;
    QLineEdit* m_edit = nullptr;
};
