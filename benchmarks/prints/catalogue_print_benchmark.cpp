// A parts list of 3,000 rows laid out, and a catalogue of 2,000 assemblies written as PDF, beside a bare
// query that reads the same values and a bare QPdfWriter that paints them. Aims: within 2 times; twice the
// assemblies take twice the time.
#include "fields/vis_object.h"
#include "layouts/layout_classes.h"
#include "measure.h"
#include "printing/bare_pdf.h"
#include "prints/parts_list/parts_list_data.h"
#include "prints/parts_list/parts_list_layout.h"
#include "prints/prints.h"
#include "prints/sample_catalogue.h"
#include "support/test_catalogue.h"

#include <QApplication>
#include <QSqlDatabase>
#include <QSqlQuery>

namespace {

// Fills a test catalogue with parts, assemblies and groups, then times a parts list and a whole
// catalogue against a plain SQL query followed by a bare PDF writer. The query reads the database
// file that the catalogue has written, and the bare writer paints the document that the timed
// layout has just produced, so the layout always runs first. The whole is done for 1,000 and for
// 2,000 assemblies, each in a new catalogue, to show how the time grows.
constexpr int partsInAssembly = 15;

// Part(42) is "4711.00042"; the leading zeros make the order of the texts that of the numbers.
QString Part(int index) { return "4711." + QString::number(index).rightJustified(5, u'0'); }

// Groups of fifty assemblies below the root, and one large list beside them
struct TCatalogue : TTestCatalogue
{
    explicit TCatalogue(int assemblyCount)
    {
        // One transaction holds all the inserts. It is committed before the second connection
        // opens, which could not see the rows otherwise.
        TArvTransaction transaction(dbs);
        for (int i = 0; i < 3000; ++i)
            AddMaterial(Part(i), "Sechskantschraube M8 × " + QString::number(i),
                        "Hexagon bolt M8 × " + QString::number(i));
        for (int i = 0; i < assemblyCount; ++i) {
            // Assembly 120 goes into GROUP2 at position 21. A group is created when its first
            // assembly comes, at 0, 50, 100 and so on, before a row is put into it.
            const QString group = "GROUP" + QString::number(i / 50);
            if (i % 50 == 0)
                AddAssemblyWithParts(group, 0);
            const QString assembly = "ASSEMBLY" + QString::number(i);
            AddAssemblyWithParts(assembly, partsInAssembly);
            InsertRow(group, 1 + i % 50, assembly, true);
        }
        // Counts a group that is not full as well: 101 assemblies would give i = 0, 1 and 2. The
        // groups hang below "0" from position 10 on.
        for (int i = 0; i * 50 < assemblyCount; ++i)
            InsertRow("0", 10 + i, "GROUP" + QString::number(i), true);
        AddAssemblyWithParts("BIG", 3000);
        transaction.Commit();
        bare.setDatabaseName(folder.filePath("Data/KATALOG.adt"));
        bare.open();
    }
    // Runs before the base class and its folder go, so the file is closed by then. It also frees
    // the connection's name for the next catalogue.
    ~TCatalogue() { bare.close(); }

    void AddAssemblyWithParts(const QString& assembly, int parts)
    {
        AddAssembly(assembly, assembly, assembly);
        // 7 and 3,000 share no factor, so the list of 3,000 rows holds each part exactly once, in
        // mixed order. The small assemblies all hold the same fifteen: 0, 7, 14 up to 98.
        for (int i = 0; i < parts; ++i)
            InsertRow(assembly, 1 + i, Part(i * 7 % 3000), false);
    }

    void InsertRow(const QString& assembly, int position, const QString& item, bool isAssembly)
    {
        // The root "0" has an empty version, all other assemblies have "A". K_MATNR names the item
        // in either case; K_SACH and K_SVER are filled only when the item is an assembly, and stay
        // empty for a part.
        dbs.InsertRecord(KATALOG, MakeRecord({{KATALOG::K_VARI, assembly},
                                              {KATALOG::K_VER, assembly == u"0" ? "" : QString("A")},
                                              {KATALOG::K_LFDNR, FormatFiveDigits(position)},
                                              {KATALOG::K_SACH, isAssembly ? item : QString()},
                                              {KATALOG::K_SVER, isAssembly ? QString("A") : QString()},
                                              {KATALOG::K_POS, QString::number(position)},
                                              {KATALOG::K_MATNR, item},
                                              {KATALOG::K_MVER, "A"},
                                              {KATALOG::K_MENGE, "4"}}));
    }

