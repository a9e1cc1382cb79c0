/*
 * Drives the record dialog with key and mouse events and then compares the database with what was
 * typed. TEditing prepares the columns and the part P1; its Run hands a script of user actions to
 * the scripted windows and then opens the dialog, which carries the script out. Whether Run
 * returns true tells if the dialog was accepted. Answers to message boxes have to be queued before
 * the key or click that raises the box. The helpers find controls by field name, so the names of
 * fields and controls have to agree.
 */
#include "database/records/part_records.h"
#include "editing/edit_helpers.h"
#include "editing/editor_panel.h"
#include "editing/record_dialog.h"
#include "every_field.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"

#include <QtWidgets>

class TRecordDialogTest : public QObject
{
    Q_OBJECT

private slots:
    void SavesWhatWasTyped_data();
    void SavesWhatWasTyped();
    void TakesTheMouse();
    void KeepsWhatItCannotShow();
    void RefusesAndPointsAtTheField_data();
    void RefusesAndPointsAtTheField();
    void RefusesAnUnfinishedPrice();
    void TakesNoAndZeroForMandatoryFields();
    void LosesNothingWhenSavingFails();
    void AsksBeforeEscDropsSeveralValues();
    void OutlastsAClosedDatabase();
    void AddsOneAfterTheOther();
    void ShowsOneTextInTwoLanguages();
    void ScrollsWhenTheScreenIsFull();
};

namespace {

// Fixture for one editing session. The database, the form, the part's key and Stored() come from
// the base. A test changes columns, options or record first and then calls Run or Change, more
// than once if it wants to see the dialog opened again.
struct TEditing : TEveryField
{
    explicit TEditing(const QString& decimalMark = ",") : TEveryField(decimalMark)
    {
        // Of these columns, the hidden M_VER, MAT.GONE and KATALOG.K_POS get no control. The other
        // eight make up the tab order from M_MATNR to U_NOTE, and focusIndex counts just these, so
        // M_MATNR is 0 and U_NOTE is 7.
        columns.AddFeld(TEditFeld({.key = "MAT.M_VER", .isVisible = false}));
        for (const QString& key :
             QStringList{"MAT.M_MATNR", "MAT.GONE", "KATALOG.K_POS", "MAT.M_TEXTNR", "MAT.U_TEXT",
                         "MAT.U_PRICE", "MAT.U_FLAG", "MAT.U_STATE", "MAT.U_SIGNS", "MAT.U_NOTE"})
            columns.AddFeld(TEditFeld({.key = key}));
        record.Load(dbs, {"P1", ""});
    }

    // Gives a reference into columns, so a test can set flags such as isMandatory in place. That
    // has to happen before Run, and the field must be among the columns added in the constructor.
    TEditFeld& Column(const QString& field) { return columns.GetField(columns.IndexOfKey("MAT." + field)); }

    // The user acts when the dialog is there; the answers to its boxes are given from within.
    bool Run(TRecordEditMode mode, const TScriptedWindows::TAnswer& user)
    {
        // A failing QVERIFY leaves just this lambda, not the test. The last one demands that the
        // script has closed the dialog itself, by accepting or by Esc.
        windows.Answer([&](QWidget& dialog) {
            // Key presses go to the dialog's focus widget, which is dependable only once the
            // window is active.
            QVERIFY(QTest::qWaitForWindowActive(&dialog));
            user(dialog);
            QVERIFY(!dialog.isVisible());
        });
        // Captures mode by reference, so the function must not be called after Run has returned;
        // the next Run replaces it. Both ways of inserting pass true as the last argument, and
        // only Change passes false.
        options.save = [&](TFormDatensatzRecordEdit&, TArvDatenSatz& dataSet) {
            return SaveDataSetWithErrorReport(dbs, dataSet, mode != TRecordEditMode::Change);
        };
        return ShowRecordEditDialog(
            form, [] { return std::make_unique<TMaterial>(); }, record, options, mode);
    }

    bool Change(const TScriptedWindows::TAnswer& user) { return Run(TRecordEditMode::Change, user); }

