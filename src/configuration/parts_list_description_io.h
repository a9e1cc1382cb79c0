// Reading the description of parts lists, and other lists of columns, from the configuration, and writing
// them there.
#pragma once

#include "configuration/parts_list_description.h"

class IArvConfigNat;

// Standard widths and captions come from the database description.
TStuecklistenDescription ReadStuecklistenDescription(const IArvConfigNat& config,
                                                     const TArvDataBaseDescription& database);
TEbenenDaten ReadLevel(const IArvConfigNat& config, const QString& name,
                       const TArvDataBaseDescription& database);
TStuecklistenFelder ReadStuecklistenFelder(const IArvConfigNat& config, const QString& key,
                                           const TArvDataBaseDescription& database);
TStuecklistenFelderEditListe ReadStuecklistenFelderEditListe(const IArvConfigNat& config, const QString& key,
                                                             const TArvDataBaseDescription& database);
void UpdateFeldFromDescription(TStuecklistenFeld& field, const TArvDataBaseDescription& database);
void UpdateFelderFromDescription(TStuecklistenFelder& fields, const TArvDataBaseDescription& database);

// Files whose format has a version below 1.1 get their levels in the old form, which cannot hold everything.
void WriteStuecklistenDescription(IArvConfigNat& config, const TStuecklistenDescription& description,
                                  double fileVersion);
void WriteLevel(IArvConfigNat& config, const TEbenenDaten& level, double fileVersion);
void WriteStuecklistenFelder(IArvConfigNat& config, const QString& key, const TStuecklistenFelder& fields);

// The names of all levels, then those of lists for editing that no level has.
QStringList GetPartsListLevelNames(const IArvConfigNat& config, const TStuecklistenDescription& description,
                                   const TArvDataBaseDescription& database);
