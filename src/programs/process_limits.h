// Bounds that a helper program sets itself, so that a hostile file ends only the program. This header needs
// no Qt.
#pragma once

#include <algorithm>
#include <cstdint>
#include <sys/resource.h>
#include <sys/time.h>

inline void LimitResource(int resource, rlim_t most)
{
    rlimit limit = {};
    getrlimit(resource, &limit);
    limit.rlim_cur = std::min(most, limit.rlim_max);
    setrlimit(resource, &limit);
}

// The alarm ends the process, also when nobody waits for it any more. 0 calls it off.
inline void LimitTime(std::int64_t milliseconds)
{
    const itimerval timer = {{}, {milliseconds / 1000, milliseconds % 1000 * 1000}};
    setitimer(ITIMER_REAL, &timer, nullptr);
}
