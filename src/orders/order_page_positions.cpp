/*
 * Shows the lines of an order list and carries out what the user does to them: adding parts,
 * deleting selected lines, and the questions that come before. m_order is the list on the page,
 * m_stored what the last successful storing gave back, and ShowStored makes the page show it.
 * Adding first reloads the list and settles which one is meant, then works out the changes against
 * m_order and stores them. When the store refuses because the list has changed meanwhile,
 * reloading and storing begin again. Dialogs may let other events in, so code after a question
 * checks whether the same list is still shown.
 */
#include "orders/order_page.h"

#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "database/catalogue_database.h"
#include "fields/vis_object.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/typed_entries.h"
#include "interface/forms/waiting.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"
#include "orders/catalogue_news.h"
#include "orders/line_changes.h"
#include "orders/list_for_parts.h"
#include "orders/order_fields.h"
#include "orders/order_lines.h"
#include "orders/typed_parts.h"
#include "search/part_finder.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QTabBar>

using namespace std::chrono_literals;

QWidget* TFormStdBestell::MakePositionsSheet()
{
    m_grid = new TNqStringGrid;
    m_grid->setObjectName("GridBestelliste");
    m_grid->setFrameShape(QFrame::NoFrame);
    m_grid->setContextMenuPolicy(Qt::CustomContextMenu);
    m_grid->SetOnHtmlImageNeeded([this](const QString& source) { return GetVis().GetValueBitmap(source); });
    connect(m_grid, &QWidget::customContextMenuRequested, this, &TFormStdBestell::ShowLineMenu);
    connect(m_grid, &TNqStringGrid::SelectionChanged, this, &TFormStdBestell::UpdateButtons);
    // Queued, so that the grid has finished with the key or click before the editing starts, which
    // may fill the grid anew.
    connect(
        m_grid, &TNqStringGrid::CellActivated, this, [this] { Run(&TFormStdBestell::EditSelectedLine); },
        Qt::QueuedConnection);

    m_emptyNotice = new TEmptyNotice;
    const bool haveListsBaskets = GetConfig().GetDataVersion() >= firstWith::OrdersFromLists;
    m_emptyNotice->SetNotice(GetNamedPicture("ImgShopBasketBig"), "!!Diese Bestellliste ist leer",
                             haveListsBaskets
                                 ? QString("!!Klicken Sie in der Stückliste auf den Warenkorb eines Teils.")
                                 : "!!Klicken Sie auf \"Neue Position\", und tragen Sie ein Teil ein.");
    auto* sheet = new QWidget;
    auto* layout = MakeTightLayout<QVBoxLayout>(sheet);
    // Grid and notice share the sheet; ShowLines makes one of them visible and hides the other.
    layout->addWidget(m_grid);
    layout->addWidget(m_emptyNotice);
    return sheet;
}

void TFormStdBestell::ShowLines()
{
    const TOrderTexts texts(*this, m_order, FieldsOfOrder(GetConfig(), m_order));
    QStringList keys;
    for (const TOrderColumn& column : texts.Columns())
        keys += column.key;
    // exchange stores the new keys and hands back the old ones, so the columns are set up again
    // only when their keys or the order of these differ.
    if (std::exchange(m_gridKeys, keys) != keys)
        SetOrderGridColumns(*m_grid, *this, BESTELL, texts.Columns());

    QList<TOrderGridRow> rows;
    for (const TOrderLine& line : m_order.lines)
        rows += TOrderGridRow{line.values};
    ShowOrderLines(*m_grid, *this, texts.Columns(), rows);
    m_grid->setVisible(HasBaskets());
    m_emptyNotice->setVisible(!HasBaskets());
    QStringList totals = texts.Totals();
    for (QString& total : totals) {  // where there is little room, the amount has a line of its own
        // Blanks within the amount become non-breaking ones, so a line can only break before it.
        // In "Total: 1 250,00 EUR" the last ": " is at 5, so the amount starts at 7 and "1 250,00
        // EUR" stays together.
        const qsizetype amount = total.lastIndexOf(": ") + 2;
        total.replace(amount, total.size(), total.mid(amount).replace(u' ', QChar::Nbsp));
    }
    m_totals->setText(totals.join("    "));
}

