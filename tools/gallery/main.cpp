// gallery [PAGE]: every window by itself. `gallery --check` is the test that opens them all.
#include "gallery_form.h"
#include "interface/style/application.h"
#include "interface/style/style.h"
#include "support/scripted_windows.h"

#include <QCommandLineParser>

// Opens the gallery window, or hands over to the window tests when --check is the sole argument.
// Page names are checked before the demo data is made, so an unknown name ends the program with
// code 1 and without a window. The demo gets its language before the form is built on it, and is
// declared first so that it outlives the form. With --save the named pages are saved and the
// program ends without an event loop; otherwise only the first name is shown.
int main(int argc, char** argv)
{
    if (argc == 2 && QByteArray(argv[1]) == "--check")
        return RunWindowTests(1, argv);
    TNqApplication application(argc, argv);

    QCommandLineParser options;
    options.addHelpOption();
    options.addPositionalArgument("PAGE", "The page to begin with, or to save.", "[PAGE]");
    options.addOptions({
        {"save", "Save a picture of this page, or of all, in the folder and end.", "folder"},
        {"language", "DE, EN, US or FR.", "code", "DE"},
        {"dark", "Start with a dark palette."},
    });
    options.process(application);
    QApplication::setPalette(MakePalette(options.isSet("dark")));

    const QStringList all = GalleryPageNames();
    const QStringList names = options.positionalArguments().isEmpty() ? all : options.positionalArguments();
    for (const QString& name : names) {
        if (!all.contains(name)) {
            qCritical("There is no page %s. These are there:\n%s", qPrintable(name),
                      qPrintable(all.join(u'\n')));
            return 1;
        }
    }

    TDemo demo;
    demo.SetLanguage(options.value("language"));
    TGalleryForm form(demo);
    form.show();
    if (options.isSet("save")) {
        form.SavePages(names, options.value("save"));
        return 0;
    }
    form.ShowPage(names.first());
    return QApplication::exec();
}
