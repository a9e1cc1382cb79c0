/*
 * Serves the descriptions of the database and of the parts lists, and the captions taken from
 * them. The getters call CheckForChanges and then ask a cache, handing it a function that builds
 * the description. The parts list description is read with the help of the database description,
 * so building it passes through that getter too. The writers store through free functions of the
 * same name and then call NotifyChanged.
 */
#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "configuration/database_description_io.h"
#include "configuration/parts_list_description_io.h"
#include "foundation/text/field_keys.h"

std::shared_ptr<const TArvDataBaseDescription> TArvConfig::GetDataBaseDescription() const
{
    CheckForChanges();
    return m_databaseDescriptions.Get(ReadVariant, GetDataVersion(),
                                      [this] { return BuildDataBaseDescription(); });
}

TArvDataBaseDescription TArvConfig::BuildDataBaseDescription(int dataVersion) const
{
    // Zero stands for the configuration's own data version. The argument chooses only the built-in
    // tables: with 3 here and 4 configured, the tables are those of 3, while the last argument is
    // still 4. Without the leading :: the member of the same name would hide the free function.
    return ::BuildDataBaseDescription(
        *this, DeclareBuiltInTables(dataVersion == 0 ? GetDataVersion() : dataVersion), GetDataVersion());
}

TArvDataBaseDescription TArvConfig::DeclareBuiltInTables(int dataVersion) const
{
    return ::DeclareBuiltInTables(dataVersion);
}

void TArvConfig::WriteDataBaseDescription(const TArvDataBaseDescription& description)
{
    ::WriteDataBaseDescription(*this, description);
    // Not reached when the write throws.
    NotifyChanged();
}

std::shared_ptr<const TStuecklistenDescription> TArvConfig::GetStuecklistenDescription() const
{
    CheckForChanges();
    return m_partsListDescriptions.Get(ReadVariant, GetDataVersion(), [this] {
        return ReadStuecklistenDescription(*this, *GetDataBaseDescription());
    });
}

void TArvConfig::WriteStuecklistenDescription(const TStuecklistenDescription& description)
{
    ::WriteStuecklistenDescription(*this, description, m_storage.GetFileVersion());
    NotifyChanged();
}

TStuecklistenFelder TArvConfig::ReadStuecklistenFelder(const QString& key) const
{
    return ::ReadStuecklistenFelder(*this, key, *GetDataBaseDescription());
}

QStringList TArvConfig::GetPartsListLevelNames() const
{
    return ::GetPartsListLevelNames(*this, *GetStuecklistenDescription(), *GetDataBaseDescription());
}

QString TArvConfig::GetFieldCaption(const QString& table, const QString& field, const QString& language) const
{
    // Keeps the shared description alive while the pointer found below looks into it.
    const auto description = GetDataBaseDescription();
    const TArvDataBaseField* found = description->FindField(table, field);
    const QString caption =
        found ? found->captions.GetTextOrOther(language.isEmpty() ? GetViewerLanguage() : language)
              : QString();
    // A field that isn't described, or has no caption, shows under its own name.
    return caption.isEmpty() ? field : caption;
}

QString TArvConfig::GetFieldCaptionByKey(const QString& key, const QString& language) const
{
    const TTableField parts = SplitTableField(key);
    return GetFieldCaption(parts.table, parts.field, language);
}

QString TArvConfig::GetFieldCaption(const TStuecklistenFeld& field) const
{
    // A caption set in the parts list goes before that of the database.
    const QString own = field.GetCaption(GetViewerLanguage());
    return own.isEmpty() ? GetFieldCaptionByKey(field.key) : own;
}

QString TArvConfig::GetTableCaption(const QString& table, const QString& language) const
{
    const auto description = GetDataBaseDescription();
    const TArvDataBaseTable* found = description->FindTable(table);
    // Unlike a field, an unknown table gives an empty text and not its name. The language is
    // passed on as it is, so an empty one isn't replaced by the viewer's here.
    return found ? found->GetCaption(language) : QString();
}
