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

    // The count with the records a minute, as " (600.0/min)", once that can be told. None within 300 ms of
    // the last text, unless it is forced.
    std::optional<QString> Tell(qint64 now, bool isForced);

private:
    qint64 m_start = 0;  // of the time that the rate is taken over
    qint64 m_lastTold = 0;
    int m_count = 0;
    int m_countAtStart = 0;
    double m_rate = -1;  // not known yet
};
