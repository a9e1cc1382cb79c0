// The clauses of SQL statements, from the names and values of fields. Names that are none are an NqException.
#pragma once

#include "sql/sql_dialect.h"

QString GetSqlFieldName(const QString& name);
QString JoinSqlFieldNames(const QStringList& names);
QString OrderByClause(const QStringList& names);  // empty without names
QString WithRowLimit(const TSqlDialect& dialect, const QString& select, int maxRows);
const QString& SqlParamName(size_t position);

// Clauses with values add these to the statement's parameters, and return a text with their placeholders.
const QString& AddParameter(const QString& value, TArvKey& parameters);
QString BuildWhereClause(const TSqlDialect& dialect, const TArvKey& key, TArvKey& parameters);
// The rows from one key to another. A bound without fields is open.
QString BuildRangeClause(const TSqlDialect& dialect, const TArvKey& lower, const TArvKey& upper,
                         TArvKey& parameters);

QString WhereClause(const QStringList& conditions);  // joined by "and"; empty without any
