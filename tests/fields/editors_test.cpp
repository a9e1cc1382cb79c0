#include "configuration/config_keys.h"
#include "configuration/prices.h"
#include "fields/combo_edits.h"
#include "fields/inplace_choices.h"
#include "fields/price_edit.h"
#include "fields_catalogue.h"
#include "foundation/system/errors.h"
#include "interface/grid/string_grid.h"
#include "support/test_runner.h"

#include <QKeyEvent>

class TEditorsTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        m_catalogue.emplace();
        m_catalogue->SetFieldType("U_PRICE", TDataType::Price, TPriceTypeConfig());
    }
    void cleanupTestCase() { m_catalogue.reset(); }
    void init() { QLocale::setDefault(QLocale("de")); }
    void ListsTokensByTheirCaptions();
    void RefusesListsThatDoNotMatch();
    void KeepsLanguagesThatAreNotListed();
    void AsksForYesNoOrEither();
    void TakesStoredPrices_data();
    void TakesStoredPrices();
    void TakesTypedPrices_data();
    void TakesTypedPrices();
    void LeavesWhatIsNoPriceToBeSeen();
    void ShowsTheCurrencyOfTheField();
    void ChoosesTokensInCells();

private:
    std::optional<TFieldsCatalogue> m_catalogue;
};

static QString Items(const QComboBox& box)
{
    QStringList texts;
    for (int i = 0; i < box.count(); ++i)
        texts += box.itemText(i);
    return texts.join(u'|');
}

void TEditorsTest::ListsTokensByTheirCaptions()
{
    TFieldsCatalogue catalogue;
    catalogue.AddToken("Z", "0", "", "");
    TNqEnumSelect select;
    select.FillForField(catalogue.dbs, MAT, "U_STATE", "FR");
    QCOMPARE(Items(select), "|Z|Bloqué|Neuf|Stock|Vieux");
    select.FillForField(catalogue.dbs, MAT, "U_STATE");
    QCOMPARE(Items(select), "|Z|Alt|Lager <9>|Lager <10>|Neu");

    select.SelectValue("I");
    QTest::keyClick(&select, Qt::Key_Down);
    QCOMPARE(select.GetValue(), "T");
    select.SelectValue("t");
    QCOMPARE(select.currentIndex(), 0);
    QCOMPARE(select.AddItem("Z", "Zuletzt"), 5);

    catalogue.dbs.SetConnected(false);
    select.FillForField(catalogue.dbs, MAT, "U_STATE");
    QCOMPARE(select.count(), 0);
}

void TEditorsTest::RefusesListsThatDoNotMatch()
{
    TNqComboTokenTextEdit edit;
    edit.SetItems({"", "1"}, {"", "Eins"});
    QVERIFY_THROWS_EXCEPTION(NqException, edit.SetItems({"1", "2", "3"}, {"a", "b"}));
    QVERIFY_THROWS_EXCEPTION(NqException, edit.SetItems({"1", "1"}, {"a", "b"}));
    QCOMPARE(Items(edit), "|Eins");
}

void TEditorsTest::KeepsLanguagesThatAreNotListed()
{
    m_catalogue->config.Write(keys::DocumentLanguages, {"DE", "EN"});
    TNqComboSprachEditP_Sprach edit;
    edit.FillLanguages(m_catalogue->config, "DE");
    QVERIFY(Items(edit).endsWith("(Keine Sprache)|DE Deutsch|EN English"));
    for (const QString& code : QStringList{"EN", "IT", ""}) {
        edit.SetValue(code);
        QCOMPARE(edit.GetValue(), code);
    }
    QCOMPARE(edit.currentIndex(), 0);
    edit.SetValue("IT");
    edit.setCurrentIndex(1);
    QCOMPARE(edit.GetValue(), "DE");
}

void TEditorsTest::AsksForYesNoOrEither()
{
    TNqSearchBooleanSelect select;
    TNqInplaceBooleanEdit inCell;
    QCOMPARE(inCell.GetValue(), "0");
    inCell.SetItems("DE", true);
    for (const auto& [stored, value] : QList<std::pair<QString, QString>>{{"J", "1"}, {"N", "0"}, {"", ""}}) {
        select.SetValue(stored);
        inCell.SetValue(stored);
        QCOMPARE(select.GetValue(), value);
        QCOMPARE(inCell.GetValue(), value);
    }
}

void TEditorsTest::TakesStoredPrices_data()
{
    QTest::addColumn<QString>("stored");
    QTest::addColumn<QString>("shown");
    QTest::addColumn<QString>("value");
    const auto add = [](const char* name, const QString& stored, const QString& shown, const QString& value) {
        QTest::newRow(name) << stored << shown << value;
    };
    add("comma", "12,5", "12,50", "12.5");
    add("whole", "1000", "1000,00", "1000");
    add("currency", "EUR -3", "-3,00", "-3");
    add("more decimals", "1.2345", "1,23", "1.2345");
    add("empty", "", "0,00", "0.00");
    add("two marks", "1.234,56", "7,00", "7");
    add("too long", "123456789012", "7,00", "7");
}

void TEditorsTest::TakesStoredPrices()
{
    QFETCH(QString, stored);
    QFETCH(QString, value);
    TNqPriceEdit edit;
    edit.SetField(MAT, "U_PRICE", m_catalogue->config);
    edit.SetValueText("7");
    QCOMPARE(edit.SetValueText(stored), value != "7");
    QTest::keyClick(&edit, Qt::Key_Home);
    QTest::keyClick(&edit, Qt::Key_Return);
    QTEST(edit.text(), "shown");
    QCOMPARE(edit.GetValueText(), value);
}

