// Measures our code side by side with the bare library that does the same work.
#pragma once

#include <QElapsedTimer>
#include <algorithm>
#include <cstdio>
#include <limits>

// The best of five runs, in milliseconds: other work on the machine only ever makes a run slower.
template <typename TWork, typename TPrepare = void (*)()>
double Measure(
    TWork work, TPrepare prepare = [] {})
{
    double best = std::numeric_limits<double>::max();
    for (int run = 0; run < 5; ++run) {
        prepare();
        QElapsedTimer timer;
        timer.start();
        work();
        best = std::min(best, double(timer.nsecsElapsed()) / 1e6);
    }
    return best;
}

inline void PrintComparison(const char* name, double ours, double bare)
{
    std::printf("%-44s %9.2f ms  bare %9.2f ms  factor %5.2f\n", name, ours, bare, ours / bare);
}

template <typename TOurs, typename TBare>
void Compare(const char* name, TOurs ours, TBare bare)
{
    const double oursTime = Measure(ours);
    PrintComparison(name, oursTime, Measure(bare));
}
