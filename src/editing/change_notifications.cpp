#include "editing/change_notifications.h"

void TDbsNotificationInfoList::Add(const TDbsNotificationInfo& info)
{
    if (Count() < MaxQueued)
        m_infos.push_back(info);
    ++m_receivedCount;
}

void TDbsNotificationInfoList::Clear()
{
    m_infos.clear();
    m_receivedCount = 0;
}

const TDbsNotificationInfo* TDbsNotificationInfoList::GetInfo(int index) const
{
    return index >= 0 && index < Count() ? &m_infos[size_t(index)] : nullptr;
}
