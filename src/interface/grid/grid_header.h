// TNqStringGridHeader: the captions of a grid, with the filters of its columns below them.
#pragma once

#include "interface/style/html_renderer.h"

#include <QHeaderView>
#include <QTimer>

class QLineEdit;
class TNqStringGrid;

class TNqStringGridHeader : public QHeaderView
{
    Q_OBJECT

public:
    explicit TNqStringGridHeader(TNqStringGrid& grid);

    void EditFilter(int column, int step = 1);     // or of the next column in that direction that has one
    void CancelFilter();                           // that is being entered
    void TypeAnotherFilter(const QString& typed);  // in place of the last one, which has left no row

protected:
    bool eventFilter(QObject* edit, QEvent* event) override;
    bool viewportEvent(QEvent* event) override;
    QSize sectionSizeFromContents(int column) const override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void paintSection(QPainter* painter, const QRect& section, int column) const override;

private:
    // Where the parts of a section are painted.
    struct TParts
    {
        QRect caption = {};
        QRect button = {};  // opens the filter
        QRect filter = {};
        QRect clear = {};  // removes the filter
    };

    TParts PartsOf(int column, const QRect& section, bool isHot) const;
    QRect SectionRectangle(int column) const;
    bool ShowsFilters() const;
    QFont CaptionFont(int column) const;
    QSize CaptionSize(int column) const;  // with its margins
    void DrawHeaderSectionText(QPainter& painter, const QRect& place, int column) const;
    void SetEditedColumn(int column);
    int FilterFrom(int column, int step) const;  // the first such column from there on; -1 when there is none
    void SetFilter(int column, const QString& filter, bool isLeftByClick = false);
    void TakeFilter(bool isLeftByClick = false);
    void TakeFilterAfterClick();

    TNqStringGrid& m_grid;
    mutable THtmlRenderer m_renderer;
    QLineEdit* m_edit;
    QTimer m_clickWait;  // runs while a click that left the filter does its work
    int m_editedColumn = -1;
    int m_lastColumn = -1;
};
