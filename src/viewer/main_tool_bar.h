// TMainToolBar: the buttons of the main window. They go into further rows when the window is too narrow for
// them.
#pragma once

#include <QWidget>

class QToolBar;
class QVBoxLayout;
class TLogo;

class TMainToolBar : public QWidget
{
    Q_OBJECT

public:
    TMainToolBar();

    // The buttons from the left; a null pointer makes a line between two groups. The actions are not owned.
    // Those in clearIcons are shown without words where that saves a row, and on a low screen all.
    void SetButtons(const QList<QAction*>& actions, const QList<QAction*>& clearIcons = {});
    void SetPicturesAboveCaptions(bool isOn);
    void SetLogo(const QPixmap& logo);
    QToolBar* RightEnd() const { return m_rightEnd; }  // before the logo

    int RowCount() const { return int(m_rows.size()); }
    void Arrange();  // after a button has come or gone, or has another caption

protected:
    void resizeEvent(QResizeEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    using TRow = QList<QAction*>;

    enum class TWords
    {
        All,
        WhereNeeded,
        None
    };

    QList<TRow> BreakIntoRows(TWords words) const;
    QToolBar* MakeRow(const TRow& row, TWords words) const;

    QList<QAction*> m_actions;
    QList<QAction*> m_clearIcons;
    QList<TRow> m_rows;
    TWords m_words = TWords::All;
    Qt::ToolButtonStyle m_buttonStyle = Qt::ToolButtonTextBesideIcon;
    QVBoxLayout* m_rowLayout;
    QToolBar* m_rightEnd;
    TLogo* m_logo;
};