void TFormStdBestell::ShowLineMenu(const QPoint& point)
{
    // Without a selected row, value gives an empty line instead of reading outside the list.
    ShowOrderLineMenu(*this, m_host, *m_grid, point, m_order.lines.value(m_grid->GetSelectedRow()));
}

// Relies on the grid having one row for each line of m_order, in the same order, as ShowLines
// fills it. Whoever changes m_order.lines must show them before asking for the selection.
QList<TOrderLine> TFormStdBestell::SelectedLines() const
{
    QList<TOrderLine> lines;
    for (const TNqGridItem* item : m_grid->SelectedItems())
        lines += m_order.lines[item->Index()];
    return lines;
}

// A selection that moved on to the next line would let the user delete that one.
void TFormStdBestell::SelectAgain(const QList<TOrderLine>& lines)
{
    QList<TNqGridItem*> items;
    for (int row = 0; row < m_order.lines.size(); ++row)
        if (std::ranges::any_of(lines, [&](const auto& line) { return m_order.lines[row].IsStill(line); }))
            items += &m_grid->Row(row);
    // A selection that is right already is left alone.
    if (lines.isEmpty() || std::ranges::equal(items, m_grid->SelectedItems()))
        return;
    // None of the lines may be left, and then value hands over a null pointer where an index would
    // read outside the list.
    m_grid->SelectItem(items.value(0));
    m_grid->SetSelected(items, true);
}

// An answer of the user is remembered for this text. It holds the id and the sent mark, so the
// answer no longer counts once another list is shown or the same one is sent again.
static QString StateOf(const TOrderList& order) { return order.id + u' ' + order.head.Get(SentField()); }

// A new list is stored with its first part: the user may still cancel that.
bool TFormStdBestell::ChooseListForParts()
{
    const QString state = StateOf(m_order);
    if (state == m_continuedList && !m_continuedUntil.hasExpired())
        return true;
    // Without a doubt about the list there is no question, and the parts go into the one that is
    // shown.
    const std::optional<TListDoubt> doubt = FindDoubt(m_store, GetConfig(), m_heads, m_order);
    if (!doubt)
        return true;
    const std::optional<TOrderList> open = FindOpenList(m_store, GetConfig(), m_heads, m_order);
    const TListQuestion question = QuestionAbout(m_heads, m_order, open);
    QString text = TranslateText("!!In welche Bestellliste soll das Teil?") + u'\n' + DescribeList(m_order);
    if (doubt == TListDoubt::Forgotten)
        text += u'\n' + DescribeForgotten(m_order);
    if (open)
        text += "\n\n" + question.aboutOpen + u'\n' + DescribeList(*open);
    const QString id = m_order.id;
    const int answer =
        TMessageForm(text, TPromptKind::Confirmation, question.buttons, question.preset, question.captions)
            .ShowModal();
    PaintUncoveredWindows();
    if (answer == ModalCancel)
        return false;
    // The list may have changed while the dialog was open. The answer was about the former one, so
    // the question is put again for the list that is shown now.
    if (m_order.id != id)  // a plug-in has brought parts, for which the user began another
        return ChooseListForParts();
    if (answer == ModalNo) {
        m_continuedList = state;
        m_continuedUntil.setRemainingTime(10min);
    } else if (answer == ModalRetry) {
        // QuestionAbout must offer this answer only together with an open list, because open is
        // read here without a check.
        SwitchTo(open->id);
    } else {
        // The new list is only shown for now and has no id. It gets one with its first stored
        // part; if that is cancelled, DropUnstoredList goes back to the current list.
        const TOrderList begun = MakeListAfter(m_order, m_heads, m_store);
        Show(m_heads + QList{begun}, begun);
    }
    return true;
}

void TFormStdBestell::DropUnstoredList()
{
    if (m_order.id.isEmpty())
        ShowCurrentBasket();
}

// The parts were meant for the list as it was shown. Somebody may have sent it meanwhile.
bool TFormStdBestell::ReloadForParts() { return Reload() && ChooseListForParts(); }

