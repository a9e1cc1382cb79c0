/*
 * Drives the message, input and file dialogs without a user. A call such as ShowMessageDialog
 * returns after its window has closed, so a test first queues an answer in TScriptedWindows and
 * then makes the call. The answer runs while the window is open and can look at it, press keys or
 * close it; what the call returns is checked afterwards. Answers are used up in the order they
 * were queued, and the file dialogs build on the folder that the calls before them have left.
 * MakesFolderToSaveIn does without this and prepares a dialog that is not shown.
 */
#include "interface/forms/message_dialogs.h"

#include "foundation/files/paths.h"
#include "foundation/files/special_folders.h"
#include "foundation/text/text.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"

#include <QClipboard>
#include <QFileDialog>
#include <QLineEdit>
#include <QPushButton>
#include <QScreen>

// QtTest runs the private slots in the order of their declaration and takes a slot ending in _data
// as the table for the test of that name. As Q_OBJECT stands in a source file, the .moc file has
// to be included at the end.
class TMessageDialogsTest : public QObject
{
    Q_OBJECT

private slots:
    void EachButtonHasItsResult_data();
    void EachButtonHasItsResult();
    void KeysAnswer_data();
    void KeysAnswer();
    void ShortFormsHaveTheirButtons();
    void LongTextStaysOnScreen();
    void TextCanBeCopied();
    void WindowsBelowPaintBeforeTheWorkGoesOn();
    void InputGivesNewValue();
    void FileDialogs();
    void FileDialogsBeginWhereTheUserWasLast();
    void MakesFolderToSaveIn();
};

void TMessageDialogsTest::EachButtonHasItsResult_data()
{
    QTest::addColumn<int>("button");
    QTest::addColumn<int>("result");
    // The numbers are written out instead of taken from the Modal constants, so a constant that
    // changes its value fails here.
    const std::pair<TPromptButton, int> results[] = {
        {PromptYes, 6},   {PromptNo, 7},     {PromptOk, 1},  {PromptCancel, 2},  {PromptAbort, 3},
        {PromptRetry, 4}, {PromptIgnore, 5}, {PromptAll, 8}, {PromptNoToAll, 9}, {PromptYesToAll, 10}};
    for (const auto& [button, result] : results)
        QTest::addRow("%d", result) << int(button) << result;
}

void TMessageDialogsTest::EachButtonHasItsResult()
{
    QFETCH(const int, button);
    QFETCH(const int, result);
    TScriptedWindows windows;
    windows.Press(result);
    QCOMPARE(ShowMessageDialog("Weiter?", TPromptKind::Confirmation, TPromptButtons(button)), result);
    // The way back: PromptAll gives 8, and 8 must give PromptAll again.
    QCOMPARE(int(ButtonOfResult(result)), button);
}

void TMessageDialogsTest::KeysAnswer_data()
{
    QTest::addColumn<TPromptButtons>("buttons");
    QTest::addColumn<TPromptButton>("defaultButton");
    QTest::addColumn<int>("enter");
    QTest::addColumn<int>("escape");  // 0: the box stays
    const TPromptButtons yesNo = PromptYes | PromptNo;
    // Without a cancel button Escape means No. Here No is also the default, so both keys give 7.
    QTest::newRow("the default counts") << yesNo << PromptNo << 7 << 7;
    // OK is not among the buttons, so Enter falls to Yes (6), while Escape still gives No (7).
    QTest::newRow("a default that is missing") << yesNo << PromptOk << 6 << 7;
    // Once there is a cancel button, Escape takes it (2) and no longer No.
    QTest::newRow("cancel") << (yesNo | PromptCancel) << PromptYes << 6 << 2;
    QTest::newRow("the only button") << TPromptButtons(PromptRetry) << PromptRetry << 4 << 4;
}

void TMessageDialogsTest::KeysAnswer()
{
    QFETCH(const TPromptButtons, buttons);
    QFETCH(const TPromptButton, defaultButton);
    QFETCH(const int, enter);
    QFETCH(const int, escape);
    const auto ask = [&] {
        return ShowMessageDialog("Weiter?", TPromptKind::Warning, buttons, defaultButton);
    };
    TScriptedWindows windows;
    // The key goes to the widget that has the focus, so this also fails if the box opens with the
    // focus on the wrong button.
    windows.Answer([](QWidget& box) { QTest::keyClick(box.focusWidget(), Qt::Key_Return); });
    QCOMPARE(ask(), enter);
    windows.Answer([&](QWidget& box) {
        QTest::keyClick(box.focusWidget(), Qt::Key_Escape);
        // A failing QCOMPARE returns from the lambda alone; the call that shows the box goes on
        // from there.
        QCOMPARE(box.isVisible(), escape == 0);
        if (escape == 0)
            QTest::keyClick(box.focusWidget(), Qt::Key_Space);
    });
    QCOMPARE(ask(), escape == 0 ? enter : escape);
}

