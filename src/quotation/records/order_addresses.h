// The addresses of a basket: from the rows of its customer, dealer and supplier, until closing stores them.
#pragma once

#include "orders/addresses.h"

class TArvDbs;
class TArvRecord;

// These take over what a row of USERTAB or ADDRESS tells; without a row it becomes empty.
void TakeUser(TArvBestAdress& address, const TArvRecord* user);
void TakePlace(TArvBestAdress& address, const TArvRecord* place);

// The address that is in the basket, as its rows have it by now. One that was typed has none, and stays.
TArvBestAdress ReadPresentAddress(TArvDbs& dbs, const TArvRecord& order, const TArvBestAdress& inBasket);
// The address of a closed document, where it has stored one
TArvBestAdress ReadClosedAddress(TArvDbs& dbs, const TArvRecord& order, const TArvBestAdress& inBasket);

// An NqException tells when another viewer has deleted a party that was chosen since the basket was stored.
void RefuseDeletedParties(TArvDbs& dbs, const TArvRecord& order, const TArvRecord& stored);
