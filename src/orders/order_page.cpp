/*
 * Shows one order list at a time, on sheets for its lines, details and addresses, and keeps it in
 * step with the database. Load reads the lists and passes them to Show, which replaces m_order,
 * the state that the page and both head sheets share. Typed head values gather in m_typed and are
 * written by StoreTyped, usually from a timer. A second timer polls change marks and reloads when
 * another viewer has written. Typed values must be stored before m_order is replaced, or they
 * would be written to the wrong list.
 */
#include "orders/order_page.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/message_pump.h"
#include "foundation/system/user_name.h"
#include "foundation/text/translation.h"
#include "frame/page_registry.h"
#include "frame/plugin_manager.h"
#include "interface/forms/form_building.h"
#include "interface/forms/late_input.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/typed_entries.h"
#include "interface/forms/waiting.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"
#include "orders/head_sheets.h"
#include "orders/item_reader.h"
#include "orders/lists_elsewhere.h"
#include "orders/missing_items.h"
#include "orders/orders_keys.h"

#include <QApplication>
#include <QBoxLayout>
#include <QComboBox>
#include <QPushButton>
#include <QScopeGuard>
#include <QStackedWidget>
#include <QTabBar>

using namespace std::chrono_literals;

namespace {

constexpr std::chrono::milliseconds followInterval = 500ms;  // for what other viewers change

QHBoxLayout* MakeRow(int verticalMargin)
{
    auto* row = new QHBoxLayout;
    row->setContentsMargins(Scaled(16), Scaled(verticalMargin), Scaled(16), Scaled(verticalMargin));
    row->setSpacing(Scaled(8));
    return row;
}

}  // namespace

// Sets the hook through which the order page is made. It has to run before the first call of
// MakeOrderList.
void RegisterOrderList(TPageRegistry& pages)
{
    pages.MakeOrderList = [](TArvForm& owner, TPageHost& host) { return new TFormStdBestell(owner, host); };
}

TFormStdBestell::TFormStdBestell(TArvForm& owner, TPageHost& host)
    : TFormBestell(&owner),
      m_host(host),
      m_store(GetDbs(), GetCurrentUserName()),
      m_sheets(new QStackedWidget),
      m_storeError(new QLabel),
      m_details(new TOrderDetailsSheet(*this, m_order)),
      m_addresses(new TOrderAddressSheet(*this, m_order))
{
    HelpContext = ordersHelpContext;
    SetGround(*this, QPalette::Base);
    // The order of the sheets must match PositionsSheet, DetailsSheet and AddressSheet, which
    // index both the stack and the tabs.
    m_sheets->addWidget(MakePositionsSheet());
    for (THeadSheet* sheet : std::initializer_list<THeadSheet*>{m_details, m_addresses}) {
        m_sheets->addWidget(sheet);
        connect(sheet, &THeadSheet::Edited, this, &TFormStdBestell::NoteTyped);
        connect(sheet, &THeadSheet::PartScanned, this, &TFormStdBestell::AddNumber);
        sheet->IsPart = [this](const QString& number) { return IsKnownNumber(number); };
    }
    m_storeError->setObjectName("StoreError");
    m_storeError->setTextFormat(Qt::PlainText);
    m_storeError->setWordWrap(true);
    m_storeError->setContentsMargins(Scaled(16), Scaled(8), Scaled(16), Scaled(8));
    SetTextKind(*m_storeError, TTextKind::Error);

    connect(m_details, &TOrderDetailsSheet::Entered, this, [this] {
        if (m_order.lines.isEmpty())  // the items of a new list come next
            m_tabs->setCurrentIndex(PositionsSheet);
    });
    // What is typed among the addresses and not found there may be a part: a known number goes
    // onto the list, and anything else is handed to the quick search.
    connect(&m_addresses->Kinds(), &TNqStringGrid::NumberNotFound, this, [this](const QString& typed) {
        if (IsKnownNumber(typed))
            AddNumber(typed);
        else
            m_host.QuickSearchFor(typed);
    });

    // The bars are built in a fixed order. MakeSheetBar needs the sheets to count and m_grid for
    // the Delete key, and the loop below needs m_lists, m_tabs and the button for a new line.
    auto* layout = MakeTightLayout<QVBoxLayout>(this);
    layout->addWidget(MakeListBar());
    layout->addWidget(MakeHairline());
    layout->addLayout(MakeSheetBar());
    layout->addWidget(MakeHairline());
    layout->addWidget(m_sheets, 1);
    layout->addWidget(m_storeError);
    layout->addWidget(MakeHairline());
    QWidget* outputBar = MakeOutputBar();
    layout->addWidget(outputBar);
    m_storeError->hide();
    for (QWidget* part :
         std::initializer_list<QWidget*>{m_lists, m_lists->parentWidget(), m_tabs, m_details, outputBar})
        TTypedEntries::LetOpen(*part, *m_buttons[NewLine]);

    // One shot for each batch of typing. The timer that follows other viewers repeats, and runs
    // while the page is active.
    m_storeTimer.setSingleShot(true);
    connect(&m_storeTimer, &QTimer::timeout, this, &TFormStdBestell::StoreInPause);
    connect(&m_followTimer, &QTimer::timeout, this, &TFormStdBestell::FollowOtherViewers);
    // Comes last, so that plug-ins find a page whose bars and sheets are complete.
    if (HasApiPluginManager())
        GetApiPluginManager().NotifyOrderWindow(*this);
}

