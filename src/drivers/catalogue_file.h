// The file of a local catalogue. Quotes lie in one of the same name.
#pragma once

#include <QStringList>

// False for files of other names, and when nobody can tell, because the file is damaged or has a password:
// quotes have none.
bool HoldsQuotes(const QString& path);

enum class TDamageSearch
{
    Ends,     // as quick as can be, also on a disc
    AllPages  // finds holes, too
};
// True for one that was copied only in part, or is no database. False where the password doesn't fit, since
// nobody can tell then.
bool IsDamagedCatalogue(const QString& path, const QString& password,
                        TDamageSearch search = TDamageSearch::Ends);

// Where the documents lie, each place once, as it is stored. Empty when nobody can tell.
QStringList ReadDocumentPlaces(const QString& catalogueFile, const QString& password);

// The day of the part or position that was changed last, as time stamps begin. Three more hexadecimal digits
// tell how many days later the last text, drawing, document or price was. Empty when nobody can tell.
QString ReadLastChange(const QString& catalogueFile, const QString& password, const QString& priceFile);
