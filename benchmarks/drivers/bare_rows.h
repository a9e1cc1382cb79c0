// What it takes to have the rows of a statement as texts, with nothing of ours in between.
#pragma once

#include <QSqlQuery>
#include <QSqlRecord>
#include <QStringList>
#include <vector>

inline std::vector<QStringList> ReadBareRows(QSqlQuery& select)
{
    select.exec();
    const int columnCount = select.record().count();
    std::vector<QStringList> rows;
    while (select.next()) {
        QStringList& row = rows.emplace_back();
        for (int i = 0; i < columnCount; ++i)
            row += select.value(i).toString();
    }
    return rows;
}
