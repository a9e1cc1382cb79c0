// TFormZeichnungStueckliste: its layout and its buttons.
#include "catalogue/drawing_list_form.h"

#include "catalogue/sheets_overview.h"
#include "database/catalogue_database.h"
#include "fields/user_settings.h"
#include "imaging/drawing_viewer_form.h"
#include "imaging/image_viewer.h"
#include "interface/forms/form_building.h"
#include "interface/grid/string_grid.h"
#include "interface/style/logo.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"

#include <QBoxLayout>
#include <QPushButton>
#include <QTimer>

namespace {

// Percent of the room that the drawing takes
constexpr int shareBesideList = 60;
// Serves when ApplySplitRatio finds no share above 0 stored. In a splitter 500 high the drawing
// then gets 400 and the list 100.
constexpr int shareAboveList = 80;
// A stored 0 counts as nothing stored and would bring back the default, so StoreSplitRatio writes
// at least this much.
constexpr int leastShare = 3;
// WidenStrip leaves a share of 10 or more alone and replaces a smaller one.
constexpr int leastUsefulShare = 10;

}  // namespace

TFormZeichnungStueckliste::TFormZeichnungStueckliste(TNqForm* owner) : TArvForm(owner) { MakeControls(); }

TFormZeichnungStueckliste::TFormZeichnungStueckliste(const TArvSession& session, TNqForm* owner)
    : TArvForm(session, owner)
{
    MakeControls();
}

// The controls outlive the members that the filter reads.
TFormZeichnungStueckliste::~TFormZeichnungStueckliste()
{
    m_splitter->removeEventFilter(this);
    m_grid->viewport()->removeEventFilter(this);
    // Both callbacks read m_model, which is gone by the time the base class deletes the grid.
    m_grid->OnTextNeeded = nullptr;
    m_grid->OnStyleNeeded = nullptr;
}

// Both panels have to be complete before ApplyLayout and UpdateButtons run, since these use the
// viewer, the grid, the buttons and the logo without a test for null.
void TFormZeichnungStueckliste::MakeControls()
{
    setObjectName("FormZeichnungStueckliste");
    SetGround(*this, QPalette::Base);
    MakeDrawingPanel();
    m_splitter = new TSplitter;
    m_splitter->setChildrenCollapsible(false);
    m_splitter->addWidget(m_drawingPanel);
    m_splitter->addWidget(MakeListPanel());
    MakeTightLayout<QVBoxLayout>(this)->addWidget(m_splitter);
    // Settles the flag that IsDrawingVisible reads, before ApplyLayout asks for it.
    m_drawingPanel->show();

    // The splitter has no final size yet. The filter divides it anew at each resize, so that the
    // share holds in percent and not in pixels.
    m_splitter->installEventFilter(this);
    // QSplitter sends this when the handle is moved, not for setSizes, so the sizes set by
    // ApplySplitRatio are not written back as the user's choice.
    connect(m_splitter, &QSplitter::splitterMoved, this, &TFormZeichnungStueckliste::StoreSplitRatio);
    ApplyLayout();
    UpdateButtons();
}

