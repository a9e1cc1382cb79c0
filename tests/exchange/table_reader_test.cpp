/*
 * Has Python write tables as workbooks and text files and compares the cells that TNqExcel gives
 * with what a user would see. The files table.* and kinds.* come from initTestCase and are used by
 * several tests, among them those that damage them; the others write their own into the same
 * folder. Loading returns the number of rows or throws an NqException, and OutcomeOf makes one
 * string of both. GetCell takes the column first and then the row, both from 0.
 */
#include "exchange/tables/table_reader.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/text_files.h"
#include "foundation/system/errors.h"
#include "support/python_script.h"
#include "support/test_runner.h"

#include <QRandomGenerator>

namespace {

// Fixes the decimal comma, so that numbers read as text don't depend on the computer.
const QLocale german(QLocale::German);

// Stops at the first row for which ReadRow returns false. That is so behind the last row, but also
// for an empty one, so this suits tables without gaps.
std::vector<QStringList> TableOf(const TNqExcel& reader)
{
    std::vector<QStringList> table;
    QStringList cells;
    for (int row = 0; reader.ReadRow(row, reader.GetColumnCount(), cells); ++row)
        table.push_back(cells);
    return table;
}

// The number of rows is put into words so that a loaded file and a refused one can be checked in
// the same way.
QString OutcomeOf(TNqExcel& reader, const QString& fileName)
{
    try {
        return QString::number(reader.LoadFromFile(fileName)) + " rows";
    } catch (const NqException& error) {
        return error.Text();
    }
}

QByteArray ContentOf(const QString& fileName)
{
    QFile file(fileName);
    return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
}

}  // namespace

