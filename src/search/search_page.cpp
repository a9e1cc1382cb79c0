/*
 * Builds the search page from three panes, one for each kind of search, and keeps their state in
 * the user's settings. A pane has a panel for typing beside one or two lists of hits. The index of
 * a tab is also the index into m_panes, the page of m_stack and the value of TKind, so all of them
 * must be made in the same order. Panels and lists report by signals connected in MakePane, which
 * start a search or pass a chosen hit on to the host. StoreState writes under the same keys that
 * LoadState reads.
 */
#include "search/search_page.h"

#include "database/catalogue_database.h"
#include "database/lookups.h"
#include "fields/user_settings.h"
#include "foundation/text/translation.h"
#include "frame/page_registry.h"
#include "interface/edits/value_clicks.h"
#include "interface/forms/component_translation.h"
#include "interface/forms/form_building.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"
#include "search/document_hit_list.h"
#include "search/part_hit_list.h"
#include "search/search_keys.h"
#include "search/search_panel.h"

#include <QLineEdit>
#include <QShortcut>
#include <QStackedWidget>
#include <QTabBar>
#include <QVBoxLayout>

namespace {

constexpr int searchHelpContext = 5020;
// In the order of TKind, since the index of a caption becomes the kind of its pane.
const QStringList kindCaptions = {"!!Teile", "!!Dokumente", "!!Teile und Dokumente"};

QString StateKey(TArvConfig& config, bool create, int kind)
{
    return TArvUserSettings::GetUserKeyPath(config, create) + keys::SearchPageState + QString::number(kind);
}

// The list is counted within its pane: that of the documents is 0 in their own pane but 1 in the
// combined one, where the parts come first. There it is kept under "\Search2\Columns1".
QString ColumnsKey(const QString& stateKey, int list)
{
    return stateKey + "\\Columns" + QString::number(list);
}

}  // namespace

void RegisterSearchPage(TPageRegistry& registry)
{
    registry.MakeSearchPage = [](TArvForm& owner, TPageHost& host) {
        return new TFormStdSucheUndPdf(owner, host);
    };
}

QList<THitList*> TFormStdSucheUndPdf::TPane::Lists() const
{
    QList<THitList*> lists = {parts, documents};
    // A pane for one kind holds a null for the other list, and the callers use what they get
    // without a test.
    lists.removeAll(nullptr);
    return lists;
}

THitList* TFormStdSucheUndPdf::TPane::ListWithHits() const
{
    THitList* found = nullptr;
    // The first list with rows is taken, and a later one replaces it only when its grid has the
    // focus. With hits in both and the cursor among the documents, the documents win. A focused
    // list without rows gives way to the other.
    for (THitList* list : Lists())
        if (list->Grid().RowCount() > 0 && (!found || list->Grid().hasFocus()))
            found = list;
    return found;
}

TFormStdSucheUndPdf::TFormStdSucheUndPdf(TArvForm& owner, TPageHost& host)
    : TSearchPage(&owner),
      m_host(host),
      m_kinds(new QTabBar),
      m_stack(new QStackedWidget)
{
    HelpContext = searchHelpContext;
    m_kinds->setObjectName("TabsKinds");
    m_kinds->setExpanding(false);
    // addTab returns 0, 1 and 2, which become the kinds.
    for (const QString& caption : kindCaptions)
        MakePane(TKind(m_kinds->addTab(caption)));
    // Connected only after the panes are made: the first tab added becomes current at once, and
    // would get here before the stack has a page for it.
    connect(m_kinds, &QTabBar::currentChanged, this, [this](int kind) {
        // The index is -1 when no tab is current, and there is no such pane.
        if (kind < 0)
            return;
        m_stack->setCurrentIndex(kind);
        setFocusProxy(CurrentPane().panel);
        CurrentPane().panel->SelectTypedText();
        ShowStatus();
    });
    // The signal comes while the mouse button goes down, before the tab changes. Being queued, the
    // focus moves after that, to the panel of the new tab. A click on the tab that is already
    // current brings the cursor back, too.
    connect(m_kinds, &QTabBar::tabBarClicked, this, qOverload<>(&QWidget::setFocus), Qt::QueuedConnection);
    // The handler above has not run for the first tab, so its panel is made the proxy here.
    setFocusProxy(CurrentPane().panel);
    SetKindVisible(Documents, false);
    SetKindVisible(Combined, false);
    new QShortcut(QKeySequence::Print, this, this, [this] {
        if (THitList* list = CurrentPane().ListWithHits())
            list->Print();
    });

    auto* layout = MakeTightLayout<QVBoxLayout>(this);
    layout->addWidget(m_kinds);
    layout->addWidget(m_stack, 1);
    // Needs the panes and their lists. A panel whose editors are still to come keeps the values
    // until it makes them.
    LoadState();
}

// The action belongs to the bar and would outlive the page. Being a widget action, it takes the
// quick field along when it is deleted. If the bar went first, the pointer is already null.
TFormStdSucheUndPdf::~TFormStdSucheUndPdf() { delete m_quickAction; }