void TFormZeichnungStueckliste::MakeDrawingPanel()
{
    m_drawingBar = new TBar(TBarKind::Area);
    m_drawingBar->AddStretch();
    // The stretch is the last action at this point. AddSheetAction inserts in front of it, and
    // SetExternalToolbar below hands it to the viewer, so it has to be known before that call.
    m_drawingBarGap = m_drawingBar->actions().last();

    m_viewer = new TFormBaseImageViewer(this);
    m_viewer->AllowFocusPartButton(true);
    SetExternalToolbar(nullptr);
    connect(m_viewer, &TFormBaseImageViewer::LinkClicked, this,
            [this](const TGearLink* link) { PickHotspot(link, false); });
    connect(m_viewer, &TFormBaseImageViewer::LinkDoubleClicked, this,
            [this](const TGearLink* link) { PickHotspot(link, true); });
    connect(&ImageViewer(), &TNqImgViewer::MenuOpening, this, &TFormZeichnungStueckliste::PickForMenu);
    connect(m_viewer, &TFormBaseImageViewer::Loaded, this, &TFormZeichnungStueckliste::DrawingLoaded);
    connect(m_viewer, &TFormBaseImageViewer::NoteClicked, this,
            &TFormZeichnungStueckliste::DrawingNoteClicked);
    connect(m_viewer, &TFormBaseImageViewer::PluginButtonClicked, this,
            &TFormZeichnungStueckliste::DrawingPluginButtonClicked);

    m_preview = new TFormPreview(this);
    m_preview->SetCaptionLines(0);
    m_preview->SetAspectRatio(1);
    m_preview->SetColumns(2);
    // The signal goes first: an owner that answers it by changing the sheet has done so before the
    // two calls below compare the selected row with the current sheet.
    connect(m_preview, &TFormPreview::DblClicked, this, [this] {
        emit PreviewDblClicked(m_preview->Current());
        UpdateButtons();
        ShowSelectedRowInDrawing();
    });

    m_drawingPanel = new QWidget;
    m_drawingPanel->setObjectName("PanelHauptViewer");
    m_drawingPanel->setMinimumSize(1, 1);  // however much its tools want
    auto* layout = MakeTightLayout<QVBoxLayout>(m_drawingPanel);
    auto* head = MakeTightLayout<QHBoxLayout>();
    head->setContentsMargins(Scaled(6), 0, Scaled(6), 0);
    head->addWidget(m_drawingBar);
    layout->addLayout(head);
    layout->addWidget(m_viewer, 1);
    // Viewer and overview share the same place with equal stretch, and SetPreviewMode shows one of
    // them at a time.
    layout->addWidget(m_preview, 1);
    m_preview->hide();

    // A child of the viewer but in no layout, which is why ShowLoadingPanel has to give it its
    // size.
    m_loadingPanel = new QLabel("!!Laden...", m_viewer);
    m_loadingPanel->setAlignment(Qt::AlignCenter);
    SetTextKind(*m_loadingPanel, TTextKind::Second);
    m_loadingPanel->hide();
}

QWidget* TFormZeichnungStueckliste::MakeListPanel()
{
    MakeGrid();
    MakeButtonPanel();
    m_listBar = new TBar(TBarKind::Area);
    m_listBar->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    m_listHead = MakeTightLayout<QHBoxLayout>();
    m_listHead->setContentsMargins(0, 0, Scaled(6), 0);
    m_listHead->addWidget(new THeading("!!Stückliste", TTextKind::Caption), 1);
    m_listHead->addWidget(m_listBar);
    m_buttonLine = MakeHairline();

    auto* panel = new QWidget;
    panel->setObjectName("PanelStkListe");
    // Since the splitter's children can't collapse, this keeps the bar, the column header and
    // three rows in reach however far the handle is dragged.
    panel->setMinimumSize(Scaled(50), m_listBar->height() + Scaled(Measure::ColumnHeader + 3 * Measure::Row));
    m_listLayout = MakeTightLayout<QVBoxLayout>(panel);
    m_listLayout->addLayout(m_listHead);
    m_listLayout->addWidget(m_grid, 1);
    m_listLayout->addWidget(m_buttonLine);
    return panel;
}

void TFormZeichnungStueckliste::MakeButtonPanel()
{
    // The form is its parent only at first. LayoutButtonPanel puts it into one of the list's two
    // layouts, which makes it a child of the list panel.
    m_buttonPanel = new QWidget(this);
    m_buttonPanel->setObjectName("PanelButton");
    auto* layout = new QHBoxLayout(m_buttonPanel);
    layout->setSpacing(Scaled(8));
    const auto addButton = [&](const QString& name, const QString& picture, const QString& caption,
                               void (TFormZeichnungStueckliste::*signal)()) {
        QPushButton* button = MakeButton(name, caption, GetNamedPicture(picture));
        // In a dialog, an auto-default button would catch the Enter key that is meant to activate
        // a row.
        button->setAutoDefault(false);
        connect(button, &QPushButton::clicked, this, signal);
        layout->addWidget(button);
        return button;
    };
    m_documents.button =
        addButton("ButtonDoku", "ImgDoku", "!!&Dokumentation", &TFormZeichnungStueckliste::DocumentsClicked);
    m_order.button = addButton("ButtonBestellen", "ImgShopBasket", "!!&Bestellen",
                               &TFormZeichnungStueckliste::OrderClicked);
    m_relatedInfo.button = addButton("ButtonRelatedInfo", "ImgRelatedInfo", "!!Zusatzinfo",
                                     &TFormZeichnungStueckliste::RelatedInfoClicked);
    m_logo = new TLogo;
    m_logo->setObjectName("ImageLogo");
    layout->addStretch();
    layout->addWidget(m_logo);
}

