// AttachUpdates: lays the installed updates over the catalogue when it opens, and again after new ones.
#pragma once

#include <memory>

class TArvConfig;
class TArvDbs;

// Completes an interrupted update before, and forgets updates that don't fit the catalogue any more. The
// result is the project of the attached update database and must outlive it: detach that first. There is none
// when the catalogue has no separate update database.
//
// TConnectionCut: the server doesn't answer. No updates are attached; call it again when the server is back.
std::unique_ptr<TArvConfig> AttachUpdates(TArvConfig& catalogue, TArvDbs& dbs);
