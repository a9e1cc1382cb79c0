// How users come into the quotation database together with an address, and how they leave it: in an address
// file, or from the addresses of the order list.
#pragma once

#include "orders/addresses.h"
#include "quotation/records/users.h"

void ExportAddresses(TArvDbs& dbs, TUserType type, const QString& fileName);  // of all users of the type
// Both imports show progress. When the user cancels, or an NqException ends them, he is told how many
// addresses are stored by then; another import adds the others.
//
// Adds the users and addresses of an address file. Those that are stored already stay as they are; how many
// users these were is told at the end. A line belongs to the user of the type with its customer number;
// without a number, to the one with its names.
void ImportAddresses(TArvDbs& dbs, TUserType type, const QString& fileName);
// The addresses become suppliers, with the id of the dealer's delivery address.
void ImportSuppliers(TArvDbs& dbs, const TBestAdressRecords& addresses, const QString& deliveryId);