namespace {

// Nothing also stands for Cancel and for a dialog that was closed without an answer.
enum class TChanged : quint8
{
    Nothing,
    ThisList,
    NewList
};

// For a list that went out long ago, a new one is offered and is the preset answer. For a recent
// one the choice is just whether to change it all the same, with No as the preset, so NewList
// can't come back from there.
TChanged AskWhatToChange(const TOrderList& sent, const QString& name)
{
    const auto about = [&](const QString& text) {
        return WideFormat(TranslateText(text), {sent.SentOnText()}) + u'\n' + name;
    };
    if (sent.WentOutLongAgo()) {
        const int answer =
            TMessageForm(about("!!Diese Bestellliste ging am %s hinaus. Mit diesen Teilen eine neue "
                               "Bestellliste beginnen?"),
                         TPromptKind::Confirmation, PromptYes | PromptNo | PromptCancel, PromptYes,
                         {{PromptYes, "!!Neue Bestellliste"}, {PromptNo, "!!Diese ändern"}})
                .ShowModal();
        return answer == ModalYes  ? TChanged::NewList
               : answer == ModalNo ? TChanged::ThisList
                                   : TChanged::Nothing;
    }
    const QString text =
        sent.IsMailUncertain()
            ? QString("!!Diese Bestellliste wurde am %s zum Senden übergeben. Trotzdem ändern?")
            : QString("!!Diese Bestellliste wurde am %s gesendet. Trotzdem ändern?");
    const int answer =
        ShowMessageDialog(about(text), TPromptKind::Confirmation, PromptYes | PromptNo, PromptNo);
    return answer == ModalYes ? TChanged::ThisList : TChanged::Nothing;
}

}  // namespace

// What is changed later would pass for sent. In place of an old list, the user may go on with a new one,
// which has the same lines. While the question stands, a plug-in may bring parts, for which he begins another
// list: then the answer is false.
bool TFormStdBestell::MayChangeSentList()
{
    const QString id = m_order.id;
    const QString state = StateOf(m_order);
    const bool isAsked = m_order.WasMailed() || m_order.WentOutLongAgo();
    // Whoever has agreed once to go on with this list or to correct it isn't asked again until its
    // sent mark changes. The ten minutes that ChooseListForParts allows don't matter here.
    if (!isAsked || state == m_continuedList || state == m_correctedList)
        return true;
    const TChanged changed = AskWhatToChange(m_order, NameOf(m_order));
    if (changed == TChanged::Nothing || m_order.id != id)
        return false;
    if (changed == TChanged::NewList)
        OrderAgain();
    else
        m_correctedList = state;
    return true;
}

static QString NameOfPart(const TOrderLine& line)
{
    const QString name = line.values.Get(partNameKey);
    return name.isEmpty() ? TypedNumberIn(line) : name;
}

static QString PiecesOfPart(const TOrderLine& line)
{
    return FormatPieces(line.Quantity(), NameOfPart(line));
}

// How many there are now: whoever orders a listed part again may have typed only what he wants to add.
QString TFormStdBestell::DescribeAdded(const TLineChange& change) const
{
    const auto now = std::ranges::find(m_order.lines, change.before.number, &TOrderLine::number);
    // A change without a number made a new line, so there is no earlier quantity to compare with.
    if (change.before.number.isEmpty() || now == m_order.lines.end())
        return TranslateText("!!%s wurde der Bestellliste hinzugefügt")
            .replace("%s", PiecesOfPart(change.after));
    // A part may stand in several lines. If this line went from 2 to 5 and QuantityOf gives 9 for
    // the part, the text says 9 instead of 9 - 5 + 2 = 6.
    const double all = std::max(m_order.QuantityOf(now->Material()), now->Quantity());
    const double before = all - now->Quantity() + change.before.Quantity();
    return WideFormat(TranslateText("!!%s: jetzt %s statt %s in der Bestellliste"),
                      {NameOfPart(change.after), FormatQuantity(all), FormatQuantity(before)});
}

static QString DescribeSuccessor(const TOrderValues& typed, const TOrderLine& successor)
{
    const QString name = successor.values.Get(partNameKey);
    return TypedNumberIn({.values = typed}) + u' ' +
           WideFormat(TranslateText("!!wurde ersetzt durch %s"), {TypedNumberIn(successor) + u' ' + name});
}

