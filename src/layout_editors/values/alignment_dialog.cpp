/*
 * Lets the user pick one of nine places for a text in its cell and the four margins around it,
 * with a live preview. The constructor takes the size of the cell and the rotation of the text
 * from sibling properties, then builds the buttons, the margin rows and the preview, and calls
 * UpdatePreview() last because it reads all of them. Clicks on a button and changes of a margin
 * lead back to UpdatePreview(). The property itself is written in Store().
 */
#include "foundation/text/numbers.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "layout_editors/controls/number_field.h"
#include "layout_editors/controls/preview_area.h"
#include "layout_editors/controls/rows.h"
#include "layout_editors/controls/turned_label.h"
#include "layout_editors/values/value_dialogs.h"
#include "layouts/layout_node.h"

#include <QButtonGroup>
#include <QToolButton>

namespace {

struct TPlace
{
    QString name;
    QString hint;
};

// In the order of TPrintAlignment
const std::array<TPlace, 9> places = {{{"SB_TopLeft", "!!Links/Oben"},
                                       {"Sb_TopCenter", "!!Zentriert/Oben"},
                                       {"SB_TopRight", "!!Rechts/Oben"},
                                       {"SB_CenterLeft", "!!Links/Zentriert"},
                                       {"SB_CenterCenter", "!!Zentriert/Zentriert"},
                                       {"SB_CenterRight", "!!Rechts/Zentriert"},
                                       {"SB_BottomLeft", "!!Links/Unten"},
                                       {"sb_BottomCenter", "!!Zentriert/Unten"},
                                       {"Sb_BottomRight", "!!Rechts/Unten"}}};

// Splits a place from 0 to 8 into column and row. Place 5 gives column 5 % 3 = 2 and row 5 / 3 =
// 1, so right and vertically centred, which matches its entry in places. Any other number would
// read outside the two arrays.
Qt::Alignment AlignmentOf(int place)
{
    constexpr Qt::Alignment columns[] = {Qt::AlignLeft, Qt::AlignHCenter, Qt::AlignRight};
    constexpr Qt::Alignment rows[] = {Qt::AlignTop, Qt::AlignVCenter, Qt::AlignBottom};
    return columns[place % 3] | rows[place / 3];
}

// A frame with a bar at the place that the button stands for
QIcon IconOf(int place, const QColor& color)
{
    const int size = Scaled(Measure::Icon);
    QPixmap picture(size, size);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setPen(color);
    // drawRect() puts its right and bottom lines one pixel beyond the rectangle. Taking 2 off
    // there, but 1 at the left and top, leaves one empty pixel on all four sides.
    const QRect frame = picture.rect().adjusted(1, 1, -2, -2);
    painter.drawRect(frame);
    const QSize bar(size / 3, size / 6);
    // The uneven 3 and -2 make up for the same extra pixel, so the bar keeps two clear pixels to a
    // frame line that it is aligned to. LeftToRight stops alignedRect() from swapping left and
    // right.
    painter.fillRect(
        QStyle::alignedRect(Qt::LeftToRight, AlignmentOf(place), bar, frame.adjusted(3, 3, -2, -2)), color);
    return picture;
}

class TPropertyDlgAlign : public TPropertyDialog
{
public:
    explicit TPropertyDlgAlign(TPrintPropertyAlign& property);

protected:
    void Store() override;

private:
    QLayout* MakePlaceButtons();
    QLayout* MakeMarginRows();
    QWidget* MakePreview();
    void UpdatePreview();

