/*
 * Prints the parts list and drawings of a small pump and compares the pages, with default layouts
 * as well as stored ones. initTestCase() puts two numbered sheets into the session once, and
 * JobFor() describes what to print of them. A job becomes a data object, from which a layout fills
 * the pages. All slots but one work on the shared session, so a test that changes the description
 * of the list or stores a layout puts things back for those that follow.
 */
#include "database/katalog_rows.h"
#include "foundation/files/temporary_files.h"
#include "prints/parts_list/parts_list_layout.h"
#include "prints/parts_list/parts_list_objects.h"
#include "prints/parts_list/parts_list_print.h"
#include "prints/test_prints.h"
#include "sql/sql_keys.h"
#include "support/scripted_prompts.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"

class TPartsListPrintTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void PrintsWhatTheJobWants_data();
    void PrintsWhatTheJobWants();
    void AsksForAllRowsTogetherBesideAnUpdate();
    void SharesTheWidthAmongTheColumns();
    void LongTextsLeaveTheListItsPlace();
    void PicksTheSectionOfTheAssemblysType();
    void LeavesNoTemporaryDrawing();
    void TellsTheNumberOfADamagedDrawing();

private:
    // The drawing is sheet 2 of the pump, since AddNumberedSheet names a drawing after assembly
    // and sheet: PUMP and 2. The two languages differ, and the pages show both: page numbers read
    // Seite, while the parts are called Engine or Screw.
    TPartsListPrintJob JobFor(TPrintScope scope, bool matches = false) const
    {
        return {.assembly = KeyOf("PUMP"),
                .scope = scope,
                .sheetName = "2",
                .drawing = "PUMP2",
                .drawingVersion = "A",
                .matchesRowsToSheets = matches,
                .viewerLanguage = "DE",
                .databaseLanguage = "EN"};
    }

    TPrintSession m_session;
};

void TPartsListPrintTest::initTestCase()
{
    DescribeLevel(m_session.config);
    // Row 2 stands on both sheets and row 4 on neither. So lists matched to the sheets repeat the
    // screw and never show the bearing.
    m_session.AddNumberedSheet("PUMP", "1", {"1", "2"});
    m_session.AddNumberedSheet("PUMP", "2", {"2", "3"});
}

// The job's sheet is number 2, so a list matched to it keeps rows 2 and 3. With all sheets
// matched, each drawing is followed by its own list, instead of one whole list after the last
// drawing.
void TPartsListPrintTest::PrintsWhatTheJobWants_data()
{
    QTest::addColumn<TPrintScope>("scope");
    QTest::addColumn<bool>("matches");
    QTest::addColumn<QStringList>("pages");  // without headings and numbers

    const QString all = "Name 1 Engine 2 Screw 0.35 3 Seal 4 Bearing";
    QTest::newRow("drawing") << TPrintScope::Drawing << false << QStringList{"#"};
    QTest::newRow("list") << TPrintScope::PartsList << false << QStringList{all};
    QTest::newRow("both") << TPrintScope::DrawingAndPartsList << false << QStringList{"#", all};
    QTest::newRow("both, matched") << TPrintScope::DrawingAndPartsList << true
                                   << QStringList{"#", "Name 2 Screw 0.35 3 Seal"};
    QTest::newRow("all") << TPrintScope::AllSheetsAndPartsList << false << QStringList{"#", "#", all};
    QTest::newRow("all, matched") << TPrintScope::AllSheetsAndPartsList << true
                                  << QStringList{"#", "Name 1 Engine 2 Screw 0.35", "#",
                                                 "Name 2 Screw 0.35 3 Seal"};
}

void TPartsListPrintTest::PrintsWhatTheJobWants()
{
    QFETCH(TPrintScope, scope);
    QFETCH(bool, matches);
    TPrintDataObjectStkListe data(m_session.form.GetSession(), JobFor(scope, matches));
    TPrintConfigStkListe layout;
    layout.SetDataObject(data);
    layout.BuildDefault();
    QStringList pages = PrintPages(layout, data);
    // Checks the title and the number of each page and takes them off, so that the expected texts
    // need only the contents. The numbers run through drawings and lists alike: the second of
    // three pages ends with Seite 2 von 3.
    for (int i = 0; i < pages.size(); ++i) {
        QVERIFY2(pages[i].startsWith("PUMP (Pump) "), qPrintable(pages[i]));
        pages[i].remove("PUMP (Pump) ");
        const QString number = QString("Seite %1 von %2").arg(i + 1).arg(pages.size());
        QVERIFY2(pages[i].endsWith(number), qPrintable(pages[i]));
        pages[i].chop(number.size());
        pages[i] = pages[i].simplified();
    }
    QTEST(pages, "pages");
}

