// A note on a position is stored under the running number that the position had where it was written. A new
// edition, or the update of one of several viewers on a server, may give that number to another position. So
// the note also remembers by what its own is known again. Each viewer finds it in its own parts list, and
// nobody moves it.
#pragma once

#include "database/document_keys.h"

class TArvDbs;

struct TFoundNote
{
    TNotizParameter subject;  // the one of those asked about
    TNotizParameter place;    // what it is stored under
    TArvRecord row;
    QString writtenFor = {};  // the part, when there is another one by now; or the version
};

// With one question, and one or two for the positions if there are notes on some. Notes on a part, a drawing
// or a document are found at all its versions, and those on a part at its successor, too. None is out of
// reach as long as its assembly has positions.
std::vector<TFoundNote> FindNotes(TArvDbs& dbs, const TNotizParameterList& subjects);

// What a new note on a position or a chapter remembers, to find it again. Empty for all others.
QString MarkOfSubject(TArvDbs& dbs, const TNotizParameter& subject);

// Notes of older programs know no part. They get the one that stands at their position now.
TArvRecords ReadNotesWithoutPart(TArvDbs& dbs);
void RememberParts(TArvDbs& dbs, const TArvRecords& notes);
