#include "configuration/config_file.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/text_files.h"
#include "quotation/pricing/discounts.h"

bool TRabattsatzRecs::LoadFromFile(const QString& fileName, const QString& key)
{
    if (!SafeFileExists(fileName))
        return false;
    const TArvConfigXMLFast file(fileName);
    if (!file.KeyExists(key))
        return false;
    LoadFromConfig(file, key);
    return true;
}

void TRabattsatzRecs::SaveToFile(const QString& fileName, const QString& key) const
{
    TArvConfigXMLFast file(fileName);
    SaveToConfig(file, key);
}

bool TRabattsatzRecs::ImportFromText(const QString& fileName, QChar separator, bool allowsNewCategories)
{
    if (!SafeFileExists(fileName))
        return false;
    TCustom2DStringArray cells;
    for (TUnicodeFileReader file(fileName); !file.Eof();)
        cells.AddRow(file.ReadLine().split(separator));
    return ImportFromTable(cells, allowsNewCategories);
}

bool TRabattsatzRecs::ImportFromTable(const TCustom2DStringArray& cells, bool allowsNewCategories)
{
    if (cells.RowCount() < 2 || cells.ColCount() < 2)
        return false;
    for (int row = 1; row < cells.RowCount(); ++row) {
        const QString& category = cells.GetCell(0, row);
        if (category.isEmpty() || (!allowsNewCategories && IndexOfCategory(category) < 0))
            continue;
        for (int column = 1; column < cells.ColCount(); ++column)
            if (const QString& group = cells.GetCell(column, 0); !group.isEmpty())
                AddRate(category, group, ParseDiscountValue(cells.GetCell(column, row)), 0);
    }
    return true;
}

void TRabattsatzRecs::ExportToText(const QString& fileName, QChar separator, const QLocale& locale) const
{
    TUnicodeFileWriter file(fileName, TTextEncoding::Ansi);
    const QStringList groups = Count() == 0 ? QStringList() : GetCategory(0).GetGroupNames();
    file.WriteLine((QStringList{QString()} + groups).join(separator));
    for (const TRabattCategory& category : m_categories) {
        QStringList cells = {category.MatCategory};
        for (const QString& group : groups) {
            const TRabattsatzRec* rate = category.FindRate(group);
            cells += FormatRatePercent(rate ? *rate : TRabattsatzRec{}, locale);
        }
        file.WriteLine(cells.join(separator));
    }
    file.Close();
}
