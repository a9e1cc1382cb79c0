/*
 * Checks TNqSprachEdit, which holds a text for each language in a TArvMultiSprache and shows one
 * of them at a time. A test puts texts in by AssignValue or StoreLanguageText, sends keys to the
 * inner control that has the focus, and reads the result by language code. Up and Down change the
 * language shown, and typing goes to that language alone. The editor type decides which inner
 * control is used, so several tests run with more than one.
 */
#include "interface/edits/multi_language_edit.h"

#include "support/scripted_windows.h"
#include "support/test_runner.h"

#include <QClipboard>
#include <QComboBox>
#include <QFileDialog>
#include <QLineEdit>
#include <QToolButton>
#include <QVBoxLayout>

using enum TNqSprachEditorType;

class TMultiLanguageEditTest : public QObject
{
    Q_OBJECT

private slots:
    void EditsLanguageShown();
    void KeepsLineEnds_data();
    void KeepsLineEnds();
    void ChoosesLanguageFromList();
    void RefusesTextWithoutLanguage();
    void TakesFileFromDialog();
    void KeepsToMaximumLength_data();
    void KeepsToMaximumLength();
    void DropsCharactersOfNoFileName_data();
    void DropsCharactersOfNoFileName();
};

namespace {

TArvMultiSprache SealTexts()
{
    TArvMultiSprache value;
    value.SetText("DE", "Dichtung");
    value.SetText("EN", "Seal");
    return value;
}

// The control that has the focus when the edit has it.
QWidget* Editor(const TNqSprachEdit& edit) { return edit.focusProxy(); }

}  // namespace

void TMultiLanguageEditTest::EditsLanguageShown()
{
    TNqSprachEdit edit;
    edit.AssignValue(SealTexts());
    const QSignalSpy changes(&edit, &TNqSprachEdit::OnChange);
    // German is the first language, so Up has nowhere to go and "en" is added to Dichtung.
    QTest::keyClick(Editor(edit), Qt::Key_Up);
    QTest::keyClicks(Editor(edit), "en");
    QTest::keyClick(Editor(edit), Qt::Key_Down);
    QCOMPARE(edit.GetLanguageCode(), "EN");
    // One signal for each typed letter and none for the change of language.
    QCOMPARE(changes.size(), 2);

    QTest::keyClick(Editor(edit), Qt::Key_Z, Qt::ControlModifier);  // must not bring the German text
    QTest::keyClicks(Editor(edit), "s");
    // English is the last language, so Down stays there.
    QTest::keyClick(Editor(edit), Qt::Key_Down);
    QCOMPARE(edit.GetLanguageText("de"), "Dichtungen");
    QCOMPARE(edit.GetLanguageText("EN"), "Seals");

    // The new control has to start with the language and text of the old one.
    edit.SetEditorType(MemoCtrl);
    QCOMPARE(qobject_cast<QLineEdit*>(Editor(edit))->text(), "Seals");
}

void TMultiLanguageEditTest::KeepsLineEnds_data()
{
    QTest::addColumn<TNqSprachEditorType>("type");
    QTest::addColumn<bool>("isMultiLine");
    QTest::newRow("one line") << EditCtrl << false;
    QTest::newRow("several lines") << EditCtrl << true;
    QTest::newRow("with window") << MemoCtrl << true;
}

void TMultiLanguageEditTest::KeepsLineEnds()
{
    QFETCH(const TNqSprachEditorType, type);
    QFETCH(const bool, isMultiLine);
    TNqSprachEdit edit(type);
    edit.SetMultiLine(isMultiLine);
    // Both the CR LF and the no-break space U+00A0 must come back unchanged, whichever control
    // shows them.
    edit.StoreLanguageText("DE", "Ring\r\n45\u00a0× 62");
    QTest::keyClick(Editor(edit), Qt::Key_End, Qt::ControlModifier);
    QTest::keyClicks(Editor(edit), " mm");
    QCOMPARE(edit.GetLanguageText("DE"), "Ring\r\n45\u00a0× 62 mm");
    // Ten steps left from the end put the cursor right after the line end. One Backspace then has
    // to remove CR and LF together.
    for (int i = 0; i < QString("45 × 62 mm").size(); ++i)
        QTest::keyClick(Editor(edit), Qt::Key_Left);
    QTest::keyClick(Editor(edit), Qt::Key_Backspace);
    QCOMPARE(edit.GetLanguageText("DE"), "Ring45\u00a0× 62 mm");
}

void TMultiLanguageEditTest::ChoosesLanguageFromList()
{
    QWidget window;
    auto* edit = new TNqSprachEdit;
    (new QVBoxLayout(&window))->addWidget(edit);
    edit->AssignValue(SealTexts());
    window.show();
    QVERIFY(QTest::qWaitForWindowActive(&window));
    edit->setFocus();
    QTest::keyClicks(Editor(*edit), "en");
    QTest::keyClick(Editor(*edit), Qt::Key_F4);

    const auto* box = edit->findChild<QComboBox*>();
    const QAbstractItemModel& rows = *box->model();
    // The second column shows each language's text, including what was typed just before.
    QCOMPARE(rows.index(0, 1).data(), "Dichtungen");
    QTest::keyClick(box->view(), Qt::Key_Down);
    QTest::keyClick(box->view(), Qt::Key_Return);
    QCOMPARE(edit->GetLanguageCode(), "EN");
    QCOMPARE(QApplication::focusWidget(), Editor(*edit));
}

