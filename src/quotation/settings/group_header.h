// TGroupHeader: a second line of captions above a grid, each over several of its columns.
#pragma once

#include <QHeaderView>

class QStandardItemModel;
class TNqStringGrid;

class TGroupHeader : public QHeaderView
{
    Q_OBJECT

public:
    explicit TGroupHeader(TNqStringGrid& grid);

    // From the grid's first column on. The columns keep their widths and places when the user changes them.
    void AddGroup(const QString& caption, int columnCount);
    void Clear();
    void MarkGroup(int group);  // that the user has chosen; -1 for none
    QStringList Captions() const;

protected:
    void paintSection(QPainter* painter, const QRect& section, int group) const override;

private:
    void FollowGrid();

    const TNqStringGrid& m_grid;
    QStandardItemModel* m_captions;
    QList<int> m_columnCounts;
    int m_marked = -1;
};
