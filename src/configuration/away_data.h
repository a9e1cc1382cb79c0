// Whether the user's settings, or his notes and orders, are only out of reach for now. He is asked when that
// may be so. The complaint says what is missing.
#pragma once

class QString;

bool IsAway(const QString& path, const QString& complaint);
bool AwaitsReadable(const QString& path, const QString& complaint);  // of a file that can't be read
bool AwaitsServer(const QString& error, const QString& complaint);
