// What the errors of Qt Sql say. Each database numbers them in its own way.
#pragma once

#include <QSqlError>

// When the file of a local catalogue has gone from its place
inline const QString catalogueIsMissing =
    "!!Die Daten des Katalogs fehlen. Bitte legen Sie seinen Datenträger ein, oder installieren Sie ihn neu.";

bool HasErrorCode(const QSqlError& error, int code);  // by the database's own number

bool IsServerUnreachable(const QSqlError& error);  // says the client library of MySQL

// Explains a common error of this driver in the user's language; empty for others.
QString ExplainSqlError(const QSqlError& error, const QString& driver);
