// Reading the description of the database from the configuration, and writing it there.
#pragma once

#include "configuration/database_description.h"

// The built-in tables for a data version, with what the configuration adds to them and changes in them. The
// version here is that of the catalogue, whichever one the tables were declared for.
TArvDataBaseDescription BuildDataBaseDescription(const IArvConfigNat& config,
                                                 TArvDataBaseDescription builtInTables, int dataVersion);
void ReadTableFromConfiguration(const IArvConfigNat& config, TArvDataBaseTable& table);
void AddSearchIndexes(TArvDataBaseDescription& description, int dataVersion);

// NqException when a name cannot be stored; the old description then stays.
void WriteDataBaseDescription(IArvConfigNat& config, TArvDataBaseDescription description);
void WriteTableToConfiguration(IArvConfigNat& config, const TArvDataBaseTable& table);

// For other programs that read a catalogue's file: writes the type of the field when none is there.
void WriteFieldTypeCode(IArvConfigNat& config, const QString& table, const QString& field, TDataType type);
