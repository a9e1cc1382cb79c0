#include "quotation/settings/country_file.h"

#include "exchange/tables/cell_lines.h"
#include "foundation/files/text_files.h"

#include <QRegularExpression>

TCountryFile ReadCountryFile(const QString& fileName, int longestCountry, int longestCurrency)
{
    TUnicodeFileReader file(fileName);
    TCountryFile result = {.countries = {}, .isUtf16 = file.IsUtf16()};
    while (!file.Eof()) {
        QStringList cells = SplitCells(file.ReadLine(), "\t");
        if (cells.size() >= 5)
            cells.removeFirst();
        else if (cells.size() != 3)
            continue;
        const auto code = [&](int cell, int longest) {
            return cells[cell].size() > longest ? QString() : cells[cell];
        };
        const auto text = [&](int cell) { return cells.value(cell) == " " ? QString() : cells.value(cell); };
        const TCurrencyRec entry = {.land = code(0, longestCountry),
                                    .wkz = code(1, longestCurrency),
                                    .text = text(2),
                                    .spk = text(3)};
        if (!entry.IsEmpty() && !result.countries.Contains(entry.land))
            result.countries.Add(entry);
    }
    return result;
}

void WriteCountryFile(const QString& fileName, const TCountryFile& file)
{
    static const QRegularExpression marks("[\t\r\n]");
    TUnicodeFileWriter writer(fileName,
                              file.isUtf16 ? TTextEncoding::Utf16LittleEndian : TTextEncoding::Ansi);
    for (int i = 0; i < file.countries.Count(); ++i) {
        const TCurrencyRec& entry = *file.countries.GetItem(i);
        QStringList cells = {QString::number(i), entry.land, entry.wkz, entry.text, entry.spk};
        writer.WriteLine(JoinCells(cells.replaceInStrings(marks, " "), "\t"));
    }
    writer.Close();
}
