/*
 * Edits a list of rules that decide which assemblies are left out of printing and how they are
 * still treated elsewhere. The list picks a rule from a working copy, ShowRule spreads it over the
 * controls, and a change to a control makes StoreRule read all of them back into the selected
 * rule. A flag blocks this way back while ShowRule fills the controls. Store hands the whole
 * working copy to the property.
 */
#include "configuration/config.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "layout_editors/controls/item_list.h"
#include "layout_editors/controls/rows.h"
#include "layout_editors/texts/text_dialogs.h"
#include "layouts/layout_node.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QComboBox>
#include <QRadioButton>

namespace {

using TRule = TPrintPropertyModuleFilterListElement;

class TFormPrintPropertyModuleFilterList : public TPropertyDialog
{
public:
    explicit TFormPrintPropertyModuleFilterList(TPrintPropertyModuleFilterList& property);

protected:
    void Store() override { m_property.Elements = m_rules; }

private:
    // Ties a bool member of a rule to its check box, so that ShowRule and StoreRule can copy the
    // flags in one loop. A flag added through AddFlag needs no further code in either.
    struct TFlag
    {
        bool TRule::*member;
        QCheckBox* box;
    };

    QWidget* MakeRulePanel();
    QCheckBox* AddFlag(const QString& name, const QString& caption, bool TRule::*member);
    void AddFunction(const QString& name, const QString& caption, TModuleFilterFunction function);
    void ShowRule(int index);
    void StoreRule();
    void UpdateControls();

