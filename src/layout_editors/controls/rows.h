// Rows of fields, in line with the captions above them.
#pragma once

#include "interface/style/looks.h"

#include <QFormLayout>

// Within another layout, rows would take over its wider spaces.
inline QFormLayout* MakeRows()
{
    auto* rows = new QFormLayout;
    rows->setHorizontalSpacing(Scaled(16));
    rows->setVerticalSpacing(Scaled(8));
    return rows;
}
