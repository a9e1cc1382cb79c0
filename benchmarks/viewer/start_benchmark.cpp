// From the start of a process to its painted main window. The program starts itself for that: with a project
// it is the viewer, whose user clicks the start screen away at once; with "bare", an empty window.
#include "builder/demo_catalogue.h"
#include "drivers/open_catalogue.h"
#include "frame/link_command.h"
#include "interface/style/application.h"
#include "measure.h"
#include "sql/sql_history.h"
#include "viewer/main_window.h"
#include "viewer/start_screen.h"
#include "viewer/viewer_keys.h"
#include "viewer/viewer_objects.h"
#include "viewer/viewer_parts.h"

#include <QProcess>
#include <QScreen>
#include <QTimer>

namespace {

// Painting at once with repaint spares the wait for a paint event. _Exit skips the destructors, so
// that closing down is not in the measured time.
[[noreturn]] void EndWhenPainted(QWidget& window)
{
    QApplication::processEvents();
    window.repaint();
    std::_Exit(EXIT_SUCCESS);
}

// Opens an assembly four levels down, as a link from a document does.
[[noreturn]] void CountQuestions(TMainWindow& window)
{
    // The counter runs on from the start of the process, so the link gets the difference: 40
    // before and 52 after give 40 and 12.
    const int atStart = CountSqlQuestions();
    window.QueueLinkCommand(LinkToPart({"4110-0000", "A"}));
    QApplication::processEvents();
    std::printf("questions to the database: %d for the start, %d for a link\n", atStart,
                CountSqlQuestions() - atStart);
    // _Exit does not write out what is still buffered.
    std::fflush(stdout);
    std::_Exit(EXIT_SUCCESS);
}

int RunViewer()
{
    const TPageRegistry pages = RegisterViewerParts();
    TViewerObjects objects(GetProgramDir() + "/../../programs");
    TMainWindow window(objects.Session(), ReadStartOptions(QApplication::arguments()), pages);
    // Connected before window.Start, so that the signal cannot be missed. For the count, the zero
    // timer lets the code that emits Started finish before the link is queued. Either way ends the
    // process, so exec is not left in the usual case.
    QObject::connect(&window, &TMainWindow::Started, [&] {
        if (QApplication::arguments().contains("-COUNT"))
            QTimer::singleShot(0, &window, [&] { CountQuestions(window); });
        else
            EndWhenPainted(window);
    });
    if (!window.Start())
        return EXIT_FAILURE;
    for (TNqForm* form : window.OwnedForms())
        if (auto* screen = qobject_cast<TArvStartBild*>(form))
            screen->SetReady();
    return QApplication::exec();
}

void Start(const QStringList& arguments)
{
    // Waits for the child to end, so the time taken is that of its whole life. A child that
    // crashes or cannot be started gives a code other than 0 too.
    if (QProcess::execute(QApplication::applicationFilePath(), arguments) != 0)
        qFatal("The start failed");
}

}  // namespace

int main(int argc, char** argv)
{
    // Asked before TNqApplication is made, so that the empty window carries only the cost of a
    // plain QApplication.
    if (argc > 1 && qstrcmp(argv[1], "bare") == 0) {
        const QApplication application(argc, argv);
        QWidget window;
        window.setGeometry(window.screen()->availableGeometry());
        window.show();
        EndWhenPainted(window);
    }
    const TNqApplication application(argc, argv);
    if (argc > 1)
        return RunViewer();

    const QTemporaryDir home;
    // The child processes inherit this, and so work with the same temporary home.
    qputenv("HOME", home.path().toLocal8Bit());
    const QString demo = "-STARTCONFIG:" + BuildDemoCatalogue(home.filePath("demo"));
    Start({demo, "-COUNT"});
    TOpenCatalogue large;
    // The viewer opens only sealed projects, and this one does not come from BuildDemoCatalogue,
    // which seals its own.
    large.config.WriteChecksum(keys::SecuritySection, keys::SecurityChecksum);

    Compare(
        "start on the demo catalogue; an empty window", [&] { Start({demo}); }, [] { Start({"bare"}); });
    Compare(
        "start on 200,000 positions; on the demo",
        [&] { Start({"-STARTCONFIG:" + large.config.GetProjectFileName()}); }, [&] { Start({demo}); });
}
