/*
 * Edits the rule that says from which assembly above a value is taken. Four radio buttons choose
 * the kind of rule, and two of them have a further row, a number of levels or a type name, that is
 * enabled only with its button. The caller's rule is read in the constructor and stays untouched
 * until Store writes the choice back.
 */
#include "layout_editors/texts/higher_level_dialog.h"

#include "configuration/config.h"
#include "foundation/text/numbers.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"
#include "layout_editors/controls/number_field.h"

#include <QButtonGroup>
#include <QComboBox>
#include <QFormLayout>
#include <QRadioButton>

namespace {

class TFormPrintPropertyDlgDataBaseFieldHelpDlgEinstellungen : public TPropertyDialog
{
public:
    TFormPrintPropertyDlgDataBaseFieldHelpDlgEinstellungen(TPrintConfigDataFromHigherLevel& rule,
                                                           const TArvConfig& config);

protected:
    void Store() override;

private:
    void AddType(const QString& name, const QString& caption);
    void UpdateControls();
    THigherLevel Type() const { return THigherLevel(m_types->checkedId()); }

    TPrintConfigDataFromHigherLevel& m_rule;
    QButtonGroup* m_types = new QButtonGroup(this);  // in the order of THigherLevel
    QFormLayout* m_levelRow = new QFormLayout;
    QFormLayout* m_typeRow = new QFormLayout;
    TNumberField* m_levels = new TNumberField("SpinEditEbene", {.minimum = 1, .maximum = 99});
    QComboBox* m_typeName = Named("ComboBoxTyp", new QComboBox);
};

TFormPrintPropertyDlgDataBaseFieldHelpDlgEinstellungen::
    TFormPrintPropertyDlgDataBaseFieldHelpDlgEinstellungen(TPrintConfigDataFromHigherLevel& rule,
                                                           const TArvConfig& config)
    : TPropertyDialog("!!Eigenschaften"),
      m_rule(rule)
{
    // These calls must keep the order of THigherLevel, because AddType numbers the buttons as they
    // are added.
    AddType("RadioButtonRoot", "!!Daten aus oberster Ebene des Katalogs");
    AddType("RadioButtonHighInstallationPoint", "!!Daten aus dem Einbauort der Baugruppe");
    AddType("RadioButtonEbene", "!!Daten aus übergeordneter Baugruppe");
    m_levelRow->addRow("!!Anzahl Ebenen:", m_levels);
    Layout().Fields().addLayout(m_levelRow);
    AddType("RadioButtonTyp", "!!Daten aus übergeordneter Baugruppe, welche von diesem Stücklistentyp ist");
    m_typeRow->addRow("!!Stücklistentyp:", m_typeName);
    Layout().Fields().addLayout(m_typeRow);
    for (QFormLayout* row : {m_levelRow, m_typeRow})
        row->setContentsMargins(Scaled(24), 0, 0, 0);  // they belong to the choice above them

    m_levels->SetValue(rule.EbenenNo);
    m_typeName->addItems(config.GetPartsListLevelNames());
    // The box is not editable, so setCurrentText can only pick an existing item. A name that the
    // configuration lacks is added; otherwise another item would stay current and Store could put
    // it in place of the rule's name.
    if (m_typeName->findText(rule.TypeName) < 0)
        m_typeName->addItem(rule.TypeName);
    m_typeName->setCurrentText(rule.TypeName);
    connect(m_types, &QButtonGroup::idToggled, this,
            &TFormPrintPropertyDlgDataBaseFieldHelpDlgEinstellungen::UpdateControls);
    if (QAbstractButton* button = m_types->button(int(rule.Type)))
        button->setChecked(true);
    // Called by hand because nothing toggles when the rule's type has no button. The checked id is
    // then -1, which matches neither type, so both rows are disabled.
    UpdateControls();
}

void TFormPrintPropertyDlgDataBaseFieldHelpDlgEinstellungen::AddType(const QString& name,
                                                                     const QString& caption)
{
    auto* button = Named(name, new QRadioButton(caption));
    // The id is the number of buttons before this one is added, so the four calls give 0, 1, 2 and
    // 3, and checkedId can be cast to THigherLevel.
    m_types->addButton(button, int(m_types->buttons().size()));
    Add(button);
}

void TFormPrintPropertyDlgDataBaseFieldHelpDlgEinstellungen::UpdateControls()
{
    const auto enable = [](QFormLayout& row, QWidget& control, bool isOn) {
        control.setEnabled(isOn);
        row.labelForField(&control)->setEnabled(isOn);
    };
    enable(*m_levelRow, *m_levels, Type() == THigherLevel::LevelsAbove);
    enable(*m_typeRow, *m_typeName, Type() == THigherLevel::NearestOfType);
}

void TFormPrintPropertyDlgDataBaseFieldHelpDlgEinstellungen::Store()
{
    // Without a checked button the rule keeps its type. The level count and the type name are
    // written only for the kind that uses them, so choosing the topmost level leaves both as they
    // were.
    if (m_types->checkedId() >= 0)
        m_rule.Type = Type();
    if (Type() == THigherLevel::LevelsAbove)
        m_rule.EbenenNo = RoundToNearest(m_levels->GetValue());
    if (Type() == THigherLevel::NearestOfType)
        m_rule.TypeName = m_typeName->currentText();
}

}  // namespace

TPropertyDialogPtr MakeHigherLevelDialog(TPrintConfigDataFromHigherLevel& rule, const TArvConfig& config)
{
    return std::make_unique<TFormPrintPropertyDlgDataBaseFieldHelpDlgEinstellungen>(rule, config);
}
