// TNqSimplePrinter: prints a table of texts as a ruled list, without a layout. Every page has the title, the
// captions, the footer and its number.
#pragma once

#include "foundation/containers/string_table.h"
#include "printing/print_document.h"

// A text with a bold caption above it, an address for example. Either may be empty.
struct TPrintHeadBlock
{
    QString caption;
    QString text;
};

// Texts are printed as they are: the caller translates them. A wrong column is a std::out_of_range.
class TNqSimplePrinter
{
public:
    QString Title;
    QString FooterText;
    int Orientation = PageOrientation::Portrait;  // with which the dialog opens, and as it leaves it
    // Above the table, once: rows of blocks, which share the width of their row evenly.
    QList<QList<TPrintHeadBlock>> Head;

    void SetColumnCount(int count) { m_columns.resize(size_t(count)); }
    int GetColumnCount() const { return int(m_columns.size()); }
    void SetColumnWidth(int i, int width) { Column(i).width = width; }  // in any unit: they fill the page
    int GetColumnWidth(int i) const { return Column(i).width; }
    void SetColumnCaption(int i, const QString& text) { Column(i).caption = text; }
    const QString& GetColumnCaption(int i) const { return Column(i).caption; }
    void SetCellAlignment(int i, TMixedStringAlign align) { Column(i).cellAlign = align; }
    TMixedStringAlign GetCellAlignment(int i) const { return Column(i).cellAlign; }
    void SetHeaderAlignment(int i, TMixedStringAlign align) { Column(i).headerAlign = align; }
    TMixedStringAlign GetHeaderAlignment(int i) const { return Column(i).headerAlign; }
    // By their captions and texts
    void MeasureColumnWidths(const TCustom2DStringArray& table);
    // Where the measured columns are too wide together, the widest give way: first texts break between their
    // words, then captions at slashes and hyphens, then words break, and numbers last of all.
    QList<int> GetWidthsWithin(int room) const;
    bool BreaksWordsWithin(int room) const;

    // Asks for printer and paper, then shows or prints the pages. What fails is an NqException.
    void PrintTable(const TCustom2DStringArray& table, bool preview);
    // The pages alone, for the paper that was chosen last; A4 at first.
    const TNqVPEngine& LayOutTable(const TCustom2DStringArray& table);

private:
    struct TColumn
    {
        int width = 0;
        int longestWord = 0;
        int longestPart = 0;    // the same, but a caption is divided at slashes and hyphens too
        int longestNumber = 0;  // or whatever else is a single short word
        int nothing = 0;
        QString caption;
        TMixedStringAlign cellAlign = TMixedStringAlign::Start;
        TMixedStringAlign headerAlign = TMixedStringAlign::Start;
    };

    // What a row is made of, be it the head's or the table's.
    struct TCell
    {
        int left = 0;
        int right = 0;
        TMixedStringAlign align = TMixedStringAlign::Start;
        QStringList lines = {};
    };
    using TRow = QList<TCell>;

    enum class TRowKind
    {
        HeadCaptions,
        HeadTexts,
        Captions,
        Texts
    };

    TColumn& Column(int i) { return m_columns.at(size_t(i)); }
    const TColumn& Column(int i) const { return m_columns.at(size_t(i)); }

    bool ExecutePrintDialog(bool preview);
    void PrepareEngine();
    int MeasureCellHeight(const QString& text, int width, const TVPEFont& font) const;
    TRow MakeRow(const QList<int>& widths, const QStringList& texts, TRowKind kind) const;
    int HeightOf(qsizetype lineCount, TRowKind kind) const;
    void PrintTitle();
    void PrintFooter();
    void PrintHead();
    void PrintHeaderRow();
    void PrintRow(TRow row, TRowKind kind);
    void WriteRow(const TRow& row, qsizetype lineCount, TRowKind kind);
    void DrawRowFrames(const TRow& row, int height, bool isGrey);
    void StartNextPage();

    std::vector<TColumn> m_columns;
    bool m_areWidthsMeasured = false;
    TNqVPEngine m_document;
    TPrintRequest m_request = {.collate = true};

    // While the pages are made.
    TRow m_headerRow;
    double m_lineHeight = 0;
    int m_right = 0;
    int m_footerTop = 0;
    int m_y = 0;
};

// What a text needs at least. A no-break space doesn't end a word.
QString GetLongestWord(const QString& text);

// Shows the table in the preview, sideways at first. Without a width for each caption they are measured.
void PrintStringTable(const QString& title, const QString& subtitle, const TCustom2DStringArray& table,
                      const QStringList& captions, const QList<TMixedStringAlign>& headerAlignments,
                      const QList<TMixedStringAlign>& cellAlignments, const QList<int>& widths);

// Adds the drawing to the current page, as large as the box allows and in its middle.
void PlaceDrawingOnPage(TNqVPEngine& document, int x1, int y1, int x2, int y2, const QString& fileName);
