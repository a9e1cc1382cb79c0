// The search within a parts list.
#pragma once

#include <QStringList>

class TArvConfig;
class TPartsListModel;

// The first row from the start on whose visible fields have what was typed for them, in their order; or -1.
// That is understood as on the search page, but a pattern need not reach the end of the field.
int FindRow(const TPartsListModel& list, const TArvConfig& config, const QString& language,
            const QStringList& typed, int start);
