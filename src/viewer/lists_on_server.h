// An administrator may move the catalogue to a server and back. The user's lists and notes follow him there
// when he starts next, and RefreshTables (own_tables.h) brings back what he has written on the server.
#pragma once

#include "database/catalogue_database.h"
#include "database/transfer/table_xml.h"

#include <QTemporaryDir>
#include <memory>

void SendOwnTables(TArvDbs& server);
// The server may have been put back from a backup since they went there, or made anew. Then it asks first.
void SendForgottenTables(TArvDbs& server);
void AddWaitingTables(TArvDbs& server, const QString& fromFolder);
// Those of an earlier edition of the same catalogue
void SendEarlierTables(TArvDbs& server, const QString& folder, bool areLast,
                       const TTableProgressEvent& onProgress);
// What he has written beside the catalogue has gone there with the installation.
void FollowMovedLists(TArvDbs& server);

// The last edition may have them there, while the next one is on the disk. The copy holds the notes,
// and the user's own lists; the server only gets a receipt. NqException when it doesn't answer.
std::unique_ptr<QTemporaryDir> CopyTablesOfServer(TArvConfig& next, const QString& projectOfEarlier);

// True when the catalogue has been on a server since his tables were written last: what happened there is
// missing in them.
bool AreFromBeforeServer(const TArvConfig& config, const QString& folder);

// While the server can't be reached, he may help himself with the disc. His tables don't know what was sent
// on the server. True when a viewer has taken them there, and they haven't changed since.
bool WereListsUsedOnServer(const TArvConfig& config);
void BeginListBesideThoseOnServer(TArvDbs& own);
