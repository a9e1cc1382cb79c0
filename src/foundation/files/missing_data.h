// What a user's data once were in may be missing because a share or disk is away just now. Whoever takes that
// for deleted, and begins anew, hides the data for good.
#pragma once

#include <QString>

// False for what is there, and for what somebody has deleted or renamed.
bool MayBeAway(const QString& path);
