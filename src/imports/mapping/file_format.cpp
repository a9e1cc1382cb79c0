/*
 * Turns the stored settings of an import into the rules for reading its file; the separator and
 * the two row options come from different keys.
 */
#include "imports/mapping/file_format.h"

#include "configuration/key_tree.h"

const QStringList& ImportSeparators()
{
    static const QStringList separators = {"\t", ";", ",", ":", "#", "@", "|", "<", "~", "&"};
    return separators;
}

QString SeparatorCaption(const QString& separator)
{
    return separator == "\t" ? QString("(Tab)") : separator;
}

void TImportFileFormat::LoadFromConfig(const IArvConfigNat& config, const QString& textFormatKey,
                                       const QString& mappingKey)
{
    // An index outside the list, such as 10, leaves the separator that the object already has.
    separator =
        ImportSeparators().value(config.ReadInteger(ChildKey(textFormatKey, "Trennzeichen")), separator);
    hasHeader = config.ReadBool(ChildKey(mappingKey, "Ueberschrift"), true);
    trimsLeadingSpaces = config.ReadBool(ChildKey(mappingKey, "TrimLeadingSpaces"), true);
}
