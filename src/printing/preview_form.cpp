/*
 * Shows one page of a print device at a chosen zoom, with rulers, page commands and a status bar
 * around it. The owner fills the callbacks of Device() before the form is shown, since showing it
 * asks for the first page. Commands, page bar and mouse clicks end in ShowPage or SetZoom, and
 * both lead to RefreshPage, which resizes the page box and brings rulers and controls into line.
 * The page box has no class of its own: eventFilter paints it and follows the mouse over it.
 */
#include "printing/preview_form.h"

#include "foundation/text/translation.h"
#include "frame/status_bar.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"
#include "printing/page_ruler.h"

#include <QGridLayout>
#include <QMouseEvent>
#include <QPainter>
#include <QPushButton>
#include <QScreen>
#include <QScrollArea>
#include <QScrollBar>

namespace {

constexpr int printingHelpContext = 5040;
constexpr int leastZoom = 25;
constexpr int firstZoom = 75;
constexpr int greatestZoom = 400;

enum TStatusPanel
{
    PagePanel = 1,  // behind the bar that runs through the pages
    TextPanel,
    ZoomPanel
};

// The room around the sheet inside the page box. RefreshPage adds it and Sheet() takes it off
// again, so both must use this one value.
QMargins AroundSheet() { return QMargins() + Scaled(16); }

}  // namespace

TFormNqArvPreview::TFormNqArvPreview(const QString& title, TNqForm* owner)
    : TArvForm(owner),
      m_title(title),
      m_device({screen()->logicalDotsPerInchX(), screen()->logicalDotsPerInchY()})
{
    HelpContext = printingHelpContext;
    m_device.Zoom = firstZoom;
    auto* layout = MakeTightLayout<QVBoxLayout>(this);
    layout->addWidget(MakeTools());
    layout->addLayout(MakePageArea(), 1);
    layout->addWidget(MakeStatusBar());
    m_scrollBox->setFocus();
    resize(Scaled(683), Scaled(554));
}

QWidget* TFormNqArvPreview::MakeTools()
{
    auto* bar = new TBar(TBarKind::HeadingLine);
    const auto add = [&](const QString& name, const QString& picture, const QString& caption,
                         const QList<QKeySequence>& keys, const std::function<void()>& run) {
        QAction* action = AddCommand(*bar, name, GetNamedPicture(picture), caption, this, run);
        action->setShortcuts(keys);
        return action;
    };
    // Worked out when a command runs, not here: the scroll box is made only after the tools.
    const auto middle = [this] { return m_scrollBox->viewport()->rect().center(); };
    m_zoomOut = add("btnZoomOut", "ImgZoomMinus", "!!Verkleinern", {Qt::Key_Minus, QKeySequence::ZoomOut},
                    [this, middle] { ZoomAround(middle(), false); });
    m_zoomIn = add("btnZoomIn", "ImgZoomPlus", "!!Vergrößern", {Qt::Key_Plus, QKeySequence::ZoomIn},
                   [this, middle] { ZoomAround(middle(), true); });
    bar->addSeparator();
    m_backwards = {add("btnFirst", "ImgBackModul", "!!Erste Seite", {Qt::Key_Home}, [this] { ShowPage(0); }),
                   add("btnPrevious", "ImgBack", "!!Vorherige Seite", {Qt::Key_PageUp},
                       [this] { ShowPage(m_pageIndex - 1); })};
    m_forwards = {add("btnNext", "ImgForward", "!!Nächste Seite", {Qt::Key_PageDown},
                      [this] { ShowPage(m_pageIndex + 1); }),
                  add("btnLast", "ImgForwardModul", "!!Letzte Seite", {Qt::Key_End},
                      [this] { ShowPage(m_device.GetPageCount() - 1); })};
    bar->AddStretch();

    bar->addWidget(MakeButton("btnClose", "!!Schließen", this, &QWidget::close));
    QPushButton* pdf = MakeButton("btnPDF", "PDF", this, [this] { emit PrintRequest(TPreviewOutput::Pdf); });
    pdf->setToolTip("!!PDF erzeugen");
    // What is hidden is the action that addWidget returns, not the button itself.
    bar->addWidget(pdf)->setVisible(false);
    QPushButton* print = MakeButton("btnPrint", "!!Drucken", GetNamedPicture("ImgPrinter"));
    print->setDefault(true);
    // The shortcut clicks the button, so that both take one way and a disabled button stops the
    // shortcut too.
    addAction({}, QKeySequence::Print, print, &QPushButton::click);
    connect(print, &QPushButton::clicked, this, [this] { emit PrintRequest(TPreviewOutput::Printer); });
    bar->addWidget(print);
    return bar;
}

