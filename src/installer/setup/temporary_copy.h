// The installer of a set of discs runs from a copy of itself in a temporary folder, so that its own disc can
// be taken out of the drive.
#pragma once

#include <QStringList>

class TArvConfig;

bool NeedsTemporaryCopy(const TArvConfig& config);  // it is a set, and this isn't the copy yet

struct TTemporaryCopy
{
    QString folder;         // only this user can write there
    QString configuration;  // the copied configuration, which names the medium
};
// An NqException when a file can't be copied: then there is no copy at all.
TTemporaryCopy MakeTemporaryCopy(const QString& mediumFolder, const TArvConfig& config);

// Deletes the temporary copy when the installer ends. Does nothing unless the program runs from such a copy.
void RemoveTemporaryCopy(const QString& programFolder, const TArvConfig& config);
