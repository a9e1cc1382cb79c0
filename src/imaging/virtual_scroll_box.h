// TNqVirtualScrollBox: a widget with two scroll bars that scroll nothing by themselves.
#pragma once

#include <QWidget>

class QScrollBar;

// The bars lie over its edges, so that its size is the same with and without them. They begin hidden.
class TNqVirtualScrollBox : public QWidget
{
    Q_OBJECT

public:
    explicit TNqVirtualScrollBox(QWidget* parent = nullptr);

    QScrollBar& HorzBar() const { return *m_horzBar; }
    QScrollBar& VertBar() const { return *m_vertBar; }
    void SetBarVisible(QScrollBar& bar, bool visible);
    QRect GetClientRect() const;  // what the bars leave free

protected:
    void paintEvent(QPaintEvent* event) override;  // only the corner between the bars
    void resizeEvent(QResizeEvent* event) override;

private:
    void PlaceBars();

    QScrollBar* m_horzBar;
    QScrollBar* m_vertBar;
};
