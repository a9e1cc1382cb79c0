// TScannedText: the number that a scanner has typed in a line edit. It comes all at once, faster than anybody
// types.
#pragma once

#include "orders/item_reader.h"

#include <QObject>

class QLineEdit;

inline constexpr int slowestScanner = 30;  // milliseconds for each key; nobody types so fast

class TScannedText : public QObject
{
public:
    explicit TScannedText(QLineEdit& edit);  // which owns it

    TItemText Text() const;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QLineEdit& m_edit;
    QString m_before;
    QString m_typed;  // without a pause
    quint64 m_began = 0;
    quint64 m_lastKey = 0;
};
