/*
 * Provides what lists of search hits have in common: a grid, a notice for when it is empty, a
 * button and a context menu. A derived list calls ClearRows, adds its rows, calls RowsAdded if
 * there are some and sets the notice. Button, activated cell and menu all lead to ChooseSelected,
 * which has the derived class take over the row and then emits HitChosen. The standard column
 * widths in m_columns are kept apart from those that the user has set in m_userWidths.
 */
#include "search/hit_list.h"

#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/forms/component_translation.h"
#include "interface/forms/form_building.h"
#include "interface/forms/late_input.h"
#include "interface/grid/grid_texts.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"
#include "printing/simple_printer.h"

#include <QHeaderView>
#include <QMenu>
#include <QPushButton>
#include <QVBoxLayout>

THitList::THitList(TArvForm& owner, const QIcon& destination)
    : TArvForm(&owner),
      m_grid(new TNqStringGrid),
      m_notice(new TEmptyNotice),
      m_goto(new QPushButton(destination, "!!Gehe zu")),
      m_buttons(new QHBoxLayout),
      m_menu(new QMenu(this))
{
    m_grid->setObjectName("GridHits");
    m_grid->setEditTriggers(QAbstractItemView::NoEditTriggers);
    m_grid->setContextMenuPolicy(Qt::CustomContextMenu);
    (new QVBoxLayout(m_grid->viewport()))->addWidget(m_notice);
    connect(m_grid, &QWidget::customContextMenuRequested, this, &THitList::ShowMenu);
    connect(m_grid, &TNqStringGrid::CellActivated, this, [this](const TNqGridSpot& spot) {
        // A spot may come without an item, and then there is nothing to choose.
        if (spot.item)
            ChooseSelected();
    });
    connect(m_grid, &TNqStringGrid::ColumnResized, this, [this] {
        // All widths are noted when one changes, so that their number equals that of the columns,
        // which SetColumns and FitColumns check.
        m_userWidths.clear();
        for (const TNqGridColumn& column : m_grid->Columns())
            m_userWidths += QString::number(column.width);
    });

    m_goto->setObjectName("btnGoto");
    m_goto->setEnabled(false);
    connect(m_goto, &QPushButton::clicked, this, &THitList::ChooseSelected);
    m_buttons->setContentsMargins(Scaled(16), Scaled(8), Scaled(16), Scaled(8));
    m_buttons->addWidget(m_goto);
    m_buttons->addStretch();

    auto* layout = MakeTightLayout<QVBoxLayout>(this);
    layout->addWidget(m_grid, 1);
    layout->addWidget(MakeHairline());
    layout->addLayout(m_buttons);
    SetGround(*this, QPalette::Base);
    // Giving the focus to the list gives it to the grid, so that the keys work there at once.
    setFocusProxy(m_grid);
}

// Empty as long as neither the user nor SetColumnWidths has set any.
QStringList THitList::GetColumnWidths() const { return m_userWidths; }

void THitList::SetColumnWidths(const QStringList& widths)
{
    m_userWidths = widths;
    // Starts from the standard columns again, so widths that do not fit their number leave the
    // standard ones in force.
    SetColumns(m_columns);
}

void THitList::SetColumns(QList<TNqGridColumn> columns)
{
    // Kept before the user's widths go in, so that m_columns holds the standard ones.
    m_columns = columns;
    if (columns.size() == m_userWidths.size())
        for (qsizetype i = 0; i < columns.size(); ++i)
            columns[i].width = std::max(m_userWidths[i].toInt(), Scaled(24));
    m_grid->SetColumns(columns);
}

