// The values of a display filter as the user reads and types them. Only dates differ from what is stored.
#pragma once

#include "database/filter_type.h"

inline const QString filterDatePicture = "dd.mm.yyyy";

QString FilterValueToDisplay(TFilterKind kind, const QString& stored);
QString FilterValueToStored(TFilterKind kind, const QString& shown);        // empty for a date that is none
QString DescribeFilterValues(TFilterKind kind, const QStringList& values);  // the only one, or how many
