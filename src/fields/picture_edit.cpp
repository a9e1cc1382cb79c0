/*
 * Builds a line edit with a trailing button that only emits ButtonClicked; its shortcut has widget
 * scope, so it needs the field's own focus.
 */
#include "fields/picture_edit.h"

#include "interface/style/named_pictures.h"

#include <QAction>

TNqPictureEdit::TNqPictureEdit(QWidget* parent) : QLineEdit(parent)
{
    auto* choose = new QAction(GetNamedPicture("imgSmallEdit"), "!!Zusatzgrafiken", this);
    choose->setShortcut(Qt::ALT | Qt::Key_Down);
    choose->setShortcutContext(Qt::WidgetShortcut);
    addAction(choose, TrailingPosition);
    connect(choose, &QAction::triggered, this, &TNqPictureEdit::ButtonClicked);
}
