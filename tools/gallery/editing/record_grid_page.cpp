// The grid of all parts of the demo catalogue, and the dialog of a picture field with the grid of the icons.
#include "demo.h"

#include "configuration/built_in_tables.h"
#include "database/records/part_records.h"
#include "editing/grid_form.h"
#include "editing/picture_field_dialog.h"
#include "editing/table_select.h"

namespace {

// Shows all parts of the demo catalogue in a record grid, and the dialog of a picture field with
// icons from the same database. TAllPartsForm tells its base class the table and the record class,
// and builds the query whenever the base asks for one. MakeGrid starts this with Refresh.
class TAllPartsForm : public TArvGridForm
{
public:
    explicit TAllPartsForm(TDemo& demo) : TArvGridForm(&demo)
    {
        TableName = MAT;
        DataSetClass = [] { return std::make_unique<TMaterial>(); };
        SetSortEnabled(true);
        GetRecordGrid().SetFormattedDisplay(true);
        GetRecordGrid().SetOnSearchUnused({});
        GetRecordGrid().EmbedInto(this);
    }

protected:
    std::optional<TArvDbsQuery> BuildSelect(TQueryMode mode, int maxRows) override
    {
        TSqlSelectBuilderAnyTable select;
        select.SetPlainColumns(false);
        // Only the filtered mode uses the form's columns and filter texts; every other mode reads
        // the whole table. The row limit applies to both.
        if (mode == TQueryMode::Filtered)
            select.Build(GetDbs(), MAT, {Columns, FilterTexts});
        else
            select.BuildAll(GetDbs(), MAT);
        select.maxRows = maxRows;
        return GetDbs().OpenSelect(select);
    }
};

QWidget* MakeGrid(TDemo& demo)
{
    auto* parts = new TAllPartsForm(demo);
    parts->Refresh();
    // The row is chosen after Refresh, when the grid has its records.
    parts->GetRecordGrid().SetCurrentRow(3);
    return parts;
}

QWidget* MakePictureDialog(TDemo& demo)
{
    QStringList icons;
    for (const TArvRecord& icon : demo.dbs.ReadAllRecords(ICONS))
        icons.append(icon.GetValue(ICONS::I_ICON));
    auto* dialog = new TFormEditPictureField(&demo);
    // The field starts with the first three icons, or with fewer if the table holds fewer.
    dialog->SetField(MAT, "M_SIGNS", icons.mid(0, 3));
    return dialog;
}

const TGalleryPage recordGridPage("record-grid", MakeGrid);
const TGalleryPage pictureFieldPage("picture-field", MakePictureDialog);

}  // namespace
