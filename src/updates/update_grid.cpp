/*
 * Shows the updates of a catalogue as rows with ticks and tells which of them the user has chosen.
 * ShowUpdates fills the grid, and each item carries a TRow with its update and state.
 * ApplyDoneMarks compares the rows with the installed updates and sets ticks and status texts;
 * FindFirstToInstall goes by these marks, so it has to run later. Mouse and keyboard change ticks
 * through ToggleRow, whose checks thus hold for both.
 */
#include "updates/update_grid.h"
#include "interface/style/enter_key.h"
#include "updates/installed_updates.h"

#include "configuration/config.h"
#include "foundation/text/dates.h"
#include "foundation/text/translation.h"
#include "interface/style/looks.h"
#include "updates/update_database.h"
#include "updates/update_files.h"
#include "updates/updates_keys.h"

#include <QKeyEvent>
#include <algorithm>

namespace {

// SetUpColumns and the texts that ShowUpdates gives to AddItem follow this order, so a new column
// goes into all three places. updateColumnTitles has no title for the status: NumberColumn takes
// title 0.
enum TColumn
{
    StatusColumn,
    NumberColumn,
    CatalogueColumn,
    DateColumn,
    DescriptionColumn,
    ArchiveColumn
};

}  // namespace

TUpdateGrid::TUpdateGrid()
{
    SetUpColumns();
    OnStyleNeeded = [](TNqGridItem& item, int column, TNqCellStyle& style) {
        const TRow* row = item.DataAs<TRow>();
        if (row && column == StatusColumn && row->HasCheckBox())
            style.isChecked = row->isChecked;
    };
    // The text of a date in the local format needn't sort by day, so the days are compared. 5
    // March against 1 March gives 4, and -4 in descending order.
    OnCompareItemsEx = [](TNqGridItem& a, TNqGridItem& b, int column, Qt::SortOrder order) {
        if (column != DateColumn)
            return 0;
        const int days = int(b.DataAs<TRow>()->update.Date.daysTo(a.DataAs<TRow>()->update.Date));
        return order == Qt::AscendingOrder ? days : -days;
    };
    OnEditorNeeded = [this](TNqGridItem& item, int) -> TInplaceEditor {
        const TRow& row = *item.DataAs<TRow>();
        if (!row.HasCheckBox())
            return nullptr;
        return MakeCheckBoxEditor(row.isChecked, [this, &item](bool) {
            ToggleRow(item);
            return true;
        });
    };
    // A click beside the box counts like one on it. The box itself is left to its editor, or the
    // row would be toggled twice and stay as it was.
    connect(this, &TNqStringGrid::CellClicked, this, [this](const TNqGridSpot& spot) {
        if (spot.item && spot.column == StatusColumn && !spot.isCheckBox)
            ToggleRow(*spot.item);
    });
    connect(this, &TNqStringGrid::CellActivated, this, [this](const TNqGridSpot& spot) {
        if (spot.item && spot.column != StatusColumn)
            ToggleRow(*spot.item);
    });
}

// It presses the window's main button, and would take back the last choice. Space does that.
void TUpdateGrid::keyPressEvent(QKeyEvent* event)
{
    if (IsEnter(event->key()))
        event->ignore();
    else if (event->key() == Qt::Key_Space && event->modifiers() == Qt::NoModifier)
        ToggleSelectedRows();
    else
        TNqStringGrid::keyPressEvent(event);
}

void TUpdateGrid::SetUpColumns()
{
    const auto column = [](int title, int width) {
        return TNqGridColumn{
            .caption = updateColumnTitles[title], .width = Scaled(width), .sortKind = TSortKind::Text};
    };
    QList<TNqGridColumn> columns = {{.caption = "!!Status", .width = Scaled(120)},
                                    column(0, 90),
                                    column(1, 100),
                                    column(2, 110),
                                    column(3, 200),
                                    column(4, 150)};
    columns[NumberColumn].sortKind = TSortKind::Natural;
    columns[DescriptionColumn].stretches = true;
    columns[StatusColumn].isEditable = true;
    SetColumns(columns);
}

void TUpdateGrid::ToggleRow(TNqGridItem& item)
{
    TRow& row = *item.DataAs<TRow>();
    if (!row.HasCheckBox() || row.isForced || IsLocked)
        return;
    row.isChecked = !row.isChecked;
    Refresh();
}

// Whichever cell is focused. Rows with different ticks all get one.
void TUpdateGrid::ToggleSelectedRows()
{
    const QList<TNqGridItem*> items = SelectedItems();
    // Rows without a box don't count. With one ticked and one open row this is false, and the loop
    // ticks the open one; with both ticked it clears both, except forced ones, which ToggleRow
    // leaves alone.
    const bool areChecked = std::ranges::none_of(items, [](TNqGridItem* item) {
        const TRow& row = *item->DataAs<TRow>();
        return row.HasCheckBox() && !row.isChecked;
    });
    for (TNqGridItem* item : items)
        if (item->DataAs<TRow>()->isChecked == areChecked)
            ToggleRow(*item);
}

