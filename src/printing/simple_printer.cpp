/*
 * Lays out a table on the pages of m_document and hands them to the preview or the printer.
 * PrepareEngine must run first: it sets the right edge, the line height and the place of the
 * footer, by which MakeRow breaks texts into lines and PrintRow decides where a page ends. Writing
 * goes downwards: PrintTitle sets m_y to the top of a page, and WriteRow moves it on by the height
 * of its row. Column widths are mere proportions, unless MeasureColumnWidths has measured them;
 * then they are also squeezed to fit the page.
 */
#include "printing/simple_printer.h"

#include "foundation/containers/string_lists.h"
#include "foundation/text/numbers.h"
#include "foundation/text/translation.h"
#include "interface/forms/waiting.h"
#include "interface/style/application.h"
#include "pictures/drawing_picture.h"
#include "printing/printer_dialogs.h"

#include <QRegularExpression>
#include <cmath>
#include <numeric>

namespace {

constexpr int margin = 200;
constexpr int titleTop = 90;
constexpr int gap = 40;  // below the title's rule, the rows of the head, and the table
constexpr int pageNumberWidth = 200;
constexpr int besideText = 10;  // within a cell
constexpr int aboveText = 4;
constexpr QRgb headerGrey = qRgb(0xC0, 0xC0, 0xC0);

TVPEFont BodyFont(bool bold = false) { return {.name = GetDialogFontName(), .size = 8, .bold = bold}; }
TVPEFont TitleFont() { return {.name = GetDialogFontName(), .size = 12, .bold = true}; }

// Pairs are first reduced to a single line feed, or the second step would double their carriage
// return.
QString WithStoredLineEnds(QString text) { return text.replace("\r\n", "\n").replace(u'\n', "\r\n"); }

qsizetype CountLines(const auto& row)
{
    qsizetype count = 0;
    for (const auto& cell : row)
        count = std::max(count, cell.lines.size());
    return count;
}

}  // namespace

// Captions must be set before this, as they are measured in bold along with the texts. Widths set
// by the caller are replaced.
void TNqSimplePrinter::MeasureColumnWidths(const TCustom2DStringArray& table)
{
    constexpr int widest = 1200;   // what is longer reads better in several lines
    constexpr int narrowest = 60;  // in which a caption still reads
    constexpr int widestNumber = 300;
    m_areWidthsMeasured = true;
    const auto widthOf = [&](const QString& text, bool bold) {
        return m_document.MeasurePlainText(WithStoredLineEnds(text), {.font = BodyFont(bold)}, widest)
            .width();
    };
    for (TColumn& column : m_columns) {
        column.width = widthOf(column.caption, true);
        column.longestWord = widthOf(GetLongestWord(column.caption), true);
        // The added blanks let GetLongestWord cut there: "Price/unit" becomes "Price/ unit", and
        // its longest part is "Price/".
        const QString parts = QString(column.caption).replace("/", "/ ").replace("-", "- ");
        column.longestPart = widthOf(GetLongestWord(parts), true);
        column.longestNumber = narrowest;
    }
    for (int row = 0; row < table.RowCount(); ++row) {
        for (int i = 0; i < GetColumnCount(); ++i) {
            TColumn& column = Column(i);
            const QString& text = table.GetCell(i, row);
            const QString word = GetLongestWord(text);
            const int wordWidth = widthOf(word, false);
            column.width = std::max(column.width, word == text ? wordWidth : widthOf(text, false));
            column.longestWord = std::max(column.longestWord, wordWidth);
            column.longestPart = std::max(column.longestPart, wordWidth);
            // A single word up to 300 wide counts with its full width, so that a number of 250
            // stays whole for as long as possible. Longer words and texts of several words ask for
            // just 120 here, and may be broken before numbers are.
            const bool isNumber = word == text && wordWidth <= widestNumber;
            column.longestNumber = std::max(column.longestNumber, isNumber ? wordWidth : 2 * narrowest);
        }
    }
    // The padding is added after the limit, so a column gets 1220 at most. MakeRow takes the same
    // padding off again before it breaks the lines.
    for (TColumn& column : m_columns)
        for (int* width : {&column.width, &column.longestWord, &column.longestPart, &column.longestNumber})
            *width = std::min(*width, widest) + 2 * besideText;
}

