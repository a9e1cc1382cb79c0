/*
 * Shows a list of pages beside the chosen page and registers the built-in ones. Each time the
 * hidden window is shown, it builds its pages from the registry for the stored request, so
 * SetRequest has to come first; closing deletes them. A row of the list and its entry in m_pages
 * share one index, and m_current is that of the embedded page, or -1. Changing the page,
 * refreshing and closing first ask the current page whether it may be left. When a page asks to go
 * elsewhere in the program, the window closes before the host is called.
 */
#include "information/information_window.h"

#include "database/catalogue_database.h"
#include "database/part_history.h"
#include "foundation/text/translation.h"
#include "frame/frame_keys.h"
#include "frame/page_registry.h"
#include "frame/plugin_manager.h"
#include "information/common_info_page.h"
#include "information/document_pages.h"
#include "information/history_page.h"
#include "information/information_keys.h"
#include "information/usage_page.h"
#include "interface/forms/foreign_call.h"
#include "interface/forms/form_building.h"
#include "interface/forms/waiting.h"
#include "interface/grid/string_grid.h"
#include "interface/style/enter_key.h"
#include "interface/style/looks.h"

#include <QBoxLayout>
#include <QCloseEvent>
#include <QPainter>
#include <QPushButton>
#include <QScreen>
#include <QTimer>

using namespace std::chrono_literals;

void RegisterBuiltInRelatedInfoPages()
{
    const QString& part = keys::PartRelatedInfo;
    // BuildPages compares sectionKey with the contextKey of the request. baseKey is where the page
    // keeps its settings, and what a preferred key is searched in.
    RegisterRelatedInfoPage({.sectionKey = part,
                             .baseKey = part + keys::CommonInfoPage,
                             .displayText = "!!Allgemeine Infos",
                             .makeProvider = MakeProvider<TRelatedInfoCommonInfo>,
                             .isCommonInfo = true,
                             .isVisibleByDefault = false});
    RegisterRelatedInfoPage(
        {part, keys::DocumentLinksPage, "!!Dokumentenlinks", MakeProvider<TRelatedInfoDokuLinks>});
    RegisterRelatedInfoPage({.sectionKey = part,
                             .baseKey = part + keys::UsagePage,
                             .displayText = "!!Verwendung",
                             .makeProvider = MakeProvider<TRelatedInfoUsage>,
                             .isCommonInfo = true});
    RegisterRelatedInfoPage(
        {part, part + keys::HistoryPage, "!!Teilehistorie", MakeProvider<TRelatedInfoHistory>});
    // One entry per section, since a request sees only the entries of its own section.
    for (const QString& section : {part, keys::ImageRelatedInfo, keys::DocumentRelatedInfo})
        RegisterRelatedInfoPage({.sectionKey = section,
                                 .baseKey = section + keys::NotesPage,
                                 .displayText = "!!Notiz",
                                 .makeProvider = MakeProvider<TRelatedInfoNotiz>,
                                 .isCommonInfo = section != keys::DocumentRelatedInfo,
                                 .isVisibleInHostMode = false});
}

void RegisterInformationWindow(TPageRegistry& pages)
{
    RegisterBuiltInRelatedInfoPages();
    pages.MakeRelatedInfoWindow = [](TArvForm& owner, TPageHost& host) {
        return new TFormRelatedInfo(owner, host);
    };
}

TFormRelatedInfo::TFormRelatedInfo(TArvForm& owner, TPageHost& host)
    : TRelatedInfoWindow(&owner),
      m_host(host),
      m_heading(new THeading({}, TTextKind::Headline)),
      m_pageList(new TNqStringGrid),
      m_pageHeading(new THeading({}, TTextKind::Headline)),
      m_pageHost(new QWidget)
{
    setObjectName("FormRelatedInfo");
    HelpContext = 5005;
    m_heading->setContentsMargins(Scaled(16), Scaled(16), Scaled(16), Scaled(16));
    m_pageHeading->setContentsMargins(Scaled(16), Scaled(12), Scaled(16), Scaled(12));
    m_pageHost->setObjectName("PanelDetail");
    // Place in the providers adds the page's form to this layout, so it must exist before a page
    // is embedded.
    MakeTightLayout<QVBoxLayout>(m_pageHost);

    auto* work = new QWidget;
    SetGround(*work, QPalette::Base);
    auto* page = MakeTightLayout<QVBoxLayout>(work);
    auto* body = MakeTightLayout<QHBoxLayout>();
    auto* layout = MakeTightLayout<QVBoxLayout>(this);
    page->addWidget(m_pageHeading);
    page->addWidget(m_pageHost, 1);
    body->addWidget(MakePageColumn());
    body->addWidget(MakeHairline(Qt::Vertical));
    body->addWidget(work, 1);
    layout->addWidget(m_heading);
    layout->addWidget(MakeHairline());
    layout->addLayout(body, 1);
    // On a small screen the window shrinks to fit: with 800 x 600 available, 840 x 620 becomes 800
    // x 600.
    resize(QSize(Scaled(840), Scaled(620)).boundedTo(screen()->availableSize()));
}

