// TTypedChoice: what is typed on an editor that has no field for text, such as a drop-down list. It chooses
// the entry that begins with it. Other text changes nothing: it may be the next part's number.
#pragma once

#include <QObject>

class QComboBox;
class QKeyEvent;
class QWidget;

class TTypedChoice : public QObject
{
public:
    explicit TTypedChoice(QWidget& editor);  // which owns it

    QString TakeOther();  // all that was typed since the last call; empty when it has chosen an entry

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    int Current() const;
    void Choose(int entry);
    int FindEntry(const QString& text) const;  // -1 when none begins with it
    void Add(const QKeyEvent& key);

    QComboBox* m_list;  // none for a check box
    QString m_typed;
    QString m_search;          // its end, since the user has begun anew behind a pause
    int m_chosenAtFirst = -1;  // before m_typed
    quint64 m_lastKey = 0;
};
