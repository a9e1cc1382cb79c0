/*
 * Checks how TLostKeys finds keys that were typed but reached no window or the wrong one, and what
 * it then holds back. It sees each key twice: first as the raw event from the X server, then as
 * the Qt event on its way to a window. A raw key without a Qt event behind it counts as lost,
 * unless a shortcut explains it. Most tests type through TTypedKeys, which produces both in this
 * order and with the same time. Entries that can be typed ahead are announced through
 * TTypedEntries, and text may then open the next one.
 */
#include "interface/forms/lost_keys.h"
#include "interface/forms/typed_entries.h"
#include "support/test_runner.h"

#include <QComboBox>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPushButton>
#include <QVBoxLayout>
#include <QWindow>
#include <cstring>

// A keyboard with its own clock. Tests move the time forward to play a pause in typing.
struct TTypedKeys
{
    // Without a window, the key is lost.
    bool Press(const QWindow* window, int key, const QString& text, QEvent::Type type = QEvent::KeyPress)
    {
        // Keys come 100 ms apart, and the raw event and the Qt event of one key bear the same
        // time.
        time += 100;
        quint8 native[32] = {2};
        // An xcb key event has its time behind the first four bytes.
        std::memcpy(native + 4, &time, sizeof time);
        keys.nativeEventFilter("xcb_generic_event_t", native, nullptr);
        QKeyEvent event(type, key, {}, text);
        event.setTimestamp(time);
        // True means that the key is held back from the window. Without a window Takes is not
        // called at all, so only the raw event has been seen.
        return window && keys.Takes(*window, event);
    }

    TLostKeys keys;
    quint32 time = 1000;
};

class TLostKeysTest : public QObject
{
    Q_OBJECT

private slots:
    // The window that gets each digit of "12" behind a click (a key without one is lost), and whether the
    // dialog's Enter is held back
    void AnEnterBehindLostKeysIsSpoiled_data()
    {
        QTest::addColumn<QString>("firstDigit");
        QTest::addColumn<QString>("secondDigit");
        QTest::addColumn<bool>("isSpoiled");
        QTest::newRow("nothing is lost") << "dialog"
                                         << "dialog" << false;
        QTest::newRow("one came too early") << "window"
                                            << "dialog" << true;
        QTest::newRow("the other went to a blocked window") << "window"
                                                            << "" << true;
        QTest::newRow("both did") << ""
                                  << "" << true;
    }
    void AnEnterBehindLostKeysIsSpoiled()
    {
        QFETCH(QString, firstDigit);
        QFETCH(QString, secondDigit);
        TTypedKeys typed;
        const QWindow window, dialog;
        // A name that is not in this table gives a null window, and Press then loses the key.
        const QHash<QString, const QWindow*> windows = {{"window", &window}, {"dialog", &dialog}};
        // This key went to another window than the later Enter, but it came before the click, so
        // it must not spoil anything.
        QVERIFY(!typed.Press(&window, Qt::Key_A, "a"));  // before the click
        typed.time += 100;
        QMouseEvent click(QEvent::MouseButtonRelease, QPointF(), QPointF(), Qt::LeftButton, {}, {});
        click.setTimestamp(typed.time);
        QVERIFY(!typed.keys.Takes(window, click));
        QVERIFY(!typed.Press(windows.value(firstDigit), Qt::Key_1, "1"));
        QVERIFY(!typed.Press(windows.value(secondDigit), Qt::Key_2, "2"));
        // The second row, for example: "1" goes to the window and "2" to the dialog, so the dialog
        // has only half the number and Enter is held back.
        QTEST(typed.Press(&dialog, Qt::Key_Return, "\r"), "isSpoiled");
        // Only one Enter is held back. The user has had the chance to look, and the next one
        // passes.
        QVERIFY(!typed.Press(&dialog, Qt::Key_Return, "\r"));
    }

    void AKeyThatWasAShortcutIsntLost()
    {
        TTypedKeys typed;
        const QWindow window, dialog;
        QVERIFY(!typed.Press(&dialog, Qt::Key_Return, "\r"));
        typed.Press(nullptr, Qt::Key_Delete, {});
        // The raw Delete had no key press behind it, but the shortcut event accounts for it.
        // Otherwise the Enter below would be held back.
        QVERIFY(!typed.keys.Takes(window, QEvent(QEvent::Shortcut)));
        QVERIFY(!typed.Press(&window, Qt::Key_Return, "\r"));
    }

