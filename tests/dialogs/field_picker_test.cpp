/*
 * Checks the dialog that offers the database fields of chosen tables and types, and the collection
 * of virtual tables that feeds it. Some tests build the dialog directly and read its grid, while
 * another goes through SelectDatabaseField and answers the window by script. The dialogs read
 * their tables from one session shared by the whole class, and no test writes to its
 * configuration.
 */
#include "configuration/built_in_tables.h"
#include "dialogs/field_picker.h"
#include "interface/grid/string_grid.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"
#include "support/test_session.h"

#include <QtWidgets>

class TFieldPickerTest : public QObject
{
    Q_OBJECT

private slots:
    void OffersFieldsOfTheWantedTypes();
    void ReturnsTheChosenField();
    void ShowsASystemFieldThatIsChosen();
    void KeepsVirtualTablesApartByTheirExactNames();

private:
    TTestSession m_session;
};

// Ticks the check box first, so that system fields are listed too, then selects each grid item in
// turn. An item that yields no field is a heading and is noted by its text in brackets, such as
// "[Lager Nord]".
static QStringList KeysOf(TFormDlgSelectFeld& dialog)
{
    ControlOf<QCheckBox>(dialog).setChecked(true);
    auto& tree = ControlOf<TNqStringGrid>(dialog);
    QStringList keys;
    for (TNqGridItem* item : tree.Items()) {
        tree.SelectItem(item);
        keys += dialog.GetSelectedField().isEmpty() ? '[' + item->GetText() + ']' : dialog.GetSelectedField();
    }
    return keys;
}

void TFieldPickerTest::OffersFieldsOfTheWantedTypes()
{
    TFieldChoice choice{.tables = {"PREISE", "NIRGENDS"}};
    TVirtualUserTable& plugin = choice.virtualTables.FindOrAddTable("[LAGER]", "Lager Nord");
    plugin.AddField("[BESTAND]", "Bestand");
    // A field without a caption must still be offered, under its key [LAGER].[ORT].
    plugin.AddField("[ORT]", "");

    TFormDlgSelectFeld standard(m_session.config, choice);
    const QStringList keys = KeysOf(standard);
    QVERIFY(keys.contains("PREISE.P_MATNR"));
    QVERIFY(!keys.contains("PREISE.P_PREIS"));
    QVERIFY(!keys.contains("PREISE.T_STAMP"));
    // Virtual tables come after the built-in ones. The heading shows the caption, whereas the
    // field keys use the table's name.
    QCOMPARE(keys.last(3), QStringList({"[Lager Nord]", "[LAGER].[BESTAND]", "[LAGER].[ORT]"}));

    // With prices wanted the result turns round: P_PREIS is offered and P_MATNR is not.
    choice.types = FieldTypeBit(TDataType::Price);
    TFormDlgSelectFeld prices(m_session.config, choice);
    QVERIFY(KeysOf(prices).contains("PREISE.P_PREIS"));
    QVERIFY(!KeysOf(prices).contains("PREISE.P_MATNR"));
}

void TFieldPickerTest::ReturnsTheChosenField()
{
    const TFieldChoice choice{.tables = {MAT}};
    const QString current = "MAT.M_BESTNR";
    TScriptedWindows windows;
    // Cancelling has to hand back the current field, unlike choosing the empty row, which returns
    // an empty string.
    windows.Press(ModalCancel);
    QCOMPARE(SelectDatabaseField(m_session.config, choice, current), current);

    const auto choose = [&](const QString& field) {
        windows.Answer([field](QWidget& window) {
            auto& dialog = dynamic_cast<TFormDlgSelectFeld&>(window);
            QCOMPARE(ControlOf<QLabel>(dialog, "Label1").text(), "MAT.M_BESTNR");
            // Row 0 stands for no field at all.
            if (field.isEmpty())
                ControlOf<TNqStringGrid>(dialog).SelectRow(0);
            else
                dialog.SelectField(field);
            Click(dialog, "OKBtn");
        });
        return SelectDatabaseField(m_session.config, choice, current);
    };
    QCOMPARE(choose("MAT.M_MATNR"), "MAT.M_MATNR");
    QCOMPARE(choose({}), "");
}

void TFieldPickerTest::ShowsASystemFieldThatIsChosen()
{
    TFormDlgSelectFeld dialog(m_session.config, {.tables = {KATALOG}});
    dialog.SelectField("KATALOG.K_MENGE");
    QVERIFY(!ControlOf<QCheckBox>(dialog).isChecked());
    // Choosing a system field has to tick the box by itself, or the chosen row would not be among
    // those shown.
    dialog.SelectField("KATALOG.K_MATNR");
    QVERIFY(ControlOf<QCheckBox>(dialog).isChecked());
    QCOMPARE(dialog.GetSelectedField(), "KATALOG.K_MATNR");
}

void TFieldPickerTest::KeepsVirtualTablesApartByTheirExactNames()
{
    TVirtualUserTables tables;
    // The address is compared after another table has been added, so adding must not move existing
    // tables. Names that differ only in case are two tables, while another caption for the same
    // name finds the first one.
    TVirtualUserTable* first = &tables.FindOrAddTable("Lager", "Lager");
    QVERIFY(&tables.FindOrAddTable("LAGER", "Lager") != first);
    QCOMPARE(&tables.FindOrAddTable("Lager", "anders"), first);
}

ORVANE_TEST(TFieldPickerTest)
#include "field_picker_test.moc"
