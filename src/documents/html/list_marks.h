// TListMarks: the numbers and bullets of the lists that are open in an HTML page. Qt counts from 1 on, and
// knows one kind of mark for a whole list; all others are written as text.
#pragma once

#include <QList>
#include <QString>

class TListMarks
{
public:
    void BeginList(const QString& tag, const QString& name, const QString& style);
    void EndList();
    // Answers with the text that stands for the item's mark; null when Qt draws the mark.
    QString BeginItem(const QString& tag, const QString& style);

private:
    struct TList
    {
        QString type;  // as "list-style-type" names it
        int next = 1;
        bool isWritten = false;
    };
    QList<TList> m_lists;
};
