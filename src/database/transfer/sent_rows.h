// SendUserRows: brings notes and order lists of a local catalogue to a server that has some already.
#pragma once

#include "database/transfer/copied_items.h"
#include "database/transfer/table_xml.h"

// Every computer counts its notes and lists from 1, so those of one number may be two different ones. Then
// the local one gets a new number, with all its lines. Both also stay when both sides have changed the same
// one.
//
// What was copied from this server, and hasn't changed here, isn't sent: others may have changed or deleted
// it there. Returns all that the server has seen now.
TCopiedItems SendUserRows(TArvDbs& local, TArvDbs& server, const TCopiedItems& copied,
                          const TTableProgressEvent& onProgress = {});

// Brings notes and order lists of an earlier edition to the next one. Colleagues who share this go over one
// by one, some of them from other editions than the rest. What has come before doesn't come again, even if
// somebody has changed or deleted it since, and a later state of it takes its place. When the user goes over
// himself, order lists that he has deleted in the earlier edition go here, too.
void TakeRowsOfEarlierEdition(TArvDbs& earlier, TArvDbs& next, const TTableProgressEvent& onProgress = {});
// The same when the next edition has begun with a copy of the whole file
void NoteCopyOfEarlierEdition(TArvDbs& earlier, TArvDbs& copy);
// The user may have gone on in an earlier edition after he had opened a later one, with which the next has
// begun. Brings what he has written, changed or deleted there since then, unless the same has changed here.
void TakeRowsWrittenSince(TArvDbs& earlier, TArvDbs& next);

// A user's file brings no lists of others, and takes over the new numbers: else a note or list wouldn't be
// known again when it changes later.
enum class TFileOf
{
    Installation,
    User,
    Server,      // a copy of its tables
    OlderServer  // one that may be older than what it is brought to
};
struct TArrival
{
    bool isFromBackup = false;  // the same file was there before, and has forgotten it
    bool hasLeftOut = false;    // notes with attachments that are too large for the server
    // Of order lists that came now, by those that they had. An installation has lists of several users: there
    // a user and a tab stand before the number, and only new numbers are named.
    QHash<QString, QString> listNumbers;
};
// The same by what the server and the local file of the user's tables tell of earlier copies. Then they tell
// of this one. Order lists that were deleted here since the last copy go there too, unless they have changed.
TArrival SendUserRows(TArvDbs& local, TArvDbs& server, TFileOf owner,
                      const TTableProgressEvent& onProgress = {});
void NoteImportedUserRows(TArvDbs& local, TArvDbs& server);  // when the server has got all tables anew

struct TSeenItems
{
    TCopiedItems items;                        // all that came from there, by their numbers in the file
    QHash<QString, QString> listNumbers = {};  // new ones of the user's lists, by the former
    TItemMarks leftOut = {};                   // what the server can't take
};
// Brings a copy of the server's tables to a user's file. Its items keep their numbers, and the user's own
// make room: what he changes or deletes later is the same item on the server then.
TSeenItems TakeRowsOfServer(TArvDbs& copyOfServer, TArvDbs& own, const TCopiedItems& known);
// From a copy that may be older than the file. Here the copy's items get new numbers: a server may know the
// file's by theirs.
TCopiedItems AddRowsOfServer(TArvDbs& copyOfServer, TArvDbs& own);
// What was sent to the server and hasn't changed here since, but isn't in the copy that has come from there
void DeleteRowsGoneFromServer(TArvDbs& local, TArvDbs& copyOfServer, const TCopiedItems& sent);
