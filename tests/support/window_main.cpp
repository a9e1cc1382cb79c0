// The main of test programs with windows.
#include "support/scripted_windows.h"

int main(int argc, char** argv) { return RunWindowTests(argc, argv); }