TFormStdBestell::~TFormStdBestell()
{
    // Keeps signals that the grid sends while it is being destroyed from reaching a page that is
    // already partly gone.
    m_grid->disconnect(this);
    // The last attempt to store, made while the sheets still exist. A failure goes to the log, as
    // the page can no longer show it.
    if (!TryToStoreTyped())
        LogFailure(m_storeError->text());
    // The sheets look at m_order, which is gone when the base class would delete them.
    delete m_details;
    delete m_addresses;
}

// The button is also entered in m_buttons under its code, through which UpdateButtons and
// ShowSheet reach it later. An existing code would be overwritten.
void TFormStdBestell::AddButton(QBoxLayout& row, TButtonCode code, const QString& name,
                                const QString& caption, const QString& hint,
                                void (TFormStdBestell::*command)())
{
    QPushButton* button = MakeButton(name, caption, this, [this, command] { Run(command); });
    button->setToolTip(hint);
    row.addWidget(button);
    m_buttons[code] = button;
}

// Names what was scanned over its windows, such as the progress of a mail.
void TFormStdBestell::Run(void (TFormStdBestell::*command)())
{
    TTypedEntries::RunOverPage([&] {
        (this->*command)();
        // Follows the command, so that it includes what the command found missing. It isn't
        // reached if the command throws.
        TellMissingItems({GetDbs(), GetDatabaseLanguage()});
    });
}

QWidget* TFormStdBestell::MakeListBar()
{
    m_lists = new QComboBox;
    m_lists->setObjectName("cbxOrders");
    m_lists->setToolTip("!!Die Bestellliste, in die neue Teile kommen");
    m_lists->setMaximumWidth(Scaled(440));
    m_lists->setMinimumContentsLength(10);
    m_lists->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    // The signal activated comes from the user's choice alone. Filling the box or setting its
    // index in code therefore doesn't switch lists.
    connect(m_lists, &QComboBox::activated, this, &TFormStdBestell::ChooseList);
    m_listRow = MakeRow(12);
    m_listRow->addWidget(m_lists, 100);  // up to its maximum
    AddButton(*m_listRow, NewList, "btnNewOrder", "!!Neue Bestellliste",
              "!!Eine weitere Bestellliste beginnen", &TFormStdBestell::AddList);
    AddButton(*m_listRow, DeleteList, "btnDeleteOrder", "!!Bestellliste löschen",
              "!!Diese Bestellliste mit allen Positionen löschen", &TFormStdBestell::RemoveList);
    m_sent = Named("Sent", new QLabel);
    SetTextKind(*m_sent, TTextKind::Second);
    m_sent->setWordWrap(true);
    m_listRow->addStretch(1);
    auto* bar = new QWidget;
    m_listBar = MakeTightLayout<QVBoxLayout>(bar);
    m_listBar->addLayout(m_listRow);
    m_listBar->addWidget(m_sent);
    SetGround(*bar, QPalette::Window);
    return bar;
}