void TUpdateGrid::ShowUpdates(const TArvUpdates& updates, const TArvConfig& config,
                              const QList<TArvUpdateItem>& olderThanCatalogue)
{
    SetRowCount(0);
    for (const TArvUpdateItem& update : updates.Items)
        if (IsShownInCatalogue(update, config.GetCatalogIdentifier()))
            AddItem({{},
                     update.Number,
                     update.CdId,
                     QLocale().toString(update.Date.date(), LocalDateFormat(QLocale())),
                     update.Description,
                     update.GetZipName()})
                .Data = TRow{.update = update, .isOlderThanCatalogue = olderThanCatalogue.contains(update)};
    ApplyDoneMarks(config);
    scrollTo(model()->index(FindFirstToInstall(false), 0),
             PositionAtTop);  // it may stand below those of a year
}

// An update that is older than an installed one may have been left out on purpose, and so may price lists of
// the same day, which are for other countries. They may be dated ahead, so they tell nothing of data.
int TUpdateGrid::FindFirstToInstall(bool hasToBeNew) const
{
    const QList<TNqGridItem*> items = Items();
    QMap<TUpdateKind, QDate> lastOfKind;
    QDate last;
    for (TNqGridItem* item : items)
        if (const TRow& row = *item->DataAs<TRow>(); row.isInstalled && row.update.hasDate) {
            const QDate date = row.update.KnownDate();
            lastOfKind[row.update.Kind] = std::max(lastOfKind[row.update.Kind], date);
            last = std::max(last, date);
        }
    // A row newer than the installed ones ends the search at once. If data and prices of 10 March
    // are installed, open data of that day does so too, but a price list of that day is only
    // remembered in ofSameDay.
    int first = -1, ofSameDay = -1;
    for (int i = 0; i < items.size(); ++i)
        if (const TRow& row = *items[i]->DataAs<TRow>(); row.HasCheckBox() && !row.isOlderThanCatalogue) {
            const QDate date = row.update.hasDate ? row.update.KnownDate() : QDate::currentDate();
            // A kind of which nothing is installed is measured against the newest installed date
            // of the others. With no installed date at all this is a null date, which lies before
            // any valid one, so the first open row wins.
            const QDate lastDate = lastOfKind.value(row.update.Kind, last);
            if (date > lastDate || (date == lastDate && row.update.Kind != TUpdateKind::Prices))
                return i;
            if (date == lastDate && ofSameDay < 0)
                ofSameDay = i;
            first = first < 0 ? i : first;
        }
    // With hasToBeNew, rows that are merely older give -1, while a price list of the same day
    // still counts. Otherwise the first older row is good enough to scroll to.
    return ofSameDay >= 0 || hasToBeNew ? ofSameDay : first;
}

void TUpdateGrid::ApplyDoneMarks(const TArvConfig& config)
{
    const TInstalledUpdates installed = ReadInstalledUpdates(config);
    const bool isForced = config.Read(keys::AllUpdatesInOrder);
    QMap<TUpdateKind, int> last;
    // The highest installed number of each kind must be known before any row is judged, hence two
    // passes. A number that toInt can't read counts as 0.
    for (TNqGridItem* item : Items()) {
        TRow& row = *item->DataAs<TRow>();
        row.isInstalled = installed.Contains(row.update);
        if (row.isInstalled)
            last[row.update.Kind] = std::max(last[row.update.Kind], row.update.Number.toInt());
    }
    for (TNqGridItem* item : Items()) {
        TRow& row = *item->DataAs<TRow>();
        const bool wasForced = row.isForced;
        // Each price list stands alone, and one that the user has refused can't come behind a newer one.
        // Older programs passed over data that had the number of an installed price list.
        const bool mayBeLeftOut =
            row.update.Kind == TUpdateKind::Prices || installed.prices.contains(row.update.Number);
        // With price lists 12 and 15 installed, an open list 13 isn't forced, but 16 is. Data 13
        // is forced even behind data 15, unless 13 is also the number of an installed price list.
        const bool canFollow = !row.isOlderThanCatalogue &&
                               (!mayBeLeftOut || row.update.Number.toInt() >= last.value(row.update.Kind));
        row.isForced = isForced && row.HasCheckBox() && canFollow;
        // A tick of the user's own survives, while one that was merely forced goes when the force
        // ends. A row that has become installed has no box and loses its tick.
        row.isChecked = row.HasCheckBox() && ((row.isChecked && !wasForced) || row.isForced);
        const QString state = row.isInstalled        ? QString("!!installiert")
                              : row.update.Available ? QString("!!verfügbar")
                                                     : QString("!!nicht verfügbar");
        item->SetText(StatusColumn, TranslateText(state));
    }
    Refresh();
}

bool TUpdateGrid::HasNewUpdates() const { return FindFirstToInstall(true) >= 0; }

QList<TArvUpdateItem> TUpdateGrid::ChosenUpdates() const
{
    QList<TArvUpdateItem> chosen;
    for (TNqGridItem* item : Items())
        if (const TRow* row = item->DataAs<TRow>();
            row->isChecked && row->update.Kind != TUpdateKind::Knowledge)
            chosen += row->update;
    return chosen;
}

bool TUpdateGrid::IsOnlyKnowledgeChosen() const
{
    // ChosenUpdates leaves out knowledge, so if it is empty, a ticked row can only be knowledge.
    // Without any tick the answer is false.
    return ChosenUpdates().isEmpty() &&
           std::ranges::any_of(Items(), [](TNqGridItem* item) { return item->DataAs<TRow>()->isChecked; });
}
