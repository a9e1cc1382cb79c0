// The tables that every catalogue database has, and the names of their fields: MAT and MAT::M_MATNR are the
// texts "MAT" and "M_MATNR". The rows stand in built_in_tables_data.h.
#pragma once

#include <QString>
#include <array>

class TArvDataBaseDescription;

// clang-format off
#define TABLE(table, ...) extern const QString table; struct table {
#define FIELD(table, field, ...) static const QString field;
#define FIELDS(table, fields, ...) static const std::array<QString, 20> fields;  // [0] ends with "1"
#define END_TABLE };
// clang-format on
#include "configuration/built_in_tables_data.h"

TArvDataBaseDescription DeclareBuiltInTables(int dataVersion);
