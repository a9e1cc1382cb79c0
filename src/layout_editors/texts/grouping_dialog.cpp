/*
 * Edits how index entries are grouped: the sort fields, the separator and an optional limit on the
 * number of values. The controls and the nested field dialog write into a private copy, from which
 * the field summary and the example are rebuilt after a change. The caller's property changes only
 * in Store, which reads the controls once more and assigns the copy.
 */
#include "foundation/text/numbers.h"
#include "foundation/text/translation.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "layout_editors/controls/number_field.h"
#include "layout_editors/controls/rows.h"
#include "layout_editors/texts/text_dialogs.h"

#include <QGroupBox>
#include <QLineEdit>

namespace {

class TFormPrintPropertyDlgGrouping : public TPropertyDialog
{
public:
    explicit TFormPrintPropertyDlgGrouping(TPrintPropertyGrouping& property);

protected:
    void Store() override;
    void RefreshTexts() override;

private:
    void TakeControls();

    TPrintPropertyGrouping& m_property;
    TPrintPropertyGrouping m_copy{"Text"};
    QGroupBox* m_enabled = Named("cb_Enabled", new QGroupBox("!!Stichwortverzeichnis gruppieren"));
    THeading* m_fields = Named("LabelFields", MakeCaption({}, TTextKind::Second));
    QLineEdit* m_separator = Named("EditTrenner", new QLineEdit);
    QGroupBox* m_limits = Named("cb_LimitValues", new QGroupBox("!!Werteanzahl beschränken"));
    TNumberField* m_maximum = new TNumberField("EditMaxValues", {.maximum = 9999});
    QLineEdit* m_placeholder = Named("EditPlatzhalter", new QLineEdit);
    THeading* m_example = Named("LabelBeispiel", MakeCaption({}, TTextKind::Second));
};

// With the separator ", ", a limit of 3 and the placeholder " ...", the result is "1, 2, 3 ...".
// Without a limit it runs from 1 to 9 and has no placeholder. A limit of 0 leaves the placeholder
// alone, and a disabled grouping gives an empty text.
QString ExampleOf(const TPrintPropertyGrouping& grouping)
{
    if (!grouping.Enabled)
        return {};
    constexpr int unlimitedCount = 9;
    QStringList numbers;
    for (int number = 1; number <= (grouping.LimitNumValues ? grouping.MaxNumValues : unlimitedCount);
         ++number)
        numbers += QString::number(number);
    return numbers.join(grouping.Separator) + (grouping.LimitNumValues ? grouping.PlaceHolder : QString());
}

TFormPrintPropertyDlgGrouping::TFormPrintPropertyDlgGrouping(TPrintPropertyGrouping& property)
    : TPropertyDialog("!!Gruppierung festlegen..."),
      m_property(property)
{
    m_copy.Assign(property);
    // The copy gets the property's owner as well, since its fields are edited in place of the
    // property's.
    m_copy.SetOwner(property.GetOwner());
    m_separator->setText(property.Separator);
    m_maximum->SetValue(property.MaxNumValues);
    m_placeholder->setText(property.PlaceHolder);

    auto* limitRows = new QFormLayout(m_limits);
    limitRows->addRow("!!maximale Anzahl:", m_maximum);
    limitRows->addRow("!!Fortsetzungszeichen:", m_placeholder);
    auto* rows = new QFormLayout(m_enabled);
    rows->addRow(m_fields);
    // The button changes only the copy's sort fields. No control holds them, so no signal follows
    // and the summary needs an explicit refresh.
    rows->addRow(MakeButton("ButtonFields", "!!Felder ändern...", this, [this] {
        EditSortProperty(m_copy.Fields);
        RefreshTexts();
    }));
    rows->addRow("!!Trennzeichen:", m_separator);
    rows->addRow(m_limits);
    rows->addRow("!!Beispiel:", m_example);
    Add(m_enabled);
    Layout().Fields().addStrut(Scaled(400));

    // The states are set before the signals are connected, so filling the dialog does not start a
    // refresh for each control.
    const std::pair<QGroupBox*, bool> groups[] = {{m_enabled, property.Enabled},
                                                  {m_limits, property.LimitNumValues}};
    for (const auto& [group, isOn] : groups) {
        group->setCheckable(true);
        group->setChecked(isOn);
        connect(group, &QGroupBox::toggled, this, &TFormPrintPropertyDlgGrouping::RefreshTexts);
    }
    for (QLineEdit* edit : {m_separator, m_placeholder})
        connect(edit, &QLineEdit::textChanged, this, &TFormPrintPropertyDlgGrouping::RefreshTexts);
    connect(m_maximum, &TNumberField::OnChange, this, &TFormPrintPropertyDlgGrouping::RefreshTexts);
}

void TFormPrintPropertyDlgGrouping::TakeControls()
{
    // Values inside a group that is switched off are read too, so a separator or a maximum
    // survives turning the group off.
    m_copy.Enabled = m_enabled->isChecked();
    m_copy.Separator = m_separator->text();
    m_copy.LimitNumValues = m_limits->isChecked();
    m_copy.MaxNumValues = RoundToNearest(m_maximum->GetValue());
    m_copy.PlaceHolder = m_placeholder->text();
}

void TFormPrintPropertyDlgGrouping::RefreshTexts()
{
    TakeControls();
    m_fields->setText(TranslateText("!!Felder:") +
                      (m_copy.Enabled ? u' ' + m_copy.Fields.GetDisplayText() : QString()));
    m_example->setText(ExampleOf(m_copy));
}

void TFormPrintPropertyDlgGrouping::Store()
{
    TakeControls();
    m_property.Assign(m_copy);
}

}  // namespace

TPropertyDialogPtr MakeGroupingDialog(TPrintPropertyGrouping& grouping)
{
    return std::make_unique<TFormPrintPropertyDlgGrouping>(grouping);
}
