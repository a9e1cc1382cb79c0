/*
 * Reads the sheets of a binary workbook from the records of one stream. ReadXls takes the stream
 * out of its container and turns failures into messages for the user. Read goes first through the
 * workbook's own part, which gives the fonts, styles, shared texts and places of the sheets, and
 * then jumps to the wanted sheet and to the other visible ones. Cell records refer to styles and
 * shared texts by number, so that part has to be read before ReadSheet runs. The values end up as
 * texts in the caller's TSheetCells.
 */
#include "exchange/tables/xls_reader.h"

#include "exchange/tables/cell_texts.h"
#include "exchange/tables/compound_file.h"
#include "exchange/tables/xls_records.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QtEndian>
#include <algorithm>
#include <bit>
#include <optional>

namespace {

// The record types that matter here. The switches below pass over the other numbers, so an unknown
// record does no harm.
enum TRecordType : quint16
{
    FormulaCell = 0x06,
    EndOfPart = 0x0A,
    DateMode = 0x22,
    Password = 0x2F,
    Font = 0x31,
    Window = 0x3D,
    SheetPlace = 0x85,
    RoundedCells = 0xBD,
    EmptyCells = 0xBE,
    RichTextCell = 0xD6,
    CellStyle = 0xE0,
    MergedCells = 0xE5,
    SharedTexts = 0xFC,
    SharedTextCell = 0xFD,
    EmptyCell = 0x201,
    NumberCell = 0x203,
    TextCell = 0x204,
    BoolCell = 0x205,
    FormulaText = 0x207,
    Row = 0x208,
    RoundedCell = 0x27E,
    NumberFormat = 0x41E,
    BeginOfPart = 0x809
};

// Noted while the workbook's part is read, so that the sheets can be visited afterwards in another
// order than the file's.
struct TSheetEntry
{
    quint32 place;  // in the stream
    bool isHidden;
    QString name;
};

// Made for a single call of Read: styles, fonts, shared texts and sheets are appended to and never
// cleared.
class TXlsReader
{
public:
    TXlsReader(TSheetCells& cells, const QByteArray& stream, const QLocale& locale)
        : m_cells(cells),
          m_stream(stream),
          m_texts(locale)
    {}

    bool Read(const QString& sheet);  // false when the workbook needs a password

private:
    void ReadWorkbookRecord(TXlsRecords& records);
    void ReadFont(TXlsRecords& records);
    void ReadSharedTexts(TXlsRecords& records);
    QString WithRaisedDigits(const QString& text, const QByteArray& fonts) const;
    void ReadSheet(qsizetype place);
    void ReadCell(TXlsRecords& records);
    void ReadNeighbours(TXlsRecords& records);
    void ReadMergedCells(TXlsRecords& records);
    void ReadRow(TXlsRecords& records);
    void ReadValue(TXlsRecords& records, int column, int row, int style);
    void SetNumber(int column, int row, quint64 bits, int style);
    void SetBoolOrError(int column, int row, quint8 value, bool isError);
    void SetResult(int column, int row, quint64 bits, int style);
    QString ReadText(TXlsRecords& records, qsizetype length) const
    {
        return m_hasWideTexts ? records.WideText(length) : records.AnsiText(length);
    }
    QString ReadLongText(TXlsRecords& records) const { return ReadText(records, records.Number<quint16>()); }

