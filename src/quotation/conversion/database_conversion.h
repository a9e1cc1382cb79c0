// Making the tables of a database anew for a data version, with the rows that they have.
#pragma once

#include "database/transfer/table_xml.h"

struct TDatabaseConversion
{
    int targetVersion = 0;  // in tenths
    QStringList tables;     // as the target version describes them; all others stay
    bool keepsRows = true;
    std::function<void(const QString& table, TArvRecord& record)> onImport = {};
    std::function<void(const QString& text)> onStep = {};
    TTableProgressEvent progress = {};
    QStringList* warnings = nullptr;
};

// The conversion is one transaction: after an NqException, and when it was stopped (false), rows, description
// and data version are as they were. Only a server can fail half-way, at the very end. The rows then stay in
// a folder, which the exception names.
bool ConvertDatabase(TArvDbs& dbs, const TDatabaseConversion& conversion);

struct TTableChoice
{
    QString name;
    QString caption;
    bool isFree = true;  // the user decides
    bool isChosen = true;
};

// A table that differs between the two has to be converted. What is known to be somebody else's table in one
// of them, a user's or our own, is chosen as it is asked for.
std::vector<TTableChoice> ListTableChoices(const TArvDataBaseDescription& current,
                                           const TArvDataBaseDescription& target, bool choosesChangedKinds);