    TEditFelder columns;
    TRecordDialogOptions options = {.columns = &columns};
    TMaterial record;
    TScriptedWindows windows;
};

void Press(QWidget& dialog, Qt::Key key) { QTest::keyClick(dialog.focusWidget(), key); }

void TypeInto(QWidget& dialog, const QString& field, const QString& text)
{
    // Selecting the old content lets the first key replace it. An empty text sends no key that
    // could do so, hence the extra Delete.
    ControlOf<QWidget>(dialog, field).setFocus();
    QTest::keySequence(dialog.focusWidget(), QKeySequence::SelectAll);
    if (text.isEmpty())
        Press(dialog, Qt::Key_Delete);
    QTest::keyClicks(dialog.focusWidget(), text);
}

// A hidden label counts as no error, whatever text it still holds, so comparing with "" means that
// the user sees none.
QString ErrorAt(const QWidget& dialog, const QString& field)
{
    const auto& label = ControlOf<QLabel>(dialog, field + "_Error");
    return label.isVisible() ? label.text() : QString();
}

}  // namespace

void TRecordDialogTest::SavesWhatWasTyped_data()
{
    QTest::addColumn<QString>("mark");
    QTest::addColumn<QString>("price");
    QTest::newRow("German") << ","
                            << "1.234,5";
    QTest::newRow("English") << "."
                             << "1,234.5";
    // A point with one digit behind it can't part thousands, so 1234.5 is read as a decimal number
    // although the user's mark is the comma. The three rows have to end in the same stored value.
    QTest::newRow("the other mark") << ","
                                    << "1234.5";
}

void TRecordDialogTest::SavesWhatWasTyped()
{
    QFETCH(QString, mark);
    QFETCH(QString, price);
    TEditing editing(mark);
    QVERIFY(editing.Change([&](QWidget& dialog) {
        // One entry for each control in tab order. The 7 for the price is typed over below, the
        // blank ticks U_FLAG, and B picks the list entry that is stored as ORDER.
        for (const QString& keys : QStringList{"P1", "Achse", "a&b", "7", " ", "B", "x,y", "note"}) {
            QTest::keyClicks(dialog.focusWidget(), keys);
            Press(dialog, Qt::Key_Tab);
        }
        // Eight tabs from the first field lead to a button, which shows that the columns without a
        // control take no tab stop.
        QVERIFY(qobject_cast<QPushButton*>(dialog.focusWidget()));
        TypeInto(dialog, "U_PRICE", price);
        Press(dialog, Qt::Key_Return);  // while it is still being typed
    }));
    QStringList stored;
    for (const QString& field : QStringList{"U_TEXT", "U_PRICE", "U_FLAG", "U_STATE", "U_SIGNS", "U_NOTE"})
        stored += editing.Stored(field);
    // The database gets the price with a point whichever mark was typed: 1.234,5 and 1,234.5 both
    // become 1234.5.
    QCOMPARE(stored, QStringList({"a&b", "1234.5", "1", "ORDER", "x,y", "note"}));
    QCOMPARE(editing.dbs.GetMaterialText("DE", {"P1", ""}), "Achse");
    // Just the German text was edited, so the English one of the same part has to stay.
    QCOMPARE(editing.dbs.GetMaterialText("EN", {"P1", ""}), "Shaft");
    QVERIFY(!editing.record.IsModified());

    QVERIFY(!editing.Change([&](QWidget& dialog) {
        // Opened again, the stored 1234.5 is shown with two decimals, the user's mark and no mark
        // for thousands, as in 1234,50.
        QCOMPARE(ControlOf<QLineEdit>(dialog, "U_PRICE").text(), "1234" + mark + "50");
        TypeInto(dialog, "U_TEXT", "dropped");
        // One changed value is dropped without a question. Change returns false then, and the
        // record keeps what was saved before.
        Press(dialog, Qt::Key_Escape);
    }));
    QCOMPARE(editing.record.GetValue(MAT, "U_TEXT"), "a&b");
}