// For a window that is deleted without being closed; after a close there is nothing left to clear.
// The child widgets that ClearPages uses still exist here.
TFormRelatedInfo::~TFormRelatedInfo() { ClearPages(); }

QWidget* TFormRelatedInfo::MakePageColumn()
{
    m_pageList->setObjectName("Pages");
    m_pageList->setFrameShape(QFrame::NoFrame);
    m_pageList->UseTreeLook();
    m_pageList->setRootIsDecorated(true);  // room for the mark of the current page
    m_pageList->setIndentation(Scaled(8));
    m_pageList->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_pageList->SetMultiSelect(false);
    m_pageList->SetColumns({{.stretches = true}});
    // The row's index is used unchecked. That holds because rows are added after m_pages is filled
    // and removed before it is emptied.
    m_pageList->OnTextNeeded = [this](TNqGridItem& row, int) {
        return CaptionOf(m_pages.at(size_t(row.Index())));
    };
    m_pageList->OnItemDraw = [this](QPainter& painter, const QRect& cell, TNqGridItem& row, int) {
        QColor veil = palette().color(QPalette::Window);  // the grid takes no pale colours for texts
        veil.setAlphaF(0.6F);
        if (!m_pages.at(size_t(row.Index())).isEnabled)
            painter.fillRect(cell, veil);
    };
    m_pageList->OnChanging = [this](TNqGridItem& row) { return m_pages.at(size_t(row.Index())).isEnabled; };
    m_pageList->installEventFilter(this);
    // ShowPage selects a row itself and may so come back here. It returns at once for the current
    // page and for -1, which ends the circle.
    connect(m_pageList, &TNqStringGrid::SelectionChanged, this,
            [this] { ShowPage(m_pageList->GetSelectedRow()); });
    // ShowPage must come before FocusPageToType, which asks the page at m_current. The later
    // selection signal then finds the page already shown.
    connect(m_pageList, &TNqStringGrid::CellClicked, this, [this](const TNqGridSpot& spot) {
        ShowPage(spot.item->Index());  // the selection is told later
        FocusPageToType();
    });
    auto* column = new QWidget;
    column->setFixedWidth(Scaled(Measure::TreeWidth));
    auto* layout = new QVBoxLayout(column);
    layout->setContentsMargins(0, Scaled(8), 0, 0);
    auto* buttons = new QHBoxLayout;
    buttons->setContentsMargins(Scaled(8), 0, Scaled(8), Scaled(16));
    buttons->addWidget(MakeButton("btnClose", "!!Schließen", this, &QWidget::close));
    layout->addWidget(m_pageList);
    layout->addLayout(buttons);
    return column;
}

TRelatedInfoEvents TFormRelatedInfo::MakeEvents()
{
    TRelatedInfoEvents events;
    events.OnPageNotify = [this](const TPositionKey& position) {
        // The arguments are captured by value, because the page that passed them is gone when the
        // step runs.
        CloseAndThen([=, this] { m_host.ShowCatalogueRow(position); });
    };
    events.OnDocumentRequest = [this](const TDocumentKey& document, const QString& page) {
        CloseAndThen([=, this] { m_host.ShowDocumentFromRelatedInfo(document, page); });
    };
    events.OnDocumentLinkRequest = [this](const TDocumentKey& document) {
        return m_host.IsChapterInDocumentPage(document);
    };
    // Without a basket the event stays unset.
    if (m_host.HasBasket())
        events.OnOrderParts = [this](const TArvRecords& positions, bool resolvesHistory) {
            CloseAndThen([=, this] { m_host.AddToBasket(AdditionsOf(positions, resolvesHistory)); });
        };
    events.OnShowUsage = [this](const TAssemblyPath& path, const QString& runningNumber) {
        CloseAndThen([=, this] { m_host.ShowAssemblyPath(path, runningNumber); });
    };
    events.OnNotesChanged = [this] { m_host.RefreshNoteMarks(); };
    events.OnCloseAndThen = std::bind_front(&TFormRelatedInfo::CloseAndThen, this);
    return events;
}

