/*
 * Collects the keys typed on a drop-down list or another editor without text, and chooses the
 * entry that begins with them. eventFilter hands the keys to Add, which extends both m_typed, all
 * since the last TakeOther, and m_search, the text to look up. Choose then marks what FindEntry
 * finds, or goes back to the entry from before the typing.
 */
#include "orders/typed_choice.h"

#include "foundation/text/numbers.h"
#include "interface/forms/typed_entries.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QComboBox>
#include <QKeyEvent>

TTypedChoice::TTypedChoice(QWidget& editor) : QObject(&editor), m_list(qobject_cast<QComboBox*>(&editor))
{
    editor.installEventFilter(this);
    if (m_list)
        m_list->view()->installEventFilter(this);  // gets the keys while the list is open
}

QString TTypedChoice::TakeOther()
{
    // Both texts are emptied in the same call, so Backspace can use it to drop what was typed.
    const QString typed = std::exchange(m_typed, {});
    return FindEntry(std::exchange(m_search, {})) < 0 ? typed : QString();
}

// In an open list, it is only marked until Enter.
int TTypedChoice::Current() const
{
    return m_list->view()->isVisible() ? m_list->view()->currentIndex().row() : m_list->currentIndex();
}

void TTypedChoice::Choose(int entry)
{
    if (m_list->view()->isVisible())
        m_list->view()->setCurrentIndex(m_list->model()->index(entry, m_list->modelColumn()));
    else
        m_list->setCurrentIndex(entry);
}

// A letter that comes again goes on to the next entry.
int TTypedChoice::FindEntry(const QString& text) const
{
    if (!m_list || m_list->count() == 0 || text.isEmpty())
        return -1;
    const int current = std::max(Current(), 0);
    // One letter starts behind the current entry: with 5 entries and the last one current, (4 + 1)
    // % 5 begins at 0. Longer text starts at the current entry, which stays chosen while it still
    // fits.
    const int first = text.size() == 1 ? (current + 1) % m_list->count() : current;
    const QModelIndexList found = m_list->model()->match(m_list->model()->index(first, 0), Qt::DisplayRole,
                                                         text, 1, Qt::MatchStartsWith | Qt::MatchWrap);
    return found.isEmpty() ? -1 : found.first().row();
}

bool TTypedChoice::eventFilter(QObject* /*watched*/, QEvent* event)
{
    if (event->type() != QEvent::KeyPress)
        return false;
    const auto& key = static_cast<const QKeyEvent&>(*event);
    const bool isBlankWithin = key.key() == Qt::Key_Space && !m_typed.isEmpty();
    if (key.key() == Qt::Key_Backspace)
        TakeOther();
    if (!IsTyping(key) && !isBlankWithin)
        return false;
    Add(key);
    if (m_list) {
        const int entry = FindEntry(m_search);
        Choose(entry < 0 ? m_chosenAtFirst : entry);
    }
    return true;
}

// A digit behind a pause goes on with a number, though an entry may begin with it.
void TTypedChoice::Add(const QKeyEvent& key)
{
    const quint64 pause = key.timestamp() - std::exchange(m_lastKey, key.timestamp());
    // After "12", which no entry begins with, a late "3" makes the search "123", even if an entry
    // begins with "3".
    const bool mayBeginAnew = FindEntry(m_search) >= 0 || !HasDigit(m_typed);
    if (pause > quint64(QApplication::keyboardInputInterval()) && mayBeginAnew && FindEntry(key.text()) >= 0)
        m_search.clear();
    if (m_typed.isEmpty() && m_list)
        m_chosenAtFirst = Current();
    m_typed += key.text();
    m_search += key.text();
}
