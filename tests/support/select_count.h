// TSelectCount: how many selects reach the local databases that are opened while it lives.
#pragma once

#include <QByteArrayView>
#include <sqlite3.h>
#include <utility>

class TSelectCount
{
public:
    TSelectCount() { sqlite3_auto_extension(reinterpret_cast<void (*)()>(Attach)); }
    ~TSelectCount() { sqlite3_reset_auto_extension(); }
    TSelectCount(const TSelectCount&) = delete;

    static int Take() { return std::exchange(count, 0); }  // those since the last time

private:
    static int Attach(sqlite3* connection, char**, const sqlite3_api_routines*)
    {
        const auto note = [](unsigned, void*, void*, void* sql) {
            count += QByteArrayView(static_cast<char*>(sql)).startsWith("select");
            return 0;
        };
        return sqlite3_trace_v2(connection, SQLITE_TRACE_STMT, note, nullptr);
    }

    static inline int count = 0;
};
