// The computers from which each user works on a server. Several with one login share its order lists: what is
// open in a copy for one of them may be sent by another.
#pragma once

#include <QHash>
#include <QString>

class TArvDbs;

using TUserComputers = QHash<QString, QString>;  // marks of the users, by those of their computers

void NoteUserComputer(TArvDbs& server);  // this one, of the current user
TUserComputers ReadUserComputers(TArvDbs& server);
bool HasOtherComputer(const TUserComputers& computers);  // the current user
