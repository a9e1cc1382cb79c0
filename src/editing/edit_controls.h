// TEditControls: the field editors of a window with their labels, as the search and order windows keep them.
#pragma once

#include "editing/edit_control.h"

#include <QLabel>

struct TEditControl
{
    void SetLabel(QLabel* newLabel) { label = newLabel; }

    QString name = {};  // "TABLE.FIELD"
    int id = -1;        // the window's own number for it
    QPointer<QLabel> label = {};
    std::unique_ptr<TNqEditControl> editor = {};
};

class TEditControls
{
public:
    int Add(TEditControl entry);         // its index
    void Clear() { m_entries.clear(); }  // labels and widgets stay in their window
    void FreeControls();                 // they go too

    int Count() const { return int(m_entries.size()); }
    const TEditControl& GetItem(int index) const { return m_entries.at(size_t(index)); }
    auto begin() const { return m_entries.begin(); }
    auto end() const { return m_entries.end(); }

    TNqEditControl* FindEditor(int id) const;        // the first one
    int IndexOfEditor(const QObject* editor) const;  // -1 when absent

private:
    std::vector<TEditControl> m_entries;
};
