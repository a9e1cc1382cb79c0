/*
 * Checks how the filter dialogs change a session's display filters and what of it reaches the
 * configuration. A fresh session with four filters is prepared for each test. Some tests open the
 * dialog through EditDisplayFilter, which blocks until it closes, so their answers are queued
 * beforehand. Others build the dialog themselves and work its controls directly. Loading the
 * filters again, or into a second object, shows what was really stored.
 */
#include "dialogs/filter_dialog.h"

#include "database/database_keys.h"
#include "database/filter_values.h"
#include "dialogs/dialogs.h"
#include "dialogs/filter_panel.h"
#include "dialogs/filter_value_dialogs.h"
#include "foundation/files/file_tools.h"
#include "interface/edits/date_edit.h"
#include "support/full_disk.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"
#include "support/test_session.h"

#include <QtWidgets>

// Finds the button by its German caption, so it depends on the interface language.
static void ClickClose(QWidget& window)
{
    for (QPushButton* button : window.findChildren<QPushButton*>())
        if (button->text().contains("Schließen"))
            button->click();
}

class TFilterDialogTest : public QObject
{
    Q_OBJECT

private slots:
    // Qt Test calls this before each test function, so no test sees the filters another one has
    // changed.
    void init();
    void SwitchesFiltersWhenItClosesInAnyWay();
    void AFullDiskKeepsNobodyInTheDialog();
    void TypedDatesReachTheViewsAtOnce();
    void NumbersArePastedAsOthersWriteThem();
    void OffersTheTokensOfAnEnumeration();
    void EditsAListOfNumbers();
    void LoadsOnlyFilesOfDates();

private:
    // The filter belongs to the current session, and the reference is invalid once init puts a new
    // session in its place.
    TArvFilter& Filter() { return m_session->dbs.GetFilter(); }

    std::optional<TTestSession> m_session;
};

// Serial: numbers in a list. Built: a typed date, and active. Colour: one of two. Secret: hidden.
void TFilterDialogTest::init()
{
    RegisterDialogs();
    // Emplacing destroys the session of the previous test before the new one is built.
    TArvConfig& config = m_session.emplace().config;
    const QStringList names = {"Serial", "Built", "Colour", "Secret"};
    const QList kinds = {TFilterKind::Number, TFilterKind::Date, TFilterKind::Text, TFilterKind::Boolean};
    config.WriteAttributeInt(keys::FilterSection, "Count", int(names.size()));
    for (int i = 0; i < names.size(); ++i) {
        const QString key = keys::FilterSection + "\\Filter" + QString::number(i);
        config.WriteString(key + "\\Filtername", names[i]);
        config.WriteAttributeInt(key, "Art", int(kinds[i]));
        // Only Built gets the lookup list and only Colour the combo. Serial and Secret have
        // neither.
        config.WriteBool(key + "\\FilterComboLookup", i == 1);
        config.WriteBool(key + "\\FilterCombo", i == 2);
    }
    // Load creates the filters from the definitions above, so their state can be set only
    // afterwards. SaveState then writes that state, because later calls of Load start from the
    // configuration.
    Filter().Load(config, nullptr);
    Filter().GetFilter(1).Active = true;
    Filter().GetFilter(1).Values = {"20200101"};
    Filter().GetFilter(2).PreValues = {"red", "blue"};
    Filter().GetFilter(3).Hidden = true;
    Filter().SaveState(config);
}

void TFilterDialogTest::SwitchesFiltersWhenItClosesInAnyWay()
{
    TScriptedWindows windows;
    windows.Answer([this](QWidget& dialog) {
        QStringList shown;
        for (const auto* panel : dialog.findChildren<TNqFilterPanel*>())
            shown += panel->objectName();
        // Built, the only active filter, stands before Serial although it is defined after it.
        // Secret is missing because it is hidden.
        QCOMPARE(shown, (QStringList{"Built", "Serial", "Colour"}));
        const auto& colour = ControlOf<QWidget>(dialog, "Colour");
        // The End key picks the last of the prepared values, "blue".
        QTest::keyClick(&ControlOf<QComboBox>(colour), Qt::Key_End);
        Click(colour, "Switch");
        // The click is only noted while the dialog is open. Colour becomes active when the dialog
        // closes, as the check after EditDisplayFilter shows.
        QVERIFY(!Filter().GetFilter(2).Active);
        // Plays a second window that switches Serial on and stores this while the dialog is open.
        // Closing must add Colour to that state and not overwrite it with what the dialog read at
        // the start, so all three names are expected.
        TArvFilter ofOtherWindow;
        ofOtherWindow.Load(m_session->config, nullptr);
        ofOtherWindow.GetFilter(0).Active = true;
        ofOtherWindow.SaveState(m_session->config);
        QTest::keyClick(&dialog, Qt::Key_Escape);
    });
    QVERIFY(m_session->form.EditDisplayFilter(&Filter()));
    QCOMPARE(Filter().GetActiveFilterNames(), (QStringList{"Serial", "Built", "Colour"}));
    QCOMPARE(Filter().GetFilter(2).Values, QStringList("blue"));
    QVERIFY(Filter().ChangedByUser);
}

