// The price lists that a user can choose from, each a country with its currency. They are settings of his
// own, which an import changes only for the one who runs it, while the prices are common to all.
#pragma once

class TArvDbs;

// When others have brought prices, or a new edition has, the user's lists become those that have prices now.
// He is told when his own is no longer among them.
void FollowPriceLists(TArvDbs& catalogue);