QList<int> TNqSimplePrinter::GetWidthsWithin(int room) const
{
    QList<int> widths;
    for (const TColumn& column : m_columns)
        widths += column.width;
    int excess = std::reduce(widths.begin(), widths.end()) - std::max(0, room);
    // Four floors are tried in turn, each lower than or equal to what the step before protects.
    // Widths of 300 and 200 in a room of 400, with longest words of 250 and 100: the first column
    // shrinks to its floor of 250, then the second to 150, and the excess of 100 is gone at the
    // first floor.
    for (int TColumn::*const least : std::initializer_list<int TColumn::*>{
             &TColumn::longestWord, &TColumn::longestPart, &TColumn::longestNumber, &TColumn::nothing}) {
        for (; excess > 0; --excess) {
            int widest = -1;
            for (int i = 0; i < GetColumnCount(); ++i)
                if (widths[i] > Column(i).*least && (widest < 0 || widths[i] > widths[widest]))
                    widest = i;
            // No column is above this floor any more, so the next one is tried. The last floor is
            // zero, which makes the widths fit even the smallest room.
            if (widest < 0)
                break;
            --widths[widest];
        }
    }
    return widths;
}

// Counts on MeasureColumnWidths: before it the longest parts are zero, and the answer is no for a
// room that isn't negative.
bool TNqSimplePrinter::BreaksWordsWithin(int room) const
{
    for (const TColumn& column : m_columns)
        room -= column.longestPart;
    return room < 0;
}

void TNqSimplePrinter::PrintTable(const TCustom2DStringArray& table, bool preview)
{
    if (!ExecutePrintDialog(preview))
        return;
    LayOutTable(table);
    if (preview)
        m_document.ShowPreview(true);
    else
        m_document.PrintDirect();
}

const TNqVPEngine& TNqSimplePrinter::LayOutTable(const TCustom2DStringArray& table)
{
    const auto waitCursor = CreateWaitCursor();
    PrepareEngine();
    // Widths that were set by hand get unlimited room, since MakeRow scales them to the page
    // anyway.
    const QList<int> widths =
        GetWidthsWithin(m_areWidthsMeasured ? m_right - margin : std::numeric_limits<int>::max());
    QStringList captions;
    for (const TColumn& column : m_columns)
        captions += column.caption;
    // The head can itself run over to a new page. With the captions of the last layout still here,
    // StartNextPage would print them above it.
    m_headerRow.clear();
    PrintTitle();
    PrintHead();

    const TRow headerRow = MakeRow(widths, captions, TRowKind::Captions);
    // The captions move to the next page unless two more lines fit below them. This is decided
    // before m_headerRow is set, or they would be printed twice there. Without a head the page is
    // still fresh, and a new one would give no more room.
    if (m_y + HeightOf(CountLines(headerRow) + 2, TRowKind::Captions) > m_footerTop - gap && !Head.isEmpty())
        StartNextPage();
    m_headerRow = headerRow;
    PrintHeaderRow();
    for (int row = 0; row < table.RowCount(); ++row) {
        QStringList texts;
        for (int i = 0; i < GetColumnCount(); ++i)
            texts += table.GetCell(i, row);
        PrintRow(MakeRow(widths, texts, TRowKind::Texts), TRowKind::Texts);
    }
    // StartNextPage closes the pages before; the last one gets its footer here.
    PrintFooter();
    m_document.SetCurrentPage(1);
    return m_document;
}

bool TNqSimplePrinter::ExecutePrintDialog(bool preview)
{
    const std::optional<TPrintDialogValues> values = ShowPrintDialog(
        {.orientation = Orientation}, preview ? TPrintDialogKind::ListPreview : TPrintDialogKind::List);
    // After a cancelled dialog the former request and orientation stay.
    if (values) {
        m_request = values->request;
        Orientation = values->orientation;
    }
    return values.has_value();
}

