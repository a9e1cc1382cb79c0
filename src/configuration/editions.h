// Tells whether two catalogues are editions of one, by the names that their maker gives them.
#pragma once

#include "configuration/key_tree.h"

#include <QDateTime>
#include <QStringList>

class TArvConfig;

namespace keys {

// The lists and notes of an edition with another name have not come along yet.
inline const TConfigKey<bool> AwaitsListsOfOtherEdition = {"USER\\Database\\AwaitsLists"};

}  // namespace keys

struct TCatalogueName
{
    QString name;
    QString identifier;  // the default one, or none, where the maker has chosen none
};

TCatalogueName GetCatalogueName(const TArvConfig& project);

// The same identifier is enough. Else the names have to be the same without dates and versions, and the
// identifiers alike: many makers call their catalogue "Spare parts".
bool AreEditionsOfOne(const TCatalogueName& one, const TCatalogueName& other);

struct TEditionData
{
    QString folder;                 // lies in a folder of settings, and has the identifier's name
    QString installationTime = {};  // see TimeOfEdition; none for a disc, and for older programs
    QString edition = {};           // that was installed then
    QDateTime date = {};            // of its last use; a copy of the home may have lost it
};

TEditionData ReadEditionData(const QString& folder);
// By which editions follow each other: when this one was installed first, as far as its name or its catalogue
// tells that it is the same.
QString TimeOfEdition(const QString& folder, const QString& edition, const QString& lastInstallation);

// An edition may be installed under a name of its own, such as one with its year. Lists the user's data of
// the other ones, the last installed first, and those of discs behind them.
QList<TEditionData> ListDataOfOtherEditions(const QString& settingsFolder, const QString& identifier);
inline const QString userFileName = "/OvtUser.cfg";
// With his settings in the last installed one; empty when there is none
QString FindUserFileOfOtherEdition(const QString& settingsFolder, const QString& identifier);
