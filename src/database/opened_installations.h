// TOpenedInstallation: where a user has opened a catalogue. He has a folder of updates for each installation,
// whose mark names that one, and the places where it was before.
#pragma once

#include <QStringList>
#include <functional>

class TArvConfig;

struct TOpenedInstallation
{
    QString folder;
    QString edition;
    QString time;  // when it was installed

    bool operator==(const TOpenedInstallation&) const = default;
    bool HasCatalogue() const;
    bool IsGone() const;
};
TOpenedInstallation GetInstallation(const TArvConfig& catalogue);
bool IsSameFolder(const QString& a, const QString& b);  // which may be mounted at two places

// The folders of updates that a catalogue's installations have. The last one doesn't exist yet.
QStringList ListUpdateFolders(const TArvConfig& catalogue);
// Empty when nobody has used the folder yet, and for updates of older programs.
TOpenedInstallation GetOwnerOfUpdates(const QString& folder);
void NoteOwnerOfUpdates(const TArvConfig& catalogue, const QString& folder);

// The folder beside the former one that has the installation of this time by now; empty when there is none
QString FindRenamedFolder(const QString& formerFolder, const QString& time);
// The user may rename the folder of an edition to keep it, and install the next one into a new folder of the
// same name. Call this before lists and notes are taken over. The function tells whether this installation
// has come into a new folder; else it has replaced the one that was there.
void FollowRenamedInstallations(const TArvConfig& catalogue, const std::function<bool()>& isFolderNew);

// The folders of the catalogue's installations that the user has opened, also of those that are gone.
QStringList ListOpenedInstallations(const TArvConfig& catalogue);
QStringList ListOpenedInstallations(const QString& userDataFolder);  // of another catalogue
// Those that this one follows: it is the newer edition, or he has opened them before it, or has removed them
// and goes on here. The last one first
QStringList ListInstallationsBefore(const TArvConfig& catalogue,
                                    const std::function<bool(const QString& installation)>& isThisOne);
QStringList ListInstallationsBefore(const TArvConfig& catalogue);  // which is known by its folder
// The same for an edition whose data lie in another folder, since it has a name of its own
bool IsEditionRemoved(const QString& userDataFolder);
// Those of all editions that somebody has moved by hand, and that still lie where the user has opened them
// since. Copies don't count: they have updates of their own.
QStringList ListMovedInstallations(const TArvConfig& catalogue);