void TNqSimplePrinter::PrepareEngine()
{
    m_document.SetTitle(Title);
    m_document.OpenDocument();
    m_document.SetPaperFormat(GetDevModePaper(m_request.printer.setup));
    if (m_document.GetPaperFormat() == PaperCode::Custom) {
        const QSize size =
            GetMediaSize(GetDevModeOptions(m_request.printer.setup).value(PrinterOption::Paper));
        m_document.SetPageWidth(size.width());
        m_document.SetPageHeight(size.height());
    }
    m_document.SetOrientation(Orientation);
    m_document.SetPrinterName(m_request.printer.name);
    m_document.SetPrinterSetup(m_request.printer.setup);
    m_document.SetCopies(m_request.copies);
    m_document.SetCollate(m_request.collate);

    // The edges come from the size of the page, so paper and orientation must be set by now.
    m_right = m_document.GetPageWidth() - margin;
    // Ten lines tell the fraction.
    m_lineHeight = MeasureCellHeight(JoinWideLines(QStringList(10, "Wg")), m_right, BodyFont()) / 10.0;
    // Further lines of the footer lift its rule, by 200 at most. With a page height of 2970 and
    // lines of 35 the rule is at 2813 for one line (2970 - 200 + 43), and at 2743 for three. An
    // empty footer counts like one line.
    const int footerHeight =
        MeasureCellHeight(FooterText, m_right - margin - pageNumberWidth, BodyFont(true));
    m_footerTop = m_document.GetPageHeight() - margin + HeightOf(1, TRowKind::Texts) -
                  std::clamp(footerHeight - int(m_lineHeight), 0, margin);
}

int TNqSimplePrinter::MeasureCellHeight(const QString& text, int width, const TVPEFont& font) const
{
    return m_document.MeasurePlainText(WithStoredLineEnds(text), {.font = font, .wordWrap = true}, width)
        .height();
}

TNqSimplePrinter::TRow TNqSimplePrinter::MakeRow(const QList<int>& widths, const QStringList& texts,
                                                 TRowKind kind) const
{
    // The order of TRowKind matters: the two kinds of the head come before those of the table.
    const bool isTable = kind >= TRowKind::Captions;
    const TVPETextFormat format = {
        .font = BodyFont(kind == TRowKind::HeadCaptions || kind == TRowKind::Captions), .wordWrap = true};
    const double total = std::accumulate(widths.begin(), widths.end(), 0.0);
    TRow row;
    double share = 0;
    for (int i = 0; i < widths.size(); ++i) {
        // Widths that add up to zero give equal columns. The texts must be as many as the widths.
        share += total > 0 ? widths[i] / total : 1.0 / double(widths.size());
        // Edges are rounded from the sum of the shares, so rounding errors don't add up. Three
        // equal columns between 200 and 1900 end at 767, 1333 and 1900, and each begins where the
        // one before it ends.
        TCell cell = {row.isEmpty() ? margin : row.last().right,
                      margin + RoundToNearest(share * (m_right - margin))};
        if (isTable)
            cell.align = kind == TRowKind::Captions ? GetHeaderAlignment(i) : GetCellAlignment(i);
        // A column that is squeezed away must not make its row a letter a line high.
        if (const int room = cell.right - cell.left - 2 * besideText; room > 0 && !texts[i].isEmpty())
            cell.lines = m_document.BreakPlainText(WithStoredLineEnds(texts[i]), format, room);
        row += cell;
    }
    return row;
}

int TNqSimplePrinter::HeightOf(qsizetype lineCount, TRowKind kind) const
{
    const auto heightOf = [&](qsizetype count) { return int(std::ceil(double(count) * m_lineHeight)); };
    return kind >= TRowKind::Captions ? heightOf(std::max<qsizetype>(lineCount, 1)) + 2 * aboveText
                                      : heightOf(lineCount);
}

