// What the order list and the baskets of the quotation system share: which parts are added, how their lines
// stand in a grid, and the menu of a line.
#pragma once

#include "frame/pages.h"
#include "interface/grid/grid_types.h"
#include "orders/order_texts.h"

class TNqStringGrid;

struct TOrderGridRow
{
    TOrderValues values;
    QList<bool> flags = {};
};

// Asks the user about parts that were replaced, or only where there is a choice. Empty when he cancels one of
// these questions.
QList<TBasketAddition> WithSuccessors(TArvForm& owner, const QList<TBasketAddition>& additions,
                                      bool asksForOnlyOne = true);

// The grid gets the number of the line, flags with these captions, and the columns of the order. The widths
// that the user gives them are kept under the name.
void SetOrderGridColumns(TNqStringGrid& grid, TArvForm& form, const QString& name,
                         const std::vector<TOrderColumn>& columns, const QStringList& flagCaptions = {});
void ShowOrderLines(TNqStringGrid& grid, const TArvForm& form, const std::vector<TOrderColumn>& columns,
                    const QList<TOrderGridRow>& rows);

// Related information, and copies for other programs. The point is one of the grid's viewport.
void ShowOrderLineMenu(TArvForm& page, const TPageHost& host, const TNqStringGrid& grid, const QPoint& point,
                       const TOrderLine& line);
