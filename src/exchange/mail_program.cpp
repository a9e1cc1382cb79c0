#include "exchange/mail_program.h"

#include "foundation/errors.h"
#include "foundation/file_tools.h"
#include "foundation/hex_text.h"
#include "foundation/paths.h"
#include "foundation/processes.h"
#include "foundation/temporary_files.h"

#include <QDir>

using namespace std::chrono_literals;

namespace {

constexpr int daysKept = 7;

QString MakeFolderForAttachments()
{
    const QDir temporary(ToDiskPath(GetTempDirectory()));
    for (const QFileInfo& old : temporary.entryInfoList({"orvane-mail-*"}, QDir::Dirs | QDir::NoSymLinks))
        if (old.lastModified().daysTo(QDateTime::currentDateTime()) > daysKept)
            DeleteDirectoryTree(old.filePath(), true);
    const QString name = "orvane-mail-" + NewGuidHex();
    temporary.mkdir(name, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);  // copying tells a failure
    return temporary.absoluteFilePath(name);
}

}  // namespace

void HandMailToProgram(const TMail& mail)
{
    QStringList arguments = {"--utf8"};
    if (!mail.subject.simplified().isEmpty())
        arguments += {"--subject", mail.subject.simplified()};
    if (!mail.text.isEmpty())
        arguments += {"--body", QString(mail.text).remove(u'\r')};
    const QString folder = mail.files.isEmpty() ? QString() : MakeFolderForAttachments();
    for (const QString& file : mail.files) {
        const QString copy = folder + u'/' + QFileInfo(ToDiskPath(file)).fileName();
        CopyFileIfChanged(file, copy);
        arguments += {"--attach", copy};
    }
    if (!mail.to.trimmed().isEmpty())
        arguments += GetRecipients(mail);

    // It fails at once, or not at all; but it may last as long as the mail program that it starts.
    if (StartProcessAndWaitFor(3s, "xdg-email", arguments).value_or(0) != 0)
        throw NqException("!!Das E-Mail-Programm konnte nicht gestartet werden.");
}