// Later: closing deletes the page that asks for it.
void TFormRelatedInfo::CloseAndThen(const std::function<void()>& step)
{
    // The step is copied for the same reason: its caller may be deleted by the time it runs. Both
    // the queued call and the timer are bound to this window and lapse with it.
    const auto leave = [this, step] {
        // The step runs only if close() succeeds. A page that refuses to be left makes closeEvent
        // ignore the event, and the step is dropped; of two queued requests, the second finds the
        // window hidden and does nothing.
        if (TForeignCall::IsHoldingBack())  // closing would wait, and the step be forgotten
            QTimer::singleShot(100ms, this, [this, step] { CloseAndThen(step); });
        else if (isVisible() && close())
            step();
    };
    QMetaObject::invokeMethod(this, leave, Qt::QueuedConnection);
}

// Only stores the request; the pages follow at the next BuildPages, through showing or Refresh.
void TFormRelatedInfo::SetRequest(const TRelInfoData& request) { m_request = request; }

void TFormRelatedInfo::ReadSubjectName()
{
    const TMaterialKey& material = m_request.part.material;
    if (m_request.contextKey == keys::PartRelatedInfo)
        m_subjectName = GetDbs().GetMaterialText(GetDatabaseLanguage(), material);
    else if (m_request.contextKey == keys::ImageRelatedInfo)
        m_subjectName = m_request.drawing.number;
    else
        m_subjectName = m_request.document.chapterText;
    // A part without a text is named by its number, and so is a drawing or chapter without a name
    // if the request has a part.
    if (m_subjectName.isEmpty())
        m_subjectName = material.number;
}

void TFormRelatedInfo::RefreshTexts()
{
    // simplified() turns line breaks and runs of blanks in the name into single blanks, as the
    // caption is one line.
    SetCaption(TranslateText("!!Zusatzinformationen zu ") + m_subjectName.simplified());
    m_heading->setText(GetCaption());
    m_pageHeading->setText(m_current < 0 ? QString() : CaptionOf(m_pages[size_t(m_current)]));
}

QString TFormRelatedInfo::CaptionOf(const TItemData& page) const
{
    return TranslateText(page.entry.displayText);
}

void TFormRelatedInfo::Refresh()
{
    // Rebuilding deletes the current page with whatever is being entered there, so its refusal
    // leaves the window as it is.
    if (MayLeavePage())
        BuildPages();
}

void TFormRelatedInfo::setVisible(bool visible)
{
    // Only the change from hidden to visible builds pages; showing a visible window again keeps
    // them. They are built before the base class shows the window.
    if (visible && !isVisible())
        BuildPages();
    TRelatedInfoWindow::setVisible(visible);
}

void TFormRelatedInfo::BuildPages()
{
    const auto waitCursor = CreateWaitCursor();
    ClearPages();
    const TKeepRows keep(GetDbs());  // the pages ask for the same part
    // A request for a drawing or a chapter may come without a part, and then there is no history
    // to read.
    if (const TRelInfoPart& part = m_request.part; !part.material.IsEmpty())
        ReadPartHistoriesAhead(GetDbs(), {part.material});
    ReadSubjectName();
    RefreshTexts();
    for (int i = 0; i < RelatedInfoPageCount(); ++i) {
        const TRelatedInfoEntry& entry = GetRelatedInfoEntry(i);
        if (entry.sectionKey != m_request.contextKey ||
            (!entry.isVisibleInHostMode && GetConfig().IsHostMode()))
            continue;
        // An entry without makeProvider belongs to a plug-in and is found by its two indexes. The
        // result is null when the plug-in makes no page, which is then left out.
        std::unique_ptr<TRelatedInfoBase> provider =
            entry.makeProvider ? entry.makeProvider(*this)
                               : TRelatedInfoBaseDll::Make(*this, entry.pluginIndex, entry.pageIndex);
        if (!provider)
            continue;
        // The default must be set before LoadVisibility, and Visible is asked after it.
        provider->DefaultVisible = entry.isVisibleByDefault;
        provider->Events = MakeEvents();
        provider->LoadVisibility(entry.baseKey);
        if (!provider->Visible)
            continue;
        // Hidden pages never get this far, which spares their search for content. HasContent needs
        // the request, so it comes second.
        provider->SetRequest(m_request);
        const bool isEnabled = provider->HasContent();
        // The entry is copied, so the translated caption set below stays out of the registry.
        // Pages without content are kept too, but disabled.
        m_pages.push_back({entry, std::move(provider), isEnabled});
        if (!entry.makeProvider)  // now: the plug-in may wait for its server, which painting can't
            m_pages.back().entry.displayText =
                GetApiPluginManager().TranslatePluginText(entry.displayText, entry.pluginIndex);
    }
    // Only now, because the grid's callbacks look up m_pages by row.
    m_pageList->SetRowCount(int(m_pages.size()));
    SelectPreferredPage();
}