void TRecordDialogTest::TakesTheMouse()
{
    TEditing editing;
    QVERIFY(editing.Change([&](QWidget& dialog) {
        auto& flag = ControlOf<QCheckBox>(dialog, "U_FLAG");
        // Aims near the top edge instead of the middle, so the box has to react at its rim as
        // well.
        QTest::mouseClick(&flag, Qt::LeftButton, {}, {flag.height() - 2, 1});

        auto& list = ControlOf<QComboBox>(dialog, "U_STATE");
        QTest::mouseClick(&list, Qt::LeftButton);
        QTest::qWait(QApplication::doubleClickInterval() + 50);  // an earlier click belongs to the opening
        QTest::mouseClick(list.view()->viewport(), Qt::LeftButton, {},
                          list.view()->visualRect(list.model()->index(1, 0)).center());
        // With the focus elsewhere, a turn of the wheel over the list must not change it. The
        // check for STOCK at the end would notice, as the event goes straight to the list.
        flag.setFocus();
        QWheelEvent passing({}, {}, {}, {0, -120}, Qt::NoButton, {}, Qt::NoScrollPhase, false);
        QApplication::sendEvent(&list, &passing);

        // Has to be queued before the click on the button in U_NOTE, because that click opens the
        // window which this answer fills in and closes.
        editing.windows.Answer([](QWidget& window) {
            ControlOf<QPlainTextEdit>(window).setPlainText("one\ntwo");
            static_cast<TNqForm&>(window).SetModalResult(ModalOk);
        });
        QTest::mouseClick(&ControlOf<QToolButton>(ControlOf<QWidget>(dialog, "U_NOTE")), Qt::LeftButton);
        TypeInto(dialog, "U_PRICE", "-0,5");
        QTest::mouseClick(&ControlOf<QPushButton>(dialog, "btnOk"), Qt::LeftButton);
    }));
    QCOMPARE(editing.Stored("U_FLAG"), "1");
    QCOMPARE(editing.Stored("U_STATE"), "STOCK");
    // Line breaks typed as \n reach the database as \r\n.
    QCOMPARE(editing.Stored("U_NOTE"), "one\r\ntwo");
    QCOMPARE(editing.Stored("U_PRICE"), "-0.5");
}

void TRecordDialogTest::KeepsWhatItCannotShow()
{
    TEditing editing;
    // A state that the list doesn't know, a price that is no number and a line break in a one-line
    // field. Accepting the dialog untouched must write none of them back in another form.
    const TArvKey odd = {{"U_STATE", "RETIRED"}, {"U_PRICE", "on request"}, {"U_NOTE", "a\nb"}};
    editing.dbs.UpdateRecord(MAT, editing.part, MakeRecord(odd));
    // The fixture loaded the record before the update above, so it has to be read again to hold
    // the odd values.
    editing.record.Load(editing.dbs, {"P1", ""});
    QVERIFY(editing.Change([](QWidget& dialog) { Press(dialog, Qt::Key_Return); }));
    for (const auto& [field, value] : odd)
        QCOMPARE(editing.Stored(field), value);
}

void TRecordDialogTest::RefusesAndPointsAtTheField_data()
{
    QTest::addColumn<QString>("field");
    QTest::addColumn<QString>("typed");
    // The button pressed in the message box. ModalOk just confirms the message, while ModalNo
    // declines to have the text cut.
    QTest::addColumn<TModalResult>("answer");
    QTest::addColumn<QString>("message");
    QTest::addColumn<QString>("error");
    QTest::newRow("key") << "M_MATNR"
                         << "" << ModalOk << "Primärschlüssel"
                         << "ausfüllen";
    // Blanks alone count as an empty field.
    QTest::newRow("mandatory") << "U_TEXT"
                               << "  " << ModalOk << "Mussfelder"
                               << "ausfüllen";
    // Ten characters are two more than the field takes, as the error text says.
    QTest::newRow("too long") << "U_TEXT"
                              << "0123456789" << ModalNo << "U_TEXT"
                              << "Um 2 Zeichen";
}

void TRecordDialogTest::RefusesAndPointsAtTheField()
{
    QFETCH(QString, field);
    QFETCH(QString, typed);
    QFETCH(TModalResult, answer);
    QFETCH(QString, message);
    QFETCH(QString, error);
    TEditing editing;
    editing.Column("U_TEXT").isMandatory = true;
    QVERIFY(editing.Change([&](QWidget& dialog) {
        TypeInto(dialog, field, typed);
        // Moves the focus away first. Otherwise the check below couldn't tell whether the dialog
        // led the user back to the refused field.
        ControlOf<QWidget>(dialog, "U_FLAG").setFocus();
        editing.windows.Press(answer);
        Press(dialog, Qt::Key_Return);
        QVERIFY(editing.windows.TakeTexts().value(0).contains(message));
        QVERIFY(ErrorAt(dialog, field).contains(error));
        QCOMPARE(dialog.focusWidget()->objectName(), field);

        // Typing clears the error at once. P1 suits every row: it is the part's own key and also a
        // text that is short enough.
        TypeInto(dialog, field, "P1");
        QCOMPARE(ErrorAt(dialog, field), "");
        TypeInto(dialog, "U_TEXT", "0123456789");
        // This time the cut is accepted, so 0123456789 is stored as its first eight characters,
        // 01234567.
        editing.windows.Press(ModalYes);
        Press(dialog, Qt::Key_Return);
    }));
    QCOMPARE(editing.Stored("U_TEXT"), "01234567");
}