    // An open list takes Enter for the choice before it comes as a press, and a closed one waits for more
    // text.
    void AKeyThatHasChosenInAListIsntLost()
    {
        TTypedKeys typed;
        const QWindow question;
        QWidget page;
        QComboBox names(&page);
        page.show();
        QVERIFY(QTest::qWaitForWindowActive(&page));
        names.setFocus();
        // A closed list takes the letter as a choice, so it is not text that is missing in the
        // question.
        QVERIFY(!typed.Press(page.windowHandle(), Qt::Key_V, "v"));
        QVERIFY(!typed.Press(&question, Qt::Key_Return, "\r"));

        QWindow list;
        list.setFlags(Qt::Popup);
        QVERIFY(!typed.Press(page.windowHandle(), Qt::Key_Down, {}));
        // The open list gets Enter as a ShortcutOverride and no press follows. That must be enough
        // for the key to count as delivered.
        QVERIFY(!typed.Press(&list, Qt::Key_Return, "\r", QEvent::ShortcutOverride));
        QVERIFY(!typed.Press(&question, Qt::Key_Return, "\r"));
    }

    // The Tabs and the Enter behind it would press another one.
    void TextOnAButtonTakesAllThatFollowsWithIt()
    {
        TTypedKeys typed;
        QWidget window;
        auto* layout = new QVBoxLayout(&window);
        auto* button = new QPushButton;
        auto* field = new QLineEdit;
        layout->addWidget(button);
        layout->addWidget(field);
        window.show();
        QVERIFY(QTest::qWaitForWindowActive(&window));
        const auto isSpoiled = [&](int key, const QString& text) {
            return typed.Press(window.windowHandle(), key, text);
        };
        button->setFocus();
        // Without text before it, Enter on a button is an ordinary press.
        QVERIFY(!isSpoiled(Qt::Key_Return, "\r"));
        // An arrow or Escape shows that the user is looking at the window again, and Enter works
        // from then on.
        for (int look : {Qt::Key_Right, Qt::Key_Escape}) {
            QVERIFY(isSpoiled(Qt::Key_4, "4"));
            QVERIFY(isSpoiled(Qt::Key_Tab, "\t"));
            QVERIFY(isSpoiled(Qt::Key_Return, "\r"));
            QVERIFY(!isSpoiled(look, {}));
            QVERIFY(!isSpoiled(Qt::Key_Return, "\r"));
        }
        // The Enters come 100 or 1600 ms after the text, so a pause before the first one does not
        // free it. The next comes 500 ms after the first and is still held back, the last 1000 ms
        // after it and passes.
        for (const quint32 lookAtPaper : {0, 1500}) {
            QVERIFY(isSpoiled(Qt::Key_4, "4"));
            typed.time += lookAtPaper;
            QVERIFY(isSpoiled(Qt::Key_Return, "\r"));
            typed.time += 400;
            QVERIFY(isSpoiled(Qt::Key_Return, "\r"));
            typed.time += 400;
            QVERIFY(!isSpoiled(Qt::Key_Return, "\r"));  // the second one hasn't begun the wait anew
        }
        // In a field, text and Enter are at home, so nothing is held back even right after the
        // trouble on the button.
        field->setFocus();
        QVERIFY(!isSpoiled(Qt::Key_4, "4"));
        QVERIFY(!isSpoiled(Qt::Key_Return, "\r"));
    }

    // A scanner sends the next number wherever the focus is. In a box of lists, it would choose another one.
    void TextWithoutAFieldBeginsTheNextEntry()
    {
        TTypedKeys typed;
        QWidget page;
        QPushButton button(&page);
        QWidget bar(&page);
        QComboBox lists(&bar);
        QLineEdit field(&page);
        field.move(0, 50);
        // Makes the button the one that opens an entry when text comes without a field.
        TTypedEntries::LetTypeAhead(button);
        int entries = 0;
        connect(&button, &QPushButton::clicked, &page, [&] { ++entries; });
        page.show();
        QVERIFY(QTest::qWaitForWindowActive(&page));
        lists.setFocus();
        // An arrow key is no text and opens nothing.
        QVERIFY(!typed.Press(page.windowHandle(), Qt::Key_Down, {}));
        QVERIFY(typed.Press(page.windowHandle(), Qt::Key_K, "K"));
        button.hide();  // another sheet of the page shows
        QVERIFY(!typed.Press(page.windowHandle(), Qt::Key_K, "K"));
        // The bar now names its button explicitly, so text in it opens an entry although the
        // button is hidden.
        TTypedEntries::LetOpen(bar, button);
        QVERIFY(typed.Press(page.windowHandle(), Qt::Key_K, "K"));
        lists.addItem("Kiel");
        QVERIFY(!typed.Press(page.windowHandle(), Qt::Key_K, "k"));  // it chooses there
        // No item begins with "4", so the list has no use for it and it opens an entry.
        QVERIFY(typed.Press(page.windowHandle(), Qt::Key_4, "4"));
        // Named for the list itself, the button goes before the choice, and even "k" opens an
        // entry.
        TTypedEntries::LetOpen(lists, button);
        QVERIFY(typed.Press(page.windowHandle(), Qt::Key_K, "k"));
        field.setFocus();
        QVERIFY(!typed.Press(page.windowHandle(), Qt::Key_4, "4"));
        // The four keys that were held back, "K" twice, "4" and "k", have each pressed the button
        // once.
        QCOMPARE(entries, 4);
    }

