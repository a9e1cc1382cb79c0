/*
 * Paints the captions and, as soon as a filter is set or being entered, a line of filters below
 * them. One line edit serves the whole header: EditFilter lays it over the filter of a column, and
 * TakeFilter or CancelFilter puts it away, with m_editedColumn at -1 while nothing is entered. A
 * filter that is taken goes through SetFilter into the grid's column and is then announced by
 * FilterChanged. PartsOf divides a section for painting, hints and presses alike, so that they
 * agree on where the parts are. A click elsewhere delays the taking by m_clickWait.
 */
#include "interface/grid/grid_header.h"

#include "foundation/text/translation.h"
#include "interface/edits/value_clicks.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"
#include "interface/style/shapes.h"

#include <QApplication>
#include <QLineEdit>
#include <QMouseEvent>
#include <QPainter>
#include <QScrollBar>
#include <QToolTip>

namespace {

constexpr int buttonWidth = 24;

}  // namespace

TNqStringGridHeader::TNqStringGridHeader(TNqStringGrid& grid)
    : QHeaderView(Qt::Horizontal, &grid),
      m_grid(grid),
      m_edit(new QLineEdit(viewport()))
{
    setStretchLastSection(false);
    setMinimumSectionSize(Scaled(Measure::SmallIcon));
    setMouseTracking(true);
    new TValueClicks(*m_edit);
    m_edit->setClearButtonEnabled(true);
    m_edit->installEventFilter(this);
    m_edit->hide();
    // The timer repeats: while a button is down or a menu or dialog is open, TakeFilterAfterClick
    // does nothing and is called again after the same interval, until SetEditedColumn or a
    // returning focus stops it.
    m_clickWait.callOnTimeout(this, &TNqStringGridHeader::TakeFilterAfterClick);
    // Makes Qt repaint when the mouse enters or leaves, on which the column dividers and the
    // filter buttons depend.
    viewport()->setAttribute(Qt::WA_Hover);
}

bool TNqStringGridHeader::ShowsFilters() const
{
    return m_editedColumn >= 0 ||
           std::ranges::any_of(m_grid.Columns(), [](const auto& column) { return !column.filter.isEmpty(); });
}

// A little smaller than that of the rows, which the user may have chosen.
QFont TNqStringGridHeader::CaptionFont(int column) const
{
    QFont font = m_grid.font();
    // Takes 12/13 of the pixel size and turns it into points: 13 pixels at 96 dots per inch become
    // 12 pixels, or 9 points.
    font.setPointSizeF(QFontInfo(font).pixelSize() * 12 / 13.0 * 72 / logicalDpiY());
    font.setBold(column == sortIndicatorSection());
    return font;
}

QSize TNqStringGridHeader::CaptionSize(int column) const
{
    return m_renderer.Size(TranslateText(m_grid.Columns()[column].caption),
                           {.font = CaptionFont(column), .color = {}, .linkColor = {}}) +
           QSize(2 * Scaled(8), Scaled(12));
}

QSize TNqStringGridHeader::sectionSizeFromContents(int column) const
{
    const QSize caption = CaptionSize(column);
    // Room for the button is counted even while it is not shown, but the length of a filter is
    // not. Unscaled, a caption of 66 with a button needs 90.
    return {caption.width() + (m_grid.Columns()[column].canFilter ? Scaled(buttonWidth) : 0),
            std::max(Scaled(Measure::ColumnHeader), caption.height()) +
                (ShowsFilters() ? Scaled(Measure::Row) : 0)};
}