void TPartsListPrintTest::AsksForAllRowsTogetherBesideAnUpdate()
{
    TEngineSpy spy;
    // A session of its own, because the attached update and the added parts would change what the
    // other tests print.
    TPrintSession session;
    DescribeLevel(session.config);
    TTestDatabase update;
    // The update gets the pump's third row under its old key, but with the position 3a. Finding 3a
    // in the print shows that the update's row has taken the place of the catalogue's.
    TArvRecord seal = session.dbs.ReadRecord(KATALOG, PositionKey({KeyOf("PUMP"), "00003"})).value();
    seal.SetValue(KATALOG::K_POS, "3a");
    update.dbs.InsertRecord(KATALOG, seal);
    session.config.Write(keys::UpdateIsNew, false);
    QVERIFY(session.dbs.AttachUpdateDataBase(&update.config));
    QList<int> counts;
    // The assembly grows by one part in each round. If the rows were asked for one at a time, the
    // second count would be higher than the first.
    for (const QString& part : QStringList{"4711", "4712"}) {
        session.AddPart("PUMP", part);
        TPrintDataObjectStkListe data(session.form.GetSession(), JobFor(TPrintScope::PartsList));
        TPrintConfigStkListe layout;
        layout.SetDataObject(data);
        layout.BuildDefault();
        // Set back after the layout is built, so that the count covers the printing alone.
        spy.keyCount = 0;
        const QString text = PrintPages(layout, data).join(u' ');
        QVERIFY2(text.contains("Engine 2 Screw 0.35 3a Seal 4"), qPrintable(text));
        counts += spy.keyCount;
    }
    QCOMPARE(counts[0], counts[1]);
}

void TPartsListPrintTest::SharesTheWidthAmongTheColumns()
{
    TPrintDataObjectStkListe data(m_session.form.GetSession(), JobFor(TPrintScope::PartsList));
    TPrintConfigStkListe layout;
    layout.SetDataObject(data);
    auto& table = layout.Add<TPrintDataObjectStkListeViewerSection>()
                      .Add<TPrintPage>()
                      .Add<TPrintViewerStkLstAutoObject>();
    // The columns share these 2000 in proportion to their widths: 10, 20, 30, 20 and 20 make 100,
    // so the first gets 2000 * 10 / 100 = 200. When all widths are 0 there is no proportion, and
    // each column gets 2000 / 5 = 400.
    table.Pos.Position.width = 2000;

    const auto before = m_session.config.GetStuecklistenDescription();
    for (const QList<int>& widths : {QList{10, 20, 30, 20, 20}, QList{0, 0, 0, 0, 0}}) {
        TEbenenDaten level;
        level.name = "Group";
        for (const int width : widths)
            level.fields.Add({.key = "KATALOG.K_POS", .width = width, .isStandardWidth = false});
        m_session.config.WriteStuecklistenDescription({{level}, level.name});
        // The description has changed since the last round, so the data begins anew before the
        // table prepares its columns.
        data.BeginPrint();
        // The size may be negative. The row height follows its amount: 63 for 10 and 50 for -8,
        // about 6.3 for each unit in both cases.
        table.Font.Font.size = widths[0] == 0 ? 10 : -8;
        table.PrepareData();
        QList<int> columns;
        for (int column = 0; column < table.GetColumnCount(); ++column)
            columns += int(table.GetColumnAttributes(column).width);
        QCOMPARE(columns,
                 widths[0] == 0 ? QList({400, 400, 400, 400, 400}) : QList({200, 400, 600, 400, 400}));
        QCOMPARE(table.Rows.GetRowHeight(0), widths[0] == 0 ? 63 : 50);
    }
    m_session.config.WriteStuecklistenDescription(*before);
}

