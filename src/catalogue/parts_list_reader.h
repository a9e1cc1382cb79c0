// TPartsListReader: reads the positions of an assembly as rows of a parts list.
#pragma once

#include "catalogue/parts_list_row.h"
#include "configuration/parts_list_description.h"
#include "database/places.h"
#include "sql/record.h"

#include <functional>

class TArvDbs;

struct TPartsListRequest
{
    TAssemblyKey assembly;
    TStuecklistenFelder fields = {};
    QString language = {};
    bool useFilter = false;
    bool showsUpdateMarks = false;
    bool usesKBestflag = false;
    const TArvRecords* preselection = nullptr;  // only the positions that it has
};

// The rows have their values, but no display texts yet, and come in no order.
class TPartsListReader
{
public:
    TPartsListReader(TArvDbs& dbs, TPartsListRequest request);

    std::function<void(int position, int total)> OnProgress;

    std::vector<TStueckRow> Read() const { return CanJoin() ? ReadJoined() : ReadRowByRow(); }

    // Reading by one select (ReadJoined) and row by row gives the same rows. One select is much quicker, but
    // sees no update database.
    bool CanJoin() const;
    std::vector<TStueckRow> ReadJoined() const;
    std::vector<TStueckRow> ReadRowByRow() const;

private:
    QStringList ReadUsageValues() const;
    bool IsWanted(const TArvRecord& position, const std::optional<TArvRecord>& material) const;
    TStueckRow MakeRow(const TArvRecord& position, const std::optional<TArvRecord>& material,
                       QStringList values) const;
    void CheckHistories(std::vector<TStueckRow>& rows) const;
    void Report(int position, int total) const;

    TArvDbs& m_dbs;
    const TPartsListRequest m_request;
    const int m_dataVersion;
    const bool m_hasHistory;
    const bool m_isFiltering;
};