    TPrintPropertyModuleFilterList& m_property;
    std::vector<TRule> m_rules;
    TItemList* m_list = new TItemList;
    QWidget* m_panel = Named("PanelData", new QWidget);
    QVBoxLayout* m_rows = MakeTightLayout<QVBoxLayout>(m_panel, Scaled(4));
    QButtonGroup* m_functions = new QButtonGroup(this);
    QComboBox* m_type = Named("ComboType", new QComboBox);
    QLabel* m_typeLabel = Named("LabelStkType", new QLabel("!!Stücklistentyp:"));
    std::vector<TFlag> m_flags;
    QCheckBox* m_hides = nullptr;
    QList<QCheckBox*> m_ofHidden;  // what else is asked about assemblies that are left out
    // True while ShowRule sets the controls; StoreRule then returns at once.
    bool m_isShowing = false;
};

TFormPrintPropertyModuleFilterList::TFormPrintPropertyModuleFilterList(
    TPrintPropertyModuleFilterList& property)
    : TPropertyDialog("!!Diese Baugruppen nicht drucken..."),
      m_property(property),
      m_rules(property.Elements)
{
    auto* grid = new QGridLayout;
    grid->setHorizontalSpacing(Scaled(24));
    grid->addWidget(MakeCaption("!!Regeln"), 0, 0);
    grid->addWidget(MakeCaption("!!Regel bearbeiten"), 0, 1);
    grid->addWidget(m_list, 1, 0);
    grid->addWidget(MakeRulePanel(), 1, 1, Qt::AlignTop);
    Layout().Fields().addLayout(grid);

    // By now MakeRulePanel has created the controls. ShowRule needs them as soon as SetItems makes
    // the list report a selection, so the list is filled last.
    m_list->SelectsFirst = true;
    connect(m_list, &TItemList::OnSelect, this, &TFormPrintPropertyModuleFilterList::ShowRule);
    m_list->SetItems<TRule>(m_rules, {}, [](const TRule& rule, int) { return rule.GetDisplayText(); });
}

QWidget* TFormPrintPropertyModuleFilterList::MakeRulePanel()
{
    m_rows->addWidget(MakeCaption("!!Gültig für", TTextKind::Second));
    AddFunction("rb_StkType", "!!Baugruppen eines bestimmten Stücklistentyps", TModuleFilterFunction::OfType);
    // Without an owner the box has no names to offer, but a type can still be typed in.
    if (m_property.GetOwner())
        m_type->addItems(m_property.GetOwner()->GetConfig().GetPartsListLevelNames());
    m_type->setEditable(true);  // a rule may name a type that the catalogue no longer has
    auto* type = new QHBoxLayout;
    type->setContentsMargins(Scaled(24), 0, 0, 0);
    type->addWidget(m_typeLabel);
    type->addWidget(m_type, 1);
    m_rows->addLayout(type);
    AddFunction("rb_WithoutImages", "!!Baugruppen ohne Zeichnungen", TModuleFilterFunction::WithoutDrawings);
    AddFunction("rb_WithoutEntries", "!!Baugruppen ohne Stücklisteneinträge",
                TModuleFilterFunction::WithoutEntries);

    m_rows->addSpacing(Scaled(12));
    m_rows->addWidget(MakeCaption("!!Aktion", TTextKind::Second));
    m_hides = AddFlag("cb_HideModule", "!!Baugruppe nicht drucken", &TRule::HideModule);
    // The braced list is evaluated from left to right, so the boxes stand in the panel in the
    // order written here. The flag for subassemblies is kept out of it because it stays available
    // when the assembly itself is printed.
    m_ofHidden = {AddFlag("cb_ShowInDirectory", "!!Baugruppe in Inhaltsverzeichnis trotzdem anzeigen",
                          &TRule::ShowInDirectory),
                  AddFlag("cb_ShowInDirectoryIfValidChilds",
                          "!!Bei gültigen Unterbaugruppen im Inhaltsverzeichnis anzeigen",
                          &TRule::ShowInDirectoryIfValidChilds),
                  AddFlag("cb_UseSubModulsForPageNo", "!!Nummerierung beginnt bei Unterbaugruppen",
                          &TRule::UseSubModulesForPageNo)};
    AddFlag("cb_HideChilds", "!!Unterbaugruppen nicht drucken", &TRule::HideChilds);

    // The type box is connected after it has been filled, because adding the first item can
    // already change its current text.
    connect(m_functions, &QButtonGroup::idToggled, this, &TFormPrintPropertyModuleFilterList::StoreRule);
    connect(m_type, &QComboBox::currentTextChanged, this, &TFormPrintPropertyModuleFilterList::StoreRule);
    return m_panel;
}

void TFormPrintPropertyModuleFilterList::AddFunction(const QString& name, const QString& caption,
                                                     TModuleFilterFunction function)
{
    auto* button = Named(name, new QRadioButton(caption));
    // The enum value serves as the button id: ShowRule finds the button by it and StoreRule casts
    // it back.
    m_functions->addButton(button, int(function));
    m_rows->addWidget(button);
}

QCheckBox* TFormPrintPropertyModuleFilterList::AddFlag(const QString& name, const QString& caption,
                                                       bool TRule::*member)
{
    auto* box = Named(name, new QCheckBox(caption));
    m_flags.push_back({member, box});
    m_rows->addWidget(box);
    connect(box, &QCheckBox::toggled, this, &TFormPrintPropertyModuleFilterList::StoreRule);
    return box;
}

void TFormPrintPropertyModuleFilterList::ShowRule(int index)
{
    m_panel->setVisible(index >= 0);
    if (index < 0)
        return;
    const TRule& rule = m_rules.at(size_t(index));
    // The setters below emit signals that lead to StoreRule. Without the flag, checking the radio
    // button would write the previous rule's type name and check marks into the rule now being
    // shown, and the lines after it would read those overwritten values.
    m_isShowing = true;
    if (QAbstractButton* button = m_functions->button(int(rule.FilterFunction)))
        button->setChecked(true);
    m_type->setCurrentText(rule.Value);
    for (const TFlag& flag : m_flags)
        flag.box->setChecked(rule.*flag.member);
    m_isShowing = false;
    // StoreRule was held back, so the enabled states are brought up to date here.
    UpdateControls();
}

void TFormPrintPropertyModuleFilterList::StoreRule()
{
    if (m_isShowing || m_list->GetSelected() < 0)
        return;
    TRule& rule = m_rules.at(size_t(m_list->GetSelected()));
    rule.FilterFunction = TModuleFilterFunction(m_functions->checkedId());
    // The name is stored for the other functions too, so it is still there when the rule goes back
    // to OfType.
    rule.Value = m_type->currentText();
    for (const TFlag& flag : m_flags)
        rule.*flag.member = flag.box->isChecked();
    m_list->Refresh();
    UpdateControls();
}

void TFormPrintPropertyModuleFilterList::UpdateControls()
{
    const bool isOfType = m_functions->checkedId() == int(TModuleFilterFunction::OfType);
    m_type->setEnabled(isOfType);
    m_typeLabel->setEnabled(isOfType);
    // The boxes are disabled but not unchecked, so turning HideModule off and on again brings the
    // earlier answers back.
    for (QCheckBox* box : std::as_const(m_ofHidden))
        box->setEnabled(m_hides->isChecked());
}

}  // namespace

TPropertyDialogPtr MakeModuleFilterDialog(TPrintPropertyModuleFilterList& filter)
{
    return std::make_unique<TFormPrintPropertyModuleFilterList>(filter);
}
