/*
 * Checks that backing up a configuration key puts its whole subtree, values and attributes alike,
 * under USER\CDORG at the same path.
 */
#include "configuration/shipped_settings.h"

#include "configuration/config.h"
#include "support/test_runner.h"

#include <QTemporaryDir>

class TShippedSettingsTest : public QObject
{
    Q_OBJECT

private slots:
    void TheCopyReplacesAnOlderOneAndHasAllBelowTheKey()
    {
        const QTemporaryDir folder;
        TArvConfig config;
        QVERIFY(config.OpenProjectFile(folder.filePath("ARV.NQK")));
        // Lies in the target beforehand: a copy that only wrote over existing keys would leave it
        // there, so the old target has to be deleted first.
        config.WriteString("USER\\CDORG\\USER\\Update\\Old", "gone");
        config.WriteInteger("USER\\Update\\Proxy\\Port", 8080);
        config.WriteAttribute("USER\\Update", "Kind", "a|b");
        BackupConfigKeyToCdOrg(config, "\\USER\\Update");
        QCOMPARE(config.ReadInteger("USER\\CDORG\\USER\\Update\\Proxy\\Port"), 8080);
        QCOMPARE(config.FindAttribute("USER\\CDORG\\USER\\Update", "Kind"), "a|b");
        QVERIFY(!config.KeyExists("USER\\CDORG\\USER\\Update\\Old"));
    }
};

ORVANE_TEST(TShippedSettingsTest)
#include "shipped_settings_test.moc"
