// Which rows of a parts list are ordered.
#pragma once

#include "sql/record.h"

class TPartsListModel;
struct TStueckRow;

bool IsRowOrderable(const TStueckRow& row);  // and not blocked
// The orderable rows, blocked or not, that share the row's callout. Empty when there is nothing to choose.
QList<int> CollectSamePositionRows(const TPartsListModel& model, int row);
// With their keys and parts
TArvRecords PositionsOfRows(const TPartsListModel& model, const QList<int>& rows);
