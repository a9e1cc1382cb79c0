/*
 * Drives the dialogs for database settings as a user would and checks what reaches the
 * configuration, the stored password and the open connection. Controls are found by name, and
 * modal windows and login prompts are answered from scripts that must be queued before the call
 * that opens them. The recurring rule is that settings, password and connection change together on
 * success, while a refusal or an error leaves the old password in place. The server cases fill and
 * read different dialogs through one loop, and the last one replaces the network by callbacks.
 */
#include "dialogs/configure_forms.h"

#include "configuration/config_keys.h"
#include "dialogs/database_settings_page.h"
#include "dialogs/dialogs_keys.h"
#include "dialogs/local_engine_dialog.h"
#include "dialogs/server_dialogs.h"
#include "dialogs/sql_server_dialog.h"
#include "drivers/ado_engine.h"
#include "drivers/local_engine.h"
#include "drivers/server_settings.h"
#include "foundation/system/errors.h"
#include "support/ordinary_rights.h"
#include "support/scripted_prompts.h"
#include "support/scripted_windows.h"
#include "support/test_database.h"
#include "support/test_runner.h"
#include "support/test_server.h"
#include "support/test_session.h"

#include <QtWidgets>

class TConfigureFormsTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { KeepOrdinaryRights(); }
    void ChangesThePasswordOnlyWhenAllWorks();
    void KeepsThePasswordThatTheSettingsHold();
    void LendsItsControlsToAPage();
    void PageTellsWhetherItHasSaved();
    void TypedConnectionTextsReachTheNextEngine();
    void SavesTheSettingsOfServers_data();
    void SavesTheSettingsOfServers();
    void MovesAnOpenConnectionToAnotherDatabase();
    void ListsServersAndTheirDatabases();
};

namespace {

// Opening the popup is what makes a dialog fetch its entries, so the items are read after it. Two
// calls count as two openings by the user.
QStringList DropDown(QComboBox& list)
{
    list.showPopup();
    list.hidePopup();
    QStringList items;
    for (int i = 0; i < list.count(); ++i)
        items += list.itemText(i);
    return items;
}

}  // namespace

void TConfigureFormsTest::ChangesThePasswordOnlyWhenAllWorks()
{
    TTestDatabase catalogue;
    catalogue.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, "4711"}}));
    catalogue.dbs.InsertRecord(DOKU, MakeRecord({{DOKU::D_NR, "BA"}}));
    // A second connection to the same tables. While it lives the password can't be changed, which
    // is what the second attempt below runs into.
    auto other = std::make_unique<TArvDbsDataBaseADSTable>(catalogue.config);
    other->Connect({}, false);
    const auto password = [&] { return catalogue.dbs.GetDataBase().GetStoredPassword(); };

    TScriptedWindows windows;
    windows.Answer([&](QWidget& dialog) {
        auto& edit = ControlOf<QLineEdit>(dialog, "edtPassword");
        QGuiApplication::clipboard()->setText("Gehäuse 7");
        edit.paste();
        // The umlaut is dropped from pasted text, and the password stored later is the shortened
        // one.
        QCOMPARE(edit.text(), "Gehuse 7");
        for (int attempt = 0; attempt < 2; ++attempt) {
            QTest::keyClick(&edit, Qt::Key_Return);
            QVERIFY(dialog.isVisible());
            QVERIFY(catalogue.dbs.IsConnected());
            QCOMPARE(password(), "");
        }
        // Closes the second connection, so the third Return can succeed and end the dialog.
        other.reset();
        QTest::keyClick(&edit, Qt::Key_Return);
    });
    // The answers are used up in this order: No ends the first attempt, Yes and Ok belong to the
    // second, which fails on the open table, and the last Yes lets the third through. Another
    // question in the dialog would shift them all.
    windows.Press(ModalNo);
    windows.Press(ModalYes);
    windows.Press(ModalOk);  // it is open elsewhere
    windows.Press(ModalYes);
    ShowConfigForm(catalogue.dbs, nullptr);
    QVERIFY(windows.TakeTexts().value(2).contains(catalogue.folder.filePath("Data/KATALOG.adt")));
    QCOMPARE(password(), "Gehuse 7");
    QVERIFY(catalogue.config.KeyExists(keys::DocumentPassword));  // the documents are still plain
    QCOMPARE(catalogue.config.ReadEncryptedString(keys::DocumentPassword), "");
    QCOMPARE(catalogue.dbs.GetTableRecordCount(MAT), 1);

    const auto form = CreateConfigForm(catalogue.dbs, nullptr);
    // Clearing the field takes the password off again. The key must vanish from the settings, and
    // the record must still be readable without it.
    ControlOf<QLineEdit>(*form, "edtPassword").clear();
    windows.Press(ModalYes);
    QVERIFY(form->SaveSettings());
    QVERIFY(!catalogue.config.KeyExists(keys::AdsTablePassword));
    QCOMPARE(catalogue.dbs.GetTableRecordCount(MAT), 1);
}