void TEditorsTest::TakesTypedPrices_data()
{
    QTest::addColumn<QString>("typed");
    QTest::addColumn<QString>("pasted");
    QTest::addColumn<QString>("value");
    QTest::addColumn<QLocale>("system");
    const auto add = [](const char* name, const QString& typed, const QString& pasted, const QString& value,
                        const QLocale& system = QLocale("de")) {
        QTest::newRow(name) << typed << pasted << value << system;
    };
    add("either mark", "-.5", "", "-0.5");
    add("a third decimal", "12,345", "", "12.35");
    add("from a cell", "", "EUR 12,50\r\n", "12.5");
    add("thousands", "1.234,50", "", "1234.5");
    add("millions", "1.234.567", "", "1234567");
    add("thousands pasted", "", "1,234.56", "1234.56");
    add("Swiss thousands", "", "1'234.50", "1234.5");
    add("Swiss thousands with an accent", "", "1´234.50", "1234.5");
    add("cents as a dash", "", "1.250,-", "1250");
    add("English thousands", "1,250", "", "1250", QLocale("en_US"));
    add("English decimals", "1.250", "", "1.25", QLocale("en_US"));
    add("German thousands", "1.250", "", "1250");
    add("French thousands", "1.250", "", "1250", QLocale("fr_FR"));
    add("Polish millions", "1.234.567", "", "1234567", QLocale("pl_PL"));
}

void TEditorsTest::TakesTypedPrices()
{
    QFETCH(QString, typed);
    QFETCH(QString, pasted);
    QFETCH(QLocale, system);
    QLocale::setDefault(system);
    TNqPriceEdit edit;
    edit.SetField(MAT, "U_PRICE", m_catalogue->config);
    edit.SetValueText("7");
    QString told = "7";
    connect(&edit, &QLineEdit::textChanged, this, [&] { told = edit.GetValueText(); });
    edit.selectAll();
    QTest::keyClicks(&edit, typed);
    edit.insert(pasted);
    QTEST(edit.GetValueText(), "value");
    QCOMPARE(told, edit.GetValueText());
    QCOMPARE(edit.InputError(), "");
}

void TEditorsTest::LeavesWhatIsNoPriceToBeSeen()
{
    TNqPriceEdit edit;
    edit.SetField(MAT, "U_PRICE", m_catalogue->config);
    const auto type = [&](const QString& text) {
        edit.clear();
        for (const QChar character : text) {
            QKeyEvent press(QEvent::KeyPress, 0, Qt::NoModifier, character);
            QCoreApplication::sendEvent(&edit, &press);
        }
    };
    for (const QString& typed : QStringList{"EUR 12,5", "12,5 €", "12,5 Euro"}) {
        type(typed);
        QVERIFY2(edit.InputError().isEmpty() && edit.GetValueText() == "12.5", qPrintable(typed));
    }
    for (const QString& typed : QStringList{"KSh 1,500", "12CHF", "£12", "EUR 1.2,3", "12,3.45", "1a2", "5-6",
                                            "12 50", "12½", "1234567890123", "-"}) {
        type(typed);
        QVERIFY2(!edit.InputError().isEmpty() && edit.text() == typed, qPrintable(typed));
        edit.SetValueText("7");
        edit.selectAll();
        edit.insert(typed);
        QVERIFY2(!edit.InputError().isEmpty() && edit.text() == typed, qPrintable(typed));
    }
}

void TEditorsTest::ShowsTheCurrencyOfTheField()
{
    TFieldsCatalogue catalogue;
    TLandCodeRecs countries;
    countries.Add({.land = "CH", .wkz = "CHF", .text = {}, .spk = {}});
    countries.SaveToConfig(catalogue.config, landCodesKey);
    TNqPriceEdit edit;
    edit.SetField(MAT, "U_PRICE", catalogue.config);
    edit.SetValueText("1.5");
    QCOMPARE(edit.Currency(), "EUR");

    catalogue.SetFieldType("U_PRICE", TDataType::Price,
                           TPriceTypeConfig{.priceUseDefCurr = false,
                                            .priceLandCode = "CH",
                                            .priceUseOsSettings = false,
                                            .priceDecCount = 3,
                                            .priceDecChar = "."});
    edit.ApplyFieldSettings();
    QCOMPARE(edit.Currency(), "CHF");
    QCOMPARE(edit.text(), "1.500");
}

void TEditorsTest::ChoosesTokensInCells()
{
    TNqStringGrid grid;
    grid.SetColumns({{.isEditable = true}});
    TNqGridItem& row = grid.AddItem({"old"});
    grid.OnEditorNeeded = [&](TNqGridItem&, int) {
        TNqInplaceEnumEdit edit;
        edit.SetItems({"a", "b"}, {"Same", "Same"});
        edit.SetValue(row.GetText(0));
        return edit.MakeEditor([&](const QString& token) {
            row.SetText(0, token);
            return true;
        });
    };
    grid.show();
    const auto edit = [&](const QList<Qt::Key>& keys) {
        grid.EditCell(row, 0);
        QWidget* box = grid.findChildren<QComboBox*>().last();
        for (const Qt::Key key : keys)
            QTest::keyClick(box, key);
        QCoreApplication::processEvents();
        return row.GetText(0);
    };
    QCOMPARE(edit({Qt::Key_Return}), "old");  // no token, but not lost by looking at it
    QCOMPARE(edit({Qt::Key_Up, Qt::Key_Escape}), "old");
    QCOMPARE(edit({Qt::Key_Up, Qt::Key_Return}), "b");
    QCOMPARE(edit({Qt::Key_Up, Qt::Key_Up, Qt::Key_Return}), "");
}

ORVANE_TEST(TEditorsTest)
#include "editors_test.moc"
