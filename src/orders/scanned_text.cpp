#include "orders/scanned_text.h"

#include "interface/forms/control_tools.h"
#include "interface/style/enter_key.h"

#include <QKeyEvent>
#include <QLineEdit>

static constexpr quint64 shortestPause = 200;  // between a typed digit and a scanned number, in milliseconds

TScannedText::TScannedText(QLineEdit& edit) : QObject(&edit), m_edit(edit) { edit.installEventFilter(this); }

TItemText TScannedText::Text() const
{
    const QString text = m_edit.text();
    const bool standsThere = text == m_before + m_typed || text == m_typed;  // without its quantity
    return {.text = text.trimmed(),
            .scannedFrom = IsScanned() && standsThere ? (text.size() - m_typed.size()) : -1};
}

// The times are those of the keyboard: what is typed while a window opens comes all at once, too.
bool TScannedText::IsScanned() const
{
    constexpr qsizetype shortest = 3;  // two keys may be hit at once
    constexpr int slowest = 30;        // milliseconds for each key; nobody types so fast
    return m_typed.size() >= shortest && m_lastKey - m_began <= quint64(slowest * (m_typed.size() - 1));
}

bool TScannedText::eventFilter(QObject* /*watched*/, QEvent* event)
{
    const auto* key = event->type() == QEvent::KeyPress ? static_cast<const QKeyEvent*>(event) : nullptr;
    if (key && (IsEnter(key->key()) || key->key() == Qt::Key_Tab))
        return OnScanned && IsScanned() && key->timestamp() - m_lastKey <= shortestPause &&
               OnScanned(m_typed, m_former);
    if (key && !key->text().isEmpty() && key->text().front().isPrint())
        Add(*key);
    return false;
}

void TScannedText::Add(const QKeyEvent& key)
{
    const QString text = m_edit.text();
    const QString before =
        text.left(m_edit.hasSelectedText() ? m_edit.selectionStart() : m_edit.cursorPosition());
    const QString expected = m_before + m_typed;
    const bool takesNoMore = m_edit.isReadOnly() || text.size() >= m_edit.maxLength();
    const bool goesOn = before == expected || (takesNoMore && expected.startsWith(before));
    if (key.timestamp() - m_lastKey > shortestPause || !goesOn) {
        m_former = GetLineText(m_edit);
        m_before = before;
        m_typed.clear();
        m_began = key.timestamp();
    }
    m_typed += key.text();
    m_lastKey = key.timestamp();
}