class TTableReaderTest : public QObject
{
    Q_OBJECT

private slots:
    // Qt Test runs this before the other tests. If the script fails, they are not run, as their
    // files would be missing.
    void initTestCase()
    {
        // The same table four times, and one with all kinds of values in both forms of workbooks. The sheet
        // that counts is not the last one. Formulas get the results that xlwt leaves out.
        QVERIFY(RunPython(m_folder.path(), R"(
import datetime, struct, openpyxl, xlwt
rows = [["Material", "Preis"], ["4110-0010", 12.5], ["Größe", 1284], ["x" * 9000 + "Ω", 0.1 + 0.2]]

book = openpyxl.Workbook()
sheet = book.active
for r, row in enumerate(rows):
    for c, cell in enumerate(row):
        sheet.cell(r + 3, c + 3, cell)
book.create_sheet("other")["A1"] = "wrong"
book.save("table.xlsx")

book = xlwt.Workbook()
sheet = book.add_sheet("prices")
for r, row in enumerate(rows):
    for c, cell in enumerate(row):
        sheet.write(r, c + 1, cell)
book.add_sheet("other").write(0, 0, "wrong")
book.save("table.xls")

text = "\n".join("\t".join(str(cell).replace(".", ",") for cell in row) for row in rows)
for name in ["table.txt", "text.xls"]:
    open(name, "w", encoding="utf-16").write(text.replace("0,30000000000000004", "0,3"))

day, time = datetime.datetime(2024, 2, 29), datetime.datetime(2024, 2, 29, 13, 5)
book = openpyxl.Workbook()
sheet = book.active
sheet.append([day, time, datetime.time(6, 30), True, '#N/A', "a\nb", 12345678901234, -0.000012, "_x0041_b"])
sheet["A1"].number_format = "DD.MM.YYYY"
sheet["AAB2"] = "far"
sheet["A2"] = 7
sheet["A2"].number_format = '0.00 "Dose"'
for cell, value, shape in [("B2", 100030, '0000"-"0000'), ("C2", 41100030, "000\\ 0000"), ("D2", 12, '0 "St"'),
                           ("E2", 12346, "0000000"), ("F2", 9270.1, "0.00"), ("G2", 9270.125, "0.00"),
                           ("H2", 0.07, "0%"), ("I2", 0.125, '+0.0 %')]:
    sheet[cell] = value
    sheet[cell].number_format = shape
book.save("kinds.xlsx")

formula = xlwt.BIFFRecords.FormulaRecord
class Formula:
    def __init__(self, row, column, *rest):
        self.column, self.record = column, bytearray(formula(row, column, *rest).get())
    def get(self):
        result = {0: struct.pack("<d", 2.5), 1: b"\0\0\0\0\0\0\xff\xff"}[self.column]
        self.record[10:18] = result
        text = struct.pack("<HHHB", 0x207, 5, 2, 0) + b"ab" if self.column else b""
        return bytes(self.record) + text
xlwt.BIFFRecords.FormulaRecord = Formula
book = xlwt.Workbook()
sheet = book.add_sheet("kinds")
sheet.write(0, 0, xlwt.Formula("1+1.5"))
sheet.write(0, 1, xlwt.Formula('"a"&"b"'))
sheet.write(0, 2, day, xlwt.easyxf(num_format_str="DD.MM.YYYY"))
sheet.write(0, 3, time, xlwt.easyxf(num_format_str="D.M.YY h:mm"))
sheet.write(0, 4, True)
sheet.row(0).set_cell_error(5, 0x2A)
sheet.write(0, 6, 12.34)
sheet.write(0, 7, 99)
sheet.write(0, 8, 100)
book.save("kinds.xls")
)"));
    }

    // It took another encoding and another separator than the file had.
    void FilesThatAnOfficeProgramHasMisreadGiveTheirCells()
    {
        // The text is encoded as UTF-8 and read as Windows-1252, so the euro sign has turned into
        // three characters. Each row also ends up in a single cell with its semicolon inside.
        QVERIFY(RunPython(m_folder.path(), R"(
import openpyxl
rows = [row.encode().decode("cp1252") for row in ["Material;Preis", "4110;1\u00a0284,50 €"]]
open("misread.csv", "w", encoding="utf-8").write("".join(f'"{row}"\n' for row in rows))
book = openpyxl.Workbook()
for row in rows: book.active.append([row])
book.save("misread.xlsx")
)"));
        for (const QString& file : QStringList{"misread.csv", "misread.xlsx"}) {
            TNqExcel reader;
            reader.RemoveQuotes = true;
            reader.LoadFromFile(m_folder.filePath(file));
            // Looks for a separator that gives two columns. The cell below shows that this also
            // repairs the characters, down to the non-breaking space.
            QVERIFY(reader.FitSeparator(2));
            QCOMPARE(reader.GetCell(1, 1), "1\u00A0284,50 €");
        }
    }

    void CutRowsAreToldFromTextsWithCommas()
    {
        // The first row has commas within a quoted text and the last one whole cells, and neither
        // is cut. The middle two were parted within the price 5.000,50 €, so its end stands in a
        // cell of its own.
        for (const auto& [row, isCut] : {std::pair<QByteArray, bool>("\"Ring, M8, rot\";4712;5\n", false),
                                         {"\"4712;A;5.000\",\"50 €\"\n", true},
                                         {"4712;A;5.000\t50 €\n", true},
                                         {"4712;A;5.000,50\n", false}}) {
            const QString file = m_folder.filePath("cut.csv");
            // Written twice, so the pattern holds for more than a single row.
            WriteTextToFile(file, row + row);
            TNqExcel reader;
            reader.LoadFromFile(file);
            QCOMPARE(reader.HasCutRows(3), isCut);
        }
    }

    void EveryKindOfFileGivesTheSameTable_data()
    {
        QTest::addColumn<QString>("file");
        for (const QString& file : QStringList({"table.xlsx", "table.xls", "table.txt", "text.xls"}))
            QTest::newRow(qPrintable(file)) << file;
    }
    void EveryKindOfFileGivesTheSameTable()
    {
        QFETCH(QString, file);
        TNqExcel reader(german);
        QCOMPARE(reader.LoadFromFile(m_folder.filePath(file)), 4);
        // The sum 0.1 + 0.2 isn't exactly 0.3 in a workbook, but has to read as 0,3.
        const std::vector<QStringList> expected = {{"Material", "Preis"},
                                                   {"4110-0010", "12,5"},
                                                   {"Größe", "1284"},
                                                   {QString(9000, u'x') + "Ω", "0,3"}};
        QCOMPARE(TableOf(reader), expected);
        // A row behind the last and a column behind the last give an empty text instead of an
        // error.
        QCOMPARE(reader.GetCell(0, 4), "");
        QCOMPARE(reader.GetCell(2, 0), "");
        // The limit holds for the next loading: the result is then 2, and nothing is left of the
        // four rows loaded before.
        reader.SetMaxRows(2);
        QCOMPARE(reader.LoadFromFile(m_folder.filePath(file)), 2);
        QCOMPARE(TableOf(reader), std::vector(expected.begin(), expected.begin() + 2));
    }

    void AnotherSheetMayBeWanted()
    {
        TNqExcel reader(german);
        // The function is asked for the sheets of the workbook. The one chosen here has a single
        // cell, so the message about the number of cells proves that it was taken instead of the
        // usual one.
        reader.IsWantedSheet = [](const TSheetCells& sheet) { return sheet.GetCell(0, 0) == "wrong"; };
        for (const QString& file : QStringList({"table.xlsx", "table.xls"}))
            QVERIFY(OutcomeOf(reader, m_folder.filePath(file)).contains("Zellenanzahl"));  // it has only one
    }

    void ValuesReadAsTheUserSeesThem()
    {
        TNqExcel reader(german);
        QStringList cells;
        reader.LoadFromFile(m_folder.filePath("kinds.xlsx"));
        reader.ReadRow(0, 9, cells);
        // The error #N/A gives an empty cell, the line break becomes \r\n, and _x0041_ is the way
        // .xlsx files write a character by its number, here A.
        QCOMPARE(cells, QStringList({"29.02.2024", "29.02.2024 13:05:00", "06:30:00", "True", "", "a\r\nb",
                                     "12345678901234", "-1,2E-05", "Ab"}));
        // Column and row, both counted from 1: the error is the fifth value of the first row.
        QCOMPARE(reader.ReadErrors(), QStringList("5:1"));
        // The format adds the word Dose and two decimals, but a unit isn't part of the value.
        QCOMPARE(reader.GetCell(0, 1), "7");
        reader.ReadRow(1, 9, cells);
        // Formats that shape a number are followed: 100030 under 0000"-"0000 is 0010-0030.
        // Decimals are filled up but not rounded away, so 9270.1 gives 9270,10 while 9270.125
        // keeps its third digit. Percentages are multiplied out, without a blank or plus sign, and
        // without the tiny error that 0.07 * 100 has in binary.
        QCOMPARE(cells.mid(1), QStringList({"0010-0030", "4110 0030", "12", "0012346", "9270,10", "9270,125",
                                            "7%", "12,5%"}));
        // AAB is column 26 * 26 + 26 + 2 = 704, which is 703 when counted from 0. Columns with
        // three letters have to be worked out properly for this.
        QCOMPARE(reader.GetCell(703, 1), "far");
        QCOMPARE(reader.GetColumnCount(), 704);

        reader.LoadFromFile(m_folder.filePath("kinds.xls"));
        reader.ReadRow(0, 9, cells);
        // The first two are results of formulas. The time was formatted as D.M.YY h:mm and still
        // reads in full, so the format just tells that it is a date.
        QCOMPARE(cells, QStringList({"2,5", "ab", "29.02.2024", "29.02.2024 13:05:00", "True", "", "12,34",
                                     "99", "100"}));
        QStringList errors;
        // The error was set at column 5 counted from 0, so the message for the user says column 6.
        ReportReadErrors(reader.ReadErrors(), [&](const QString& error) { errors += error; });
        QCOMPARE(errors, QStringList("!!Fehler in Importdatei bei Spalte 6, Zeile 1"));
    }

    void RaisedDigitsAreNoPartOfANumber()
    {
        // openpyxl writes placeholders such as text0, and the script then replaces them in the
        // packed XML by runs of text with and without raised letters. The .xls gets the same runs
        // directly through xlwt.
        QVERIFY(RunPython(m_folder.path(), R"(
import openpyxl, xlwt, zipfile
fonts = [xlwt.easyfont(""), xlwt.easyfont("escapement superscript")]
properties = ["", '<rPr><vertAlign val="superscript"/></rPr>']
old, new = xlwt.Workbook(), openpyxl.Workbook()
sheet = old.add_sheet("prices")
texts = {}
for column, parts in enumerate([[("12.50", 0), ("1", 1)], [("m", 0), ("2", 1), (" 3", 0)], [("12", 1)]]):
    sheet.write_rich_text(0, column, [(text, fonts[isRaised]) for text, isRaised in parts])
    new.active.cell(1, column + 1, f"text{column}")
    texts[f"<t>text{column}</t>"] = "".join(
        f'<r>{properties[isRaised]}<t xml:space="preserve">{text}</t></r>' for text, isRaised in parts)
old.save("raised.xls")
new.save("plain.xlsx")
source, target = zipfile.ZipFile("plain.xlsx"), zipfile.ZipFile("raised.xlsx", "w")
for name in source.namelist():
    content = source.read(name).decode()
    for plain, rich in texts.items():
        content = content.replace(plain, rich)
    target.writestr(name, content)
target.close()
)"));
        for (const QString& file : QStringList({"raised.xlsx", "raised.xls"})) {
            TNqExcel reader;
            reader.LoadFromFile(m_folder.filePath(file));
            QStringList cells;
            reader.ReadRow(0, 3, cells);
            // Taken as plain text, the footnote mark would turn 12.50 into 12.501. Raised digits
            // therefore become characters such as ¹ and ². In the last cell everything is raised,
            // and 12 stays a plain number.
            QCOMPARE(cells, QStringList({"12.50¹", "m² 3", "12"}));
        }
    }

    // The country stands once for all parts, and a caption over two rows. An empty row stays empty.
    void MergedCellsCountForAllTheirRows()
    {
        // Each entry is a text with its column and the first and last row it covers, counted from
        // 0. DE covers rows 2 to 6, the price 2 rows 3 to 5.
        QVERIFY(RunPython(m_folder.path(), R"(
import openpyxl, xlwt
new, old = openpyxl.Workbook(), xlwt.Workbook()
newSheet, oldSheet = new.active, old.add_sheet("prices")
for text, column, first, last in [("Part", 0, 0, 1), ("Price", 1, 0, 0), ("from", 1, 1, 1), ("A", 0, 2, 2),
                                  ("1", 1, 2, 2), ("DE", 2, 2, 6), ("B", 0, 3, 3), ("2", 1, 3, 5),
                                  ("C", 0, 5, 5), ("D", 0, 6, 6)]:
    newSheet.cell(first + 3, column + 3, text)
    newSheet.merge_cells(None, first + 3, column + 3, last + 3, column + 3)
    oldSheet.write_merge(first, last, column + 1, column + 1, text)
new.save("merged.xlsx")
old.save("merged.xls")
)"));
        TNqExcel reader;
        reader.HasHeader = true;
        for (const QString& file : QStringList({"merged.xlsx", "merged.xls"})) {
            QCOMPARE(reader.LoadFromFile(m_folder.filePath(file)), 7);
            QStringList rows;
            for (int row = 0; row < 7; ++row)
                rows +=
                    reader.GetCell(0, row) + u' ' + reader.GetCell(1, row) + u' ' + reader.GetCell(2, row);
            // DE and the price are repeated in the rows they cover. Row 4 lies within both but has
            // no cell of its own and stays empty. The caption Part covers two rows and is given in
            // the first only.
            QCOMPARE(rows,
                     QStringList({"Part Price ", " from ", "A 1 DE", "B 2 DE", "  ", "C 2 DE", "D  DE"}));
        }
    }

    void OtherSheetsAndHiddenRowsAreTold()
    {
        // After the loop, newSheet and oldSheet still stand for the last sheet, 2025, so that is
        // the one hidden. DE is the active sheet and has its second row hidden.
        QVERIFY(RunPython(m_folder.path(), R"(
import openpyxl, xlwt
new, old = openpyxl.Workbook(), xlwt.Workbook()
new.remove(new.active)
for name, rows in [("notes", [["Part", "Remark"], [1, 9]]), ("DE", [["Part", "Price"], [1, 2]]),
                   ("CH", [["Part", "Price"], [1, 3]]), ("2025", [["Part", "Price"], [1, 1]])]:
    newSheet, oldSheet = new.create_sheet(name), old.add_sheet(name)
    for r, row in enumerate(rows):
        for c, cell in enumerate(row):
            newSheet.cell(r + 1, c + 1, cell)
            oldSheet.write(r, c, cell)
new.active = old.active_sheet = 1
new["DE"].row_dimensions[2].hidden = old.get_sheet(1).row(1).hidden = True
newSheet.sheet_state, oldSheet.visibility = "hidden", 1
new.save("sheets.xlsx")
old.save("sheets.xls")
)"));
        TNqExcel reader;
        for (const QString& file : QStringList({"sheets.xlsx", "sheets.xls"})) {
            // The hidden row is counted and read like the others; IsHidden tells it apart.
            QCOMPARE(reader.LoadFromFile(m_folder.filePath(file)), 2);
            QCOMPARE(reader.GetCell(1, 1), "2");
            QStringList others;
            for (const TSheetCells& sheet : reader.OtherSheets())
                others += sheet.Name() + u' ' + sheet.GetCell(1, 1);
            // Neither the sheet that was read nor the hidden one is listed. The sheet notes is,
            // although its captions differ.
            QCOMPARE(others, QStringList({"notes 9", "CH 3"}));
            QVERIFY(reader.IsHidden(1) && !reader.IsHidden(0));
        }
    }

    void TextFilesAreSplitAsTheCallerSays()
    {
        const QString file = m_folder.filePath("text.csv");
        WriteTextToFile(file, "\"x;y\";z\r\n\r\n  abc  ;b;\n");
        TNqExcel reader;
        reader.SetSeparator(";");
        reader.RemoveQuotes = true;
        // The empty line in the middle counts as a row, or the rows behind it would get wrong
        // numbers.
        QCOMPARE(reader.LoadFromFile(file), 3);
        QCOMPARE(reader.GetColumnCount(), 3);  // quotes don't count here
        QCOMPARE(reader.GetCell(0, 0) + '|' + reader.GetCell(1, 0), "x;y|z");
        QStringList cells;
        // False says that the row is empty, yet cells still gets the three texts asked for.
        QVERIFY(!reader.ReadRow(1, 3, cells));
        QCOMPARE(cells, QStringList({"", "", ""}));
        // Takes effect on the next GetCell without loading again. Blanks at the end are cut all
        // the same.
        reader.TrimLeadingSpaces = false;
        QCOMPARE(reader.GetCell(0, 2), "  abc");
        // Within quotes, a doubled quote stands for one and a semicolon is text. Two quotes alone
        // are an empty cell.
        WriteTextToFile(file, "\"3/4\"\"; x\";\"\";\"\"\"9\"\"\";7");  // quotes of the cells' own
        reader.LoadFromFile(file);
        QVERIFY(reader.ReadRow(0, 4, cells));
        QCOMPARE(cells, QStringList({"3/4\"; x", "", "\"9\"", "7"}));
        // Quotes are removed only if they enclose the whole cell; the inch mark, the quoted A
        // before "flat" and the quote that isn't closed stay as they are.
        WriteTextToFile(file, "3/4\" valve;\"A\" flat;\"open;7");  // quotes that enclose no cell
        reader.LoadFromFile(file);
        QVERIFY(reader.ReadRow(0, 4, cells));
        QCOMPARE(cells, QStringList({"3/4\" valve", "\"A\" flat", "\"open", "7"}));
        // A cell of two lines; in the last row, no quote ends one.
        WriteTextToFile(file,
                        "No;Street;Town\n7;\"Hof 7\nTor \"\"2\"\"; left\";Ulm\n\"8\n9\";a;b\n1;2;\"c\nd\"\n"
                        "1;\"open;7\n2;3\" ;8\n3;\"open;9\n4;b;c");
        // An opening quote may reach over a line break if a closing one follows right before a
        // separator or the end of a line. The quote behind 3 has a blank after it and doesn't
        // count, so "open stays in its own row instead of swallowing the next.
        reader.LoadFromFile(file);
        const std::vector<QStringList> rows = {
            {"No", "Street", "Town"}, {"7", "Hof 7\r\nTor \"2\"; left", "Ulm"},
            {"8\r\n9", "a", "b"},     {"1", "2", "c\r\nd"},
            {"1", "\"open", "7"},     {"2", "3\"", "8"},
            {"3", "\"open", "9"},     {"4", "b", "c"}};
        QCOMPARE(TableOf(reader), rows);
        // The first line names the separator. It wins over the semicolon set above and isn't
        // counted as a row.
        WriteTextToFile(file, "sep=,\na,b");
        QCOMPARE(reader.LoadFromFile(file), 1);
        QCOMPARE(reader.GetCell(1, 0), "b");
        // Set again, so that the next check doesn't depend on the comma from the file.
        reader.SetSeparator(";");
        WriteTextToFile(file, "a;b;");
        reader.LoadFromFile(file);
        // A separator at the end of the line opens a third, empty column.
        QCOMPARE(reader.GetColumnCount(), 3);
    }

    // Without a byte-order mark
    void TextFilesAreUtf8OrAnsi()
    {
        const QString file = m_folder.filePath("text.csv");
        // The same text in both encodings. The second isn't valid UTF-8, which is how the two can
        // be told apart, and 0x80 is the euro sign in Windows-1252.
        for (const QByteArray& bytes : {"5 \xE2\x82\xAC\t\xC3\xA4", "5 \x80\t\xE4"}) {
            WriteTextToFile(file, bytes);
            TNqExcel reader;
            reader.LoadFromFile(file);
            QCOMPARE(reader.GetCell(0, 0) + reader.GetCell(1, 0), "5 €ä");
        }
    }

    void WhatIsNoTableSaysWhy_data()
    {
        QTest::addColumn<QString>("script");
        QTest::addColumn<QString>("file");
        QTest::addColumn<QString>("reason");
        QTest::newRow("empty sheet") << "openpyxl.Workbook().save('a.xlsx')"
                                     << "a.xlsx"
                                     << "Zellenanzahl";
        // The file is empty, so the answer can't depend on its content.
        QTest::newRow("binary") << "open('a.xlsb', 'w')"
                                << "a.xlsb"
                                << "Excel not found";
        // Plain text under the name .xls is read if it is a table, as text.xls shows. These few
        // letters have no separator and aren't one.
        QTest::newRow("text") << "open('b.xls', 'w').write('a b')"
                              << "b.xls"
                              << "beschädigt";
        // The tabs inside would make a text table. The archive must still be refused, with the
        // advice to save it in another format.
        QTest::newRow("another format") << "import zipfile; z = zipfile.ZipFile('a.ods', 'w')\n"
                                           "z.writestr('a', 'b\\tc\\td\\ne\\tf\\tg')"
                                        << "a.ods"
                                        << "als .xlsx";
        QTest::newRow("password") << "from xlwt.CompoundDoc import XlsDoc; d = XlsDoc(); d.save('c.xls', "
                                     "b'\\x09\\x08\\x02\\0\\0\\x06'"
                                     "b'\\x2f\\0\\x02\\0\\0\\0' + bytes(4096))"
                                  << "c.xls"
                                  << "Passwort";
        // A few bytes that name the last cell there can be, and texts that double with each step.
        const QString part =
            "import zipfile; s = zipfile.ZipFile('table.xlsx'); z = zipfile.ZipFile('%1', 'w')\n"
            "for n in s.namelist(): z.writestr(n, s.read(n) if 'sheet1' not in n else %2)";
        // Replaces the sheet in a copy of table.xlsx. A full grid up to this cell would have
        // 1,048,576 * 16,384 cells, about 17 billion, so loading must not set aside room for the
        // gaps.
        QTest::newRow("far away") << part.arg(
                                         QString("d.xlsx"),
                                         QString("'<w><sheetData><row r=\"1\"><c r=\"A1\"><v>1</v></c></row>"
                                                 "<row r=\"1048576\"><c r=\"XFD1048576\"><v>2</v></c></row>"
                                                 "</sheetData></w>'"))
                                  << "d.xlsx"
                                  << "1048576 rows";
        // The same cell 40,000 times must not pile up as cells or rows; the sheet still has two
        // rows.
        QTest::newRow("one cell again and again")
            << part.arg(QString("f.xlsx"),
                        QString("'<w><sheetData><row r=\"1\">' + '<c r=\"A1\"><v>1</v></c>' * "
                                "40000 + '</row><row r=\"2\"><c r=\"A2\"><v>2</v></c>"
                                "</row></sheetData></w>'"))
            << "f.xlsx"
            << "2 rows";
        // The workbook has two sheets but names one far beyond them as active. The table in the
        // first sheet, with its four rows, has to be read nevertheless.
        QTest::newRow("its active sheet was deleted")
            << "import zipfile; s = zipfile.ZipFile('table.xlsx'); z = zipfile.ZipFile('g.xlsx', 'w')\n"
               "for n in s.namelist(): z.writestr(n, s.read(n).replace(b'activeTab=\"0\"', "
               "b'activeTab=\"7\"'))"
            << "g.xlsx"
            << "4 rows";
        // Its table of sectors is larger than the file, and leads from the first to the first.
        QTest::newRow("sectors in a circle")
            << "import struct; n = 400; h = bytearray(512); h[:8] = "
               "b'\\xD0\\xCF\\x11\\xE0\\xA1\\xB1\\x1A\\xE1'\n"
               "h[0x1E] = 9; h[0x44] = 1\n"
               "more = b''.join(bytes(508) + struct.pack('<I', i + 2 if i < n - 1 else 2**32 - 2) for i in "
               "range(n))\n"
               "open('h.xls', 'wb').write(h + bytes(512) + more + bytes(512 * 127 * n))"
            << "h.xls"
            << "beschädigt";
        // 516 bytes are the header of 512 and four more, so the first sector is cut off. Its zeros
        // name sector 0, which is this sector itself, and following them blindly would never end.
        QTest::newRow("a cut sector that names itself")
            << "h = bytearray(516); h[:8] = b'\\xD0\\xCF\\x11\\xE0\\xA1\\xB1\\x1A\\xE1'; h[0x1E] = 9\n"
               "open('i.xls', 'wb').write(h)"
            << "i.xls"
            << "beschädigt";
        // Nine entities from b to j each repeat the one before 99 times, starting from 999
        // letters. Written out, j would have more than 10^20 characters, so the file has to be
        // refused before that.
        QTest::newRow("entities")
            << part.arg(QString("e.xlsx"),
                        QString("'<!DOCTYPE w [<!ENTITY a \"' + 'x' * 999 + '\">' + ''.join("
                                "f'<!ENTITY {chr(98 + i)} \"{f\"&{chr(97 + i)};\" * 99}\">' for i in "
                                "range(9)) + ']><w>&j;</w>'"))
            << "e.xlsx"
            << "beschädigt";
    }
    void WhatIsNoTableSaysWhy()
    {
        QFETCH(QString, script);
        QFETCH(QString, file);
        QFETCH(QString, reason);
        QVERIFY(RunPython(m_folder.path(), "import openpyxl, xlwt\n" + script));
        TNqExcel reader;
        // Covers both kinds of rows in the table above: those that expect a message and those that
        // expect a number such as "4 rows".
        const QString outcome = OutcomeOf(reader, m_folder.filePath(file));
        QVERIFY2(outcome.contains(reason), qPrintable(outcome));
    }

    // XLSX has its own checksums; here only the reader can notice.
    void DamagedXlsIsReadOrRefused()
    {
        const QByteArray whole = ContentOf(m_folder.filePath("kinds.xls"));
        const QString damaged = m_folder.filePath("damaged.xls");
        // A fixed seed gives the same 500 damaged files on each run, so a failure can be repeated.
        QRandomGenerator random(1);
        for (int i = 0; i < 500; ++i) {
            QByteArray bytes = whole;
            for (int flips = 0; flips < 5; ++flips)
                bytes[random.bounded(int(bytes.size()))] = char(random.bounded(256));
            // Every tenth file is also cut at a random place, perhaps down to nothing.
            if (i % 10 == 0)
                bytes.truncate(random.bounded(int(bytes.size())));
            WriteTextToFile(damaged, bytes);
            TNqExcel reader;
            // Rows or a message are both fine. What fails the test is a crash, an endless loop or
            // an exception of another kind.
            QVERIFY(!OutcomeOf(reader, damaged).isEmpty());
        }
    }

private:
    // Shared by the tests and removed with the object at the end. File names have to differ
    // wherever one test still needs what another wrote.
    QTemporaryDir m_folder;
};

ORVANE_TEST(TTableReaderTest)
#include "table_reader_test.moc"
