// SendUserRows: brings notes and order lists of a local catalogue to a server that has some already.
#pragma once

#include "database/transfer/row_sender.h"

// Every computer counts its notes and lists from 1, so those of one number may be two different ones. Then
// the local one gets a new number, with all its lines. Both also stay when both sides have changed the same
// one.
//
// What was copied from this server, and hasn't changed here, isn't sent: others may have changed or deleted
// it there. Returns all that the server has seen now.
TCopiedItems SendUserRows(TArvDbs& local, TArvDbs& server, const TCopiedItems& copied,
                          const TTableProgressEvent& onProgress = {});

// The same from a copy in which the user has gone on while these tables were away. What he has deleted there
// goes here, too, unless somebody has changed it.
void SendWaitingRows(TArvDbs& copy, TArvDbs& tables);

struct TArrival
{
    bool isFromBackup = false;  // the same file was there before, and has forgotten it
    bool hasLeftOut = false;    // notes with attachments that are too large for the server
    // Of order lists that came now, by those that they had. An installation has lists of several users: there
    // a user and a tab stand before the number, and only new numbers are named.
    QHash<QString, QString> listNumbers;
};
// The same by what the server and the local file of the user's tables tell of earlier copies. Then they tell
// of this one. Order lists that were deleted here since the last copy go there too, unless they have changed;
// so do notes, when the installation had left this server.
//
// What has reached the server by a later edition doesn't come again, unless it has changed here since.
TArrival SendUserRows(TArvDbs& local, TArvDbs& server, TFileOf owner,
                      const TTableProgressEvent& onProgress = {}, const TItemMarks& cameBefore = {});
// A server that was put back from a backup lacks what the file had brought there since, and gets it again.
// What was sent from there meanwhile stands open then. Another database in its place gets nothing: it may
// have been made anew after a loss, or be meant to begin without them.
enum class TServerState : quint8
{
    Known,  // also when the file never went to a server
    FromBackup,
    OtherDatabase
};
TServerState SendForgottenRows(TArvDbs& local, TArvDbs& server, TFileOf owner);
void SendRowsAgain(TArvDbs& local, TArvDbs& server, TFileOf owner);  // to whatever is there now
void NoteImportedUserRows(TArvDbs& local, TArvDbs& server);  // when the server has got all tables anew

// Brings a copy of the server's tables to a user's file. Its items keep their numbers, and the user's own
// make room: what he changes or deletes later is the same item on the server then.
TSeenItems TakeRowsOfServer(TArvDbs& copyOfServer, TArvDbs& own, const TCopiedItems& known);
// From a copy that may be older than the file. Here the copy's items get new numbers: a server may know the
// file's by theirs.
TCopiedItems AddRowsOfServer(TArvDbs& copyOfServer, TArvDbs& own);
// What both files had in common and hasn't changed here since, but is no longer in the other one
void DeleteRowsGoneFrom(TArvDbs& other, TArvDbs& here, const TCopiedItems& common);