QLayout* TFormNqArvPreview::MakePageArea()
{
    m_pageBox = new QWidget;
    m_pageBox->setObjectName("pb_PrintPage");
    m_scrollBox = new QScrollArea;
    m_scrollBox->setFrameShape(QFrame::NoFrame);
    m_scrollBox->setAlignment(Qt::AlignHCenter | Qt::AlignTop);
    m_scrollBox->setWidget(m_pageBox);
    m_topRuler = new TPageRuler(Qt::Horizontal);
    m_leftRuler = new TPageRuler(Qt::Vertical);
    m_unit = new QLabel("cm");
    m_unit->setAlignment(Qt::AlignCenter);
    SetTextKind(*m_unit, TTextKind::Small);
    // The page box covers only part of the view when the page is small, so the viewport is watched
    // as well. The rulers exist by now, which matters because a Move event makes the filter update
    // them.
    for (QWidget* area : {m_pageBox, m_scrollBox->viewport()}) {
        area->setMouseTracking(true);
        area->installEventFilter(this);
    }

    auto* grid = new QGridLayout;
    grid->setSpacing(0);
    grid->addWidget(m_unit, 0, 0);
    grid->addWidget(m_topRuler, 0, 1);
    grid->addWidget(m_leftRuler, 1, 0, Qt::AlignRight);
    grid->addWidget(m_scrollBox, 1, 1);
    return grid;
}

QWidget* TFormNqArvPreview::MakeStatusBar()
{
    m_pageBar = new QScrollBar(Qt::Horizontal);
    m_pageBar->setObjectName("Scrollbar");
    m_pageBar->setFixedWidth(Scaled(200));
    m_pageBar->setPageStep(1);
    // This closes a circle: ShowPage refreshes the controls, which set the bar, which calls
    // ShowPage again. It ends there because the index is then the same.
    connect(m_pageBar, &QScrollBar::valueChanged, this, &TFormNqArvPreview::ShowPage);
    m_status = new TStatusBar;
    // The order of these calls gives the panels their indexes in TStatusPanel; the bar takes 0.
    m_status->AddControlPanel(m_pageBar);
    m_status->AddTextPanel();
    m_status->AddTextPanel(Qt::AlignLeft, true);
    m_status->AddTextPanel(Qt::AlignRight);
    DefaultStatusPanel = TextPanel;
    return m_status;
}

void TFormNqArvPreview::SetInchRulers(bool inch)
{
    m_isInch = inch;
    m_unit->setText(inch ? QString("inch") : "cm");
    UpdateRulers();
}

void TFormNqArvPreview::SetZoom(int percent)
{
    m_device.Zoom = std::clamp(percent, leastZoom, greatestZoom);
    RefreshPage();
}

// A page that leaves its paper to the printer still has the code OfPrinter when OfPrinter is also
// passed as the default. That is how the test below finds out whether the printer must be asked.
// Its answer is kept as long as the form lives.
QSize TFormNqArvPreview::GetPageSizePixels()
{
    // The printer may be slow to answer, so it is asked only when its paper matters.
    if (!m_defaultPaperCode &&
        m_device.GetPageFormat(m_pageIndex, PaperCode::OfPrinter).paperCode == PaperCode::OfPrinter)
        m_defaultPaperCode = GetPrinterDefaultPaper(GetDefaultPrinterName());
    // A4 stands in only when the page names a paper of its own, and then the default is not used.
    // At 72 dots to the inch, 2100 by 2970 tenths give 595 by 841 pixels.
    const QSize size = m_device.GetPageSize(m_pageIndex, m_defaultPaperCode.value_or(PaperCode::A4));
    return {int(m_device.ToDeviceX(size.width())), int(m_device.ToDeviceY(size.height()))};
}

void TFormNqArvPreview::RefreshPage()
{
    m_pageBox->resize(GetPageSizePixels().grownBy(AroundSheet()));
    // Needed besides the resize, which repaints nothing when the next page has the same size.
    m_pageBox->update();
    UpdateRulers();
    UpdateControls();
}

void TFormNqArvPreview::ShowPage(int index)
{
    // The lower bound is applied last, so that a document without pages gives 0 and not -1.
    // Callers may therefore pass an index just outside the range.
    index = std::max(0, std::min(index, m_device.GetPageCount() - 1));
    if (std::exchange(m_pageIndex, index) != index)
        RefreshPage();
}

// The place is in pixels of the viewport. Its distance from the corner of the sheet is taken
// before and after zooming, and the scroll bars make up the difference. From 100 to 150 per cent,
// a point 200 pixels into the sheet belongs at 300; if the place now lies over 200, the view
// scrolls by 100. Near the edges the scroll bars stop at their limits, and the place moves after
// all.
void TFormNqArvPreview::ZoomAround(const QPoint& place, bool isIn)
{
    const int before = GetZoom();
    const auto onSheet = [&] { return place - m_pageBox->pos() - Sheet().topLeft(); };
    const QPoint point = onSheet();
    // The steps in and out mirror each other: 75, 100, 150 and back by the same values.
    SetZoom(isIn ? before + (before >= 100 ? 50 : 25) : before - (before > 100 ? 50 : 25));
    // The zoom is read again because SetZoom may have cut it: 375 and 50 more give 400, not 425.
    const QPoint shift = point * (double(GetZoom()) / before) - onSheet();
    QScrollBar* across = m_scrollBox->horizontalScrollBar();
    QScrollBar* down = m_scrollBox->verticalScrollBar();
    across->setValue(across->value() + shift.x());
    down->setValue(down->value() + shift.y());
}

