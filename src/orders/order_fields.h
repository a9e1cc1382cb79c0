// The order fields: which columns an order has, and what the catalogue puts into them.
#pragma once

#include "configuration/parts_list_description.h"
#include "orders/order_list.h"

class TArvConfig;
class TArvDbs;
class TArvRecord;
struct TBasketAddition;

// The keys by which an order line keeps its values: "TABLE.FIELD", with ".V" for a usage field. The second
// one of a field that is listed twice, in two languages, has its language behind it. Stored order lists have
// them so; baskets have those of TStuecklistenFeld::GetValueKey.
QStringList GetOrderFieldKeys(const TStuecklistenFelder& fields);

TStuecklistenFelder ReadOrderFields(const TArvConfig& config);  // always with the quantity
// Of the order fields that users fill in, without quantity and prices
QStringList GetRemarkKeys(const TArvConfig& config);
// Of the order fields, those whose prices come from the catalogue alone, since users can't edit them
struct TCataloguePrices
{
    explicit TCataloguePrices(const TArvConfig& config);

    QString listed = {};   // from the price lists: the one that every part there has
    QStringList own = {};  // where the maker keeps prices outside the price lists
};
// The order fields of the catalogue, and behind them those that it had when the order was made
TStuecklistenFelder FieldsOfOrder(const TArvConfig& config, const TOrderList& order);
// The order as an export sends it: where the catalogue marks fields for the export, it lacks the values of
// all others, and prices that are no order field any more.
TOrderList WithExportedValues(const TArvConfig& config, TOrderList order);
TStuecklistenFelder ExportedFieldsOf(const TArvConfig& config, const TOrderList& order);

// What the catalogue says about a position, a text for each field. A given material replaces that of the
// position, which may then be missing.
QStringList FindOrderPositions(TArvDbs& dbs, const QString& language, const TPositionKey& position,
                               const TStuecklistenFelder& fields, const TMaterialKey& material = {},
                               const TArvRecord* price = nullptr);
// A given row of PREISE replaces that of the price list which the user has chosen.
TOrderLine MakeOrderLine(TArvDbs& dbs, const QString& language, const TBasketAddition& addition,
                         const TArvRecord* price = nullptr);
// Fills in the columns that the order has from another time, except for prices
void FillOtherColumns(TArvDbs& dbs, const QString& language, const TOrderList& order, TOrderLine& line);
// What MakeOrderLine asks for each of these lines, in few questions (see TKeepRows), and FindOrderPositions
// for other fields
void ReadLinesAhead(TArvDbs& dbs, const QString& language, const QList<TOrderLine>& lines,
                    const TStuecklistenFelder& others = {});
// The line with its material in the version that counts today. A line of an earlier program names none. It
// has that of its position, or that of its order number where a newer edition lists another part there.
TOrderLine WithMaterial(TArvDbs& dbs, const QString& language, TOrderLine line);
// Adds to the lines of an imported order what its file lacks
void FillInFromCatalogue(TArvDbs& dbs, const QString& language, TOrderList& order);

// Prices that somebody has written into an order file as he is used to: "1.234,50"
void ReadTypedPrices(const TArvConfig& config, TOrderList& order);

bool IsAtItsPosition(TArvDbs& dbs, const TOrderLine& line);  // an edition may have put another part there

void TakePriceList(const TOrderValues& from, TOrderValues& to);  // which a price is from
void CopyPrices(const TOrderLine& from, TOrderLine& to);
// The line gets the prices that the catalogue shows now.
void TakePrice(TArvDbs& dbs, const TCataloguePrices& prices, const TOrderLine& now, TOrderLine& listed);
void TakeVersion(const TOrderLine& now, TOrderLine& listed);  // an edition may have raised it since

struct TOrderCell
{
    int line;
    QString key;
};

// Whether a line lacks something while the field is empty. A yes/no field never is, and what a part costs
// only the catalogue knows, unless users may edit the price.
bool NeedsValue(const TArvConfig& config, const TStuecklistenFeld& field);
std::optional<TOrderCell> FindEmptyMandatoryField(const TArvConfig& config, const TOrderList& order);
