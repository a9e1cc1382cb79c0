#include "interface/forms/lost_keys.h"
#include "support/test_runner.h"

#include <QKeyEvent>
#include <QWindow>
#include <cstring>

class TLostKeysTest : public QObject
{
    Q_OBJECT

private slots:
    // The times of "12" and Enter behind a click, and whether the dialog's Enter counts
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
        TLostKeys keys;
        const QWindow window, dialog;
        quint32 time = 1000;
        const auto press = [&](int key, const QString& text, const QString& receiver) {
            time += 100;
            quint8 native[32] = {2};
            std::memcpy(native + 4, &time, sizeof time);
            keys.nativeEventFilter("xcb_generic_event_t", native, nullptr);
            QKeyEvent event(QEvent::KeyPress, key, {}, text);
            event.setTimestamp(time);
            return !receiver.isEmpty() && keys.Spoils(receiver == "dialog" ? dialog : window, event);
        };
        QVERIFY(!press(Qt::Key_A, "a", "window"));  // before the click
        time += 100;
        QMouseEvent click(QEvent::MouseButtonRelease, QPointF(), QPointF(), Qt::LeftButton, {}, {});
        click.setTimestamp(time);
        QVERIFY(!keys.Spoils(window, click));
        QVERIFY(!press(Qt::Key_1, "1", firstDigit) && !press(Qt::Key_2, "2", secondDigit));
        QTEST(press(Qt::Key_Return, "\r", "dialog"), "isSpoiled");
        QVERIFY(!press(Qt::Key_Return, "\r", "dialog"));
    }
};

ORVANE_TEST(TLostKeysTest)
#include "lost_keys_test.moc"