void TFilterDialogTest::AFullDiskKeepsNobodyInTheDialog()
{
    TScriptedWindows windows;
    // Lives until the end of the test, so both rounds run with the full disk.
    const TFullDisk disk(0);
    // Nothing was changed in this round, so Esc has to be enough and no answer to a message is
    // prepared.
    windows.Answer([](QWidget& dialog) { QTest::keyClick(&dialog, Qt::Key_Escape); });
    m_session->form.EditDisplayFilter(&Filter());
    windows.Answer([&](QWidget& dialog) {
        // Now there is a change to store. The first attempt to close ends in a message, and OK
        // leaves the dialog open. The second is answered with No, which closes it and drops the
        // change, so Serial is not active afterwards.
        Click(ControlOf<QWidget>(dialog, "Serial"), "Switch");
        windows.Press(ModalOk);
        ClickClose(dialog);
        QVERIFY(dialog.isVisible());
        windows.Press(ModalNo);
        ClickClose(dialog);
    });
    m_session->form.EditDisplayFilter(&Filter());
    QCOMPARE(Filter().GetActiveFilterNames(), QStringList("Built"));
}

void TFilterDialogTest::NumbersArePastedAsOthersWriteThem()
{
    struct TCase
    {
        QString text, pasted, typed;
    };
    // Each text comes with the value expected after pasting it over "7" and after typing it into
    // an empty field. A 7 in the middle column means that the paste was refused: "20x4" changes
    // nothing when pasted, while typing skips the x and gives 204. Separators are accepted where
    // the number stays whole, so "206.000" is 206000 and "204000,00" is 204000. "12.5" is not
    // whole and stores nothing.
    const TCase cases[] = {{" 206000 ", "206000", "206000"},
                           {"S/N 206 000", "206000", "206000"},
                           {"206.000", "206000", "206000"},
                           {"204000,00", "204000", "204000"},
                           {"۲۰۶０００", "206000", "206000"},
                           {"204000/2021", "7", "204000"},
                           {"K 80, No. 204000", "7", "80"},
                           {"20x4", "7", "204"},
                           {"2055??", "7", "2055"},
                           {"2055..", "7", "2055"},
                           {"2055½", "7", "2055"},
                           {"O5", "7", ""},
                           {"1.250,50", "", ""},
                           {"12.5", "", ""}};
    for (const auto& [text, pasted, typed] : cases) {
        QLineEdit edit("7");
        AcceptOneNumber(edit);
        // Compares what would be stored and not the visible text, because the field may keep
        // separators that the stored number doesn't have.
        const auto value = [&] { return FilterValueToStored(TFilterKind::Number, edit.text()); };
        edit.selectAll();
        edit.insert(text);
        QCOMPARE(value(), pasted);
        edit.clear();
        // One insert for each character stands for typing. Every character in the table fits into
        // a single QChar, including the Persian and full-width digits.
        for (const QChar key : text)
            edit.insert(key);
        QCOMPARE(value(), typed);
    }
}

