// The page's controls, and what the main window asks of it.
#include "documents/documents_page.h"

#include "database/catalogue_database.h"
#include "database/filter_values.h"
#include "documents/chapter_tree.h"
#include "documents/document_viewer.h"
#include "fields/kept_widths.h"
#include "fields/user_settings.h"
#include "foundation/text/text.h"
#include "frame/document_root.h"
#include "frame/frame_keys.h"
#include "frame/page_registry.h"
#include "frame/related_info_registry.h"
#include "interface/forms/form_building.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"

#include <QApplication>
#include <QPushButton>
#include <QScopeGuard>
#include <QShortcut>
#include <QStackedWidget>
#include <QVBoxLayout>

namespace {

constexpr int treeWidth = 288;  // titles are longer than the names of assemblies

// The piece with the index "stretched" takes the spare height: 1 is the tree below its toolbar, 0
// the document above the hit bar.
QWidget* MakeColumn(const QList<QWidget*>& pieces, int stretched)
{
    auto* column = new QWidget;
    auto* layout = MakeTightLayout<QVBoxLayout>(column);
    for (QWidget* piece : pieces)
        layout->addWidget(piece);
    layout->setStretch(stretched, 1);
    return column;
}

}  // namespace

void RegisterDocumentPages(TPageRegistry& registry)
{
    // The registry keeps this function and calls it for each page it wants, so the notes follow
    // what the host allows at that moment.
    registry.MakeDocumentPage = [](TArvForm& owner, TPageHost& host) {
        auto* page = new TFormStdDoku(owner, host);
        page->SetUseDisplayFilter(true);
        page->SetShowNotes(host.IsRelatedInfoPageVisible(keys::DocumentRelatedInfo, keys::NotesPage));
        return page;
    };
}

// The tree is made in the initializer list because MakeTreeSide puts it into its column. The two
// sides create the toolbar, the notice and the hit bar, so CloseDocument and RefreshData can only
// come at the end.
TFormStdDoku::TFormStdDoku(TArvForm& owner, TPageHost& host)
    : TDocumentPage(&owner),
      OnCreateViewer(ChooseDocumentViewer),
      m_host(host),
      m_splitter(new TSplitter),
      m_tree(new TArvKapitelTreeView(this))
{
    HelpContext = documentsHelpContext;
    m_splitter->setObjectName("Splitter1");
    m_splitter->setChildrenCollapsible(false);
    m_splitter->addWidget(MakeTreeSide());
    m_splitter->addWidget(MakeDocumentSide());
    m_splitter->setStretchFactor(1, 1);
    MakeTightLayout<QVBoxLayout>(this)->addWidget(m_splitter);
    setFocusProxy(m_tree);

    connect(m_tree, &TArvKapitelTreeView::ChapterSelected, this, &TFormStdDoku::ChapterSelected);
    // A link may have led to another document, or the server didn't answer.
    connect(m_tree, &TArvKapitelTreeView::ChapterClickedAgain, this, [this] {
        // Taken before OpenChapter, as the timer may have another state after it. A timer that was
        // still running starts anew, so the wait counts from this click; one that had run out
        // stays off.
        const bool isFirstClick = m_selectionRests.isActive();
        OpenChapter();
        if (isFirstClick)
            m_selectionRests.start();
    });
    connect(m_tree, &TArvKapitelTreeView::ChapterActivated, this, &TFormStdDoku::OpenOutside);
    m_selectionRests.setSingleShot(true);
    // With a double-click interval of 400 ms the timer waits 600, so the second click of a pair
    // comes before it ends.
    m_selectionRests.setInterval(QApplication::doubleClickInterval() + 200);  // which opens at once
    m_selectionRests.callOnTimeout(this, [this] {
        // Behind the keys that came while a document was loading: they may lead on.
        QTimer::singleShot(0, this, &TFormStdDoku::OpenOutsideAtRest);
    });
    connect(m_tree, &TArvForm::RelatedInfoRequested, this, &TFormStdDoku::FireRelatedInfoRequest);
    connect(&m_tree->TreeView(), &TNqStringGrid::NumberNotFound, this,
            [&host](const QString& typed) { host.QuickSearchFor(typed); });
    CloseDocument();
    RefreshData();
}

