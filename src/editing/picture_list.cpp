/*
 * Keeps an ordered list of picture ids and shows it as a grid that the user can rearrange. The ids
 * live in one string list, and the grid asks for text and picture by row number. Whatever alters
 * the list ends in NotifyChanged, which brings grid, selection and buttons into line and then
 * tells the owner. Adding takes a detour: the button only emits a signal, and the owner answers
 * with AddValues.
 */
#include "editing/picture_list.h"

#include "fields/picture_files.h"
#include "fields/vis_object.h"
#include "interface/forms/form_building.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"

#include <QBoxLayout>
#include <QToolButton>

TFormEditPictureList::TFormEditPictureList(TNqForm* owner) : TArvForm(owner), m_grid(new TNqStringGrid)
{
    m_grid->setObjectName("Grid");
    m_grid->setEditTriggers(QAbstractItemView::NoEditTriggers);
    // value() gives an empty string for a row past the end, as when the ids have shrunk and the
    // grid has not followed yet.
    m_grid->OnTextNeeded = [this](TNqGridItem& row, int) { return m_ids.value(row.Index()); };
    m_grid->OnStyleNeeded = [this](TNqGridItem& row, int, TNqCellStyle& style) {
        style.icons = {ToPixmap(GetVis().PaintIcons(m_ids.value(row.Index())))};
    };
    connect(m_grid, &TNqStringGrid::SelectionChanged, this, &TFormEditPictureList::UpdateButtons);
    auto* bar = new TBar(TBarKind::Area);
    AddButtons(*bar);
    SetGround(*this, QPalette::Base);

    auto* layout = MakeTightLayout<QVBoxLayout>(this);
    layout->addWidget(bar);
    layout->addWidget(m_grid, 1);
    UpdateButtons();
}

void TFormEditPictureList::AddButtons(TBar& bar)
{
    const auto add = [&](const QString& name, const QString& caption, const QIcon& picture, auto run) {
        return AddCommand(bar, name, picture, caption, this, run);
    };
    m_add = add("Add", "!!Übernehmen", GetNamedPicture("ImgForward"), &TFormEditPictureList::OnAdd);
    m_remove = add("Remove", "!!Entfernen", GetNamedPicture("ImgBack"), [this] { Remove(); });
    bar.addSeparator();
    m_up = add("Up", "!!Nach oben schieben", GetNamedPicture("ImgParentModul"), [this] { Move(-1); });
    m_down = add("Down", "!!Nach unten schieben", GetNamedPicture("ImgButtonDown"), [this] { Move(1); });
    add("Sort", "!!Voreingestellte Reihenfolge", GetThemePicture("view-sort-ascending"),
        [this] { SortAsConfigured(); });
    static_cast<QToolButton*>(bar.widgetForAction(m_add))->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    m_remove->setShortcut(Qt::Key_Delete);
    // Delete works only while a widget that carries the action has the focus, which is why the
    // grid gets it too. Without auto-repeat, a held key does not run on through the rows selected
    // next.
    m_remove->setShortcutContext(Qt::WidgetShortcut);
    m_remove->setAutoRepeat(false);
    m_grid->addAction(m_remove);
}

void TFormEditPictureList::SetValues(const QString& table, const QString& field, const QStringList& ids)
{
    m_table = table;
    m_field = field;
    m_ids = ids;
    NotifyChanged(-1);
}

void TFormEditPictureList::AddValues(const QStringList& ids)
{
    m_ids += ids;
    NotifyChanged(int(m_ids.size()) - 1);
}

void TFormEditPictureList::SetOnCanAdd(std::function<bool()> canAdd)
{
    m_canAdd = std::move(canAdd);
    UpdateButtons();
}

QList<int> TFormEditPictureList::SelectedRows() const
{
    QList<int> rows;
    for (const TNqGridItem* item : m_grid->SelectedItems())
        rows.append(item->Index());
    return rows;
}

void TFormEditPictureList::UpdateButtons()
{
    const QList<int> rows = SelectedRows();
    m_add->setEnabled(!m_canAdd || m_canAdd());
    m_remove->setEnabled(!rows.isEmpty());
    m_up->setEnabled(rows.size() == 1 && rows.first() > 0);
    m_down->setEnabled(rows.size() == 1 && rows.first() < m_ids.size() - 1);
}

void TFormEditPictureList::Move(int step)
{
    const int row = SelectedRows().value(0, -1);
    if (row < 0 || row + step < 0 || row + step >= m_ids.size())
        return;
    m_ids.swapItemsAt(row, row + step);
    NotifyChanged(row + step);
}

int TFormEditPictureList::NextSelectionAfterDelete(const QList<int>& removed, int count)
{
    if (removed.isEmpty())
        return -1;
    // With rows 1 and 2 of 5 removed, old row 3 is selected, now at 3 - 2 = 1. With rows 3 and 4
    // removed nothing follows, so it is row 2.
    return removed.last() + 1 < count ? removed.last() + 1 - int(removed.size()) : removed.first() - 1;
}

void TFormEditPictureList::Remove()
{
    const QList<int> rows = SelectedRows();
    const int next = NextSelectionAfterDelete(rows, int(m_ids.size()));
    // From the back, so that the row numbers still to come stay right.
    for (auto row = rows.rbegin(); row != rows.rend(); ++row)
        m_ids.removeAt(*row);
    NotifyChanged(next);
}

void TFormEditPictureList::SortAsConfigured()
{
    QStringList sorted;
    // A configured order C, A, B turns A, X, B, A into A, B, X, A: an entry takes one match, and
    // the rest follows in its old order. Without a configured order the ids stay as they are.
    for (const QString& id : GetVis().GetPictureOrder(m_table, m_field).value_or(QStringList()))
        if (m_ids.removeOne(id))
            sorted.append(id);
    m_ids = sorted + m_ids;
    NotifyChanged(-1);
}

void TFormEditPictureList::NotifyChanged(int selectedRow)
{
    // The rows must exist before one of them can be selected.
    m_grid->SetRowCount(int(m_ids.size()));
    m_grid->SelectItem(selectedRow < 0 ? nullptr : &m_grid->Row(selectedRow));
    // Called directly, since the same row may stay selected while the number of rows has changed.
    UpdateButtons();
    emit OnChange();
}