    // The condition is put directly behind the last join, so it must begin with a space, as in "
    // where K_VARI = 'BIG'". An empty one reads all rows. The left joins keep rows for which no
    // part or text is found.
    void ReadBare(const QString& condition)
    {
        QSqlQuery query(bare);
        query.setForwardOnly(true);
        query.exec(
            "select K_VARI, K_VER, K_LFDNR, K_POS, K_MENGE, M_BESTNR, S_BENENN from KATALOG"
            " left join MAT on M_MATNR = K_MATNR and M_VER = K_MVER"
            " left join SPRACHE on S_TEXTNR = M_TEXTNR and S_SPRACH = 'DE' and S_FELD = 'MAT.M_TEXTNR'" +
            condition + " order by K_VARI, K_VER, K_LFDNR");
        // Each value is fetched and turned into text, so that the query does more than step over
        // its rows.
        while (query.next())
            for (int column = 0; column < 7; ++column)
                query.value(column).toString();
    }

    // The connection is registered under a name that can be in use only once, so just one
    // catalogue should exist at a time.
    QSqlDatabase bare = QSqlDatabase::addDatabase("QSQLITE", "bare");
};

void DescribeColumns(TArvConfig& config)
{
    TEbenenDaten level;
    level.name = "Group";
    // The columns match what the bare query reads: position, part number, text and quantity.
    for (const QString& key : QStringList{"KATALOG.K_POS", "MAT.M_BESTNR", "MAT.M_TEXTNR", "KATALOG.K_MENGE"})
        level.fields.Add({.key = key});
    config.WriteStuecklistenDescription({{level}, level.name});
}

void MeasurePartsList(TCatalogue& catalogue, const TArvSession& session)
{
    // The German texts are the ones the bare query picks too, through S_SPRACH = 'DE'.
    const TPartsListPrintJob job = {
        .assembly = {"BIG", "A"}, .viewerLanguage = "DE", .databaseLanguage = "DE"};
    // Lives outside the timed work, because the bare writer needs the finished pages afterwards.
    TNqVPEngine document;
    const double ours = MeasureLong([&] {
        // Data and layout are made anew in each run, so reading the rows is part of the time. The
        // layout gets its data before it is built, and an open document before it prints.
        TPrintDataObjectStkListe data(session, job);
        TPrintConfigStkListe layout;
        layout.SetDataObject(data);
        layout.BuildDefault();
        document.OpenDocument();
        layout.SetEngine(document);
        layout.Print();
    });
    const double bare = MeasureLong([&] {
        catalogue.ReadBare(" where K_VARI = 'BIG'");
        WriteBare(document, catalogue.folder.filePath("bare.pdf"));
    });
    PrintComparison("parts list of 3,000 rows, for the preview", ours, bare);
}

void MeasureCatalogue(TCatalogue& catalogue, const TArvSession& session, const char* name)
{
    TNqVPEngine document;
    const double ours = MeasureLong([&] {
        TPrintDataObjectCatalog data(session);
        data.PrintLanguages = {"DE"};
        TPrintConfig layout;
        layout.SetDataObject(data);
        BuildSampleCatalogue(layout, {"Pos.", "Teilenummer", "Bezeichnung", "Menge", "Seite"});
        document.OpenDocument();
        layout.SetEngine(document);
        layout.Print();
        // Writing the PDF is part of the time here, whereas the parts list stops at the finished
        // pages.
        document.WritePdf(catalogue.folder.filePath("ours.pdf"));
    });
    const double bare = MeasureLong([&] {
        // No condition: the query reads the rows of all assemblies, groups and the large list.
        catalogue.ReadBare({});
        WriteBare(document, catalogue.folder.filePath("bare.pdf"));
    });
    PrintComparison(name, ours, bare);
}

}  // namespace

int main(int argc, char** argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);
    // Both registrations come before any layout is built.
    RegisterPrintClasses();
    RegisterPrints();
    for (const int assemblyCount : {1000, 2000}) {
        TCatalogue catalogue(assemblyCount);
        DescribeColumns(catalogue.config);
        TVisObject vis;
        vis.Setup(catalogue.config, catalogue.dbs);
        const TArvSession session = {&catalogue.config, &catalogue.dbs, &vis};
        // The large list has 3,000 rows in either catalogue, so measuring it once is enough.
        if (assemblyCount == 1000)
            MeasurePartsList(catalogue, session);
        MeasureCatalogue(catalogue, session,
                         assemblyCount == 1000 ? "catalogue of 1,000 assemblies"
                                               : "catalogue of 2,000 assemblies");
    }
}
