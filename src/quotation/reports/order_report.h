// The report on baskets, quotes and orders: which of them it has, and its table.
#pragma once

#include "foundation/containers/string_table.h"
#include "pictures/mixed_strings.h"
#include "sql/record.h"

#include <QDate>

class TArvConfig;
class TArvDbs;

enum class TReportState : quint8
{
    Open,  // neither the quote nor the order is closed
    ClosedQuote,
    ClosedOrder
};

// Which baskets a report lists. Each condition counts only while it is switched on. A basket that no wizard
// has seen has no date yet.
struct TReportFilter
{
    bool hasPeriod = false;
    QDate from = QDate::currentDate();
    QDate to = QDate::currentDate();
    bool hasCustomer = false;
    QString customer = {};  // his id; empty for baskets without one
    bool hasState = false;
    std::optional<TReportState> state = {};
    bool hasCreator = false;
    QString creator = {};

    static TReportFilter Load(const TArvConfig& catalogue);
    void Save(TArvConfig& catalogue) const;

    bool Matches(const TArvRecord& order) const;  // a row of ORDERTAB
};

struct TOrderReport
{
    TCustom2DStringArray table;
    QStringList captions;
    QList<TMixedStringAlign> headerAlignments;
    QList<TMixedStringAlign> cellAlignments;
};

// The table of these orders, in the order of their numbers. The currency stands in the captions, or, when
// there are several, at each amount.
TOrderReport MakeOrderReport(TArvDbs& catalogueDbs, TArvDbs& quotation, TArvRecords orders);