QWidget& TFormZeichnungStueckliste::DrawingPanel() const
{
    return m_isPreviewMode ? static_cast<QWidget&>(*m_preview) : *m_viewer;
}

void TFormZeichnungStueckliste::AddSheetAction(QAction* action)
{
    m_drawingBar->insertAction(m_drawingBarGap, action);
}

void TFormZeichnungStueckliste::AddListAction(QAction* action) { m_listBar->addAction(action); }

void TFormZeichnungStueckliste::SetPartsListRight(bool isRight)
{
    // The setting says the opposite of isRight, so a list at the right is stored as false. It is
    // written even when the layout stays as it was.
    if (TArvUserSettings* settings = GetSession().userSettings)
        settings->SetBool(TArvUserSettings::StuecklisteUnten, !isRight);
    // The member has its new value before ApplyLayout runs, because the orientation and ShareKey
    // depend on it. Each orientation thus gets its own share back.
    if (std::exchange(m_isPartsListRight, isRight) != isRight)
        ApplyLayout();
}

// Reads the panel's own flag. isVisible() would also be false while the form is not on screen, and
// the buttons would then be laid out as if there were no drawing.
bool TFormZeichnungStueckliste::IsDrawingVisible() const { return !m_drawingPanel->isHidden(); }

void TFormZeichnungStueckliste::SetDrawingVisible(bool isVisible)
{
    if (isVisible == IsDrawingVisible())
        return;
    m_drawingPanel->setVisible(isVisible);
    ApplyLayout();
}

void TFormZeichnungStueckliste::SetPreviewMode(bool isOn)
{
    m_isPreviewMode = isOn;
    // The detail window goes with the drawing. Leaving the overview does not bring it back.
    if (isOn)
        ShowDetailWindow(false);
    m_viewer->setVisible(!isOn);
    m_preview->setVisible(isOn);
}

// The order counts: the orientation decides along which side the room is divided, the button panel
// changes what the list needs, and only with the final sizes can the selected row be scrolled into
// view.
void TFormZeichnungStueckliste::ApplyLayout()
{
    m_splitter->setOrientation(m_isPartsListRight ? Qt::Horizontal : Qt::Vertical);
    LayoutButtonPanel();
    ApplySplitRatio();
    ShowFirstSelectedRow();
}

const QString& TFormZeichnungStueckliste::ShareKey() const
{
    return m_isPartsListRight ? TArvUserSettings::PercentImagePortrait
                              : TArvUserSettings::PercentImageLandscape;
}

void TFormZeichnungStueckliste::ApplySplitRatio()
{
    const TArvUserSettings* settings = GetSession().userSettings;
    // Without settings, or with nothing above 0 stored, the default applies; a stored 130 is cut
    // to 100.
    const int stored = settings ? settings->GetInt(ShareKey()) : 0;
    const int share = stored > 0           ? std::min(stored, 100)
                      : m_isPartsListRight ? shareBesideList
                                           : shareAboveList;
    // Before the first layout the splitter may have next to no size. The 100 then gives sizes such
    // as 60 and 40, which QSplitter takes as proportions.
    const int room = std::max(100, m_isPartsListRight ? m_splitter->width() : m_splitter->height());
    const int drawing = qRound(room * share / 100.0);
    m_splitter->setSizes({drawing, room - drawing});
}

void TFormZeichnungStueckliste::WidenStrip()
{
    TArvUserSettings* settings = GetSession().userSettings;
    if (!settings || settings->GetInt(ShareKey()) >= leastUsefulShare)
        return;
    // The usual share comes from a fresh settings object loaded from the configuration. Only the
    // key of the present orientation is overwritten.
    TArvUserSettings suggested;
    suggested.Load(GetConfig(), false);
    settings->SetInt(ShareKey(), suggested.GetInt(ShareKey()));
    ApplyLayout();
}

