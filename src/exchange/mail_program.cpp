#include "exchange/mail_program.h"

#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/processes.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/hex_text.h"
#include "foundation/text/translation.h"

#include <QDir>
#include <QUrl>

using namespace std::chrono_literals;

namespace {

constexpr int daysKept = 7;
constexpr qsizetype longestBody = 100000;  // an argument of a program ends at 128 KiB

QString MakeFolderForAttachments()
{
    const QDir temporary(ToDiskPath(GetTempDirectory()));
    for (const QFileInfo& old : temporary.entryInfoList({"orvane-mail-*"}, QDir::Dirs | QDir::NoSymLinks))
        if (old.lastModified().daysTo(QDateTime::currentDateTime()) > daysKept)
            DeleteDirectoryTree(old.filePath(), true);
    const QString name = "orvane-mail-" + NewGuidHex();
    // A failure shows when the files are copied.
    temporary.mkdir(name, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    return temporary.absoluteFilePath(name);
}

// The whole mail goes into the address: in --body and --subject, xdg-email reads backslashes as escapes, and
// ends the mail at "\c".
QString MakeMailtoUrl(const TMail& mail)
{
    const auto encoded = [](const QString& text) {
        return QString::fromLatin1(QUrl::toPercentEncoding(text, "@"));
    };
    QStringList recipients = mail.to.trimmed().isEmpty() ? QStringList() : GetRecipients(mail);
    std::ranges::transform(recipients, recipients.begin(), encoded);
    QString body = encoded(QString(mail.text).remove(u'\r').replace(u'\n', "\r\n"));
    if (body.size() > longestBody && !mail.files.isEmpty())
        body = encoded(
            TranslateText("!!Der Text ist zu lang für diese Nachricht. Bitte beachten Sie den Anhang."));
    return "mailto:" + recipients.join(u',') + "?subject=" + encoded(mail.subject.simplified()) +
           "&body=" + body;
}

}  // namespace

void HandMailToProgram(const TMail& mail, const std::function<void()>& onLateFailure)
{
    QStringList arguments = {"--utf8", MakeMailtoUrl(mail)};
    const QString folder = mail.files.isEmpty() ? QString() : MakeFolderForAttachments();
    for (const QString& file : mail.files) {
        const QString copy = folder + u'/' + QFileInfo(ToDiskPath(file)).fileName();
        CopyFileIfChanged(file, copy);
        arguments += {"--attach", copy};
    }

    // xdg-email may run as long as the mail program that it starts. It fails within a moment, or a little
    // later on a busy machine.
    const QString failure = "!!Das E-Mail-Programm konnte nicht gestartet werden.";
    const auto tell = [=] {
        if (onLateFailure)
            onLateFailure();
        TUserPrompts::Current().Tell(failure, TPromptKind::Error);
    };
    if (StartProcessAndWaitFor(3s, "xdg-email", arguments, tell).value_or(0) != 0)
        throw NqException(failure);
}