void TConfigureFormsTest::KeepsThePasswordThatTheSettingsHold()
{
    TTestDatabase catalogue;
    TDialogADSTableConfig form(catalogue.dbs, nullptr);
    ControlOf<QLineEdit>(form, "edtPassword").setText("neu");
    const QString project = catalogue.config.GetProjectFileName();
    TScriptedWindows windows;
    TScriptedPrompts prompts;
    QVERIFY(QFile(project).resize(1));  // a damaged file is never written
    windows.Press(ModalYes);
    // The user has agreed, but the settings can't be written. The exception must leave password
    // and connection as they were, or the tables would need a password that is recorded nowhere.
    QVERIFY_THROWS_EXCEPTION(NqException, form.SaveSettings());
    QCOMPARE(catalogue.dbs.GetDataBase().GetStoredPassword(), "");
    QVERIFY(catalogue.dbs.IsConnected());

    // A file that can't be written is refused with a message and false instead of an exception. No
    // further answer is queued for a question about the password.
    QVERIFY(QFile::setPermissions(project, QFile::ReadOwner));
    QVERIFY(!form.SaveSettings());
    QVERIFY(prompts.TakeTexts().join(u' ').contains("keine Änderungen"));
}

void TConfigureFormsTest::TypedConnectionTextsReachTheNextEngine()
{
    TTestDatabase catalogue;
    TDialogADOConfig form(catalogue.dbs, nullptr);
    ControlOf<QLineEdit>(form, "edtConnectionString").setText("Driver=x");
    QVERIFY(form.SaveSettings());
    // The text is held in a static member, so it is taken out and cleared in one step. Left there,
    // it would reach the engines of later cases.
    const QString typed = std::exchange(TArvDbsDataBaseADO::TypedConnectionText, {});
    QCOMPARE(typed, "Driver=x");
}

void TConfigureFormsTest::LendsItsControlsToAPage()
{
    TTestDatabase catalogue;
    catalogue.config.Write(keys::AdsTableCoding, "pstString");
    QWidget page;
    auto form = CreateConfigForm(catalogue.dbs, nullptr);
    // The controls move to the page, so from here on they are looked up there and no longer in the
    // form.
    form->EmbedControls(&page);
    // A child of a hidden window counts as invisible, so the page must be shown before isVisible
    // says anything about the controls.
    page.show();
    const QStringList optional = {"DirectoryEditLocal", "rgrNqPersistStringType", "edtPassword"};
    const auto isShown = [&](const QString& name) { return ControlOf<QWidget>(page, name).isVisible(); };
    QVERIFY(std::ranges::all_of(optional, isShown));
    // The flags take effect with LoadSettings. FixUtf8 also decides what is saved: the settings
    // began with pstString and end with pstUTF8String.
    form->ShowLocalFolder = form->ShowPassword = false;
    form->FixUtf8 = true;
    form->LoadSettings();
    QVERIFY(std::ranges::none_of(optional, isShown));

    auto& data = ControlOf<QLineEdit>(page, "DirectoryEditData");
    QCOMPARE(data.text(), catalogue.folder.filePath("Data"));
    data.setText("Neu");
    QCOMPARE(form->CheckSettings().size(), 1);  // the user's tables are still there
    ControlOf<QLineEdit>(page, "DirectoryEditLocal").clear();
    QCOMPARE(form->CheckSettings(), QStringList());

    QVERIFY(form->SaveSettings());
    QCOMPARE(catalogue.config.Read(keys::AdsTableCoding), "pstUTF8String");
    // The relative name was completed with the folder of the catalogue. The connection has
    // followed to the new folder, where no KATALOG exists yet.
    QCOMPARE(catalogue.config.Read(keys::AdsTableDataFolder), catalogue.folder.filePath("Neu"));
    QVERIFY(catalogue.dbs.IsConnected() && !catalogue.dbs.TableExists(KATALOG));
    form.reset();
    QVERIFY(!page.findChild<QWidget*>());
}