// Beside the buttons, a narrow window would leave it a column of single words.
void TFormStdBestell::resizeEvent(QResizeEvent* event)
{
    // Called for each change of size, so both branches must bear repetition. Adding the label to
    // one layout takes it out of the one that held it.
    const bool isNarrow = width() < Scaled(900);
    const int margin = isNarrow ? Scaled(16) : 0;
    m_sent->setContentsMargins(margin, 0, margin, margin / 2);
    if (isNarrow)
        m_listBar->addWidget(m_sent);
    else
        m_listRow->insertWidget(m_listRow->count() - 1, m_sent, 100);
    TFormBestell::resizeEvent(event);
}

QLayout* TFormStdBestell::MakeSheetBar()
{
    m_tabs = new QTabBar;
    m_tabs->setObjectName("Sheets");
    m_tabs->setDrawBase(false);
    // The tabs start without a text, which RefreshTexts sets in the current language.
    for (int sheet = 0; sheet < m_sheets->count(); ++sheet)
        m_tabs->addTab(QString());
    // Connected after the tabs are added, since the first one already changes the current index,
    // and ShowSheet would then use buttons that don't exist yet.
    connect(m_tabs, &QTabBar::currentChanged, this, &TFormStdBestell::ShowSheet);
    QHBoxLayout* row = MakeRow(0);
    row->setContentsMargins(Scaled(4), 0, Scaled(16), 0);
    row->addStrut(Scaled(48));
    row->addWidget(m_tabs, 0, Qt::AlignBottom);
    row->addStretch();
    AddButton(*row, NewLine, "btnNewItem", "!!Neue Position",
              "!!Ein Teil eintragen, auch wenn es nicht im Katalog steht", &TFormStdBestell::TypeLine);
    TTypedEntries::LetTypeAhead(*m_buttons[NewLine]);
    AddButton(*row, EditLine, "btnEditItem", "!!Bearbeiten", "!!Menge und Felder der Position ändern",
              &TFormStdBestell::EditSelectedLine);
    AddButton(*row, DeleteLine, "btnDeleteItem", "!!Löschen", "!!Die markierten Positionen löschen",
              &TFormStdBestell::DeleteSelectedLines);
    LetKeyPress(*m_buttons[DeleteLine], *m_grid, QKeySequence::Delete);
    return row;
}

QWidget* TFormStdBestell::MakeOutputBar()
{
    QHBoxLayout* row = MakeRow(8);
    AddButton(*row, MailList, "btnMail", "!!E-Mail...", "!!Die Bestellliste an ihren Empfänger senden",
              &TFormStdBestell::Mail);
    AddButton(*row, PrintList, "btnPrint", "!!Bestellliste drucken...",
              "!!Die Bestellliste mit ihren Adressen drucken", &TFormStdBestell::PrintBasket);
    AddButton(*row, ExportList, "btnExport", "!!Exportieren...", "!!Die Bestellliste als Datei speichern",
              &TFormStdBestell::Export);
    AddButton(*row, ImportList, "btnImport", "!!Importieren...",
              "!!Eine Datei als neue Bestellliste einlesen", &TFormStdBestell::Import);
    m_buttons[MailList]->setIcon(GetNamedPicture("ImgMailNew"));
    m_buttons[MailList]->setDefault(true);
    m_buttons[PrintList]->setIcon(GetNamedPicture("imgPrinter"));
    AddPluginButtons(*row);
    m_totals = new QLabel;
    m_totals->setObjectName("Totals");
    m_totals->setTextFormat(Qt::PlainText);
    m_totals->setWordWrap(true);
    m_totals->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    SetTextKind(*m_totals, TTextKind::Caption);
    row->addWidget(m_totals, 1);
    auto* bar = new QWidget;
    bar->setLayout(row);
    return bar;
}

void TFormStdBestell::RefreshTexts()
{
    m_tabs->setTabText(PositionsSheet, TranslateText("!!Positionen"));
    m_tabs->setTabText(DetailsSheet, TranslateText("!!Angaben"));
    m_tabs->setTabText(AddressSheet, TranslateText("!!Adressen"));
    if (IsActive())  // else it may be the end of the program, after which no plug-in is asked
        ShowPluginCaptions();
    // Without these keys, Show takes the lines for outdated and draws them again even if the order
    // is the same.
    m_gridKeys.clear();
    // Before the first Load there are no lists to show.
    if (!m_heads.isEmpty()) {
        ShowLists();
        ShowLines();
    }
}

