// The main of test programs that need fonts but no windows.
#include "support/test_runner.h"

#include <QGuiApplication>

int main(int argc, char** argv)
{
    return RunTests(argc, argv, [](int& count, char** values) -> std::unique_ptr<QCoreApplication> {
        return std::make_unique<QGuiApplication>(count, values);
    });
}
