#include "interface/forms/blind_typing.h"

#include "interface/forms/form.h"
#include "interface/forms/keys_ahead.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPushButton>
#include <algorithm>

bool IsQuestionOverEntry()
{
    const QList<TNqForm*>& forms = TNqForm::OpenModalForms();
    return !forms.isEmpty() && !TKeysAhead::IsEntry(forms.last()) &&
           std::ranges::any_of(forms, TKeysAhead::IsEntry);
}

bool TBlindTyping::Includes(const QKeyEvent& key)
{
    const bool isOverEntry = IsQuestionOverEntry();
    const quint32 timeToLookUp = isOverEntry ? 5000 : 2000;
    const auto time = quint32(key.timestamp());
    const bool isText = IsTyping(key);
    const QWidget* focused = QApplication::focusWidget();
    if (isText && !HasField(focused) && (isOverEntry || qobject_cast<const QPushButton*>(focused)))
        m_lastText = time;
    else if (isText || (key.key() >= Qt::Key_Left && key.key() <= Qt::Key_Down) ||
             key.key() == Qt::Key_Escape || time - m_lastText > timeToLookUp)
        End();
    return m_lastText != 0;
}
