// What is only out of reach for now, because a share or disk is away.
#pragma once

#include <QString>

// Tells of a folder that is missing or empty. Nothing where a removable medium belongs: the user has it. A
// path below a file means that this is the project of another catalogue, in the place of the right one.
QString DescribeAwayFolder(const QString& folder);

// Whether that may be so with the user's settings, or his notes and orders. He is asked; the complaint says
// what is missing.
bool IsAway(const QString& path, const QString& complaint);
bool AwaitsFolder(const QString& folder, const QString& complaint);  // also when somebody has moved it
bool AwaitsReadable(const QString& path, const QString& complaint);  // of a file that can't be read
bool AwaitsServer(const QString& error, const QString& complaint);
