#include "installer/network/old_engine_dialogs.h"

#include "configuration/config_keys.h"
#include "dialogs/configure_forms.h"
#include "old_drivers/apollo_engine.h"
#include "old_drivers/old_drivers.h"
#include "old_drivers/old_drivers_keys.h"
#include "support/test_database.h"
#include "support/test_runner.h"
#include "support/test_session.h"

#include <QtWidgets>

class TOldEngineDialogsTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        RegisterOldDrivers();
        RegisterOldEngineDialogs();
    }

    void SetsUpApollo()
    {
        const QTemporaryDir folder;
        TArvConfig config;
        QVERIFY(config.OpenProjectFile(folder.filePath("Arv.nqk")));
        config.Write(keys::DatabaseType, "APOLLO");
        config.Write(keys::ApolloFolder, folder.filePath("Alt"));
        TArvDbs dbs(config);
        dbs.SetConnected(true);

        const auto form = CreateConfigForm(dbs, nullptr);
        QVERIFY(form);
        auto& data = ControlOf<QLineEdit>(*form, "DirectoryEditData");
        QCOMPARE(data.text(), folder.filePath("Alt"));
        auto& convert = ControlOf<QCheckBox>(*form, "CheckBoxConvert");
        const auto codings =
            ControlOf<QWidget>(*form, "rgrNqPersistStringType").findChildren<QRadioButton*>();
        QVERIFY(codings[0]->isChecked() && !codings[1]->isEnabled());
        convert.click();
        codings[1]->click();
        data.setText(folder.filePath("Neu"));
        ControlOf<QLineEdit>(*form, "DirectoryEditLocal").clear();
        QVERIFY(form->SaveSettings());

        QVERIFY(dbs.IsConnected());
        QCOMPARE(config.Read(keys::ApolloLocalFolder), folder.filePath("Neu"));
        QCOMPARE(dbs.GetDataBase().GetPersistStringType(), TNqPersistStringType::pstUTF8String);
        dbs.CreateTable(*config.GetDataBaseDescription()->FindTable(NOTIZ));
        QVERIFY(QFileInfo::exists(folder.filePath("Neu/NOTIZ.DBF")));
        convert.click();
        QVERIFY(codings[0]->isChecked());
    }
};

ORVANE_TEST(TOldEngineDialogsTest)
#include "old_engine_dialogs_test.moc"
