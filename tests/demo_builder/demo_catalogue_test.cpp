/*
 * Checks the demo catalogue that the builder writes: its tables, drawings, project files and
 * manual, and what a second build keeps or refuses to touch. The helpers turn a database into
 * sorted lists of text, FindFlaws for broken references and ContentOf for the full rows of a
 * table, so a case compares two lists and a failure names the row. The cases work on copies of the
 * demo, which they may therefore empty, rebuild or damage. FindFlaws is used in two ways: a demo
 * with corners must show exactly the planned flaws, one built with default options none.
 */
#include "builder/demo_catalogue.h"

#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "database/katalog_rows.h"
#include "database/transfer/table_xml.h"
#include "foundation/system/errors.h"
#include "foundation/system/user_name.h"
#include "foundation/text/field_keys.h"
#include "pictures/picture_codecs.h"
#include "pictures/svg/svg_picture.h"
#include "support/demo_copy.h"
#include "support/test_runner.h"

#include <QPdfDocument>

namespace {

// The values of the first fields, where they aren't empty, are the key of a row in the second table.
struct TReference
{
    QString table;
    // Pairs up with targetFields by position, so both lists need the same length and order. An
    // empty first value means that the row refers to nothing; the other values don't decide this.
    QStringList fields;
    QString target;
    QStringList targetFields;
};

QStringList ValuesOf(const TArvRecord& row, const QStringList& fields)
{
    QStringList values;
    for (const QString& field : fields)
        values += row.GetField(field).value;
    return values;
}

// For each reference the keys of the target table are gathered in a set, then the rows of the
// first table are looked up in it. Keys are compared as whole lists, so a part that exists in
// another version only is still a flaw, though the message names just the first value.
QStringList FindLooseReferences(TArvDbs& dbs)
{
    const QStringList material = {MAT::M_MATNR, MAT::M_VER};
    const QStringList header = {KATALOG::K_VARI, KATALOG::K_VER};
    const QStringList document = {DOKU::D_NR, DOKU::D_VER, DOKU::D_SPRACH};
    const QList<TReference> references = {
        {KATALOG, {KATALOG::K_MATNR, KATALOG::K_MVER}, MAT, material},
        {KATALOG, {KATALOG::K_SACH, KATALOG::K_SVER}, KATALOG, header},
        {PREISE, {PREISE::P_MATNR, PREISE::P_MVER}, MAT, material},
        {HISTORY, {HISTORY::H_MATNR_N, HISTORY::H_MVER_N}, MAT, material},
        {CUSTPROP, {CUSTPROP::C_MATNR, CUSTPROP::C_MVER}, MAT, material},
        {IMAGES, {IMAGES::I_TIFFNAME, IMAGES::I_VER}, KATALOG, header},
        {IMAGES, {IMAGES::I_IMAGES, IMAGES::I_PVER}, POOL, {POOL::P_IMAGES, POOL::P_VER}},
        {POOL, {POOL::P_IMAGES, POOL::P_VER}, POOLENTRY, {POOLENTRY::PE_IMAGES, POOLENTRY::PE_VER}},
        {STRUKT, {STRUKT::S_ICON}, ICONS, {ICONS::I_ICON}},
        {KAPITEL, {KAPITEL::K_NR, KAPITEL::K_NRVER, KAPITEL::K_DSPRACH}, DOKU, document},
        {KAPITEL, {KAPITEL::K_VKNOTEN, KAPITEL::K_VSPRACH}, KAPITEL, {KAPITEL::K_KNOTEN, KAPITEL::K_SPRACH}},
        {DOKULINK, {DOKULINK::D_NR, DOKULINK::D_VER, DOKULINK::D_DSPRACH}, DOKU, document},
        {DOKULINK, {DOKULINK::D_MATNR, DOKULINK::D_MVER}, MAT, material},
        {BESTELL,
         {BESTELL::B_KVARI, BESTELL::B_KVER, BESTELL::B_KLFDNR},
         KATALOG,
         header + QStringList{KATALOG::K_LFDNR}},
    };
    QStringList flaws;
    for (const TReference& reference : references) {
        QSet<QStringList> keys;
        for (const TArvRecord& row : dbs.ReadAllRecords(reference.target))
            keys += ValuesOf(row, reference.targetFields);
        for (const TArvRecord& row : dbs.ReadAllRecords(reference.table))
            if (const QStringList key = ValuesOf(row, reference.fields);
                !key[0].isEmpty() && !keys.contains(key))
                flaws += key[0] + " is not in " + reference.target;
    }
    return flaws;
}

// Compares the parts list with the hotspots in both directions. A link of kind G names a
// sub-assembly as number||version, other links name a position. A hotspot 9 without a row gives
// "has no row for 9", a row 99 without a hotspot "has no callout for 99".
QStringList FindLooseHotspots(TArvDbs& dbs, const QString& assembly, const QString& version)
{
    QSet<QString> positions;
    QSet<QString> subAssemblies;
    for (const TArvRecord& row : dbs.ReadPartsList({assembly, version}, false, false).rows) {
        positions += row.GetValue(KATALOG::K_POS);
        subAssemblies += row.GetValue(KATALOG::K_SACH) + "||" + row.GetValue(KATALOG::K_SVER);
    }
    // Rows without a position number need no callout. What remains is struck off across the sheets
    // of the assembly, so a callout on one sheet is enough, and the rest can be reported only
    // after the last sheet.
    QSet<QString> withoutCallout = positions - QSet<QString>{""};
    QStringList flaws;
    for (const TArvRecord& sheet :
         dbs.ReadRecords(IMAGES, {{IMAGES::I_TIFFNAME, assembly}, {IMAGES::I_VER, version}})) {
        for (const TArvRecord& link :
             dbs.ReadRecords(LINKS, {{LINKS::L_IMAGES, sheet.GetValue(IMAGES::I_IMAGES)}})) {
            const QString key = link.GetValue(LINKS::L_TEXT);
            withoutCallout -= key;
            if (!(link.GetValue(LINKS::L_ART) == "G" ? subAssemblies : positions).contains(key))
                flaws += assembly + " has no row for " + key;
        }
    }
    for (const QString& position : withoutCallout)
        flaws += assembly + " has no callout for " + position;
    return flaws;
}

QStringList FindFlaws(TArvDbs& dbs)
{
    QStringList flaws = FindLooseReferences(dbs);
    // An assembly has many rows in this table but is to be checked once, so its header row stands
    // for it.
    for (const TArvRecord& row : dbs.ReadAllRecords(KATALOG))
        if (IsAssemblyHeaderRow(row))
            flaws += FindLooseHotspots(dbs, row.GetValue(KATALOG::K_VARI), row.GetValue(KATALOG::K_VER));
    for (const TArvRecord& row : dbs.ReadAllRecords(MAT))
        if (dbs.LoadTexts(JoinTableField(MAT, MAT::M_TEXTNR), row.GetValue(MAT::M_TEXTNR)).Count() != 4)
            flaws += row.GetValue(MAT::M_MATNR) + " lacks a language";
    for (const TArvRecord& row : dbs.ReadAllRecords(DOKU))
        if (!QFile::exists(dbs.GetDataFilePath(row.GetValue(DOKU::D_FILE), false)))
            flaws += row.GetValue(DOKU::D_NR) + " has no file";
    // The positions come out of a QSet, whose order isn't fixed. Without sorting, the comparison
    // with a written list could fail by chance.
    flaws.sort();
    return flaws;
}

// Each row with its blobs, without its time stamp.
QStringList ContentOf(TArvDbs& dbs, const TArvDataBaseTable& table)
{
    QStringList rows;
    for (const TArvRecord& row : dbs.ReadAllRecords(table.Name())) {
        QStringList values;
        for (const TArvDataBaseField& field : table.fields) {
            if (field.DataType() == TDataType::Binary) {
                const TArvKey key = row.GetValues(table.GetPrimaryKeyFields());
                // A blob enters the text as its hash, which is the same for the same bytes within
                // one run. A missing blob counts as an empty one, so the two can't be told apart
                // here.
                values += QString::number(qHash(dbs.ReadBlob(table.Name(), key, field.Name()).value_or("")));
            } else if (field.Name() != MAT::T_STAMP) {
                values += row.GetValue(field.Name());
            }
        }
        rows += values.join(u'|');
    }
    rows.sort();
    return rows;
}

bool HasInk(const QImage& image)
{
    // Grey runs from 0 for black to 255 for white, and below 160 counts as ink. Pure red comes to
    // 255 * 11 / 32 = 87 and is ink, pure yellow to 215 and is taken for paper.
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            if (qGray(image.pixel(x, y)) < 160)
                return true;
    return false;
}

}  // namespace

