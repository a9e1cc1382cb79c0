// The record dialog: a part with a value in every kind of field, and a new one that is not right yet.
#include "demo.h"

#include "configuration/built_in_tables.h"
#include "database/records/part_records.h"
#include "editing/edit_helpers.h"
#include "editing/editor_panel.h"
#include "editing/record_dialog.h"
#include "interface/forms/component_translation.h"

#include <QHBoxLayout>
#include <QPushButton>

namespace {

// Shows the record dialog twice, once changing a seal that is loaded from the demo catalogue and
// once adding a new part that has an error, and offers a button that opens it as a real dialog.
// All three take their fields from PartColumns and create their records through MakePart. Only the
// dialog behind the button has a save function, which writes to the demo database.
std::unique_ptr<TArvDatenSatz> MakePart() { return std::make_unique<TMaterial>(); }

std::unique_ptr<TArvDatenSatz> LoadSeal(TDemo& demo)
{
    auto part = MakePart();
    part->Load(demo.dbs, {"4115-0000", "A"});
    return part;
}

TEditFelder PartColumns(const TDemo& demo)
{
    TEditFelder columns;
    columns.LoadTableFields(MAT, demo.config, false);
    // Returns a reference into columns, so the marks set through it below end up in the list that
    // is returned.
    const auto column = [&](const QString& field) -> TEditFeld& {
        return columns.GetField(columns.IndexOfKey(JoinTableField(MAT, field)));
    };
    column(MAT::M_MATNR).isMandatory = true;
    column(MAT::M_BESTNR).ReadOnly = true;
    return columns;
}

TFormDatensatzRecordEdit* MakeDialog(TDemo& demo, const TArvDatenSatz& part, TRecordEditMode mode)
{
    const TEditFelder columns = PartColumns(demo);
    auto* dialog = new TFormDatensatzRecordEdit(demo, MakePart, {.columns = &columns});
    dialog->SetDataSet(part);
    dialog->SetMode(mode);
    return dialog;
}

void EditSeal(TDemo& demo)
{
    const TEditFelder columns = PartColumns(demo);
    const auto save = [&](TFormDatensatzRecordEdit&, TArvDatenSatz& part) {
        return SaveDataSetWithErrorReport(demo.dbs, part, false);
    };
    // The seal is loaded anew on each click, so the dialog starts from what the database holds
    // now, including what was saved earlier.
    EditRecordDialog(demo, MakePart, *LoadSeal(demo), {.columns = &columns, .save = save});
}

QWidget* MakeDialogs(TDemo& demo)
{
    TMaterial newPart;
    newPart.InitEmpty(demo.dbs);
    // Five characters 60 times make a text of 300, to show how the dialog copes with a long value.
    newPart.SetLanguageValue("EN", MAT, MAT::M_TEXTNR, QString("Seal ").repeated(60));
    TFormDatensatzRecordEdit* adding = MakeDialog(demo, newPart, TRecordEditMode::InsertSeveral);
    adding->Panel().ShowError(0, "!!Bitte ausfüllen");
    auto* open = new QPushButton("!!Bearbeiten...");
    // With demo as its context, the connection ends when demo is destroyed, so the lambda cannot
    // use it afterwards.
    QObject::connect(open, &QPushButton::clicked, &demo, [&demo] { EditSeal(demo); });

    auto* page = new QWidget;
    auto* layout = new QHBoxLayout(page);
    layout->addWidget(MakePageOfForms({MakeDialog(demo, *LoadSeal(demo), TRecordEditMode::Change)}));
    layout->addWidget(MakePageOfForms({adding}));
    layout->addWidget(open, 1, Qt::AlignLeft | Qt::AlignTop);
    // The button belongs to no form that would translate its caption, so it is done here.
    TranslateComponent(open);
    return page;
}

const TGalleryPage recordDialogPage("record-dialog", MakeDialogs);

}  // namespace