void TFilterDialogTest::TypedDatesReachTheViewsAtOnce()
{
    Filter().Load(m_session->config, nullptr);
    int changes = 0;
    // Set after Load, so that loading isn't counted as a change.
    Filter().OnChange = [&] { ++changes; };
    TFormSetViewerFilter dialog(&m_session->form);
    const auto& built = ControlOf<QWidget>(dialog, "Built");
    auto& list = ControlOf<QComboBox>(built);
    const auto type = [&](const QString& text) {
        list.setEditText(text);
        QTest::keyClick(&list, Qt::Key_Return);
    };
    // The keys go to whatever has the focus, so this also checks that the field of Built has it
    // from the start and that typing replaces its old date.
    QTest::keyClicks(dialog.focusWidget(), "04.06.2004");
    QTest::keyClick(dialog.focusWidget(), Qt::Key_Return);
    QCOMPARE(Filter().GetFilter(1).Values, QStringList("20040604"));
    // Ten characters were typed, but only Enter reports a change.
    QCOMPARE(changes, 1);

    // The day comes before the month in each form that doesn't start with the year, so
    // "04/06/2004" is the fourth of June.
    for (const QString& typed : QStringList{"4.6.04", "04/06/2004", "4 Jun 2004", "2004-06-04", "20040604"})
        QCOMPARE(FilterValueToStored(TFilterKind::Date, typed), "20040604");
    QCOMPARE(FilterValueToStored(TFilterKind::Date, "4.6.2004 00:00"), "20040604");
    // A range or a year of five digits gives an empty value, and not the first date that could be
    // read from it.
    for (const QString& typed : QStringList{"4.6.2004 - 7.6.2004", "2004-06-04/07", "4.6.20041"})
        QCOMPARE(FilterValueToStored(TFilterKind::Date, typed), "");

    TScriptedWindows windows;
    // There is no month 13, so a window asks for the date. Closing it brings back the last valid
    // one.
    windows.Answer(&QWidget::close);
    type("31.13.2021");
    QCOMPARE(list.currentText(), "04.06.2004");
    windows.Answer([](QWidget& question) {
        // A date given in that window replaces the wrong text, as if it had been typed.
        ControlOf<QDateTimeEdit>(question).setDate({2021, 2, 28});
        QTest::keyClick(&question, Qt::Key_Return);
    });
    type("31.13.2021");
    QCOMPARE(list.currentText(), "28.02.2021");
    // The lookup list holds the entered dates only, not the 20200101 that init had set as the
    // value.
    QCOMPARE(Filter().GetFilter(1).LookupValues, (QStringList{"20040604", "20210228"}));

    // Built has been active since init, so this click switches it off and gives the next Enter
    // something to do.
    Click(built, "Switch");
    type("04.06.2004");  // Enter switches the filter on, and never off
    type("04.06.2004");
    QCOMPARE(Filter().GetActiveFilterNames(), QStringList("Built"));
    Click(built, "Switch");
    // Sets the text without pressing Enter. Closing the dialog has to count as entering it, so
    // Built is active although it was switched off just before.
    list.setEditText("05.06.2004");
    dialog.close();
    QCOMPARE(Filter().GetActiveFilterNames(), QStringList("Built"));
    // The closed dialog is still a living local object, so its field can go on being used.
    type("04.06.2004");
    QVERIFY(HintOfFilterButton(Filter(), "DE", "Anzeigefilter").contains("04.06.2004"));

    QVERIFY(Filter().HasActiveFilter());
    Click(built, "Clear");  // it stays switched on, and filters nothing
    QVERIFY(!Filter().HasActiveFilter());
    QCOMPARE(HintOfFilterButton(Filter(), "DE", "Anzeigefilter"), "Anzeigefilter");
    // Joining the two lists checks with one comparison that both are empty.
    QCOMPARE(Filter().GetFilter(1).Values + Filter().GetFilter(1).LookupValues, QStringList());
    QCOMPARE(list.count(), 0);
}

void TFilterDialogTest::OffersTheTokensOfAnEnumeration()
{
    TArvConfig& config = m_session->config;
    // Turns Serial into an enumeration over the field U_STATE of the table MAT. The test doesn't
    // call Load after this and relies on the opening of the dialog to pick up the new kind.
    const QString key = keys::FilterSection + "\\Filter0";
    config.WriteAttributeInt(key, "Art", int(TFilterKind::Enumeration));
    config.WriteAttributeInt(key + "\\Filteritems", "Count", 1);
    config.WriteAttribute(key + "\\Filteritems\\Item0", "Tabelle", MAT);
    config.WriteAttribute(key + "\\Filteritems\\Item0", "Von", "U_STATE");
    TArvDbs& dbs = m_session->dbs;
    // The link leads from the field to the enumeration "State", whose token "N" has the German
    // caption "Neu". The list must show the caption, while the filter stores the token.
    dbs.InsertRecord(ENUMLINK, MakeRecord({{ENUMLINK::E_FELD, "MAT.U_STATE"}, {ENUMLINK::E_VALUE, "State"}}));
    const TArvKey token = {{ENUM::E_NAME, "State"}, {ENUM::E_TOKEN, "N"}};
    TArvMultiSprache caption;
    caption.SetText("DE", "Neu");
    // The record has to exist before its caption is written, since the caption is addressed by the
    // record's key.
    dbs.InsertRecord(ENUM, MakeRecord(token));
    dbs.WriteMultiLanguageField(ENUM, token, ENUM::E_TEXT, caption);

    TScriptedWindows windows;
    windows.Answer([](QWidget& dialog) {
        auto& list = ControlOf<QComboBox>(ControlOf<QWidget>(dialog, "Serial"));
        QTest::keyClick(&list, Qt::Key_Down);
        QCOMPARE(list.currentText(), "Neu");
        dialog.close();
    });
    m_session->form.EditDisplayFilter(&Filter());
    QCOMPARE(Filter().GetFilter(0).Values, QStringList("N"));
}

