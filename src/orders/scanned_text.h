// TScannedText: the number that a scanner has typed in a line edit. It comes all at once, faster than anybody
// types.
#pragma once

#include "orders/item_reader.h"

#include <QObject>
#include <functional>

class QKeyEvent;
class QLineEdit;

class TScannedText : public QObject
{
public:
    explicit TScannedText(QLineEdit& edit);  // which owns it

    TItemText Text() const;

    // Gets what was scanned with Enter or Tab behind it, wherever the cursor stood, and what the edit held
    // before. True when it wasn't meant for the edit, which then doesn't get that last key.
    std::function<bool(const QString& scanned, const QString& former)> OnScanned;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    bool IsScanned() const;
    void Add(const QKeyEvent& key);

    QLineEdit& m_edit;
    QString m_former;  // all of its text
    QString m_before;  // what stands before m_typed
    QString m_typed;   // without a pause
    quint64 m_began = 0;
    quint64 m_lastKey = 0;
};
