// Captions and rows of fields, in line with each other.
#pragma once

#include "interface/style/looks.h"

#include <QFormLayout>

inline THeading* MakeCaption(const QString& text, TTextKind kind = TTextKind::Caption)
{
    auto* caption = new THeading(text, kind);
    caption->setContentsMargins({});
    return caption;
}

// Within another layout, rows would take over its wider spaces.
inline QFormLayout* MakeRows()
{
    auto* rows = new QFormLayout;
    rows->setHorizontalSpacing(Scaled(16));
    rows->setVerticalSpacing(Scaled(8));
    return rows;
}