void TFormStdSucheUndPdf::MakePane(TKind kind)
{
    TPane& pane = m_panes[kind];
    // Only the pane for parts has a field for each column, the others have one for a word. The
    // scope is an assembly, which narrows the search for parts, so the pane for documents has no
    // row for it.
    pane.panel = new TSearchPanel(*this, kind == Parts, kind != Documents);
    connect(pane.panel, &TSearchPanel::SearchRequested, this, [this, kind] { Search(kind); });
    connect(pane.panel, &TSearchPanel::ScopeRequested, this, &TFormStdSucheUndPdf::ChooseScope);
    // The reference stays valid as long as the page, because the panes stand in an array that is a
    // member and do not move.
    connect(pane.panel, &TSearchPanel::HitsRequested, this, [&pane] {
        if (THitList* list = pane.ListWithHits())
            list->setFocus();
    });
    if (kind != Documents) {
        // Both panes with parts share m_scope, so the button in one of them resets the scope of
        // both.
        connect(pane.panel, &TSearchPanel::Cleared, this, [this] {
            m_scope = m_root;
            ShowScope();
        });
        pane.parts = new TPartHitList(*this, m_host);
        connect(&pane.parts->Grid(), &TNqStringGrid::NumberNotFound, this,
                &TFormStdSucheUndPdf::QuickSearchFor);
        connect(pane.parts, &TPartHitList::Finished, this, [this, &pane] { PartSearchFinished(pane); });
        connect(pane.parts, &THitList::HitChosen, this, [this, &pane] {
            // Set before the host is told, since GetSelectedPart and GetSelectedAssembly answer
            // from the list noted here.
            m_chosenParts = pane.parts;
            m_host.ShowSelectedPartHit();
            m_host.RefreshCataloguePages();
        });
    }
    if (kind != Parts) {
        pane.documents = new TDocumentHitList(*this, m_host);
        connect(pane.documents, &THitList::HitChosen, this, [this, &pane] {
            m_chosenDocuments = pane.documents;
            m_host.ShowSelectedDocumentHit();
        });
    }

    auto* lists = new TSplitter(Qt::Vertical);
    lists->setChildrenCollapsible(false);
    for (THitList* list : pane.Lists()) {
        lists->addWidget(list);
        connect(list, &TArvForm::StatusCaptionChanged, this, &TFormStdSucheUndPdf::ShowStatus);
        connect(list, &TArvForm::RelatedInfoRequested, this, &TArvForm::FireRelatedInfoRequest);
    }
    pane.splitter = new TSplitter;
    pane.splitter->setChildrenCollapsible(false);
    pane.splitter->addWidget(pane.panel);
    pane.splitter->addWidget(lists);
    // Further width goes to the lists, while the panel keeps its own.
    pane.splitter->setStretchFactor(1, 1);
    // Comes when the handle is dragged, not from setSizes in LoadState. There is one handle, so
    // its position is the width of the panel.
    connect(pane.splitter, &QSplitter::splitterMoved, this, [&pane](int width) { pane.movedWidth = width; });
    m_stack->addWidget(pane.splitter);
}

const TFormStdSucheUndPdf::TPane& TFormStdSucheUndPdf::CurrentPane() const
{
    return m_panes[size_t(m_stack->currentIndex())];
}

void TFormStdSucheUndPdf::SetKindVisible(TKind kind, bool isVisible)
{
    m_kinds->setTabVisible(kind, isVisible);
    QList<TKind> offered = {Parts, Documents, Combined};
    offered.removeIf([this](TKind other) { return !m_kinds->isTabVisible(other); });
    // A single kind leaves nothing to choose, so the bar goes.
    m_kinds->setVisible(offered.size() > 1);
    // When the current tab is not among those offered, the first of them takes over. With none
    // offered, the stack stays as it is.
    if (!offered.isEmpty() && !offered.contains(m_kinds->currentIndex()))
        ShowKind(offered.first());
    // The quick search shows its hits in the pane for parts, and comes and goes with it.
    if (m_quickAction)
        m_quickAction->setVisible(offered.contains(Parts));
}

void TFormStdSucheUndPdf::ShowKind(TKind kind)
{
    // A hidden kind is ignored, so callers need not ask first.
    if (m_kinds->isTabVisible(kind))
        m_kinds->setCurrentIndex(kind);
}

// The next word can be typed at once, also behind a visit to one of the hits.
void TFormStdSucheUndPdf::SetActive(bool active)
{
    const bool comesUp = !IsActive();
    TSearchPage::SetActive(active);
    if (!active)
        return;
    // The exchange stands first, so that the flag is set whatever the option says. Only the first
    // visit turns to the documents, and not even that one if a quick search has set the flag
    // before.
    if (!std::exchange(m_wasActive, true) && m_startsWithDocuments)
        ShowKind(Documents);
    // While the page is up already, a cursor within the panel is left where it is.
    if (TSearchPanel& panel = *CurrentPane().panel; comesUp || !panel.isAncestorOf(window()->focusWidget()))
        panel.BeginTyping();
}

