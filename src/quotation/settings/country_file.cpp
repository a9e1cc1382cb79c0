/*
 * Turns a tab-separated text file into currency records and back. Reading splits a line into
 * cells, drops a leading number and keeps the line when its codes pass. Writing puts a number in
 * front again, so a written line is read as one of five cells. The encoding travels with the
 * records, so a file can be saved the way it came.
 */
#include "quotation/settings/country_file.h"

#include "exchange/tables/cell_lines.h"
#include "foundation/files/text_files.h"
#include "foundation/text/encodings.h"

#include <QRegularExpression>

// Letters of one case, such as "DE" or "eur": other files hold names and numbers there. A country with a
// second currency may be "D2".
static bool IsCode(const QString& text, int shortest, int longest)
{
    static const QRegularExpression letters("^(\\p{Lu}+|\\p{Ll}+)\\d*$");
    return text.size() >= shortest && text.size() <= longest && letters.match(text).hasMatch();
}

TCountryFile ReadCountryFile(const QString& fileName, int longestCountry, int longestCurrency)
{
    TUnicodeFileReader file(fileName, IsUtf8File(fileName));
    TCountryFile result = {.countries = {}, .isUtf16 = file.IsUtf16()};
    while (!file.Eof()) {
        QStringList cells = SplitCells(WithRightEncoding(file.ReadLine()), "\t");
        // Five or more cells begin with a number, which goes. Three are country, currency and
        // text, and the language stays empty.
        if (cells.size() >= 5)
            cells.removeFirst();
        else if (cells.size() != 3)
            continue;
        const auto text = [&](int cell) { return cells.value(cell) == " " ? QString() : cells.value(cell); };
        const bool isCountry = IsCode(cells[0], 1, longestCountry) && IsCode(cells[1], 2, longestCurrency);
        if (isCountry && !result.countries.Contains(cells[0]))
            result.countries.Add({.land = cells[0], .wkz = cells[1], .text = text(2), .spk = text(3)});
    }
    return result;
}

void WriteCountryFile(const QString& fileName, const TCountryFile& file)
{
    // A tab or line break within a text would shift the cells or split the line at the next
    // reading.
    static const QRegularExpression marks("[\t\r\n]");
    QStringList lines;
    for (int i = 0; i < file.countries.Count(); ++i) {
        const TCurrencyRec& entry = *file.countries.GetItem(i);
        QStringList cells = {QString::number(i), entry.land, entry.wkz, entry.text, entry.spk};
        lines += JoinCells(cells.replaceInStrings(marks, " "), "\t");
    }
    WriteLines(fileName, lines,
               file.isUtf16 ? std::optional(TTextEncoding::Utf16LittleEndian) : std::nullopt);
}
