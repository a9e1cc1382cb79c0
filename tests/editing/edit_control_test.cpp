/*
 * Creates edit controls for the fields of a TEveryField session and checks them from outside, by
 * widget class, values, keystrokes and callbacks. SetupOf turns a key such as "MAT.U_TEXT" into
 * what the create functions need. Each test makes its session before its controls, so that the
 * controls are destroyed first, while form and database still exist. The last test turns to the
 * free functions that take any QObject, and calls them without a usable editor.
 */
#include "editing/edit_control_functions.h"
#include "editing/edit_controls.h"
#include "every_field.h"
#include "foundation/system/errors.h"
#include "support/test_runner.h"

#include <QComboBox>
#include <QLineEdit>

class TEditControlTest : public QObject
{
    Q_OBJECT

private slots:
    void GivesBackWhatItGot_data();
    void GivesBackWhatItGot();
    void KeepsTextsInAllLanguages();
    void TranslatesEnumerationsAndKeepsTheChoice();
    void SearchesForEitherAndInPlainLines();
    void ReportsAndFiltersKeys();
    void IsHarmlessWithoutWidgetOrEditor();
};

// Splits the key at its first dot: "MAT.U_TEXT" gives the field "U_TEXT", which the setup takes
// first, and then the table "MAT". Both languages are German.
static TEditControlSetup SetupOf(TEveryField& session, const QString& key, const QString& value = {})
{
    return {session.form,           session.dbs, nullptr, value, "DE", "DE", key.section(u'.', 1),
            key.section(u'.', 0, 0)};
}

void TEditControlTest::GivesBackWhatItGot_data()
{
    QTest::addColumn<QString>("key");
    QTest::addColumn<QString>("widget");
    QTest::addColumn<QString>("value");
    QTest::addColumn<QString>("result");
    // Without a result, the value has to come back unchanged. An empty result is not the same: it
    // expects the value to be dropped.
    const auto row = [](const char* key, const char* widget, const char* value,
                        const char* result = nullptr) {
        // The first three characters of the value tell apart rows with the same key.
        QTest::addRow("%s %.3s", key, value) << key << widget << value << (result ? result : value);
    };
    row("MAT.U_TEXT", "QLineEdit", "!!Ja <b>");
    // A field that the description doesn't know gets a plain line, and blanks at both ends
    // survive.
    row("MAT.UNKNOWN", "QLineEdit", " x ");
    row("MAT.U_FLAG", "QCheckBox", "j", "1");
    row("MAT.U_FLAG", "QCheckBox", "", "0");
    row("MAT.U_SIGNS", "TNqPictureEdit", "a,b");
    row("MAT.U_STATE", "TNqEnumSelect", "ORDER");
    // No such token is stored for the enumeration, so nothing is chosen. Language and usage boxes
    // differ: they keep "IT" and "4D" as they are.
    row("MAT.U_STATE", "TNqEnumSelect", "GONE", "");
    // The session's decimal mark is a comma, but GetValue always writes a point. Text that is no
    // number counts as zero.
    row("MAT.U_PRICE", "TNqPriceEdit", "1234,56", "1234.56");
    row("MAT.U_PRICE", "TNqPriceEdit", "much", "0.00");
    row("MAT.U_NOTE", "TNqMemoEdit", "one\r\ntwo");
    row("DOKU.D_SPRACH", "TNqComboSprachEdit", "EN");
    row("DOKU.D_SPRACH", "TNqComboSprachEdit", "IT");
    row("ENUM.E_SHOWICON", "TNqComboTokenTextEdit", "2");
    row("ENUM.E_SHOWICON", "TNqComboTokenTextEdit", "7", "");
    row("POOL.P_SPRACH", "TNqComboSprachEditP_Sprach", "");
    row("POOL.P_USAGE", "QComboBox", "3D");
    row("POOL.P_USAGE", "QComboBox", "4D");
    row("KATALOG.K_EBENE", "QComboBox", "Own level");
}