QWidget* TFormStdDoku::MakeTreeSide()
{
    m_toolbar = new TBar(TBarKind::Area);
    m_toolbar->setObjectName("ToolbarFilter");
    auto* heading = new THeading("!!Inhalt", TTextKind::Caption);
    heading->setContentsMargins(Scaled(8), 0, 0, 0);
    heading->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Preferred);
    m_toolbar->addWidget(heading);
    m_filterState = new QLabel;
    m_filterState->setObjectName("Lb_Filter");
    m_toolbar->addWidget(m_filterState);
    m_filter = AddCommand(
        *m_toolbar, "sb_Filter", GetNamedPicture("ImgFilter"), "!!Anzeigefilter", this,
        [this] {
            // A click toggles a checkable action by itself. UpdateToolbar then sets the check from
            // the filter's real state, also when nothing was changed here.
            EditDisplayFilter(&GetDbs().GetFilter());
            UpdateToolbar();
        },
        Qt::Key_F6);
    m_filter->setCheckable(true);
    m_relatedInfo = AddCommand(*m_toolbar, "btnRelatedInfo", GetNamedPicture("ImgRelatedInfo"),
                               "!!Zusatzinformationen", this, [this] { m_tree->RequestRelatedInfo(); });
    return MakeColumn({m_toolbar, m_tree}, 1);
}

QWidget* TFormStdDoku::MakeDocumentSide()
{
    m_notice = new TEmptyNotice;
    m_openOutside = AddOpenButton(*m_notice);
    connect(m_openOutside, &QPushButton::clicked, this, &TFormStdDoku::OpenOutside);
    m_documentArea = new QStackedWidget;
    // As the first widget of the stack, the notice is in view until another one is chosen.
    m_documentArea->addWidget(m_notice);

    QWidget* side = MakeColumn({m_documentArea, MakeHitBar()}, 0);
    SetGround(*side, QPalette::Base);
    return side;
}

// No TBar: where room is short, that would hide the button to the next hit.
QWidget* TFormStdDoku::MakeHitBar()
{
    auto* buttons = new QWidget;
    auto* layout = new QHBoxLayout(buttons);
    layout->setContentsMargins(Scaled(16), Scaled(8), Scaled(16), Scaled(8));
    const auto addButton = [&](const QString& name, const QString& picture, QKeySequence key, int step) {
        QPushButton* button = MakeButton(name, {}, GetNamedPicture(picture));
        // The step is fixed for the button, but m_hitIndex is read at the click: at index 4 the
        // next button asks for 5, the previous one for 3.
        connect(button, &QPushButton::clicked, this, [this, step] { GoToHit(m_hitIndex + step); });
        // The key works through click(), which does nothing on a disabled button. As a child of
        // the button, the shortcut also rests while the button is hidden.
        connect(new QShortcut(key, button), &QShortcut::activated, button, &QPushButton::click);
        button->setMinimumWidth(Scaled(Measure::Control));
        button->setAutoRepeat(true);
        layout->addWidget(button);
        return button;
    };
    m_previousHit = addButton("ButtonFundstellePrevious", "ImgBack", Qt::SHIFT | Qt::Key_F3, -1);
    m_nextHit = addButton("ButtonFundstelleNext", "ImgForward", Qt::Key_F3, 1);
    layout->addStretch();
    m_hitBar = MakeColumn({MakeHairline(), buttons}, 1);
    m_hitBar->setObjectName("PanelFundstellen");
    return m_hitBar;
}

