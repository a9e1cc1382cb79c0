// TItemList: the items of a list that the user adds, deletes and moves. Each has a line of text.
#pragma once

#include <QWidget>
#include <functional>
#include <vector>

class QListWidget;
class QPushButton;

class TItemList : public QWidget
{
    Q_OBJECT

public:
    TItemList();

    bool SelectsFirst = false;  // also after the first item was deleted; else none is selected then

    // Shows the items of a dialog, which outlive this list. A new item is a copy of the initial one.
    template <typename TItem>
    void SetItems(std::vector<TItem>& items, const TItem& initial,
                  const std::function<QString(const TItem& item, int index)>& textOf)
    {
        m_count = [&items] { return int(items.size()); };
        m_textOf = [&items, textOf](int index) { return textOf(items[size_t(index)], index); };
        m_add = [&items, initial] { items.push_back(initial); };
        m_delete = [&items](int index) { items.erase(items.begin() + index); };
        m_exchange = [&items](int a, int b) { std::swap(items[size_t(a)], items[size_t(b)]); };
        Refresh();
        Select(0);
    }

    void Refresh();           // the texts have changed
    int GetSelected() const;  // -1 when there is none
    void Select(int index);

signals:
    void OnSelect(int index);

private:
    void AddNew();
    void DeleteSelected();
    void MoveSelected(int step);
    void SelectionChanged();

    std::function<int()> m_count = [] { return 0; };
    std::function<QString(int)> m_textOf;
    std::function<void()> m_add;
    std::function<void(int)> m_delete;
    std::function<void(int, int)> m_exchange;

    QListWidget* m_list;
    QPushButton* m_deleteButton;
    QPushButton* m_up;
    QPushButton* m_down;
};
