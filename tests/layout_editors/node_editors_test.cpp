/*
 * Drives the property list and the table editor as a user would, with keys, header signals,
 * context menus and scripted dialogs, and then looks at the edited nodes. For tables the result is
 * mostly read from Print(), which gives the printed texts in order and leaves out empty cells. In
 * the grid the header rows come first and the data rows follow, so with one header row, section 1
 * is row 0 of table.Rows. Dialogs and menus block their caller, so the answer to each is prepared
 * before it opens.
 */
#include "interface/edits/parameter_list.h"
#include "layout_editors/property_list.h"
#include "layout_editors/tables/table_editor.h"
#include "layout_editors/tables/table_grid.h"
#include "layout_editors/test_layouts.h"

class TNodeEditorsTest : public QObject
{
    Q_OBJECT

private slots:
    void ChangeWhatSeveralNodesHaveInCommon();
    void StoreLengthsFromTheList();
    void BringBackColumns();
    void PasteWhatHasRoom();
    void DragRowsAndColumns();
    void KeepTheSizesOfOtherRows();
    void TakeNoClicksBesideTheTable();
    void TestAFilterWithTypedValues();

private:
    // One session serves the whole class, so nodes that a test adds to its order are still there
    // in the next one. Each test therefore works on sections it has added itself.
    TEditorSession m_session;
};

namespace {

// Opens the value of that name from the keyboard.
void OpenValue(const QWidget& form, const QString& key)
{
    auto& list = ControlOf<TNqParamListBoxEx>(form, "ParameterList");
    list.setFocus();
    // Rows hold rich text, with each value as a link to its key. The closing quote belongs to the
    // search, or \"Font\" would also find a longer key that starts that way.
    for (int row = 0; row < list.count(); ++row)
        if (list.item(row)->text().contains("href=\"" + key + '"'))
            list.setCurrentRow(row);
    QTest::keyClick(&list, Qt::Key_Return);
}

QString ShownValue(const QWidget& form, const QString& key)
{
    const auto& list = ControlOf<TNqParamListBoxEx>(form, "ParameterList");
    for (int row = 0; row < list.count(); ++row)
        if (list.item(row)->text().contains("href=\"" + key + '"'))
            return list.GetParamValue(row, key);
    // A plain text instead of a failure, so that a test can also check that a property is missing.
    return "not listed";
}

// A table with the letters A to C as its header, and a row of each record's numbers
struct TTableEditorRun : TTestPrintRun
{
    // The member table is created before this body runs, in the section that the base class
    // supplies. Cells are addressed by column first, then row. With the single record the run
    // prints \"A B C a b c\".
    explicit TTableEditorRun(const TArvSession& session) : TTestPrintRun(session)
    {
        root.SetSession(session);
        data.rowCount = 1;
        for (int column = 0; column < 3; ++column) {
            table.Headers.GetCell(column, 0).Text.Format = QString("ABC"[column]);
            table.Rows.GetCell(column, 0).Text.Format = QString("abc"[column]);
        }
    }

    TTestTable& table = AddAt<TTestTable>(section.Add<TPrintPage>(), {100, 100, 1800, 2000});
};

void RunFromMenu(QWidget& area, const QPoint& point, const QString& command)
{
    // The menu runs its own event loop inside the emit below, so the timer must be set first and
    // fires while the menu is open. The command is looked up before the menu closes, and the menu
    // closes before the check, so a missing command cannot leave it open and block the test.
    QTimer::singleShot(0, &area, [command] {
        auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
        QVERIFY(menu);
        auto* action = menu->findChild<QAction*>(command);
        menu->close();
        QVERIFY(action && action->isEnabled());
        action->trigger();
    });
    emit area.customContextMenuRequested(point);
}

QPoint RowPoint(TTableGrid& grid, int row)
{
    // Four pixels inside the section, relative to the header's viewport, as
    // customContextMenuRequested expects it.
    return {4, grid.verticalHeader()->sectionViewportPosition(row) + 4};
}

}  // namespace

void TNodeEditorsTest::ChangeWhatSeveralNodesHaveInCommon()
{
    auto& section = m_session.order.Add<TPrintSection>();
    auto& first = section.Add<TPrintPage>();
    auto& second = section.Add<TPrintPage>();
    auto& below = second.Add<TPrintDataTextObject>();
    // The first page keeps its default font, so the two pages differ, while the text has the same
    // size as the page it lies on.
    for (TPrintPropertyFont* font : {&second.Font, &below.Font})
        font->Font.size = 20;
    TFormPrintObjectProperties form;
    form.SetPrintObjects({&first, &second});
    form.show();
    QSignalSpy changes(&form, &TPrintPropertyForm::OnChange);
    QCOMPARE(ShownValue(form, "Font"), "!!verschiedene Werte");

    // Ends the font dialog with the given result without touching its controls, so on OK the
    // dialog delivers the value it opened with.
    const auto answer = [&](int result) {
        TScriptedWindows windows;
        windows.Answer([result](QWidget& dialog) { dynamic_cast<TNqForm&>(dialog).SetModalResult(result); });
        OpenValue(form, "Font");
    };
    answer(ModalCancel);
    QCOMPARE(changes.size(), 0);
    QCOMPARE(second.Font.Font.size, 20);
    answer(ModalOk);  // the first one's
    // One signal for the whole change, though it reached the second page and the text below it.
    QCOMPARE(changes.size(), 1);
    QVERIFY(second.Font.Equals(first.Font));
    QVERIFY(below.Font.Equals(first.Font));
    QVERIFY(ShownValue(form, "Font") != "!!verschiedene Werte");

    // A page and a text: only what both have is listed, and the text has no PageSize.
    form.SetPrintObjects({&first, &below});
    QCOMPARE(ShownValue(form, "PageSize"), "not listed");
}

