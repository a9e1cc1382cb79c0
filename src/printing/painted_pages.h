// TPaintedPages: pages that are no print document but paint themselves, those of a PDF file for example. They
// take the same way to the printer, on whatever paper it is set to.
#pragma once

#include "printing/print_request.h"

#include <QRect>
#include <functional>

class QPainter;

// Lengths are dots, and pages count from 0.
struct TPaintedPages
{
    static constexpr int Resolution = 300;  // dots to the inch

    QString title;
    int count = 1;
    std::function<bool(int page)> isLandscape = {};
    std::function<void(int page, QPainter& painter, const QRect& sheet)> paint;
    // The same as PDF, which needs no painting; empty when that can't be had.
    std::function<QByteArray(const QList<int>& pages)> copy = {};

    static QSize GetSheetSize(const TPrintRequest& request);  // upright, for pages that are yet to be broken
    bool
    Print(const TPrintRequest& request) const;  // false when the user cancels; what fails is an NqException
};
