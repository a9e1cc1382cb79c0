/*
 * Measures the rate of an import over successive stretches of more than 10 s and more than 100
 * records, and puts it into a text.
 */
#include "imports/import_rate.h"

std::optional<QString> TImportRate::Tell(qint64 now, bool isForced)
{
    constexpr qint64 interval = 300;
    constexpr qint64 shortest = 10'000;
    constexpr int fewest = 100;
    constexpr double minute = 60'000;
    if (!isForced && now - m_lastTold <= interval)
        return std::nullopt;
    m_lastTold = now;
    if (m_count - m_countAtStart > fewest && now - m_start > shortest) {
        // 200 records in 12 s give 200 * 60000 / 12000 = 1000.0. Until the next stretch is
        // complete, this rate stays.
        m_rate = (m_count - m_countAtStart) * minute / double(now - m_start);
        m_start = now;
        m_countAtStart = m_count;
    }
    return m_rate < 0 ? QString() : " (" + QString::number(m_rate, 'f', 1) + "/min)";
}
