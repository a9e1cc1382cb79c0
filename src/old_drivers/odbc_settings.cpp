/*
 * Moves the settings of an ODBC engine between the configuration and a TOdbcSettings. Load and
 * Save both take their paths from TKeys, so they can't drift apart.
 */
#include "old_drivers/odbc_settings.h"

namespace {

struct TKeys
{
    explicit TKeys(const QString& typeName) : section("DATABASE\\" + typeName + u'\\') {}

    // Must stay the first member: the others are initialised from it, in the order of declaration.
    // For "Oracle", alias becomes "DATABASE\Oracle\Alias".
    QString section;
    QString alias = section + "Alias";
    QString maxTransactionRows = section + "MaxTransactionRows";
    QString persistStringType = section + "PersistStringType";
    QString tableSpace = section + "TableSpace";
    QString specialUpdateMode = section + "SpecialUpdateMode";
};

}  // namespace

TOdbcSettings TOdbcSettings::Load(const TArvConfig& config, const QString& typeName)
{
    const TKeys keys(typeName);
    TOdbcSettings settings = {.typeName = typeName};
    settings.alias = config.ReadString(keys.alias);
    settings.maxTransactionRows = config.ReadInteger(keys.maxTransactionRows);
    // The member's initial value serves as the fallback, so the defaults stand only in the struct.
    // The same holds for the next two settings.
    settings.persistStringType = StringToNqPersistStringType(
        config.ReadString(keys.persistStringType, NqPersistStringTypeToString(settings.persistStringType)));
    settings.tableSpace = config.ReadString(keys.tableSpace, settings.tableSpace);
    settings.specialUpdateMode = config.ReadBool(keys.specialUpdateMode, settings.specialUpdateMode);
    return settings;
}

void TOdbcSettings::Save(TArvConfig& config) const
{
    const TKeys keys(typeName);
    TUpdateGuard update(config);
    config.WriteString(keys.alias, alias);
    config.WriteInteger(keys.maxTransactionRows, maxTransactionRows);
    config.WriteString(keys.persistStringType, NqPersistStringTypeToString(persistStringType));
    // Other types never write these two, so Load normally gives them the defaults, and comparing
    // their table spaces makes no difference.
    if (typeName == oracle) {
        config.WriteString(keys.tableSpace, tableSpace);
        config.WriteBool(keys.specialUpdateMode, specialUpdateMode);
    }
    update.Commit();
}
