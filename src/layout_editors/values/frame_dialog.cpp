/*
 * Edits a frame that has no lines, the same line on all sides, or sides chosen one by one. The
 * dialog works on its copy m_frame: the list changes the kind through ChooseKind(), the combo box
 * the width through ChooseWidth(), and a click near a side of the preview goes through
 * ClickPreview(), which switches to the user-defined kind and changes that side. ShowKind() then
 * brings the list, the markers and the preview in line with the copy. Store() hands the copy to
 * the property.
 */
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "interface/style/named_pictures.h"
#include "layout_editors/controls/pen_width_combo.h"
#include "layout_editors/controls/preview_area.h"
#include "layout_editors/controls/rows.h"
#include "layout_editors/values/value_dialogs.h"

#include <QListWidget>

namespace {

// List rows, captions and markers share the numbering of TPrintFrameKind, and a row is cast to it
// directly. A further kind needs a caption at the same position.
constexpr int kindCount = 3;
constexpr int kindHeight = 56;

// The preview, at density 1: a page of text with the frame around it. A side is hit within 5 pixels.
const QRect previewFrame(QPoint(19, 18), QPoint(113, 101));
constexpr QSize previewSize(132, 120);
constexpr int hitDistance = 5;

// Sending 1000 through Scaled() keeps three decimals of the factor, even where whole pixels come
// back: 1250 gives 1.25.
double PreviewScale() { return Scaled(1000) / 1000.0; }

// A rectangle for each side, in the order of TPrintFrame::TSideIndex
std::array<QRect, 4> LinesOf(const QRect& frame)
{
    // QRect counts both corner points as inside, so each of these rectangles is one pixel thick.
    return {QRect(frame.topLeft(), frame.bottomLeft()), QRect(frame.topLeft(), frame.topRight()),
            QRect(frame.topRight(), frame.bottomRight()), QRect(frame.bottomLeft(), frame.bottomRight())};
}

// Two sides meet in a corner; the later one in this order has it.
std::optional<size_t> SideAt(const QPoint& point)
{
    using enum TPrintFrame::TSideIndex;
    // Only the distance to the line is tested, so a point beyond the end of a side counts as well.
    // The corner (19, 18) is near Top and Left and gives Left; the corner (113, 101) is near Right
    // and Bottom and gives Bottom.
    std::optional<size_t> hit;
    // Strictly less, so up to 4 pixels count: the left side at x = 19 is hit from 15 to 23.
    const auto isNear = [](int a, int b) { return std::abs(a - b) < hitDistance; };
    if (isNear(point.y(), previewFrame.top()))
        hit = Top;
    if (isNear(point.x(), previewFrame.left()))
        hit = Left;
    if (isNear(point.x(), previewFrame.right()))
        hit = Right;
    if (isNear(point.y(), previewFrame.bottom()))
        hit = Bottom;
    return hit;
}

// As a print draws it
void DrawFrame(QPainter& painter, const QRect& rect, const TPrintFrame& frame)
{
    const bool isCommon = frame.kind == TPrintFrameKind::AllSides;
    const std::array<QRect, 4> lines = LinesOf(rect);
    for (size_t side = 0; side < lines.size(); ++side) {
        // A frame common to all sides takes the width of the left side for all four. A width below
        // 1 is still drawn as one pixel.
        const int width = std::max(1, frame.sides[isCommon ? TPrintFrame::Left : side].width);
        // Centres the line on its one-pixel rectangle. A width of 3 adds one pixel before and one
        // after; a width of 4 adds 2 before and 4 - 2 - 1 = 1 after. The ends grow by the same
        // amounts, which fills the corners where two sides meet.
        const int before = width / 2;
        if (isCommon || (frame.kind == TPrintFrameKind::UserDefined && frame.sides[side].isOn))
            painter.fillRect(
                QRect(lines[side].topLeft() - QPoint(before, before),
                      lines[side].bottomRight() + QPoint(width - before - 1, width - before - 1)),
                Qt::black);
    }
}

void DrawTextLines(QPainter& painter, const QRect& area)
{
    // Shortens each line by an amount that depends only on y, for a ragged right edge that is the
    // same at each repaint. At y = 30 it is 210 % 20 = 10 pixels, at y = 38 it is 266 % 20 = 6.
    for (int y = area.top(); y < area.bottom(); y += 8)
        painter.fillRect(area.left(), y, area.width() - y * 7 % 20, 2, Qt::lightGray);
}

QIcon IconOf(TPrintFrameKind kind)
{
    TPrintFrame frame;
    frame.SetKind(kind);
    for (TPrintFrame::TSide& side : frame.sides)
        side.width = 2;
    // The icon of the user-defined kind needs some sides switched on to differ from an empty
    // frame. For the other kinds the sides stay as SetKind() left them.
    frame.sides[TPrintFrame::Left].isOn |= kind == TPrintFrameKind::UserDefined;
    frame.sides[TPrintFrame::Bottom].isOn |= kind == TPrintFrameKind::UserDefined;
    const int size = Scaled(Measure::LargeIcon);
    QPixmap picture(size, size);
    picture.fill(Qt::white);
    QPainter painter(&picture);
    painter.scale(PreviewScale(), PreviewScale());
    DrawTextLines(painter, {10, 12, 22, 18});
    DrawFrame(painter, {5, 5, 30, 30}, frame);
    return picture;
}

class TFormRahmenDlg : public TPropertyDialog
{
public:
    explicit TFormRahmenDlg(TPrintPropertyFrame& property);

protected:
    void Store() override { m_property.SetFrame(m_frame); }

private:
    QLayout* MakeKinds();
    QLayout* MakePreview();
    void ShowKind();
    void ChooseKind(TPrintFrameKind kind);
    void ChooseWidth(int width);
    void ClickPreview(const QPoint& point);