void TFormNqArvPreview::UpdateControls()
{
    const int count = m_device.GetPageCount();
    for (QAction* action : std::as_const(m_backwards))
        action->setEnabled(m_pageIndex > 0);
    for (QAction* action : std::as_const(m_forwards))
        action->setEnabled(m_pageIndex < count - 1);
    m_zoomIn->setEnabled(GetZoom() < greatestZoom);
    m_zoomOut->setEnabled(GetZoom() > leastZoom);
    // When pages have gone, the lower maximum pulls the value down, and through ShowPage
    // m_pageIndex too, before the next line reads it.
    m_pageBar->setMaximum(std::max(0, count - 1));
    m_pageBar->setValue(m_pageIndex);
    m_status->SetPanelText(PagePanel, QString("%1 / %2").arg(m_pageIndex + 1).arg(count));
    m_status->SetPanelText(ZoomPanel, QString("%1 %").arg(GetZoom()));
}

// The scroll box has no frame and the grid no spacing, so a position in the viewport is the same
// on the ruler beside it. The start is negative once the corner of the sheet has scrolled out of
// view.
void TFormNqArvPreview::UpdateRulers()
{
    const QRect sheet = Sheet().translated(m_pageBox->pos());
    const int unit = m_isInch ? TenthsPerInch : 100;
    m_topRuler->SetPage(sheet.left(), sheet.width(), m_device.ToDeviceX(unit));
    m_leftRuler->SetPage(sheet.top(), sheet.height(), m_device.ToDeviceY(unit));
}

void TFormNqArvPreview::TrackMouse(const QPoint& place)
{
    m_topRuler->SetMarker(place.x());
    m_leftRuler->SetMarker(place.y());
}

QRect TFormNqArvPreview::Sheet() const { return m_pageBox->rect() - AroundSheet(); }

// Called only from the filter while the page box handles its paint event; Qt allows no painter on
// a widget at other times.
void TFormNqArvPreview::PaintPage(const QRect& area)
{
    QPainter painter(m_pageBox);
    painter.fillRect(Sheet().adjusted(-1, -1, 3, 3), palette().mid());
    painter.fillRect(Sheet(), Qt::white);
    // The clip is set before the translation because both rectangles are in coordinates of the
    // page box. It keeps objects that reach beyond the paper off the margin.
    painter.setClipRect(Sheet() & area);
    painter.translate(Sheet().topLeft());
    m_device.RenderPage(m_pageIndex, painter);
}

bool TFormNqArvPreview::eventFilter(QObject* object, QEvent* event)
{
    // A function, so that the cast happens only in the cases that are mouse events.
    const auto mouse = [event] { return static_cast<QMouseEvent*>(event); };
    const auto place = [&] {
        // Events come from the page box and from the viewport, each with its own origin; the
        // global position brings them to one.
        return m_scrollBox->viewport()->mapFromGlobal(mouse()->globalPosition()).toPoint();
    };
    const bool isPage = object == m_pageBox;
    switch (event->type()) {
    case QEvent::Paint:
        if (isPage)
            PaintPage(static_cast<QPaintEvent*>(event)->rect());
        // True keeps the page box from painting itself over the page; the viewport still paints as
        // usual.
        return isPage;
    // Scrolling moves the page box within the viewport, and the rulers have to follow.
    case QEvent::Move:
        UpdateRulers();
        break;
    case QEvent::MouseMove:
        TrackMouse(place());
        break;
    case QEvent::Leave:
        TrackMouse({-1, -1});
        break;
    case QEvent::MouseButtonPress:
    // The second of two quick clicks arrives as a double click and would otherwise not zoom.
    case QEvent::MouseButtonDblClick:
        if (isPage && !mouse()->modifiers() &&
            (mouse()->buttons() == Qt::LeftButton || mouse()->buttons() == Qt::RightButton))
            ZoomAround(place(), mouse()->buttons() == Qt::LeftButton);
        break;
    default:
        break;
    }
    return false;
}

void TFormNqArvPreview::showEvent(QShowEvent* event)
{
    TArvForm::showEvent(event);
    RefreshPage();
}

void TFormNqArvPreview::RefreshTexts() { SetCaption(TranslateText("!!Druckvorschau") + " - " + m_title); }
