// The steps in which the demo catalogue is built. Each has a file of its own.
#pragma once

#include "builder/samples.h"

class TArvConfig;
class TArvDbs;

// settings.cpp
void ApplySettings(const TSamples& samples, const QString& project, TArvConfig& config);  // "ARV", "geraete"
void DescribeCatalogue(const TSamples& samples, TArvConfig& config);  // its fields, columns and countries

// tables.cpp: the tables that have a file, apart from those that are kept.
void FillTables(const TSamples& samples, TArvDbs& dbs, const QStringList& keptTables);

// drawings.cpp: POOL and LINKS, once the parts lists are there.
void FillPool(const TSamples& samples, TArvDbs& dbs);

// updates.cpp: what the update manager finds in the folder "Updates" of the demo.
void WriteUpdates(const TSamples& samples, const TArvConfig& config, const QString& folder);

// documents.cpp: the files of DOKU, once the parts lists are there.
void WriteDocuments(const TSamples& samples, TArvDbs& dbs);
