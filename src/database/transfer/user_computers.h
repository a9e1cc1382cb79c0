// The computers from which each user works on a server. Several with one login share its order lists: what is
// open in a copy for one of them may be sent by another.
#pragma once

#include "foundation/text/dates.h"

#include <QHash>
#include <QString>
#include <QStringList>

class TArvDbs;
class TArvRecord;
class TArvRecords;

using TUserComputers = QHash<QString, QString>;  // marks of the users, by those of their computers

QString MarkOfUserComputer();            // of this computer and the current user
void NoteUserComputer(TArvDbs& server);  // this one, of the current user
void NoteLeaving(TArvDbs& server);       // with a copy, until that computer is noted again
// The server came back from a backup, where nothing tells what was sent since. What has a later stamp than
// this was written afterwards.
void NoteRestoration(TArvDbs& server, const QString& stamp = HexStampNow());
// The row stamp of the last time when another computer of the current user has left, or the server came from
// a backup; empty when neither has happened
QString StampOfLeaving(TArvDbs& server);
// One computer has deleted the list, perhaps after sending it, or changed it, while another has changed its
// copy. It stays in doubt on all of them.
void NoteListInDoubt(TArvDbs& server, const TArvRecord& head);
QStringList NumbersOfListsInDoubt(TArvDbs& server, const TArvRecords& heads);
TUserComputers ReadUserComputers(TArvDbs& server);
bool HasOtherComputer(const TUserComputers& computers);  // the current user