void TRecordDialogTest::RefusesAnUnfinishedPrice()
{
    TEditing editing;
    QVERIFY(editing.Change([&](QWidget& dialog) {
        // The first has a last group of one digit after a group of three, the second no digit.
        // Both may stand while typing goes on and are refused once the field is left.
        for (const QString& typed : QStringList{"1.234.5", "-"}) {
            TypeInto(dialog, "U_PRICE", typed);
            QCOMPARE(ErrorAt(dialog, "U_PRICE"), "");  // not while it is being typed
            ControlOf<QWidget>(dialog, "btnOk").setFocus();
            Click(dialog, "btnOk");
            QVERIFY(dialog.isVisible());
            QVERIFY(ErrorAt(dialog, "U_PRICE").endsWith(typed));
            QCOMPARE(dialog.focusWidget()->objectName(), "U_PRICE");
        }
        // With full groups of three, the points part thousands: 1.234.567 is stored as 1234567.
        TypeInto(dialog, "U_PRICE", "1.234.567");
        Press(dialog, Qt::Key_Return);
    }));
    QCOMPARE(editing.Stored("U_PRICE"), "1234567");
}

void TRecordDialogTest::TakesNoAndZeroForMandatoryFields()
{
    TEditing editing;
    // An unticked box and a price of zero count as filled in, unlike an empty text, so Return
    // saves without a message.
    editing.Column("U_FLAG").isMandatory = editing.Column("U_PRICE").isMandatory = true;
    QVERIFY(editing.Change([](QWidget& dialog) { Press(dialog, Qt::Key_Return); }));
    QCOMPARE(editing.Stored("U_FLAG") + " " + editing.Stored("U_PRICE"), "0 0.00");
}

void TRecordDialogTest::OutlastsAClosedDatabase()
{
    TEditing editing;
    QVERIFY(editing.Change([&](QWidget& dialog) {
        // While the connection is down, typing has to work with what the dialog already holds. It
        // is back before Return, since saving needs the database.
        editing.dbs.SetConnected(false);
        TypeInto(dialog, "U_TEXT", "kept");
        editing.dbs.SetConnected(true);
        Press(dialog, Qt::Key_Return);
    }));
    QCOMPARE(editing.Stored("U_TEXT"), "kept");
}

void TRecordDialogTest::LosesNothingWhenSavingFails()
{
    // Declared before the fixture, so it exists before the database object and is destroyed after
    // it.
    TEngineSpy engine;
    TEditing editing;
    // Occupies the number 4711 with an empty version, the same key that P1 would get by the first
    // renaming.
    editing.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, "4711"}, {MAT::M_VER, ""}}));
    QVERIFY(editing.Change([&](QWidget& dialog) {
        TypeInto(dialog, "M_TEXTNR", "Achse");
        for (const QString& number : QStringList{"4711", "P2"}) {  // taken; free, but the commit fails
            // For 4711 the engine works and the key itself is refused. For P2 the key is free, but
            // the commit fails after the data was written.
            engine.failing = number == "P2" ? "Commit" : QString();
            TypeInto(dialog, "M_MATNR", number);
            editing.windows.Press(ModalOk);
            Press(dialog, Qt::Key_Return);
            QVERIFY(dialog.isVisible());
        }
        engine.failing.clear();
        // The new text was typed before both attempts, yet the old one still stands: a failed save
        // leaves no half of the change behind.
        QCOMPARE(editing.dbs.GetMaterialText("DE", {"P1", ""}), "Welle");
        // Nothing is typed again here. The dialog has kept number and text, so the third attempt
        // saves both and P1 becomes P2.
        Press(dialog, Qt::Key_Return);
    }));
    QCOMPARE(editing.dbs.GetMaterialText("DE", {"P2", ""}), "Achse");
    QVERIFY(!editing.dbs.RecordExists(MAT, editing.part));
}

