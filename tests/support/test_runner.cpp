#include "support/test_runner.h"

#include "support/scripted_prompts.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QTemporaryDir>
#include <map>

namespace {

auto& RegisteredTests()
{
    static std::map<QString, QObject* (*)()> tests;
    return tests;
}

// A test that expects prompts installs its own over these. Slow work may show its progress at any time.
class TUnexpectedPrompts : public TScriptedPrompts
{
public:
    std::unique_ptr<TProgressPrompt> StartProgress(const QString& title, bool canBeCancelled) override
    {
        return m_before->StartProgress(title, canBeCancelled);
    }
};

}  // namespace

// The fonts that an SVG drawing used are kept until the end, in lists that hold offsets where the leak
// sanitizer looks for pointers. Qt Pdf loses a kilobyte with each file that it cannot read.
// Chromium leaves its memory to the end of the process, and frees some of it by a size of its own.
extern "C" const char* __lsan_default_suppressions()
{
    return "leak:libfontconfig\nleak:libQt6Pdf\nleak:libQt6WebEngineCore";
}
extern "C" const char* __asan_default_options() { return "new_delete_type_mismatch=0"; }

bool RegisterTest(const char* fileName, QObject* (*makeTest)())
{
    const QString name = QFileInfo(QString::fromUtf8(fileName)).baseName();
    return RegisteredTests().emplace(name.chopped(int(strlen("_test"))), makeTest).second;
}

int RunTests(int argc, char** argv,
             std::unique_ptr<QCoreApplication> (*makeApplication)(int& argc, char** argv))
{
    const QTemporaryDir home;
    for (const char* variable :
         {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME", "XDG_RUNTIME_DIR"})
        qputenv(variable, home.path().toUtf8());
    qputenv("TMPDIR", home.path().toUtf8());
    // The machine's printers stay out of reach; a test that prints starts a server at this place.
    qputenv("CUPS_SERVER", home.filePath("cups.sock").toUtf8());
    qputenv("CUPS_SERVERROOT", home.path().toUtf8());
    qputenv("QT_QPA_PLATFORM", "offscreen");

    const std::unique_ptr<QCoreApplication> application = makeApplication(argc, argv);
    QStringList arguments = application->arguments();
    const auto chosen = arguments.size() > 1 ? RegisteredTests().find(arguments[1]) : RegisteredTests().end();
    if (chosen != RegisteredTests().end())
        arguments.removeAt(1);

    int failures = 0;
    for (const auto& [name, makeTest] : RegisteredTests()) {
        if (chosen != RegisteredTests().end() && name != chosen->first)
            continue;
        const std::unique_ptr<QObject> test(makeTest());
        TUnexpectedPrompts unexpected;
        failures += QTest::qExec(test.get(), arguments);
        failures += unexpected.ReportUnexpected();
    }
    return failures;
}
