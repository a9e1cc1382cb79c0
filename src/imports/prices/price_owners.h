// Whose the prices of a list are that a user loads by hand. His own stay, after a question, when an update
// comes that is older than his list. Those of the maker, from the catalogue or an update, give way to its
// corrections.
//
//   price in the list      stored price                 it is       what happens, and what he reads
//   ---------------------  ---------------------------  ----------  -------------------------------------
//   any                    the same, of the maker       the maker's stays as it is
//                          the same, loaded by hand     the user's  counts from now
//   one of the catalogue   none, or the catalogue's     the maker's is stored: "now another price"
//                          a newer one, of an update    the maker's is stored, if he says so when asked
//                          another, loaded by hand      the user's  corrects that: "now another price"
//   any other              another, or none             the user's  is stored: "now another price"
//
// When all are the same, he reads "were in effect already".
// In the very file that the catalogue has brought, all are the maker's, and older than any that were loaded.
// A price for another country or in another currency is another price, which stays. All prices of an update
// are the maker's; where newer ones are stored, they stay, unless the user has wanted to replace them. Those
// of the catalogue never are newer: TPriceSources tells it by the stamps of the rows.
#pragma once

#include "imports/prices/price_rows.h"

#include <span>

class TArvDbs;

// Says it of each row, once, before anything is stored.
void FindOwners(TArvDbs& catalogue, const TArvRecords& stored, std::span<TPriceRow> rows,
                std::span<const TPriceRow> ofCatalogue, bool isItsFile);