void TEditControlTest::GivesBackWhatItGot()
{
    QFETCH(QString, key);
    QFETCH(QString, widget);
    QFETCH(QString, value);
    QFETCH(QString, result);
    TEveryField session;
    const auto editor = CreateEditControl(SetupOf(session, key, value));
    session.form.show();
    // Compares the exact class, so a base class or a derived one fails.
    QCOMPARE(QLatin1String(editor->Widget()->metaObject()->className()), widget);
    QCOMPARE(editor->GetValue(), result);
    QVERIFY(editor->IsValueValid());

    for (const bool isReadOnly : {true, false}) {
        editor->SetReadOnly(isReadOnly);
        QCOMPARE(editor->IsReadOnly(), isReadOnly);
        QCOMPARE(editor->Widget()->isEnabled(), !isReadOnly);
    }
    editor->SetColor(Qt::yellow);
    // Comes after the colour, so that emptying the control has to leave the colour as it is. Check
    // boxes don't take it over.
    editor->SetValue({});
    QCOMPARE(editor->Widget()->palette().base() == QColor(Qt::yellow), widget != "QCheckBox");
    // Empty means "0" for a check box, "0.00" for a price and "" for the others.
    QVERIFY(QStringList({"", "0", "0.00"}).contains(editor->GetValue()));
}

void TEditControlTest::KeepsTextsInAllLanguages()
{
    TEveryField session;
    const auto editor = CreateEditControl(SetupOf(session, "MAT.M_TEXTNR", session.Stored(MAT::M_TEXTNR)));
    auto& line = ControlOf<QLineEdit>(*editor->Widget());
    // French is listed although the part has no French text: the languages don't come from the
    // stored texts.
    QCOMPARE(editor->GetTexts()->GetLanguages(), QStringList({"DE", "EN", "FR"}));
    QCOMPARE(line.text(), "Welle");
    editor->SetLanguage("EN");
    // Typing changes only the text of the current language: "Shaft" becomes "Shafts", while
    // GetValue still gives the German "Welle".
    QTest::keyClicks(&line, "s");
    QCOMPARE(editor->GetTexts()->GetText("EN"), "Shafts");
    QCOMPARE(editor->GetValue(), "Welle");
    QVERIFY(editor->IsValueValid());
    line.setText(QString(5000, u'x'));
    QVERIFY(!editor->IsValueValid());
}

void TEditControlTest::TranslatesEnumerationsAndKeepsTheChoice()
{
    TEveryField session;
    const auto editor = CreateEditControl(SetupOf(session, "MAT.U_STATE", "STOCK"));
    // Another language replaces the displayed text but not the token, so no change may be
    // reported.
    editor->SetOnChange([](TNqEditControl&) { QFAIL("the value is the same"); });
    QCOMPARE(GetEditControlDbValue(editor.get()), "Ab Lager");
    SetEditControlLanguage(editor.get(), "EN");
    QCOMPARE(GetEditControlDbValue(editor.get()), "Stocked");
    QCOMPARE(GetEditControlValue(editor.get()), "STOCK");
}

void TEditControlTest::SearchesForEitherAndInPlainLines()
{
    TEveryField session;
    const auto flag = CreateEditControlOnParent(SetupOf(session, "MAT.U_FLAG"));
    // A search can leave the flag open, so it starts empty, where CreateEditControl would give
    // "0". One step down chooses yes.
    QCOMPARE(flag->GetValue(), "");
    QTest::keyClick(flag->Widget(), Qt::Key_Down);
    QCOMPARE(flag->GetValue() + flag->GetDisplayValue(), "1!!Ja");
    // The wildcard must survive, so the text is taken as typed and not looked up as a stored one.
    QCOMPARE(CreateEditControlOnParent(SetupOf(session, "MAT.M_TEXTNR", "Wel*"))->GetValue(), "Wel*");
    const auto price = CreateEditControlOnParent(SetupOf(session, "MAT.U_PRICE"));
    QCOMPARE(price->GetValue(), "");
    QTest::keyClicks(price->Widget(), "0,5");
    // The comma becomes a point, but no second decimal is added, and an untouched price is empty
    // instead of "0.00".
    QCOMPARE(price->GetValue(), "0.5");
    QCOMPARE(CreateTextEditControl(SetupOf(session, "MAT.U_PRICE", "much"))->GetValue(), "much");
    QVERIFY_THROWS_EXCEPTION(NqException, CreateEditControlOnParent(SetupOf(session, "ICONS.I_DATA")));
}