void TNqSimplePrinter::PrintTitle()
{
    // An empty title is measured as one letter, so that the rule stays where a title of one line
    // puts it.
    const int height = MeasureCellHeight(Title.isEmpty() ? "W" : Title, m_right - margin, TitleFont());
    const int rule = titleTop + std::min(height, margin) + aboveText;
    m_document.SetFont(TitleFont());
    m_document.SetLineAlignment(TMixedStringAlign::Start);
    m_document.WritePlainText(margin, titleTop, m_right, rule, WithStoredLineEnds(Title));
    m_document.SetPenWidth(2);
    m_document.AddLine(margin, rule, m_right, rule);
    m_y = rule + gap;
}

void TNqSimplePrinter::PrintFooter()
{
    m_document.SetPenWidth(2);
    m_document.AddLine(margin, m_footerTop, m_right, m_footerTop);
    const int top = m_footerTop + 10;
    const int bottom = m_document.GetPageHeight() - margin / 2;
    m_document.SetFont(BodyFont(true));
    m_document.SetLineAlignment(TMixedStringAlign::Start);
    m_document.WritePlainText(margin, top, m_right - pageNumberWidth, bottom, WithStoredLineEnds(FooterText));
    // The count of pages is the number of this page as long as it is the last one, so the footer
    // is written before the next page begins.
    m_document.WritePlainText(m_right - pageNumberWidth, top, m_right, bottom,
                              TranslateText("!!Seite") + u' ' + QString::number(m_document.GetPageCount()),
                              TMixedStringAlign::End);
}

void TNqSimplePrinter::PrintHead()
{
    for (const QList<TPrintHeadBlock>& blocks : std::as_const(Head)) {
        QStringList captions;
        QStringList texts;
        for (const TPrintHeadBlock& block : blocks) {
            captions += block.caption;
            texts += block.text;
        }
        const QList<int> widths(blocks.size(), 1);
        // Captions and texts are separate rows: thus the texts of a row of blocks begin at one
        // height, even if one caption takes two lines.
        PrintRow(MakeRow(widths, captions, TRowKind::HeadCaptions), TRowKind::HeadCaptions);
        PrintRow(MakeRow(widths, texts, TRowKind::HeadTexts), TRowKind::HeadTexts);
        m_y += gap;
    }
}

void TNqSimplePrinter::PrintHeaderRow()
{
    if (!m_headerRow.isEmpty())
        WriteRow(m_headerRow, CountLines(m_headerRow), TRowKind::Captions);
}

// A row is divided only when it is higher than half a page.
void TNqSimplePrinter::PrintRow(TRow row, TRowKind kind)
{
    // With the footer at 2813, m_y at 2700 and lines of 35 the room is 73. A table row of 3 lines
    // (113) moves whole to the next page, being lower than half of 2813. One of 60 lines (2108) is
    // divided: one line fits here, (73 - 8) / 35 rounded down, and 59 go on. The loop ends because
    // each further page takes at least one line, and a last line is written even where it doesn't
    // fit.
    for (bool isOnNewPage = false;; isOnNewPage = true) {
        const qsizetype lineCount = CountLines(row);
        const int room = m_footerTop - gap - m_y;
        const int height = HeightOf(lineCount, kind);
        if (height <= room || (isOnNewPage && lineCount <= 1))
            return WriteRow(row, lineCount, kind);
        // Each new page takes a line, however small the paper is.
        const qsizetype fitting =
            std::max<qsizetype>(qsizetype((room - 2 * aboveText) / m_lineHeight), isOnNewPage);
        if (fitting > 0 && (isOnNewPage || height > m_footerTop / 2)) {
            WriteRow(row, fitting, kind);
            // These are the lines that WriteRow has just written. Shorter cells run empty, but
            // keep their frame on the next page.
            for (TCell& cell : row)
                cell.lines = cell.lines.mid(fitting);
        }
        StartNextPage();
    }
}