void TMultiLanguageEditTest::RefusesTextWithoutLanguage()
{
    TNqSprachEdit edit;
    // Without a language there is nowhere to store the x, and typing must not create one.
    QTest::keyClicks(Editor(edit), "x");
    QVERIFY(edit.Value().GetLanguages().isEmpty());

    edit.AssignValue(SealTexts());
    // The value has no French text, so input is dropped until Down leads back to the first
    // language, German.
    edit.SelectLanguage("fr");
    QVERIFY(!edit.HasCurrentLanguage());
    QTest::keyClicks(Editor(edit), "x");
    QVERIFY(!edit.Value().HasLanguage("FR"));
    QTest::keyClick(Editor(edit), Qt::Key_Down);
    QCOMPARE(edit.GetLanguageCode(), "DE");

    edit.SetReadOnly(true);
    QTest::keyClicks(Editor(edit), "x");
    QVERIFY(edit.Value().IsEqual(SealTexts()));

    edit.SetReadOnly(false);
    TArvMultiSprache english;
    english.SetText("EN", "Ring");
    // Without German, the edit shows the language there is, and the s goes to Ring.
    edit.AssignValue(english);
    QTest::keyClicks(Editor(edit), "s");
    QCOMPARE(edit.GetLanguageText("EN"), "Rings");
}

void TMultiLanguageEditTest::TakesFileFromDialog()
{
    const QTemporaryDir folder;
    const QString drawing = folder.filePath("Ausleger.svg");
    // The dialog can only choose a file that exists.
    QFile(drawing).open(QIODevice::WriteOnly);
    TNqSprachEdit edit(FileEditCtrl);
    // Even an empty text gives the value a language, which the chosen path needs.
    edit.StoreLanguageText("DE", "");
    QVERIFY(edit.Value().isFile);
    edit.request.folder = folder.path();
    TScriptedWindows windows;
    windows.Choose("Ausleger.svg");
    edit.findChild<QToolButton*>()->click();
    QCOMPARE(edit.GetLanguageText("DE"), drawing);

    windows.Answer([&](QWidget& window) {
        // The value is emptied while the dialog is open. The chosen file then has no language to
        // go to and must not bring one back.
        edit.AssignValue({});
        // accept is protected in QFileDialog but public in QDialog. The call is virtual, so
        // QFileDialog's own version still runs.
        static_cast<QDialog&>(dynamic_cast<QFileDialog&>(window)).accept();
    });
    edit.findChild<QToolButton*>()->click();
    QVERIFY(edit.Value().IsEmpty());
}

void TMultiLanguageEditTest::KeepsToMaximumLength_data()
{
    QTest::addColumn<bool>("isMultiLine");
    QTest::newRow("one line") << false;
    QTest::newRow("several lines") << true;
}

void TMultiLanguageEditTest::KeepsToMaximumLength()
{
    QFETCH(const bool, isMultiLine);
    TNqSprachEdit edit;
    edit.SetMultiLine(isMultiLine);
    // Dichtung already has eight characters. It isn't cut, but takes no more, while deleting still
    // works.
    edit.SetMaxLength(6);
    edit.AssignValue(SealTexts());
    QTest::keyClick(Editor(edit), Qt::Key_Home);
    QTest::keyClicks(Editor(edit), "X");
    QCOMPARE(edit.GetLanguageText("DE"), "Dichtung");
    QTest::keyClick(Editor(edit), Qt::Key_Delete);
    QCOMPARE(edit.GetLanguageText("DE"), "ichtung");

    edit.SelectLanguage("EN");
    QTest::keyClick(Editor(edit), Qt::Key_Home);
    // Seal has room for two more characters, so "An" fits, and the blank and the a are refused.
    QTest::keyClicks(Editor(edit), "An a");
    QCOMPARE(edit.GetLanguageText("EN"), "AnSeal");
}

void TMultiLanguageEditTest::DropsCharactersOfNoFileName_data()
{
    QTest::addColumn<TNqSprachEditorType>("type");
    QTest::addColumn<QString>("kept");
    // A plain name loses the colon, backslash and slash, which a path to a file or folder keeps.
    // The characters ?, *, ä and the quotation mark go in all three cases.
    QTest::newRow("name") << EditCtrl << "CDaten01-a";
    QTest::newRow("file") << FileEditCtrl << "C:\\Daten/01-a";
    QTest::newRow("folder") << DirEditCtrl << "C:\\Daten/01-a";
}

void TMultiLanguageEditTest::DropsCharactersOfNoFileName()
{
    QFETCH(const TNqSprachEditorType, type);
    TNqSprachEdit edit(type);
    edit.SetUseFilenameChar(true);
    edit.StoreLanguageText("DE", "");
    QGuiApplication::clipboard()->setText("C:\\Da?ten/01-*ä\"a");
    QTest::keyClick(Editor(edit), Qt::Key_V, Qt::ControlModifier);
    QTEST(edit.GetLanguageText("DE"), "kept");
}

ORVANE_TEST(TMultiLanguageEditTest)
#include "multi_language_edit_test.moc"