class TDemoCatalogueTest : public QObject
{
    Q_OBJECT

private slots:
    void HasFlawsOnlyInItsCorners();
    void HasItsHotspotsOnTheCallouts();
    void ComesBackTheSameFromAnExport();
    void SealsItsProjectFiles_data();
    void SealsItsProjectFiles();
    void WritesAManualThatCanBeSearched();
    void KeepsTheUsersDataWhenBuiltAnew();
    void LeavesAnotherCatalogueAlone();
};

void TDemoCatalogueTest::HasFlawsOnlyInItsCorners()
{
    TOpenDemo demo;
    // Must stand in the order in which FindFlaws sorts, so a new corner goes in at its
    // alphabetical place and not at the end.
    const QStringList corners = {"T-MISMATCH has no callout for 99", "T-MISMATCH has no row for 9",
                                 "T-MISSING has no file", "T-NO-FRENCH lacks a language",
                                 "T-NO-MAT is not in MAT"};
    QCOMPARE(FindFlaws(demo.dbs), corners);
}

void TDemoCatalogueTest::HasItsHotspotsOnTheCallouts()
{
    TOpenDemo demo;
    QSet<TPictureFormat> formats;
    for (const TArvRecord& row : demo.dbs.ReadAllRecords(POOL)) {
        const TDrawingKey drawing = {row.GetValue(POOL::P_IMAGES), row.GetValue(POOL::P_VER),
                                     row.GetValue(POOL::P_SPRACH), row.GetValue(POOL::P_USAGE)};
        const QByteArray bytes = demo.dbs.ReadPoolImage(drawing).value();
        const bool isSvg = row.GetValue(POOL::P_IMGTYPE) == "svg";
        QString error;
        const QImage image =
            isSvg ? TSvgPicture::Load(bytes, error).value().RenderPart({0, 0, 1600, 1100}, {1600, 1100})
                  : ReadPicture(bytes).image;
        formats += FindPictureFormat(bytes);

        const TArvRecords links = demo.dbs.ReadRecords(LINKS, drawing.InLinks(demo.config));
        QVERIFY(links.Count() > 0);
        for (const TArvRecord& link : links) {
            const auto at = [&](const QString& field) {
                // Links on SVG drawings are stored in thousandths of a unit, those on bitmaps in
                // pixels. The SVG is rendered with 1600 by 1100 units on as many pixels, so 250000
                // becomes 250 and fits the image without further scaling.
                return link.GetValue(field).toInt() / (isSvg ? 1000 : 1);
            };
            const QRect box(QPoint(at(LINKS::L_KOORD_L), at(LINKS::L_KOORD_O)),
                            QPoint(at(LINKS::L_KOORD_R), at(LINKS::L_KOORD_U)));
            // The box must lie inside the image before its ink means anything, since QImage::copy
            // fills parts beyond the edge with blank pixels.
            QVERIFY2(image.rect().contains(box) && HasInk(image.copy(box)),
                     qPrintable(drawing.number + u' ' + link.GetValue(LINKS::L_TEXT)));
        }
    }
    QVERIFY(formats.contains({TPictureFormat::Tiff, TPictureFormat::Png}));
}

