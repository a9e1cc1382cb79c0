/*
 * Runs the smaller dialogs for the password, the languages, the login and the variants, and checks
 * what each of them returns or leaves in the configuration. Most of these dialogs block, so the
 * scripted answers are queued before the call that opens them and are used up in that order. A
 * cancelled round usually comes before the confirmed one, which shows that cancelling leaves the
 * starting point unchanged.
 */
#include "configuration/config_keys.h"
#include "dialogs/dialogs_keys.h"
#include "dialogs/language_dialog.h"
#include "dialogs/password_dialog.h"
#include "dialogs/stored_login_dialog.h"
#include "dialogs/variant_dialogs.h"
#include "interface/forms/window_prompts.h"
#include "interface/grid/string_grid.h"
#include "sql/stored_login.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"
#include "support/test_session.h"

#include <QtWidgets>

class TSmallDialogsTest : public QObject
{
    Q_OBJECT

private slots:
    // Qt Test calls this after each test function, so a language chosen in one test doesn't reach
    // the next.
    void cleanup() { SetCurrentLanguage("DE"); }
    void AsksForThePasswordUntilItIsRight();
    void ProposesTheInterfaceLanguageAndStoresOnlyOnOk();
    void StoresAndForgetsTheAutomaticLogin();
    void OffersTheLastUserOfALogin();
    void MakesVariantsOfValidNamesOnly();
    void RemovesOneKeyOfAVariant();
};

// The cast is unchecked, so the window must really be a TNqForm.
static void EndWith(QWidget& window, int result) { static_cast<TNqForm&>(window).SetModalResult(result); }

// Its languages, the chosen one in brackets
static QString LanguagesOf(const QWidget& dialog, const QString& group)
{
    QStringList codes;
    for (const auto* button : ControlOf<QWidget>(dialog, group).findChildren<QRadioButton*>())
        codes += button->isChecked() ? '[' + button->text() + ']' : button->text();
    return codes.join(u' ');
}

void TSmallDialogsTest::AsksForThePasswordUntilItIsRight()
{
    TScriptedWindows windows;
    windows.Answer([](QWidget& dialog) {
        QTest::keyClicks(dialog.focusWidget(), "pumpe");
        QTest::keyClick(dialog.focusWidget(), Qt::Key_Return);
        QVERIFY(dialog.isVisible());
        // The password is "Geheim", so upper and lower case make no difference.
        QTest::keyClicks(dialog.focusWidget(), "GEHEIM");  // over the wrong one
        QTest::keyClick(dialog.focusWidget(), Qt::Key_Return);
    });
    // This answer is for the message about the wrong password, which opens while the first answer
    // is still running.
    windows.Press(ModalOk);
    QVERIFY(ShowPasswordDialog("Geheim"));
    QCOMPARE(windows.TakeTexts(), QStringList("!!Falsches Passwort!"));

    windows.Press(ModalCancel);
    QVERIFY(!ShowPasswordDialog("Geheim"));
}

