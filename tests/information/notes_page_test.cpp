/*
 * Works the notes page of the information window by clicks, keys and edits, then reads the
 * database back to see which notes were really stored. TNotesPage starts with one note, titled
 * "old" with the text "kept", and Stored() turns what the database holds into one line to compare.
 * Answers to dialogs are queued in TScriptedWindows before the click, because a modal window opens
 * within the click that causes it. A failure lasts until its TFullDisk leaves the block or the
 * spy's failing is cleared, and the checks follow after that.
 */
#include "database/notes.h"
#include "foundation/files/file_tools.h"
#include "information/test_window.h"
#include "support/full_disk.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"

#include <QClipboard>
#include <QDropEvent>
#include <QGuiApplication>
#include <QImage>
#include <QLabel>
#include <QLineEdit>
#include <QMimeData>
#include <QPlainTextEdit>

namespace {

struct TNotesPage : TTestWindow
{
    // The member subjects is ready before this body runs, although it is declared below. The note
    // has to be saved before Show(), as the page is to open on it: a test that edits without
    // BeginNote() changes this note.
    TNotesPage()
    {
        config.WriteAttributeBool(keys::PartRelatedInfo + "\\CommonInfo", "Visible", true);
        SaveNote(dbs, {}, subjects[0], {"old", "kept"});
        Show(keys::NotesPage);
    }

    QPlainTextEdit& Text() const { return ControlOf<QPlainTextEdit>(window); }
    void BeginNote(const QString& text)
    {
        Click(window, "ButtonNew");
        QTest::keyClicks(&Text(), text);
        Settle();
    }
    // Text and file name follow each other without a separator, so "kept" with the file
    // "_photo.png" gives "S:kept_photo.png". Titles are left out. Sorting makes the line
    // independent of the order in which ReadNotes() returns the notes, and puts "M:" before "S:".
    QString Stored()
    {
        QStringList notes;
        for (const TNote& note : ReadNotes(dbs, subjects))
            notes += note.subject.type + u':' + note.content.text + note.content.attachment.fileName;
        notes.sort();
        return notes.join(u' ');
    }

    const TNotizParameterList subjects = NoteSubjectsOf(Screw(), "DE");
};

using TLeave = std::function<void(TNotesPage& page)>;

}  // namespace

class TNotesPageTest : public QObject
{
    Q_OBJECT

private slots:
    void StoresOnEveryWayOut_data();
    void StoresOnEveryWayOut();
    void KeepsTheTextOnAFullDisk_data() { StoresOnEveryWayOut_data(); }
    void KeepsTheTextOnAFullDisk();
    void FindsWhatTheServerHasSavedWithoutAnAnswer();
    void TakesADeletedNoteOffTheListWhenTheServerGoesAway();
    void ShowsWhatOthersHaveWrittenMeanwhile();
    void StoresWhenItIsDestroyed();
    void StoresInAPause();
    void AsksBeforeMostOfANoteIsLost();
    void AsksNothingAboutWhatWasJustTypedOrRemoved();
    void ForgetsAFailureWhenNothingIsLeftToStore();
    void StoresTheRestWhenItIsDestroyedAfterASlip();
    void StoresAShorterTextUnasked();
    void UndoesNoMoreThanWasTypedSinceStoring();
    void MovesAttachesAndDeletes();
    void AttachesWhatIsPasted();
    void TakesNoMoreThanFits();
    void KeepsItsRowsApartOnALowScreen();
    void TakesTextAtOnceWhenItIsChosenEmpty();
};

