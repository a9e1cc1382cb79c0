// The preview of a layout: three drawings, and a parts list of 70 rows from the demo catalogue.
#include "configuration/built_in_tables.h"
#include "demo.h"
#include "foundation/text/field_keys.h"
#include "layouts/test_manual.h"
#include "printing/preview_form.h"

namespace {

// The exact number of rows the print gets: ReadRows cuts a longer result to it and fills up a
// shorter one with empty records.
constexpr size_t rowCount = 70;
const QString assembly = "4110-0000";
const QString version = "A";
const QString remark = "K_REMARK";  // the demo catalogue's own field

// Joins four parts lists in the order given, the assembly's own first, and numbers them as if they
// were one. The order matters, because the numbering continues from the row before.
std::vector<TArvRecord> ReadRows(TArvDbs& dbs)
{
    std::vector<TArvRecord> rows;
    for (const QString& list : QStringList{assembly, "4120-0000", "4130-0000", "4140-0000"})
        std::ranges::copy(dbs.ReadPartsList({list, version}, false, false).rows, std::back_inserter(rows));
    rows.resize(rowCount);
    // Rows of the assembly keep their own position and set the counter; rows of another list take
    // the previous position plus one. If the assembly ends at 12, the next list goes on with 13,
    // 14 and so on, whatever its records say.
    for (int position = 0; TArvRecord & row : rows) {  // the rows of the other lists count on
        position =
            row.GetValue(KATALOG::K_VARI) == assembly ? row.GetValue(KATALOG::K_POS).toInt() : position + 1;
        row.SetInt64(KATALOG::K_POS, position);
    }
    return rows;
}

// A field of MAT is read from the material record that belongs to the row, any other field from
// the row itself. A row without a material gives an empty record rather than an error. The two
// text number fields are then looked up as text in the current language.
QString ValueOf(TArvDbs& dbs, const TArvRecord& row, const TTableField& name)
{
    const TArvRecord record = name.table == MAT ? dbs.ReadMaterialOfRow(row).value_or(TArvRecord()) : row;
    const QString value = record.GetValue(name.field);
    const bool isTextNumber = name.field == MAT::M_TEXTNR || name.field == remark;
    return isTextNumber ? dbs.GetTableFieldText(name.table, name.field, CurrentLanguage(), value) : value;
}

QWidget* MakeLayoutPreview(TDemo& demo)
{
    const auto run = std::make_shared<TTestPrintRun>(TArvSession{&demo.config, &demo.dbs, &demo.vis});
    TTestPrintData& data = run->data;
    for (const QString& name : QStringList{"pump-end-1.svg", "pump-end-2.svg", "pump-end-3.svg"}) {
        // QFile::copy does not overwrite, so when the page is opened again with the same folder
        // the drawings already there are used.
        data.drawings << demo.folder.filePath(name);
        QFile::copy(":/samples/drawings/" + name, data.drawings.last());
    }
    const std::vector<TArvRecord> rows = ReadRows(demo.dbs);
    const QString title = demo.dbs.GetMaterialText(CurrentLanguage(), {assembly, version});
    const QHash<QString, QString> variables = {{"Title", title}, {"Number", assembly}, {"Maker", "Orvane"}};
    data.language = CurrentLanguage();
    data.rowCount = int(rows.size());
    // The fixed variables come first; any other name is split into table and field and read from
    // the row that data.row points to at that moment. The function holds references to locals, so
    // it may be called only while this method runs.
    data.valueOf = [&](const QString& name) {
        return variables.contains(name) ? variables[name]
                                        : ValueOf(demo.dbs, rows.at(size_t(data.row)), SplitTableField(name));
    };

    const auto column = [&](const QString& table, const QString& field, int width, bool isNumber = false) {
        const QString key = JoinTableField(table, field);
        return TListColumn{demo.config.GetFieldCaptionByKey(key), {.Name = key}, width, isNumber};
    };
    BuildManual(*run, {column(KATALOG, KATALOG::K_POS, 120, true), column(MAT, MAT::M_BESTNR, 320),
                       column(MAT, MAT::M_TEXTNR, 0), column(KATALOG, KATALOG::K_MENGE, 160, true),
                       column(KATALOG, remark, 480)});
    run->Print();
    // The run lives on with the preview, but rows and variables end here, so the function that
    // refers to them has to go.
    data.valueOf = {};

    auto* preview = new TFormNqArvPreview(title);
    run->document.ConnectDevice(preview->Device());
    // The captured pointer keeps the run, and with it the document, alive as long as this
    // connection exists.
    QObject::connect(preview, &TFormNqArvPreview::PrintRequest, [run] { run->document.PrintDocument(); });
    return preview;
}

const TGalleryPage layoutPage("print-layout", MakeLayoutPreview);

}  // namespace
