// Bringing tables up to their description, and data up to a newer data version.
#pragma once

#include "database/transfer/table_xml.h"
#include "foundation/system/user_prompts.h"

TTableProgressEvent ShowIn(TProgressPrompt& prompt);  // ten times a second

// Changes the description of a table so that it holds all that these columns of the stored one do: what users
// wrote outlives a catalogue that asks for shorter fields, or for fewer.
void MakeRoomFor(const std::vector<TFieldInfo>& columns, TArvDataBaseTable& table);
std::shared_ptr<const TArvDataBaseDescription>
DescriptionWithRoom(TArvDbs& database, const QString& table, const std::vector<TFieldInfo>& moreColumns = {});

// The stored table has all fields of its description, and those with a length have the described one.
// A column of long text will do for any field, and no other for a long text.
bool TableMatchesDescription(TArvDbs& database, const QString& table);

// After rows were moved into a table: an NqException when there are fewer than before, since a key of fewer
// fields may have made some equal.
void CheckNoRowIsLost(TArvDbs& database, const QString& table, int oldCount);

// Rebuilds a table that does not match its description, with its rows; makes one that is missing. When that
// fails the old table stays as it was, the user is told why, and the answer is false.
bool ConvertTable(TArvDbs& database, const QString& table, bool showProgress);

// Gives a table the columns of that from which rows are to come: it may belong to newer data.
void MakeRoomForRowsOf(TArvDbs& other, TArvDbs& database, const QString& table);

// After the tables were imported from data of this version, in tenths. False when it was stopped.
bool ConvertDataBaseForVersion(TArvDbs& database, int sourceVersion,
                               const TTableProgressEvent& progress = {});

// Again and again until it works or the user gives up.
bool CreateWithRetry(const TArvConfig& config, const std::function<bool()>& create);
// The same for TArvDbs::CreateDataBase.
bool CreateDataBaseWithRetry(TArvDbs& database, int dataVersion, const QStringList& tables = {},
                             QStringList* warnings = nullptr);
