// When the password on a server changes, it refuses to open a lost connection again. These go on with the new
// one.
#pragma once

class TArvDbsNat;

bool IsLoginRefused(TArvDbsNat& database);  // since the last attempt
bool LogInAgain(TArvDbsNat& database);      // asks the user; false when he cancels