// The rows also serve KeepsTheTextOnAFullDisk(). A further way out needs just a row here, but it
// may do no more than leave, since the checks expect one new note.
void TNotesPageTest::StoresOnEveryWayOut_data()
{
    QTest::addColumn<TLeave>("leave");
    const auto add = [](const char* name, const TLeave& leave) { QTest::newRow(name) << leave; };
    add("save", [](TNotesPage& page) { Click(page.window, "ButtonSave"); });
    add("new", [](TNotesPage& page) { Click(page.window, "ButtonNew"); });
    add("other note", [](TNotesPage& page) { page.Grid("GridNotes").SelectRow(0); });
    add("other page", [](TNotesPage& page) { page.Grid("Pages").SelectRow(0); });
    add("other request", [](TNotesPage& page) { page.window.Refresh(); });
    add("close", [](TNotesPage& page) { Click(page.window, "btnClose"); });
}

// The first comparison shows that leaving has stored the note, the second that closing afterwards
// doesn't store it again. The host may have been asked only once by then.
void TNotesPageTest::StoresOnEveryWayOut()
{
    QFETCH(TLeave, leave);
    TNotesPage page;
    page.BeginNote("typed");
    leave(page);
    Settle();
    QCOMPARE(page.Stored(), "S:kept S:typed");
    page.window.close();
    QCOMPARE(page.Stored(), "S:kept S:typed");
    QCOMPARE(page.host.asked, {"refresh"});
}

void TNotesPageTest::KeepsTheTextOnAFullDisk()
{
    QFETCH(TLeave, leave);
    TNotesPage page;
    TScriptedWindows windows;
    page.BeginNote("typed");
    windows.Press(ModalOk);
    {
        // Settle() belongs in this block too: selections are told later, so a change of page could
        // otherwise reach the storing when the disk has room again.
        const TFullDisk disk(0);
        leave(page);
        Settle();
    }
    QVERIFY(windows.TakeTexts().value(0).startsWith("!!Ihre Eingaben sind noch nicht gespeichert."));
    QVERIFY(page.Text().isVisible());
    QCOMPARE(page.CurrentPage(), "!!Notiz");
    QCOMPARE(page.Text().toPlainText(), "typed");
    QVERIFY(page.window.close());
    QCOMPARE(page.Stored(), "S:kept S:typed");
}

// A note can reach the database although the page was told of a failure. Here Save fails, and then
// the same text is written past the page. The page must recognise that note as its own: saving
// changes and moves it, deleting removes it. If it added another one instead, "S:typed" would be
// left beside "M:typed on".
void TNotesPageTest::FindsWhatTheServerHasSavedWithoutAnAnswer()
{
    const QMap<QString, QString> stored = {{"ButtonSave", "M:typed on S:kept"}, {"ButtonDelete", "S:kept"}};
    for (const auto& [button, notes] : stored.asKeyValueRange()) {
        TNotesPage page;
        TScriptedWindows windows;
        page.BeginNote("typed");
        windows.Press(ModalOk);
        {
            const TFullDisk disk(0);
            Click(page.window, "ButtonSave");
        }
        windows.TakeTexts();
        SaveNote(page.dbs, {}, page.subjects[0], {{}, "typed"});
        QTest::keyClicks(&page.Text(), " on");
        Click(page.window, "CheckEverywhere");
        if (button == "ButtonDelete")
            windows.Press(ModalYes);
        Click(page.window, button);
        QCOMPARE(page.Stored(), notes);
    }
}

void TNotesPageTest::TakesADeletedNoteOffTheListWhenTheServerGoesAway()
{
    TEngineSpy spy;
    TNotesPage page;
    page.BeginNote("wrong");
    Click(page.window, "ButtonSave");
    TScriptedWindows windows;
    windows.Press(ModalYes);
    // The engine fails while the note is being deleted, yet the note turns out to be gone from the
    // database. The list must agree and show "old" alone.
    spy.failing = "Away";
    Click(page.window, "ButtonDelete");
    spy.failing.clear();
    windows.TakeTexts();
    QCOMPARE(TextsOf(page.Grid("GridNotes")), "old");
    QCOMPARE(page.Stored(), "S:kept");
}

