// The main of test programs with windows.
#include "interface/style/application.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"

int main(int argc, char** argv)
{
    return RunTests(argc, argv, [](int& count, char** values) -> std::unique_ptr<QCoreApplication> {
        auto application = std::make_unique<TNqApplication>(count, values);
        new TScriptedWindows(application.get());  // a test that expects windows has its own script
        return application;
    });
}
