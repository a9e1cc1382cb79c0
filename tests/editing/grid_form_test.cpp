#include "database/records/editable_record.h"
#include "editing/editing_keys.h"
#include "editing/grid_form.h"
#include "editing/table_select.h"
#include "every_field.h"
#include "foundation/system/errors.h"
#include "interface/forms/message_dialogs.h"
#include "interface/grid/grid_header.h"
#include "interface/grid/grid_hints.h"
#include "interface/grid/grid_texts.h"
#include "interface/grid/string_grid.h"
#include "support/child_process.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"

#include <QtWidgets>

class TGridFormTest : public QObject
{
    Q_OBJECT

private slots:
    void ReadsOnlyTheRowsOnTheScreen();
    void TellsOfItsLimit_data();
    void TellsOfItsLimit();
    void SortsByWhatIsMeant_data();
    void SortsByWhatIsMeant();
    void LeavesEqualRowsWhereTheyAre();
    void FiltersByTheHeader();
    void KeepsTheMarkedRowWhileAFilterComesAndGoes();
    void KeepsTheRowWhoseClickAppliesTheFilter();
    void AButtonBesideAnOpenFilterIsForTheMarkedRow();
    void FiltersByWhatAnEnumerationShows();
    void SearchesForUnusedRows();
    void ShowsAndCopiesCells();
    void ExplainsPicturesAndShowsTheirNames();
    void FollowsItsOwnProgram();
    void FollowsASecondViewer();
    void WaitsForNoWriter();
    void AddsAndChangesRecords();
    void KeepsWhatOthersChangeDuringTheDialog();
    void KeepsWhatOthersChangeWhileItSaves();
    void DeletesWhatIsNotUsed();
    void ReportsAQueryThatFails();
};

namespace {

struct TUsedIfFlagged : TArvDatenSatz
{
    bool IsInUse(TArvDbs&) const override { return TextToBool(Value("U_FLAG")); }
};

class TPartsForm : public TArvGridForm
{
public:
    explicit TPartsForm(TArvForm& owner) : TArvGridForm(&owner)
    {
        TableName = MAT;
        DataSetClass = [] { return std::make_unique<TUsedIfFlagged>(); };
        SetSortEnabled(true);
        GetRecordGrid().EmbedInto(this);
        resize(900, 400);
    }

    int loadCount = 0;
    int queryCount = 0;
    std::function<void()> onLoaded;

protected:
    std::optional<TArvDbsQuery> BuildSelect(TQueryMode mode, int maxRows) override
    {
        ++queryCount;
        TSqlSelectBuilderAnyTable select;
        select.SetPlainColumns(false);
        select.Build(GetDbs(), MAT,
                     mode == TQueryMode::Filtered ? TTableSearch{Columns, FilterTexts} : TTableSearch());
        select.maxRows = maxRows;
        return GetDbs().OpenSelect(select);
    }

    std::optional<TArvRecord> LoadRecord(const QStringList& keys) override
    {
        ++loadCount;
        std::optional<TArvRecord> row = TArvGridForm::LoadRecord(keys);
        if (onLoaded)
            onLoaded();
        return row;
    }
};

TArvKey KeyOf(const QString& part) { return {{MAT::M_MATNR, part}, {MAT::M_VER, ""}}; }

// P1 "Welle", and what a test adds.
struct TParts : TEveryField
{
    TParts() { form.PassOnDatabaseChanges(); }
    ~TParts() { dbs.OnChange = {}; }

    void Add(const QString& number, const TArvKey& values = {})
    {
        TArvKey all = KeyOf(number);
        all.insert(all.end(), values.begin(), values.end());
        dbs.InsertRecord(MAT, MakeRecord(all));
    }

    void AddMany(int count)
    {
        TArvTransaction transaction(dbs);
        for (int i = 0; i < count; ++i)
            Add(QString("Q%1").arg(1000 + i));
        transaction.Commit();
    }

