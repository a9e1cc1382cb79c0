// What the benchmarks of printing share: the bare work, and how runs of seconds are measured.
#pragma once

#include "printing/print_document.h"

#include <QPainter>
#include <QPdfWriter>
#include <ctime>
#include <sys/resource.h>

inline constexpr double dotsPerTenth = 300.0 / TenthsPerInch;

inline long PeakMegabytes()
{
    rusage usage = {};
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_maxrss / 1024;
}

// The processor's time, best of two: a run takes seconds, in which other work never rests.
inline double MeasureLong(const std::function<void()>& work)
{
    double best = std::numeric_limits<double>::max();
    for (int run = 0; run < 2; ++run) {
        const std::clock_t start = std::clock();
        work();
        best = std::min(best, double(std::clock() - start) * 1000 / CLOCKS_PER_SEC);
    }
    return best;
}

inline void WriteBare(const TNqVPEngine& document, const QString& fileName)
{
    QPdfWriter writer(fileName);
    writer.setResolution(300);
    writer.setPageMargins({});
    QPainter painter(&writer);
    painter.setFont(QFont(document.GetFontName(), 8));
    for (int page = 1; page <= document.GetPageCount(); ++page) {
        if (page > 1)
            writer.newPage();
        for (const TVPEObject& object : document.GetPageObjects(page)) {
            if (const auto* text = std::get_if<TVPEWideStringTextObject>(&object))
                painter.drawText(QPointF(text->rect.bottomLeft()) * dotsPerTenth, text->text);
        }
    }
}
