// ChooseUpdateFolder: several editions of a catalogue may be installed beside each other, and one user may
// open them all. Each has updates of its own, and its own list of them.
#pragma once

class TArvConfig;

// Finds the folder of this installation's updates, and gives it to the configuration. It takes over the
// folder of an installation that is gone, but never that of another one. An NqException when the folder can't
// be made.
void ChooseUpdateFolder(TArvConfig& catalogue);