void TMessageDialogsTest::ShortFormsHaveTheirButtons()
{
    TScriptedWindows windows;
    windows.Press(ModalCancel);
    QCOMPARE(ShowMessageBox("Speichern?", TPromptKind::Confirmation, 3), int(ModalCancel));
    windows.Press(ModalOk);
    QCOMPARE(ShowListMessageDialog("Es fehlen:", {"a.svg", "b.svg"}, TPromptKind::Error, PromptOk),
             int(ModalOk));
    // The extra button comes first but is not the default. Escape must end in ModalOk, not in the
    // answer of the extra button.
    windows.Answer([](QWidget& box) {
        const QPushButton* extra = box.findChildren<QPushButton*>().constFirst();
        QCOMPARE(extra->text(), "Details");
        QVERIFY(!extra->isDefault());
        QTest::keyClick(&box, Qt::Key_Escape);
    });
    QCOMPARE(ShowMessageWithExtraButton("Fehler", "Details", TPromptKind::Error), int(ModalOk));
    // The list form puts an empty line between the message and its items, and one item on a line.
    QCOMPARE(windows.TakeTexts(), QStringList({"Speichern?", "Es fehlen:\n\na.svg\nb.svg", "Fehler"}));
}

void TMessageDialogsTest::LongTextStaysOnScreen()
{
    TScriptedWindows windows;
    windows.Answer([](QWidget& box) {
        const QSize screen = box.screen()->availableSize();
        QVERIFY(box.width() < screen.width() && box.height() < screen.height());
        QTest::keyClick(&box, Qt::Key_Escape);
    });
    // 3000 letters without a space cannot be wrapped between words and press on the width; 500
    // further lines press on the height.
    ShowErrorMessage(QString(3000, 'x') + QString("\r\nZeile").repeated(500));
}

void TMessageDialogsTest::TextCanBeCopied()
{
    TScriptedWindows windows;
    windows.Answer([](QWidget& box) {
        QTest::keyClick(box.focusWidget(), Qt::Key_C, Qt::ControlModifier);
        QTest::keyClick(&box, Qt::Key_Escape);
    });
    // Read as rich text, "<4711>" would vanish as a tag, and "&" could be taken for a shortcut
    // mark. The clipboard must hold both unchanged.
    ShowInfoMessage("Teil <4711> & Dichtung");
    QCOMPARE(QGuiApplication::clipboard()->text(), "Teil <4711> & Dichtung");
}

void TMessageDialogsTest::WindowsBelowPaintBeforeTheWorkGoesOn()
{
    struct TCounted : QWidget
    {
        void paintEvent(QPaintEvent*) override { ++paints; }
        int paints = 0;
    } below;
    below.show();
    // The first paints have to be over before the box opens, or one of them could pass for the
    // repaint that is tested.
    QVERIFY(QTest::qWaitForWindowExposed(&below));
    int paintsBefore = 0;
    TScriptedWindows windows;
    windows.Answer([&](QWidget& box) {
        // The click ends the box, but the answer goes on. update() merely asks for a repaint, and
        // no events are handled between the return of ShowInfoMessage and the comparison, so the
        // paint has to happen inside that call.
        box.findChild<QPushButton*>()->click();
        paintsBefore = below.paints;
        below.update();  // as the display asks for what the box has covered
    });
    ShowInfoMessage("Weiter");
    QCOMPARE_GT(below.paints, paintsBefore);
}

void TMessageDialogsTest::InputGivesNewValue()
{
    TScriptedWindows windows;
    windows.Type("Werkstatt");
    QCOMPARE(ShowInputDialog("Konfiguration", "Neuer <b>Name</b>:", "alt", true), "Werkstatt");
    windows.Press(ModalCancel);
    // Cancel gives no value at all, not the old text "alt", so a caller can tell it from an
    // unchanged name.
    QCOMPARE(ShowInputDialog("Konfiguration", "Neuer Name:", "alt"), std::nullopt);
    // The first prompt was passed with <b> tags and is listed without them.
    QCOMPARE(windows.TakeTexts(), QStringList({"Neuer Name:", "Neuer Name:"}));
}

