/*
 * Drives the single and the multiple file edit through dialogs, drops, pasted paths and typing,
 * and checks the paths they hold. The tests share one temporary folder that is filled once at the
 * start and only read afterwards. Dialogs are answered by handlers handed to TScriptedWindows
 * before the call that opens the window. The last tests turn rows into existing files and check
 * how an empty or missing selection is refused.
 */
#include "interface/edits/file_edits.h"

#include "support/scripted_windows.h"
#include "support/test_runner.h"

#include <QDropEvent>
#include <QFileDialog>
#include <QMimeData>
#include <QToolButton>

class TFileEditsTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void BrowsesFromPreparedRequest();
    void ChoosesFolder();
    void TakesDroppedFile();
    void TakesCopiedPaths();
    void RowsFollowTyping();
    void ChoosesFileForClearedRow();
    void ChosenAndDroppedFilesBecomeRows();
    void FindsFilesOfRows_data();
    void FindsFilesOfRows();
    void ValidatesSelection();

private:
    QString Path(const QString& name) const { return m_folder.filePath(name); }

    QTemporaryDir m_folder;
};

namespace {

// Plays a drag and drop of local files. As in a real drag, a target that does not accept the enter
// event gets no drop.
void Drop(QWidget& target, const QStringList& files)
{
    QMimeData data;
    QList<QUrl> urls;
    for (const QString& file : files)
        urls += QUrl::fromLocalFile(file);
    data.setUrls(urls);
    QDragEnterEvent enter({5, 5}, Qt::CopyAction, &data, Qt::LeftButton, Qt::NoModifier);
    QApplication::sendEvent(&target, &enter);
    if (!enter.isAccepted())
        return;
    // Shift with a move allowed makes moving the default action. The target has to change it to a
    // copy, so that the source has no reason to remove its file.
    QDropEvent drop({5, 5}, Qt::CopyAction | Qt::MoveAction, &data, Qt::LeftButton, Qt::ShiftModifier);
    QApplication::sendEvent(&target, &drop);
    QCOMPARE(drop.dropAction(), Qt::CopyAction);
}

// The list includes the empty row at the end, so it is one longer than the number of files set.
// Rows come and go, so fetch it anew after a change.
QList<QLineEdit*> RowsOf(const TNqMultiFileEdit& edit) { return edit.findChildren<QLineEdit*>(); }

}  // namespace

void TFileEditsTest::initTestCase()
{
    for (const char* name : {"Preise.XLS", "Aktion_1.csv", "Aktion_2.csv"})
        QVERIFY(QFile(Path(QString::fromLatin1(name))).open(QIODevice::WriteOnly));
    QVERIFY(QDir(m_folder.path()).mkdir("Archiv"));
}

void TFileEditsTest::BrowsesFromPreparedRequest()
{
    TNqFileNameEdit edit;
    connect(&edit, &TNqFileNameEdit::OnBeforeDialogExecute, &edit, [&] {
        edit.request.folder = m_folder.path();
        edit.request.filter = "Text|*.csv|Excel|*.xls";
        // The index counts name and pattern pairs from zero, so 1 selects Excel with *.xls.
        edit.request.filterIndex = 1;
    });
    TScriptedWindows windows;
    windows.Answer([&](QWidget& window) {
        auto& dialog = dynamic_cast<QFileDialog&>(window);
        QCOMPARE(dialog.directory().path(), m_folder.path());
        QCOMPARE(dialog.selectedNameFilter(), "Excel (*.xls)");
        dialog.selectFile("Preise.XLS");
        // accept() is protected in QFileDialog but public in QDialog; the call through the base
        // class still runs the dialog's own override.
        static_cast<QDialog&>(dialog).accept();
    });
    edit.Browse();
    QCOMPARE(edit.text(), Path("Preise.XLS"));

    // A path already in the field wins over the prepared folder, even though this file does not
    // exist. Closing the dialog must leave the text alone.
    edit.setText(Path("Archiv/alt.csv"));
    windows.Answer([&](QWidget& window) {
        QCOMPARE(dynamic_cast<QFileDialog&>(window).directory().path(), Path("Archiv"));
        window.close();
    });
    edit.Browse();
    QCOMPARE(edit.text(), Path("Archiv/alt.csv"));
}