void TNotesPageTest::ShowsWhatOthersHaveWrittenMeanwhile()
{
    TNotesPage page;
    page.BeginNote("typed");
    Click(page.window, "ButtonSave");
    auto& grid = page.Grid("GridNotes");
    // Writes past the page, as another user would. Handing over the note as just read makes
    // SaveNote() change it, where an empty one adds a note.
    const auto answer = [&](const QString& text) {
        for (const TNote& note : ReadNotes(page.dbs, page.subjects))
            if (note.content.title == "old")
                SaveNote(page.dbs, note, note.subject, {"old", text});
    };
    answer("answered");
    grid.SelectRow(1);
    Settle();
    QCOMPARE(page.Text().toPlainText(), "answered");
    answer("again");
    // Row 1 is already selected at the first of these clicks, so no selection changes and the
    // click alone must make the page read the note again. visualRect() counts from the viewport,
    // which is why the viewport gets the click.
    const auto click = [&](int row) {
        const QRect place = grid.visualRect(grid.model()->index(row, 0));
        QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, place.center());
        Settle();
        return page.Text().toPlainText();
    };
    QCOMPARE(click(1), "again");
    QCOMPARE(click(0), "typed");
}

void TNotesPageTest::StoresWhenItIsDestroyed()
{
    TNotesPage page;
    {
        TFormRelatedInfo second(page.form, page.host);
        second.SetRequest({keys::PartRelatedInfo, keys::NotesPage, Screw(), {}, {}});
        second.show();
        ControlOf<QPlainTextEdit>(second).setPlainText("second");
    }
    QCOMPARE(page.Stored(), "S:second");
    // This window opened on "kept", but the second one has stored "second" in that note since, on
    // being destroyed without close(). The text from here must not overwrite it, so it becomes a
    // further note.
    page.Text().setPlainText("first");
    page.window.close();
    QCOMPARE(page.Stored(), "S:first S:second");
}

