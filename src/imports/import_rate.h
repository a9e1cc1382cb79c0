// TImportRate: counts the records of an import, and now and then says how far it is.
#pragma once

#include <QString>
#include <optional>

// Times are in milliseconds, from any beginning.
class TImportRate
{
public:
    void Reset(qint64 now)
    {
        *this = {};
        m_start = now;
    }
    void CountRecord() { ++m_count; }
    int Count() const { return m_count; }

    // The number of records and, once it is known, their rate, as " (600.0/min)". Nothing within 300 ms of
    // the last text, unless isForced.
    std::optional<QString> Tell(qint64 now, bool isForced);

private:
    qint64 m_start = 0;  // the beginning of the time over which the rate is measured
    qint64 m_lastTold = 0;
    int m_count = 0;
    int m_countAtStart = 0;
    double m_rate = -1;  // records a minute; below 0 when not known yet
};
