// The main of test programs without windows.
#include "support/test_runner.h"

#include <QCoreApplication>

int main(int argc, char** argv)
{
    return RunTests(argc, argv, [](int& count, char** values) -> QCoreApplication& {
        static QCoreApplication application(count, values);
        return application;
    });
}