void TFormStdBestell::SetActive(bool active)
{
    TFormBestell::SetActive(active);
    m_followTimer.stop();
    if (active) {
        ShowPluginCaptions();
        // With an empty mark, FollowOtherViewers is sure to read the lists anew, even below an
        // open modal form.
        m_changeMark.clear();
        m_isJustOpened = true;
        m_followTimer.start(followInterval);
        FollowOtherViewers();
        // Comes after the lists are read, because FocusSheet asks HasBaskets whether the grid can
        // take the focus.
        FocusSheet();
    } else if (!TryToStoreTyped()) {
        ShowErrorMessage(m_storeError->text());
    }
}

// While the database is closed, the user's settings may be reset, and with them the widths of the columns.
void TFormStdBestell::DatabaseChanged(TArvDbs& dbs, bool& continueToChildren)
{
    // An empty mark also makes the next poll read the lists again, now from the database that is
    // open then.
    m_gridKeys.clear();
    m_changeMark.clear();
    TFormBestell::DatabaseChanged(dbs, continueToChildren);
}

// The focus doesn't go to the box of the lists, where a key would choose another list.
void TFormStdBestell::FocusSheet()
{
    (HasBaskets() && m_tabs->currentIndex() == PositionsSheet ? static_cast<QWidget*>(m_grid) : m_tabs)
        ->setFocus();
}

bool TFormStdBestell::MayClose()
{
    // Storing is tried first. If it fails and something would be lost, the user decides, and
    // declining keeps the page open.
    if (TryToStoreTyped())
        return true;
    if (MayLoseTyped() && !AskToDiscardChanges(m_storeError->text(), TPromptKind::Error))
        return false;
    // Emptied so that the destructor doesn't try to store what the user has just given up.
    m_typed.clear();
    return true;
}

void TFormStdBestell::ShowSheet(int sheet)
{
    // Asked before the switch, which hides the old sheet and so takes the focus from it.
    const bool hadFocus = m_sheets->isAncestorOf(window()->focusWidget());
    m_sheets->setCurrentIndex(sheet);
    if (hadFocus && sheet == PositionsSheet)
        FocusSheet();
    for (const TButtonCode code : {NewLine, EditLine, DeleteLine})
        m_buttons[code]->setVisible(sheet == PositionsSheet);
}

bool TFormStdBestell::IsOffered(TButtonCode code) const
{
    // Codes without a condition below, such as NewList and ImportList, start out as offered. A
    // plug-in can still refuse them.
    bool state = true;
    if (code == EditLine || code == DeleteLine)
        state = !m_grid->SelectedItems().isEmpty();
    else if (code == DeleteList)
        state = !m_order.id.isEmpty();
    else if (code == PrintList || code == ExportList || code == MailList)
        state = HasBaskets();
    const bool isRefused = HasApiPluginManager() && GetApiPluginManager().QueryOrderButtonState(code, state);
    return state && !isRefused;
}

void TFormStdBestell::UpdateButtons()
{
    for (const auto& [code, button] : m_buttons.asKeyValueRange())
        button->setEnabled(IsOffered(code));
    UpdatePluginButtons();
}

void TFormStdBestell::Load(const QString& id)
{
    // With no lists at all, a new one that isn't stored yet is shown. If the wanted list is gone,
    // the last one takes its place, and its lines have to be read separately.
    QList<TOrderList> heads = m_store.ReadHeads(id);
    TOrderList order;
    if (heads.isEmpty()) {
        order = m_store.MakeNew();
        heads = {order};
    } else {
        const auto found = std::ranges::find(heads, id, &TOrderList::id);
        const bool isThere = found != heads.end();
        order = isThere ? *found : heads.last();
        // The copy in order keeps the lines. The entry in heads gives them up, so that a change of
        // lines alone doesn't make the heads look different in Show.
        if (isThere)
            found->lines.clear();
        else
            order.lines = m_store.ReadLines(order.id);
    }
    Show(heads, order);
}

