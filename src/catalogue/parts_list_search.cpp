/*
 * Finds the next row that fits what was typed into the visible columns. The public function turns
 * each typed text into a criterion and tries the readings of these criteria in turn. The static
 * one walks the rows for one reading and compares the cell texts, criterion by criterion.
 */
#include "catalogue/parts_list_search.h"

#include "catalogue/parts_list_model.h"
#include "fields/part_criterion.h"
#include "foundation/text/patterns.h"

#include <algorithm>

static int FindRow(const TPartsListModel& list, const TPartCriteria& criteria, const QList<int>& columns,
                   int start)
{
    for (int row = start; list.IsValidRow(row); ++row) {
        const auto holds = [&](const TPartCriterion& criterion, int column) {
            return criterion.Matches(list.GetCellText(column, row));
        };
        if (std::ranges::equal(criteria, columns, holds))
            return row;
    }
    return -1;
}

int FindRow(const TPartsListModel& list, const TArvConfig& config, const QString& language,
            const QStringList& typed, int start)
{
    QList<int> columns;
    TPartCriteria criteria;
    for (int column = ColumnIcons + 1, shown = 0; column < list.ColumnCount(); ++column) {
        const TColDescription& description = list.columns.GetItem(column);
        if (!description.visible)
            continue;
        // The counter moves on for visible columns only, so a hidden column uses up no typed text.
        QString pattern = typed.value(shown++).trimmed();
        if (HasWildcards(pattern) && !pattern.endsWith(u'*'))
            pattern += u'*';
        TStuecklistenFeld field = DescribeField(config, description.tableName, description.fieldName);
        field.language = language;
        if (const auto criterion = MakeCriterion(config, field, pattern)) {
            columns += column;
            criteria += *criterion;
        }
    }
    // A reading qualifies by a match anywhere, from row 0, and is only then searched from the
    // start row. So a search that continues further down keeps to its reading.
    for (const TPartCriteria& reading : AllReadingsOf(criteria))
        if (FindRow(list, reading, columns, 0) >= 0)
            return FindRow(list, reading, columns, start);
    return -1;
}
