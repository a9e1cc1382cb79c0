/*
 * Draws the choices as lines, both in the closed box and in its list, where the delegate asks the
 * combo for the width of each row. Both ways go through PenWidthOf and DrawWidth, so a width looks
 * the same in either place.
 */
#include "layout_editors/controls/pen_width_combo.h"

#include "foundation/text/numbers.h"
#include "interface/style/looks.h"

#include <QStylePainter>
#include <QStyledItemDelegate>

static void DrawWidth(QPainter& painter, const QRect& area, int width, const QColor& color)
{
    // Leaves 8 pixels free at both ends and centres the line in height: a width of 3 starts one
    // pixel above the centre and ends one below. A width of 0 draws nothing.
    const QRect line(area.left() + 8, area.center().y() - width / 2, area.width() - 16, width);
    painter.fillRect(line, color);
}

class TPenWidthCombo::TDelegate : public QStyledItemDelegate
{
public:
    explicit TDelegate(TPenWidthCombo& combo) : QStyledItemDelegate(&combo), m_combo(combo) {}

    void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override
    {
        const bool isSelected = option.state & QStyle::State_Selected;
        painter->fillRect(option.rect,
                          option.palette.brush(isSelected ? QPalette::Highlight : QPalette::Base));
        DrawWidth(*painter, option.rect, m_combo.PenWidthOf(index.row()),
                  option.palette.color(isSelected ? QPalette::HighlightedText : QPalette::Text));
    }

    QSize sizeHint(const QStyleOptionViewItem&, const QModelIndex&) const override
    {
        return {Scaled(96), Scaled(Measure::Row)};
    }

private:
    TPenWidthCombo& m_combo;
};

TPenWidthCombo::TPenWidthCombo(QWidget* parent) : QComboBox(parent) { setItemDelegate(new TDelegate(*this)); }

int TPenWidthCombo::PenWidthOf(int index) const
{
    // The text "5" gives 5 wherever it stands; a word at index 2 gives 2.
    const QString text = itemText(index);
    return IsIntegerText(text) ? text.toInt() : index;
}

void TPenWidthCombo::paintEvent(QPaintEvent*)
{
    // The base class is not called, as it would write the item's text into the field.
    QStylePainter painter(this);
    QStyleOptionComboBox option;
    initStyleOption(&option);
    painter.drawComplexControl(QStyle::CC_ComboBox, option);
    const QRect field =
        style()->subControlRect(QStyle::CC_ComboBox, &option, QStyle::SC_ComboBoxEditField, this);
    if (currentIndex() >= 0)
        DrawWidth(painter, field, PenWidthOf(currentIndex()), palette().color(QPalette::Text));
    else
        painter.drawText(field, Qt::AlignVCenter, itemText(0));
}
