// Whether a catalogue can be opened where it will lie, by everybody for whom it is installed.
#pragma once

#include "installer/setup/install_parameters.h"

#include <optional>

struct TPlaceWarning  // the texts are not translated
{
    QString description;
    QString folder;
    QString advice;
};
// It is no fault: some users want it for themselves, and disks can be mounted in another way.
std::optional<TPlaceWarning> FindUnsuitablePlace(const TInstCfgList& parameters);

// Asks the user to keep the medium's folder, from which part of the catalogue is read further on. Empty when
// all is installed, and for discs and shares: nobody deletes those after an installation.
QString DescribeNeededMedium(const TInstCfgList& parameters);
