// The editors of print layouts, on the layout of a whole catalogue
#include "demo.h"
#include "frame/plugin_manager.h"
#include "layout_editors/layout_editors.h"
#include "layout_editors/tables/table_dialogs.h"
#include "layout_editors/texts/text_dialogs.h"
#include "layout_editors/values/value_dialogs.h"
#include "layouts/drawing_object.h"
#include "layouts/layout_devices.h"
#include "prints/sample_catalogue.h"

#include <QBoxLayout>

namespace {

// Opens the layout dialogs on parts of one sample layout, which Sample creates on first use and
// the pages share. TSampleLayout first builds a whole catalogue, then looks up or adds the objects
// that the dialogs need, and at last gives some of them values worth showing. The page lambdas
// pick properties from it, and MakePageOfDialogs turns the dialogs into a page. The plugin
// declared here offers two picture fields, so that a picture can also come from a plugin.
struct TPicturePlugin : TAPIPluginManager
{
    int PluginCount() override { return 1; }
    int GetPrintFieldCount(int) override { return 2; }
    bool PrintFieldAppliesTo(int, int, const TPluginPrintFieldUse& use) override { return use.isPicture; }
    TPluginPrintField GetPrintFieldInfo(int, int field, const QString&) override
    {
        const bool isPhoto = field == 0;
        return {"STOCK", isPhoto ? QString("PHOTO") : "SHELF", "Lager",
                isPhoto ? QString("Foto") : "Lageplan"};
    }
};

// All pages edit it, as long as the gallery runs.
struct TSampleLayout
{
    // The body runs after all members below are set, so it can use title, table and pluginPicture
    // at once.
    explicit TSampleLayout(TDemo& demo) : layout(demo)
    {
        layout.POffset.Offset = {100, 50, 200, 50};
        layout.StichWortGrouping.Enabled = true;
        layout.StichWortGrouping.Fields.Fields = {{.Name = "MAT.M_TEXTNR", .Language = "1"}};
        layout.NichtAufzuloesendeTypen.Elements = {{.Value = "Baugruppe", .HideModule = true}};
        pluginPicture.FileName.SourceTyp = TGraphicSource::Plugin;
        // Plugin name and field name joined by a dot; this is field 1 of TPicturePlugin.
        pluginPicture.FileName.FileName = "STOCK.SHELF";
        title.Option.Value = 1;
        title.Frame.Frame.SetKind(TPrintFrameKind::AllSides);
        title.Align.SetMargins({100, 20, 100, 20});
        // The three items read as one condition: KATALOG.K_POS > 10.
        table.Rows.GetRow(0).RowFilter.Items = {TPrintPropertyTextDataField{.Name = "KATALOG.K_POS"},
                                                TPrintPropertyRowFilterOperator{">"},
                                                TPrintPropertyTextDataField{TTextDataKind::FixedText, "10"}};
        // The colour in the next line needs a ground that is not transparent.
        table.Headers.GetCell(0, 0).BackColor.Transparent = false;
        table.Headers.GetCell(0, 0).BackColor.Color = 0xD0E0F0;
    }

    // Does the building in its constructor, so that the layout is complete before the references
    // declared after it look for their objects.
    struct TBuiltLayout : TPrintConfig
    {
        explicit TBuiltLayout(TDemo& demo)
        {
            // A copy, so that the plugin is entered in this session object and not through the one
            // that GetSession returned.
            TArvSession session = demo.GetSession();
            // Points to a member of this object, so the session must not be used after the layout
            // is gone.
            session.plugins = &plugin;
            // Set before the catalogue is built, so that the build already runs with the session.
            SetSession(session);
            BuildSampleCatalogue(*this, {"Pos.", "Teilenummer", "Bezeichnung", "Menge", "Seite"});
        }

        TPicturePlugin plugin;
    };