void TNodeEditorsTest::StoreLengthsFromTheList()
{
    auto& text = m_session.order.Add<TPrintSection>().Add<TPrintPage>().Add<TPrintDataTextObject>();
    QWidget window;
    QWidget* form = text.CreateEditor(&window);
    QVERIFY(form);
    window.show();
    // Types into the last spin edit below the form, taken as the one just opened, and lets pending
    // events run before the value is read.
    const auto type = [&](const QString& number) {
        OpenValue(*form, "Placement");
        auto* edit = form->findChildren<TNqFloatSpinEdit*>().last();
        edit->selectAll();
        QTest::keyClicks(edit, number);
        QTest::keyClick(edit, Qt::Key_Return);
        QCoreApplication::processEvents();
        return text.Placement.Value;
    };
    // The entry has a decimal comma and is stored in hundredths: 2,5 becomes 250. A negative
    // number ends as 0.
    QCOMPARE(type("2,5"), 250);
    QCOMPARE(type("-3"), 0);
    QCOMPARE(ShownValue(*form, "Placement"), "0");
}

void TNodeEditorsTest::BringBackColumns()
{
    TTableEditorRun run(m_session.form.GetSession());
    QCOMPARE(run.Print(), "A B C a b c");
    TFormPrintPropertyDlgTableConfig editor(run.table);
    auto& columns = ControlOf<QDoubleSpinBox>(editor, "EditColCount");
    // This cell lies in a column that is about to go.
    ControlOf<TTableGrid>(editor).SelectCell(1, 2);
    columns.setValue(1);
    QCOMPARE(run.Print(), "A a");
    // The cells that are gone must not get what is changed now.
    auto& cells = ControlOf<TFormPrintObjectProperties>(editor, "PanelOptions");
    // The selection has moved to the data cell that is left, so the panel shows its text.
    QVERIFY(ShownValue(cells, "Text").contains("a"));
    columns.setValue(3);
    // The texts of B and C return, so lowering the count does not discard them.
    QCOMPARE(run.Print(), "A B C a b c");
}

void TNodeEditorsTest::PasteWhatHasRoom()
{
    TTableEditorRun run(m_session.form.GetSession());
    run.table.Rows.SetRowCount(2);
    // Column 1 now reads B, b, x from top to bottom.
    run.table.Rows.GetCell(1, 1).Text.Format = "x";
    TFormPrintPropertyDlgTableConfig from(run.table);
    from.show();
    auto& source = ControlOf<TTableGrid>(from);
    const auto columnPoint = [](TTableGrid& grid, int column) {
        return QPoint(grid.horizontalHeader()->sectionViewportPosition(column) + 4, 4);
    };
    RunFromMenu(*source.horizontalHeader(), columnPoint(source, 1), "MenuCopy");

    TTableEditorRun other(m_session.form.GetSession());
    other.table.Rows.SetRowCount(4);
    TFormPrintPropertyDlgTableConfig into(other.table);
    into.show();
    auto& target = ControlOf<TTableGrid>(into);
    // Copied from one editor and pasted into another. The column is inserted in front of A, not
    // written over it: the rows become \"B A B C\", \"b a b c\" and \"x\", and the two remaining
    // rows have no text.
    RunFromMenu(*target.horizontalHeader(), columnPoint(target, 0), "MenuPaste");
    QCOMPARE(other.table.GetColumnCount(), 4);
    QCOMPARE(other.Print(), "B A B C b a b c x");

    // Section 1 is the first data row, \"b a b c\". Cutting removes the row itself, so three of
    // four remain.
    RunFromMenu(*target.verticalHeader(), RowPoint(target, 1), "MenuCut");
    QCOMPARE(other.table.Rows.GetRowCount(), 3);
    // Pasted at section 0, the row comes to stand above the header texts.
    RunFromMenu(*target.verticalHeader(), RowPoint(target, 0), "MenuPaste");
    QCOMPARE(other.Print(), "b a b c B A B C x");
}

