// TNqGridEditing: runs the editor of the cell that the user is changing. Only the grid uses it.
#pragma once

#include "interface/grid/string_grid.h"

#include <QPointer>

class QAbstractItemDelegate;

class TNqGridEditing : public QObject
{
    Q_OBJECT

public:
    explicit TNqGridEditing(TNqStringGrid& grid);

    bool IsOn() const { return m_editor && m_control; }
    bool CanOpen(TNqGridItem& item, int column);  // not for a check box
    bool Finish();                                // takes the value; false when it was refused
    void Leave();                                 // the same, but a value that is refused is lost
    void Cancel();
    void TurnCheckBox(TNqGridItem& item, int column);

protected:
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    class TDelegate;

    TInplaceEditor EditorOf(TNqGridItem& item, int column);
    QWidget* Open(QWidget* parent, TNqGridItem& item, int column);
    bool HandleKey(const QKeyEvent& key);

    TNqStringGrid& m_grid;
    QAbstractItemDelegate* m_delegate;
    TInplaceEditor m_editor;
    QPointer<QWidget> m_control;
    bool m_isChosen = false;
};
