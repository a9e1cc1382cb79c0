// An order as an XML file: <Order> holds <Head>, an <Address> of each type, and an <Item> for each line, with
// a <Field> for each value. Numbers have "." as their decimal mark.
#pragma once

#include "orders/order_list.h"

// Both throw an NqException when the file can't be written or read, or holds no order.
void WriteOrderFile(const TOrderList& order, const QString& fileName);
TOrderList ReadOrderFile(const QString& fileName);
QString MarkOfOrderFile(const TOrderList& order);  // that ReadOrderFile puts into ImportField
