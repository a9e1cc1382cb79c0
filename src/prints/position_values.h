// TPositionValues: the values of catalogue fields for the rows of parts lists. When the first row of a list
// is asked for a field, it is read for all of them.
#pragma once

#include "configuration/parts_list_description.h"
#include "database/places.h"
#include "sql/record.h"

#include <QHash>
#include <map>

class TArvDbs;

class TPositionValues
{
public:
    explicit TPositionValues(TArvDbs& dbs) : m_dbs(dbs) {}

    struct TField
    {
        QString key;       // "TABLE.FIELD"; with ".V" behind it, the value is that of the assembly's header
        QString language;  // of a text

        bool operator==(const TField&) const = default;
    };

    // The values of a row of KATALOG, which may be the header of an assembly; empty where it has none
    QStringList Read(const TArvRecord& row, const QList<TField>& fields);
    void Forget() { m_lists.clear(); }

private:
    struct TList
    {
        TAssemblyKey assembly;
        bool isHeader;
        QList<TField> columns = {};
        QHash<QString, QStringList> rows = {};  // by their running numbers; the header's is empty
    };

    TList& ListOf(const TAssemblyKey& assembly, bool isHeader);
    void AddColumns(TList& list, const QList<TField>& columns);
    void SelectValues(TList& list, const TStuecklistenFelder& wanted);
    void ReadValues(TList& list, const TStuecklistenFelder& wanted);
    TStuecklistenFelder Describe(const QList<TField>& fields) const;

    TArvDbs& m_dbs;
    std::map<std::tuple<QString, QString, bool>, TList> m_lists;
};