void TFormStdBestell::Show(const QList<TOrderList>& heads, const TOrderList& order)
{
    // Both this and the selection must be taken before m_order is replaced. Drawing just what
    // differs spares the grid when a poll brings nothing new.
    const bool isAsShown = order == m_order && !m_gridKeys.isEmpty();
    const QList<TOrderLine> selected = order.id == m_order.id ? SelectedLines() : QList<TOrderLine>();
    // Rows and half-typed entries belong to the list that was shown, and must not carry over to
    // another one.
    if (order.id != m_order.id) {
        m_grid->SetRowCount(0);
        m_details->ForgetTyping();
        m_addresses->ForgetTyping();
    }
    // While typed values are still waiting, the message that they aren't stored has to stay.
    if (m_typed.isEmpty()) {  // the server answers again
        m_storeError->hide();
        m_followTimer.setInterval(followInterval);
    }
    m_order = order;
    // The exchange stores the new heads and compares the previous ones with them in one step.
    if (std::exchange(m_heads, heads) != heads || !isAsShown)
        ShowLists();
    if (!isAsShown) {
        ShowLines();
        SelectAgain(selected);
    }
    m_details->ShowOrder();
    m_addresses->ShowOrder();
    UpdateButtons();
}

bool TFormStdBestell::Reload()
{
    // Must come before the id is read: storing can give a new list its id, and Load would replace
    // the order to which the typed values belong.
    StoreTyped();
    const QString id = m_order.id;
    const QString name = NameOf(m_order);
    Load(id.isEmpty() ? m_store.ReadCurrent() : id);
    // False tells the caller that another list shows now, so whatever it was about to do no longer
    // applies. A list that never had an id can't have been deleted.
    if (id.isEmpty() || id == m_order.id)
        return true;
    if (isAncestorOf(window()->focusWidget()))
        m_tabs->setFocus();  // what is being typed isn't for the list that shows now
    ShowInfoMessage(TranslateText("!!Diese Bestellliste gibt es nicht mehr. Vielleicht wurde sie in einem "
                                  "anderen Fenster gelöscht.") +
                    u'\n' + name);
    return false;
}

void TFormStdBestell::SwitchTo(const QString& id)
{
    ShowStatusText({});  // it may tell of the list that was shown
    Load(id);
    // Notes the id of the list that shows, which differs from the one asked for if that has been
    // deleted.
    m_store.NoteCurrent(m_order.id);
}

// Reads what other viewers have changed, but not below a dialog, menu or open box, which is about the lists
// as they were shown.
void TFormStdBestell::FollowOtherViewers()
{
    // Typed values go first, since Reload would store them in passing. A modal form holds the poll
    // back once there is a mark, but not the first reading after opening.
    if (!m_typed.isEmpty() || !GetDbs().IsConnected() || IsLettingMessagesThrough() ||
        QApplication::activePopupWidget() || (!OpenModalForms().isEmpty() && !m_changeMark.isEmpty()))
        return;
    const TTimerPace pace(m_followTimer, followInterval);
    try {
        TArvDbsDataBase& database = GetDbs().GetDataBase();
        if (m_isJustOpened) {
            NoteListsThatHaveLeft(GetDbs());
            ShowLists();
            m_isJustOpened = false;
        }
        // Taken before the reload, so that a change arriving in between is found at the next poll.
        // If Reload throws, the old mark stays and the next poll tries again.
        const QString mark = database.ReadChangeMark(BEST_H) + u' ' + database.ReadChangeMark(BESTELL);
        if (mark != m_changeMark)
            Reload();
        m_changeMark = mark;
        m_storeError->hide();
    } catch (const NqException& error) {
        m_storeError->setText(TranslateText(error.Text()));
        m_storeError->show();
    }
}

void TFormStdBestell::ReadBasketAgain()
{
    // The mark read from the database contains at least the space, so it never equals an empty
    // one, and the lists are read again.
    m_changeMark.clear();  // what this viewer itself writes doesn't change it
    FollowOtherViewers();
}

void TFormStdBestell::ShowCurrentBasket()
{
    StoreTyped();
    Load(m_store.ReadCurrent());
}

void TFormStdBestell::TellChangedMeanwhile()
{
    ShowInfoMessage("!!Es wurde nichts gelöscht. Die Bestellliste ist inzwischen in einem anderen Fenster "
                    "geändert worden.");
}

void TFormStdBestell::TellGoneOutMeanwhile()
{
    ShowInfoMessage("!!Die Bestellliste ist inzwischen in einem anderen Fenster gesendet, gedruckt oder "
                    "exportiert worden. Was hinausging, enthält Ihre Änderung nicht.");
}

