// TNqGridItem: a row of a grid. In a tree there may be rows below it.
#pragma once

#include <QStringList>
#include <any>
#include <memory>
#include <vector>

class TNqGridModel;

class TNqGridItem
{
public:
    std::any Data;  // what its owner wants to find here again
    template <typename T>
    T* DataAs()  // none when the data are of another type
    {
        return std::any_cast<T>(&Data);
    }

    TNqGridItem* Parent() const;           // none above the first level
    int Index() const { return m_index; }  // below its parent; sorting changes it
    int ChildCount() const { return int(m_children.size()); }
    TNqGridItem& Child(int index) const { return *m_children.at(size_t(index)); }

    QString GetText(int column = 0) const { return m_texts.value(column); }
    void SetText(int column, const QString& text);
    int LineCount() const { return m_lineCount; }
    void SetLineCount(int count);  // the row's height
    bool IsHidden() const { return m_isHidden; }
    void SetHidden(bool hidden);

    // Shows that there may be rows below it, for which OnChildrenNeeded is asked when it is expanded.
    void SetChildrenUnknown(bool unknown);
    bool AreChildrenUnknown() const { return m_areChildrenUnknown; }

private:
    friend class TNqGridModel;
    explicit TNqGridItem(TNqGridModel& model) : m_model(model) {}

    TNqGridModel& m_model;
    TNqGridItem* m_parent = nullptr;
    std::vector<std::unique_ptr<TNqGridItem>> m_children;
    QStringList m_texts;
    int m_index = 0;
    int m_lineCount = 1;
    bool m_isHidden = false;
    bool m_areChildrenUnknown = false;
};