void TFormZeichnungStueckliste::StoreSplitRatio()
{
    // The drawing is the first of the two. Sizes of 300 and 700 store 30; sizes of 10 and 990 give
    // 1 and store 3.
    const QList<int> sizes = m_splitter->sizes();
    if (TArvUserSettings* settings = GetSession().userSettings)
        settings->SetInt(ShareKey(), std::max(leastShare, qRound(100.0 * sizes[0] / (sizes[0] + sizes[1]))));
}

// The flag has to be a member of this form, since LayoutButtonPanel reads the members and not the
// argument. The order button is set in any case, as CanOrder depends on one of these flags.
void TFormZeichnungStueckliste::SetFunction(bool& flag, bool isOn)
{
    if (std::exchange(flag, isOn) != isOn)
        LayoutButtonPanel();
    m_order.button->setEnabled(CanOrder());
}

// Below the drawing the list has no height to spare, so that the buttons move into its bar.
void TFormZeichnungStueckliste::LayoutButtonPanel()
{
    const bool isInBar = IsDrawingVisible() && !m_isPartsListRight;
    bool hasButtons = false;
    for (const TFunction* function : {&m_documents, &m_order, &m_relatedInfo}) {
        function->button->setHidden(!function->isEnabled || !function->isShown);
        function->button->setFixedHeight(
            Scaled(isInBar || m_hasSmallButtons ? Measure::ControlInBar : Measure::Control));
        // isVisible() would be false for each button while the panel itself is hidden, and the
        // panel would then never come back.
        hasButtons |= !function->button->isHidden();
    }
    m_logo->setHidden(isInBar || !m_logo->HasPicture());
    const int above = isInBar ? 0 : Scaled(m_hasSmallButtons ? 4 : 8);
    m_buttonPanel->layout()->setContentsMargins(Scaled(8), above, Scaled(8), above);

    // The panel is in one of the layouts at most, and removeWidget does nothing in the other, so
    // its last place need not be remembered.
    m_listHead->removeWidget(m_buttonPanel);
    m_listLayout->removeWidget(m_buttonPanel);
    // Index 1 lies between the heading and the list's own bar. In the other case the panel goes to
    // the end, below the hairline.
    if (isInBar)
        m_listHead->insertWidget(1, m_buttonPanel);
    else
        m_listLayout->addWidget(m_buttonPanel);
    m_buttonPanel->setHidden(!hasButtons || m_isButtonPanelHidden);
    // Has to follow the line above, whose result ButtonPanelHidden reads.
    m_buttonLine->setHidden(isInBar || ButtonPanelHidden());
}

bool TFormZeichnungStueckliste::ButtonPanelHidden() const { return m_buttonPanel->isHidden(); }

void TFormZeichnungStueckliste::EnableDocumentsButton(bool hasDocuments)
{
    m_documents.button->setEnabled(hasDocuments);
}

void TFormZeichnungStueckliste::UpdateButtons()
{
    SyncHotspotsToSelection();
    // The information is about one part, so several selected rows disable the button just as none
    // does. The order button was set in the call above.
    m_relatedInfo.button->setEnabled(SelectedRows().size() == 1);
    emit StateChanged();
}

void TFormZeichnungStueckliste::SetLogo(const QPixmap& logo)
{
    m_logo->SetPicture(logo);
    // The logo shows only while it has a picture, and that may just have changed.
    LayoutButtonPanel();
}

void TFormZeichnungStueckliste::RefreshData()
{
    m_itemHintTimer->stop();
    for (int row = 0; row < m_model.RowCount(); ++row)
        m_model.Row(row).ClearIcons();
    if (!GetDbs().IsConnected())
        Reset();
    m_grid->Refresh();
    ApplySplitRatio();  // another catalogue has other shares
}

bool TFormZeichnungStueckliste::eventFilter(QObject* watched, QEvent* event)
{
    if (watched == m_splitter && event->type() == QEvent::Resize)
        ApplySplitRatio();
    else if (watched == m_grid->viewport())
        FollowMouse(*event);
    // The filter only watches: whether an event is held back is left to the base class.
    return TArvForm::eventFilter(watched, event);
}
