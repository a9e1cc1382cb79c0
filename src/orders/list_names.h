// The subjects by which people know order lists. Of several lists of one day with the same subject, the later
// ones get a number: "Pump", "Pump (2)". A list that goes out keeps that in its stored subject, since its
// recipient knows it by this name.
#pragma once

#include "orders/order_list.h"

// That no other of the lists has on its day; empty where the list has none
QString SubjectOf(const TOrderList& order, const QList<TOrderList>& lists);
// For another list with the same subject. What the user has typed in brackets stays.
QString SubjectWithoutNumber(const TOrderList& order, const QList<TOrderList>& lists);