// Below the caption is the filter, when any column has one. In a narrow column the texts come before the
// buttons: that of the filter shows under the mouse only.
TNqStringGridHeader::TParts TNqStringGridHeader::PartsOf(int column, const QRect& section, bool isHot) const
{
    const TNqGridColumn& settings = m_grid.Columns()[column];
    const int line = Scaled(Measure::Row);
    const auto rightEnd = [](const QRect& part) {
        return part.adjusted(part.width() - Scaled(buttonWidth), 0, 0, 0);
    };
    const auto hasRoom = [&](int textWidth) {
        return textWidth + Scaled(Measure::SmallIcon) <= section.width();
    };
    TParts parts = {.caption = section};
    if (ShowsFilters()) {
        // The two parts meet without a gap: in a section from 0 to 49 with a line of 24, the
        // caption ends at 25 and the filter runs from 26 to 49.
        parts.caption.setBottom(section.bottom() - line);
        parts.filter = QRect(section.left(), parts.caption.bottom() + 1, section.width(), line);
    }
    // Parts that are left out stay null rectangles, which contain no point and get no picture.
    if (!settings.filter.isEmpty() &&
        hasRoom(m_grid.fontMetrics().horizontalAdvance(settings.filter) + Scaled(16)))
        parts.clear = rightEnd(parts.filter);
    if (settings.canFilter && (isHot || hasRoom(CaptionSize(column).width()))) {
        parts.button = rightEnd(parts.caption);
        parts.caption.setRight(parts.button.left() + Scaled(8));
    }
    return parts;
}

QRect TNqStringGridHeader::SectionRectangle(int column) const
{
    return {sectionViewportPosition(column), 0, sectionSize(column), height()};
}

void TNqStringGridHeader::DrawHeaderSectionText(QPainter& painter, const QRect& place, int column) const
{
    const TNqGridColumn& settings = m_grid.Columns()[column];
    const bool isSorted = column == sortIndicatorSection();
    const QColor color = palette().color(isSorted ? QPalette::Text : QPalette::PlaceholderText);
    const Qt::Alignment alignment = settings.AlignmentOfTexts() | Qt::AlignVCenter;
    const QSize size = CaptionSize(column).boundedTo(place.size());
    const int margin = Scaled(CaptionSize(column).width() > place.width() ? 4 : 8);
    m_renderer.Paint(painter, place.adjusted(margin, 0, -margin, 0), TranslateText(settings.caption),
                     {.font = CaptionFont(column), .color = color, .linkColor = {}, .alignment = alignment});
    if (!isSorted)
        return;
    // The box has the size of the caption with its margins and the same alignment, so it is
    // centred over the text; only its top 8 are used for the arrow.
    QRect arrow = QStyle::alignedRect(layoutDirection(), alignment, size, place);
    arrow.setHeight(Scaled(8));
    PaintChevron(painter, arrow, sortIndicatorOrder() == Qt::AscendingOrder ? Qt::UpArrow : Qt::DownArrow,
                 color, 6);
}

void TNqStringGridHeader::paintSection(QPainter* painter, const QRect& section, int column) const
{
    QStyleOptionHeaderV2 option;
    initStyleOption(&option);
    option.rect = section;
    initStyleOptionForIndex(&option, column);
    // The style paints only the ground here; CE_Header would add its own label.
    style()->drawControl(QStyle::CE_HeaderSection, &option, painter, this);
    if (viewport()->underMouse())  // where the columns can be widened
        painter->fillRect(section.right(), section.top() + Scaled(8), 1, Scaled(14), palette().mid());

    const TNqGridColumn& settings = m_grid.Columns()[column];
    const TParts parts = PartsOf(column, section, option.state & QStyle::State_MouseOver);
    DrawHeaderSectionText(*painter, parts.caption, column);

    const auto drawPicture = [&](const char* name, const QRect& place, QPalette::ColorRole role) {
        QRect picture(0, 0, Scaled(Measure::SmallIcon), Scaled(Measure::SmallIcon));
        picture.moveCenter(place.center());
        if (!place.isNull())
            InColor(GetNamedPicture(QLatin1String(name)), palette().color(role)).paint(painter, picture);
    };
    if (settings.filter.isEmpty()) {
        drawPicture("imgColFilterEnabled", parts.button, QPalette::PlaceholderText);
        return;
    }
    drawPicture("imgColFilterActive", parts.button, QPalette::Link);
    PaintRoundBox(*painter, parts.filter.adjusted(2, 1, -2, -4), palette().alternateBase().color());
    m_renderer.Paint(*painter, parts.filter.adjusted(Scaled(8), 0, -std::max(parts.clear.width(), 4), -3),
                     settings.filter,
                     {.font = m_grid.font(), .color = palette().text().color(), .linkColor = {}});
    drawPicture("imgSmallDeleteSm", parts.clear.translated(-2, -1), QPalette::PlaceholderText);
}

