// What a user's data once were in may be missing because a share or disk is away just now. Whoever takes that
// for deleted, and begins anew, hides the data for good.
#pragma once

#include <QString>

// False for what is there, and for what somebody has deleted or renamed.
bool MayBeAway(const QString& path);
// The same answer from the user, who is asked only when it may be away. The complaint says what is missing.
bool IsAway(const QString& path, const QString& complaint);