    // AddOtherSheet swaps the content behind this reference, so ReadSheet fills the right table
    // without knowing which sheet it is for.
    TSheetCells& m_cells;
    QByteArray m_stream;
    TCellTexts m_texts;
    bool m_hasWideTexts = false;  // since Excel 97
    bool m_needsPassword = false;
    std::vector<TSheetEntry> m_sheets;
    size_t m_activeSheet = 0;
    std::vector<bool> m_raisedFonts;
    std::vector<QString> m_sharedTexts;
    // Set by SetResult, used by the FormulaText record and dropped at the next formula.
    std::optional<std::pair<int, int>> m_formula;  // the cell whose text comes in the next records
};

// Decodes a number of 30 bits: an integer or the upper bits of a double, perhaps multiplied by 100.
double DecodeRounded(quint32 bits)
{
    constexpr quint32 isHundredfold = 1;
    constexpr quint32 isWhole = 2;
    // For example, 49383 has both marks set: shifted by two bits it is 12345, and divided by 100
    // it gives 123.45. The shift is done on a signed number, which keeps negative values negative.
    // Without isWhole, the 30 bits become the top of a double whose other bits are zero.
    const double value =
        bits & isWhole ? qint32(bits) >> 2 : std::bit_cast<double>(quint64(bits & ~3u) << 32);
    return bits & isHundredfold ? value / 100 : value;
}

bool TXlsReader::Read(const QString& sheet)
{
    constexpr quint16 excel97 = 0x600;
    TXlsRecords records(m_stream, 0);
    if (!records.Next() || records.Type() != BeginOfPart)
        throw std::runtime_error("The workbook has no beginning");
    m_hasWideTexts = records.Number<quint16>() >= excel97;
    // Ends at the password record, since what follows it is encrypted.
    while (records.Next() && records.Type() != EndOfPart && !m_needsPassword)
        ReadWorkbookRecord(records);
    if (m_needsPassword)
        return false;
    // A name that isn't found leads to the active sheet, or to the first one if the active number
    // is out of range. Without sheets, at() throws, and ReadXls reports a damaged file.
    const auto named = std::ranges::find(m_sheets, sheet, &TSheetEntry::name);
    const TSheetEntry& wanted =
        named != m_sheets.end() ? *named : m_sheets.at(m_activeSheet < m_sheets.size() ? m_activeSheet : 0);
    // The wanted sheet comes first and outside AddOtherSheet, so its errors reach the caller,
    // while those of the other sheets are swallowed there.
    ReadSheet(wanted.place);
    for (const TSheetEntry& other : m_sheets)
        if (other.place != wanted.place && !other.isHidden)
            m_cells.AddOtherSheet(other.name, [&] { ReadSheet(other.place); });
    return true;
}

void TXlsReader::ReadWorkbookRecord(TXlsRecords& records)
{
    switch (records.Type()) {
    case Password:
        m_needsPassword = true;
        break;
    case Font:
        ReadFont(records);
        break;
    case DateMode:
        m_texts.countsFrom1904 = records.Number<quint16>() != 0;
        break;
    case Window:
        records.Skip(10);
        m_activeSheet = records.Number<quint16>();
        break;
    case SheetPlace:
        // Initializers in braces are evaluated from left to right, so the place is read before the
        // mark for hidden sheets. As arguments of a function their order would be open.
        m_sheets.push_back({records.Number<quint32>(), records.Number<quint8>() != 0, {}});
        records.Skip(1);  // its kind
        m_sheets.back().name = ReadText(records, records.Number<quint8>());
        break;
    case NumberFormat: {
        const int number = records.Number<quint16>();
        // The older form stores the length in one byte, the newer one in two.
        const qsizetype length = m_hasWideTexts ? records.Number<quint16>() : records.Number<quint8>();
        m_texts.AddFormat(number, ReadText(records, length));
        break;
    }
    // AddStyle looks up the format at once, so this relies on the formats standing before the
    // styles in the stream.
    case CellStyle:
        records.Skip(2);
        m_texts.AddStyle(records.Number<quint16>());
        break;
    case SharedTexts:
        ReadSharedTexts(records);
        break;
    default:
        break;
    }
}

void TXlsReader::ReadSharedTexts(TXlsRecords& records)
{
    records.Skip(8);  // the number of texts; the end of the record is more reliable
    // Each text is stored, even an empty one, because cells name it by its index. The fonts have
    // to be known by now, as raised digits are settled here.
    while (records.HasRest()) {
        const quint16 length = records.Number<quint16>();
        QByteArray fonts;
        const QString text = records.WideText(length, &fonts);
        m_sharedTexts.push_back(fonts.isEmpty() ? text : WithRaisedDigits(text, fonts));
    }
}

void TXlsReader::ReadFont(TXlsRecords& records)
{
    constexpr quint16 raised = 1;
    constexpr size_t numberWithoutFont = 4;
    // The number 4 is given to no font. After the fonts 0 to 3 a placeholder takes it, and the
    // fifth font gets number 5, as the texts name it.
    if (m_raisedFonts.size() == numberWithoutFont)
        m_raisedFonts.push_back(false);
    records.Skip(8);
    m_raisedFonts.push_back(records.Number<quint16>() == raised);
}

// Each entry of four bytes in fonts names the place where a new font begins, and the font. With
// "4501" and an entry for place 3 in a raised font, "450" is added as normal and "1" as raised.
QString TXlsReader::WithRaisedDigits(const QString& text, const QByteArray& fonts) const
{
    TRichText rich;
    qsizetype begin = 0;
    bool isRaised = false;
    for (qsizetype place = 0; place < fonts.size(); place += 4) {
        // Places that run backwards or past the text give an empty part instead of a slice out of
        // range.
        const qsizetype next =
            std::clamp<qsizetype>(qFromLittleEndian<quint16>(fonts.data() + place), begin, text.size());
        rich.Add(text.sliced(begin, next - begin), isRaised);
        begin = next;
        const size_t font = qFromLittleEndian<quint16>(fonts.data() + place + 2);
        // A font that the workbook doesn't list counts as not raised.
        isRaised = font < m_raisedFonts.size() && m_raisedFonts[font];
    }
    rich.Add(text.sliced(begin), isRaised);
    return rich.Text();
}

void TXlsReader::ReadSheet(qsizetype place)
{
    TXlsRecords records(m_stream, place);
    int depth = 0;  // charts on the sheet have parts of their own
    // The sheet's own beginning makes the depth 1, and a chart within it 2, where records are
    // ignored. The end of a chart brings it back to 1 and passes on to ReadCell, which has no use
    // for that type. If the stream ends early, the cells so far remain.
    while (records.Next()) {
        if (records.Type() == BeginOfPart)
            ++depth;
        else if (records.Type() == EndOfPart && --depth == 0)
            return;
        else if (depth == 1)
            ReadCell(records);
    }
}

void TXlsReader::ReadCell(TXlsRecords& records)
{
    switch (records.Type()) {
    case FormulaText:
        if (m_formula)
            m_cells.SetCell(m_formula->first, m_formula->second, ReadLongText(records));
        return;
    case RoundedCells:
    case EmptyCells:
        return ReadNeighbours(records);
    case MergedCells:
        return ReadMergedCells(records);
    case Row:
        return ReadRow(records);
    case FormulaCell:
        // Forgets the former formula, so that the text of this one can't land in the other's cell.
        // If AddCell refuses the cell below, its text record is skipped as well.
        m_formula.reset();
        break;
    case RichTextCell:
    case SharedTextCell:
    case EmptyCell:
    case NumberCell:
    case TextCell:
    case BoolCell:
    case RoundedCell:
        break;
    default:
        return;
    }
    // All types that get here begin with row, column and style; ReadValue goes on behind them.
    const int row = records.Number<quint16>();
    const int column = records.Number<quint16>();
    const int style = records.Number<quint16>();
    if (m_cells.AddCell(column, row))
        ReadValue(records, column, row, style);
}

// Reads a record of several neighbouring cells, which ends with the number of the last column.
void TXlsReader::ReadNeighbours(TXlsRecords& records)
{
    const bool areEmpty = records.Type() == EmptyCells;
    const qsizetype cellSize = areEmpty ? 2 : 6;
    const int row = records.Number<quint16>();
    // A further cell is there only while the rest holds it and the two bytes of the last column.
    // With 14 bytes left and cells of 6, two are read and 2 bytes remain. Empty cells are added,
    // too, since they count for the borders of the table.
    for (int column = records.Number<quint16>(); records.Rest() >= cellSize + 2; ++column) {
        const int style = records.Number<quint16>();
        const quint32 value = areEmpty ? 0 : records.Number<quint32>();
        if (m_cells.AddCell(column, row) && !areEmpty)
            m_cells.SetCell(column, row, m_texts.NumberText(DecodeRounded(value), style), true);
    }
}

void TXlsReader::ReadMergedCells(TXlsRecords& records)
{
    for (int count = records.Number<quint16>(); count > 0; --count) {
        const int firstRow = records.Number<quint16>();
        const int lastRow = records.Number<quint16>();
        // Just the first column of the area is noted, as MergeRows repeats a text downwards and
        // not to the right.
        m_cells.MergeRows(records.Number<quint16>(), firstRow, lastRow);
        records.Skip(2);  // the last column
    }
}

void TXlsReader::ReadRow(TXlsRecords& records)
{
    constexpr quint16 isHidden = 0x20;
    const int row = records.Number<quint16>();
    records.Skip(10);  // its columns and height
    if (records.Number<quint16>() & isHidden)
        m_cells.HideRow(row);
}

void TXlsReader::ReadValue(TXlsRecords& records, int column, int row, int style)
{
    switch (records.Type()) {
    case SharedTextCell:
        // An index beyond the shared texts throws, instead of leaving a cell silently empty.
        return m_cells.SetCell(column, row, m_sharedTexts.at(records.Number<quint32>()));
    case TextCell:
    case RichTextCell:
        return m_cells.SetCell(column, row, ReadLongText(records));
    case NumberCell:
        return SetNumber(column, row, records.Number<quint64>(), style);
    case RoundedCell:
        return m_cells.SetCell(column, row,
                               m_texts.NumberText(DecodeRounded(records.Number<quint32>()), style), true);
    case BoolCell: {
        // Read into a variable first, since the order in which arguments are evaluated is open and
        // the value stands before the error mark.
        const quint8 value = records.Number<quint8>();
        return SetBoolOrError(column, row, value, records.Number<quint8>() != 0);
    }
    case FormulaCell:
        return SetResult(column, row, records.Number<quint64>(), style);
    default:
        return;
    }
}

void TXlsReader::SetNumber(int column, int row, quint64 bits, int style)
{
    // The cell is marked as a number whatever its style, even if the text shows a date.
    m_cells.SetCell(column, row, m_texts.NumberText(std::bit_cast<double>(bits), style), true);
}

void TXlsReader::SetBoolOrError(int column, int row, quint8 value, bool isError)
{
    if (isError)
        m_cells.SetUnreadable(column, row);
    else
        m_cells.SetCell(column, row, TCellTexts::BoolText(value != 0));
}

// Stores the result of a formula: a number, or with the upper bits set, the kind of another value.
void TXlsReader::SetResult(int column, int row, quint64 bits, int style)
{
    // The order gives the values 0 to 3 that stand in the file, so it must not be changed.
    enum TKind : quint8
    {
        Text,
        Bool,
        Error,
        Nothing
    };
    // Anything without 0xFFFF on top is an ordinary double. Otherwise the lowest byte is the kind
    // and the third one the value: 0xFFFF000000010001 is kind 1, Bool, with the value 1, hence
    // true.
    if (bits >> 48 != 0xFFFF)
        return SetNumber(column, row, bits, style);
    const quint8 kind = quint8(bits);
    if (kind == Text)
        m_formula = {column, row};  // the text is a record of its own
    else if (kind != Nothing)
        SetBoolOrError(column, row, quint8(bits >> 16), kind == Error);
}

}  // namespace

