// The small dialogs for the looks of texts: background, leaders, rotation
#include "interface/edits/radio_group.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"
#include "layout_editors/controls/color_button.h"
#include "layout_editors/controls/number_field.h"
#include "layout_editors/controls/turned_label.h"
#include "layout_editors/values/value_dialogs.h"
#include "layouts/stored_colors.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>

namespace {

// Edits a background as a colour plus a flag for transparency. While the flag is set, the button
// is disabled and shows white.
class TFormPrintPropertyDlgColor : public TPropertyDialog
{
public:
    explicit TFormPrintPropertyDlgColor(TPrintPropertyColor& property);

protected:
    void Store() override;

private:
    void ShowColor();

    TPrintPropertyColor& m_property;
    // A working copy in the stored number format. The property itself is not touched before Store.
    int m_color;
    QCheckBox* m_transparent = Named("CheckBoxTrans", new QCheckBox("!!Transparenter Hintergrund"));
    TColorButton* m_button = new TColorButton("ColorBtn", "!!Hier Farbe wählen");
};

TFormPrintPropertyDlgColor::TFormPrintPropertyDlgColor(TPrintPropertyColor& property)
    : TPropertyDialog("!!Farbe wählen"),
      m_property(property),
      m_color(property.Color)
{
    m_transparent->setChecked(property.Transparent);
    Add(m_transparent);
    Add(m_button);
    ShowColor();
    // Ticking the box discards the chosen colour for white, so unticking it doesn't bring the
    // colour back. As the box was set before this connection, a property that is already
    // transparent keeps its stored colour on opening, and unticking then shows that colour.
    connect(m_transparent, &QCheckBox::toggled, this, [this](bool isTransparent) {
        if (isTransparent)
            m_color = ColorToStored(Qt::white);
        ShowColor();
    });
    connect(m_button, &TColorButton::OnChoose, this,
            [this](const QColor& color) { m_color = ColorToStored(color); });
}

void TFormPrintPropertyDlgColor::ShowColor()
{
    m_button->setEnabled(!m_transparent->isChecked());
    // What is shown can differ from m_color: a transparent property opens with a white button
    // while its stored colour is kept.
    m_button->SetColor(m_transparent->isChecked() ? Qt::white : ColorFromStored(m_color));
}

void TFormPrintPropertyDlgColor::Store()
{
    m_property.Transparent = m_transparent->isChecked();
    m_property.Color = m_color;
}

// The leader's settings sit in a checkable group box, which Qt disables as a whole while it is
// unticked.
class TFormPrintPropertyDlgFillChar : public TPropertyDialog
{
public:
    explicit TFormPrintPropertyDlgFillChar(TPrintPropertyFillChar& property);

protected:
    void Store() override;

private:
    TPrintPropertyFillChar& m_property;
    QGroupBox* m_active = Named("cb_FillChar", new QGroupBox("!!Füllzeichen aktivieren"));
    QComboBox* m_character = Named("ComboFillChar", new QComboBox);
    TNumberField* m_space;
};

TFormPrintPropertyDlgFillChar::TFormPrintPropertyDlgFillChar(TPrintPropertyFillChar& property)
    : TPropertyDialog("!!Füllzeichen..."),
      m_property(property),
      m_space(
          new TNumberField("EditSpace", {.maximum = 1, .keptDecimals = 4, .step = 0.01}, UnitOf(property)))
{
    m_character->addItems({".", "-", "_", "*", "\"", "="});
    // A combo box that can't be edited ignores a text that is not in its list. A stored character
    // such as "~" is therefore appended first, and can then be selected below.
    if (m_character->findText(property.FillChar) < 0)
        m_character->addItem(property.FillChar);
    m_character->setCurrentText(property.FillChar);
    m_space->SetValue(property.Space);
    // This has to come before setChecked, which a group box ignores until it is checkable. Making
    // it checkable also ticks it, so the stored state must be set afterwards.
    m_active->setCheckable(true);
    m_active->setChecked(property.Active);
    auto* rows = new QFormLayout(m_active);
    rows->addRow("!!Füllzeichen:", m_character);
    rows->addRow("!!Abstand:", m_space);
    Add(m_active);
}

void TFormPrintPropertyDlgFillChar::Store()
{
    // Character and spacing are saved even when the leader is switched off, so they are there
    // again when it is switched on.
    m_property.Active = m_active->isChecked();
    m_property.FillChar = m_character->currentText();
    m_property.Space = m_space->GetValue();
}

// Edits a rotation that is stored as the index of the chosen radio button, which the sample treats
// as a number of quarter turns.
class TFormPrintPropertyDlgFlagOption : public TPropertyDialog
{
public:
    explicit TFormPrintPropertyDlgFlagOption(TPrintPropertyFlagOption& property);

protected:
    void Store() override;

private:
    TPrintPropertyFlagOption& m_property;
    TRadioGroup* m_rotation = new TRadioGroup("Rg_Rotate", "!! Drehung ");
};

// The sample is turned by the first click only.
TFormPrintPropertyDlgFlagOption::TFormPrintPropertyDlgFlagOption(TPrintPropertyFlagOption& property)
    : TPropertyDialog("!!Optionen..."),
      m_property(property)
{
    m_rotation->SetItems(RotationNames());
    // The connection to the sample is made further down, so setting the stored index doesn't turn
    // it.
    m_rotation->SetIndex(property.Value);
    auto* sample = Named("Lb_Bsp", new TNqLabel("!!Beispiel"));
    // A fixed square gives the turned text the same room in each direction and keeps the dialog's
    // layout still.
    sample->SetAutoSize(false);
    sample->setAlignment(Qt::AlignCenter);
    sample->setFixedSize(Scaled(120), Scaled(120));
    // Quarter turns are converted to an angle that runs the other way: 1 gives 270, 2 gives 180,
    // and 0 gives 360, a full turn. With the sample as the receiver, the connection ends when the
    // label is destroyed.
    connect(m_rotation, &TRadioGroup::OnClick, sample,
            [sample](int quarters) { sample->SetAngle(360 - 90 * quarters); });
    auto* sides = new QHBoxLayout;
    sides->addWidget(m_rotation);
    sides->addWidget(sample);
    Layout().Fields().addLayout(sides);
}

void TFormPrintPropertyDlgFlagOption::Store()
{
    // Without a selected button the index is negative, and the stored rotation is kept.
    if (m_rotation->GetIndex() >= 0)
        m_property.Value = m_rotation->GetIndex();
}

}  // namespace

// The dialog keeps a reference to the property, so the property must live at least as long as the
// returned pointer. The same holds for the two functions below.
TPropertyDialogPtr MakeColorDialog(TPrintPropertyColor& color)
{
    return std::make_unique<TFormPrintPropertyDlgColor>(color);
}

TPropertyDialogPtr MakeLeaderDialog(TPrintPropertyFillChar& leader)
{
    return std::make_unique<TFormPrintPropertyDlgFillChar>(leader);
}

TPropertyDialogPtr MakeRotationDialog(TPrintPropertyFlagOption& rotation)
{
    return std::make_unique<TFormPrintPropertyDlgFlagOption>(rotation);
}
