/*
 * Sends mails to a test server and compares what arrived with what was written, then checks that
 * each kind of failure gives its own reason. Another test covers handing a mail to the desktop's
 * mail program: shell scripts put first in PATH stand in for xdg-mime and xdg-email, and the
 * latter writes down its arguments. Failures come as NqException, which OutcomeOf turns into text,
 * while a cancelled sending just returns false.
 */
#include "exchange/mail_program.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "support/scripted_prompts.h"
#include "support/test_mail_server.h"
#include "support/test_runner.h"

#include <QTcpServer>

using namespace std::chrono_literals;
using enum TMailEncryption;

namespace {

const TMail order = {"anna@example.com", "shop@example.com", "Order", "Two screws"};

// "sent" means no more than that nothing was thrown; a result of false from the sending is dropped
// here. CheckMailProgram goes through it as well.
QString OutcomeOf(const std::function<void()>& send)
{
    try {
        send();
        return "sent";
    } catch (const NqException& error) {
        return error.Text();
    }
}

// The last argument is asked whether to cancel, and here it never does.
bool Send(const TMail& mail, const TMailServer& server)
{
    return SendMailByServer(mail, server, [] { return false; });
}

}  // namespace

class TMailTest : public QObject
{
    Q_OBJECT

private slots:
    void AMailArrivesAsItWasWritten_data()
    {
        QTest::addColumn<TMailEncryption>("encryption");
        QTest::newRow("plain") << None;
        QTest::newRow("STARTTLS") << StartTls;
        QTest::newRow("TLS") << Tls;
    }
    void AMailArrivesAsItWasWritten()
    {
        QFETCH(TMailEncryption, encryption);
        const TTestMailServer server(encryption);
        const QTemporaryDir folder;
        // The length is given because the bytes start with a zero, where a plain string would end.
        // A line with a single dot would end the mail in SMTP if it were sent as it is, and
        // 140,000 bytes need many lines.
        const QByteArray bytes = QByteArray("\0\xFF\r\n.\r\n", 7).repeated(20'000);
        WriteTextToFile(folder.filePath("Größe \"1\".xml"), bytes);
        WriteTextToFile(folder.filePath("empty.txt"), {});
        // Ends with something like an encoded word and something like another header. In the mail
        // below a line break stands before Bcc; it has to arrive as a blank within the subject,
        // without adding a recipient.
        const QString subject = QString("Bestellung für Köln 🔧 ").repeated(9) + "=?x?= Bcc: spy@example.com";
        const TMail mail = {order.from,
                            "shop+pumps@example.com; boss@müller.example,",
                            QString(subject).replace(" Bcc", "\r\nBcc"),
                            "Laufrad Ø 250\n.\n" + QString(2000, u'x'),
                            {folder.filePath("Größe \"1\".xml"), folder.filePath("empty.txt")},
                            "bench@example.com"};
        QVERIFY(Send(mail, server.settings));
        // Shows that the server is still in step after the difficult mail.
        QVERIFY(Send(order, server.settings));

        const QJsonObject got = server.Mails().value(0);
        // Semicolon and comma both part addresses, the one left over at the end is ignored, and
        // the domain with an umlaut goes out in its ASCII form.
        QCOMPARE(got["to"].toString(), "shop+pumps@example.com boss@xn--mller-kva.example");
        QCOMPARE(got["headers"]["Subject"].toString(), subject);
        QCOMPARE(got["headers"]["Reply-To"].toString(), mail.replyTo);
        QCOMPARE(got["text"].toString(), mail.text);
        // The content comes back as hex digits, so every byte counts. The empty file has to arrive
        // too.
        QCOMPARE(got["files"].toObject(),
                 QJsonObject({{"Größe \"1\".xml", QString::fromLatin1(bytes.toHex())}, {"empty.txt", ""}}));
        QCOMPARE(server.Mails().value(1).value("text").toString(), order.text);
    }

    void WhatIsNotTakenSaysWhy()
    {
        const TTestMailServer server(StartTls);
        const TTestMailServer plain;
        using TChange = std::function<void(TMail&, TMailServer&)>;
        // Each case spoils one thing in a mail and settings that would otherwise do, and names a
        // part of the message expected. The texts with line breaks in an address must be refused,
        // since SMTP would take what follows as a further command.
        const std::vector<std::pair<QString, TChange>> cases = {
            {"Passwort abgelehnt", [](TMail&, TMailServer& s) { s.password = "wrong"; }},
            {"Authentication required", [](TMail&, TMailServer& s) { s.user.clear(); }},
            {"Zertifikat", [](TMail&, TMailServer& s) { s.trustedCertificates.clear(); }},
            {"Verschlüsselung", [&](TMail&, TMailServer& s) { s.port = plain.settings.port; }},
            {"Verschlüsselung", [](TMail&, TMailServer& s) { s.encryption = Tls; }},
            {"nicht erreichbar", [](TMail&, TMailServer& s) { s.port = 1; }},
            {"nicht erreichbar", [](TMail&, TMailServer& s) { s.host = "x@127.0.0.1/y"; }},
            {"No such user", [](TMail& m, TMailServer&) { m.to += ",nobody@example.com"; }},
            {"ungewiss", [](TMail& m, TMailServer&) { m.to = "cut@example.com"; }},
            {"keine E-Mail-Adresse", [](TMail& m, TMailServer&) { m.to = "a@b.c>\r\nRCPT TO:<spy@b.c"; }},
            {"keine E-Mail-Adresse", [](TMail& m, TMailServer&) { m.from += "\n"; }},
            {"Empfängers fehlt", [](TMail& m, TMailServer&) { m.to = " ; "; }},
            {"Anhang", [](TMail& m, TMailServer&) { m.files = {"/missing/order.xml"}; }},
        };
        for (const auto& [reason, change] : cases) {
            // Fresh copies, so that no case inherits the change of the one before.
            TMail mail = order;
            TMailServer settings = server.settings;
            change(mail, settings);
            const QString outcome = OutcomeOf([&] { Send(mail, settings); });
            QVERIFY2(outcome.contains(reason), qPrintable(reason + " <> " + outcome));
        }
        // No case may deliver anything. With the unknown recipient, this includes the known one
        // named beside it.
        QVERIFY(server.Mails().isEmpty() && plain.Mails().isEmpty());
    }

    void ASilentServerIsGivenUpOrCancelled()
    {
        // Nobody accepts or answers here. The system still completes the connection, so the client
        // gets through and then waits for a greeting that doesn't come.
        QTcpServer silent;
        QVERIFY(silent.listen(QHostAddress::LocalHost));
        TMailServer server = {"127.0.0.1", silent.serverPort(), None};
        // Cancelling is no error: the call returns false and throws nothing.
        QVERIFY(!SendMailByServer(order, server, [] { return true; }));
        // Shortens the wait, or the test would take as long as the usual patience.
        server.patience = 1s;
        QVERIFY(OutcomeOf([&] { Send(order, server); }).contains("antwortet nicht"));
    }

    void TheMailProgramGetsFilesThatOutliveOurs()
    {
        const QTemporaryDir folder;
        const QByteArray path = qgetenv("PATH");
        const auto restore = qScopeGuard([&] {
            qputenv("PATH", path);
            qunsetenv("TMP");
        });
        // The folder comes first so that the scripts below win over installed programs. The old
        // path stays behind it, as the scripts need mv.
        qputenv("PATH", folder.path().toUtf8() + ':' + path);
        qputenv("TMP", folder.path().toUtf8());
        const auto install = [&](const QString& name, const QByteArray& script) {
            WriteTextToFile(folder.filePath(name), QByteArray("#!/bin/sh\n" + script));
            QFile::setPermissions(folder.filePath(name),
                                  QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        };
        install("xdg-mime", "echo mail.desktop");
        // One argument per line. Writing to another name and renaming it keeps the waiting test
        // from reading half a file.
        install("xdg-email", R"(printf '%s\n' "$@" > "$TMP/new" && mv "$TMP/new" "$TMP/arguments")");
        // Removes the arguments of the call before, then waits for new ones, since the program
        // runs on its own. If none come in time, the list is empty. An argument with a line break
        // would be split in two.
        const auto argumentsFor = [&](const TMail& mail) {
            QFile told(folder.filePath("arguments"));
            told.remove();
            HandMailToProgram(mail);
            const bool isTold = QTest::qWaitFor([&] { return told.open(QIODevice::ReadOnly); });
            return isTold ? QString::fromUtf8(told.readAll()).trimmed().split(u'\n') : QStringList();
        };
        TMail mail = order;
        // Too long for one argument on a command line. The text then travels as an attachment, and
        // the body just says so.
        mail.text = QString(200000, u'x');
        mail.files = {folder.filePath("order.txt")};
        WriteTextToFile(mail.files[0], "2 screws");
        QVERIFY(argumentsFor(mail).value(1).endsWith("Anhang."));
        mail.text = "C:\\cad\n&bcc=ü";
        const QStringList arguments = argumentsFor(mail);
        // Our file is gone before the attachment is looked at, so the program must have got a
        // copy. Its 8 bytes are "2 screws".
        QFile::remove(mail.files[0]);
        QCOMPARE(GetFileSize64(arguments.value(3)), 8);
        // The line break, & and = of the text are escaped, so its "&bcc=" stays text and doesn't
        // become a field of the mail.
        QCOMPARE(
            arguments.mid(0, 3).join(u'|'),
            "--utf8|mailto:shop@example.com?subject=Order&body=C%3A%5Ccad%0D%0A%26bcc%3D%C3%BC|--attach");

        // A Snap or Flatpak can't read temporary folders.
        WriteTextToFile(mail.files[0], "2 screws");
        // The command in the desktop file decides where the copy goes. An empty name means outside
        // Downloads. The third case gets "order (2).txt" because the second has left order.txt
        // there.
        const std::pair<QByteArray, QString> commands[] = {
            {"/usr/bin/mail %u", {}},
            {"env HINT=1 /snap/bin/mail %u", "order.txt"},
            {"/usr/bin/flatpak run --command=mail org.example.Mail %u", "order (2).txt"}};
        for (const auto& [command, name] : commands) {
            WriteTextToFile(QDir::homePath() + "/applications/mail.desktop",
                            "[Desktop Entry]\nExec=" + command + '\n');
            TScriptedPrompts prompts;
            const QString attached = argumentsFor(mail).value(3);
            QCOMPARE(GetFileSize64(attached), 8);
            // For an empty name both sides must be false: the copy isn't in Downloads, and the
            // user isn't told a path.
            QCOMPARE(attached == QDir::homePath() + "/Downloads/" + name, !name.isEmpty());
            QCOMPARE(prompts.TakeTexts().join(u'\n').contains(attached), !name.isEmpty());
        }

        mail = order;
        // An address that begins with dashes could be taken for an option of xdg-email, so it has
        // to be refused before the program is called.
        mail.to = "--attach=/etc/passwd@example.com";
        QVERIFY(OutcomeOf([&] { HandMailToProgram(mail); }).contains("keine E-Mail-Adresse"));
        install("xdg-email", "exit 3");
        QVERIFY(OutcomeOf([] { HandMailToProgram(order); }).contains("nicht gestartet"));

        // Passes although xdg-email fails by now: xdg-mime still names a mail program, and that is
        // enough for this check.
        QCOMPARE(OutcomeOf(CheckMailProgram), "sent");
        install("xdg-mime", "exit 0");  // as without a mail program
        QVERIFY(OutcomeOf(CheckMailProgram).contains("nicht gestartet"));
        const auto unset = qScopeGuard([] { qunsetenv("MAILER"); });
        // A program named in MAILER counts even when xdg-mime knows none.
        qputenv("MAILER", "mutt");
        QCOMPARE(OutcomeOf(CheckMailProgram), "sent");
    }
};

ORVANE_TEST(TMailTest)
#include "mail_test.moc"
