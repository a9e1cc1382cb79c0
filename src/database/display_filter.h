// TArvFilter: the display filter, which decides what rows the user sees. The catalogue's author defines its
// filters; the user switches them on and chooses their values; plug-ins may refuse more rows.
#pragma once

#include "database/filter_type.h"

class TArvConfig;

inline const QString filterStateSection = "USER\\SNRFilter";

// The plug-ins' share in the display filter, all of them as one.
class IArvRecordFilter
{
public:
    virtual ~IArvRecordFilter() = default;

    virtual bool HasRecordFilter() = 0;
    virtual bool RecordPasses(const QString& table, const TArvRecord& record) = 0;
    virtual QStringList GetFilterConditions() = 0;  // the fields that they look at, as "TABLE.FIELD"
};

class TArvFilter
{
public:
    std::function<void()> OnChange;  // Load has found other filters active than before
    bool Enabled = false;            // the catalogue has filters
    bool HostMode = false;
    bool AutosaveCD = true;
    bool ChangedByUser = false;
    QString FilterImportDir;  // where files with values are looked for
    // The values of these kinds are compared as texts, the others as numbers.
    QList<TFilterKind> TextKinds = {TFilterKind::Text, TFilterKind::Boolean, TFilterKind::Enumeration};

    // The plug-ins, if there are any, are asked until the next Load. Only what they look at is asked now, as
    // they may wait for their server: later, trees are being filled.
    void Load(const TArvConfig& config, IArvRecordFilter* plugins,
              const QString& section = filterStateSection);
    void SaveState(TArvConfig& config, const QString& section = filterStateSection) const;
    void DeactivateAll(TArvConfig* config);  // saves that, when there is a configuration
    void Clear();
    int StateNumber() const { return m_stateNumber; }  // stands for the filters that Load has found active

    // References to filters last until the next of Load, Clear and AddFilter.
    void AddFilter(const TArvFilterTyp& filter) { m_filters.push_back(filter); }
    int Count() const { return int(m_filters.size()); }
    const TArvFilterTyp& GetFilter(int index) const { return m_filters.at(size_t(index)); }
    TArvFilterTyp& GetFilter(int index) { return m_filters.at(size_t(index)); }
    TArvFilterTyp* FindFilter(const QString& name);  // the first of that name
    QStringList GetActiveFilterNames() const;
    TArvFilteritems GetActiveItems() const;
    QStringList GetPluginConditions() const  // "TABLE.FIELD"
    {
        return HasPluginFilter() ? m_pluginConditions : QStringList();
    }

    bool IsActive() const { return HasActiveFilter() || HasPluginFilter(); }
    bool HasActiveFilter() const;
    bool HasPluginFilter() const { return m_plugins && m_plugins->HasRecordFilter(); }
    bool AllFiltersHidden() const;
    bool HasVisibleFilters() const { return Enabled && (HostMode || !AllFiltersHidden()); }
    // Else the user is asked at the end whether the active filters are to stay.
    bool CanAutosave() const { return AutosaveCD || !ChangedByUser || !HasActiveFilter(); }
    bool UsesTable(const QString& table) const;  // in the first item of a filter, active or not
    // What active filters and plug-ins look at, as "TABLE.FIELD"; without tables, all that the database has.
    QStringList GetFilterFields(const TArvConfig& config, const QStringList& tables = {}) const;

    bool RecordPasses(const QString& table, const TArvRecord& record) const;  // an assembly's header always
    void FilterRecords(const QString& table, TArvRecords& records) const;

private:
    bool CheckFilterItems(const QString& table, const TArvRecord& record, const TArvFilterTyp& filter) const;

    std::vector<TArvFilterTyp> m_filters;
    IArvRecordFilter* m_plugins = nullptr;
    QStringList m_pluginConditions;
    int m_stateNumber = 0;
};