void TDemoCatalogueTest::ComesBackTheSameFromAnExport()
{
    TOpenDemo demo;
    const QTemporaryDir files;
    const auto description = demo.config.GetDataBaseDescription();
    for (const TArvDataBaseTable& table : description->tables) {
        const QStringList before = ContentOf(demo.dbs, table);
        QVERIFY(ExportTableToXml(demo.dbs, table.Name(), files.path()));
        // Without this the old rows would still be there, and an import that did nothing would
        // pass.
        demo.dbs.EmptyTable(table.Name());
        QVERIFY(ImportTableFromXml(demo.dbs, table.Name(), files.path()));
        QCOMPARE(ContentOf(demo.dbs, table), before);
    }
}

void TDemoCatalogueTest::SealsItsProjectFiles_data()
{
    QTest::addColumn<bool>("isSealed");
    QTest::addColumn<double>("format");
    QTest::addColumn<QString>("password");
    // The row names are the file names that the test opens. The file that isn't sealed must open
    // as well; only its checksum reports the damage.
    QTest::newRow("ARV.NQK") << true << 1.1 << "";
    QTest::newRow("geraete.nqk") << true << 1.1 << "";
    QTest::newRow("angebote.nqk") << true << 1.1 << "";
    QTest::newRow("kunde.nqk") << true << 1.1 << "Laufrad";
    QTest::newRow("kaputt.nqk") << false << 1.1 << "";
    QTest::newRow("neuer.nqk") << true << 1.2 << "";
}

