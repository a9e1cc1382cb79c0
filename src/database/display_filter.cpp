/*
 * Loads the filters that the catalogue defines, joins each with the state stored for the user, and
 * tests rows against the active ones. Load builds the list from two places in the configuration:
 * definitions from keys::FilterSection, and states from the section passed in, which SaveState
 * writes back. RecordPasses asks the plug-ins first and then the active filters, and a row must
 * pass them all. FilterRecords applies this to a whole set of rows.
 */
#include "database/display_filter.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "database/database_keys.h"
#include "database/katalog_rows.h"
#include "foundation/text/field_keys.h"

#include <QFileInfo>
#include <algorithm>

namespace {

const QString nameKey = "\\Filtername";
// Below the section of the user's state, and below each filter there
const QString importKey = "\\FilterImport";
const QString activeKey = "\\FilterAktiv";
const QString hiddenKey = "\\FilterHidden";
const QString valuesKey = "\\FilterValue";
const QString preValuesKey = "\\FilterPreValues";
const QString lookupValuesKey = "\\FilterLookupValues";

QString FilterKey(const QString& section, int index) { return section + "\\Filter" + QString::number(index); }

TArvFilterItem ReadItem(const TArvConfig& config, const QString& key)
{
    return {.Tabelle = config.ReadAttribute(key, "Tabelle"),
            .Von = config.ReadAttribute(key, "Von"),
            .Bis = config.ReadAttribute(key, "Bis"),
            .Typ = TFilterItemType(config.ReadAttributeInt(key, "Typ")),
            .Art = TFilterKind(config.ReadAttributeInt(key, "Art")),
            .Name = config.ReadAttribute(key, "Name"),
            .Caption = config.ReadMultiSprache(key + "\\FilterText")};
}

// Fills in what the catalogue defines and leaves the user's state to ReadState. Items are read up
// to the first gap, whatever Count says: with a Count of 5 and the keys Item0, Item1 and Item3,
// two are read.
TArvFilterTyp ReadDefinition(const TArvConfig& config, const QString& key)
{
    TArvFilterTyp filter;
    filter.Name = config.ReadString(key + nameKey);
    filter.Caption = config.ReadMultiSprache(key + "\\FilterText");
    filter.Art = TFilterKind(config.ReadAttributeInt(key, "Art"));
    filter.Logic = TFilterLogic(config.ReadInteger(key + "\\FilterLogic"));
    filter.Combo = config.ReadBool(key + "\\FilterCombo");
    filter.ComboLookup = config.ReadBool(key + "\\FilterComboLookup");
    const QString itemsKey = key + "\\Filteritems";
    const auto itemKey = [&](int index) { return itemsKey + "\\Item" + QString::number(index); };
    const int count = config.ReadAttributeInt(itemsKey, "Count");
    for (int i = 0; i < count && config.KeyExists(itemKey(i)); ++i)
        filter.Items.push_back(ReadItem(config, itemKey(i)));
    return filter;
}

// Where the user's choice for a filter is stored. A new edition may have its filters in another order, so the
// name decides; older programs have stored none, and there the place does. A new filter may have a choice
// from the project, at its place and without a name. Empty when another filter's stands there.
QString FindState(const TArvConfig& config, const QString& section, const QString& name, int index)
{
    const auto isOfFilter = [&](int place) {
        return config.ReadString(FilterKey(section, place) + nameKey) == name;
    };
    // Without a name at place 0 the state counts as one without names, and the place decides. The
    // filter's own place is tried before the search, so that two filters with the same name each
    // keep their own state.
    if (!config.KeyExists(FilterKey(section, 0) + nameKey) || isOfFilter(index))
        return FilterKey(section, index);
    // The filter has moved: if "A", "B" are stored and the catalogue now has "B", "A", then "B" at
    // index 0 gets the state of place 1. The search ends at the first place that is missing, so
    // places must be stored without gaps.
    for (int place = 0; config.KeyExists(FilterKey(section, place)); ++place)
        if (isOfFilter(place))
            return FilterKey(section, place);
    return config.KeyExists(FilterKey(section, index) + nameKey) ? QString() : FilterKey(section, index);
}

void ReadState(const TArvConfig& config, const QString& key, TArvFilterTyp& filter)
{
    // FindState found no state for this filter, so it keeps the values it has from its definition.
    if (key.isEmpty())
        return;
    // The filter itself sorts out stored values that it doesn't accept, so its definition must be
    // complete before its state is read.
    const auto readValues = [&](const QString& subKey) {
        QStringList values = config.ReadStringList(key + subKey);
        filter.RemoveInvalidValues(values);
        return values;
    };
    filter.Active = config.ReadBool(key + activeKey);
    filter.Hidden = config.ReadBool(key + hiddenKey);
    filter.Values = readValues(valuesKey);
    filter.PreValues = readValues(preValuesKey);
    filter.LookupValues = readValues(lookupValuesKey);
}

// The counterpart of ReadState, with the same keys. The name goes with the state because FindState
// looks for it at the next Load.
void WriteState(TArvConfig& config, const QString& key, const TArvFilterTyp& filter)
{
    config.WriteString(key + nameKey, filter.Name);
    config.WriteBool(key + activeKey, filter.Active);
    config.WriteBool(key + hiddenKey, filter.Hidden);
    config.WriteStringList(key + valuesKey, filter.Values);
    config.WriteStringList(key + preValuesKey, filter.PreValues);
    config.WriteStringList(key + lookupValuesKey, filter.LookupValues);
}

}  // namespace

