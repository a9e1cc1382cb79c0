// Which of the listed price updates are in effect. Others who share the prices may have installed or loaded
// some since, and a backup or another edition may have brought its own. All that aren't in effect are offered
// again.
#pragma once

#include <QStringList>

class TArvConfig;
class TArvDbs;

// Behind a list come those of its day with higher numbers: its corrections, or lists for other countries.
// They are installed once more when it is, and aren't in effect until then.
QStringList WithoutListsBehind(const TArvConfig& catalogue, QStringList numbers, const QString& list);
// Those that are in effect when this one came last
QStringList WithoutNewerPrices(const TArvConfig& catalogue, QStringList numbers, const QString& last);
// The user has loaded a whole list by hand: without the updates that it has replaced. Those stay for which he
// has said that loaded prices stay.
QStringList WithoutReplacedByHand(const TArvConfig& catalogue, QStringList listed);
// For the update manager
QStringList WithoutOfferedAgain(TArvDbs& dbs, const QStringList& listed);
// For the start of the viewer. The prices may have been replaced by those of a catalogue, and that may have
// been installed once more since updates were written.
QStringList FollowPrices(TArvDbs& dbs, bool areReplaced, bool isInstalledAnew);