// The empty typed values tell AddParts that the parts come from a parts list and not from the
// keyboard.
bool TFormStdBestell::AddToBasket(const QList<TBasketAddition>& additions)
{
    return NamePartsIfCut(NumbersOf(additions), [&] { return AddParts(additions, {}); });
}

// Gives false when nothing was stored, be it that no part was left, the user cancelled or the
// storing failed. The list is reloaded before the lines are made, because position, other columns
// and quantities are worked out against m_order. The message comes last, since DescribeAdded needs
// the list as ShowStored has left it.
bool TFormStdBestell::AddParts(const QList<TBasketAddition>& additions, const TOrderValues& typed,
                               const QString& otherVersions)
{
    // Who types from paper goes on with the next part, and would answer a question that he hasn't seen.
    const bool isTyped = !typed.Names().isEmpty();
    const QList<TBasketAddition> parts = WithSuccessors(*this, additions, !isTyped);
    if (parts.isEmpty() || !ReloadForParts())
        return false;
    const bool isAsked = parts.size() == 1 && parts[0].asksUser;
    bool isAllTaken = true;
    QList<TLineChange> changes;
    for (TBasketAddition part : parts) {
        if (isTyped && part.position == TPositionKey())  // a successor of what was typed
            part.position =
                ChoosePosition(m_order, FindPartByNumber(GetDbs(), part.material.number), part.material);
        TOrderLine added = MakeOrderLine(GetDbs(), GetDatabaseLanguage(), part);
        FillOtherColumns(GetDbs(), GetDatabaseLanguage(), m_order, added);
        // TakeTyped stands before isAllTaken so that it runs for each part, also after one whose
        // typed values weren't all taken.
        if (isTyped)
            isAllTaken = TakeTyped(GetConfig(), typed, added) && isAllTaken;
        // Each change is worked out against the list as shown, without the changes before it. Two
        // additions of the same new part first meet in WithChanges.
        changes += ChangeThatAdds(GetDbs(), GetDatabaseLanguage(), m_order, added, isAsked);
    }
    // Nothing is read once the parts are stored: a server that goes away would make that look like a failure.
    const bool isReplaced = isTyped && changes.size() == 1 &&
                            changes[0].after.Material() !=
                                MakeOrderLine(GetDbs(), GetDatabaseLanguage(), additions[0]).Material();
    if (isAsked) {
        const std::optional<TLineChange> stored = AskAndStore("!!Bestellen", changes[0]);
        if (!stored)
            return false;
        changes[0] = *stored;
    } else {
        // StoreLines works on its own copy of the changes. If the user chose another list on the
        // way, those here still name lines of the former one, and ShowStored then looks for the
        // line by its values.
        if (!StoreLines(m_order, changes)) {
            DropUnstoredList();
            return false;
        }
        ShowStored(changes.last());
    }

    const QString text = isReplaced ? DescribeSuccessor(typed, changes[0].after)
                         : changes.size() == 1
                             ? DescribeAdded(changes[0])
                             : TranslateText("!!%d Teile wurden der Bestellliste hinzugefügt")
                                   .replace("%d", QString::number(changes.size()));
    if (!IsActive())
        m_tabs->setCurrentIndex(PositionsSheet);  // whoever comes from the parts list looks for the part
    QStringList notes = {text + ": " + NameOf(m_order)};
    if (!otherVersions.isEmpty())
        notes += otherVersions;
    if (!isAllTaken)
        notes += TranslateText("!!Es gelten die Angaben des Katalogs.");
    ShowStatusText(notes.join(". "));
    return true;
}