void ReadXls(TSheetCells& cells, const QString& fileName, const QLocale& locale, const QString& sheet)
{
    const auto fail = [&](const QString& text) {
        throw NqException(WideFormat(TranslateText(text), {ToDiskPath(fileName)}));
    };
    // 512 MiB, checked before the file is read whole into memory.
    constexpr qint64 maximumSize = 512 << 20;
    TSourceFile file(fileName);
    if (file.size() > maximumSize)
        fail("!!Der Inhalt der Datei %s ist zu groß");
    try {
        const TCompoundFile parts(file.readAll());
        // A stream that is missing comes back empty, so the sum is the one that exists.
        const QByteArray stream = parts.Stream("Workbook") + parts.Stream("Book");  // by its age, one of both
        // A newer workbook with a password lies encrypted in such a container. This is tested
        // before Read, which would find no beginning and make it a damaged file.
        if (parts.HasStream("EncryptedPackage") || !TXlsReader(cells, stream, locale).Read(sheet))
            fail("!!Datei %s ist mit einem Passwort geschützt");
    } catch (const NqException&) {
        // Messages that are already meant for the user, such as the one about the password, pass
        // unchanged; the other exceptions are reported as damage below.
        throw;
    } catch (const std::exception&) {
        fail("!!Datei %s ist beschädigt");
    }
}
