// The values of a display filter as the user reads and types them. Only dates differ from what is stored.
#pragma once

#include "database/display_filter.h"

inline const QString filterDatePicture = "dd.mm.yyyy";

QString FilterValueToDisplay(TFilterKind kind, const QString& stored);
// Empty for a date or number that is none
QString FilterValueToStored(TFilterKind kind, const QString& shown);
QString DescribeFilterValues(TFilterKind kind, const QStringList& values);  // the only one, or how many
// Each active filter that the user can set, with its values: a line each
QString DescribeActiveFilters(const TArvFilter& filter, const QString& language);
// The hint of the button that sets the filter: the same above its caption
QString HintOfFilterButton(const TArvFilter& filter, const QString& language, const QString& caption);