void TNqStringGridHeader::mousePressEvent(QMouseEvent* event)
{
    TakeFilter();  // only clicks beside the header make it wait
    const QPoint point = event->position().toPoint();
    // Looked up only now, since the filter just taken may have changed the columns.
    const int column = logicalIndexAt(point);
    const int grip = style()->pixelMetric(QStyle::PM_HeaderGripMargin, nullptr, this);
    const bool isWithin = SectionRectangle(column).adjusted(grip, 0, -grip, 0).contains(point);
    const TNqGridColumn settings = m_grid.Columns().value(column);
    const TParts parts = column >= 0 ? PartsOf(column, SectionRectangle(column), true) : TParts();
    // Qt gets the press near an edge, where columns are resized, on columns without filters, and
    // on a caption that sorts. Elsewhere, as on the button, the filter line or a caption that does
    // not sort, the filter opens.
    if (event->button() != Qt::LeftButton || !isWithin || !settings.canFilter ||
        (settings.sortKind && parts.caption.contains(point)))
        QHeaderView::mousePressEvent(event);
    else if (parts.clear.contains(point))
        SetFilter(column, {});
    else
        EditFilter(column);
}

// The second click has given the focus to the grid: what is typed next would go there, and "Del" take a row.
void TNqStringGridHeader::mouseDoubleClickEvent(QMouseEvent* event)
{
    if (m_editedColumn >= 0)
        m_edit->setFocus();
    else
        QHeaderView::mouseDoubleClickEvent(event);
}

void TNqStringGridHeader::mouseMoveEvent(QMouseEvent* event)
{
    QHeaderView::mouseMoveEvent(event);
    emit m_grid.HeaderMouseMove(*event);
}

// A caption that is cut can be read here, unless there is a hint; a filter always.
bool TNqStringGridHeader::viewportEvent(QEvent* event)
{
    if (event->type() != QEvent::ToolTip)
        return QHeaderView::viewportEvent(event);
    const auto* help = static_cast<QHelpEvent*>(event);
    const int column = logicalIndexAt(help->pos());
    const TNqGridColumn settings = m_grid.Columns().value(column);
    const bool isCut = column >= 0 && sectionSizeFromContents(column).width() > sectionSize(column);
    const QString hint = settings.hint.isEmpty() && isCut ? settings.caption : settings.hint;
    const bool isOnFilter =
        column >= 0 && PartsOf(column, SectionRectangle(column), true).filter.contains(help->pos());
    QToolTip::showText(help->globalPos(),
                       isOnFilter && !settings.filter.isEmpty() ? Qt::convertFromPlainText(settings.filter)
                                                                : TranslateText(hint),
                       this);
    return true;
}

int TNqStringGridHeader::FilterFrom(int column, int step) const
{
    // Tries each column once and goes round at both ends. Of five columns, 5 becomes 0 and -1
    // becomes 4; if only column 2 can be filtered, Tab there tries 3, 4, 0, 1 and returns to 2.
    // Without columns the loop does not run, so there is no division by zero.
    const int count = int(m_grid.Columns().size());
    for (int tried = 0; tried < count; ++tried, column += step) {
        column = (column + count) % count;
        if (m_grid.Columns()[column].isVisible && m_grid.Columns()[column].canFilter)
            return column;
    }
    return -1;
}

// The line of filters comes and goes with it.
void TNqStringGridHeader::SetEditedColumn(int column)
{
    m_clickWait.stop();
    if (std::exchange(m_editedColumn, column) == column)
        return;
    // The header's height changes by a line, so the kept size hint is dropped and the grid is
    // asked to lay itself out again.
    headerDataChanged(Qt::Horizontal, 0, count() - 1);
    emit geometriesChanged();
}

