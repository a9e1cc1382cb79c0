/*
 * Runs shell scripts in the place of foreign setup programs and checks how the installer starts
 * them, watches them and records their failures. TWithSetups writes a list of setups into the
 * configuration, loads it and runs it from first to last; other tests use the process runner, the
 * viewer setups and the plug-in copier directly. Results are read from files the scripts leave
 * behind, from signals and from the installation log. Because a script has to be where the
 * installer looks for it, it is written before the run.
 */
#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/registry.h"
#include "installer/setup/acrobat_programs.h"
#include "installer/setup/add_on_setup.h"
#include "installer/setup/external_installers.h"
#include "installer/test_installation.h"
#include "support/scripted_prompts.h"
#include "support/test_runner.h"

#include <QSignalSpy>
#include <csignal>

namespace {

// Without the right to execute, the system would refuse to start the script; the first line tells
// it which shell to use.
void WriteScript(const QString& path, const QByteArray& text)
{
    WriteFile(path, "#!/bin/sh\n" + text);
    QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
}

// With setups from the configuration, each a program and its requirement.
struct TWithSetups : TTestInstallation
{
    // Setup 0 gets three parameters, the others none. A program ends up under a key like
    // INSTALL\ExtInstaller\Install1\InstallExe, and Count has to match the number of these keys.
    // The list is loaded last, when the configuration is complete.
    explicit TWithSetups(const QStringList& programs)
    {
        const QString section = "INSTALL\\ExtInstaller";
        config.WriteAttributeInt(section, "Count", int(programs.size()));
        for (int i = 0; i < programs.size(); ++i)
            config.WriteString(section + "\\Install" + QString::number(i) + "\\InstallExe", programs[i]);
        const QString params = section + "\\Install0\\Params";
        config.WriteAttributeInt(params, "Count", 3);
        // The three cover a text with a variable, a variable inside a longer text and a text that
        // depends on a condition. With the usual mode the condition isn't met, so /CD is left out.
        AddParam(params + "\\Param0", "/L=", "[INSTLANGUAGE]", {});
        AddParam(params + "\\Param1", "/DIR=", "[InstallFolder]/x", {});
        AddParam(params + "\\Param2", "/CD", {}, "SELECTMODE=CD");
        QDir().mkpath(parameters.InstallFolder());
        list.LoadFromConfig(config);
    }

    void AddParam(const QString& key, const QString& value, const QString& variable, const QString& condition)
    {
        config.WriteAttribute(key, "Value", value);
        config.WriteAttribute(key, "Variable", variable);
        config.WriteAttribute(key, "Condition", condition);
    }

    // The loop goes on after a failure, so it is left to RunInstaller to refuse the setups behind
    // the one that failed. The result is the list of error texts in the log, empty when there was
    // none.
    QStringList Run()
    {
        TExternalInstallation work(parameters, list);
        work.Open();
        for (int i = 0; i < list.Count(); ++i)
            work.RunInstaller(i);
        isReady = work.IsReady();
        return ReadInstallLogList(TArvConfigXML(parameters.InstallLogFile()), logErrorTexts);
    }

    TArvExtInstList list;
    bool isReady = false;
};

}  // namespace

class TExternalSetupsTest : public QObject
{
    Q_OBJECT

private slots:
    void ASetupGetsItsArguments()
    {
        TWithSetups setups({"\\EXTINSTALLER\\setup.sh"});
        // The script writes one argument per line into its current folder, which shows that it was
        // started in the folder where it lies. Its exit code of 5 isn't counted as a failure.
        WriteScript(setups.MediumFile("EXTINSTALLER/setup.sh"),
                    "printf '%s\\n' \"$@\" > arguments; exit 5\n");
        QCOMPARE(setups.Run(), QStringList());
        QVERIFY(setups.isReady);
        QCOMPARE(TSourceFile(setups.MediumFile("EXTINSTALLER/arguments")).readAll(),
                 "/L=DE\n/DIR=" + setups.parameters.InstallFolder().toUtf8() + "/x\n");
    }

    // An absolute path and one that climbs out of the medium by ".." get the same message. ARV.NQK
    // is a file on the medium but no program, so it is found and then can't be started.
    void WhatCannotRunIsAFailure_data()
    {
        QTest::addColumn<QString>("program");
        QTest::addColumn<QString>("message");
        QTest::newRow("absolute") << "/bin/sh"
                                  << "!!Absoluter Pfad in Konfiguration gefunden";
        QTest::newRow("outside") << "..\\..\\bin\\sh"
                                 << "!!Absoluter Pfad in Konfiguration gefunden";
        QTest::newRow("missing") << "none.sh"
                                 << "!!Installer nicht im Verzeichnis gefunden";
        QTest::newRow("no program") << "ARV.NQK"
                                    << "!!Die Installation wurde nicht gestartet.";
    }

    void WhatCannotRunIsAFailure()
    {
        QFETCH(const QString, program);
        QFETCH(const QString, message);
        TWithSetups setups({program, "second.sh"});
        // This setup could run, and would leave the file "started". That the file is missing shows
        // that the failure of the first setup has stopped the second.
        WriteScript(setups.MediumFile("second.sh"), "touch started\n");
        QCOMPARE(setups.Run(), {message});
        QVERIFY(setups.parameters.IsOn(params::InstError));
        QVERIFY(!SafeFileExists(setups.MediumFile("started")));
    }

