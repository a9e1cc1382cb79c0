/*
 * Finds out who is at work, even behind root's rights, and steers the environment so that files
 * land in the right home. GetWorkstationUser reads the account, and GetCurrentUserName fills its
 * gaps from the environment. UseOwnHome moves the process to its own account's home for good,
 * whereas TOwnerOfHome switches identity and environment for its lifetime and then goes back. Both
 * act on the whole process, so other threads see the change.
 */
#include "foundation/system/user_name.h"

#include "foundation/text/encodings.h"
#include "foundation/text/text.h"

#include <QDir>
#include <QFileInfo>
#include <QSysInfo>
#include <array>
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

// The ids left by sudo and pkexec count only with root's rights. A missing one reads as 0, so the
// larger is the one that is set: SUDO_UID 1000 gives 1000, and without either it is the real user
// id.
uint GetIdOfUser()
{
    const int behindRoot =
        std::max(qEnvironmentVariableIntValue("SUDO_UID"), qEnvironmentVariableIntValue("PKEXEC_UID"));
    return geteuid() == 0 && behindRoot > 0 ? uint(behindRoot) : getuid();
}

bool IsRootForAnotherUser() { return geteuid() == 0 && GetIdOfUser() != 0; }

namespace {

constexpr std::array settingsFolders = {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME"};

// The user whose home holds the folder, which need not exist yet. None for root's own, and where root has
// made a folder there: that user couldn't change it.
const passwd* FindOwnerOfHome(const QString& folder)
{
    // Climbs until a place is its owner's home. For "/home/u/.config/x" a missing "x" is skipped,
    // ".config" must not be root's, and "/home/u" matches.
    for (QDir place(folder); !place.isRoot(); place.setPath(QFileInfo(place.path()).path())) {
        const QFileInfo info(place.path());
        if (!info.exists())
            continue;
        const passwd* account = info.ownerId() != 0 ? getpwuid(info.ownerId()) : nullptr;
        if (!account)
            return nullptr;
        if (QFileInfo(QFile::decodeName(account->pw_dir)).canonicalFilePath() == info.canonicalFilePath())
            return account;
    }
    return nullptr;
}

}  // namespace

TOwnerOfHome::TOwnerOfHome(const QString& folder)
{
    const passwd* owner = geteuid() == 0 && QDir::isAbsolutePath(folder) ? FindOwnerOfHome(folder) : nullptr;
    if (!owner)
        return;
    for (const char* name : settingsFolders) {
        if (qEnvironmentVariableIsSet(name))
            m_environment[name] = qgetenv(name);
        qunsetenv(name);
    }
    // HOME is saved every time, so a filled map tells the destructor that there is something to
    // undo.
    m_environment["HOME"] = qgetenv("HOME");
    qputenv("HOME", owner->pw_dir);
    m_group = getegid();
    // The group goes first: once the effective user is no longer root, it could not be changed.
    std::ignore = setegid(owner->pw_gid);
    std::ignore = seteuid(owner->pw_uid);
}

TOwnerOfHome::~TOwnerOfHome()
{
    if (m_environment.empty())
        return;
    // Root's user id comes back first, since setting the group needs its rights.
    std::ignore = seteuid(0);
    std::ignore = setegid(m_group);
    for (const auto& [name, value] : m_environment)
        qputenv(name.constData(), value);
}

void UseOwnHome()
{
    const QString home = qEnvironmentVariable("HOME");
    const passwd* account = getpwuid(geteuid());
    if (account && home.isEmpty())
        qputenv("HOME", account->pw_dir);
    if (geteuid() != 0 || !account || !QFileInfo::exists(home) || QFileInfo(home).ownerId() == 0)
        return;
    // The display's key lies in the home of its user.
    if (const QString key = home + "/.Xauthority";
        !qEnvironmentVariableIsSet("XAUTHORITY") && QFileInfo::exists(key))
        qputenv("XAUTHORITY", QFile::encodeName(key));
    // These may still point into the other user's home, and they would win over HOME.
    for (const char* folder : settingsFolders)
        qunsetenv(folder);
    qputenv("HOME", account->pw_dir);
}