void TArvFilter::Load(const TArvConfig& config, IArvRecordFilter* plugins, const QString& section)
{
    m_pluginConditions = plugins ? plugins->GetFilterConditions() : QStringList();
    // Clear leaves this number alone, so it is set to zero here before the sum below starts. The
    // old one is kept to see at the end whether OnChange is due.
    const int oldStateNumber = std::exchange(m_stateNumber, 0);
    Clear();
    m_plugins = plugins;
    HostMode = config.IsHostMode();
    AutosaveCD = !config.Read(keys::CdStart) || config.Read(keys::FilterAutosaveCd);
    FilterImportDir =
        config.ReadPath(section + importKey, QFileInfo(config.GetProjectFileName()).absolutePath());
    const int count = config.ReadAttributeInt(keys::FilterSection, "Count");
    for (int i = 0; i < count && config.KeyExists(FilterKey(keys::FilterSection, i)); ++i) {
        TArvFilterTyp filter = ReadDefinition(config, FilterKey(keys::FilterSection, i));
        ReadState(config, FindState(config, section, filter.Name, i), filter);
        // Adds a different amount for each place: filters 0 and 2 active give 1 + 7 = 8. The 1 is
        // needed so that filter 0 counts too, as 0 stands for no active filter.
        if (filter.Active)
            m_stateNumber += 3 * i + 1;
        AddFilter(filter);
    }
    // Decided by the text of Count and not by the filters read. It comes after Clear, which has
    // set Enabled to false, and before OnChange, so that a listener finds the filter complete.
    const QString countText = config.ReadAttribute(keys::FilterSection, "Count");
    Enabled = !countText.isEmpty() && countText != u"0";
    if (OnChange && m_stateNumber != oldStateNumber)
        OnChange();
}

void TArvFilter::SaveState(TArvConfig& config, const QString& section) const
{
    TUpdateGuard update(config);
    // The whole section goes first. Otherwise, when there are fewer filters than before, the
    // states of the last places would stay and FindState could still find them.
    config.DeleteKey(section);
    config.WritePath(section + importKey, FilterImportDir);
    for (int i = 0; i < Count(); ++i)
        WriteState(config, FilterKey(section, i), GetFilter(i));
    // The checksum is made over the section, so it has to follow every other write to it. Commit
    // comes last, so that the guard spans the deletion and all the writes.
    config.WriteChecksum(section, section + "\\Pruefsumme");
    config.MarkVariantKeyValid(section, config.EditVariant);
    update.Commit();
}

// Only the Active flags are cleared; the chosen values stay for the next time. StateNumber keeps
// what the last Load has found, and OnChange isn't called here.
void TArvFilter::DeactivateAll(TArvConfig* config)
{
    if (!Enabled)
        return;
    for (TArvFilterTyp& filter : m_filters)
        filter.Active = false;
    if (config)
        SaveState(*config);
}

