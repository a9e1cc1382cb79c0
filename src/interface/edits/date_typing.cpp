/*
 * Swallows a separator when the digit before it has already moved the date edit on to the next
 * section. The filter notes the section that each digit goes to, and compares it with the current
 * one at the next key. The edit owns the filter as its child.
 */
#include "interface/edits/date_typing.h"

#include <QDateTimeEdit>
#include <QKeyEvent>
#include <QLineEdit>

namespace {

class TSeparatorFilter : public QObject
{
public:
    explicit TSeparatorFilter(QDateTimeEdit& edit) : QObject(&edit), m_edit(edit)
    {
        edit.installEventFilter(this);
    }

    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() != QEvent::KeyPress)
            return false;
        const auto& key = static_cast<const QKeyEvent&>(*event);
        if (key.key() == Qt::Key_Shift)  // some keyboards need it for "/"
            return false;
        const QString typed = key.text();
        const int section = m_edit.currentSectionIndex();
        const int sectionOfDigit = std::exchange(m_sectionOfDigit, -1);
        // With "28." the 8 went to section 0 and Qt is now in section 1, so the dot is dropped.
        // With "2." the section is still 0, and Qt gets the dot.
        if (typed.size() != 1 || !typed[0].isDigit())
            return sectionOfDigit >= 0 && sectionOfDigit != section && typed.size() == 1 &&
                   typed[0].isPunct() && m_edit.displayFormat().contains(typed);
        const auto* text = m_edit.findChild<QLineEdit*>();
        const bool isAnew = text && text->selectedText() == text->text();
        if (isAnew)
            m_edit.setSelectedSection(m_edit.sectionAt(0));
        m_sectionOfDigit = isAnew ? 0 : section;
        return false;
    }

private:
    QDateTimeEdit& m_edit;
    int m_sectionOfDigit = -1;  // that the last key has typed into
};

}  // namespace

void AcceptTypedSeparators(QDateTimeEdit& edit) { new TSeparatorFilter(edit); }
