// Runs the test classes of one test program. A test file xyz_test.cpp holds one class and ends with
//     ORVANE_TEST(TXyzTest)
//     #include "xyz_test.moc"
#pragma once

#include <QtTest>
#include <memory>

class QCoreApplication;

// The program's arguments: the name of one test file without "_test.cpp", or none for all; then Qt Test's
// own. Everything that a test writes to the user's folders lands in a temporary folder.
int RunTests(int argc, char** argv,
             std::unique_ptr<QCoreApplication> (*makeApplication)(int& argc, char** argv));

bool RegisterTest(const char* fileName, QObject* (*makeTest)());

#define ORVANE_TEST(TClass)                                                                                  \
    [[maybe_unused]] static const bool isRegistered##TClass =                                                \
        RegisterTest(__FILE__, []() -> QObject* { return new TClass; });