void TFormStdSucheUndPdf::AttachQuickSearch(QToolBar* bar)
{
    // Also takes away the old field, so a second call moves the quick search to another bar, and a
    // null bar just removes it.
    delete m_quickAction;
    if (!bar)
        return;
    m_quickField = new QLineEdit;
    new TValueClicks(*m_quickField);
    LimitSearchedText(*m_quickField);
    m_quickField->setObjectName("edtQuickSearch");
    m_quickField->setPlaceholderText("!!Nummer oder Bezeichnung");
    m_quickField->setToolTip("!!Teil suchen (Strg+K)");
    m_quickField->setFixedSize(Scaled(240), Scaled(Measure::ControlInBar));
    m_quickField->setFocusPolicy(Qt::ClickFocus);  // the tab key stays within the page
    QAction* enter = m_quickField->addAction(GetNamedPicture("ImgSearch"), QLineEdit::LeadingPosition);
    enter->setShortcut(Qt::CTRL | Qt::Key_K);
    // The field is the context object as well, so the connection ends together with it.
    connect(enter, &QAction::triggered, m_quickField, [field = m_quickField.data()] {
        field->setFocus();
        field->selectAll();
    });
    connect(m_quickField, &QLineEdit::returnPressed, this, &TFormStdSucheUndPdf::QuickSearch);
    auto* place = new QWidget;
    auto* margins = new QVBoxLayout(place);
    margins->setContentsMargins(0, 0, Scaled(12), 0);
    margins->addWidget(m_quickField);
    m_quickAction = bar->addWidget(place);
    TranslateComponent(m_quickField);
}

void TFormStdSucheUndPdf::RefreshTexts()
{
    for (int kind = 0; kind < m_kinds->count(); ++kind)
        m_kinds->setTabText(kind, TranslateText(kindCaptions[kind]));
    if (m_quickField)
        TranslateComponent(m_quickField);
    ShowScope();
    ShowStatus();
}

void TFormStdSucheUndPdf::ShowScope()
{
    if (!GetDbs().IsConnected())
        return;
    // The host may have a name for the pages as long as the scope is not narrowed. When it gives
    // none, or a smaller assembly is chosen, the caption comes from the database.
    const QString pages = m_scope == m_root ? m_host.NameCataloguePages() : QString();
    const QString text =
        pages.isEmpty() ? GetAssemblyCaption(GetDbs(), m_scope, GetDatabaseLanguage(), m_root) : pages;
    for (const TKind kind : {Parts, Combined})
        m_panes[kind].panel->SetScopeText(text);
}

void TFormStdSucheUndPdf::ShowStatus()
{
    const TPane& pane = CurrentPane();
    QStringList texts;
    for (const THitList* list : pane.Lists()) {
        // With two lists each text is led by its kind, as in "Teile: …  ·  Dokumente: …". With one
        // list the text stands alone.
        const QString name = kindCaptions[list == pane.parts ? Parts : Documents];
        if (const QString& text = list->GetStatusCaption(); !text.isEmpty())
            texts += pane.Lists().size() > 1 ? TranslateText(name) + ": " + text : text;
    }
    SetStatusCaption(texts.join("  ·  "));
}

QIcon TFormStdSucheUndPdf::GetPageIcon() const { return GetNamedPicture("ImgSearchBig"); }

void TFormStdSucheUndPdf::LoadState()
{
    TArvConfig& config = GetConfig();
    for (int kind = 0; TPane & pane : m_panes) {
        const QString key = StateKey(config, false, kind++);
        // A width that was loaded does not count as moved, so StoreState leaves the stored one
        // alone until the handle is dragged.
        pane.movedWidth.reset();
        pane.panel->SetState(config.ReadStringList(key + "\\Values"));
        pane.splitter->setSizes({config.ReadInteger(key + "\\PanelWidth", Scaled(Measure::FieldColumnWidth)),
                                 Scaled(Measure::FieldColumnWidth)});
        for (int i = 0; THitList * list : pane.Lists())
            list->SetColumnWidths(config.ReadStringList(ColumnsKey(key, i++)));
    }
}

void TFormStdSucheUndPdf::StoreState()
{
    // Until the page has been active or a quick search has run, what an earlier session stored is
    // left untouched.
    if (!m_wasActive)
        return;
    TArvConfig& config = GetConfig();
    TUpdateGuard update(config);
    for (int kind = 0; const TPane& pane : m_panes) {
        const QString key = StateKey(config, true, kind++);
        config.WriteStringList(key + "\\Values", pane.panel->GetState());
        if (pane.movedWidth)
            config.WriteInteger(key + "\\PanelWidth", *pane.movedWidth);
        // Counts as LoadState does, in the order of Lists, so that each list gets its own widths
        // back.
        for (int i = 0; const THitList* list : pane.Lists())
            config.WriteStringList(ColumnsKey(key, i++), list->GetColumnWidths());
    }
    update.Commit();
}
