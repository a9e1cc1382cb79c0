#include "foundation/system/user_name.h"

#include "foundation/text/encodings.h"
#include "foundation/text/text.h"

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
