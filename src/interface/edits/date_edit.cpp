#include "interface/edits/date_edit.h"

#include "foundation/text/dates.h"

#include <QKeyEvent>
#include <QLineEdit>

TNqDateEdit::TNqDateEdit(QWidget* parent) : QDateTimeEdit(parent)
{
    setCalendarPopup(true);
    setDisplayFormat(LocalDateFormat(QLocale()));
}

// After "28", Qt goes on to the month by itself. The dot that is typed next would skip that.
void TNqDateEdit::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Shift)  // which "/" needs on some keyboards
        return;
    const QString typed = event->text();
    const Section typedBefore = std::exchange(m_typedSection, NoSection);
    const bool isSeparator = !typed.isEmpty() && typed[0].isPrint() && !typed[0].isLetterOrNumber();
    if (isSeparator && typedBefore != NoSection && typedBefore != currentSection())
        return;
    if (!typed.isEmpty() && typed[0].isDigit()) {
        if (lineEdit()->selectedText() == text())
            setSelectedSection(sectionAt(0));
        m_typedSection = currentSection();
    }
    QDateTimeEdit::keyPressEvent(event);
}