void TFilterDialogTest::EditsAListOfNumbers()
{
    TFormSetViewerFilter dialog(&m_session->form);
    TScriptedWindows windows;
    windows.Answer([](QWidget& values) {
        auto& edit = ControlOf<QLineEdit>(values, "ed_value");
        // The x is not accepted, so the first entry becomes 4711. 815 is entered twice, and a
        // single delete further down must leave none of it.
        for (const QString& typed : QStringList{"47x11", "815", "815", "99"}) {
            QTest::keyClicks(&edit, typed);
            QTest::keyClick(&edit, Qt::Key_Return);
            QCoreApplication::processEvents();
        }
        edit.insert("SN-100");  // pasted
        // Replaces the last entry, 99, by the number in the pasted text, 100.
        Click(values, "Btn_change");
        // Delete goes by the value in the field, so 815 goes and 100 stays. That leaves 4711 and
        // 100.
        edit.setText("815");
        Click(values, "btn_Delete");
        values.close();
    });
    Click(ControlOf<QWidget>(dialog, "Serial"), "EditValues");
    QCOMPARE(Filter().GetFilter(0).Values, (QStringList{"4711", "100"}));
    QCOMPARE(ControlOf<QLineEdit>(ControlOf<QWidget>(dialog, "Serial")).text(), "!!mehrere Werte");
    dialog.close();
    // Reads the stored state again. Entering values was enough to make Serial active, without a
    // click on its switch.
    Filter().Load(m_session->config, nullptr);
    QCOMPARE(Filter().GetActiveFilterNames(), (QStringList{"Serial", "Built"}));  // entered, and not switched

    // A single old value has to be replaced and not extended, whether the new one is confirmed
    // with Enter or the window is just closed. 4711 becomes 815, and no second entry appears.
    for (const bool pressesReturn : {false, true}) {  // for the next machine
        TFormEdFilter numbers(&m_session->form);
        numbers.SetValues("4711", {"4711"}, TFilterKind::Number);
        TFormEdFilter dates(&m_session->form);
        dates.SetValues("04.06.2004", {"20040604"}, TFilterKind::Date);
        for (TFormEdFilter* values : {&numbers, &dates}) {
            values->show();
            // Until the window is active, QApplication::focusWidget() may be null or belong to
            // another window, and the keys would miss the field.
            QVERIFY(QTest::qWaitForWindowActive(values));
            if (values == &numbers)
                QTest::keyClicks(QApplication::focusWidget(), "815");
            else
                ControlOf<TNqDateEdit>(dates, "ed_date").setDate(QDate(2024, 3, 15));
            if (pressesReturn)
                QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
            values->close();  // as Esc does
        }
        QCOMPARE(numbers.GetValues() + dates.GetValues(), QStringList({"815", "20240315"}));
    }
}

void TFilterDialogTest::LoadsOnlyFilesOfDates()
{
    TFormEdFilter dialog(&m_session->form);
    dialog.SetValues("04.06.2004", {"20040604"}, TFilterKind::Date);
    const QString file = m_session->folder.filePath("dates.txt");
    TScriptedWindows windows;

    // The second line has only seven digits. One bad line must reject the whole file, so the valid
    // first line isn't taken over either and the old date stays.
    WriteTextToFile(file, "20200101\r\n2020011\r\n");
    windows.Choose(file);
    windows.Press(ModalOk);
    Click(dialog, "Btn_Load");
    QVERIFY(windows.TakeTexts().value(0).contains("ISO 8601"));
    QCOMPARE(dialog.GetDisplayText(), "04.06.2004");

    // With good lines only, the dates of the file replace the old value and are not added to it.
    WriteTextToFile(file, "20200101\r\n20200102\r\n");
    windows.Choose(file);
    Click(dialog, "Btn_Load");
    QCOMPARE(dialog.GetValues(), (QStringList{"20200101", "20200102"}));
}

ORVANE_TEST(TFilterDialogTest)
#include "filter_dialog_test.moc"
