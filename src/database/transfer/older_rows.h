// TOlderRows: completes imported rows of tables that told something in another way, or did not tell it yet.
// A file shows its age: the rows lack the field.
#pragma once

#include "database/catalogue_database.h"

#include <QHash>
#include <QXmlStreamAttributes>

class TOlderRows
{
public:
    TOlderRows(TArvDbs& database, const QString& table) : m_database(database), m_table(table) {}

    void Complete(const QXmlStreamAttributes& stored, TArvRecord& row);

private:
    void AddUser(TArvRecord& order) const;
    void AddDocumentVersion(TArvRecord& note) const;
    void AddMaterial(const QString& position, TArvRecord& link);

    TArvDbs& m_database;
    const QString m_table;
    QHash<QStringList, int> m_linkCounts;  // by the keys of their assemblies
};
