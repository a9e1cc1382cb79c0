/*
 * Checks the small helpers for cursors, properties, edits and save dialogs against real Qt
 * objects. The tests share no state with each other. Much of the checking is about input that must
 * have no effect, such as null objects, unknown names and values of the wrong type.
 */
#include "interface/forms/form_utilities.h"

#include "interface/style/title_bar.h"
#include "support/test_runner.h"

#include <QCheckBox>
#include <QFileDialog>
#include <QLineEdit>
#include <QSpinBox>

class TFormUtilitiesTest : public QObject
{
    Q_OBJECT

private slots:
    void RestoresCursor();
    void SetsPropertiesByName();
    void FiltersAroundCaret();
    void MakesFolderToSaveIn();
};

void TFormUtilitiesTest::RestoresCursor()
{
    {
        // Both cursors are undone at the end of the block, the inner one first. If either stayed
        // on Qt's stack, overrideCursor() would not be null below.
        const auto outer = CreateWaitCursor();
        const auto inner = CreateWaitCursor(Qt::BusyCursor);
        QCOMPARE(QApplication::overrideCursor()->shape(), Qt::BusyCursor);
    }
    QVERIFY(!QApplication::overrideCursor());
}

void TFormUtilitiesTest::SetsPropertiesByName()
{
    TNqTitle title;
    SetStringPropertyByName(&title, "Caption", "Suche");
    QCOMPARE(title.GetCaption(), "Suche");

    QLineEdit edit;
    SetBooleanProperty(&edit, "ReadOnly", true);
    QVERIFY(edit.isReadOnly());
    SetIntegerPropertyByName(&edit, "MaxLength", 5);
    QCOMPARE(edit.maxLength(), 5);
    QCOMPARE(GetEnumPropertyOrdinal(&edit, "EchoMode"), int(QLineEdit::Normal));
    // Names are matched without regard to case, and a bool counts as 0 or 1. A number such as
    // MaxLength has no ordinal and gives -1, as a null object does.
    QCOMPARE(GetEnumPropertyOrdinal(&edit, "readonly"), 1);
    QCOMPARE(GetEnumPropertyOrdinal(&edit, "MaxLength"), -1);
    QCOMPARE(GetEnumPropertyOrdinal(nullptr, "EchoMode"), -1);

    // Qt would turn true into 1 here, so the helper has to compare the types and leave the 5
    // alone.
    SetBooleanProperty(&edit, "MaxLength", true);
    SetStringPropertyByName(&edit, "Unknown", "x");
    SetStringPropertyByName(nullptr, "Caption", "x");
    QCOMPARE(edit.maxLength(), 5);
    // QObject::setProperty makes a dynamic property of an unknown name, which must not happen.
    QVERIFY(edit.dynamicPropertyNames().isEmpty());

    QVERIFY(InheritsFromClassName(&edit, "QWidget"));
    QVERIFY(!InheritsFromClassName(&edit, "qwidget"));
    // Class names are case-sensitive, and QObject itself does not count as an ancestor.
    QVERIFY(!InheritsFromClassName(&edit, "QObject"));
}

void TFormUtilitiesTest::FiltersAroundCaret()
{
    QLineEdit edit("a1b2c3");
    // The caret stands behind "a1b". Of these three characters two remain, so it moves to 2.
    edit.setCursorPosition(3);
    FilterEditChars(edit, {"a..z"});
    QCOMPARE(edit.text(), "abc");
    QCOMPARE(edit.cursorPosition(), 2);
}

void TFormUtilitiesTest::MakesFolderToSaveIn()
{
    const QTemporaryDir folder;
    QFileDialog dialog;
    PrepareSaveDialog(dialog, folder.filePath("export/2026/list.txt"));
    QCOMPARE(dialog.directory().path(), folder.filePath("export/2026"));
    QVERIFY(dialog.directory().exists());
    // Backslashes and other capitals must lead to the folder that already exists, not to a second
    // one beside it.
    PrepareSaveDialog(dialog, folder.path() + "\\Export\\2026\\list.txt");
    QCOMPARE(dialog.directory().path(), folder.filePath("export/2026"));
}

ORVANE_TEST(TFormUtilitiesTest)
#include "form_utilities_test.moc"
