/*
 * Edits whether parts lists are matched to the drawing sheets, and by which method. The entry in
 * the type box decides whether a database field is asked for as well. The controls are filled once
 * from the property, and Store replaces its whole value.
 */
#include "configuration/built_in_tables.h"
#include "dialogs/field_picker.h"
#include "layout_editors/controls/field_edit.h"
#include "layout_editors/texts/text_dialogs.h"
#include "layouts/layout_node.h"

#include <QComboBox>
#include <QFormLayout>
#include <QGroupBox>

namespace {

class TFormPrintPropertyDlgUseImageIndex : public TPropertyDialog
{
public:
    explicit TFormPrintPropertyDlgUseImageIndex(TPrintPropertyUseImageIndex& property);

protected:
    void Store() override;

private:
    void SelectField();

    TPrintPropertyUseImageIndex& m_property;
    QGroupBox* m_enabled =
        Named("GroupBoxEnabled", new QGroupBox("!!Stücklisten passend zu den Zeichnungsblättern drucken"));
    QComboBox* m_type = Named("ComboBoxTyp", new QComboBox);
    QLineEdit* m_field = Named("EditField", new QLineEdit);
};

TFormPrintPropertyDlgUseImageIndex::TFormPrintPropertyDlgUseImageIndex(TPrintPropertyUseImageIndex& property)
    : TPropertyDialog("!!Abgleich Zeichnung und Stückliste"),
      m_property(property)
{
    // The index is converted to and from TSheetMatching by a cast, so the entries must keep the
    // order of its values.
    m_type->addItems({"!!verwende Einstellungen der Stückliste", "!!Zuordnung über den Blattindex",
                      "!!Zuordnung über die Positionsnummer"});
    m_type->setCurrentIndex(int(property.Value.Typ));
    m_field->setText(property.Value.Field);
    m_enabled->setCheckable(true);
    m_enabled->setChecked(property.Value.Enabled);

    QWidget* fieldArea = MakeFieldEdit(
        m_field, MakeButton("ButtonField", "...", this, &TFormPrintPropertyDlgUseImageIndex::SelectField));
    auto* rows = new QFormLayout(m_enabled);
    rows->addRow(m_type);
    rows->addRow("!!Feld:  ", fieldArea);
    Add(m_enabled);

    const auto showField = [=, this] { rows->setRowVisible(fieldArea, m_type->currentIndex() != 0); };
    connect(m_type, &QComboBox::currentIndexChanged, this, showField);
    // The current index was set before the connection, so the row is shown or hidden by hand this
    // once.
    showField();
}

void TFormPrintPropertyDlgUseImageIndex::SelectField()
{
    const TFieldChoice choice = {.tables = {MAT, KATALOG, INFO, ZUSATZ}};
    // The picker works with the configuration of the property's owner, so the property must have
    // one. An empty result leaves the entered field as it is.
    const QString field = SelectDatabaseField(m_property.GetOwner()->GetConfig(), choice, m_field->text());
    if (!field.isEmpty())
        m_field->setText(field);
}

void TFormPrintPropertyDlgUseImageIndex::Store()
{
    // An index of -1, when no entry is current, becomes 0. Type and field are stored even when the
    // group is off or the field row is hidden, so they are still there when matching is turned on
    // again.
    m_property.Value = {m_enabled->isChecked(), TSheetMatching(std::max(0, m_type->currentIndex())),
                        m_field->text()};
}

}  // namespace

TPropertyDialogPtr MakeSheetMatchingDialog(TPrintPropertyUseImageIndex& matching)
{
    return std::make_unique<TFormPrintPropertyDlgUseImageIndex>(matching);
}