    void Show()
    {
        QCoreApplication::processEvents();
        vis.Setup(config, dbs);
        parts.Refresh();
        parts.show();
        QVERIFY(QTest::qWaitForWindowActive(&parts));
        grid.setFocus();
    }

    int Column(const QString& field) const
    {
        const auto& infos = records.HeaderInfos();
        return int(std::ranges::find(infos, "MAT." + field, &TEditFeld::key) - infos.begin());
    }

    QString Shown(const QString& field = MAT::M_MATNR)  // once all that was posted is done
    {
        QCoreApplication::processEvents();
        return GetColumnText(grid, Column(field), false, true).replace("\r\n", "|");
    }

    QString Focused()
    {
        return parts.GetSelectedRecord() ? parts.GetSelectedRecord()->GetValue(MAT::M_MATNR) : "";
    }
    void Trigger(const QString& action) { ControlOf<QAction>(parts, action).trigger(); }

    void ChooseInHeaderMenu(const QString& field, const QString& action)
    {
        QTimer::singleShot(0, &parts, [&] {
            Trigger(action);
            records.HeaderMenu().close();
        });
        emit grid.header()->customContextMenuRequested({grid.columnViewportPosition(Column(field)) + 5, 5});
    }

    QLineEdit& TypeFilter(const QString& field, const QString& text)
    {
        static_cast<TNqStringGridHeader*>(grid.header())->EditFilter(Column(field));
        auto& edit = ControlOf<QLineEdit>(*grid.header());
        edit.setText(text);
        return edit;
    }

    void Filter(const QString& field, const QString& text)
    {
        QTest::keyClick(&TypeFilter(field, text), Qt::Key_Return);
    }

    TScriptedWindows windows;
    TPartsForm parts = TPartsForm(form);
    TFormArvRecordGrid& records = parts.GetRecordGrid();
    TNqStringGrid& grid = records.Grid();
};

void Confirm(QWidget& dialog, const QString& field, const QString& text)
{
    ControlOf<QLineEdit>(dialog, field).setText(text);
    Click(dialog, "btnOk");
}

}  // namespace

void TGridFormTest::ReadsOnlyTheRowsOnTheScreen()
{
    TParts test;
    test.AddMany(300);
    test.Show();
    test.parts.repaint();
    QCOMPARE(test.records.RowCount(), 301);
    QVERIFY(test.parts.loadCount > 3 && test.parts.loadCount < 20);

    // Rows that have gone unannounced: one that was never read, and one that gets the focus.
    test.dbs.NotifyChanges = false;
    test.dbs.DeleteRecords(MAT, KeyOf("Q1299"));
    test.dbs.DeleteRecords(MAT, KeyOf("Q1000"));
    test.records.SetCurrentRow(1);
    test.grid.scrollToBottom();
    QTRY_COMPARE(test.records.RowCount(), 299);
}

void TGridFormTest::TellsOfItsLimit_data()
{
    QTest::addColumn<int>("limit");
    QTest::addColumn<QString>("shown");
    QTest::newRow("one too many")
        << 2 << "Q1000|P1|!!Die Anzahl der Datensätze wurde beschränkt auf die maximale Anzahl 2|";
    QTest::newRow("just enough") << 3 << "Q1001|Q1000|P1|";
    QTest::newRow("none") << 0 << "Q1001|Q1000|P1|";
}

void TGridFormTest::TellsOfItsLimit()
{
    QFETCH(int, limit);
    QFETCH(QString, shown);
    TParts test;
    test.config.Write(keys::EditSelectLimit, limit);
    test.AddMany(2);
    test.Show();
    test.ChooseInHeaderMenu(MAT::M_MATNR, "miSortDown");
    QCOMPARE(test.Shown(), shown);
    QCOMPARE(ControlOf<QLabel>(test.parts, "LimitNotice").isVisible(), limit == 2);
    test.ChooseInHeaderMenu(MAT::M_MATNR, "miSortUp");
    test.records.SetCurrentRow(2);
    QCOMPARE(test.Focused(), limit == 2 ? QString() : "Q1001");
    QCOMPARE(ControlOf<QAction>(test.parts, "miDelete").isEnabled(), limit != 2);
}

