// ChooseUpdateFolder: several editions of a catalogue may be installed beside each other, and one user may
// open them all. Each has updates of its own, and its own list of them.
#pragma once

#include <QStringList>
#include <functional>

class TArvConfig;

// Finds the folder of this installation's updates, and gives it to the configuration. It takes over the
// folder of an installation that is gone, but never that of another one. An NqException when the folder can't
// be made.
void ChooseUpdateFolder(TArvConfig& catalogue);

// The folders of the catalogue's installations that the user has opened, also of those that are gone.
QStringList ListOpenedInstallations(const TArvConfig& catalogue);
QStringList ListOpenedInstallations(const QString& userDataFolder);  // of another catalogue
// Those that this one follows: it is the newer edition, or he has opened them before it. The last one first
QStringList ListInstallationsBefore(const TArvConfig& catalogue,
                                    const std::function<bool(const QString& installation)>& isThisOne);
QStringList ListInstallationsBefore(const TArvConfig& catalogue);  // which is known by its folder
