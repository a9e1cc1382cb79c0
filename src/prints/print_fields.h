// The fields that print layouts show, also those of plug-ins: "[TABLE].[FIELD]" names one of these.
#pragma once

#include "dialogs/field_picker.h"
#include "foundation/text/field_keys.h"
#include "layouts/layout_root.h"

std::optional<TTableField> SplitBracketedField(const QString& key);  // without the brackets

// Lets the user choose a database field, for SelectDatabaseFieldFor of all layouts. Plug-ins add fields of
// theirs.
QString SelectPrintField(const TPrintConfigBase& layout, TFieldChoice choice, const QString& current,
                         TFieldContext context);
