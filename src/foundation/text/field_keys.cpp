/*
 * Splits field keys at their dots and joins them again.
 */
#include "foundation/text/field_keys.h"

#include "foundation/containers/string_lists.h"
#include "foundation/text/text.h"

TTableField SplitTableField(const QString& key)
{
    return key.contains(u'.') ? TTableField{TextBeforeChar(key, u'.'), TextAfterChar(key, u'.')}
                              : TTableField();
}

QString JoinTableField(const QString& table, const QString& field) { return table + u'.' + field; }

TFieldKey ParseFieldKey(const QString& text)
{
    const QStringList parts = SplitString(text, ".");
    const QString table = parts.value(0);
    const QString field = parts.value(1);
    // "A.B.V" gives the key "A.B" and the flag; "A" alone stays "A", without a dot. A third part
    // other than "V" leaves the flag unset.
    return {field.isEmpty() ? table : JoinTableField(table, field), parts.value(2) == "V"};
}