void TNotesPageTest::StoresInAPause()
{
    TNotesPage page;
    page.BeginNote("one ");
    // Nothing is clicked here: the page has to store by itself, and the macro looks again and
    // again for up to a minute.
    QTRY_COMPARE_WITH_TIMEOUT(page.Stored(), "S:kept S:one ", 60'000);
    QTest::keyClicks(&page.Text(), "two");
    Click(page.window, "ButtonSave");
    QCOMPARE(page.Stored(), "S:kept S:one two");

    TScriptedWindows windows;
    windows.Press(ModalYes);
    page.Text().clear();  // he didn't want a note after all
    page.window.close();
    QCOMPARE(page.Stored(), "S:kept");
    // The database changes three times, by the pause, by Save and by the removal of the emptied
    // note, but the host is asked to refresh twice.
    QCOMPARE(page.host.asked, QStringList(2, "refresh"));
}

// With all of the text selected, a slip of one key replaces it.
void TNotesPageTest::AsksBeforeMostOfANoteIsLost()
{
    TNotesPage page;
    TScriptedWindows windows;
    const auto slip = [&](auto& edit) {
        edit.selectAll();
        QTest::keyClicks(&edit, "v");
    };
    page.BeginNote("a long report of what was found");  // no pause has stored it yet
    // Cancel comes first, as the page must still be usable for the second round. No refuses the
    // loss, and the long text is stored instead of the "v". It was in no database yet, so the page
    // itself must have remembered it.
    for (const int answer : {ModalCancel, ModalNo}) {
        slip(page.Text());
        windows.Press(answer);
        page.window.close();
    }
    QCOMPARE(page.Stored(), "S:a long report of what was found S:kept");

    page.Show(keys::NotesPage);
    Click(page.window, "ButtonNew");
    // A note may consist of its title alone, so losing most of the title has to raise the same
    // question.
    auto& title = ControlOf<QLineEdit>(page.window, "EditTitle");
    QTest::keyClicks(&title, "all in the title");
    Click(page.window, "ButtonSave");
    slip(title);
    windows.Press(ModalNo);
    Click(page.window, "ButtonNew");
    QCOMPARE(ReadNotes(page.dbs, page.subjects).at(0).content.title, "all in the title");
}

void TNotesPageTest::AsksNothingAboutWhatWasJustTypedOrRemoved()
{
    TNotesPage page;
    // No answer is scripted for this half: "oh" may go without a question, although a pause has
    // already stored it, and the emptied note leaves the database.
    page.BeginNote("oh");
    QTRY_COMPARE_WITH_TIMEOUT(page.Stored(), "S:kept S:oh", 60'000);
    page.Text().clear();
    Click(page.window, "ButtonNew");
    QCOMPARE(page.Stored(), "S:kept");

    TScriptedWindows windows;
    WriteTextToFile(page.folder.filePath("photo.png"), "bytes");
    windows.Choose(page.folder.filePath("photo.png"));
    Click(page.window, "ButtonChoose");
    Click(page.window, "ButtonSave");
    QCOMPARE(page.Stored(), "S:kept S:photo.png");
    // One answer, for the removal of the file. Closing then drops the note, which has neither text
    // nor file left, and must not ask again.
    windows.Press(ModalYes);
    Click(page.window, "ButtonRemove");
    page.window.close();
    QCOMPARE(page.Stored(), "S:kept");
}

void TNotesPageTest::ForgetsAFailureWhenNothingIsLeftToStore()
{
    TNotesPage page;
    const auto& error = ControlOf<QLabel>(page.window, "StoreError");
    {
        const TFullDisk disk(0);
        page.BeginNote("x");
        QTRY_VERIFY_WITH_TIMEOUT(error.isVisible(), 60'000);
    }
    // The message has to go with the text itself: no events run between clear() and the check, and
    // nothing is written to the disk that has room again.
    page.Text().clear();
    QVERIFY(!error.isVisible());
}

// That the text has gone may be a slip, but the new file isn't.
void TNotesPageTest::StoresTheRestWhenItIsDestroyedAfterASlip()
{
    TNotesPage page;
    {
        TFormRelatedInfo second(page.form, page.host);
        second.SetRequest({keys::PartRelatedInfo, keys::NotesPage, Screw(), {}, {}});
        second.show();
        ControlOf<QPlainTextEdit>(second).clear();
        WriteTextToFile(page.folder.filePath("_photo.png"), "bytes");
        // Declared after the second window and so destroyed before it: no scripted answer is at
        // hand when that window goes. It has to keep the text "kept" and still store the new file.
        TScriptedWindows windows;
        windows.Choose(page.folder.filePath("_photo.png"));
        Click(second, "ButtonChoose");
    }
    QCOMPARE(page.Stored(), "S:kept_photo.png");
}

// The new texts have less than half the length of the old ones, 23 of 50 and 12 of 29 characters,
// yet no answer is scripted. A real sentence in place of a longer one is no slip, unlike the
// single "v" in AsksBeforeMostOfANoteIsLost().
void TNotesPageTest::StoresAShorterTextUnasked()
{
    TNotesPage page;
    const QList<std::pair<QString, QString>> texts = {{QString(50, u'x'), "Replaced the pump seal."},
                                                      {"Seal leaks, order two of them", "Seal ordered"}};
    for (const auto& [before, now] : texts) {
        TFormRelatedInfo second(page.form, page.host);
        second.SetRequest({keys::PartRelatedInfo, keys::NotesPage, Screw(), {}, {}});
        second.show();
        ControlOf<QPlainTextEdit>(second).setPlainText(before);
        Click(second, "ButtonSave");
        ControlOf<QPlainTextEdit>(second).setPlainText(now);
        second.close();
        QCOMPARE(page.Stored(), "S:" + now);
    }
}

void TNotesPageTest::UndoesNoMoreThanWasTypedSinceStoring()
{
    TNotesPage page;
    page.BeginNote("typed");
    Click(page.window, "ButtonSave");
    QTest::keyClicks(&page.Text(), " more");
    // Keys typed in a row can merge into one step of undoing. Storing has to end that step, or
    // "typed" would vanish along with " more".
    page.Text().undo();
    QCOMPARE(page.Text().toPlainText(), "typed");
}

void TNotesPageTest::MovesAttachesAndDeletes()
{
    TNotesPage page;
    TScriptedWindows windows;
    WriteTextToFile(page.folder.filePath("_photo.png"), "bytes");
    windows.Choose(page.folder.filePath("_photo.png"));
    Click(page.window, "ButtonChoose");
    Click(page.window, "CheckEverywhere");
    Click(page.window, "ButtonSave");
    QCOMPARE(page.Stored(), "M:kept_photo.png");
    QCOMPARE(TextsOf(page.Grid("GridNotes"), {0, 2}), "old,!!Dieses Teil");

    // No comes first, and the check at the start of the next round proves that the note has
    // survived it.
    for (const int answer : {ModalNo, ModalYes}) {
        QVERIFY(!page.Stored().isEmpty());
        windows.Press(answer);
        Click(page.window, "ButtonDelete");
    }
    windows.TakeTexts();
    page.window.close();
    QCOMPARE(page.Stored(), "");
}

void TNotesPageTest::AttachesWhatIsPasted()
{
    TNotesPage page;
    TScriptedWindows windows;
    const QString photo = page.folder.filePath("a photo.jpg");
    WriteTextToFile(photo, "bytes");
    // The clipboard takes ownership of the data, so it isn't deleted here. Text and attachment are
    // returned together to show where the content went: "kept|a photo.jpg" means that the file was
    // attached and its path, offered as text as well, stayed out of the note.
    const auto paste = [&](QWidget& field, const std::function<void(QMimeData & data)>& copy) {
        auto* data = new QMimeData;
        copy(*data);
        QGuiApplication::clipboard()->setMimeData(data);
        QTest::keySequence(&field, QKeySequence::Paste);
        Settle();
        return page.Text().toPlainText() + u'|' + ControlOf<QLineEdit>(page.window, "EditAttachment").text();
    };
    const auto copyFile = [&](QMimeData& data) {
        data.setUrls({QUrl::fromLocalFile(photo)});
        data.setText(photo);
    };
    const auto copyPicture = [](QMimeData& data) { data.setImageData(QImage(4, 4, QImage::Format_RGB32)); };
    QCOMPARE(paste(page.Text(), copyFile), "kept|a photo.jpg");
    windows.Press(ModalYes);  // in place of the first
    QCOMPARE(paste(ControlOf<QLineEdit>(page.window, "EditTitle"), copyPicture), "kept|!!Bild.png");
    windows.Press(ModalOk);
    paste(page.Text(), [&](QMimeData& data) {
        data.setUrls({QUrl::fromLocalFile(photo), QUrl::fromLocalFile(photo)});
    });
    QVERIFY(windows.TakeTexts().last().contains("nur eine Datei"));
    // When a picture comes with text, the text is taken. The attachment is still the picture
    // pasted before; the refused pair of files hasn't touched it.
    page.Text().selectAll();
    QCOMPARE(paste(page.Text(),
                   [&](QMimeData& data) {
                       copyPicture(data);
                       data.setText("cells");
                   }),
             "cells|!!Bild.png");

    QMimeData moved;
    copyFile(moved);
    QDragEnterEvent enter({5, 5}, Qt::MoveAction, &moved, Qt::LeftButton, Qt::ShiftModifier);
    QCoreApplication::sendEvent(page.Text().viewport(), &enter);
    QDropEvent drop({5, 5}, Qt::CopyAction | Qt::MoveAction, &moved, Qt::LeftButton, Qt::ShiftModifier);
    // Shift asks for a move, and the event starts with that. Checking it first proves that the
    // copy found below was set while the drop was handled.
    QCOMPARE(drop.dropAction(), Qt::MoveAction);
    windows.Press(ModalYes);
    QCoreApplication::sendEvent(page.Text().viewport(), &drop);
    Settle();
    QCOMPARE(drop.dropAction(), Qt::CopyAction);  // else the file manager would delete it
    QCOMPARE(ControlOf<QLineEdit>(page.window, "EditAttachment").text(), "a photo.jpg");
}

void TNotesPageTest::TakesNoMoreThanFits()
{
    TNotesPage page;  // its table has room for 50 characters
    QGuiApplication::clipboard()->setText(QString(60, u'x'));
    page.Text().paste();
    // A single undo must take back the whole paste, however much of it was cut off.
    page.Text().undo();
    QCOMPARE(page.Text().toPlainText(), "kept");
    // Of the 60 characters 46 go in before the four of "kept", which makes 50. The paste is cut,
    // not the text that was there, and the "y" finds no room.
    page.Text().moveCursor(QTextCursor::Start);
    page.Text().paste();
    QTest::keyClicks(&page.Text(), "y");
    page.window.close();
    QCOMPARE(page.Stored(), "S:" + QString(46, u'x') + "kept");

    DeleteNoteAsRead(page.dbs, ReadNotes(page.dbs, page.subjects).at(0));
    page.Show(keys::NotesPage);
    const auto says = [&](const QString& text) {
        // Hidden labels don't count, since one may hold its message before it is shown.
        return std::ranges::any_of(page.window.findChildren<QLabel*>(), [&](const QLabel* label) {
            return label->isVisible() && label->text().contains(text);
        });
    };
    QVERIFY(!says("Mehr Text"));
    page.Text().paste();
    QVERIFY(says("Mehr Text kann diese Notiz"));
    auto& title = ControlOf<QLineEdit>(page.window, "EditTitle");
    QTest::keyClicks(&title, "x");
    QVERIFY(!says("in den Titel"));
    title.paste();
    QVERIFY(says("in den Titel"));
}

void TNotesPageTest::KeepsItsRowsApartOnALowScreen()
{
    TNotesPage page;
    page.window.setFixedHeight(400);
    Settle();
    // The two fields may have different parents, so both are measured on the screen. bottom() is
    // the last row of pixels inside the text field, and the attachment has to start below it.
    const QRect text(page.Text().mapToGlobal(QPoint()), page.Text().size());
    const auto& attachment = ControlOf<QLineEdit>(page.window, "EditAttachment");
    QCOMPARE_GT(attachment.mapToGlobal(QPoint()).y(), text.bottom());
}

// The arrow keys only pass the page, and a note that is there would be changed.
void TNotesPageTest::TakesTextAtOnceWhenItIsChosenEmpty()
{
    for (const bool hasNote : {false, true}) {
        // TNotesPage would bring a note in both rounds, so the plain window is used.
        TTestWindow test;
        if (hasNote)
            SaveNote(test.dbs, {}, NoteSubjectsOf(Screw(), "DE")[0], {"old", "kept"});
        test.Show({});
        TNqStringGrid& pages = test.Grid("Pages");
        // The window is asked for its focus widget, not the application, so the answer doesn't
        // depend on the window being active.
        const auto isInTitle = [&] { return test.window.focusWidget()->objectName() == "EditTitle"; };
        pages.setFocus();
        QTest::keyClick(&pages, Qt::Key_Down);
        QCOMPARE(test.CurrentPage(), "!!Notiz");
        QVERIFY(!isInTitle());
        QTest::keyClick(&pages, Qt::Key_Return);
        QCOMPARE(isInTitle(), !hasNote);

        // The key goes to the list even if the title has the focus. It leaves the notes page, so
        // that the click on the last row has to choose it anew.
        QTest::keyClick(&pages, Qt::Key_Up);
        pages.setFocus();
        const QRect row = pages.visualRect(pages.model()->index(pages.RowCount() - 1, 0));
        QTest::mouseClick(pages.viewport(), Qt::LeftButton, {}, row.center());
        QCOMPARE(test.CurrentPage(), "!!Notiz");
        QCOMPARE(isInTitle(), !hasNote);
    }
}

ORVANE_TEST(TNotesPageTest)
#include "notes_page_test.moc"
