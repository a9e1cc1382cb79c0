/*
 * Builds the query for a parts list from the wanted fields. It first adds the fields that the
 * filter and the list itself rely on, then removes those that can't be selected, and only then
 * derives joins and columns from what is left, so this order matters. The caller's field list is
 * changed on the way and afterwards matches the columns one to one.
 */
#include "database/parts_list_select.h"

#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "database/catalogue_database.h"

bool CanSelectPartsLists(const TArvDbs& dbs)
{
    static const QStringList olderEngines = {"APOLLO", "Oracle", "MySQL", "MSQL"};
    return dbs.GetConfig().GetDataVersion() >= firstWith::JoinedPartsLists && !dbs.IsUpdateDataBaseActive() &&
           !olderEngines.contains(dbs.GetDataBaseType());
}

void TPartsListSqlSelect::BuildPartsListSelect(TArvDbs& dbs, const TAssemblyKey& assembly,
                                               const QString& language, const TPriceChoice& prices,
                                               TStuecklistenFelder& fields, bool headerOnly)
{
    const TAliases aliases = {KATALOG, "m"};
    // The helpers below work on these two members, so they have to be set before the first field
    // is added.
    m_dbs = &dbs;
    m_fields = &fields;
    AddFilterFields();
    EnsureFieldsOfTable(KATALOG, {KATALOG::K_VARI, KATALOG::K_VER, KATALOG::K_SACH, KATALOG::K_SVER,
                                  KATALOG::K_ART, KATALOG::K_MATNR, KATALOG::K_MVER, KATALOG::K_LFDNR,
                                  KATALOG::K_BESTFLAG, KATALOG::T_STAMP});
    EnsureFieldsOfTable(MAT, {MAT::M_MATNR, MAT::M_VER, MAT::M_STATUS, MAT::M_BESTFLAG, MAT::T_STAMP});
    // Runs backward so that a deletion doesn't shift the fields still to be checked. It comes
    // after the additions, because these may name tables without an alias or fields that the
    // database lacks.
    for (int i = fields.Count() - 1; i >= 0; --i) {
        const TStuecklistenFeld& field = fields.GetItem(i);
        if (aliases.Of(field.GetTableName()).isEmpty() ||
            !dbs.FieldExists(field.GetTableName(), field.GetFieldName()))
            fields.Delete(i);
    }

    StartFrom(KATALOG, &dbs);
    AddHeaderCondition(KATALOG, headerOnly);
    AddAssemblyCondition(assembly);
    AddJoinsOfFields(dbs, fields, aliases, prices);
    // Each field is a copy: the default language goes into the query, but the caller's list keeps
    // its empty language.
    for (TStuecklistenFeld field : fields) {
        if (field.language.isEmpty())
            field.language = language;
        AddPartsListField(aliases.Of(field.GetTableName()), field);
    }
}

// A column with the text does not stand for the stored value, which is the text's number.
void TPartsListSqlSelect::EnsureField(const QString& table, const QString& field)
{
    const QString key = JoinTableField(table, field);
    const auto isStoredValue = [&](const TStuecklistenFeld& other) {
        return other.key == key && !other.isMultiLanguage;
    };
    // A field that is listed only as multi-language therefore gets a second entry, which yields
    // the text's number.
    if (std::ranges::none_of(*m_fields, isStoredValue))
        m_fields->Add({.key = key});
}

void TPartsListSqlSelect::EnsureFieldsOfTable(const QString& table, const QStringList& fields)
{
    const auto description = m_dbs->GetConfig().GetDataBaseDescription();
    // Names that the description doesn't know are passed over, and the others are added in its
    // spelling.
    for (const QString& field : fields)
        if (const TArvDataBaseField* described = description->FindField(table, field))
            EnsureField(table, described->Name());
}

void TPartsListSqlSelect::AddFilterFields()
{
    if (!m_dbs->IsFilterActive())
        return;
    // Prices are filtered only where the list has price fields already; the filter alone doesn't
    // bring in that table.
    for (const TArvFilterItem& item : m_dbs->GetFilter().GetActiveItems())
        if (item.Tabelle == KATALOG || item.Tabelle == MAT || (item.Tabelle == PREISE && HasTable(PREISE)))
            EnsureFieldsOfTable(item.Tabelle, {item.Von, item.Bis});
    AddPluginFilterFields();
}

void TPartsListSqlSelect::AddPluginFilterFields()
{
    for (const QString& condition : m_dbs->GetFilter().GetPluginConditions()) {
        const TTableField name = SplitTableField(condition);
        // Such a condition may name any table. If positions aren't joined with it,
        // BuildPartsListSelect removes the field again.
        EnsureFieldsOfTable(name.table, {name.field});
    }
}