void TMessageDialogsTest::FileDialogs()
{
    const QTemporaryDir folder;
    const QString order = folder.filePath("Bestellung.XML");
    QFile(order).open(QIODevice::WriteOnly);
    // The dialog is expected to begin in the first folder and to list the second at its side, so
    // both are made in case the account lacks them.
    for (const QString& place : {GetPersonalFolder(), GetDownloadFolder()})
        QDir().mkpath(place);
    TScriptedWindows windows;
    windows.Answer([](QWidget& window) {
        // The cast to a reference throws if another kind of window has opened, so the checks below
        // cannot run on the wrong one.
        auto& dialog = dynamic_cast<QFileDialog&>(window);
        QCOMPARE(dialog.directory().path(), GetPersonalFolder());  // at first; never the program's folder
        QVERIFY(dialog.sidebarUrls().contains(QUrl::fromLocalFile(GetDownloadFolder())));
        QVERIFY(!dialog.selectedNameFilter().isEmpty());
        dialog.reject();
    });
    // An empty request still gets a filter and a folder to begin in; a rejected dialog gives no
    // value.
    QCOMPARE(ShowFileDialog({}), std::nullopt);
    TFileRequest request = {.title = "Bestellung",
                            .filter = "Bestellungen (*.xml)|*.xml;*.ord|Alle|*.*",
                            .folder = folder.path(),
                            .fileName = {},
                            .defaultExtension = "xml"};
    windows.Choose("Bestellung.XML");
    QCOMPARE(ShowFileDialog(request), order);

    // Without a folder in the request the dialog begins where the last file was chosen, here by
    // the call above.
    request.folder.clear();
    windows.Answer([&](QWidget& window) {
        auto& dialog = dynamic_cast<QFileDialog&>(window);
        QCOMPARE(dialog.directory().path(), folder.path());
        // The patterns behind the bar replace those in the name, separated by spaces instead of
        // semicolons, and "*.*" becomes "*", which also matches names without a dot.
        QCOMPARE(dialog.nameFilters(), QStringList({"Bestellungen (*.xml *.ord)", "Alle (*)"}));
        dialog.selectFile("Neu");
        // accept() is protected in QFileDialog but public in QDialog; being virtual, it still runs
        // the file dialog's own version.
        static_cast<QDialog&>(dialog).accept();
    });
    QCOMPARE(ShowSaveFileDialog(request), folder.filePath("Neu.xml"));
    windows.Answer([](QWidget& window) {
        // Qt's file dialog has an action that deletes files; it must not be offered while saving.
        QVERIFY(!window.findChild<QAction*>("qt_delete_action")->isVisible());
        QTest::keyClick(&window, Qt::Key_Escape);
    });
    QCOMPARE(ShowSaveFileDialog(request), std::nullopt);

    bool isInserted = false;
    // This answer neither accepts nor rejects. It sets the flag that hasArrived reports, and the
    // dialog then has to end by itself with the file it was given.
    windows.Answer([&](QWidget&) { isInserted = true; });
    QCOMPARE(ShowFileDialog({.fileName = order, .hasArrived = [&] { return isInserted; }}), order);

    const auto accept = [](QWidget& window) {
        static_cast<QDialog&>(dynamic_cast<QFileDialog&>(window)).accept();
    };
    // The stored form in capitals must still lead to the file, and the result has the spelling
    // found on disk: "BESTELLUNG.XML" gives "Bestellung.XML".
    request.fileName = WideUpperCase(ToStoredPath(order));
    windows.Answer(accept);
    QCOMPARE(ShowFileDialog(request), order);
    // The folder of this path does not exist here. Its file name is kept and the folder used last
    // takes its place.
    request.fileName = "D:\\Export\\Neu.xml";
    windows.Answer(accept);
    QCOMPARE(ShowSaveFileDialog(request), folder.filePath("Neu.xml"));
    // While "Alle" is among the filters, the extension png stays; with *.xml as the sole filter,
    // the next call gets "Bild.png.xml".
    request.fileName = "Bild.png";
    windows.Answer(accept);
    QCOMPARE(ShowSaveFileDialog(request), folder.filePath("Bild.png"));
    request.filter = "XML|*.xml";
    windows.Answer([](QWidget& window) {
        auto* name = window.findChild<QLineEdit*>("fileNameEdit");
        name->setFocus();
        QTest::keyClick(name, Qt::Key_Return);
    });
    QCOMPARE(ShowSaveFileDialog(request), folder.filePath("Bild.png.xml"));
    QDir(folder.path()).mkdir("Stick");
    windows.Answer([&](QWidget& window) {
        auto* name = window.findChild<QLineEdit*>("fileNameEdit");
        name->setFocus();
        // The first Return enters the typed folder and leaves the dialog open. The second one
        // saves there, under the name that stood in the field before.
        name->setText(folder.filePath("Stick"));
        QTest::keyClick(name, Qt::Key_Return);
        QTest::keyClick(name, Qt::Key_Return);
    });
    QCOMPARE(ShowSaveFileDialog(request), folder.filePath("Stick/Bild.png.xml"));
    windows.Answer([&](QWidget& window) {
        auto* name = window.findChild<QLineEdit*>("fileNameEdit");
        name->setFocus();
        // Slashes in a typed name that is no path become underscores; otherwise "02" and "01"
        // would be taken for folders. The file lands in "Stick", the folder used last.
        name->setText("Pumpe 02/01/2027");
        QTest::keyClick(name, Qt::Key_Return);
    });
    QCOMPARE(ShowSaveFileDialog(request), folder.filePath("Stick/Pumpe 02_01_2027.xml"));
}