void TNqSimplePrinter::WriteRow(const TRow& row, qsizetype lineCount, TRowKind kind)
{
    const bool isTable = kind >= TRowKind::Captions;
    const int height = HeightOf(lineCount, kind);
    // The frames come before the texts, so that the grey lies beneath the captions.
    if (isTable)
        DrawRowFrames(row, height, kind == TRowKind::Captions);
    m_document.SetFont(BodyFont(kind == TRowKind::HeadCaptions || kind == TRowKind::Captions));
    for (const TCell& cell : row) {
        if (cell.lines.isEmpty())
            continue;
        m_document.SetLineAlignment(cell.align);
        // Texts of the head start at the cell's edge, in line with the title; those of the table
        // keep clear of their frame.
        m_document.WritePlainText(cell.left + (isTable ? besideText : 0), m_y + (isTable ? aboveText : 0),
                                  cell.right - besideText, m_y + height,
                                  JoinWideLines(cell.lines.mid(0, lineCount)), cell.align,
                                  TMixedStringAlign::Start, false);
    }
    m_y += height;
}

void TNqSimplePrinter::DrawRowFrames(const TRow& row, int height, bool isGrey)
{
    m_document.SetPenWidth(1);
    m_document.SetFillColor(headerGrey);
    // Set for each row, since grey captions and plain rows follow one another again after a page
    // break.
    m_document.SetTransparent(!isGrey);
    for (const TCell& cell : row)
        m_document.AddBox(cell.left, m_y, cell.right, m_y + height);
}

void TNqSimplePrinter::StartNextPage()
{
    // The order counts: the footer belongs to the page that ends, and PrintTitle sets m_y before
    // the captions are written there. The head isn't repeated.
    PrintFooter();
    m_document.PageBreak();
    PrintTitle();
    PrintHeaderRow();
}

QString GetLongestWord(const QString& text)
{
    static const QRegularExpression blanks("[ \r\n]+");
    // Longest by its count of letters, not by its printed width. An empty text still splits into
    // one empty part, so there is something to take the maximum of.
    return std::ranges::max(text.split(blanks), {}, &QString::size);
}

void PrintStringTable(const QString& title, const QString& subtitle, const TCustom2DStringArray& table,
                      const QStringList& captions, const QList<TMixedStringAlign>& headerAlignments,
                      const QList<TMixedStringAlign>& cellAlignments, const QList<int>& widths)
{
    TNqSimplePrinter printer;
    printer.Title = title;
    printer.FooterText = subtitle;
    printer.Orientation = PageOrientation::Landscape;
    printer.SetColumnCount(int(captions.size()));
    for (int i = 0; i < captions.size(); ++i) {
        printer.SetColumnCaption(i, captions[i]);
        // Lists that are too short give default values from here on, for a width zero.
        printer.SetHeaderAlignment(i, headerAlignments.value(i));
        printer.SetCellAlignment(i, cellAlignments.value(i));
        printer.SetColumnWidth(i, widths.value(i));
    }
    // A single missing width has them all measured, and those that were given are dropped.
    if (widths.size() < captions.size())
        printer.MeasureColumnWidths(table);
    printer.PrintTable(table, true);
}

void PlaceDrawingOnPage(TNqVPEngine& document, int x1, int y1, int x2, int y2, const QString& fileName)
{
    const QSize box(x2 - x1, y2 - y1);
    // Loaded just for its proportions; the document gets the file's name. A drawing of 100 by 100
    // in a box of 400 by 200 grows to 200 by 200 and begins 100 to the right of x1.
    TDrawingPicture drawing;
    // In place of one that cannot be read the whole box is crossed out.
    const QSize size = drawing.LoadFromFile(fileName) ? drawing.Size().scaled(box, Qt::KeepAspectRatio) : box;
    const int x = x1 + (box.width() - size.width()) / 2;
    const int y = y1 + (box.height() - size.height()) / 2;
    document.AddPicture(x, y, x + size.width(), y + size.height(), fileName);
}