void TFileEditsTest::ChoosesFolder()
{
    TNqFileNameEdit edit(TFileEditKind::Folder);
    edit.request.folder = m_folder.path();
    TScriptedWindows windows;
    windows.Choose("Archiv");
    edit.Browse();
    QCOMPARE(edit.text(), Path("Archiv"));
}

void TFileEditsTest::TakesDroppedFile()
{
    TNqFileNameEdit edit;
    edit.setText("alt.csv");
    // The folder comes first and has to be passed over in favour of the file. Undo must then bring
    // back the old text, which a plain setText would rule out because it clears the undo history.
    Drop(edit, {Path("Archiv"), Path("Preise.XLS")});
    QCOMPARE(edit.text(), Path("Preise.XLS"));
    QTest::keyClick(&edit, Qt::Key_Z, Qt::ControlModifier);
    QCOMPARE(edit.text(), "alt.csv");
    edit.setReadOnly(true);
    Drop(edit, {Path("Preise.XLS")});
    QCOMPARE(edit.text(), "alt.csv");
}

void TFileEditsTest::TakesCopiedPaths()
{
    // A file URL, a quoted path with a leading space and a bare path must all end as the same
    // plain path, with %20 decoded to a space.
    for (const QString& copied :
         QStringList{"file:///home/anna/Prices%202027.xls", " \"/home/anna/Prices 2027.xls\"",
                     "/home/anna/Prices 2027.xls"}) {
        TNqFileNameEdit edit;
        edit.insert(copied);
        QCOMPARE(edit.text(), "/home/anna/Prices 2027.xls");
    }
}

void TFileEditsTest::RowsFollowTyping()
{
    TNqMultiFileEdit edit;
    edit.show();
    QVERIFY(QTest::qWaitForWindowActive(&edit));
    edit.SetFiles({"a.csv", "b.csv", "c.csv"});
    QCOMPARE(RowsOf(edit).size(), 4);

    QLineEdit* second = RowsOf(edit)[1];
    QLineEdit* third = RowsOf(edit)[2];
    second->setFocus();
    // A cleared row stays as long as it has the focus, since the user may be about to type a new
    // name. It goes some time after the focus moves on, hence the retrying comparison, and the
    // neighbour must keep its focus and cursor.
    second->clear();
    QCoreApplication::processEvents();
    QCOMPARE(RowsOf(edit).size(), 4);
    third->setFocus();
    third->setCursorPosition(1);
    QTRY_COMPARE(RowsOf(edit).size(), 3);
    QCOMPARE(edit.focusWidget(), third);
    QCOMPARE(third->cursorPosition(), 1);

    QTest::keyClick(third, Qt::Key_Tab);
    QTest::keyClicks(edit.focusWidget(), "d.csv");
    QCOMPARE(edit.Files(), QStringList({"a.csv", "c.csv", "d.csv"}));
    QCoreApplication::processEvents();  // shows the new row
    QTest::keyClick(edit.focusWidget(), Qt::Key_Tab);
    QTest::keyClicks(edit.focusWidget(), "e.csv");
    QCOMPARE(edit.Files().last(), "e.csv");
    // Typing into the empty last row adds another one below it: a, c, d and e plus the new empty
    // row make five.
    QCOMPARE(RowsOf(edit).size(), 5);
}

void TFileEditsTest::ChoosesFileForClearedRow()
{
    TNqMultiFileEdit edit;
    edit.show();
    QVERIFY(QTest::qWaitForWindowActive(&edit));
    edit.SetFiles({"a.csv", "b.csv"});
    RowsOf(edit)[0]->setFocus();
    RowsOf(edit)[0]->clear();
    TScriptedWindows windows;
    windows.Answer([&](QWidget& window) {
        // Once the dialog is active, the cleared row has lost the focus. Running the pending
        // events here proves that the row still survives until the chosen file is put into it.
        QTRY_COMPARE(QApplication::activeWindow(), &window);
        QCoreApplication::processEvents();
        window.findChild<QLineEdit*>()->setText(Path("Preise.XLS"));
        static_cast<QDialog&>(dynamic_cast<QFileDialog&>(window)).accept();
    });
    edit.findChild<QToolButton*>()->click();
    QCOMPARE(edit.Files(), QStringList({Path("Preise.XLS"), "b.csv"}));
}

