// The keys of the user's orders.
#pragma once

#include "sql/record.h"

TArvKey OrdersKey(const QString& user, int dataVersion);  // of all of them; empty where users share theirs
// In BEST_H, and of all its lines in BESTELL
TArvKey OrderKey(const QString& user, const QString& orderId, int dataVersion);
TArvKey OrderLineKey(const QString& user, const QString& orderId, const QString& lineNumber, int dataVersion);
