/*
 * Checks two helpers whose effect lasts as long as the object they return: the wait cursor and the
 * form that lays a message over a hosted control.
 */
#include "interface/forms/waiting.h"

#include "interface/forms/form.h"
#include "interface/forms/message_dialogs.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"

#include <QLabel>

class TWaitingTest : public QObject
{
    Q_OBJECT

private slots:
    void RestoresCursor();
    void HostMessageHidesItsControl();
};

void TWaitingTest::RestoresCursor()
{
    {
        const auto outer = CreateWaitCursor();
        const auto inner = CreateWaitCursor(Qt::BusyCursor);
        TScriptedWindows windows;
        // The box must show an arrow although two wait cursors are set, and afterwards give back
        // the inner one.
        windows.Answer([](QWidget& box) {
            QCOMPARE(QApplication::overrideCursor()->shape(), Qt::ArrowCursor);
            box.close();
        });
        ShowInfoMessage("Der Server antwortet nicht.");
        QCOMPARE(QApplication::overrideCursor()->shape(), Qt::BusyCursor);
    }
    QVERIFY(!QApplication::overrideCursor());
}

void TWaitingTest::HostMessageHidesItsControl()
{
    // The pointer turns null when the label is deleted, which shows below that the form takes it
    // along.
    const QPointer<QLabel> hosted(new QLabel("Zeichnung"));
    {
        const auto form = CreateHostMessageForm("Laden...", true, hosted);
        QVERIFY(form->isVisible() && hosted->isVisible());
        // At the middle of the hosted label the message is found, so it lies on top.
        QCOMPARE(qobject_cast<QLabel*>(form->childAt(hosted->geometry().center()))->text(), "Laden...");
    }
    QVERIFY(!hosted);
}

ORVANE_TEST(TWaitingTest)
#include "waiting_test.moc"
