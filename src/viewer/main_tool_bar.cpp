/*
 * Breaks the window's buttons into as few rows as the width allows, giving up captions where that
 * saves a row. The setters store their value and call Arrange, which tries BreakIntoRows with each
 * permitted use of words and builds the best result with MakeRow. BreakIntoRows measures with bars
 * from MakeRow, too, so that what is measured is what will be shown. Resizing leads to Arrange as
 * well, which does nothing while the rows stay the same.
 */
#include "viewer/main_tool_bar.h"

#include "interface/forms/form_building.h"
#include "interface/style/logo.h"
#include "interface/style/looks.h"

#include <QBoxLayout>
#include <QPainter>
#include <QScreen>
#include <QToolButton>

static constexpr int lowScreen = 640;

TMainToolBar::TMainToolBar()
    : m_rowLayout(new QVBoxLayout),
      m_rightEnd(new TBar(TBarKind::Area)),
      m_logo(new TLogo)
{
    m_logo->setContentsMargins(0, 0, Scaled(16), 0);
    m_logo->hide();
    auto* layout = MakeTightLayout<QHBoxLayout>(this);
    layout->addLayout(m_rowLayout, 1);
    layout->addWidget(m_rightEnd);
    layout->addWidget(m_logo);
}

void TMainToolBar::SetButtons(const QList<QAction*>& actions, const QList<QAction*>& clearIcons)
{
    m_actions = actions;
    m_clearIcons = clearIcons;
    // Forgetting the rows makes Arrange build them anew, even if the same actions break in the
    // same places.
    m_rows.clear();
    Arrange();
}

void TMainToolBar::SetPicturesAboveCaptions(bool isOn)
{
    m_buttonStyle = isOn ? Qt::ToolButtonTextUnderIcon : Qt::ToolButtonTextBesideIcon;
    m_rows.clear();
    Arrange();
}

void TMainToolBar::SetLogo(const QPixmap& logo)
{
    m_logo->SetPicture(logo);
    m_logo->setVisible(!logo.isNull());
    Arrange();
}

QToolBar* TMainToolBar::MakeRow(const TRow& row, TWords words) const
{
    auto* bar = new TBar(TBarKind::Main);
    // With the width ignored, a long row doesn't keep the window from getting narrower, which is
    // when the rows must be broken again.
    bar->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    bar->setToolButtonStyle(m_buttonStyle);
    if (m_buttonStyle == Qt::ToolButtonTextUnderIcon)
        bar->setFixedHeight(bar->height() + bar->fontMetrics().height());
    for (QAction* action : row)
        action ? bar->addAction(action) : void(bar->addSeparator());
    const QList<QAction*> wordless = words == TWords::None          ? m_actions
                                     : words == TWords::WhereNeeded ? m_clearIcons
                                                                    : QList<QAction*>();
    // Null pointers and actions of other rows have no button in this bar, and the cast skips them.
    for (QAction* action : wordless)
        if (auto* button = qobject_cast<QToolButton*>(bar->widgetForAction(action)))
            button->setToolButtonStyle(Qt::ToolButtonIconOnly);
    return bar;
}

// Distributes the buttons to rows. A line stands only between two buttons, never at the end of a row.
QList<TMainToolBar::TRow> TMainToolBar::BreakIntoRows(TWords words) const
{
    // isHidden, unlike isVisible, is right even before the window itself shows.
    const int room =
        width() - m_rightEnd->sizeHint().width() - (m_logo->isHidden() ? 0 : m_logo->sizeHint().width());
    const auto fits = [&](const TRow& row) {
        return std::unique_ptr<QToolBar>(MakeRow(row, words))->sizeHint().width() <= room;
    };
    QList<TRow> rows;
    bool wantsLine = false;
    for (QAction* action : m_actions) {
        if (!action) {
            wantsLine = true;
        } else if (action->isVisible()) {
            // The wish for a line is used up here even if the button then starts a new row. Take
            // A, line, B, C with room for two buttons: the rows are A, line, B and then C. A
            // hidden button keeps the wish, so two lines around it become one.
            const TRow addition = std::exchange(wantsLine, false) ? TRow{nullptr, action} : TRow{action};
            if (!rows.isEmpty() && fits(rows.last() + addition))
                rows.last() += addition;
            else
                rows += TRow{action};
        }
    }
    return rows;
}

// A row may be replaced from within the click on one of its buttons.
void TMainToolBar::Arrange()
{
    QList<TWords> choices = {TWords::All, TWords::WhereNeeded};
    if (screen()->availableSize().height() < Scaled(lowScreen))
        choices += TWords::None;
    QList<TRow> rows;
    TWords fewestRows = TWords::All;
    for (const TWords words : choices)
        if (const QList<TRow> broken = BreakIntoRows(words); rows.isEmpty() || broken.size() < rows.size()) {
            rows = broken;
            fewestRows = words;
        }
    // The count matters when there are no buttons left: the cleared m_rows then equals the new
    // rows, though old bars may still be in the layout.
    if (rows == m_rows && fewestRows == m_words && m_rowLayout->count() == rows.size())
        return;
    m_rows = rows;
    m_words = fewestRows;
    while (const std::unique_ptr<QLayoutItem> item{m_rowLayout->takeAt(0)}) {
        // Taken out of the layout, the bar is still a child of this widget and would stay in view
        // until its deletion.
        item->widget()->hide();
        item->widget()->deleteLater();
    }
    for (const TRow& row : m_rows)
        m_rowLayout->addWidget(MakeRow(row, m_words));
}

void TMainToolBar::resizeEvent(QResizeEvent*) { Arrange(); }

void TMainToolBar::paintEvent(QPaintEvent*)
{
    QPainter(this).fillRect(0, height() - 1, width(), 1, palette().mid());
}
