// Who puts the installation's tables back from a backup that is older than its edition gets the prices of
// that time with his notes and orders.
#pragma once

class TArvConfig;

// Call this before the database opens.
void TellOfEarlierPrices(TArvConfig& config);
