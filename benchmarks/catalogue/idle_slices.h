// How long the idle work of a form keeps the window waiting.
#pragma once

#include "frame/arv_form.h"

#include <QElapsedTimer>
#include <cstdio>

inline void PrintIdleSlices(const char* name, TArvForm& form)
{
    qint64 longest = 0;
    int slices = 0;
    for (bool done = false; !std::exchange(done, true); ++slices) {
        QElapsedTimer timer;
        timer.start();
        form.DoIdle(done);
        longest = std::max(longest, timer.elapsed());
    }
    std::printf("%s take %d slices, the longest of %lld ms\n", name, slices, longest);
}
