/*
 * Moves discount rates between TRabattsatzRecs and files, either as a key of a configuration file
 * or as a text table. In the table the first row names the groups, the first column the
 * categories, and the cells hold percentages. Limits are not part of it, so an import keeps those
 * already known.
 */
#include "configuration/config_file.h"
#include "exchange/tables/cell_lines.h"
#include "exchange/tables/table_reader.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/text_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/numbers.h"
#include "interface/edits/typed_numbers.h"
#include "quotation/pricing/discounts.h"

bool TRabattsatzRecs::LoadFromFile(const QString& fileName, const QString& key)
{
    if (!SafeFileExists(fileName))
        return false;
    const TArvConfigXMLFast file(fileName);
    // Both checks come before LoadFromConfig, which starts by clearing: after false, the current
    // rates are still there.
    if (!file.KeyExists(key))
        return false;
    LoadFromConfig(file, key);
    return true;
}

void TRabattsatzRecs::SaveToFile(const QString& fileName, const QString& key) const
{
    TArvConfigXMLFast file(fileName);
    if (file.IsReadOnly())  // it would drop the changes
        throw NqException("!!Die Konfigurationsdatei ist scheibgeschützt !");
    SaveToConfig(file, key);
}

bool TRabattsatzRecs::ImportFromText(const QString& fileName, QChar separator, bool allowsNewCategories,
                                     bool replaces)
{
    TNqExcel table;
    table.RemoveQuotes = true;
    table.HasHeader = true;
    table.SetSeparator(separator);
    table.LoadFromFile(fileName);
    table.FitSeparator(2);
    RefuseReadErrors(table);
    if (table.GetRowCount() < 2 || table.GetColumnCount() < 2)
        return false;
    // Taken before anything is cleared, since the limits of the old rates are looked up in it
    // below. A rate that was not there before gets the limit 0.
    const TRabattsatzRecs before = *this;
    // When new categories are not allowed, the present ones must survive the clearing. After
    // Clear, the check in the loop would find none of them and skip every row.
    if (replaces)
        allowsNewCategories ? Clear() : ClearRates();
    for (int row = 1; row < table.GetRowCount(); ++row) {
        const QString category = table.GetCell(0, row);
        if (category.isEmpty() || (!allowsNewCategories && IndexOfCategory(category) < 0))
            continue;
        for (int column = 1; column < table.GetColumnCount(); ++column)
            if (const QString group = table.GetCell(column, 0); !group.isEmpty()) {
                // GetCell takes the column first, then the row. A cell such as "5 %" loses its
                // sign before the number is read.
                const TRabattsatzRec* rate = before.FindRate(category, group);
                const QString percent =
                    PlainNumber(WithoutUnits(table.GetCell(column, row), IsPercentSign), {});
                AddRate(category, group, TextToFloatWithDot(percent), rate ? rate->Limit : 0);
            }
    }
    return true;
}

void TRabattsatzRecs::ExportToText(const QString& fileName, QChar separator, const QLocale& locale) const
{
    // The groups of the first category give the columns for all rows. A category that lacks one of
    // them shows the percentage of an empty rate there, which keeps the cells under their
    // headings.
    const QStringList groups = Count() == 0 ? QStringList() : GetCategory(0).GetGroupNames();
    QStringList lines = {JoinCells(QStringList{QString()} + groups, separator)};
    for (const TRabattCategory& category : m_categories) {
        QStringList cells = {category.MatCategory};
        for (const QString& group : groups) {
            const TRabattsatzRec* rate = category.FindRate(group);
            cells += FormatRatePercent(rate ? *rate : TRabattsatzRec{}, locale);
        }
        lines += JoinCells(cells, separator);
    }
    WriteLines(fileName, lines);
}
