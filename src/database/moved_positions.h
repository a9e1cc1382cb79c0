// The running number of a position belongs to one state of the catalogue: an update or another edition may
// give it to another part. Lists, orders and hits that are older ask here where their part stands now.
#pragma once

#include "database/places.h"

#include <optional>

class TArvDbs;

// The nearest position of the part in the assembly. None when it has left the assembly.
std::optional<TPositionKey> FindPositionNow(TArvDbs& dbs, const TPositionKey& position,
                                            const TMaterialKey& part);