void TGridFormTest::SortsByWhatIsMeant_data()
{
    QTest::addColumn<QString>("field");
    QTest::addColumn<QString>("order");
    QTest::newRow("numbers in texts") << "U_TEXT"
                                      << "P1|B|C|A|";
    QTest::newRow("prices") << "U_PRICE"
                            << "P1|C|B|A|";
    QTest::newRow("texts, not their numbers") << MAT::M_TEXTNR << "B|C|P1|A|";
}

void TGridFormTest::SortsByWhatIsMeant()
{
    QFETCH(QString, field);
    QFETCH(QString, order);
    TParts test;
    test.AddRow(MAT, KeyOf("A"), MAT::M_TEXTNR, "Zange", "Pliers");
    test.dbs.UpdateRecord(MAT, KeyOf("A"), MakeRecord({{"U_TEXT", "abc10"}, {"U_PRICE", "10"}}));
    test.Add("B", {{"U_TEXT", "ABC2"}, {"U_PRICE", "1.5"}});
    test.Show();
    test.ChooseInHeaderMenu(field, "miSortUp");
    test.Add("C", {{"U_TEXT", "abc3"}, {"U_PRICE", "1.25"}});  // finds its place
    QCOMPARE(test.Shown(), order);
}

void TGridFormTest::LeavesEqualRowsWhereTheyAre()
{
    TParts test;
    test.AddMany(2);
    test.Show();
    test.ChooseInHeaderMenu(MAT::M_MATNR, "miSortDown");
    test.ChooseInHeaderMenu("U_TEXT", "miSortUp");
    const QString before = test.Shown();
    test.parts.Reload();
    QCOMPARE(test.Shown(), before);
}

void TGridFormTest::FiltersByTheHeader()
{
    TParts test;
    test.AddRow(MAT, KeyOf("P2"), MAT::M_TEXTNR, "Große Hülse", "Washer");
    test.Add("X3");
    test.Show();
    for (const QString& text : QStringList{"hulse", "HÜL", "*h?lse", "gr"}) {
        test.Filter(MAT::M_TEXTNR, text);
        QCOMPARE(test.Shown(), "P2|");
    }
    test.Filter(MAT::M_TEXTNR, "h*");
    QCOMPARE(test.Shown(), "");
    test.Filter(MAT::M_TEXTNR, "w");
    QCOMPARE(test.Shown(), "P1|");
    test.config.SetDatabaseLanguage("EN");
    test.parts.RefreshTexts();
    QCOMPARE(test.Shown(MAT::M_TEXTNR), "Washer|");
    test.Trigger("miSearchAll");
    QCOMPARE(test.Shown(), "P1|P2|X3|");
    QCOMPARE(test.records.GetFilterTexts().join(""), "");
    test.Trigger("miLastSearch");
    QCOMPARE(test.Shown(), "P2|");
    test.Filter(MAT::M_TEXTNR, "''");
    QCOMPARE(test.Shown(), "X3|");
    test.Filter(MAT::M_MATNR, "p' or 1=1 --");
    QCOMPARE(test.Shown(), "");
    test.Filter(MAT::M_MATNR, "p1");
    test.Add("P0");  // what is new shows, and can be worked with
    QTRY_COMPARE(test.Shown(), "P0|P1|P2|X3|");
    QCOMPARE(test.records.GetFilterTexts().join(""), "");
    QCOMPARE(test.records.GetSelectedRecord()->GetValue(MAT::M_MATNR), "P0");
}

void TGridFormTest::KeepsTheMarkedRowWhileAFilterComesAndGoes()
{
    TParts test;
    test.Add("P2");
    test.Add("X3");
    test.Show();
    test.records.SetCurrentRow(1);
    for (const char* filter : {"p", ""}) {
        test.Filter(MAT::M_MATNR, QString::fromLatin1(filter));
        QCOMPARE(test.Focused(), "P2");
    }
}

