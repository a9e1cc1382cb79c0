// Which of the listed price updates are in effect. Others who share the prices may have installed or loaded
// some since, and a backup or another edition may have brought its own. All that aren't in effect are offered
// again.
#pragma once

#include <QStringList>

class TArvConfig;
class TArvDbs;

QStringList WithoutNewerPrices(const TArvConfig& catalogue, QStringList numbers, const QString& last);
// The user has loaded a whole list by hand: without the updates that it has replaced. Those stay for which he
// has said that loaded prices stay.
QStringList WithoutReplacedByHand(const TArvConfig& catalogue, QStringList listed);
// For the update manager
QStringList WithoutOfferedAgain(TArvDbs& dbs, const QStringList& listed);
// For the start of the viewer. The prices may have been replaced by those of a catalogue, and that may have
// been installed once more since updates were written.
QStringList FollowPrices(TArvDbs& dbs, bool areReplaced, bool isInstalledAnew);
