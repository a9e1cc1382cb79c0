// arv, the viewer.
#include "database/transfer/export_mark.h"
#include "foundation/files/moved_home.h"
#include "foundation/system/command_line.h"
#include "foundation/system/user_name.h"
#include "interface/forms/component_translation.h"
#include "interface/forms/window_prompts.h"
#include "interface/style/application.h"
#include "programs/program_folder.h"
#include "viewer/main_window.h"
#include "viewer/viewer_objects.h"
#include "viewer/viewer_parts.h"

#include <QImageReader>
#include <csignal>

namespace {

// The language of the interface until a project is open
QString LanguageOfDesktop(const TNqLPluginManager& languages)
{
    const QString code = QLocale::system().name().left(2).toUpper();
    return languages.HasLanguage(code) ? code : "EN";
}

// For a machine without a screen: -PICTURE:file saves what the user would see, and ends the program.
void SavePictureWhenStarted(TMainWindow& window, const QString& fileName)
{
    QObject::connect(&window, &TMainWindow::Started, &window, [&window, fileName] {
        window.showNormal();
        window.resize(1280, 800);
        QTimer::singleShot(1000, &window, [&window, fileName] {  // drawings are painted on another thread
            QApplication::exit(window.grab().save(fileName) ? EXIT_SUCCESS : EXIT_FAILURE);
        });
    });
}

// Debian has what reads them in a package of its own.
void TellMissingIcons()
{
    if (!QImageReader::supportedImageFormats().contains("svg"))
        TUserPrompts::Current().Tell(
            "!!Auf diesem Computer fehlt der SVG-Teil von Qt 6 (libqt6svg6, qt6-svg-plugins). Ohne ihn sind "
            "keine Symbole zu sehen.",
            TPromptKind::Warning);
}

int RunViewer(const QStringList& arguments)
{
    if (!IsProgramFolderReadable())
        return EXIT_FAILURE;
    NoteHome();
    DeleteForgottenExports();
    const TPageRegistry pages = RegisterViewerParts();
    TViewerObjects objects;
    ChangeInterfaceLanguage(LanguageOfDesktop(objects.languages));
    TellMissingIcons();
    TMainWindow window(objects.Session(), ReadStartOptions(arguments), pages);
    QObject::connect(
        &window, &TMainWindow::Ended, qApp,
        [](bool wasStarted) { QApplication::exit(wasStarted ? EXIT_SUCCESS : EXIT_FAILURE); },
        Qt::QueuedConnection);
    if (const QString picture = SwitchValueFromList("PICTURE:", arguments); !picture.isEmpty())
        SavePictureWhenStarted(window, picture);
    return window.Start() ? QApplication::exec() : EXIT_FAILURE;
}

}  // namespace

int main(int argc, char** argv)
{
    UseOwnHome();
    std::signal(SIGPIPE, SIG_IGN);  // a plug-in may write to a server that has gone
    TNqApplication application(argc, argv);
    if (IsAnotherInstanceRunning(QApplication::arguments()))
        return EXIT_SUCCESS;

    QApplication::setApplicationName("ARV");
    QApplication::setQuitOnLastWindowClosed(false);  // dialogs come and go before the main window shows
    TWindowPrompts prompts;
    TUserPrompts::Install(&prompts);
    return RunViewer(QApplication::arguments());
}
