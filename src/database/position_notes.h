// A note on a position is stored under the position's running number, which a new edition may give to another
// part. So the note also remembers its part, and goes with it.
#pragma once

#include "database/document_keys.h"

class TArvDbs;

QString PartOfNote(TArvDbs& dbs, const TNotizParameter& subject);  // as the note remembers it

// Call it when the catalogue's tables are others than before. A note whose part has left the assembly becomes
// one on the part itself. Notes of older programs remember the part that stands at their position now.
void FollowPartsOfNotes(TArvDbs& dbs);
