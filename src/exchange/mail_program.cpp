#include "exchange/mail_program.h"

#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/processes.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/encodings.h"
#include "foundation/text/hex_text.h"
#include "foundation/text/translation.h"

#include <QDir>
#include <QProcess>
#include <QRegularExpression>
#include <QStandardPaths>
#include <QUrl>

using namespace std::chrono_literals;

namespace {

constexpr int daysKept = 7;
constexpr qsizetype longestBody = 100000;  // an argument of a program ends at 128 KiB

const QString notStarted = "!!Das E-Mail-Programm konnte nicht gestartet werden. In den E-Mail-Optionen "
                           "können Sie stattdessen einen E-Mail-Server eintragen.";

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

// The name of its desktop entry, which is empty without one. None when a busy machine doesn't tell.
std::optional<QString> FindMailProgram()
{
    QProcess query;
    query.start("xdg-mime", {"query", "default", "x-scheme-handler/mailto"});
    if (!query.waitForFinished(3000) && query.error() != QProcess::FailedToStart)
        return std::nullopt;
    return QString::fromLocal8Bit(query.readAllStandardOutput()).trimmed();
}

// A Snap or Flatpak reads neither temporary nor hidden folders, and many get only the text of a mail.
bool IsMailProgramConfined()
{
    const QString name = FindMailProgram().value_or(QString());
    QFile entry(QStandardPaths::locate(QStandardPaths::ApplicationsLocation, name));
    if (!entry.open(QFile::ReadOnly))
        return false;
    static const QRegularExpression confined("^(/|Exec=).*\\b(snap|snapd|flatpak)\\b",
                                             QRegularExpression::MultilineOption);
    return (entry.fileName() + u'\n' + Utf8ToWide(entry.readAll())).contains(confined);
}

QString NewFileIn(const QDir& folder, const QString& name)
{
    const QString base = QFileInfo(name).completeBaseName();
    QString path = folder.filePath(name);
    for (int number = 2; QFileInfo::exists(path); ++number)
        path = folder.filePath(base + " (" + QString::number(number) + u')' + name.mid(base.size()));
    return path;
}

QStringList CopyAttachments(const QStringList& files)
{
    const bool isConfined = IsMailProgramConfined();
    const QDir folder(isConfined ? QStandardPaths::writableLocation(QStandardPaths::DownloadLocation)
                                 : MakeFolderForAttachments());
    folder.mkpath(".");
    QStringList copies;
    for (const QString& file : files) {
        copies += NewFileIn(folder, QFileInfo(ToDiskPath(file)).fileName());
        CopyFileIfChanged(file, copies.last());
    }
    if (isConfined)  // before the mail program covers our windows
        TUserPrompts::Current().Tell(
            TranslateText("!!Wenn der Anhang in der E-Mail fehlt, fügen Sie ihn bitte selbst hinzu. Er liegt "
                          "hier:") +
                u'\n' + copies.join(u'\n'),
            TPromptKind::Information);
    return copies;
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

void CheckMailProgram()
{
    // xdg-email asks the desktop only without these.
    const bool hasOther = !qEnvironmentVariableIsEmpty("MAILER") ||
                          !QStandardPaths::findExecutable("xdg-email-hook.sh").isEmpty();
    if (!hasOther && FindMailProgram() == QString())
        throw NqException(notStarted);
}

void HandMailToProgram(const TMail& mail, const std::function<void()>& onLateFailure)
{
    QStringList arguments = {"--utf8", MakeMailtoUrl(mail)};
    if (!mail.files.isEmpty())
        for (const QString& copy : CopyAttachments(mail.files))
            arguments += {"--attach", copy};

    // xdg-email may run as long as the mail program that it starts. It fails within a moment, or a little
    // later on a busy machine.
    const auto tell = [=] {
        if (onLateFailure)
            onLateFailure();
        TUserPrompts::Current().Tell(notStarted, TPromptKind::Error);
    };
    if (StartProcessAndWaitFor(3s, "xdg-email", arguments, tell).value_or(0) != 0)
        throw NqException(notStarted);
}
