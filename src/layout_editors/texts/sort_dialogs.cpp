// The dialogs for the order of what is printed
#include "interface/forms/form_building.h"
#include "layout_editors/texts/field_list.h"
#include "layout_editors/texts/text_dialogs.h"

#include <QCheckBox>

namespace {

// Edits a copy of the sort fields through a TFieldList, which writes into m_fields by reference.
// Store copies back the fields alone and leaves the rest of the property as it is.
class TFormPrintPropertyDlgSortField : public TPropertyDialog
{
public:
    explicit TFormPrintPropertyDlgSortField(TPrintPropertySort& property)
        : TPropertyDialog("!!Sortierung festlegen..."),
          m_property(property),
          m_fields(property.Fields)
    {
        Add(new TFieldList(m_fields, MakeFieldChooserSetup(property),
                           [](const TPrintPropertyTextDataField& field, int) { return field.Name; }));
    }

protected:
    void Store() override { m_property.Fields = m_fields; }

private:
    TPrintPropertySort& m_property;
    std::vector<TPrintPropertyTextDataField> m_fields;
};

// Works on a full copy of the property, so that what the nested sort dialog does to SortObject
// reaches the property only through Store. The two check boxes are read only there as well.
class TFormPrintPropertyDlgInhaltSortField : public TPropertyDialog
{
public:
    explicit TFormPrintPropertyDlgInhaltSortField(TPrintPropertySortInhalt& property);

protected:
    void Store() override;

private:
    TPrintPropertySortInhalt& m_property;
    TPrintPropertySortInhalt m_copy{"Text"};
    QCheckBox* m_asAssemblies =
        Named("CheckBoxAsModules", new QCheckBox("!!Sortierung wie die Baugruppen im Katalog"));
    QCheckBox* m_byStructure = Named("CheckBoxStruct", new QCheckBox("!!Über die Struktur sortieren"));
};

TFormPrintPropertyDlgInhaltSortField::TFormPrintPropertyDlgInhaltSortField(TPrintPropertySortInhalt& property)
    : TPropertyDialog("!!Sortierung festlegen..."),
      m_property(property)
{
    m_copy.Assign(property);
    m_copy.SetOwner(property.GetOwner());
    QPushButton* sort = MakeButton("ButtonModuleSort", "!!Sortierung der Unterbaugruppen", this,
                                   [this] { EditSortProperty(m_copy.SortObject); });
    // The element type is spelled out because the pointers have different classes, and none could
    // be deduced from the braces.
    for (QWidget* control : std::initializer_list<QWidget*>{m_asAssemblies, m_byStructure, sort})
        Add(control);
    // Connected before setChecked, so a property with SameAsBaugruppe set disables the other two
    // controls at once. If it is not set, nothing toggles and they stay enabled.
    connect(m_asAssemblies, &QCheckBox::toggled, m_byStructure, &QWidget::setDisabled);
    connect(m_asAssemblies, &QCheckBox::toggled, sort, &QWidget::setDisabled);
    m_asAssemblies->setChecked(property.SameAsBaugruppe);
    m_byStructure->setChecked(property.SortWithStruct);
}

void TFormPrintPropertyDlgInhaltSortField::Store()
{
    m_copy.SameAsBaugruppe = m_asAssemblies->isChecked();
    // Stored even while its box is disabled, so the choice outlasts a time with SameAsBaugruppe.
    m_copy.SortWithStruct = m_byStructure->isChecked();
    m_property.Assign(m_copy);
}

}  // namespace

TPropertyDialogPtr MakeSortDialog(TPrintPropertySort& sort)
{
    return std::make_unique<TFormPrintPropertyDlgSortField>(sort);
}

TPropertyDialogPtr MakeContentSortDialog(TPrintPropertySortInhalt& sort)
{
    return std::make_unique<TFormPrintPropertyDlgInhaltSortField>(sort);
}
