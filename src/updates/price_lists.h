// The price lists that a catalogue has, each a country with its currency. Its prices are common to all users,
// but each has a list of his own to choose from, which changes only when he installs prices himself. So the
// database tells it, too.
#pragma once

class TArvDbs;

// What others have installed is added to this user's list. He is told when his country has another currency.
void FollowPriceLists(TArvDbs& catalogue);
