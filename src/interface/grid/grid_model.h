// TNqGridModel: the rows of a grid as Qt's views want to see them. Only the grid uses it.
#pragma once

#include "interface/grid/grid_item.h"

#include <QAbstractItemModel>

class TNqStringGrid;

class TNqGridModel : public QAbstractItemModel
{
    Q_OBJECT

public:
    explicit TNqGridModel(TNqStringGrid& grid);

    TNqGridItem& Root() { return m_root; }  // holds the rows of the first level
    static TNqGridItem* ItemOf(const QModelIndex& index);
    QModelIndex IndexOf(const TNqGridItem& item, int column = 0) const;

    void SetColumnCount(int count);
    void AddRows(TNqGridItem& parent, int count);
    void DeleteRows(TNqGridItem& parent, int first, int count);
    void Sort(int column, Qt::SortOrder order);

    QModelIndex index(int row, int column, const QModelIndex& parent = {}) const override;
    QModelIndex parent(const QModelIndex& index) const override;
    int rowCount(const QModelIndex& parent = {}) const override;
    int columnCount(const QModelIndex& = {}) const override { return m_columnCount; }
    bool hasChildren(const QModelIndex& parent = {}) const override;
    Qt::ItemFlags flags(const QModelIndex& index) const override;
    QVariant data(const QModelIndex& index, int role) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;

private:
    friend class TNqGridItem;

    TNqGridItem& ItemOrRoot(const QModelIndex& index) const;
    static void Renumber(TNqGridItem& parent);
    void SortChildren(TNqGridItem& parent, int column, Qt::SortOrder order);

    TNqStringGrid& m_grid;
    TNqGridItem m_root;
    int m_columnCount = 0;
};
