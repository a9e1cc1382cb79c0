// Where the last prices of a catalogue are from. The database of a server tells it to all who share them; a
// local copy has a mark in its file.
#pragma once

#include <QDate>
#include <QMap>

class TArvDbs;

struct TPriceOrigin
{
    QString update = "LOADED";  // that is, by a user himself; else the number of the update
    QDate date = {};            // of the update
};

// Belongs into the transaction that stores the prices, so that whoever replaces them takes this away too.
// Others also learn which currencies the countries in it have now.
void NoteLastPrices(TArvDbs& catalogue, const TPriceOrigin& origin,
                    const QMap<QString, QString>& currencies = {});
void NoteOwnPrices(TArvDbs& catalogue, const QString& update);  // the mark of a local copy alone

int NumberOfPrices(const QString& update);       // as marks have it; never 0
int ReadNumberOfLastPrices(TArvDbs& catalogue);  // 0 when the prices are those of the catalogue
bool WerePricesLoaded(TArvDbs& catalogue);       // the last ones, by a user himself