    // Must stay the first member: those below are initialized in the order of their declaration
    // and reach into it.
    TBuiltLayout layout;
    // The static casts here and in the next line check nothing. They rely on BuildSampleCatalogue
    // putting the section at the first child of the first child and a page second in it; a change
    // there has to be followed here.
    TPrintStkLstTypSection& section = static_cast<TPrintStkLstTypSection&>(layout.GetChild(0).GetChild(0));
    TPrintPage& page = static_cast<TPrintPage&>(section.GetChild(1));
    // Takes the first text object of the page; front needs at least one, and so does the table in
    // the next line.
    TPrintDataTextObject& title = *page.Children<TPrintDataTextObject>().front();
    TPrintStkLstObject& table = *page.Children<TPrintStkLstObject>().front();
    // Added to the page by this initializer and given no source, whereas pluginPicture gets one in
    // the constructor.
    TPrintStaticDrawingObject& picture = page.Add<TPrintStaticDrawingObject>();
    TPrintStaticDrawingObject& pluginPicture = page.Add<TPrintStaticDrawingObject>();
    TPrintDevSetup& printer = layout.Add<TPrintDeviceList>().Add<TPrintPaperDevice>().Add<TPrintDevSetup>();
};

// Only the first call builds the layout, with the TDemo it is given; later calls return the same
// object, whatever TDemo they pass.
TSampleLayout& Sample(TDemo& demo)
{
    static auto* sample = new TSampleLayout(demo);  // outlives the forms
    return *sample;
}

// Takes the owning pointers of the Make...Dialog functions by value and releases them, as
// MakePageOfForms wants plain pointers. The order of the arguments is the order of the forms.
template <typename... TDialogs>
QWidget* MakePageOfDialogs(TDialogs... dialogs)
{
    return MakePageOfForms({dialogs.release()...});
}

const TGalleryPage positionPage("layout-position", [](TDemo& demo) {
    TSampleLayout& sample = Sample(demo);
    return MakePageOfDialogs(MakePositionDialog(sample.title.Pos), MakeMarginsDialog(sample.layout.POffset));
});

const TGalleryPage framePage("layout-frame", [](TDemo& demo) {
    TSampleLayout& sample = Sample(demo);
    return MakePageOfDialogs(MakeAlignmentDialog(sample.title.Align), MakeFrameDialog(sample.title.Frame));
});

const TGalleryPage fontPage("layout-font", [](TDemo& demo) {
    TSampleLayout& sample = Sample(demo);
    return MakePageOfDialogs(MakeFontDialog(sample.title.Font), MakeColorDialog(sample.title.BackColor));
});

const TGalleryPage textLookPage("layout-text-look", [](TDemo& demo) {
    TSampleLayout& sample = Sample(demo);
    return MakePageOfDialogs(MakeLeaderDialog(sample.title.FillChar), MakeRotationDialog(sample.title.Option),
                             MakePrinterSetupDialog(sample.printer.Setup));
});

const TGalleryPage pagesPage("layout-pages", [](TDemo& demo) {
    TSampleLayout& sample = Sample(demo);
    // Not part of the sample layout, so it is static: the form is still in use after the lambda
    // has returned, and a local counter would be gone by then.
    static TPrintPropertyPageCounter counter;
    return MakePageOfDialogs(
        MakePageSizeDialog(sample.page.PageSize), MakeDrawingSizesDialog(sample.page.AutoPageSize),
        MakeBrochureDialog(sample.page.BroschuerenFuellseite), MakePageCounterDialog(counter));
});

const TGalleryPage picturePage("layout-picture", [](TDemo& demo) {
    TSampleLayout& sample = Sample(demo);
    // The picture without a source; the next page opens the same dialog on the one from the
    // plugin.
    return MakePageOfDialogs(MakePictureSourceDialog(sample.picture.FileName),
                             MakeContentSortDialog(sample.layout.InhaltSort),
                             MakeSheetMatchingDialog(sample.section.UseImageIndex));
});

const TGalleryPage pluginPicturePage("layout-plugin-picture", [](TDemo& demo) {
    return MakePageOfDialogs(MakePictureSourceDialog(Sample(demo).pluginPicture.FileName));
});

const TGalleryPage textPage("layout-text", [](TDemo& demo) {
    return MakePageOfDialogs(MakeTextDataDialog(Sample(demo).title.Text));
});

const TGalleryPage groupingPage("layout-grouping", [](TDemo& demo) {
    TSampleLayout& sample = Sample(demo);
    // Both dialogs work on the same grouping, the first on the whole and the second on its sort
    // fields, which the sample sets to MAT.M_TEXTNR.
    return MakePageOfDialogs(MakeGroupingDialog(sample.layout.StichWortGrouping),
                             MakeSortDialog(sample.layout.StichWortGrouping.Fields));
});

const TGalleryPage assembliesPage("layout-assemblies", [](TDemo& demo) {
    return MakePageOfDialogs(MakeModuleFilterDialog(Sample(demo).layout.NichtAufzuloesendeTypen));
});

const TGalleryPage rowPage("layout-row", [](TDemo& demo) {
    // Static for the same reason as the page counter above: the column has to outlast this call.
    static TTableColumnAttributes column;
    // Row 0 carries the filter on KATALOG.K_POS that the sample sets up, so the dialog does not
    // open on an empty condition.
    return MakePageOfDialogs(MakeRowDialog(Sample(demo).table.Rows.GetRow(0)),
                             MakeColumnDialog(column, TMassSystem::Centimetre, true));
});

// The object makes its own editor, which becomes the page directly, without MakePageOfDialogs; the
// null argument leaves it without a parent at first.
const TGalleryPage tablePage("layout-table",
                             [](TDemo& demo) { return Sample(demo).table.CreateEditor(nullptr); });

const TGalleryPage nodePage("layout-node",
                            [](TDemo& demo) { return Sample(demo).title.CreateEditor(nullptr); });

}  // namespace