void TEditControlTest::ReportsAndFiltersKeys()
{
    TEveryField session;
    const auto other = CreateEditControl(SetupOf(session, "MAT.U_TEXT"));
    const auto editor = CreateEditControl(SetupOf(session, "ENUM.E_TOKEN"));
    session.form.show();
    // Without an active window no focus events arrive, and "<" and ">" would be missing.
    QVERIFY(QTest::qWaitForWindowActive(&session.form));
    QString events;
    editor->SetOnEnter([&](TNqEditControl&) { events += u'<'; });
    editor->SetOnExit([&](TNqEditControl&) { events += u'>'; });
    editor->SetOnChange([&](TNqEditControl&) { events += u'*'; });
    editor->SetOnKeyPress([&](TNqEditControl&, QChar& key) {
        events += key;
        // A null character swallows the key. Typing "a;,-1" therefore gives "a*", nothing for ";"
        // and ",", which don't even reach this callback, "-" without a change, and "1*".
        key = key == u'-' ? QChar() : key.toUpper();
    });
    editor->Focus();
    QTest::keyClicks(editor->Widget(), "a;,-1");
    other->Focus();
    QCOMPARE(events, "<a*-1*>");
    QCOMPARE(editor->GetValue(), "A1");
}

void TEditControlTest::IsHarmlessWithoutWidgetOrEditor()
{
    TEveryField session;
    TEditControls list;
    list.Add(
        {"MAT.U_TEXT", 7, new QLabel(&session.form), CreateEditControl(SetupOf(session, "MAT.U_TEXT", "x"))});
    // Has the same number 7 as the entry before; FindEditor gives the first.
    list.Add({"MAT.U_FLAG", 7, nullptr, CreateEditControl(SetupOf(session, "MAT.U_FLAG"))});
    TNqEditControl* editor = list.FindEditor(7);
    QCOMPARE(list.IndexOfEditor(editor), 0);
    FitEditControlToRect(editor, {10, 20, 100, 40});
    // Two pixels stay free on the left and right: 10 + 2 = 12 and 100 - 4 = 96. Top and height are
    // kept.
    QCOMPARE(editor->Widget()->geometry(), QRect(12, 20, 96, 40));

    delete editor->Widget();  // as its window would
    // An editor whose widget is gone, an object that is no editor, and null: setters must do
    // nothing, and getters give empty answers. Only the editor counts as disabled.
    for (QObject* object : QObjectList{editor, this, nullptr}) {
        SetEditControlValue(object, "y");
        SetEditControlReadOnly(object, false);
        FocusEditControl(object);
        QCOMPARE(GetEditControlValue(object), "");
        QCOMPARE(GetEditControlWidth(object), 0);
        QVERIFY(IsEditControlReadOnly(object) && !IsEditControlValueValid(object));
        QCOMPARE(IsEditControlEnabled(object), object != editor);
    }
    list.FreeControls();
    // The sum is zero only if the list is empty and the form has lost all its widgets, the label
    // included.
    QCOMPARE(list.Count() + session.form.findChildren<QWidget*>().size(), 0);
}

ORVANE_TEST(TEditControlTest)
#include "edit_control_test.moc"
