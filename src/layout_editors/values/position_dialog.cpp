/*
 * Edits where an object lies on its page or band, with a live preview beside the fields. Each
 * number field is tied to one member of TPrintPosition, and Entered turns all controls back into
 * such a position. Both the preview and Store use that result, so what is painted is what gets
 * saved. A change of anchor or automatic height runs UpdateControls, while a change of a number
 * only repaints.
 */
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "layout_editors/controls/number_field.h"
#include "layout_editors/controls/preview_area.h"
#include "layout_editors/controls/rows.h"
#include "layout_editors/values/page_preview.h"
#include "layout_editors/values/value_dialogs.h"

#include <QCheckBox>
#include <QComboBox>

namespace {

class TFormPrintPropertyDlgPosition : public TPropertyDialog
{
public:
    explicit TFormPrintPropertyDlgPosition(TPrintPropertyPosition& property);

protected:
    void Store() override { m_property.SetPosition(Entered()); }

private:
    // Ties a field to the member it edits, so that Entered can copy the values back in one loop.
    struct TLength
    {
        double TPrintPosition::*member;
        TNumberField* field;
    };

    TNumberField* AddLength(const QString& caption, const QString& name, double TPrintPosition::*member);
    TPrintPosition Entered() const;
    void UpdateControls();
    void PaintPreview(QPainter& painter) const;

