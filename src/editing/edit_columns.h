// Which columns the grid and the record dialog of a table show, and in which order.
#pragma once

#include "configuration/parts_list_description.h"

class TArvConfig;

// The configured ones, else the editable ones; then the keys that they lack, most of them hidden. With
// allFields, and for tables without rules of their own, every field that is no blob.
TStuecklistenFelder LoadEditColumns(const QString& table, const TArvConfig& config, bool allFields);
TStuecklistenFelder LoadPoolEntryColumns(const TArvConfig& config);
TStuecklistenFelder LoadDokulinkColumns(const TArvConfig& config);

bool IsFieldEditableByFlags(const TArvConfig& config, const QString& table, const QString& field);
bool IsEditableField(const TArvConfig& config, const QString& table, const QString& field);
TStuecklistenFelder LoadEditableFieldsOfTable(const QString& table, const TArvConfig& config);