void TFormRelatedInfo::ClearPages()
{
    // m_current becomes -1 before the form is taken out, so whatever that sets off finds no
    // current page.
    if (m_current >= 0)
        m_pages[size_t(std::exchange(m_current, -1))].provider->EmbedPageForm(nullptr);
    m_pageHeading->clear();
    // The rows go before the pages, or the grid could ask for the caption of a page that no longer
    // exists.
    m_pageList->SetRowCount(0);
    m_pages.clear();
}

// The last page whose key contains the preferred one, else the first that has something to tell.
void TFormRelatedInfo::SelectPreferredPage()
{
    int chosen = -1;
    for (int i = 0; i < int(m_pages.size()); ++i) {
        const TItemData& page = m_pages[size_t(i)];
        const QString& preferred = m_request.preferredKey;
        // A preferred page wins even when disabled: if page 1 is enabled and page 2 is preferred,
        // chosen goes from -1 to 1 to 2. Once it is set, enabled pages no longer change it. The
        // test for an empty key is needed because every string contains the empty one, and the
        // last page would always win.
        if ((!preferred.isEmpty() && page.entry.baseKey.contains(preferred)) ||
            (chosen < 0 && page.isEnabled))
            chosen = i;
    }
    // With no page to choose this is -1, and ShowPage does nothing.
    ShowPage(chosen);
    // Place has made the page's form the focus proxy of the host, so the form gets the focus.
    m_pageHost->setFocus();
}

bool TFormRelatedInfo::MayLeavePage()
{
    return m_current < 0 || m_pages[size_t(m_current)].provider->MayLeave();
}

void TFormRelatedInfo::ShowPage(int index)
{
    if (index < 0 || index == m_current)
        return;
    if (MayLeavePage()) {
        if (m_current >= 0)
            m_pages[size_t(m_current)].provider->EmbedPageForm(nullptr);
        // Set before embedding, since RefreshTexts takes the page heading from m_current.
        m_current = index;
        RefreshTexts();
        try {
            m_pages[size_t(index)].provider->EmbedPageForm(m_pageHost);
        } catch (...) {
            // Clears up and passes the exception on, so the caller still learns of the failure.
            LeaveFailedPage();
            throw;
        }
    }
    // Also reached when the current page refuses to be left: the click may have moved the
    // selection already, and this puts it back.
    m_pageList->SelectRow(m_current);
}

// Whoever chooses a page to write on goes on typing at once.
bool TFormRelatedInfo::FocusPageToType()
{
    const bool awaitsText = m_current >= 0 && m_pages[size_t(m_current)].provider->AwaitsText();
    if (awaitsText)
        m_pageHost->setFocus();
    // False lets the Enter key go on to its usual handling in eventFilter.
    return awaitsText;
}

// Later, the database may answer again. An empty page would pass for one without content, and a click on it
// for one on the page that is shown.
void TFormRelatedInfo::LeaveFailedPage()
{
    // The form may be partly in place and is hidden again. With -1 the same page can be chosen
    // once more, since ShowPage turns away the current index.
    m_pages[size_t(std::exchange(m_current, -1))].provider->EmbedPageForm(nullptr);
    m_pageHeading->clear();
    m_pageList->clearSelection();
}

// The arrow keys step over pages that are disabled.
bool TFormRelatedInfo::eventFilter(QObject* watched, QEvent* event)
{
    // Only a key press may be cast to QKeyEvent; for other events the key is 0, and they pass on
    // to the base class.
    const int key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event)->key() : 0;
    if (IsEnter(key) && FocusPageToType())
        return true;
    if (key != Qt::Key_Up && key != Qt::Key_Down)
        return TRelatedInfoWindow::eventFilter(watched, event);
    const int step = key == Qt::Key_Up ? -1 : 1;
    // With page 1 disabled, Down goes from page 0 to page 2. With no current page, Down begins at
    // page 0 and Up finds nothing.
    for (int next = m_current + step; next >= 0 && next < int(m_pages.size()); next += step)
        if (m_pages[size_t(next)].isEnabled) {
            ShowPage(next);
            break;
        }
    // Consumed even at the end of the list, or the grid would move its selection by itself.
    return true;
}

void TFormRelatedInfo::DoIdle(bool& done)
{
    // Pages that aren't shown are asked too, and they share the one flag.
    for (const TItemData& page : m_pages)
        page.provider->QueryPageFlag(done);
}

void TFormRelatedInfo::closeEvent(QCloseEvent* event)
{
    if (!MayLeavePage()) {
        // An ignored event makes close() return false, which is how CloseAndThen learns that it
        // must not go on.
        event->ignore();
        return;
    }
    TRelatedInfoWindow::closeEvent(event);
    ClearPages();
}