void TSmallDialogsTest::ProposesTheInterfaceLanguageAndStoresOnlyOnOk()
{
    TTestSession session;
    TArvConfig& config = session.config;
    // Only these two interface languages are loaded. FR is therefore not offered for the viewer,
    // while XX stays among the data languages, which don't need a plugin.
    for (const QString& code : QStringList{"de", "en"})
        session.languages.AddPlugin(GetProgramDir() + "/../programs/locale_" + code + ".so");
    config.Write(keys::ViewerLanguages, {"DE", "EN", "FR"});
    config.Write(keys::DatabaseLanguages, {"DE", "EN", "XX"});
    config.Write(keys::DocumentLanguages, {"DE", "IT"});

    TScriptedWindows windows;
    for (const int result : {ModalCancel, ModalOk}) {
        TFormStdSpracheSelect dialog(&session.form);
        dialog.SetDocumentationVisible(true);
        QCOMPARE(LanguagesOf(dialog, "RadioGroup_Viewer"), "[DE] EN");
        // Choosing EN for the viewer takes the data language along. The documents have no EN and
        // stay with DE.
        ControlOf<QWidget>(dialog, "RadioGroup_Viewer").findChildren<QRadioButton*>()[1]->click();
        QCOMPARE(LanguagesOf(dialog, "RadioGroup_Data"), "DE [EN] XX");
        QCOMPARE(LanguagesOf(dialog, "RadioGroup_Doku"), "[DE] IT");
        windows.Press(result);
        dialog.ShowModal();
        // The three codes are joined in the order viewer, database, document, so OK gives EN, EN
        // and DE. Cancel is tried first and must leave DE everywhere, which is also where the
        // second round starts.
        QCOMPARE(config.GetViewerLanguage() + config.GetDatabaseLanguage() + config.GetDocumentLanguage(),
                 result == ModalOk ? "ENENDE" : "DEDEDE");
    }

    // The captions and prices of a catalogue may be Italian, although the program isn't.
    config.Write(keys::ViewerLanguages, {"IT", "EN"});
    // There is no plugin for IT. Confirming the dialog must still keep it and not fall back to EN.
    config.SetViewerLanguage("IT");
    windows.Press(ModalOk);
    TFormStdSpracheSelect(&session.form).ShowModal();
    QCOMPARE(config.GetViewerLanguage(), "IT");

    // With both settings off, the documentation group stays hidden even though the caller asks for
    // it.
    config.Write(keys::WithDocuments, false);
    config.Write(keys::WithDocumentLanguage, false);
    TFormStdSpracheSelect dialog(&session.form);
    dialog.SetDocumentationVisible(true);
    QVERIFY(ControlOf<QWidget>(dialog, "RadioGroup_Doku").isHidden());
}

void TSmallDialogsTest::StoresAndForgetsTheAutomaticLogin()
{
    TTestDatabase database;
    TScriptedWindows windows;
    windows.Answer([](QWidget& dialog) {
        ControlOf<QCheckBox>(dialog).click();
        ControlOf<QLineEdit>(dialog, "EditUser").setText("berg");
        ControlOf<QLineEdit>(dialog, "EditPassword").setText("geheim");
        EndWith(dialog, ModalOk);
    });
    ShowLoginInfoDialog("MySQLNative", database.config);
    const QString passwordKey = "DATABASE\\MySQLNative\\LoginInfo\\Password";
    QCOMPARE(ReadLoginInfo(database.config, "MySQLNative").value().password, "geheim");
    // Looks at the raw entry, since ReadLoginInfo returns the password in readable form.
    QVERIFY(!database.config.FindRaw(passwordKey)->contains("geheim"));

    // Both rounds clear the check box. Cancel has to keep the stored login, so the second round
    // still finds "berg", and OK then removes the password key.
    for (const int result : {ModalCancel, ModalOk}) {
        windows.Answer([result](QWidget& dialog) {
            QCOMPARE(ControlOf<QLineEdit>(dialog, "EditUser").text(), "berg");
            ControlOf<QCheckBox>(dialog).click();
            EndWith(dialog, result);
        });
        ShowLoginInfoDialog("MySQLNative", database.config);
        QCOMPARE(database.config.KeyExists(passwordKey), result == ModalCancel);
    }
}

void TSmallDialogsTest::OffersTheLastUserOfALogin()
{
    TWindowPrompts prompts;
    TUserPrompts* before = &TUserPrompts::Current();
    // Puts window-based prompts in place, so that the login functions open real dialogs which the
    // script can answer.
    TUserPrompts::Install(&prompts);
    // QCOMPARE and QVERIFY return from the function when they fail, so a guard restores the old
    // prompts. It is declared after the local prompts and runs before they are destroyed, which
    // leaves no dangling pointer installed.
    const auto restore = qScopeGuard([before] { TUserPrompts::Install(before); });
    TScriptedWindows windows;

    windows.Type("geheim");
    QCOMPARE(LoginDialogAlias("Oracle", "lager", {"berg", {}}).value().password, "geheim");
    windows.Answer([](QWidget& dialog) {
        QStringList texts;
        for (const auto* label : dialog.findChildren<QLabel*>())
            texts += label->text();
        QVERIFY(texts.contains("werkstatt-02") && texts.contains("ersatzteile"));
        // The call below passes no user, so "berg" must come from the login that succeeded before.
        QCOMPARE(ControlOf<QLineEdit>(dialog).text(), "berg");
        ControlOf<QLineEdit>(dialog).setText("meier");
        // The dialog is closed without a login, so "meier" must not be remembered.
        dialog.close();
    });
    QVERIFY(!LoginDialogServer("MySQL", "werkstatt-02", "ersatzteile", {}));
    QCOMPARE(ReadLastLoginName(), "berg");
}

