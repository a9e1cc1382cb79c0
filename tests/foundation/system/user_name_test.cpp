/*
 * Checks the name of the current user, the choice of the home folder, and acting for another user
 * as root. The functions read and change environment variables, and TOwnerOfHome also the
 * effective user, so the tests keep the former values and put them back. Parts of the last two
 * need root and are skipped without it.
 */
#include "foundation/system/user_name.h"

#include "support/test_runner.h"

#include <QFileInfo>
#include <QTemporaryDir>
#include <pwd.h>
#include <unistd.h>

class TUserNameTest : public QObject
{
    Q_OBJECT

private slots:
    void PutsDomainInFront();
    void EachUserHasHisOwnHome();
    void RootActsForTheOwnerOfAHome();
};

void TUserNameTest::PutsDomainInFront()
{
    const QByteArray domain = qgetenv("USERDOMAIN");
    // A variable that was unset is removed again, as an empty one would not be the same.
    const auto restore =
        qScopeGuard([&] { domain.isNull() ? qunsetenv("USERDOMAIN") : qputenv("USERDOMAIN", domain); });
    const QString user = GetCurrentUserName();
    QVERIFY(!user.isEmpty() && !user.contains(u'\\'));
    qunsetenv("USERDOMAIN");
    // Without USERDOMAIN the domain is left out, unless the second argument asks for the machine's
    // name in its place. That argument alone, without the first, changes nothing.
    QCOMPARE(GetCurrentUserName(true), user);
    QCOMPARE(GetCurrentUserName(true, true), QSysInfo::machineHostName() + u'\\' + user);
    qputenv("USERDOMAIN", "WERKSTATT");
    QCOMPARE(GetCurrentUserName(true, true), "WERKSTATT\\" + user);
    QCOMPARE(GetCurrentUserName(false, true), user);
}

void TUserNameTest::EachUserHasHisOwnHome()
{
    const QByteArray home = qgetenv("HOME");
    const auto restore = qScopeGuard([&] {
        for (const char* folder : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME"})
            qputenv(folder, home);
    });
    UseOwnHome();
    QCOMPARE(qgetenv("HOME"), home);
    qunsetenv("HOME");
    UseOwnHome();
    QCOMPARE(qgetenv("HOME"), QByteArray(getpwuid(geteuid())->pw_dir));
    const QTemporaryDir ofUser;
    qputenv("HOME", ofUser.path().toUtf8());
    // Once the folder belongs to somebody else, HOME must be replaced by the home from the user
    // database. Only root gets past chown, hence the entry of user 0 below.
    if (chown(ofUser.path().toUtf8().constData(), 4711, 4711) != 0)
        QSKIP("Only root can give a folder away.");
    UseOwnHome();
    QCOMPARE(qgetenv("HOME"), QByteArray(getpwuid(0)->pw_dir));
}

void TUserNameTest::RootActsForTheOwnerOfAHome()
{
    const auto ownsHome = [](const passwd& account) {
        // Many system accounts name a home that is missing or belongs to root, so the owner is
        // compared as well.
        const QFileInfo home(QFile::decodeName(account.pw_dir));
        return account.pw_uid != 0 && home.exists() && home.ownerId() == account.pw_uid;
    };
    const passwd* account = getpwent();
    while (account && !ownsHome(*account))
        account = getpwent();
    if (geteuid() != 0 || !account)
        QSKIP("Only root can act for another user who has a home.");
    // account points into storage that later calls for user entries may overwrite, so the values
    // are copied first.
    const uid_t user = account->pw_uid;
    const QByteArray home = account->pw_dir, ofRoot = qgetenv("HOME");
    {
        // A path below the home is enough to find the owner. The effective user and HOME are
        // switched for as long as the object lives, so the block's end must bring root back.
        const TOwnerOfHome owner(QFile::decodeName(home) + "/programs/new");
        QCOMPARE(geteuid(), user);
        QCOMPARE(qgetenv("HOME"), home);
    }
    QCOMPARE(geteuid(), 0u);
    QCOMPARE(qgetenv("HOME"), ofRoot);
    // The path lies in no user's home, so root stays root.
    const TOwnerOfHome nobody("/opt/programs");
    QCOMPARE(geteuid(), 0u);
}

ORVANE_TEST(TUserNameTest)
#include "user_name_test.moc"