void TNqStringGridHeader::EditFilter(int column, int step)
{
    TakeFilter();
    SetEditedColumn(FilterFrom(column, step));
    if (m_editedColumn < 0)
        return;
    if (!viewport()->rect().contains(SectionRectangle(m_editedColumn)))
        m_grid.horizontalScrollBar()->setValue(sectionPosition(m_editedColumn));
    // Asked for only now: the part is sure to exist once m_editedColumn is set, and scrolling may
    // have moved the section.
    QRect place = PartsOf(m_editedColumn, SectionRectangle(m_editedColumn), true).filter;
    // At least 160 wide, but kept inside the header: unscaled, a section of 60 at 700 in a
    // viewport of 800 gives a field from 640 to 799.
    place.setWidth(std::min(std::max(place.width(), Scaled(160)), viewport()->width()));
    place.moveRight(std::min(place.right(), viewport()->width() - 1));
    m_edit->setGeometry(place);
    m_edit->setText(m_grid.Columns()[m_editedColumn].filter);
    m_edit->selectAll();
    m_edit->show();
    m_edit->setFocus();
}

void TNqStringGridHeader::SetFilter(int column, const QString& filter, bool isLeftByClick)
{
    TNqGridColumn settings = m_grid.Columns()[column];
    // An unchanged filter is not announced, so merely passing through a field filters nothing
    // anew.
    if (settings.filter == filter)
        return;
    settings.filter = filter;
    m_grid.SetColumn(column, settings);
    emit m_grid.FilterChanged(column, isLeftByClick);
}

void TNqStringGridHeader::CancelFilter()
{
    // Must come before the focus moves: the loss of focus calls TakeFilter, which then finds -1
    // and drops the text.
    SetEditedColumn(-1);
    if (m_edit->hasFocus())
        m_grid.setFocus();  // else the next keys would go to another control
    m_edit->hide();
}

void TNqStringGridHeader::TakeFilter(bool isLeftByClick)
{
    const int column = m_editedColumn;
    // Hiding the field takes its focus away and leads back here; with -1 already set, the nested
    // call ends early and the filter is taken once.
    SetEditedColumn(-1);
    m_edit->hide();
    if (column < 0)
        return;
    m_lastColumn = column;
    SetFilter(column, m_edit->text(), isLeftByClick);
}

// Without the line of filters the rows move up, and another one would lie under the mouse. The filter also
// selects another row, which a clicked "Delete" would take in place of the marked one. So the rows stay until
// the click can no longer become a double click, and the menu or dialog that it has opened is closed.
void TNqStringGridHeader::TakeFilterAfterClick()
{
    const QWidget* modal = QApplication::activeModalWidget();
    // A modal dialog that holds the grid itself is not waited for, or its filters would stay open
    // until it closed.
    const bool isFree = !QApplication::activePopupWidget() && (!modal || modal == m_grid.window());
    if (isFree && QGuiApplication::mouseButtons() == Qt::NoButton)
        TakeFilter(true);
}

void TNqStringGridHeader::TypeAnotherFilter(const QString& typed)
{
    if (m_grid.Columns().value(m_lastColumn).filter.isEmpty())
        return;
    EditFilter(m_lastColumn);
    // EditFilter has selected the old text, so this replaces it: b typed over abc leaves b.
    m_edit->insert(typed);
}

bool TNqStringGridHeader::eventFilter(QObject* object, QEvent* event)
{
    if (object != m_edit)
        return QHeaderView::eventFilter(object, event);
    if (event->type() == QEvent::FocusOut) {
        // A popup or a change of window leaves the filter open, since the focus can come back; a
        // click starts the wait; other reasons, such as a plain setFocus elsewhere, take it at
        // once.
        const Qt::FocusReason reason = static_cast<QFocusEvent*>(event)->reason();
        if (reason == Qt::MouseFocusReason)
            m_clickWait.start(QApplication::doubleClickInterval());
        else if (reason != Qt::PopupFocusReason && reason != Qt::ActiveWindowFocusReason)
            TakeFilter();
    }
    if (event->type() == QEvent::FocusIn)
        m_clickWait.stop();
    if (event->type() != QEvent::KeyPress)
        return false;
    const int column = m_editedColumn;
    switch (static_cast<QKeyEvent*>(event)->key()) {
    case Qt::Key_Escape:
        CancelFilter();
        return true;
    case Qt::Key_Return:
    case Qt::Key_Enter:
        TakeFilter();
        m_grid.setFocus();
        return true;
    case Qt::Key_Tab:
        EditFilter(column + 1);
        return true;
    case Qt::Key_Backtab:
        EditFilter(column - 1, -1);
        return true;
    default:
        return false;
    }
}