void TDemoCatalogueTest::SealsItsProjectFiles()
{
    const TDemoCopy demo;
    TArvConfig config;
    QVERIFY(config.OpenProjectFile(demo.ProjectFile(QString::fromUtf8(QTest::currentDataTag()))));
    QTEST(config.VerifyChecksumWithMessage("Security", "Security\\Pruefsumme").isEmpty(), "isSealed");
    QTEST(config.Storage().GetFileVersion(), "format");
    QTEST(config.ReadEncryptedString("Security\\Password"), "password");

    // Nothing points back to the folder where it was built, in the variant either.
    const auto standardLevel = [&] { return *config.GetStuecklistenDescription()->GetStandardLevel(); };
    const int columnCount = standardLevel().fields.Count();
    config.ReadVariant = "Kurz";
    QVERIFY(standardLevel().fields.Count() < columnCount);
    config.ReadVariant = "Lang";
    for (const QString& path : {standardLevel().icon, config.GetPdfPath()})
        QVERIFY2(path.startsWith(demo.folder.path()) && QFile::exists(path), qPrintable(path));
}

void TDemoCatalogueTest::WritesAManualThatCanBeSearched()
{
    TOpenDemo demo;
    QPdfDocument manual(nullptr);
    manual.load(demo.dbs.GetDocumentFilePath({"DE", "BA-4100", "3"}));
    // Also catches a failed load, which leaves the document with no pages.
    QCOMPARE(manual.pageCount(), 20);
    QList<int> pages;
    for (int page = 1; page <= manual.pageCount(); ++page)
        if (manual.getAllText(page - 1).text().contains("Trockenlauf"))
            pages += page;
    // Page numbers here start at 1 as a reader counts them, while getAllText starts at 0. The 14
    // below is therefore page 15.
    QCOMPARE(pages, QList({3, 10, 11}));
    QVERIFY(manual.getAllText(14).text().contains("Spiralgehäuse"));  // from the parts list
}

void TDemoCatalogueTest::KeepsTheUsersDataWhenBuiltAnew()
{
    TOpenDemo demo;
    // Disconnects before the build and connects again only when the new project file is open, so
    // the counts come from the rebuilt tables: notes first, then orders.
    const auto countAfterBuilding = [&](const TDemoOptions& options) {
        demo.dbs.SetConnected(false);
        demo.config.OpenProjectFile(BuildDemoCatalogue(demo.folder.path(), options));
        demo.dbs.SetConnected(true);
        return QList({demo.dbs.GetTableRecordCount(NOTIZ), demo.dbs.GetTableRecordCount(BESTELL)});
    };
    TArvRecord note;
    note.SetValue(NOTIZ::N_TEXT, "Mine");
    demo.dbs.InsertRecord(NOTIZ, note);
    demo.dbs.DeleteRecords(BESTELL, {{BESTELL::B_USER, GetCurrentUserName()}, {BESTELL::B_LFDNR, "00001"}});
    demo.dbs.EmptyTable(PREISE);

    // The four notes of the demo and the added one survive, and the orders stay at two instead of
    // returning to four. The prices were emptied too but belong to the catalogue, so the build
    // brings them back.
    QCOMPARE(countAfterBuilding({}), QList({5, 2}));
    QCOMPARE(demo.dbs.GetPositionPrice({{"4110-0000", "A"}, "00001"}), "1284.00");
    // What a new user gets has none of the corners.
    QCOMPARE(FindFlaws(demo.dbs), QStringList());
    // The three project files that show special cases are gone as well. QDir sorts without regard
    // to case, which puts ARV.NQK between the other two.
    QCOMPARE(QDir(demo.folder.path()).entryList(QDir::Files),
             QStringList({"angebote.nqk", "ARV.NQK", "geraete.nqk"}));

    QCOMPARE(countAfterBuilding({.resetsUserData = true}), QList({4, 4}));
}

void TDemoCatalogueTest::LeavesAnotherCatalogueAlone()
{
    TOpenDemo other;
    other.config.Write(keys::CatalogIdentifier, "REAL");
    QVERIFY_THROWS_EXCEPTION(NqException, BuildDemoCatalogue(other.folder.path()));
    QVERIFY(QFile::exists(other.ProjectFile()));
    // Also when its project file lies elsewhere.
    for (const QFileInfo& file : QDir(other.folder.path()).entryInfoList({"*.nqk"}))
        QVERIFY(QFile::remove(file.filePath()));
    // The filter *.nqk matches regardless of case, so ARV.NQK has been removed too and the folder
    // holds no project file. The build must refuse all the same and leave the tables as they were.
    QVERIFY_THROWS_EXCEPTION(NqException, BuildDemoCatalogue(other.folder.path()));
    QVERIFY(other.dbs.AssemblyHeaderExists({"T-CORNERS", "A"}));
}

ORVANE_TEST(TDemoCatalogueTest)
#include "demo_catalogue_test.moc"