// A long name above it, and the caption of a column that is wide enough for a mark
void TPartsListPrintTest::LongTextsLeaveTheListItsPlace()
{
    // Six long words with spaces between them, so the name can wrap onto several lines.
    m_session.AddAssembly("LONG", {}, QString("WWWWWWWWW ").repeated(6));
    m_session.AddPart("LONG", "4711");
    const auto before = m_session.config.GetStuecklistenDescription();
    TEbenenDaten level;
    level.name = "Group";
    level.fields.Add({.key = "KATALOG.K_POS", .width = 60, .isStandardWidth = false});
    // This column gets just 1 of 61 parts of the width, far less than its caption of two long
    // words would need.
    level.fields.Add(
        {.key = "MAT.M_BESTFLAG", .isStandardCaption = false, .width = 1, .isStandardWidth = false});
    level.fields.GetItem(1).caption.SetText("DE", "Bestellbares Ersatzteil");
    m_session.config.WriteStuecklistenDescription({{level}, level.name});

    TPartsListPrintJob job = JobFor(TPrintScope::PartsList);
    job.assembly = KeyOf("LONG");
    TPrintDataObjectStkListe data(m_session.form.GetSession(), job);
    TPrintConfigStkListe layout;
    layout.SetDataObject(data);
    layout.BuildDefault();
    TNqVPEngine document;
    document.OpenDocument();
    layout.SetEngine(document);
    layout.Print();
    // Put back before the checks, since a failing check leaves the function at once and the next
    // test would find the changed list.
    m_session.config.WriteStuecklistenDescription(*before);

    // The checks below count on the order in which the page is drawn: the assembly's name, the
    // long caption, then the first text beneath it.
    QList<TVPEWideStringTextObject> texts;
    for (const TVPEObject& object : document.GetPageObjects(1))
        if (const auto* text = std::get_if<TVPEWideStringTextObject>(&object))
            texts += *text;
    const int nameHeight =
        document.MeasureText(texts[0].text, texts[0].format, texts[0].rect.width()).height();
    // Makes sure that the name does wrap. If it took a single line, the comparison of positions
    // below would prove little.
    QVERIFY(nameHeight > 80);
    QVERIFY(texts[1].text.startsWith("Bestellbares"));
    QVERIFY(texts[1].rect.top() > texts[0].rect.top() + nameHeight);
    QVERIFY(texts[2].rect.top() - texts[1].rect.top() < 80);  // one line
}

void TPartsListPrintTest::PicksTheSectionOfTheAssemblysType()
{
    TPrintConfigStkListe layout;
    // The sections differ in type and in their fixed heading, so the heading on the page tells
    // which one was taken. Both sort by name, which puts the pump's bearing first although it is
    // the fourth row.
    for (const QString& type : QStringList{"A", "Machine"}) {
        auto& section = layout.Add<TPrintDataObjectStkListeViewerSection>();
        section.EbenenTyp.Value = type;
        section.StuecklistenSort.AddField({.Name = "MAT.M_TEXTNR"});
        auto& table = section.Add<TPrintPage>().Add<TPrintViewerStkLstObject>();
        table.Rows.GetCell(0, 0).Text.AddField({.Name = "MAT.M_TEXTNR"});
        table.Headers.GetCell(0, 0).Text.AddField({TTextDataKind::FixedText, type});
    }
    layout.SaveToConfig(m_session.config, "VIEWER\\Print\\Stueckliste");
    TPrintConfigStkListe stored;
    stored.LoadLayout(m_session.config);
    // The layout has been read into memory by now, so it can leave the shared config before
    // anything is printed or checked.
    m_session.config.DeleteKey("VIEWER\\Print");

    TPartsListPrintJob job = JobFor(TPrintScope::PartsList);
    TPrintDataObjectStkListe pump(m_session.form.GetSession(), job);
    QCOMPARE(PrintPages(stored, pump), QStringList{"Machine Bearing Engine Screw Seal"});
    job.assembly = KeyOf("BEARING");
    TPrintDataObjectStkListe bearing(m_session.form.GetSession(), job);
    QCOMPARE(PrintPages(stored, bearing), QStringList{"A Ball race Screw"});
}

void TPartsListPrintTest::LeavesNoTemporaryDrawing()
{
    // There must be more files while the preview is open, and as many as before once the call has
    // come back.
    const auto countFiles = [] { return QDir(GetWritableTempDir()).entryList(QDir::Files).size(); };
    const qsizetype before = countFiles();
    TScriptedWindows windows;
    // Scripted before the print, which comes back only after the preview has been closed.
    windows.Answer([&](QWidget& preview) {
        QVERIFY(preview.windowTitle().contains("PUMP (Pump)"));
        QVERIFY(countFiles() > before);
        preview.close();
    });
    PrintAssemblyPartsList(m_session.form, JobFor(TPrintScope::Drawing));
    QCOMPARE(countFiles(), before);
}

void TPartsListPrintTest::TellsTheNumberOfADamagedDrawing()
{
    const TDrawingKey damaged = {"PUMP2", "A"};
    // Puts bytes that aren't a picture in place of the drawing the job asks for. They stay in the
    // shared session. Qt Test runs the slots in the order of their declaration, and this one is
    // the last.
    m_session.dbs.WriteBlob(POOL, damaged.InPool(m_session.config), POOL::P_DATA, "no picture");
    TPrintDataObjectStkListe data(m_session.form.GetSession(), JobFor(TPrintScope::Drawing));
    TPrintConfigStkListe layout;
    layout.SetDataObject(data);
    layout.BuildDefault();
    TScriptedPrompts prompts;
    PrintPages(layout, data);
    const QString told = prompts.TakeTexts().join(u' ');
    // The message ends with the drawing's number on a line of its own, so the damaged drawing can
    // be found.
    QVERIFY2(told.endsWith("\nPUMP2"), qPrintable(told));
}

ORVANE_TEST(TPartsListPrintTest)
#include "parts_list_print_test.moc"
