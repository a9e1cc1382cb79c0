/*
 * Sends one mail through a test server three times, with scripted answers for the windows that
 * Send opens. The first call is cancelled, the second fills in the settings dialog and delivers,
 * and the third must fail on a bad password. The steps depend on their order, because the
 * session's configuration carries the settings of the second call into the third.
 */
#include "dialogs/email.h"

#include "dialogs/dialogs_keys.h"
#include "support/scripted_prompts.h"
#include "support/scripted_windows.h"
#include "support/test_mail_server.h"
#include "support/test_runner.h"
#include "support/test_session.h"

#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QSpinBox>

class TEmailTest : public QObject
{
    Q_OBJECT

private slots:
    void TheFirstMailAsksForTheWayAndAFailureIsTold()
    {
        const TTestMailServer server;
        TTestSession session;
        TScriptedWindows windows;
        TScriptedPrompts prompts;
        TNqEmail email(session.form);
        email.HdrFrom = "Bench <bench@example.com>";
        // Mixes both separators, and puts a comma inside a quoted name that must not split the
        // address. Three bare addresses have to come out.
        email.HdrTo = "boss@example.com, \"Meier, Eva\" <shop@example.com>; Kunz <max@example.com>";
        email.EmailText = {"2 Schrauben", "1 Dichtung"};

        windows.Answer(&QWidget::close);
        QVERIFY(!email.Send());

        const auto confirm = [](QWidget& dialog) { QTest::keyClick(&dialog, Qt::Key_Return); };
        windows.Answer([&](QWidget& dialog) {
            const auto type = [&](const QString& name, const QString& text) {
                ControlOf<QLineEdit>(dialog, name).setText(text);
            };
            ControlOf<QComboBox>(dialog, "ComboSystem").setCurrentIndex(nqdSmtp);
            ControlOf<QComboBox>(dialog, "ComboEncryption").setCurrentIndex(int(TMailEncryption::None));
            // The port stands at 25 for SMTP without encryption, until the test server's own port
            // replaces it.
            QCOMPARE(ControlOf<QDoubleSpinBox>(dialog).value(), 25);
            ControlOf<QDoubleSpinBox>(dialog).setValue(server.settings.port);
            type("EditUser", server.settings.user);
            type("EditPassword", server.settings.password);
            confirm(dialog);
            QVERIFY(dialog.isVisible());
            const auto errors = [&] {
                const QList<QLabel*> labels = dialog.findChildren<QLabel*>();
                return std::ranges::count_if(labels, [](const QLabel* label) {
                    return label->isVisible() && label->text().contains("Bitte");
                });
            };
            // Server and sender are still empty, so two visible labels complain. The host brings
            // the count to 1, "anna@" leaves it there, and a full address brings it to 0.
            QCOMPARE(errors(), 2);
            type("EditServer", server.settings.host);
            QCOMPARE(errors(), 1);
            type("EditSender", " anna@");
            QCOMPARE(errors(), 1);
            type("EditSender", " Anna <anna@example.com>");
            QCOMPARE(errors(), 0);
            confirm(dialog);
        });
        QVERIFY(email.Send());
        const QJsonObject mail = server.Mails().value(0);
        QCOMPARE(mail["from"].toString(), "anna@example.com");
        QCOMPARE(mail["to"].toString(), "boss@example.com shop@example.com max@example.com");
        // The sender typed in the dialog becomes "from", so the mail's own HdrFrom survives only
        // as the reply address.
        QCOMPARE(mail["headers"]["Reply-To"].toString(), "bench@example.com");
        QCOMPARE(mail["text"].toString(), "2 Schrauben\n1 Dichtung");
        QVERIFY(!session.config.ReadString(keys::EmailPassword).contains("geheim"));

        // Replaces just the stored password. The one scripted answer below is for the failure
        // message, so the other settings have to come from the configuration.
        session.config.WriteEncryptedString(keys::EmailPassword, "wrong", 1);
        windows.Press(ModalOk);
        QVERIFY(!email.Send());
        QVERIFY(windows.TakeTexts().value(0).contains("Passwort abgelehnt"));
        QCOMPARE(server.Mails().size(), 1);
        QVERIFY(prompts.TakeTexts().contains("!!E-Mail wird gesendet"));
    }
};

ORVANE_TEST(TEmailTest)
#include "email_test.moc"