// Tries until the list is stored or the user gives up. ChangeLines answers with nothing when the
// stored list is no longer the one shown, or has gone out while more is being ordered; then the
// list is reloaded, the user is asked again where needed, and the same changes are tried on what
// is shown now.
bool TFormStdBestell::StoreLines(const TOrderList& order, QList<TLineChange> changes)
{
    // Only the changed lines are checked for values that would be cut, and not those that the list
    // holds already.
    TOrderList changed;
    for (const TLineChange& change : changes)
        changed.lines += change.after;
    if (!MayCut(changed))
        return false;
    // The wait cursor lasts as long as this call, so it is gone before a question can come up.
    const auto store = [&] {
        const auto cursor = CreateWaitCursor();  // the server may be slow
        return m_store.ChangeLines(order, changes);
    };
    if (const std::optional<TOrderList> stored = store()) {
        m_stored = *stored;
        // Taken over at once: with an empty id, the next storing would insert the whole list a
        // second time.
        m_order.id = m_stored.id;
        ShowStatusText({});  // what it says of an earlier change may be wrong now
        const auto isChanged = [](const TLineChange& change) { return change.before != change.after; };
        if (m_stored.HasGoneOutSince(order) && std::ranges::any_of(changes, isChanged))
            TellGoneOutMeanwhile();
        return true;
    }
    // Copied first, because order may be m_order itself. After the reload both ids would be the
    // same, and changes meant for lines of the former list would go into the new one.
    const QString id = order.id;
    if (!ReloadForParts())
        return false;
    if (m_order.id != id)
        std::ranges::transform(changes, changes.begin(), ForAnotherList);
    return StoreLines(m_order, changes);
}

void TFormStdBestell::ShowStored(const TLineChange& change)
{
    QList<TOrderList> heads = m_heads;
    heads.removeIf([](const TOrderList& list) { return list.id.isEmpty(); });  // it has got an id now
    const auto list = std::ranges::find(heads, m_stored.id, &TOrderList::id);
    if (list == heads.end())
        heads += TOrderList{m_stored.id, m_stored.head};
    else
        list->head = m_stored.head;
    // From here on m_order holds what was stored, which the search for the line below relies on.
    Show(heads, m_stored);
    // A line that another viewer has deleted meanwhile is stored anew, and its number may be his new line's.
    auto line = std::ranges::find(m_order.lines, change.before.number, &TOrderLine::number);
    if (line == m_order.lines.end() || line->values != change.after.values)
        if (const auto stored = std::ranges::find(m_order.lines, change.after.values, &TOrderLine::values);
            stored != m_order.lines.end())
            line = stored;
    // If neither number nor values were found, this is the row behind the last one, hence the
    // nearest.
    if (HasBaskets())
        m_grid->SelectNearestRow(int(line - m_order.lines.begin()));
    // The next key belongs to the line that looks selected, and not to the button that was pressed before.
    // Only "New item" goes on with the next one.
    const QWidget* focused = window()->focusWidget();
    if (IsActive() && isAncestorOf(focused) && !m_sheets->isAncestorOf(focused) &&
        !TTypedEntries::IsEntry(focused))
        FocusSheet();
}

void TFormStdBestell::DeleteSelectedLines()
{
    if (!IsOffered(DeleteLine))
        return;
    // Comes before the selection is read, since storing a typed entry may change the very line
    // that is to be deleted.
    StoreTyped();
    const QList<TOrderLine> lines = SelectedLines();
    // first needs a selected row, which IsOffered has to make sure of.
    const int row = m_grid->SelectedItems().first()->Index();
    if (!MayChangeSentList())
        return;
    // Copied only here, because MayChangeSentList may have put a new list in place of the old one.
    const TOrderList order = m_order;
    if (lines.size() > 1 &&
        ShowMessageDialog("!!Alle markierten Positionen löschen?", TPromptKind::Confirmation,
                          PromptYes | PromptNo, PromptNo) != ModalYes)
        return;
    // Asked before the deletion: when the last line goes, DeleteLines clears the sent mark, and
    // nobody could tell afterwards.
    const bool hasGoneOut = m_store.Read(order.id).value_or(order).HasGoneOutSince(order);
    const bool isDeleted = m_store.DeleteLines(order, lines);
    ShowStatusText({});  // it may say that these were added
    if (!Reload())
        return;
    if (isDeleted) {
        m_grid->SelectNearestRow(row);
        FocusSheet();  // from "Delete", where the next key would delete another line
    }
    if (isDeleted && lines.size() == 1)  // nothing was asked
        ShowStatusText(TranslateText("!!%s wurde aus der Bestellliste gelöscht")
                           .replace("%s", PiecesOfPart(lines.front())));
    // DeleteLines deletes either everything that was selected or nothing, so a refusal means that
    // the lines are all as another viewer left them.
    if (!isDeleted)
        TellChangedMeanwhile();
    else if (hasGoneOut)
        TellGoneOutMeanwhile();
}
