// TFlyer: a small window of labels and values that floats over the others, such as the fields of the part
// under the mouse. It never takes the focus.
#pragma once

#include "foundation/containers/string_table.h"
#include "interface/style/html_renderer.h"

#include <QStringList>
#include <QWidget>
#include <optional>

class TFlyer : public QWidget
{
    Q_OBJECT

public:
    explicit TFlyer(QWidget* owner);  // goes away with the owner's window

    // Column 0 holds the labels, column 1 the values; one column alone holds values. Texts may be HTML.
    void SetCell(int column, int row, const QString& text);
    void SetRows(const T2DStringArray& rows);
    QString GetCell(int column, int row) const { return m_rows.value(row).value(column); }
    void Clear();
    void PlaceNear(const QPoint& mouse);  // below that point of the screen, else above or beside it
    void ShowFlyer(bool show) { setVisible(show); }  // at its position, or as near to it as the screen allows

    void SetTextOnly(bool textOnly);             // labels at the left instead of next to their values
    void SetMaxTextWidth(int width);             // where lines are wrapped, in pixels at 96 dots per inch
    void SetColorInfoText(const QColor& color);  // of the values
    void SetOnHtmlImageNeeded(THtmlRenderer::TPictureSource pictures);

    QSize sizeHint() const override;

protected:
    bool eventFilter(QObject* owner, QEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void moveEvent(QMoveEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    struct TMeasures
    {
        QList<int> columnWidths;
        QList<int> rowHeights;
    };

    void Refresh();
    TMeasures Measure() const;
    THtmlStyle StyleOf(int column, int row) const;
    int Gap() const;
    void KeepOnScreen();

    QList<QStringList> m_rows;
    mutable THtmlRenderer m_renderer;
    std::optional<QPoint> m_mouse;
    QColor m_valueColor;
    int m_maxTextWidth = 300;
    bool m_textOnly = false;
};
