/*
 * Checks the page on which the user chooses a database type, and the settings forms of two older
 * engines. The driver registry is shared by the tests: initTestCase fills it and declares two
 * clients missing, so the outcome doesn't depend on the machine. The tests load a page from a
 * configuration, look at the state of its radio buttons, press its buttons and read back what has
 * reached configuration and database.
 */
#include "configuration/config_keys.h"
#include "dialogs/configure_forms.h"
#include "drivers/drivers.h"
#include "installer/network/database_type_page.h"
#include "installer/network/old_engine_dialogs.h"
#include "old_drivers/old_drivers.h"
#include "sql/driver_registry.h"
#include "support/scripted_windows.h"
#include "support/test_database.h"
#include "support/test_runner.h"
#include "support/test_session.h"

#include <QRadioButton>

class TDatabaseTypePageTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void OffersWhatAServerNeeds();
    void AsksBeforeItSaves();
    void KeepsTheSettingsOfOldEngines_data();
    void KeepsTheSettingsOfOldEngines();
};

namespace {

// Stands in for the wizard around the page and just remembers whether the page lets the user go
// on.
struct TWizard : TTamselWizardOptForm
{
    using TTamselWizardOptForm::TTamselWizardOptForm;
    void SetCanContinue(bool isFree) override { canContinue = isFree; }

    bool canContinue = true;
};

// The first word of a button's label is the name of its type; the rest is for the reader. isHidden
// is asked and not isVisible, because the page isn't shown in these tests and isVisible would be
// false for its buttons.
QStringList TypesOf(const QWidget& page, const std::function<bool(const QRadioButton&)>& test)
{
    QStringList types;
    for (const QRadioButton* button : page.findChildren<QRadioButton*>())
        if (!button->isHidden() && test(*button))
            types += button->text().section(u' ', 0, 0);
    return types;
}

}  // namespace

void TDatabaseTypePageTest::initTestCase()
{
    RegisterDrivers();
    RegisterOldDrivers();
    RegisterOldEngineDialogs();
    // Both names have to be registered before this loop, as the result of FindDriver is
    // dereferenced. A copy is changed and registered under the same name, which puts it in the
    // place of the first.
    for (const QString& missing : QStringList{"ADOMSSQL", "OracleNative"}) {
        TDriverType type = *FindDriver(missing);
        type.isClientAvailable = [] { return false; };
        RegisterDriver(type);
    }
}

void TDatabaseTypePageTest::OffersWhatAServerNeeds()
{
    TTestDatabase catalogue;
    catalogue.config.Write(keys::DatabaseType, "Oracle");
    TWizard wizard({.config = &catalogue.config, .dbs = &catalogue.dbs}, nullptr);
    TFormInstOptDBAll page(wizard.GetSession(), &wizard);
    // Both settings have to be made before LoadSettings, which builds the state of the buttons
    // from them.
    page.SetReadOnly(true);
    page.LocalTypesForbidden = true;
    page.LoadSettings();
    QCOMPARE(TypesOf(page, [](const QRadioButton&) { return true; }),
             QStringList({"ADSTABLE", "ADOMSSQL", "OracleNative", "MySQLNative", "Oracle"}));
    // Of the five types ADSTABLE is barred as a local one, and ADOMSSQL and OracleNative lack
    // their clients. None of the five is checked, not even the configured Oracle, so the wizard
    // has to wait for a choice.
    QCOMPARE(TypesOf(page, &QWidget::isEnabled), QStringList({"MySQLNative", "Oracle"}));
    QCOMPARE(TypesOf(page, &QAbstractButton::isChecked), QStringList());
    QVERIFY(!wizard.canContinue);

    // Takes the first type that is enabled, here MySQLNative and not the configured Oracle. Save
    // then has to reach both the configuration and the database object.
    page.SelectUsable();
    QVERIFY(wizard.canContinue);
    QVERIFY(page.Save());
    QCOMPARE(catalogue.config.GetDatabaseType(), "MySQLNative");
    QCOMPARE(catalogue.dbs.GetDataBaseType(), "MySQLNative");
}

void TDatabaseTypePageTest::AsksBeforeItSaves()
{
    TTestDatabase catalogue;
    TFormInstOptDBAll page({.config = &catalogue.config, .dbs = &catalogue.dbs}, nullptr);
    page.LoadSettings();
    page.findChildren<QRadioButton*>().at(3)->setChecked(true);
    TScriptedWindows windows;
    // The click below doesn't return while the question is open, so the answer is queued first.
    // After a No the old type stays and the connection isn't cut.
    windows.Press(ModalNo);
    Click(page, "ButtonEinstellung");
    QCOMPARE(catalogue.config.GetDatabaseType(), "ADSTABLE");
    QVERIFY(catalogue.dbs.IsConnected());

    windows.Press(ModalOk);
    Click(page, "ButtonDBDriverError");
    const QString text = windows.TakeTexts().last();
    // The list of driver errors names the client that initTestCase has declared missing, but not
    // MySQL, which can be used.
    QVERIFY2(text.contains("SQL-Server über ADO):   !!ADO-Schnittstelle") && !text.contains("MySQL"),
             qPrintable(text));
}

void TDatabaseTypePageTest::KeepsTheSettingsOfOldEngines_data()
{
    QTest::addColumn<QString>("type");
    QTest::addColumn<QVariantMap>("inputs");  // by control
    QTest::newRow("MySQL") << "MySQL" << QVariantMap{{"cbxAlias", "werk"}, {"EditMaxTransaktion", 500}};
    QTest::newRow("Oracle") << "Oracle"
                            << QVariantMap{{"cbxAlias", "werk"},
                                           {"EditTableSpace", "PUMPEN"},
                                           {"EditMaxTransaktion", 500},
                                           {"CheckBoxDeleteInsert", false}};
}

void TDatabaseTypePageTest::KeepsTheSettingsOfOldEngines()
{
    QFETCH(QString, type);
    QFETCH(QVariantMap, inputs);
    TTestDatabase catalogue;
    catalogue.config.Write(keys::DatabaseType, type);
    TArvDbsNat database(catalogue.config);
    const auto edited = CreateConfigForm(database, nullptr);
    for (const auto& [name, value] : inputs.asKeyValueRange()) {
        auto& control = ControlOf<QWidget>(*edited, name);
        // The user property is the main value of a control, such as the text of a line edit or the
        // state of a check box. Writing through it lets one loop serve controls of different
        // kinds.
        control.metaObject()->userProperty().write(&control, value);
    }
    QVERIFY(edited->SaveSettings());
    QCOMPARE(catalogue.config.ReadString("DATABASE\\" + type + "\\Alias"), "werk");
    // A second form is built from the same database object, so the values compared below have gone
    // through the configuration and don't come from the controls that were filled.
    const auto shown = CreateConfigForm(database, nullptr);
    for (const auto& [name, value] : inputs.asKeyValueRange()) {
        const auto& control = ControlOf<QWidget>(*shown, name);
        QCOMPARE(control.metaObject()->userProperty().read(&control), value);
    }
}

ORVANE_TEST(TDatabaseTypePageTest)
#include "database_type_page_test.moc"