void TFileEditsTest::ChosenAndDroppedFilesBecomeRows()
{
    TNqMultiFileEdit edit;
    edit.request.folder = m_folder.path();
    edit.SetFiles({"a.csv", "b.csv"});
    TScriptedWindows windows;
    windows.Answer([&](QWidget& window) {
        auto& dialog = dynamic_cast<QFileDialog&>(window);
        dialog.findChild<QLineEdit*>()->setText("\"Aktion_1.csv\" \"Aktion_2.csv\"");
        static_cast<QDialog&>(dialog).accept();
    });
    edit.findChild<QToolButton*>()->click();
    Drop(*edit.viewport(), {Path("Preise.XLS")});
    // The first chosen file replaces a.csv, whose button was clicked, and the second goes in right
    // behind it. The dropped file is added after b.csv.
    QCOMPARE(edit.Files(),
             QStringList({Path("Aktion_1.csv"), Path("Aktion_2.csv"), "b.csv", Path("Preise.XLS")}));
}

void TFileEditsTest::FindsFilesOfRows_data()
{
    QTest::addColumn<QStringList>("names");
    QTest::addColumn<QStringList>("found");
    QTest::addColumn<int>("firstMissing");
    QTest::addColumn<bool>("hasOtherThanSheets");
    QTest::newRow("none") << QStringList() << QStringList() << -1 << false;
    QTest::newRow("other letter case")
        << QStringList("preise.xls") << QStringList("Preise.XLS") << -1 << false;
    // The pattern matches both csv files despite the lower case, and these make the last column
    // true.
    QTest::newRow("wildcard") << QStringList{"aktion_?.*", "Preise.XLS"}
                              << QStringList{"Aktion_1.csv", "Aktion_2.csv", "Preise.XLS"} << -1 << true;
    // Index 1 is the pattern that matches nothing. The folder Archiv is not found as a file
    // either, and the last column stays false because Preise.XLS is the only file found.
    QTest::newRow("missing") << QStringList{"Preise.XLS", "Neu_*.csv", "Archiv", "x.csv"}
                             << QStringList("Preise.XLS") << 1 << false;
}

void TFileEditsTest::FindsFilesOfRows()
{
    QFETCH(QStringList, names);
    QFETCH(QStringList, found);
    const QString folder = m_folder.path() + '/';
    TNqMultiFileEdit edit;
    // Replacing the empty match at the start of each string puts the folder in front of each name.
    edit.SetFiles(names.replaceInStrings(QRegularExpression("^"), folder));
    QCOMPARE(edit.ExpandFiles(), found.replaceInStrings(QRegularExpression("^"), folder));
    QTEST(edit.FirstMissingFileIndex(), "firstMissing");
    QTEST(edit.HasNonSpreadsheetFile(), "hasOtherThanSheets");
}

void TFileEditsTest::ValidatesSelection()
{
    TNqMultiFileEdit edit;
    TScriptedWindows windows;
    // An empty selection passes when no file is required. The texts compared below show that this
    // call opened no message.
    QVERIFY(ValidateFileSelection(edit, false));
    windows.Press(ModalOk);
    QVERIFY(!ValidateFileSelection(edit, true));

    edit.SetFiles({Path("Preise.XLS"), "/x/a.csv", "/x/b.csv"});
    windows.Press(ModalOk);
    QVERIFY(!ValidateFileSelection(edit, true));
    QCOMPARE(windows.TakeTexts(), QStringList({"!!Bitte wählen Sie mindestens eine Datei aus!",
                                               "!!Datei nicht gefunden:\n\n/x/a.csv\n/x/b.csv"}));
    // The first missing row gets the focus with its whole text selected, ready to be typed over.
    QCOMPARE(qobject_cast<QLineEdit*>(edit.focusWidget())->selectedText(), "/x/a.csv");

    QStringList log;
    // With a callback the messages go there line by line, so no key press is scripted. The heading
    // arrives as kind 2 and highlighted, each path as kind 0 and plain.
    QVERIFY(!ValidateFileSelection(edit, true, [&](const QString& text, int kind, bool isHighlighted) {
        log += QString("%1 %2 %3").arg(kind).arg(isHighlighted).arg(text);
    }));
    QCOMPARE(log, QStringList({"2 1 !!Datei nicht gefunden:", "0 0 /x/a.csv", "0 0 /x/b.csv"}));

    edit.SetFiles({Path("Preise.XLS")});
    QVERIFY(ValidateFileSelection(edit, true));
}

ORVANE_TEST(TFileEditsTest)
#include "file_edits_test.moc"
