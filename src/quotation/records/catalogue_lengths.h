// Whether the fields of a quotation database take in what comes from its catalogue, and how they are made to.
#pragma once

#include "configuration/database_description.h"

struct TDBSyncEntry  // a field and the one that gets its values
{
    QString catalogueField;  // "TABLE.FIELD"
    QString quotationField;
};

const std::vector<TDBSyncEntry>& SyncedFieldPairs();

// Each field of the quotation database is long enough, and its length can't differ from the catalogue's
// later.
bool CheckSyncedFields(const TArvDataBaseDescription& catalogue, const TArvDataBaseDescription& quotation,
                       const std::vector<TDBSyncEntry>& pairs);
void SyncFieldDefinitions(const TArvDataBaseDescription& catalogue, TArvDataBaseDescription& quotation,
                          const std::vector<TDBSyncEntry>& pairs);

bool IsKindLengthSufficient(const TArvDataBaseDescription& catalogue,
                            const TArvDataBaseDescription& quotation, TLengthClass lengthClass);
bool AreKindLengthsSufficient(const TArvDataBaseDescription& catalogue,
                              const TArvDataBaseDescription& quotation,
                              const std::vector<TLengthClass>& lengthClasses);
void RaiseKindLength(const TArvDataBaseDescription& catalogue, TArvDataBaseDescription& quotation,
                     TLengthClass lengthClass);
void RaiseKindLengths(const TArvDataBaseDescription& catalogue, TArvDataBaseDescription& quotation,
                      const std::vector<TLengthClass>& lengthClasses);

// Whether the quotation database passes all these checks. When it doesn't, the caller writes the description
// that FitToCatalogue has changed into the quotation configuration, and converts the tables.
bool FitsCatalogue(const TArvDataBaseDescription& catalogue, const TArvDataBaseDescription& quotation);
void FitToCatalogue(const TArvDataBaseDescription& catalogue, TArvDataBaseDescription& quotation);
