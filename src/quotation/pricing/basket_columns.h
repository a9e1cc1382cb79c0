// The columns in which items of a basket are shown.
#pragma once

#include "configuration/parts_list_description.h"
#include "quotation/records/order.h"

class TArvConfig;

struct TStuecklistenFeldRec
{
    QString table;
    QString field;
    int width;  // in characters
    bool isEditable = false;
};

const std::vector<TStuecklistenFeldRec>& DefaultQuoteBasketFields();
const std::vector<TStuecklistenFeldRec>& DefaultOrderBasketFields();

// Fields that neither of the databases has are left out.
void AddBasketFieldSettings(const TArvConfig& catalogue, const TArvConfig& quotation,
                            TStuecklistenFelder& fields, const std::vector<TStuecklistenFeldRec>& columns);
TStuecklistenFelder ReadStoredBasketFields(const TArvConfig& catalogue, TOrderMode mode);  // perhaps none
// The columns that the catalogue names for quotes or orders, else the default ones
TStuecklistenFelder ReadBasketFields(const TArvConfig& catalogue, const TArvConfig& quotation,
                                     TOrderMode mode);
// For documents of a catalogue that names none: the default columns, and what else the prices follow from
TStuecklistenFelder PrintedBasketFields(const TArvConfig& catalogue, const TArvConfig& quotation,
                                        TOrderMode mode, const TOrder& order);

// Those of quotes and orders whose values come from the catalogue
TStuecklistenFelder ReadCatalogueColumns(const TArvConfig& catalogue, const TArvConfig& quotation);