void TGridFormTest::KeepsTheRowWhoseClickAppliesTheFilter()
{
    TParts test;
    test.Add("P2");
    test.Add("X3");
    test.Show();
    for (const auto& [clicked, selected] :
         {std::pair(1, QString("P2")), {2, QString()}}) {  // the second one is no hit
        QCOMPARE(test.Shown(), "P1|P2|X3|");
        test.records.SetCurrentRow(0);
        test.TypeFilter(MAT::M_MATNR, "p");
        const QPoint place = test.grid.visualRect(test.grid.model()->index(clicked, 0)).center();
        QTest::mouseClick(test.grid.viewport(), Qt::LeftButton, {}, place);
        QTRY_COMPARE(test.Shown(), "P1|P2|");
        QCOMPARE(test.Focused(), selected);
        QCOMPARE(test.records.SelectedCount(), selected.isEmpty() ? 0 : 1);
        test.Trigger("miSearchAll");
    }
}

void TGridFormTest::AButtonBesideAnOpenFilterIsForTheMarkedRow()
{
    const auto restore = qScopeGuard(
        [interval = QApplication::doubleClickInterval()] { QApplication::setDoubleClickInterval(interval); });
    QApplication::setDoubleClickInterval(20);
    TParts test;
    test.Add("P2");
    test.Add("X3");
    test.Show();
    QCOMPARE(test.Shown(), "P1|P2|X3|");
    test.records.SetCurrentRow(2);
    test.TypeFilter(MAT::M_MATNR, "p");

    QPushButton button(&test.parts);
    button.show();
    const QPoint place = button.geometry().center();
    QTest::mousePress(test.parts.windowHandle(), Qt::LeftButton, {}, place);
    QTest::qWait(100);
    QCOMPARE(test.Focused(), "X3");
    connect(&button, &QPushButton::clicked, &test.parts, [] { ShowInfoMessage("question about the row"); });
    test.windows.Answer([&](QWidget& question) {
        QTest::qWait(100);
        QCOMPARE(test.Focused(), "X3");
        question.close();
    });
    QTest::mouseRelease(test.parts.windowHandle(), Qt::LeftButton, {}, place);
    QTRY_COMPARE(test.Shown(), "P1|P2|");
}

void TGridFormTest::FiltersByWhatAnEnumerationShows()
{
    TParts test;
    test.Add("X4", {{"U_STATE", "STOCK"}});
    test.Add("X5", {{"U_STATE", "ORDER"}});
    test.Show();
    for (const QString& text : QStringList{"ab l", "sto"}) {
        test.Filter("U_STATE", text);
        QCOMPARE(test.Shown(), "X4|");
    }
}

void TGridFormTest::SearchesForUnusedRows()
{
    TParts test;
    test.Show();
    test.Filter(MAT::M_MATNR, "x");
    QCOMPARE(test.Shown(), "");
    for (const TModalResult answer : {ModalNo, ModalYes}) {
        test.windows.Press(answer);
        test.Trigger("miSearchUnused");
        QCOMPARE(test.Shown(), answer == ModalYes ? QString("P1|") : QString());
        QCOMPARE(test.parts.LastQueryMode(), answer == ModalYes ? TQueryMode::Unused : TQueryMode::Filtered);
        QCOMPARE(test.records.GetFilterTexts().join(""), answer == ModalYes ? QString() : QString("x"));
        QCOMPARE(ControlOf<QAction>(test.parts, "miSearchUnused").isChecked(), answer == ModalYes);
    }
}

