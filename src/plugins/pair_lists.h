// Records as plug-ins and the API library take them: lists of names and values by turns, and arrays of them.
#pragma once

#include "foundation/text/char_buffers.h"
#include "sql/record.h"

// The lists are 16-bit, or Windows-1252. Reading one of another form is an NqException.
TWideBuffer RecordToWidePairs(const TArvRecord& record);
TAnsiBuffer RecordToAnsiPairs(const TArvRecord& record);
TArvRecord RecordFromWidePairs(const char16_t* pairs);
TArvRecord RecordFromAnsiPairs(const char* pairs);

// The receiver owns the array and what it points to.
char16_t** RecordsToWidePairsArray(const TArvRecords& records);
char** RecordsToAnsiPairsArray(const TArvRecords& records);
void FreePairsArray(char16_t** records);
void FreePairsArray(char** records);
TArvRecords PairsArrayToRecords(const char16_t* const* records);
