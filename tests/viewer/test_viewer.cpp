/*
 * Prepares projects with user files of their own and runs a complete viewer inside the test
 * process. A project is first pointed at its own settings folder; then TTestViewer builds the
 * window from the session and command-line options, and Start waits until the viewer is up or has
 * ended.
 */
#include "viewer/test_viewer.h"

#include "configuration/config_keys.h"
#include "support/new_user.h"
#include "viewer/start_screen.h"
#include "viewer/viewer_keys.h"
#include "viewer/viewer_parts.h"

#include <QFileInfo>
#include <QSignalSpy>
#include <QTest>

void BeginAsFirstCatalogue(TArvConfig& config)
{
    // Only the name of the project's own folder is used: a project in "x/Demo" gets "Demo/user".
    // The known settings folders are forgotten afterwards, so that they are worked out anew from
    // this entry.
    const QString folder = QFileInfo(config.GetProjectFileName()).dir().dirName();
    config.Write(keys::InstallFolder, folder + "/user");
    ForgetSettingsFolders();
}

TTestProject::TTestProject(int dataVersion) : TTestCatalogue(dataVersion)
{
    BeginAsFirstCatalogue(config);
    config.Write(keys::DeleteLocalFiles, false);
    config.Write(keys::AboutBoxAtClosing, false);
    config.Write(keys::DocumentLanguages, {"DE", "EN"});
    config.Write(keys::ViewerLanguages, {"DE", "EN", "FR"});
    Seal();
}

void TTestProject::Seal() { config.WriteChecksum(keys::SecuritySection, keys::SecurityChecksum); }

TOwnDemo::TOwnDemo()
{
    TArvConfig config;
    config.OpenProjectFile(ProjectFile());
    BeginAsFirstCatalogue(config);
}

TTestViewer::TTestViewer(const QStringList& arguments, const TPageRegistry& pages,
                         const QString& pluginFolder)
    : objects(QFileInfo(ARV_PROGRAM).path(), pluginFolder),
      window(objects.Session(), ReadStartOptions(QStringList("arv") + arguments), pages)
{
    RegisterViewerParts();
    // A start screen would hold up the start until someone clicks. The timer looks every 10
    // milliseconds, because a screen may open at any time, and it ends with the window that owns
    // it.
    auto* user = new QTimer(&window);  // who clicks every start screen away
    user->callOnTimeout([this] {
        for (TNqForm* form : window.OwnedForms())
            if (auto* screen = qobject_cast<TArvStartBild*>(form))
                screen->SetReady();
    });
    user->start(10);
}

bool TTestViewer::Start()
{
    // The spies must exist before Start is called, or a signal sent during that call would be
    // missed. Running out of the 60 seconds gives false, as ending does.
    const QSignalSpy started(&window, &TMainWindow::Started);
    const QSignalSpy ended(&window, &TMainWindow::Ended);
    return window.Start() &&
           QTest::qWaitFor([&] { return !started.isEmpty() || !ended.isEmpty(); }, 60'000) && ended.isEmpty();
}

QAction& TTestViewer::Action(const QString& name) const
{
    auto* action = window.findChild<QAction*>(name);
    if (!action)
        throw std::logic_error("no action " + name.toStdString());
    return *action;
}
