// Which updates the user has installed, as his settings tell it
#pragma once

#include "updates/update_list.h"

class TArvConfig;

bool IsSameNumber(const QString& number, const QString& other);  // spreadsheets make "1" of "01"

// The numbers of the installed updates
struct TInstalledUpdates
{
    QStringList data;
    QStringList prices;
    QStringList rows = {};  // of the source's list that stand for them

    QStringList& Of(bool ofPrices) { return ofPrices ? prices : data; }
    bool Contains(const TArvUpdateItem& update) const { return HasNumberOf(update) && !HasAnother(update); }
    bool HasAnother(const TArvUpdateItem& update) const;  // with the number of this one

private:
    bool HasNumberOf(const TArvUpdateItem& update) const;
};
TInstalledUpdates ReadInstalledUpdates(const TArvConfig& catalogue);
void WriteInstalledUpdates(TArvConfig& catalogue, TInstalledUpdates installed);  // the numbers

// Notes the rows of installed updates that have none yet. Rows that come later are other updates.
void NoteRowsOfInstalled(TArvConfig& catalogue, const TArvUpdates& updates);
void ForgetRowsOfInstalled(TArvConfig& catalogue, const QString& number, TUpdateKind kind);

// Of the price lists that the user has installed. Their numbers may begin anew.
QDate ReadDateOfPriceUpdate(const TArvConfig& catalogue, const QString& number);
void NoteDateOfPriceUpdate(TArvConfig& catalogue, const QString& number, const QDate& date);