void TConfigureFormsTest::PageTellsWhetherItHasSaved()
{
    TTestSession session;
    TFormOptDBSpezial page(session.form.GetSession(), nullptr);
    page.LoadSettings();
    // Saving has to close the database, and this callback may forbid it. The page must pass the
    // refusal on as false.
    session.dbs.OnBeforeClose = [](bool) { return false; };
    QVERIFY(!page.Save());
    session.dbs.OnBeforeClose = {};
    QVERIFY(page.Save());
}

void TConfigureFormsTest::SavesTheSettingsOfServers_data()
{
    // In each row the control for the server gets the value "werk", and serverKey names the
    // setting where that value must arrive. For MySQL this is DATABASE\MySQLNative\Host.
    QTest::addColumn<QString>("type");
    QTest::addColumn<QVariantMap>("inputs");  // by control
    QTest::addColumn<QString>("serverKey");
    QTest::newRow("MySQL") << "MySQLNative"
                           << QVariantMap{{"edtServer", "werk"},
                                          {"edtDatabase", "pumpen"},
                                          {"edtPort", 3307},
                                          {"cbxSupportTransaction", true}}
                           << "Host";
    QTest::newRow("SQL Server") << "ADOMSSQL"
                                << QVariantMap{{"cbxDataSource", "werk"},
                                               {"cbxInitialCatalog", "pumpen"},
                                               {"cbxNetworkLibrary", "!!Named Pipes"},
                                               {"cbxUseNTSecurity", true}}
                                << "DataSource";
    QTest::newRow("Oracle") << "OracleNative"
                            << QVariantMap{{"EditAlias", "werk"},
                                           {"EditTableSpace", "PUMPEN"},
                                           {"CheckBoxDeleteInsert", false},
                                           {"CheckBoxUseClobs", true}}
                            << "Alias";
}

void TConfigureFormsTest::SavesTheSettingsOfServers()
{
    QFETCH(QString, type);
    QFETCH(QVariantMap, inputs);
    QFETCH(QString, serverKey);
    inputs["EditMaxTransaktion"] = 500;
    TTestDatabase catalogue;
    catalogue.config.Write(keys::DatabaseType, type);
    TArvDbsNat database(catalogue.config);

    TScriptedWindows windows;
    // Cancel has to come first: after Ok the value would be in the settings already, and a Cancel
    // that saved by mistake would go unnoticed.
    for (const int result : {ModalCancel, ModalOk}) {
        windows.Answer([&](QWidget& dialog) {
            for (const auto& [name, value] : inputs.asKeyValueRange()) {
                auto& control = ControlOf<QWidget>(dialog, name);
                // Qt marks one property of a control as the one the user edits, such as the text
                // of a line edit or the state of a check box. Going through it lets one loop fill
                // them all.
                control.metaObject()->userProperty().write(&control, value);
            }
            static_cast<TNqForm&>(dialog).SetModalResult(result);
        });
        ShowConfigForm(database, nullptr);
        QCOMPARE(catalogue.config.ReadString("DATABASE\\" + type + '\\' + serverKey) == "werk",
                 result == ModalOk);
    }
    const auto form = CreateConfigForm(database, nullptr);
    for (const auto& [name, value] : inputs.asKeyValueRange()) {
        const auto& control = ControlOf<QWidget>(*form, name);
        // A fresh form has to show the values again, which proves that they were read back from
        // the settings and not kept in the first dialog.
        QCOMPARE(control.metaObject()->userProperty().read(&control), value);
    }
}

