#include "orders/scanned_text.h"

#include <QKeyEvent>
#include <QLineEdit>

TScannedText::TScannedText(QLineEdit& edit) : QObject(&edit), m_edit(edit) { edit.installEventFilter(this); }

TItemText TScannedText::Text() const
{
    constexpr qsizetype shortest = 3;  // two keys may be hit at once
    const QString text = m_edit.text();
    const bool isScanned =
        m_typed.size() >= shortest && m_lastKey - m_began <= quint64(slowestScanner * (m_typed.size() - 1));
    const bool standsThere = text == m_before + m_typed || text == m_typed;  // without its quantity
    return {.text = text.trimmed(),
            .scannedFrom = isScanned && standsThere ? (text.size() - m_typed.size()) : -1};
}

// The times are those of the keyboard: what is typed while a window opens comes all at once, too.
bool TScannedText::eventFilter(QObject* /*watched*/, QEvent* event)
{
    constexpr quint64 pause = 200;  // between a typed digit and a scanned number
    const auto* key = event->type() == QEvent::KeyPress ? static_cast<const QKeyEvent*>(event) : nullptr;
    if (!key || key->text().isEmpty() || !key->text().front().isPrint())
        return false;
    const QString before =
        m_edit.text().left(m_edit.hasSelectedText() ? m_edit.selectionStart() : m_edit.cursorPosition());
    if (key->timestamp() - m_lastKey > pause || before != m_before + m_typed) {
        m_before = before;
        m_typed.clear();
        m_began = key->timestamp();
    }
    m_typed += key->text();
    m_lastKey = key->timestamp();
    return false;
}
