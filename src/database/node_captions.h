// The captions of many assemblies in few queries. Implemented in
// catalogue_database_parts_lists.cpp.
#pragma once

#include "database/places.h"
#include "sql/record.h"

class TArvDbs;

// What TArvDbs::GetNodeCaption gives for each of these header rows.
QStringList GetNodeCaptions(TArvDbs& dbs, const std::vector<TArvRecord>& headers,
                            const QString& textLanguage);
// What TArvDbs::GetNodeCaption and GetAssemblyLevel read of these assemblies; see ReadAhead.
void ReadCaptionsAhead(TArvDbs& dbs, const QList<TAssemblyKey>& assemblies, const QString& textLanguage);
