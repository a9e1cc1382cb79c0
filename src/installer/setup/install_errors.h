// What has failed in an installation, as the maker of the catalogue wants to read it.
#pragma once

#include "installer/setup/install_parameters.h"

// The lines of the window "Details". Other languages than German and English have an English line, too.
QStringList DescribeInstallErrors(const TInstCfgList& parameters);
QString DescribeLastInstallError(const TInstCfgList& parameters);  // for the user; may be empty
// Names the documents that have come only in part, which stops no installation: the maker's own may be so.
QString DescribeCutOffDocuments(const TInstCfgList& parameters);
