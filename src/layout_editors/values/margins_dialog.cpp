/*
 * Edits two pairs of offsets, one for the back and one for the front of a page. AddSide() builds
 * the column for one of them, with two number fields and a preview, and the constructor then fills
 * in the values. A change in a field repaints the preview of its own column, where ContentOf()
 * works out which part of the shifted page is still visible. Store() passes all four numbers on
 * together.
 */
#include "foundation/text/numbers.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "layout_editors/controls/number_field.h"
#include "layout_editors/controls/preview_area.h"
#include "layout_editors/controls/rows.h"
#include "layout_editors/values/value_dialogs.h"

namespace {

// The size of an A4 page in tenths of a millimetre; the offsets are set in relation to it, so they
// count in the same unit.
const QSizeF a4(2100, 2970);

class TFormPrintPropertyDlgOffset : public TPropertyDialog
{
public:
    explicit TFormPrintPropertyDlgOffset(TPrintPropertyOffset& property);

protected:
    void Store() override;

private:
    struct TSide
    {
        TNumberField* x;
        TNumberField* y;
    };

    TSide AddSide(const QString& caption, const QString& names, const QString& previewName,
                  QBoxLayout& sides);

    TPrintPropertyOffset& m_property;
    TSide m_back;
    TSide m_front;
};

TFormPrintPropertyDlgOffset::TFormPrintPropertyDlgOffset(TPrintPropertyOffset& property)
    : TPropertyDialog("!!Seitenränder definieren..."),
      m_property(property)
{
    auto* sides = new QHBoxLayout;
    sides->setSpacing(Scaled(24));
    m_back = AddSide("!! Rand Rückseite", "EditRE", "PaintBox1", *sides);
    m_front = AddSide("!! Rand Vorderseite", "EditLi", "PaintBox", *sides);
    Layout().Fields().addLayout(sides);
    m_back.x->SetValue(property.Offset.backX);
    m_back.y->SetValue(property.Offset.backY);
    m_front.x->SetValue(property.Offset.frontX);
    m_front.y->SetValue(property.Offset.frontY);
}

// Where the content begins on the page, or ends when it is moved to the left or up
QRect ContentOf(const QSize& page, double x, double y)
{
    // On a preview of 120 by 170 pixels, an x of 100 gives 100 * 120 / 2100, rounded 6, and a y of
    // -100 gives -6. The content then begins 6 pixels from the left and ends 6 pixels above the
    // bottom, because the intersection cuts off what leaves the page.
    const int left = RoundToNearest(x * page.width() / a4.width());
    const int top = RoundToNearest(y * page.height() / a4.height());
    return QRect({}, page).translated(left, top).intersected(QRect({}, page));
}

TFormPrintPropertyDlgOffset::TSide TFormPrintPropertyDlgOffset::AddSide(const QString& caption,
                                                                        const QString& names,
                                                                        const QString& previewName,
                                                                        QBoxLayout& sides)
{
    const TNumberRange range = {.minimum = -100, .maximum = 100, .keptDecimals = 4, .step = 0.1};
    // The prefix is completed here, so the fields of the back are called "EditREX" and "EditREY".
    const TSide side = {new TNumberField(names + u'X', range, UnitOf(m_property)),
                        new TNumberField(names + u'Y', range, UnitOf(m_property))};
    auto* preview = Named(previewName, new TPreviewArea({Scaled(120), Scaled(170)}));
    // side is captured by value, since the local variable is gone when the preview is painted. The
    // copy holds the same two field pointers.
    preview->OnPaint = [preview, side](QPainter& painter) {
        painter.fillRect(preview->rect(), Qt::white);
        painter.setPen(Qt::gray);
        painter.drawRect(preview->rect().adjusted(0, 0, -1, -1));
        // While one of the fields holds no number, only the empty page is drawn.
        if (!side.x->HasNumber() || !side.y->HasNumber())
            return;
        painter.setPen(Qt::black);
        painter.drawRect(
            ContentOf(preview->size(), side.x->GetValue(), side.y->GetValue()).adjusted(0, 0, -1, -1));
    };

    QFormLayout* rows = MakeRows();
    rows->addRow(MakeCaption(caption));
    const std::pair<QString, TNumberField*> fields[] = {{"!!Koordinate X", side.x},
                                                        {"!!Koordinate Y", side.y}};
    for (const auto& [label, field] : fields) {
        rows->addRow(label, field);
        // update() has several overloads, so the one without arguments has to be picked
        // explicitly.
        connect(field, &TNumberField::OnChange, preview, qOverload<>(&QWidget::update));
    }
    rows->addRow(preview);
    rows->setAlignment(preview, Qt::AlignHCenter);
    sides.addLayout(rows);
    return side;
}

void TFormPrintPropertyDlgOffset::Store()
{
    // The back comes before the front. All four are plain numbers, so a swapped order would still
    // compile.
    m_property.SetOffset(
        {m_back.x->GetValue(), m_back.y->GetValue(), m_front.x->GetValue(), m_front.y->GetValue()});
}

}  // namespace

// The dialog holds on to margins by reference until Store() has run, so it must not outlive the
// property.
TPropertyDialogPtr MakeMarginsDialog(TPrintPropertyOffset& margins)
{
    return std::make_unique<TFormPrintPropertyDlgOffset>(margins);
}