void TGridFormTest::ExplainsPicturesAndShowsTheirNames()
{
    TParts test;
    QImage picture(20, 20, QImage::Format_RGB32);
    picture.fill(Qt::red);
    picture.save(test.folder.filePath("sign.png"));
    for (const auto& [icon, hint] : {std::pair<QString, QString>("hot", "Heiß"), {"a&b c", "Scharf"}}) {
        test.AddRow(ICONS, {{ICONS::I_ICON, icon}}, ICONS::I_HINT, hint, {});
        test.dbs.ImportIcon(icon, test.folder.filePath("sign.png"));
    }
    test.dbs.UpdateRecord(MAT, test.part, MakeRecord({{"U_SIGNS", "hot,a&b c"}}));
    test.records.SetFormattedDisplay(true);
    test.Show();
    const int column = test.Column("U_SIGNS");
    test.grid.horizontalScrollBar()->setValue(test.grid.header()->sectionPosition(column));
    const QRect cell = test.grid.visualRect(test.grid.model()->index(0, column));
    QStringList hints;
    for (int x = cell.left(); x < cell.left() + 80; ++x) {
        const T2DStringArray hint = test.grid.Hints().OnCellHint(test.grid.SpotAt({x, cell.center().y()}));
        if (hint.RowCount() > 0)
            hints += hint.GetCell(0, 0);
    }
    hints.removeDuplicates();
    QCOMPARE(hints, QStringList({"Heiß", "Scharf"}));

    test.ChooseInHeaderMenu("U_SIGNS", "miPicturesAsText");
    QCOMPARE(test.grid.TextOf(test.grid.Row(0), column), "hot,a&b c");
    test.ChooseInHeaderMenu("U_SIGNS", "miPicturesAsText");
    QVERIFY(test.grid.TextOf(test.grid.Row(0), column).contains("<img"));
}

void TGridFormTest::ShowsAndCopiesCells()
{
    TParts test;
    test.dbs.UpdateRecord(
        MAT, test.part,
        MakeRecord({{"U_FLAG", "1"}, {"U_STATE", "STOCK"}, {"U_PRICE", "1.5"}, {"U_NOTE", "a\r\nb"}}));
    test.Show();
    QCOMPARE(test.grid.TextOf(test.grid.Row(0), test.Column("U_NOTE")), "a b");
    test.records.SetCurrentRow(0);
    test.Trigger("miCopyRow");
    QVERIFY(QApplication::clipboard()->text().startsWith("P1\tWelle\t"));
    QCOMPARE(test.Shown("U_FLAG") + test.Shown("U_STATE"), "!!Ja|STOCK|");
    test.records.SetFormattedDisplay(true);
    QCOMPARE(test.Shown("U_STATE").simplified(), "Ab Lager|");
    QVERIFY(test.Shown("U_PRICE").contains("1,50"));
}

void TGridFormTest::FollowsItsOwnProgram()
{
    TParts test;
    test.Add("P2");
    test.Add("P3");
    test.Show();
    QCOMPARE(test.Shown("U_TEXT"), "|||");
    test.dbs.UpdateRecord(MAT, KeyOf("P2"), MakeRecord({{"U_TEXT", "new"}}));
    test.dbs.DeleteRecords(MAT, KeyOf("P3"));
    test.dbs.DeleteRecords(MAT, KeyOf("P1"));
    test.dbs.DeleteRecords(KATALOG, {{KATALOG::K_VARI, "PUMP"}});
    QCOMPARE(test.Shown("U_TEXT"), "new|");
    {
        const TArvTransaction rolledBack(test.dbs);
        test.dbs.DeleteRecords(MAT, KeyOf("P2"));
    }
    QCOMPARE(test.Shown(), "P2|");
    QCOMPARE(test.parts.queryCount, 1);

    test.dbs.UpdateRecord(MAT, KeyOf("P2"), MakeRecord({{MAT::M_MATNR, "Z"}}));
    QCOMPARE(test.Shown(), "Z|");
    QCOMPARE(test.Focused(), "Z");
    test.AddMany(150);
    QCOMPARE(test.Shown().count(u'|'), 151);
    QCOMPARE(test.parts.queryCount, 3);
    QCOMPARE(test.Focused(), "Q1149");

    TArvTransaction tooManyToQueue(test.dbs);
    for (int i = 0; i < 150; ++i)
        test.dbs.DeleteRecords(MAT, KeyOf(QString("Q%1").arg(1000 + i)));
    tooManyToQueue.Commit();
    QCOMPARE(test.Shown(), "Z|");
    test.dbs.EmptyTable(MAT);
    QCOMPARE(test.Shown(), "");
}

