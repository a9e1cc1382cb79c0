// The order fields: which columns an order has, and what the catalogue puts into them.
#pragma once

#include "configuration/parts_list_description.h"
#include "orders/order_list.h"

class TArvConfig;
class TArvDbs;
struct TBasketAddition;

QString GetOrderFieldKey(const TStuecklistenFeld& field);  // "TABLE.FIELD", with ".V" for a usage field
// Those by which a line keeps its values. A field that stands there twice has its language behind it then.
QStringList GetOrderFieldKeys(const TStuecklistenFelder& fields);

TStuecklistenFelder ReadOrderFields(const TArvConfig& config);  // always with the quantity
// Behind them, those that the catalogue had when the order was made
TStuecklistenFelder FieldsOfOrder(const TArvConfig& config, const TOrderList& order);
// Where the catalogue marks fields for the export, the values of its other fields stay at home, and old
// prices.
TOrderList WithExportedValues(const TArvConfig& config, TOrderList order);
TStuecklistenFelder ExportedFieldsOf(const TArvConfig& config, const TOrderList& order);

// A value for each field. A material stands in for that of the position, which may then be missing.
QStringList FindOrderPositions(TArvDbs& dbs, const QString& language, const TPositionKey& position,
                               const TStuecklistenFelder& fields, const QString& material = {},
                               const QString& materialVersion = {});
TOrderLine MakeOrderLine(TArvDbs& dbs, const QString& language, const TBasketAddition& addition);
// What an export has left out, and a recipient where there is none
void FillInFromCatalogue(TArvDbs& dbs, const QString& language, TOrderList& order);

struct TOrderCell
{
    int line;
    QString key;
};

std::optional<TOrderCell> FindEmptyMandatoryField(const TArvConfig& config, const TOrderList& order);