    void TheRunnerTellsStartAndEnd()
    {
        const QTemporaryDir folder;
        WriteScript(folder.filePath("p"), "exit 7\n");
        TNqStartExtPrg runner;
        QSignalSpy started(&runner, &TNqStartExtPrg::AppStarted);
        QSignalSpy errors(&runner, &TNqStartExtPrg::Error);
        QSignalSpy finished(&runner, &TNqStartExtPrg::AppFinished);
        runner.SetAppPathAndName(folder.filePath("p"));
        // With poNoteExit an exit code other than 0 is reported through Error, here the 7 of the
        // script.
        runner.SetWaitOptions(poNoteExit | poForceExit);
        runner.Start();
        QVERIFY(runner.Active());
        // The name can't be changed while a program runs, so it has to be "p" still after the end.
        runner.SetAppFilename("other");  // not now
        QVERIFY(finished.wait());
        QCOMPARE(runner.AppFilename(), "p");
        QCOMPARE(started.count(), 1);
        QCOMPARE(errors.at(0).at(0).toInt(), 7);
        QCOMPARE(finished.at(0).at(0).toInt(), 50001);

        runner.SetAppFilename("none");
        runner.Start();
        QCOMPARE(errors.at(1).at(0).toInt(), int(TNqStartExtPrg::FileNotFound));
        // A missing file is reported within Start, with both Error and AppFinished and without
        // waiting for the event loop.
        QCOMPARE(finished.count(), 2);

        // This script ignores the request to end and would run for ever, so Stop has to use a
        // stronger means. It sets the trap before it writes its number, and so waiting for the
        // file pid makes sure that the trap is in force.
        WriteScript(folder.filePath("p"), "trap '' TERM; echo $$ > pid; while :; do sleep 0.1; done\n");
        runner.SetAppFilename("p");
        runner.Start();
        QTRY_VERIFY(GetFileSize64(folder.filePath("pid")) > 0);
        runner.Stop();
        const int process = TSourceFile(folder.filePath("pid")).readAll().trimmed().toInt();
        // Signal 0 sends nothing and just asks whether the process exists; a result other than 0
        // means that it has gone. A program that was stopped sends no AppFinished, so the count
        // stays at 2.
        QVERIFY(process > 0 && kill(process, 0) != 0);
        QCOMPARE(finished.count(), 2);
    }

    void ASetupRunsOnlyWhenTheViewerIsMissing()
    {
        TTestInstallation installation;
        QDir().mkpath(installation.parameters.InstallFolder());
        // Where the viewer works already, no setup is looked for; none lies on the medium at this
        // point.
        TSvgSetup works(installation.parameters, installation.config);
        QCOMPARE(works.Run(), TAddOnResult::AlreadyWorks);

        const QString mark = installation.home.filePath("installed");
        WriteScript(installation.MediumFile("ADOBE/en_svgview.exe"), "touch '" + mark.toUtf8() + "'\n");
        WriteScript(installation.MediumFile("ADOBE/de_acrosetup.exe"), "exit 0\n");
        installation.parameters.SetInstallParam(params::InstSprache, "IT");
        TSvgSetup missing(installation.parameters, installation.config);
        // The check fails before the setup and succeeds after it, because the script creates the
        // file. There is no setup for IT on the medium, so the English one has to serve.
        missing.CanCreateControl = [&] { return SafeFileExists(mark); };
        QCOMPARE(missing.Run(), TAddOnResult::Installed);

        // For this viewer the medium has just a German setup. With IT the English one is wanted,
        // and the log has to name that missing file instead of the German one being run.
        TAcrobatSetup noSetup(installation.parameters, installation.config);
        noSetup.CanCreateControl = [] { return false; };
        TScriptedPrompts prompts;
        QCOMPARE(noSetup.Run(), TAddOnResult::FailedSeriously);
        prompts.TakeTexts();
        const TArvConfigXML log(installation.parameters.InstallLogFile());
        QVERIFY(ReadInstallLogList(log, logErrors).at(0).endsWith("ADOBE/en_acrosetup.exe"));

        TSvgSetup noBrowser(installation.parameters, installation.config);
        noBrowser.HasBrowser = [] { return false; };
        QCOMPARE(noBrowser.Run(), TAddOnResult::FailedSeriously);
    }

    void PlugInsGoToTheProgramsThatAreRegistered()
    {
        TTestInstallation installation;
        const QString programs = installation.home.filePath("Acrobat 5.0");
        // A program is registered in two steps: AcroExch.App\CLSID holds {AcroExch.App}, and
        // CLSID\{AcroExch.App}\LocalServer32 holds the path. The reader has to follow both.
        const auto registerServer = [](const QString& progId, const QString& key, const QString& path) {
            constexpr auto classes = TRegistryRoot::ClassesRoot;
            WriteRegistryWideString(classes, progId + "\\CLSID", {}, "{" + progId + "}");
            WriteRegistryWideString(classes, "CLSID\\{" + progId + "}\\" + key, {}, path);
        };
        // This path stands in quotes, as commands with blanks do, and the next one doesn't. Both
        // have to lead to a folder for the plug-in.
        registerServer("AcroExch.App", "LocalServer32", u'"' + programs + "/Acrobat/Acrobat.exe\"");
        registerServer("PDF.PdfCtrl.1", "InprocServer32", programs + "/Acrobat/ActiveX/pdf.ocx");
        WriteFile(installation.MediumFile("arvLink.api"), "plug-in");
        QVERIFY(InstallArvLinkPlugIn(installation.medium.folder.path()));
        QVERIFY(SafeFileExists(programs + "/Acrobat/Plug_ins/arvLink.api"));
        QVERIFY(SafeFileExists(programs + "/Reader/Plug_ins/arvLink.api"));
        // The 5.0 in the folder name isn't taken for a version; -1 says that none is known.
        QCOMPARE(AcrobatMajorVersion(), -1);
    }
};

ORVANE_TEST(TExternalSetupsTest)
#include "external_setups_test.moc"
