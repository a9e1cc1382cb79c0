// What has failed in an installation, as the maker of the catalogue wants to read it.
#pragma once

#include "installer/setup/install_parameters.h"

// The lines of the window "Details". Other languages than German and English have an English line, too.
QStringList DescribeInstallErrors(const TInstCfgList& parameters);
QString DescribeLastInstallError(const TInstCfgList& parameters);  // for the user; may be empty
// For documents that the medium lacks, or has only in part. That stops no installation: the maker may have
// left them so. Empty when there are none.
QString DescribeIncompleteDocuments(const QStringList& documents);
