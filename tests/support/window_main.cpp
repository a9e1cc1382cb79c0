// The main of test programs with windows.
#include "support/test_runner.h"

#include <QApplication>

int main(int argc, char** argv)
{
    return RunTests(argc, argv, [](int& count, char** values) -> QCoreApplication& {
        static QApplication application(count, values);
        return application;
    });
}
