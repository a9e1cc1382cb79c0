#include "quotation/settings/group_header.h"

#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"

#include <QPainter>
#include <QScrollBar>
#include <QStandardItemModel>

TGroupHeader::TGroupHeader(TNqStringGrid& grid)
    : QHeaderView(Qt::Horizontal),
      m_grid(grid),
      m_captions(new QStandardItemModel(this))
{
    setModel(m_captions);
    setSectionResizeMode(Fixed);
    setSectionsClickable(true);
    setFixedHeight(Scaled(Measure::ColumnHeader));
    connect(grid.header(), &QHeaderView::sectionResized, this, &TGroupHeader::FollowGrid);
    connect(grid.horizontalScrollBar(), &QScrollBar::valueChanged, this, &TGroupHeader::FollowGrid);
}

void TGroupHeader::AddGroup(const QString& caption, int columnCount)
{
    m_columnCounts += columnCount;
    m_captions->setHorizontalHeaderItem(m_captions->columnCount(), new QStandardItem(caption));
    FollowGrid();
}

void TGroupHeader::Clear()
{
    m_columnCounts.clear();
    m_captions->clear();
}

void TGroupHeader::MarkGroup(int group)
{
    m_marked = group;
    viewport()->update();
}

QStringList TGroupHeader::Captions() const
{
    QStringList captions;
    for (int i = 0; i < m_captions->columnCount(); ++i)
        captions += m_captions->horizontalHeaderItem(i)->text();
    return captions;
}

void TGroupHeader::FollowGrid()
{
    int column = 0;
    for (int group = 0; group < m_columnCounts.size(); ++group) {
        int width = 0;
        for (int i = 0; i < m_columnCounts[group]; ++i)
            width += m_grid.columnWidth(column++);
        resizeSection(group, width);
    }
    setOffset(m_grid.horizontalScrollBar()->value());
}

// A line below the caption tells which columns belong together.
void TGroupHeader::paintSection(QPainter* painter, const QRect& section, int group) const
{
    const QRect place = section.adjusted(Scaled(8), 0, -Scaled(8), 0);
    const QString caption = m_captions->horizontalHeaderItem(group)->text();
    const bool isMarked = group == m_marked;
    QFont font = painter->font();
    font.setBold(isMarked);
    painter->setFont(font);
    painter->fillRect(section, palette().base());
    if (isMarked)
        painter->fillRect(place, palette().alternateBase());
    painter->setPen(palette().color(QPalette::Text));
    painter->drawText(place, Qt::AlignCenter,
                      painter->fontMetrics().elidedText(caption, Qt::ElideRight, place.width()));
    const int line = isMarked ? Scaled(3) : 1;
    painter->fillRect(place.left(), place.bottom() + 1 - line, place.width(), line,
                      isMarked ? palette().link() : palette().dark());
}