void TFormStdBestell::NoteTyped(const QString& field, const QString& before, const QString& value)
{
    // Keeps the value from before the first edit: typing "A", "Ab", "Abc" leaves before as "A" and
    // after as "Abc". The store can then tell the user's change from those of others.
    if (!m_typed.contains(field))
        m_typed[field].before = before;
    m_typed[field].after = value;
    m_order.head.Set(field, value);
    m_lists->setItemText(m_lists->currentIndex(), ChoiceOf(m_order));
    // A running timer isn't started again, so steady typing is stored about every 300 ms instead
    // of being put off until a pause.
    if (!m_storeTimer.isActive())
        m_storeTimer.start(300ms);
}

void TFormStdBestell::StoreTyped()
{
    if (m_typed.isEmpty())
        return;
    TStoredHead stored;
    try {
        stored = m_store.ChangeHead(m_order, m_typed);
    } catch (const TUnansweredCommit&) {
        // The commit may or may not have taken effect. Noting what was sent lets the next attempt
        // allow for values that are already stored. As with any other exception, m_typed stays
        // filled.
        for (THeadChange& change : m_typed)
            change.sent = change.after;
        throw;
    }
    // A list that was new gets its id here, and later changes then go to the same record.
    m_order.id = stored.id;
    // Emptied before the message below, during which the timers go on and could store the same
    // values twice.
    m_typed.clear();
    m_changeMark.clear();
    m_storeError->hide();
    if (stored.hasOtherLines)
        ShowInfoMessage(
            "!!Die Bestellliste ist inzwischen in einem anderen Fenster geändert worden. Was gesendet, "
            "gedruckt oder exportiert wurde, enthält diese Änderungen nicht.");
}

// Doesn't open a message box, because it also runs from a timer and the destructor. The reason is
// left in m_storeError, from which callers take the text, and another attempt follows in two
// seconds.
bool TFormStdBestell::TryToStoreTyped()
{
    try {
        StoreTyped();
        return true;
    } catch (const NqException& error) {
        const QString ofSent = "!!Dass diese Bestellliste hinausgegangen ist, ist noch nicht gespeichert.";
        m_storeError->setText(m_typed.contains(SentField())
                                  ? TranslateText(ofSent) + u'\n' + TranslateText(error.Text())
                                  : DescribeUnstored(error));
        m_storeError->show();
        m_storeTimer.start(2s);
        return false;
    }
}

// False when there is only the mark of a list that has gone out, with its day: the next start stores them.
bool TFormStdBestell::MayLoseTyped() const
{
    QStringList fields = m_typed.keys();
    if (IsUnstoredSendingNoted(GetConfig(), m_order))
        fields.removeIf(
            [](const QString& field) { return field == SentField() || field == BEST_H::B_DATUM; });
    return !fields.isEmpty();
}

// A viewer that holds the lock for long would otherwise freeze the window at each new attempt.
void TFormStdBestell::StoreInPause()
{
    // The timer fires once, so it has to be started again here, or the typed values would wait for
    // the next edit.
    if (IsLettingMessagesThrough())  // a plug-in may have a transaction open
        return m_storeTimer.start(300ms);
    TArvDbsDataBase& database = GetDbs().GetDataBase();
    // Restores the waiting on every way out, so that other users of the database don't inherit the
    // impatient setting.
    const auto waitAgain = qScopeGuard([&] { database.SetWaitsForOthers(true); });
    // The first attempt waits for a lock. While an error shows, further ones give up at once. The
    // test is for isHidden, as isVisible would also be false when just the page is hidden.
    database.SetWaitsForOthers(m_storeError->isHidden());
    TryToStoreTyped();
}

bool TFormStdBestell::MayCut(const TOrderList& order) const
{
    // Names no more values than fit on the screen.
    const QStringList tooLong = m_store.FindValuesTooLong(order);
    QStringList shown;
    // With 12 values, ten are listed and a single "…" stands for the other two. A value of more
    // than 200 characters is cut for display.
    for (const QString& value : tooLong.mid(0, 10))
        shown += value.size() > 200 ? QString(value.left(200).simplified() + "…") : value.simplified();
    if (shown.size() < tooLong.size())
        shown += "…";
    // If nothing is too long, no dialog appears and the answer is yes. Otherwise anything but OK
    // means no.
    return tooLong.isEmpty() ||
           ShowListMessageDialog("!!Diese Werte sind zu lang für die Bestellliste und werden gekürzt.", shown,
                                 TPromptKind::Warning, PromptOk | PromptCancel) == ModalOk;
}
