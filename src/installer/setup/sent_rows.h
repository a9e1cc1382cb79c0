// SendUserRows: brings notes and order lists of a local catalogue to a server that has some already.
#pragma once

#include "database/catalogue_database.h"

// Every computer counts its notes and lists from 1, so those of one number may be two different ones. Then
// the local one gets a new number, with all its lines. Both also stay when both sides have changed the same
// one.
//
// With a time, the local rows are a copy of the server's from then, and only what has changed since is sent.
void SendUserRows(TArvDbs& local, TArvDbs& server, const QDateTime& since);
