// The answer of all layouts to SelectDatabaseFieldFor: the fields of the tables, and those that plug-ins
// offer.
#pragma once

#include "layouts/layout_root.h"

QString SelectPrintField(const TPrintConfigBase& layout, const QStringList& tables, const QString& current,
                         TFieldContext context);