    TPrintPropertyFrame& m_property;
    TPrintFrame m_frame;
    QListWidget* m_kinds = Named("List", new QListWidget);
    QList<QLabel*> m_markers;
    TPenWidthCombo* m_width = Named("PenWidthCombo", new TPenWidthCombo);
    TPreviewArea* m_preview = Named("pbPreview", new TPreviewArea(previewSize* PreviewScale()));
};

TFormRahmenDlg::TFormRahmenDlg(TPrintPropertyFrame& property)
    : TPropertyDialog("!!Rahmen definieren ..."),
      m_property(property),
      m_frame(property.Frame)
{
    auto* sides = new QHBoxLayout;
    sides->setSpacing(Scaled(24));
    sides->addLayout(MakeKinds());
    sides->addLayout(MakePreview());
    Layout().Fields().addLayout(sides);
    // Called before the signal is connected, so that selecting the first row does not run
    // ChooseKind().
    ShowKind();
    connect(m_kinds, &QListWidget::currentRowChanged, this,
            [this](int row) { ChooseKind(TPrintFrameKind(row)); });
}

QLayout* TFormRahmenDlg::MakeKinds()
{
    auto* grid = new QGridLayout;
    grid->setVerticalSpacing(0);
    THeading* caption = MakeCaption("!!Einstellung");
    caption->setContentsMargins(0, 0, 0, Scaled(8));
    grid->addWidget(caption, 0, 1);
    const QStringList captions = {"!!Ohne", "!!Kontur", "!!Anpassen"};
    for (int kind = 0; kind < kindCount; ++kind) {
        auto* item =
            new QListWidgetItem(IconOf(TPrintFrameKind(kind)), TranslateText(captions[kind]), m_kinds);
        item->setSizeHint({0, Scaled(kindHeight)});
        m_markers += Named("Pfeil" + QString::number(kind), new QLabel);
        m_markers.last()->setFixedSize(Scaled(Measure::SmallIcon), Scaled(kindHeight));
        grid->addWidget(m_markers.last(), kind + 1, 0);
    }
    m_kinds->setIconSize({Scaled(Measure::LargeIcon), Scaled(Measure::LargeIcon)});
    // High enough for all rows and the frame line above and below them. The markers have the
    // height of a row, so each stands beside its own.
    m_kinds->setFixedSize(Scaled(176), kindCount * Scaled(kindHeight) + 2 * m_kinds->frameWidth());
    grid->addWidget(m_kinds, 1, 1, kindCount, 1);
    grid->setRowStretch(kindCount + 1, 1);
    return grid;
}

QLayout* TFormRahmenDlg::MakePreview()
{
    constexpr int widthCount = 20;
    for (int width = 1; width <= widthCount; ++width)
        m_width->AddWidth(QString::number(width));
    if (m_frame.lineWidth > widthCount)
        m_width->AddWidth(QString::number(m_frame.lineWidth));
    // Width 1 has index 0. A stored width of 35 has got an extra entry after the 20 regular ones,
    // and the clamp brings its index from 34 down to 20, the last one. A width of 0 ends at index
    // 0.
    m_width->setCurrentIndex(std::clamp(m_frame.lineWidth - 1, 0, m_width->count() - 1));
    // activated is emitted for choices of the user, not for setCurrentIndex(), and also when the
    // same entry is picked again.
    connect(m_width, &QComboBox::activated, this,
            [this](int index) { ChooseWidth(m_width->PenWidthOf(index)); });

    m_preview->OnPaint = [this](QPainter& painter) {
        painter.fillRect(m_preview->rect(), Qt::white);
        painter.scale(PreviewScale(), PreviewScale());
        DrawTextLines(painter, previewFrame.adjusted(12, 12, -8, -8));
        DrawFrame(painter, previewFrame, m_frame);
    };
    // Brings the point back to density 1, the scale in which previewFrame and the hit distance are
    // given.
    m_preview->OnClick = [this](const QPoint& point) { ClickPreview(point / PreviewScale()); };

    QFormLayout* rows = MakeRows();
    rows->addRow("!!Linienbreite", m_width);
    rows->addRow("!!Vorschau", m_preview);
    auto* hint = new QLabel("!!Diagramm oder Schaltfäche klicken,um Rahmen  hinzuzufügen");
    hint->setWordWrap(true);
    SetTextKind(*hint, TTextKind::Second);
    rows->addRow(hint);
    return rows;
}

void TFormRahmenDlg::ShowKind()
{
    m_kinds->setCurrentRow(int(m_frame.kind));
    for (int kind = 0; kind < kindCount; ++kind)  // hidden, they would give up their column
        m_markers[kind]->setPixmap(kind == int(m_frame.kind) ? GetNamedGraphic("ImgGreenMarker") : QPixmap());
    m_preview->update();
}

void TFormRahmenDlg::ChooseKind(TPrintFrameKind kind)
{
    // ShowKind() sets the row of the list, whose signal leads back here. This check ends the round
    // trip, which works because m_frame has its new kind before ShowKind() is called.
    if (kind == m_frame.kind)
        return;
    // Has to run while m_frame still has its old kind, which SetKind() replaces.
    if (kind == TPrintFrameKind::UserDefined)
        m_frame.ApplyKind();
    m_frame.SetKind(kind);
    if (kind == TPrintFrameKind::AllSides)
        m_frame.SetLineWidth(m_frame.lineWidth);
    ShowKind();
}

void TFormRahmenDlg::ChooseWidth(int width)
{
    m_frame.SetLineWidth(width);
    m_preview->update();
}

void TFormRahmenDlg::ClickPreview(const QPoint& point)
{
    if (const std::optional<size_t> index = SideAt(point)) {
        ChooseKind(TPrintFrameKind::UserDefined);
        TPrintFrame::TSide& side = m_frame.sides[*index];
        // A side that is on with the current line width is switched off. One that is off or has
        // another width is switched on with the current width, so with a line width of 3, a side
        // of width 1 becomes 3 at the first click and disappears at the second.
        const bool wasAlike = side.isOn && side.width == m_frame.lineWidth;
        side = {!wasAlike, m_frame.lineWidth};
        m_preview->update();
    }
    m_kinds->setFocus();
}

}  // namespace

TPropertyDialogPtr MakeFrameDialog(TPrintPropertyFrame& frame)
{
    return std::make_unique<TFormRahmenDlg>(frame);
}