// Runs at every idle moment of the active page as well as after changes, so it must stay quick and
// give the same result when repeated.
void TFormStdDoku::UpdateToolbar()
{
    const TArvFilter& filter = GetDbs().GetFilter();
    // ShowFilterState also writes the label, and is called only when the page uses the filter and
    // there is something to filter. In the other cases the label would keep an old text, hence the
    // clearing below.
    const bool hasFilter =
        m_usesDisplayFilter && filter.Count() > 0 && ShowFilterState(&filter, m_filterState);
    if (!hasFilter)
        m_filterState->clear();
    m_filter->setVisible(hasFilter);
    m_filter->setChecked(filter.HasActiveFilter());
    m_filter->setToolTip(HintOfFilterButton(filter, GetConfig().GetViewerLanguage(), m_filter->text()));
    m_relatedInfo->setEnabled(SelectedNodeData() != nullptr);
    // The bar goes away when it would offer neither a filter nor related information and the notes
    // are off as well. RefreshData decides whether the button for the information is visible.
    m_toolbar->setVisible(hasFilter || m_relatedInfo->isVisible() || GetShowNotes());
}

void TFormStdDoku::SetShowUpdateMarks(bool isOn)
{
    m_tree->SetShowUpdateMarks(isOn);
    // The tree is loaded again, so that its chapters are built with the new setting.
    LoadTree();
}

void TFormStdDoku::SetShowNotes(bool isOn) { m_tree->SetShowNotes(isOn); }

bool TFormStdDoku::GetShowNotes() const { return m_tree->GetShowNotes(); }

void TFormStdDoku::SetUseDisplayFilter(bool isOn)
{
    m_usesDisplayFilter = isOn;
    m_tree->SetUseDisplayFilter(isOn);
    UpdateToolbar();
}

void TFormStdDoku::SetRootDocument(const TDocumentKey& root)
{
    m_root = root;
    m_tree->SetRootDocument(root);
}

void TFormStdDoku::LoadTree() { m_tree->LoadTree(); }

void TFormStdDoku::RefreshNoteMarks() { m_tree->RefreshNoteMarks(); }

const TDokuKnotenObject* TFormStdDoku::SelectedNodeData() const { return m_tree->SelectedChapter(); }

std::optional<TRelInfoDocument> TFormStdDoku::GetShownChapter() const { return m_tree->SelectedRequest(); }

bool TFormStdDoku::HasDocument(const TDocumentKey& document) const
{
    // An empty path means that the tree has no chapter for the document.
    return !m_tree->FindDocumentChapter(document).isEmpty();
}

bool TFormStdDoku::HasChapter(const TDocumentKey& chapter) const
{
    return !m_tree->FindChapter(chapter).isEmpty();
}

bool TFormStdDoku::CanPrint() const { return m_viewer && m_viewer->CanPrint(); }

void TFormStdDoku::Print()
{
    if (!m_viewer)
        return;
    // Asking for the printer may let the user open another document, which replaces m_viewer.
    // Whoever replaces it must leave the viewer in m_printed alive, since Print still runs inside
    // it.
    m_printed = m_viewer;
    const auto end = qScopeGuard([this] {
        // Runs also when printing throws. A viewer that is still the page's own is kept; one that
        // was replaced meanwhile has no other owner here and is deleted.
        if (TArvDokuForm* printed = std::exchange(m_printed, nullptr); printed != m_viewer)
            delete printed;
    });
    m_viewer->Print();
}

void TFormStdDoku::SetActive(bool active)
{
    // The base goes first, because ShowChapterStatus below asks IsActive() for the new state.
    TDocumentPage::SetActive(active);
    m_tree->SetActive(active);
    UpdateToolbar();
    ShowChapterStatus();
}

// For those who make the catalogue
void TFormStdDoku::ShowChapterStatus()
{
    if (!GetConfig().IsHostMode())
        return;
    // A page that is not active, or has no chapter selected, empties the caption, so nothing of an
    // old chapter stays there.
    const TDokuKnotenObject* chapter = IsActive() ? SelectedNodeData() : nullptr;
    // Node 12 in version 1 above node 40 in version 2 gives "(12/1), (40/2)" and then the file
    // name.
    SetStatusCaption(!chapter
                         ? QString()
                         : WideFormat("(%s/%s), (%s/%s) %s",
                                      {chapter->node.number, chapter->node.version, chapter->nodeBelow.number,
                                       chapter->nodeBelow.version, m_fileName}));
}

