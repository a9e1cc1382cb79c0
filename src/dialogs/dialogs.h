// Hands the dialogs of this library to the floors below, for the programs that use them.
#pragma once

void RegisterDialogs();
