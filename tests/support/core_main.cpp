// The main of test programs without windows.
#include "support/test_runner.h"

#include <QCoreApplication>

int main(int argc, char** argv)
{
    return RunTests(argc, argv, [](int& count, char** values) -> std::unique_ptr<QCoreApplication> {
        return std::make_unique<QCoreApplication>(count, values);
    });
}
