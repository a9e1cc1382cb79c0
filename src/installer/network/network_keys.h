// The settings of database exports and imports.
#pragma once

#include "configuration/config_keys.h"

namespace keys {

inline const TPathKey LastExportFolder = {"TAMSEL\\ExportXML\\OutPath"};
inline const TPathKey LastImportFolder = {"TAMSEL\\ImportXML\\OutPath"};

}  // namespace keys