// Widens the columns for their texts as far as the grid has room, from left to right. It needs at
// least one column, and starts from the standard widths, so repeated calls do not add up.
void THitList::FitColumns()
{
    QList<TNqGridColumn> columns = m_columns;
    if (columns.size() == m_userWidths.size())
        return;
    const auto widthOfTexts = [&](qsizetype column) {
        return std::max(m_grid->header()->sectionSizeHint(int(column)),
                        m_grid->sizeHintForColumn(int(column)));
    };
    const qsizetype last = columns.size() - 1;
    // What remains once the last column has its need and the others their standard widths: 800
    // wide, 200 for the last, 220 and 200 for the others leave 180.
    int room = m_grid->viewport()->width() - std::max(columns[last].width, widthOfTexts(last));
    for (qsizetype i = 0; i < last; ++i)
        room -= columns[i].width;
    for (qsizetype i = 0; i < last; ++i) {
        const int needed = widthOfTexts(i);
        // With 180 left, a column of 220 that needs 300 gets 80, and the next, of 200 and needing
        // 350, gets the remaining 100. The room can be negative, and clamp must not get an upper
        // bound below its lower one.
        const int more = std::clamp(needed - columns[i].width, 0, std::max(room, 0));
        columns[i].width += more;
        columns[i].leastWidth = std::min(needed, columns[i].width);
        room -= more;
    }
    // Goes straight to the grid, since SetColumns would take the fitted widths for the standard
    // ones.
    m_grid->SetColumns(columns);
    m_grid->ShowWholeNumbers();
}

void THitList::ClearRows()
{
    m_grid->SetRowCount(0);
    TLateInput::NoteNewContent(*m_grid->viewport());
    m_goto->setEnabled(false);
    m_notice->hide();
    SetStatusCaption({});
}

void THitList::ShowNotice(const QString& why, const QString& whatHelps)
{
    m_notice->SetNotice(GetNamedPicture("ImgSearchBig"), why, whatHelps);
    // Depends on the rows of this moment, so the notice must be set after they have been added.
    m_notice->setVisible(m_grid->RowCount() == 0);
}

// To be called with at least one row in the grid, since it enables the button. A selection that is
// already there stays.
void THitList::RowsAdded()
{
    m_notice->hide();
    m_goto->setEnabled(true);
    if (!m_grid->GetSelectedItem())
        m_grid->SelectRow(0);
}

QString THitList::CountText(const QString& remark) const
{
    const int count = m_grid->RowCount();
    const QString text =
        count == 1 ? TranslateText("!!1 Treffer") : WideFormat(TranslateText("!!%d Treffer"), {count});
    return remark.isEmpty() ? text : text + " – " + TranslateText(remark);
}

void THitList::ChooseSelected()
{
    if (TNqGridItem* row = m_grid->GetSelectedItem()) {
        // Must come before the signal, so that its receivers find the new choice.
        Choose(*row);
        emit HitChosen();
    }
}

void THitList::ShowMenu(const QPoint& point)
{
    if (!m_grid->GetSelectedItem())
        return;
    // Built anew each time, because the commands of the derived class may depend on the row.
    m_menu->clear();
    m_menu->setDefaultAction(m_menu->addAction(m_goto->icon(), "!!Gehe zu", this, &THitList::ChooseSelected));
    AddCommands(*m_menu);
    m_menu->addSeparator();
    m_menu->addAction(GetNamedPicture("ImgCopy"), "!!Kopieren", this,
                      [this] { CopySelectedRowsToClipboard(*m_grid, false, true); });
    m_menu->addAction(GetNamedPicture("ImgPrinter"), "!!Drucken", this, &THitList::Print);
    // Comes after AddCommands, so that the entries of the derived class are translated too.
    TranslateComponent(m_menu);
    // The grid reports the point relative to its viewport. popup returns at once, so the menu has
    // to outlive this function.
    m_menu->popup(m_grid->viewport()->mapToGlobal(point));
}

QString THitList::GetPrintText(TNqGridItem& row, int column) const
{
    return GetCellText(*m_grid, row, column, true);
}

void THitList::Print()
{
    QStringList captions;
    QList<TMixedStringAlign> alignments;
    for (const TNqGridColumn& column : m_grid->Columns()) {
        captions += TranslateText(column.caption);
        alignments += column.kind == TNqFieldKind::Number ? TMixedStringAlign::End : TMixedStringAlign::Start;
    }
    TCustom2DStringArray table;
    // Prints all rows, while copying takes the selected ones.
    for (TNqGridItem* row : m_grid->Items()) {
        QStringList texts;
        for (int column = 0; column < captions.size(); ++column)
            texts += GetPrintText(*row, column);
        table.AddRow(texts);
    }
    PrintStringTable(TranslateText("!!Suche"), GetStatusCaption(), table, captions, alignments, alignments,
                     {});
}
