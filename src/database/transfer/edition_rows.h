// The way of notes and order lists from one edition of a catalogue to the next
#pragma once

#include "database/transfer/sent_rows.h"

// Brings notes and order lists of an earlier edition to the next one. Colleagues who share this go over one
// by one, some of them from other editions than the rest. What has come before doesn't come again, even if
// somebody has changed or deleted it since, and a later state of it takes its place. When the user goes over
// himself, order lists that he has deleted in the earlier edition go here, too.
void TakeRowsOfEarlierEdition(TArvDbs& earlier, TArvDbs& next, const TTableProgressEvent& onProgress = {});
// The same when the next edition has begun with a copy of the whole file
void NoteCopyOfEarlierEdition(TArvDbs& earlier, TArvDbs& copy);
// The user may have gone on in an earlier edition after he had opened a later one, with which the next has
// begun. Brings what he has written, changed or deleted there since then, unless the same has changed here.
// False when there is nothing new.
bool TakeRowsWrittenSince(TArvDbs& earlier, TArvDbs& next, const TTableProgressEvent& onProgress = {});
// The next edition is on a server. The last one brings all, unless that has gone to a server before; then it
// brings what was written since, as those before it do.
TArrival SendRowsOfEarlierEdition(TArvDbs& earlier, TArvDbs& server, bool isLast,
                                  const TTableProgressEvent& onProgress = {});