void TGridFormTest::FollowsASecondViewer()
{
    TParts test;
    test.AddMany(100);
    test.Show();
    test.records.SetCurrentRow(51);
    test.grid.SetSelected(test.grid.Row(49), true);
    test.parts.repaint();
    const auto top = [&] { return test.records.GetItemKeys(*test.grid.SpotAt({5, 5}).item); };
    const QStringList topBefore = top();

    QVERIFY(WaitForSuccess(StartProcess([&] {
        TArvDbs other(test.config);
        other.SetConnected(true);
        TArvTransaction transaction(other, {MAT});
        other.UpdateRecord(MAT, KeyOf("Q1050"), MakeRecord({{"U_TEXT", "theirs"}}));
        other.DeleteRecords(MAT, KeyOf("Q1049"));
        other.InsertRecord(MAT, MakeRecord(KeyOf("A1")));
        other.InsertRecord(MAT, MakeRecord(KeyOf("A2")));
        transaction.Commit();
    })));
    QTRY_COMPARE(test.records.RowCount(), 102);
    QVERIFY(test.Shown().startsWith("A1|A2|P1|") && !test.Shown().contains("Q1049"));
    QCOMPARE(test.parts.GetSelectedRecord()->GetValue("U_TEXT"), "theirs");
    QCOMPARE(ColumnOf(test.records.GetSelectedRecords(), MAT::M_MATNR), "Q1048 Q1050");
    QCOMPARE(top(), topBefore);
    QTest::qWait(700);
    QCOMPARE(test.parts.queryCount, 2);
}

// A writer that has much to write locks the file for readers too.
void TGridFormTest::WaitsForNoWriter()
{
    TParts test;
    test.Show();
    test.parts.repaint();
    TArvDbs other(test.config);
    other.SetConnected(true);
    other.OpenSqlQuery("begin exclusive");
    other.OpenSqlQuery("update kat.MAT set U_TEXT = 'theirs'");
    QCOMPARE(test.dbs.GetDataBase().ReadChangeMark(MAT), "");
    QTest::qWait(700);
    QCOMPARE(test.parts.queryCount, 1);
    other.OpenSqlQuery("commit");
    QTRY_COMPARE(test.Shown("U_TEXT"), "theirs|");
    QVERIFY(test.dbs.OpenSqlQuery("pragma busy_timeout").ReadQueryFieldByIndex(0).toInt() > 0);
}

void TGridFormTest::KeepsWhatOthersChangeDuringTheDialog()
{
    TParts test;
    test.Show();
    test.records.SetCurrentRow(0);
    test.windows.Answer([&](QWidget& dialog) {
        test.dbs.UpdateRecord(MAT, test.part, MakeRecord({{"U_PRICE", "7"}, {"U_TEXT", "theirs"}}));
        TArvMultiSprache texts;
        texts.SetText("EN", "Axle");
        test.dbs.WriteMultiLanguageField(MAT, test.part, MAT::M_TEXTNR, texts);
        QWidget& name = ControlOf<QWidget>(dialog, MAT::M_TEXTNR);
        QTest::keySequence(name.focusProxy(), QKeySequence::SelectAll);
        QTest::keyClicks(name.focusProxy(), "Achse");
        Confirm(dialog, "U_TEXT", "mine");
    });
    test.Trigger("miEdit");
    QCOMPARE(test.Stored("U_PRICE") + test.Stored("U_TEXT"), "7mine");
    QCOMPARE(test.dbs.GetMaterialText("DE", {"P1", ""}) + test.dbs.GetMaterialText("EN", {"P1", ""}),
             "AchseAxle");
}

