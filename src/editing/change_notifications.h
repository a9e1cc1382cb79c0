// Changes of a database on their way to the forms that show its rows.
#pragma once

#include "sql/connection.h"

struct TDbsNotificationInfo
{
    TChange Kind = TChange::BeforeInsert;
    QString table = {};
    TArvRecord record = {};  // empty for a deletion
    TArvKey key = {};        // as it was before the change; none for an insertion, or a whole table
};

// TDbsNotificationInfoList: changes that wait until a form has time for them.
class TDbsNotificationInfoList
{
public:
    int MaxQueued = 100;

    void Add(const TDbsNotificationInfo& info);  // beyond MaxQueued it is only counted
    void Clear();
    int Count() const { return int(m_infos.size()); }
    int ReceivedCount() const { return m_receivedCount; }
    bool HasDropped() const { return m_receivedCount > Count(); }
    const TDbsNotificationInfo* GetInfo(int index) const;  // none outside the list

    auto begin() const { return m_infos.begin(); }
    auto end() const { return m_infos.end(); }

private:
    std::vector<TDbsNotificationInfo> m_infos;
    int m_receivedCount = 0;
};