void TRecordDialogTest::AsksBeforeEscDropsSeveralValues()
{
    TEditing editing;
    QVERIFY(!editing.Change([&](QWidget& dialog) {
        TypeInto(dialog, "U_TEXT", "typed");
        TypeInto(dialog, "M_TEXTNR", "Achse");
        // Two values differ, so Esc asks first. Answering ModalOk leaves the dialog open.
        editing.windows.Press(ModalOk);
        Press(dialog, Qt::Key_Escape);
        QVERIFY(dialog.isVisible());
        // The count is of values that differ from the loaded ones, not of fields touched.
        // Afterwards just U_TEXT differs, and Esc closes without a question.
        TypeInto(dialog, "M_TEXTNR", "Welle");  // as it was: one value is soon typed again
        Press(dialog, Qt::Key_Escape);
    }));
}

void TRecordDialogTest::AddsOneAfterTheOther()
{
    TEditing editing;
    editing.record.InitEmpty(editing.dbs);
    editing.record.SetValue(MAT, "U_STATE", "STOCK");
    editing.Column("U_PRICE").ReadOnly = true;
    // Supplies the number of the second record, so that it can be saved without typing.
    editing.options.prepareNext = [](TArvDatenSatz& next) { next.SetValue(MAT, MAT::M_MATNR, "N2"); };
    QVERIFY(editing.Run(TRecordEditMode::InsertSeveral, [&](QWidget& dialog) {
        QCOMPARE(ControlOf<QLabel>(dialog).text(), "!!Material anlegen");
        TypeInto(dialog, "M_MATNR", "N1");
        TypeInto(dialog, "M_TEXTNR", "Erstes");
        QTest::keyClicks(&ControlOf<QWidget>(dialog, "U_STATE"), "B");
        // In this mode Return saves N1 and stays for the next record with the focus back on the
        // first field, while btnOk below saves N2 and closes.
        Press(dialog, Qt::Key_Return);
        QCOMPARE(dialog.focusWidget()->objectName(), "M_MATNR");
        QVERIFY(!ControlOf<QWidget>(dialog, "U_PRICE").isEnabled());
        Click(dialog, "btnOk");
    }));
    const TArvRecords added = editing.dbs.ReadRecordsLike(MAT, {{MAT::M_MATNR, "N*"}});
    // N1 got ORDER by typing B. N2 shows the preset STOCK again, so a new record starts from the
    // prepared one and not from the values typed last; its text is empty for the same reason.
    QCOMPARE(ColumnOf(added, "U_STATE"), "ORDER STOCK");
    QCOMPARE(editing.dbs.GetMaterialText("DE", {"N1", ""}), "Erstes");
    QCOMPARE(editing.dbs.GetMaterialText("DE", {"N2", ""}), "");
}

void TRecordDialogTest::ShowsOneTextInTwoLanguages()
{
    TEditing editing;
    TEditFeld english({.key = "MAT.M_TEXTNR", .language = "EN"});
    // Ties the column to English. The plain M_TEXTNR column beside it goes on editing the German
    // text.
    english.UseCurrentLanguage = false;
    editing.columns.AddFeld(english);
    // The eight controls of the fixture are 0 to 7, so 8 is the English column. It is reached
    // through the focus because both columns name the same field.
    editing.options.focusIndex = 8;
    QVERIFY(editing.Change([&](QWidget& dialog) {
        QTest::keyClicks(dialog.focusWidget(), "Axle");
        TypeInto(dialog, "M_TEXTNR", "Achse");
        Press(dialog, Qt::Key_Return);
    }));
    QCOMPARE(editing.dbs.GetMaterialText("DE", {"P1", ""}) + editing.dbs.GetMaterialText("EN", {"P1", ""}),
             "AchseAxle");
}

void TRecordDialogTest::ScrollsWhenTheScreenIsFull()
{
    TEditing editing;
    for (int i = 0; i < 60; ++i)
        editing.columns.AddFeld(TEditFeld({.key = "MAT.U_TEXT"}));
    // Far down among the 68 controls, so the dialog has to scroll by itself when it opens.
    editing.options.focusIndex = 60;
    editing.Change([&](QWidget& dialog) {
        QVERIFY(dialog.height() < dialog.screen()->availableGeometry().height());
        // The visible region equals the whole rectangle only if the focused control isn't cut off
        // at an edge of the scrolled area.
        QCOMPARE(dialog.focusWidget()->visibleRegion(), dialog.focusWidget()->rect());
        Press(dialog, Qt::Key_Escape);
    });
}

ORVANE_TEST(TRecordDialogTest)
#include "record_dialog_test.moc"
