// How users come into the quotation database together with an address, and how they leave it: in an address
// file, or from the addresses of the order list.
#pragma once

#include "foundation/text/field_keys.h"
#include "orders/addresses.h"
#include "quotation/records/users.h"

// The cells of a line of the file, which has one for each address.
const std::vector<TTableField>& AddressFileFields();

void ExportAddresses(TArvDbs& dbs, TUserType type, const QString& fileName);  // of all users of the type
// Adds the users and addresses of an address file; those that are stored already stay as they are. A line
// belongs to the user with its customer number, of whatever type he is; without a number, to the one of the
// type with its names. An NqException ends the import, and what was read before it stays.
void ImportAddresses(TArvDbs& dbs, TUserType type, const QString& fileName);

// The addresses become suppliers, with the id of the dealer's delivery address. Progress is shown; what was
// taken before the user cancels stays.
void ImportSuppliers(TArvDbs& dbs, const TBestAdressRecords& addresses, const QString& deliveryId);