void TArvFilter::Clear()
{
    Enabled = false;
    m_filters.clear();
}

TArvFilterTyp* TArvFilter::FindFilter(const QString& name)
{
    const auto found = std::ranges::find(m_filters, name, &TArvFilterTyp::Name);
    return found == m_filters.end() ? nullptr : &*found;
}

QStringList TArvFilter::GetActiveFilterNames() const
{
    QStringList names;
    for (const TArvFilterTyp& filter : m_filters)
        if (filter.Active && !names.contains(filter.Name))
            names += filter.Name;
    return names;
}

// Goes by the Active flag alone and doesn't look at Enabled; GetFilterFields checks IsActive
// before it calls this.
TArvFilteritems TArvFilter::GetActiveItems() const
{
    TArvFilteritems items;
    for (const TArvFilterTyp& filter : m_filters)
        if (filter.Active)
            items.insert(items.end(), filter.Items.begin(), filter.Items.end());
    return items;
}

bool TArvFilter::HasActiveFilter() const
{
    return Enabled && std::ranges::any_of(m_filters, &TArvFilterTyp::IsFiltering);
}

// Also true for an empty list, so HasVisibleFilters is then false outside host mode.
bool TArvFilter::AllFiltersHidden() const
{
    return !Enabled || std::ranges::all_of(m_filters, &TArvFilterTyp::Hidden);
}

bool TArvFilter::UsesTable(const QString& table) const
{
    return std::ranges::any_of(m_filters, [&](const TArvFilterTyp& filter) {
        return !filter.Items.empty() && filter.Items.front().Tabelle == table;
    });
}

QStringList TArvFilter::GetFilterFields(const TArvConfig& config, const QStringList& tables) const
{
    if (!IsActive())
        return {};
    QStringList fields;
    // Without a list of tables, a field is offered if the database description knows it. With one,
    // only the table is compared, and the field isn't looked up. A field that several items use is
    // listed several times.
    const auto offer = [&](const TTableField& name) {
        if (tables.isEmpty() ? config.GetDataBaseDescription()->FindField(name.table, name.field) != nullptr
                             : tables.contains(name.table))
            fields += JoinTableField(name.table, name.field);
    };
    for (const TArvFilterItem& item : GetActiveItems())
        offer({item.Tabelle, item.Von});
    for (const QString& condition : GetPluginConditions())
        offer(SplitTableField(condition));
    return fields;
}

// Items of other tables don't count against a row, so a filter without an item for this table lets
// the row pass. All items for this table must accept it: with two items on it and one on another
// table, two are checked.
bool TArvFilter::CheckFilterItems(const QString& table, const TArvRecord& record,
                                  const TArvFilterTyp& filter) const
{
    const bool comparesTexts = TextKinds.contains(filter.Art);
    return std::ranges::all_of(filter.Items, [&](const TArvFilterItem& item) {
        return item.Tabelle != table ||
               (comparesTexts ? filter.CheckTextItem(record, item) : filter.CheckNumericItem(record, item));
    });
}

bool TArvFilter::RecordPasses(const QString& table, const TArvRecord& record) const
{
    const bool asksPlugins = HasPluginFilter();
    // Leaves early when nothing filters. The header row of an assembly is let through before the
    // plug-ins are asked, so they can't refuse it.
    if ((!asksPlugins && !HasActiveFilter()) || (table == KATALOG && IsAssemblyHeaderRow(record)))
        return true;
    // HasPluginFilter has already checked the pointer. When the plug-ins refuse the row, the
    // filters needn't be checked.
    if (asksPlugins && !m_plugins->RecordPasses(table, record))
        return false;
    return std::ranges::all_of(m_filters, [&](const TArvFilterTyp& filter) {
        return !filter.Active || CheckFilterItems(table, record, filter);
    });
}

void TArvFilter::FilterRecords(const QString& table, TArvRecords& records) const
{
    // Spares the pass over the rows when RecordPasses would accept each of them anyway.
    if (IsActive())
        records.DeleteIf([&](const TArvRecord& record) { return !RecordPasses(table, record); });
}
