// What every form is built of: layouts that fill their widget, named controls, buttons and commands.
// Dialogs begin with TDialogLayout.
#pragma once

#include <QAction>
#include <QIcon>
#include <QLayout>
#include <QPushButton>

constexpr int styleSpacing = -1;  // the spaces that the style puts between controls

// Without margins, and without spaces unless they are given.
template <typename TLayout>
TLayout* MakeTightLayout(QWidget* parent = nullptr, int spacing = 0)
{
    auto* layout = new TLayout(parent);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(spacing);
    return layout;
}

// A control's name is public: plug-ins, the translation of windows and the tests find it by that.
template <typename TObject>
TObject* Named(const QString& name, TObject* object)
{
    object->setObjectName(name);
    return object;
}

inline QPushButton* MakeButton(const QString& name, const QString& caption, const QIcon& picture = {})
{
    return Named(name, new QPushButton(picture, caption));
}

// The slot is a member of the receiver or a function.
template <typename TReceiver, typename TSlot>
QPushButton* MakeButton(const QString& name, const QString& caption, TReceiver* receiver, TSlot slot)
{
    QPushButton* button = MakeButton(name, caption);
    QObject::connect(button, &QPushButton::clicked, receiver, std::move(slot));
    return button;
}

// An action at the end of a menu, of a bar, or of a window that has no control for it.
template <typename TReceiver, typename TSlot>
QAction* AddCommand(QWidget& place, const QString& name, const QIcon& picture, const QString& caption,
                    TReceiver* receiver, TSlot slot, const QKeySequence& shortcut = {})
{
    QAction* action = Named(name, place.addAction(picture, caption));
    action->setShortcut(shortcut);
    QObject::connect(action, &QAction::triggered, receiver, std::move(slot));
    return action;
}

template <typename TReceiver, typename TSlot>
QAction* AddCommand(QWidget& place, const QString& name, const QString& caption, TReceiver* receiver,
                    TSlot slot, const QKeySequence& shortcut = {})
{
    return AddCommand(place, name, QIcon(), caption, receiver, std::move(slot), shortcut);
}
