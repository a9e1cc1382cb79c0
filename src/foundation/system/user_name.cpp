#include "foundation/system/user_name.h"

#include "foundation/text/encodings.h"
#include "foundation/text/text.h"

#include <QFileInfo>
#include <QSysInfo>
#include <pwd.h>
#include <unistd.h>

TWorkstationUser GetWorkstationUser()
{
    const passwd* account = getpwuid(getuid());
    const QString name = account ? Utf8ToWide(account->pw_name) : QString();
    // An account of a Windows domain is named "DOMAIN\user".
    return {TextAfterChar(name, u'\\'), TextBeforeChar(name, u'\\')};
}

QString GetCurrentUserName(bool withDomain, bool computerNameAllowed)
{
    auto [user, domain] = GetWorkstationUser();
    if (user.isEmpty())
        user = qEnvironmentVariable("USERNAME", qEnvironmentVariable("USER"));
    if (user.isEmpty())
        return "QBY-Default-User";
    if (domain.isEmpty())
        domain = qEnvironmentVariable("USERDOMAIN");
    if (domain.isEmpty() && computerNameAllowed)
        domain = QSysInfo::machineHostName();
    return withDomain && !domain.isEmpty() ? domain + u'\\' + user : user;
}

uint GetIdOfUser()
{
    const int behindRoot =
        std::max(qEnvironmentVariableIntValue("SUDO_UID"), qEnvironmentVariableIntValue("PKEXEC_UID"));
    return geteuid() == 0 && behindRoot > 0 ? uint(behindRoot) : getuid();
}

bool IsRootForAnotherUser() { return geteuid() == 0 && GetIdOfUser() != 0; }

void LeaveForeignHome()
{
    const QString home = qEnvironmentVariable("HOME");
    const passwd* account = getpwuid(geteuid());
    if (geteuid() != 0 || !account || !QFileInfo::exists(home) || QFileInfo(home).ownerId() == 0)
        return;
    // The display's key lies in the home of its user.
    if (const QString key = home + "/.Xauthority";
        !qEnvironmentVariableIsSet("XAUTHORITY") && QFileInfo::exists(key))
        qputenv("XAUTHORITY", QFile::encodeName(key));
    for (const char* folder : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME"})
        qunsetenv(folder);
    qputenv("HOME", account->pw_dir);
}