void TFormStdDoku::RefreshData()
{
    const bool hasInfo =
        m_host.HasRelatedInfo() && AnyRelatedInfoPageVisible(GetConfig(), keys::DocumentRelatedInfo, false);
    // Must be set before the next UpdateToolbar, which reads this visibility to decide about the
    // whole bar.
    m_relatedInfo->setVisible(hasInfo);
    m_tree->SetRelatedInfoMenuVisible(hasInfo);
    m_toolbar->setEnabled(GetDbs().IsConnected());
    if (GetDbs().IsConnected())
        KeepTreeWidth(*m_splitter, GetUserSettings(), TArvUserSettings::PixelChapters, Scaled(treeWidth));
    LoadTree();  // without a database it loses its selection, and the page its document
}

void TFormStdDoku::DisplayFilterChanged(TArvForm&) { LoadTree(); }

void TFormStdDoku::DoIdle(bool&)
{
    // A page in the background neither updates its bar nor follows its viewer; SetActive catches
    // up on the bar.
    if (!IsActive())
        return;
    UpdateToolbar();
    FollowViewer();
}

// A root that the structure has named is the same in all languages.
void TFormStdDoku::RefreshTexts()
{
    const TArvConfig& config = GetConfig();
    // In host mode, or when the settings name a root or its version, only the language changes:
    // root 7 in version 2 stays 7/2. Otherwise the settings are asked for the root of the new
    // language.
    const bool keepsNode = config.IsHostMode() || !config.Read(keys::StructureRoot).isEmpty() ||
                           !config.Read(keys::StructureRootVersion).isEmpty();
    SetRootDocument(keepsNode ? TDocumentKey{GetDocumentLanguage(), m_root.number, m_root.version}
                              : GetDocumentRootNode(config, GetDocumentLanguage()));
    ReloadChangedDocument();
    UpdateHitBar();
}

void TFormStdDoku::FillHistoryEntry(THistoryObject& entry)
{
    FollowViewer();  // else a link to a page would leave an entry for the chapter that it has passed
    // An entry that was already invalid stays so, and one without a selected chapter becomes
    // invalid, as there would be nothing to go back to.
    entry.Valid = entry.Valid && SelectedNodeData();
    entry.Data = TFormStdDokuHistory{m_tree->SelectedPath(), m_viewer ? m_viewer->Place() : TReadersPlace()};
}

// Going back starts no program again.
bool TFormStdDoku::GoToHistoryEntry(const THistoryObject& entry)
{
    // Gives null for an entry with another type of data, which is then refused like a chapter that
    // can't be selected.
    const auto* place = std::any_cast<TFormStdDokuHistory>(&entry.Data);
    if (!place || !Select([&] { return m_tree->SelectPath(place->chapter); }))
        return false;
    ShowDocumentOfChapter();
    // A missing document leaves its notice for the chapter, and nothing of what its links led to.
    if (m_viewer ? !m_viewer->GoToPlace(place->place) : place->place.link != 0)
        return false;
    // The place just restored now counts as the one to which the selected chapter belongs. The old
    // value would still be that of the place that was left.
    m_followedPosition = m_viewer ? m_viewer->CurrentPosition() : std::nullopt;
    return true;
}

// What is read on behind a link belongs to the link. Else each chapter is a place of its own.
bool TFormStdDoku::SameHistoryEntry(const THistoryObject& a, const THistoryObject& b) const
{
    const auto* first = std::any_cast<TFormStdDokuHistory>(&a.Data);
    const auto* second = std::any_cast<TFormStdDokuHistory>(&b.Data);
    // Two entries behind link 3 are the same even in different chapters, while links 3 and 4 are
    // two places. Without a link, the chapters must be equal. Data of another type is never the
    // same.
    return first && second && first->place.link == second->place.link &&
           (first->place.link != 0 || first->chapter == second->chapter);
}