    TPrintPropertyAlign& m_property;
    // In the unit of the margins, not in the display unit.
    QSizeF m_cell;
    QButtonGroup* m_places = new QButtonGroup(this);
    // The four fields are null until MakeMarginRows() has run, and UpdatePreview() reads them all
    // without a check.
    TNumberField* m_left = nullptr;
    TNumberField* m_top = nullptr;
    TNumberField* m_right = nullptr;
    TNumberField* m_bottom = nullptr;
    TPreviewArea* m_preview = Named("PanelCell", new TPreviewArea({Scaled(260), Scaled(120)}));
    // A child of m_preview, so it must stay declared after it: members are initialised in the
    // order of declaration.
    TNqLabel* m_sample = Named("Lb_BSP", new TNqLabel("!!Beispieltext", m_preview));
};

// Finds another property of the same owner by its key; the result is null if the property has no
// owner. The callers use dynamic_cast, which turns both null and a property of another type into
// null.
const TPrintProperty* SiblingOf(const TPrintProperty& property, const QString& key)
{
    return property.GetOwner() ? property.GetOwner()->FindProperty(key) : nullptr;
}

TPropertyDlgAlign::TPropertyDlgAlign(TPrintPropertyAlign& property)
    : TPropertyDialog("!!Ausrichtung definieren ..."),
      m_property(property)
{
    if (const auto* position = dynamic_cast<const TPrintPropertyPosition*>(SiblingOf(property, "Pos")))
        m_cell = position->Position.GetRect().size();
    // The rotation is divided by 10 and taken from 360, so the label turns the opposite way: 900
    // becomes 270.
    if (const auto* option = dynamic_cast<const TPrintPropertyFlagOption*>(SiblingOf(property, "Option")))
        m_sample->SetAngle(360 - option->GetRotation() / 10);
    // UpdatePreview() gives the label the area inside the margins, so its size may not follow the
    // text.
    m_sample->SetAutoSize(false);

    auto* sides = new QHBoxLayout;
    sides->setSpacing(Scaled(32));
    sides->addLayout(MakePlaceButtons());
    // Has to come before MakePreview(), which replaces a width or height of 0 in m_cell. The rows
    // still need that 0 to choose their maximum.
    sides->addLayout(MakeMarginRows());
    Layout().Fields().addLayout(sides);
    Add(MakePreview());
    UpdatePreview();
}

QLayout* TPropertyDlgAlign::MakePlaceButtons()
{
    auto* column = MakeTightLayout<QVBoxLayout>(nullptr, Scaled(8));
    auto* grid = new QGridLayout;
    grid->setSpacing(Scaled(4));
    for (int place = 0; place < int(places.size()); ++place) {
        auto* button = Named(places[size_t(place)].name, new QToolButton);
        button->setToolTip(places[size_t(place)].hint);
        button->setIcon(IconOf(place, palette().color(QPalette::ButtonText)));
        button->setCheckable(true);
        button->setChecked(place == int(m_property.Align));
        // The place is also the button's id, so checkedId() can go straight to AlignmentOf() and
        // be cast to TPrintAlignment in Store().
        m_places->addButton(button, place);
        grid->addWidget(button, place / 3, place % 3);
    }
    connect(m_places, &QButtonGroup::idClicked, this, &TPropertyDlgAlign::UpdatePreview);
    column->addWidget(MakeCaption("!!Position"));
    column->addLayout(grid);
    column->addStretch();
    return column;
}

// An object without a size is drawn as wide as the preview, and its margins end at a centimetre.
QLayout* TPropertyDlgAlign::MakeMarginRows()
{
    constexpr double largestWithoutSize = 100;
    const TMassSystem unit = UnitOf(m_property);
    QFormLayout* rows = MakeRows();
    rows->addRow(MakeCaption("!!Rand"));
    const auto add = [&](const QString& caption, const QString& name, double value, double length) {
        const double maximum = length == 0 ? largestWithoutSize : length;
        // The maximum is converted to the display unit, while SetValue() and GetValue() are used
        // with the property's own unit.
        auto* field = new TNumberField(
            name, {.maximum = ToDisplayUnit(unit, maximum), .keptDecimals = 4, .step = 0.1, .largeStep = 1},
            unit);
        // Filled before the signal is connected: UpdatePreview() needs all four fields, and the
        // later ones are still null at this point.
        field->SetValue(value);
        connect(field, &TNumberField::OnChange, this, &TPropertyDlgAlign::UpdatePreview);
        rows->addRow(caption, field);
        return field;
    };
    const QMarginsF& margins = m_property.Margins;
    m_left = add("!!Links", "EditLeft", margins.left(), m_cell.width());
    m_top = add("!!Oben", "EditTop", margins.top(), m_cell.height());
    m_right = add("!!Rechts", "EditRight", margins.right(), m_cell.width());
    m_bottom = add("!!Unten", "EditBottom", margins.bottom(), m_cell.height());
    return rows;
}

QWidget* TPropertyDlgAlign::MakePreview()
{
    const TMassSystem unit = UnitOf(m_property);
    const auto corner = [&](const QString& name, const QSizeF& point) {
        // The German locale is fixed, so display values of 12.5 and 8 read "12,50 | 8,00" whatever
        // the system's language is.
        const QLocale locale(QLocale::German);
        auto* label =
            Named(name, new QLabel(locale.toString(ToDisplayUnit(unit, point.width()), 'f', 2) + " | " +
                                   locale.toString(ToDisplayUnit(unit, point.height()), 'f', 2)));
        SetTextKind(*label, TTextKind::Small);
        return label;
    };
    auto* area = new QWidget;
    auto* column = MakeTightLayout<QVBoxLayout>(area, Scaled(4));
    column->addWidget(corner("Lb_OrgLT", {0, 0}), 0, Qt::AlignLeft);
    column->addWidget(m_preview, 0, Qt::AlignHCenter);
    column->addWidget(corner("LB_OrgRB", m_cell), 0, Qt::AlignRight);
    // From here on m_cell serves as the divisor in UpdatePreview(). A side of 0 takes the length
    // of the preview, which avoids a division by zero and gives a scale of 1. The label for the
    // lower right corner has been written before and still shows the 0.
    m_cell = {m_cell.width() == 0 ? m_preview->width() : m_cell.width(),
              m_cell.height() == 0 ? m_preview->height() : m_cell.height()};

    // The preview is painted white whatever the theme is, so a light text colour from a dark theme
    // would be hard to read on it.
    QPalette onPaper = m_sample->palette();
    onPaper.setColor(m_sample->foregroundRole(), Qt::black);
    m_sample->setPalette(onPaper);
    m_preview->OnPaint = [this](QPainter& painter) {
        painter.fillRect(m_preview->rect(), Qt::white);
        painter.setPen(Qt::gray);
        painter.drawRect(m_preview->rect().adjusted(0, 0, -1, -1));
        // Outlines the area inside the margins. The label is a child widget and is painted after
        // this, on top.
        painter.drawRect(m_sample->geometry().adjusted(0, 0, -1, -1));
    };
    return area;
}

void TPropertyDlgAlign::UpdatePreview()
{
    // checkedId() is -1 while no button is checked. The preview then shows place 0, but Store()
    // leaves the alignment as it was.
    m_sample->setAlignment(AlignmentOf(std::max(0, m_places->checkedId())));
    // Each direction has its own scale, so the cell is stretched to fill the preview. With a
    // preview 260 wide and a cell of 520, x is 0.5 and a left margin of 100 takes 50 pixels.
    const double x = m_preview->width() / m_cell.width();
    const double y = m_preview->height() / m_cell.height();
    const QMarginsF margins(m_left->GetValue() * x, m_top->GetValue() * y, m_right->GetValue() * x,
                            m_bottom->GetValue() * y);
    m_sample->setGeometry(m_preview->rect().marginsRemoved(margins.toMargins()));
    m_preview->update();
}

void TPropertyDlgAlign::Store()
{
    if (m_places->checkedId() >= 0)
        m_property.SetAlign(TPrintAlignment(m_places->checkedId()));
    m_property.SetMargins({m_left->GetValue(), m_top->GetValue(), m_right->GetValue(), m_bottom->GetValue()});
}

}  // namespace

// The dialog keeps a reference to the property and writes to it in Store(), so the property must
// outlive the dialog.
TPropertyDialogPtr MakeAlignmentDialog(TPrintPropertyAlign& align)
{
    return std::make_unique<TPropertyDlgAlign>(align);
}