void TSmallDialogsTest::MakesVariantsOfValidNamesOnly()
{
    TTestSession session;
    session.config.AddVariant("A");
    TFormDlgSelectKonfig dialog(&session.form);
    TScriptedWindows windows;
    // One click on New uses all five answers: a name, its error message, another name, its message
    // and a valid name. "2D" fails because of its first character and "A\B" because of the
    // backslash. The messages are therefore texts 1 and 3.
    windows.Type("2D");
    windows.Press(ModalOk);
    windows.Type("A\\B");
    windows.Press(ModalOk);
    windows.Type("Teil.2_-");
    Click(dialog, "ButtonNew");
    const QStringList texts = windows.TakeTexts();
    QVERIFY(texts[1].contains("beginnen") && texts[3].contains("nicht erlaubt"));
    QCOMPARE(dialog.GetSelectedName(), "Teil.2_-");

    // An empty name creates nothing, and No keeps the selected variant, so both names are still
    // there.
    windows.Type({});
    Click(dialog, "ButtonNew");
    windows.Press(ModalNo);
    Click(dialog, "ButtonDelete");
    QCOMPARE(session.config.GetVariantNames(), (QStringList{"A", "Teil.2_-"}));
    windows.Press(ModalYes);
    Click(dialog, "ButtonDelete");
    QCOMPARE(session.config.GetVariantNames(), QStringList("A"));
    QCOMPARE(dialog.GetSelectedName(), "A");
}

void TSmallDialogsTest::RemovesOneKeyOfAVariant()
{
    TTestSession session;
    TArvConfig& config = session.config;
    config.AddVariant("Empty");
    for (const QString& variant : QStringList{"One", "Two"}) {
        config.EditVariant = variant;
        config.WriteString("Import\\Path", "x");
    }
    // EditVariant is still "Two" after the loop, so only that variant gets a second key. This
    // decides which one survives below.
    config.WriteString("Export\\Path", "x");
    config.EditVariant.clear();

    TFormSelectKonfig panel(&session.form);
    // Without a key the panel doesn't know which part of the variants to list, and it throws.
    QVERIFY_THROWS_EXCEPTION(std::logic_error, panel.RefreshList());
    panel.NqKKey = "Import";
    panel.RefreshList();
    // One and Two have the key, and one more row belongs to neither. That row is selected at first
    // and can't be deleted.
    QCOMPARE(ControlOf<TNqStringGrid>(panel).RowCount(), 3);
    QVERIFY(!ControlOf<QPushButton>(panel, "ButtonDelete").isEnabled());

    TScriptedWindows windows;
    windows.Press(ModalOk);
    Click(panel, "ButtonNew");
    QCOMPARE(panel.GetSelectedName(), "Empty");  // though it has no copy of the key yet

    for (const QString& variant : QStringList{"One", "Two"}) {
        panel.SelectName(variant);
        windows.Press(ModalYes);
        Click(panel, "ButtonDelete");
    }
    // Deleting removes just the Import key. One has nothing left and disappears, while Two still
    // has its Export key. Empty had no keys to begin with and stays.
    QCOMPARE(config.GetVariantNames(), (QStringList{"Empty", "Two"}));
    // Three rows, plus Empty, less One and Two, make two.
    QCOMPARE(ControlOf<TNqStringGrid>(panel).RowCount(), 2);
}

ORVANE_TEST(TSmallDialogsTest)
#include "small_dialogs_test.moc"