void TConfigureFormsTest::MovesAnOpenConnectionToAnotherDatabase()
{
    TTestServer server;
    TTestDatabase catalogue;
    server.AddDatabase(catalogue.config);
    server.Execute("create database pumpen");
    TArvDbs& dbs = catalogue.dbs;
    dbs.Reconnect();
    // Uses a new form each time, so its fields start from the saved settings. Saving is expected
    // to succeed even for a database that doesn't exist.
    const auto moveTo = [&](const QString& name) {
        const auto form = CreateConfigForm(dbs, nullptr);
        ControlOf<QLineEdit>(*form, "edtDatabase").setText(name);
        QVERIFY(form->SaveSettings());
    };
    moveTo("pumpen");
    QCOMPARE(dbs.OpenSqlQuery("select database()").ReadQueryFieldByIndex(0), "pumpen");

    // After a slip of the finger the user cancels the login, and mends the name.
    TScriptedPrompts prompts;
    prompts.AnswerLogin({});
    moveTo("pumpne");
    QVERIFY(!dbs.IsConnected());
    QVERIFY(prompts.TakeTexts().join(u' ').contains("pumpne"));
    moveTo("pumpen");
    // The failed move left the connection closed, so it is opened here before the server is asked
    // for its current database.
    dbs.SetConnected(true);
    QCOMPARE(dbs.OpenSqlQuery("select database()").ReadQueryFieldByIndex(0), "pumpen");
}

void TConfigureFormsTest::ListsServersAndTheirDatabases()
{
    TTestDatabase catalogue;
    TSqlServerSettings settings;
    settings.dataSource = "alt";
    settings.initialCatalog = "pumpen";
    settings.Save(catalogue.config);
    TArvDbsNat database(catalogue.config);
    database.SetLogin({"meier", "richtig"});

    TDialogADOMSSQLConfig form(database, nullptr);
    QStringList asked;
    form.OnListServers = [] { return QStringList{"aaa", "neu"}; };
    form.OnListDatabases = [&](const QString& server, const TLogin& login) {
        // Noted before the password is checked, so refused calls are listed too.
        asked += server + u' ' + login.user;
        if (login.password != "richtig")
            throw NqException("refused");
        return QStringList{"master", "ventile"};
    };
    auto& servers = ControlOf<QComboBox>(form, "cbxDataSource");
    auto& databases = ControlOf<QComboBox>(form, "cbxInitialCatalog");
    QCOMPARE(DropDown(servers).size(), 2);
    QCOMPARE(DropDown(databases).size(), 2);
    // Neither name is in the list fetched for it, yet filling the lists must not replace what the
    // settings hold.
    QCOMPARE(servers.currentText() + u' ' + databases.currentText(), "alt pumpen");

    TScriptedPrompts prompts;
    // Choosing "neu" calls for a login of its own. The first is refused and leaves a line with a
    // notice in place of the databases, the next opening asks again and fills the list, and the
    // third uses what was fetched. That makes two calls for "neu".
    prompts.AnswerLogin({"huber", "falsch"});
    prompts.AnswerLogin({"huber", "richtig"});
    servers.setCurrentIndex(1);
    QVERIFY(DropDown(databases).value(0).contains("<Datenbanken"));
    QCOMPARE(DropDown(databases).size(), 2);
    DropDown(databases);
    QCOMPARE(asked, QStringList({"alt meier", "neu huber", "neu huber"}));
    QVERIFY(prompts.TakeTexts().value(0).contains("neu"));
    // The new login stays with the form until it is saved, so giving up the dialog would leave the
    // database with the old user.
    QCOMPARE(database.GetLogin().user, "meier");
    QVERIFY(form.SaveSettings());
    QCOMPARE(database.GetLogin().user, "huber");
}

ORVANE_TEST(TConfigureFormsTest)
#include "configure_forms_test.moc"
