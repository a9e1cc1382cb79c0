#include "foundation/system/user_name.h"

#include "support/test_runner.h"

class TUserNameTest : public QObject
{
    Q_OBJECT

private slots:
    void PutsDomainInFront();
};

void TUserNameTest::PutsDomainInFront()
{
    const QByteArray domain = qgetenv("USERDOMAIN");
    const auto restore =
        qScopeGuard([&] { domain.isNull() ? qunsetenv("USERDOMAIN") : qputenv("USERDOMAIN", domain); });
    const QString user = GetCurrentUserName();
    QVERIFY(!user.isEmpty() && !user.contains(u'\\'));
    qunsetenv("USERDOMAIN");
    QCOMPARE(GetCurrentUserName(true), user);
    QCOMPARE(GetCurrentUserName(true, true), QSysInfo::machineHostName() + u'\\' + user);
    qputenv("USERDOMAIN", "WERKSTATT");
    QCOMPARE(GetCurrentUserName(true, true), "WERKSTATT\\" + user);
    QCOMPARE(GetCurrentUserName(false, true), user);
}

ORVANE_TEST(TUserNameTest)
#include "user_name_test.moc"