void TMessageDialogsTest::FileDialogsBeginWhereTheUserWasLast()
{
    const QTemporaryDir folder;
    for (const QString& place : {folder.filePath("Orders"), folder.filePath("Pictures"), GetPersonalFolder()})
        QDir().mkpath(place);
    TScriptedWindows windows;
    // Returns the folder in which the dialog began and saves the file elsewhere, so a call both
    // checks the memory left by earlier calls and changes it for later ones.
    const auto choose = [&](const QString& filter, const QString& file) {
        QString begin;
        windows.Answer([&](QWidget& window) {
            auto& dialog = dynamic_cast<QFileDialog&>(window);
            begin = dialog.directory().path();
            dialog.selectFile(file);  // as if its whole name had been typed
            static_cast<QDialog&>(dialog).accept();
        });
        ShowSaveFileDialog({.filter = filter, .defaultExtension = "x"});
        return begin;
    };
    const QString orders = "Order (*.ord)|*.ord";
    const QString pictures = "Picture|*.pic;*.pix";
    QCOMPARE(choose(orders, folder.filePath("Orders/1.ord")), GetPersonalFolder());
    // The orders were just saved in "Orders", yet pictures still begin in the personal folder: the
    // last folder is kept per kind of file.
    QCOMPARE(choose(pictures, folder.filePath("Pictures/1.pic")), GetPersonalFolder());
    // A further "All files" entry does not make it another kind; the orders still begin in
    // "Orders".
    QCOMPARE(choose(orders + "|All files|*.*", folder.filePath("Orders/2.ord")), folder.filePath("Orders"));
    QCOMPARE(choose(pictures, folder.filePath("Pictures/2.pic")), folder.filePath("Pictures"));
    // A remembered folder that has gone is passed over, and the dialog begins in the personal
    // folder again.
    QDir(folder.filePath("Orders")).removeRecursively();
    QCOMPARE(choose(orders, folder.filePath("3.ord")), GetPersonalFolder());
}

void TMessageDialogsTest::MakesFolderToSaveIn()
{
    const QTemporaryDir folder;
    QFileDialog dialog;
    // Neither "export" nor "2026" exists yet; preparing the dialog makes both.
    PrepareSaveDialog(dialog, folder.filePath("export/2026/list.txt"));
    QCOMPARE(dialog.directory().path(), folder.filePath("export/2026"));
    QVERIFY(dialog.directory().exists());
    // Backslashes and a capital E must lead to the folder made above instead of a second one
    // beside it.
    PrepareSaveDialog(dialog, folder.path() + "\\Export\\2026\\list.txt");
    QCOMPARE(dialog.directory().path(), folder.filePath("export/2026"));
}

ORVANE_TEST(TMessageDialogsTest)
#include "message_dialogs_test.moc"
