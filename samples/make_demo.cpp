// make_demo: builds the demo catalogue in a folder, and prints the name of its project file.
#include "builder/demo_catalogue.h"

#include <QCommandLineParser>
#include <QGuiApplication>
#include <iostream>

namespace {

QString LanguageOfMachine()
{
    const QLocale::Language language = QLocale::system().language();
    // A system in any other language, Spanish for instance, gets "EN".
    return language == QLocale::German ? "DE" : language == QLocale::French ? "FR" : "EN";
}

}  // namespace

int main(int argc, char** argv)
{
    // Set before the application object is made, because its constructor chooses the platform
    // plugin.
    qputenv("QT_QPA_PLATFORM", "offscreen");  // it needs fonts, but no display
    const QGuiApplication application(argc, argv);

    const QCommandLineOption forTests("for-tests", "Add the broken corners that tests need.");
    const QCommandLineOption reset("reset", "Throw away the notes and orders that the folder has.");
    const QCommandLineOption enciphered("enciphered", "Encipher the catalogue and its documents.");
    QCommandLineParser parser;
    parser.setApplicationDescription("Builds the demo catalogue.");
    parser.addHelpOption();
    parser.addOptions({forTests, reset, enciphered});
    parser.addPositionalArgument("FOLDER", "Where it goes. An older demo catalogue there is replaced.");
    // For --help or an unknown option this call ends the program itself.
    parser.process(application);
    // showHelp doesn't return but exits with code 2, so below there is exactly one folder.
    if (parser.positionalArguments().size() != 1)
        parser.showHelp(2);

    try {
        // For tests the language stays empty and the machine isn't asked, so the options don't
        // depend on where the tests run.
        const TDemoOptions options = {.forTests = parser.isSet(forTests),
                                      .resetsUserData = parser.isSet(reset),
                                      .language = parser.isSet(forTests) ? QString() : LanguageOfMachine(),
                                      .isEnciphered = parser.isSet(enciphered)};
        // The name alone goes to standard output, while failures go to standard error with exit
        // code 1, so a script can use the output as it is.
        std::cout << BuildDemoCatalogue(parser.positionalArguments().first(), options).toStdString() << '\n';
        return 0;
    } catch (const std::exception& error) {
        std::cerr << "make_demo: " << error.what() << '\n';
        return 1;
    }
}