void TGridFormTest::KeepsWhatOthersChangeWhileItSaves()
{
    TParts test;
    test.Show();
    test.records.SetCurrentRow(0);
    TArvDbs other(test.config);
    other.SetConnected(true);
    other.OpenSqlQuery("pragma busy_timeout = 0");
    bool hasOtherSaved = false;
    test.windows.Answer([&](QWidget& dialog) {
        test.parts.onLoaded = [&] {
            hasOtherSaved = ErrorOf([&] {
                                other.UpdateRecord(MAT, test.part, MakeRecord({{"U_PRICE", "7"}}));
                            }).isEmpty();
        };
        Confirm(dialog, "U_TEXT", "mine");
        test.parts.onLoaded = {};
    });
    test.Trigger("miEdit");
    QCOMPARE(test.Stored("U_TEXT"), "mine");
    QCOMPARE(test.Stored("U_PRICE") == "7", hasOtherSaved);
}

void TGridFormTest::AddsAndChangesRecords()
{
    TParts test;
    test.Show();
    test.records.SetCurrentRow(0);
    test.windows.Answer([](QWidget& dialog) { QTest::keyClick(&dialog, Qt::Key_Return); });
    QTest::keyClick(&test.grid, Qt::Key_F2);
    QVERIFY(!test.parts.DataChanged);

    // Each time the key that is taken comes first.
    for (const auto& [action, number] : {std::pair<QString, QString>("miNeu", "P2"), {"miEdit", "P3"}}) {
        test.windows.Answer([&test, typed = number](QWidget& dialog) {
            test.windows.Press(ModalOk);
            Confirm(dialog, MAT::M_MATNR, "P1");
            Confirm(dialog, MAT::M_MATNR, typed);
        });
        test.Trigger(action);
        QCOMPARE(test.Shown(), "P1|" + number + "|");
        QCOMPARE(test.Focused(), number);
    }
    QCOMPARE(test.windows.TakeTexts().size(), 2);
    QVERIFY(test.parts.DataChanged);

    test.windows.Answer([&](QWidget& dialog) {
        test.dbs.DeleteRecords(MAT, KeyOf("P3"));
        test.windows.Press(ModalOk);
        Confirm(dialog, "U_TEXT", "late");
        QVERIFY(dialog.isVisible());
        dialog.close();
    });
    test.Trigger("miEdit");
    QVERIFY(test.windows.TakeTexts().value(0).contains("gelöscht"));
}

void TGridFormTest::DeletesWhatIsNotUsed()
{
    TParts test;
    test.Add("P0", {{"U_FLAG", "1"}});
    test.Add("P2");
    test.Add("P*");  // no pattern
    test.Show();
    test.records.SelectRecord(MakeRecord(KeyOf("P*")));
    test.parts.DeleteRecords();
    QCOMPARE(test.Shown(), "P0|P1|P2|");
    test.parts.DataChanged = false;
    test.records.SetCurrentRow(0);
    test.windows.Press(ModalOk);
    QTest::keyClick(&test.grid, Qt::Key_Delete);
    test.grid.selectAll();
    test.windows.Press(ModalNo);
    test.parts.DeleteRecords();
    QCOMPARE(test.Shown(), "P0|P1|P2|");
    QVERIFY(!test.parts.DataChanged);

    test.dbs.OpenSqlQuery("create trigger kat.keep before delete on MAT when old.M_MATNR = 'P2' "
                          "begin select raise(abort, 'kept'); end");
    test.windows.Press(ModalYes);
    QVERIFY_THROWS_EXCEPTION(NqException, test.parts.DeleteRecords());
    QCOMPARE(test.Shown(), "P0|P1|P2|");

    test.dbs.OpenSqlQuery("drop trigger kat.keep");
    test.windows.Press(ModalYes);
    test.parts.DeleteRecords();
    QCOMPARE(test.Shown(), "P0|");
    QCOMPARE(test.dbs.GetTableRecordCount(MAT), 1);
}

void TGridFormTest::ReportsAQueryThatFails()
{
    TParts test;
    test.dbs.OpenSqlQuery("drop table kat.MAT");
    test.windows.Press(ModalOk);
    QVERIFY_THROWS_EXCEPTION(NqException, test.parts.Refresh());
    QVERIFY(test.windows.TakeTexts().value(0).contains("Eine SQL-Abfrage"));
}

ORVANE_TEST(TGridFormTest)
#include "grid_form_test.moc"