void TNodeEditorsTest::DragRowsAndColumns()
{
    TTableEditorRun run(m_session.form.GetSession());
    run.table.Rows.SetRowCount(2);
    run.table.Rows.GetCell(0, 1).Text.Format = "x";
    TFormPrintPropertyDlgTableConfig editor(run.table);
    auto& grid = ControlOf<TTableGrid>(editor);
    grid.verticalHeader()->moveSection(2, 0);  // onto the header: it becomes the first data row
    // The move is carried out later, from the event loop, hence the repeated comparison.
    QTRY_COMPARE(run.Print(), "A B C x a b c");
    // The table's own rows have changed places, so the header must return to its natural order, or
    // the move would be shown twice.
    QCOMPARE(grid.verticalHeader()->visualIndex(2), 2);
    grid.horizontalHeader()->moveSection(0, 2);
    QTRY_COMPARE(run.Print(), "B C A x b c a");
}

void TNodeEditorsTest::KeepTheSizesOfOtherRows()
{
    TTableEditorRun run(m_session.form.GetSession());
    // A pixel of the grid stands for two units, so odd heights like 77 and 133 would not survive
    // being written back from it. That reveals a change to rows nobody resized.
    run.table.Headers.GetRow(0).Height.Value = 77;
    run.table.Rows.GetRow(0).Height.Value = 133;
    TFormPrintPropertyDlgTableConfig editor(run.table);
    ControlOf<QDoubleSpinBox>(editor, "EditHeaderCount").setValue(2);
    QCOMPARE(run.table.Headers.GetRow(0).Height.Value, 77);
    QCOMPARE(run.table.Rows.GetRow(0).Height.Value, 133);
    auto& grid = ControlOf<TTableGrid>(editor);
    // With two header rows, section 2 is the first data row: 60 pixels make 120.
    grid.verticalHeader()->resizeSection(2, 60);
    QCOMPARE(run.table.Rows.GetRow(0).Height.Value, 120);
    QCOMPARE(run.table.Headers.GetRow(0).Height.Value, 77);
    grid.horizontalHeader()->resizeSection(1, 150);
    QCOMPARE(run.table.GetColumnAttributes(1).width, 300.0);
    ControlOf<QDoubleSpinBox>(editor, "EditColCount").setValue(1);
    const double width = run.table.GetColumnAttributes(0).width;
    // The only column left does not take a width from the grid.
    grid.horizontalHeader()->resizeSection(0, 30);
    QCOMPARE(run.table.GetColumnAttributes(0).width, width);
}

void TNodeEditorsTest::TakeNoClicksBesideTheTable()
{
    TTableEditorRun run(m_session.form.GetSession());
    TFormPrintPropertyDlgTableConfig editor(run.table);
    editor.resize(1000, 1000);
    editor.show();
    auto& grid = ControlOf<TTableGrid>(editor);
    for (QHeaderView* header : {grid.horizontalHeader(), grid.verticalHeader()}) {
        // Narrow sections in a large window leave an empty stretch at the end of each header,
        // which the -1 below confirms.
        header->resizeSections(QHeaderView::ResizeToContents);
        const QPoint end = header->viewport()->rect().bottomRight() - QPoint(3, 3);
        QCOMPARE(header->logicalIndexAt(end), -1);
        // QHeaderView reports a double click here too, with -1 as the section, which the editor
        // must not take for a row or column.
        QTest::mouseDClick(header->viewport(), Qt::LeftButton, {}, end);
    }
}

void TNodeEditorsTest::TestAFilterWithTypedValues()
{
    TTableEditorRun run(m_session.form.GetSession());
    TFormPrintPropertyDlgTableConfig editor(run.table);
    auto& grid = ControlOf<TTableGrid>(editor);
    TScriptedWindows windows;
    windows.Answer([](QWidget& dialog) {
        // Adds one operand through the dialog that the button opens. The inner windows answer that
        // nested dialog and must exist before the click.
        const auto addField = [&](const std::function<void(QWidget&)>& edit) {
            TScriptedWindows inner;
            inner.Answer([&](QWidget& item) {
                edit(item);
                Click(item, "OKBtn");
            });
            Click(dialog, "PopupButtonNew");
        };
        addField([](QWidget& item) { QTest::keyClicks(&ControlOf<QLineEdit>(item, "EditFestText"), "ab"); });
        Click(dialog, "ElPopupButton10");  // like
        addField([](QWidget& item) {
            ChooseItem(item, "ComboArt", 0);
            QTest::keyClicks(&ControlOf<QLineEdit>(item, "EditDataBase"), "MAT.M_BESTNR");
        });
        TScriptedWindows test;
        // The test asks for the field's value, so no record is needed. \"ab\" matches A*, which
        // shows that like ignores case.
        test.Type("A*");
        test.Press(ModalOk);
        Click(dialog, "ButtonTest");
        QCOMPARE(test.TakeTexts().last(), "\"ab\"like\"A*\" = 1");
        Click(dialog, "OKBtn");
    });
    emit grid.verticalHeader()->sectionDoubleClicked(1);
    // The fixed text, the operator and the field count as one item each.
    QCOMPARE(run.table.Rows.GetRow(0).RowFilter.GetItemCount(), 3);
    QCOMPARE(grid.model()->headerData(1, Qt::Vertical).toString(), "F");
}

ORVANE_TEST(TNodeEditorsTest)
#include "node_editors_test.moc"
