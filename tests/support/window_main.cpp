// The main of test programs with windows.
#include "support/test_runner.h"

#include <QApplication>

int main(int argc, char** argv)
{
    return RunTests(argc, argv, [](int& count, char** values) -> std::unique_ptr<QCoreApplication> {
        return std::make_unique<QApplication>(count, values);
    });
}