    // The server may be back by then. Else the next entry is named.
    void TextBehindAnEntryThatCouldNotBeStoredIsTheNext()
    {
        TTypedKeys typed;
        QWidget entry;
        entry.setWindowModality(Qt::ApplicationModal);
        auto* layout = new QVBoxLayout(&entry);
        auto* field = new QLineEdit;
        auto* ok = new QPushButton;
        layout->addWidget(field);
        layout->addWidget(ok);
        int tries = 0;
        bool isStored = false;
        TTypedEntries::LetTypeAhead(entry);
        // The answer tells whether the entry could be stored. Only then is there an empty field to
        // type the next one into.
        TTypedEntries::LetBeginNext(entry, [&] {
            ++tries;
            if (isStored)
                field->setFocus();
            return isStored;
        });
        entry.show();
        QVERIFY(QTest::qWaitForWindowActive(&entry));
        const auto type = [&](const QString& text) {
            // Every character but the Tab is sent as the same key, since the text is what is
            // compared.
            for (const QChar key : text)
                typed.Press(entry.windowHandle(), key == u'\t' ? Qt::Key_Tab : Qt::Key_4, key);
        };
        ok->setFocus();
        // The first character asks for the next entry and is refused. The rest is collected
        // without asking again, and each Tab ends one of the lost entries.
        type("4711\t7\t");
        QCOMPARE(TBlindTyping::TakeLost(), (QStringList{"4711", "7"}));
        QCOMPARE(tries, 1);
        // After a pause this long, text is a new attempt and the callback is asked again.
        typed.time += 6000;
        isStored = true;
        type("4");
        // The character reaches the field through the event loop, so the comparison has to wait
        // for it.
        QTRY_COMPARE(field->text(), "4");
        QCOMPARE(tries, 2);
        QVERIFY(!typed.Press(entry.windowHandle(), Qt::Key_Tab, "\t"));
        QVERIFY(TBlindTyping::TakeLost().isEmpty());
    }

    // A program that was busy reads both at once, and the page is blocked before it gets the key. What comes
    // next waits behind that.
    void AKeyBehindAClickGoesToTheEntryThatItOpens()
    {
        const QWindow page;
        QWidget entry;
        TTypedEntries::LetTypeAhead(entry);
        // If the page got the "4", nothing is outstanding and the next raw key passes. If the key
        // was lost, it belongs to the entry that now shows, and the next one must wait so that the
        // order stays.
        for (const bool isDropped : {false, true}) {
            TTypedKeys typed;
            typed.Press(isDropped ? nullptr : &page, Qt::Key_4, "4");
            QVERIFY(!typed.keys.Takes(entry, QEvent(QEvent::Show)));
            xcb_key_press_event_t next = {};
            next.response_type = XCB_KEY_PRESS;
            QCOMPARE(typed.keys.nativeEventFilter("xcb_generic_event_t", &next, nullptr), isDropped);
        }
    }

    // An entry that is being stored stands there until that is done.
    void AnEscForAnEntryThatHasClosedLeavesNoOther()
    {
        constexpr quint8 escape = 9, digit = 10;
        QWidget entry, page;
        TTypedEntries::LetTypeAhead(entry);
        TTypedKeys typed;
        // Passes a raw key for the given window to the filter and tells whether it was kept from
        // Qt.
        const auto waits = [&](const QWidget& window, quint8 code) {
            xcb_key_press_event_t key = {};
            key.response_type = XCB_KEY_PRESS;
            key.detail = code;
            key.event = xcb_window_t(window.winId());
            return typed.keys.nativeEventFilter("xcb_generic_event_t", &key, nullptr);
        };
        entry.show();
        QVERIFY(!waits(entry, digit));
        entry.hide();
        // The entry is hidden, so Esc has nothing left to close. It is swallowed and not kept for
        // a later entry.
        QVERIFY(waits(entry, escape));
        QVERIFY(!waits(page, digit));  // nothing is before it
        // Unlike Esc, a digit for the closed entry is kept for the next one. From then on even a
        // key for the page has to wait behind it.
        QVERIFY(waits(entry, digit));
        QVERIFY(waits(entry, escape));
        QVERIFY(waits(page, digit));
    }

    void SuggestionsAreNoOtherWindow()
    {
        TTypedKeys typed;
        QWindow dialog, suggestions;
        // The popup flag alone tells the list of suggestions from a real second window. The "4"
        // that it gets must not count as missing in the dialog.
        suggestions.setFlags(Qt::Popup);
        typed.Press(&dialog, Qt::Key_P, "p");
        typed.Press(&suggestions, Qt::Key_4, "4");
        typed.Press(&dialog, Qt::Key_Period, ".");
        QVERIFY(!typed.Press(&dialog, Qt::Key_Return, "\r"));
    }
};

ORVANE_TEST(TLostKeysTest)
#include "lost_keys_test.moc"
