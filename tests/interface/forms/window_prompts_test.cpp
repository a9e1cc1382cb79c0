/*
 * Checks TWindowPrompts, which puts questions, messages, progress and the login to the user in
 * windows. The answers are scripted beforehand, as the calls wait for their window. AskLogin takes
 * a check function and keeps its window open until that function returns an empty text or the user
 * cancels.
 */
#include "interface/forms/window_prompts.h"

#include "support/scripted_windows.h"
#include "support/test_runner.h"

#include <QLineEdit>
#include <QTextEdit>

class TWindowPromptsTest : public QObject
{
    Q_OBJECT

private slots:
    void AsksAndTells();
    void LoginIsAskedUntilItFits();

private:
    TWindowPrompts m_prompts;
};

void TWindowPromptsTest::AsksAndTells()
{
    TScriptedWindows windows;
    windows.Press(ModalOk);
    m_prompts.Tell("Fertig", TPromptKind::Information);
    windows.Press(ModalRetry);
    // Ask gives back the button, not the modal result that was pressed.
    QCOMPARE(m_prompts.Ask("Datei gesperrt", TPromptKind::Error, PromptRetry | PromptCancel, PromptCancel),
             PromptRetry);
    windows.Press(ModalCancel);
    m_prompts.TellDetails("Fehler", "Zeile 212\r\nArv.nqk");
    // For details the listed text is the details, with "\r\n" turned into "\n".
    QCOMPARE(windows.TakeTexts(), QStringList({"Fertig", "Datei gesperrt", "Zeile 212\nArv.nqk"}));
    const auto progress = m_prompts.StartProgress("Import", true);
    progress->SetMessage("Preisliste");
    progress->SetProgress(3, 10);
    QVERIFY(!progress->IsCancelled());
}

void TWindowPromptsTest::LoginIsAskedUntilItFits()
{
    QStringList passwords;
    // Reads the refusal now visible in the login window, or gives an empty text if none is shown.
    const auto refusal = [] {
        for (const auto* text : QApplication::activeModalWidget()->findChildren<QTextEdit*>())
            if (text->isVisible())
                return text->toPlainText();
        return QString();
    };
    const auto check = [&](const TLogin& login) {
        // Adding the refusal to the password makes a leftover one show up: the list at the end
        // holds bare passwords, so the old text was gone before the check ran.
        passwords += login.password + refusal();  // that of the last attempt has gone
        return login.user == "meier" && login.password == "geheim" ? QString() : QString("Falsches Passwort");
    };
    TScriptedWindows windows;
    windows.Answer([&](QWidget& window) {
        auto* password = qobject_cast<QLineEdit*>(window.focusWidget());
        QCOMPARE(password->echoMode(), QLineEdit::Password);
        QCOMPARE(refusal(), "Kein Server");
        QTest::keyClicks(password, "geheimnis");
        QTest::keyClick(password, Qt::Key_Return);
        QCOMPARE(refusal(), "Falsches Passwort");
        // Typed without clearing the field. That "geheim" arrives alone shows that the refused
        // password does not stay in front of it.
        QTest::keyClicks(window.focusWidget(), "geheim");
        QTest::keyClick(window.focusWidget(), Qt::Key_Return);
    });
    // What follows the line break is shown as a refusal from the start. With the user name given,
    // the focus begins in the password.
    const std::optional<TLogin> login = m_prompts.AskLogin("Anmeldung\nKein Server", {"meier", {}}, check);
    QVERIFY(login);
    QCOMPARE(login->password, "geheim");
    QCOMPARE(passwords, QStringList({"geheimnis", "geheim"}));

    windows.Press(ModalCancel);
    QVERIFY(!m_prompts.AskLogin("Anmeldung", {}, check));
    // Cancelling does not run the check, so the count stays at 2.
    QCOMPARE(passwords.size(), 2);
}

ORVANE_TEST(TWindowPromptsTest)
#include "window_prompts_test.moc"
