// What the errors of Qt Sql say. Each database numbers them in its own way.
#pragma once

#include <QSqlError>

class TArvConfig;

// A viewer whose line is dead keeps its locks until the server notices.
inline const QString othersWrite =
    "!!Ein anderer Benutzer ändert diese Daten gerade. Das geht meist in einer Minute vorüber.";

// When the file of a local catalogue has gone from its place
QString DescribeMissingCatalogue(const TArvConfig& config);

bool HasErrorCode(const QSqlError& error, int code);  // by the database's own number

bool IsServerUnreachable(const QSqlError& error);  // says the client library of MySQL

// Explains a common error of this driver in the user's language; empty for others.
QString ExplainSqlError(const QSqlError& error, const QString& driver);