    // Members are initialised in the order of declaration. AddLength uses m_property, m_lengths,
    // m_rows and m_preview, so these must stay above the fields that it creates.
    TPrintPropertyPosition& m_property;
    const TPreviewPage m_page;
    std::vector<TLength> m_lengths;
    QFormLayout* m_rows = MakeRows();
    QComboBox* m_anchor = Named("ComboBoxPos", new QComboBox);
    QCheckBox* m_autoHeight = Named("CheckBoxAutoHeight", new QCheckBox("!!Automatische Höhe "));
    TPreviewArea* m_preview = Named("PaintBox", new TPreviewArea({Scaled(280), Scaled(280)}));
    TNumberField* m_x = AddLength("!!X-Koordinate:", "EditX", &TPrintPosition::x);
    TNumberField* m_y = AddLength("!!Y-Koordinate:", "EditY", &TPrintPosition::y);
    TNumberField* m_width = AddLength("!!Breite:", "EditWidth", &TPrintPosition::width);
    TNumberField* m_height = AddLength("!!Höhe:", "EditHeight", &TPrintPosition::height);
    // Both limits are created in the constructor's body instead, so that their rows come below the
    // one for automatic height.
    TNumberField* m_maxHeight = nullptr;
    TNumberField* m_minHeight = nullptr;
};

TFormPrintPropertyDlgPosition::TFormPrintPropertyDlgPosition(TPrintPropertyPosition& property)
    : TPropertyDialog("!!Feld positionieren..."),
      m_property(property),
      m_page(FindPreviewPage(property.GetOwner()))
{
    const TPrintPosition& position = property.Position;
    // The index is converted directly to TPrintAnchor and back, so the captions must keep the
    // order of its enumerators.
    m_anchor->addItems({"!!Normal", "!!Oben", "!!Unten", "!!Links", "!!Rechts"});
    m_anchor->setCurrentIndex(int(position.anchor));
    m_autoHeight->setChecked(position.allowsAutoHeight && position.autoHeight);
    m_rows->addRow("!!Positionierung:", m_anchor);
    m_rows->addRow(QString(), m_autoHeight);
    m_maxHeight = AddLength("!!maximale Höhe:", "EditHeightMax", &TPrintPosition::maxHeight);
    m_minHeight = AddLength("!!minimale Höhe:", "EditHeightMin", &TPrintPosition::minHeight);

    auto* sides = new QHBoxLayout;
    sides->setSpacing(Scaled(24));
    auto* column = new QVBoxLayout;
    column->addLayout(m_rows);
    column->addStretch();
    sides->addLayout(column);
    sides->addWidget(m_preview, 0, Qt::AlignTop);
    Layout().Fields().addLayout(sides);

    m_preview->OnPaint = [this](QPainter& painter) { PaintPreview(painter); };
    // Connected only now, when the stored values are set and the limit fields exist, which
    // UpdateControls needs. The call below then brings the controls into their first state.
    connect(m_anchor, &QComboBox::currentIndexChanged, this, &TFormPrintPropertyDlgPosition::UpdateControls);
    connect(m_autoHeight, &QCheckBox::toggled, this, &TFormPrintPropertyDlgPosition::UpdateControls);
    UpdateControls();
}

TNumberField* TFormPrintPropertyDlgPosition::AddLength(const QString& caption, const QString& name,
                                                       double TPrintPosition::*member)
{
    auto* field = new TNumberField(
        name, {.minimum = -10000, .maximum = 10000, .keptDecimals = 4, .step = 0.1}, UnitOf(m_property));
    // The value is set before the signal is connected, so loading it asks for no repaint.
    field->SetValue(m_property.Position.*member);
    // QWidget::update is overloaded; qOverload<> picks the form without arguments.
    connect(field, &TNumberField::OnChange, m_preview, qOverload<>(&QWidget::update));
    m_rows->addRow(caption, field);
    m_lengths.push_back({member, field});
    return field;
}

TPrintPosition TFormPrintPropertyDlgPosition::Entered() const
{
    // Starts from the stored position, so that whatever has no control here, such as
    // allowsAutoHeight, is carried over unchanged.
    TPrintPosition position = m_property.Position;
    for (const TLength& length : m_lengths)
        position.*length.member = length.field->GetValue();
    // With no entry selected the index is -1, and the stored anchor remains.
    if (m_anchor->currentIndex() >= 0)
        position.anchor = TPrintAnchor(m_anchor->currentIndex());
    // Where automatic height isn't allowed its box is hidden, and the stored flag is left alone.
    if (position.allowsAutoHeight)
        position.autoHeight = m_autoHeight->isChecked();
    return position;
}

// A side at which the object docks gives it the length along that side.
void TFormPrintPropertyDlgPosition::UpdateControls()
{
    // No selection counts as the first entry here, whereas Entered keeps the stored anchor.
    const auto anchor = TPrintAnchor(std::max(0, m_anchor->currentIndex()));
    const bool isFree = anchor == TPrintAnchor::None;
    const bool isBeside = anchor == TPrintAnchor::Left || anchor == TPrintAnchor::Right;
    // At Top or Bottom only the height can be entered, at Left or Right only the width, and a free
    // object has all four values. Disabled fields keep their numbers, which Entered still reads.
    m_x->setEnabled(isFree);
    m_y->setEnabled(isFree);
    m_width->setEnabled(isFree || isBeside);
    m_height->setEnabled(!isBeside);
    m_autoHeight->setEnabled(isFree || anchor == TPrintAnchor::Top);
    m_rows->setRowVisible(m_autoHeight, m_property.Position.allowsAutoHeight);
    // The limits follow the tick and not whether the box is enabled. Where automatic height isn't
    // allowed the constructor leaves the box unticked, so the limits are hidden with it.
    for (TNumberField* limit : {m_maxHeight, m_minHeight})
        m_rows->setRowVisible(limit, m_autoHeight->isChecked());
    // Needed because a new anchor changes the picture without changing any number field.
    m_preview->update();
}

void TFormPrintPropertyDlgPosition::PaintPreview(QPainter& painter) const
{
    // While any field lacks a number, hidden limits included, nothing is painted, since Entered
    // would have no proper value for it.
    if (std::ranges::all_of(m_lengths, [](const TLength& length) { return length.field->HasNumber(); }))
        PaintPagePreview(painter, m_preview->size(), m_page, Entered());
}

}  // namespace

TPropertyDialogPtr MakePositionDialog(TPrintPropertyPosition& position)
{
    return std::make_unique<TFormPrintPropertyDlgPosition>(position);
}
