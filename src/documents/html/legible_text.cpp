/*
 * Gives text a new colour where it differs too little from what lies below it. VisitPage goes down
 * from the root frame through frames, tables, cells and blocks, handing each the ground it lies
 * on, which it may cover with its own. The colours needed are only collected on the way, and Paint
 * applies them afterwards. VisitPage also finds out first whether the page is dark, because the
 * choice of colours depends on it.
 */
#include "documents/html/legible_text.h"

#include <QTextBlock>
#include <QTextCursor>
#include <QTextList>
#include <QTextTable>

namespace {

constexpr int leastContrast = 35;  // of 255; yellow on white has a little more
constexpr int usualText = 32;      // how light it is
constexpr int lightPage = 200;     // on a darker one, white text can be read

// TPainter: goes through a document with the colour that lies below each place.
class TPainter
{
public:
    // Lists and captions would stand beside the light sheets of a dark page, and paper is white, too.
    void VisitPage(QTextFrame& page)
    {
        QTextFrameFormat format = page.frameFormat();
        const QColor ground = GroundOf(format, Qt::white);
        m_isDarkPage = qGray(ground.rgb()) < lightPage;
        // A dark page loses its ground and is treated as white from here on, while frames, tables
        // and blocks within it keep theirs.
        if (m_isDarkPage) {
            format.clearBackground();
            page.setFrameFormat(format);
        }
        Visit(page.begin(), m_isDarkPage ? Qt::white : ground);
    }

    void Paint(QTextDocument& document) const;

private:
    void Visit(QTextFrame::iterator place, const QColor& ground)
    {
        // A table is a frame as well, so it must be asked for first, or its cells would not be
        // visited one by one with their own grounds.
        for (; !place.atEnd(); ++place)
            if (auto* table = qobject_cast<QTextTable*>(place.currentFrame()))
                VisitCells(*table, table->format().borderCollapse()  // Qt then leaves the table's own out
                                       ? ground
                                       : GroundOf(table->format(), ground));
            else if (const QTextFrame* frame = place.currentFrame())
                Visit(frame->begin(), GroundOf(frame->frameFormat(), ground));
            else
                Visit(place.currentBlock(), ground);
    }

    static QColor GroundOf(const QTextFormat& format, const QColor& below)
    {
        const QBrush brush = format.background();
        // A colour that is less than half opaque counts as none, and what lies below is used.
        return brush.style() == Qt::NoBrush || brush.color().alpha() < 128 ? below : brush.color();
    }

    void VisitCells(const QTextTable& table, const QColor& ground)
    {
        // A cell that spans several places is returned for each of them. Only its top left one
        // passes the test: a cell over columns 0 and 1 is visited at 0 and skipped at 1.
        for (int row = 0; row < table.rows(); ++row)
            for (int column = 0; column < table.columns(); ++column)
                if (const QTextTableCell cell = table.cellAt(row, column);
                    cell.row() == row && cell.column() == column)
                    Visit(cell.begin(), GroundOf(cell.format(), ground));
    }

    void Visit(const QTextBlock& block, const QColor& around)
    {
        // Its number stands beside the block's own ground.
        if (const auto color = block.textList() ? LegibleColor(block.charFormat(), around) : std::nullopt)
            m_numbers += {block.position(), block.position(), *color};
        const QColor ground = GroundOf(block.blockFormat(), around);
        for (QTextBlock::iterator piece = block.begin(); !piece.atEnd(); ++piece) {
            const QTextFragment fragment = piece.fragment();
            const QTextCharFormat format = fragment.charFormat();
            // Text with a background of its own is measured against that, not against the block's.
            if (const std::optional<QColor> color = LegibleColor(format, GroundOf(format, ground)))
                m_pieces += {fragment.position(), fragment.position() + fragment.length(), *color};
        }
    }

    // Nothing for text that can be read
    std::optional<QColor> LegibleColor(const QTextCharFormat& format, const QColor& ground) const
    {
        const int behind = qGray(ground.rgb());
        const QBrush own = format.foreground();
        // Brightness runs from 0 to 255. Text without a colour counts as usualText, so on a ground
        // of 40 it differs by 8 and turns white.
        const int text = own.style() == Qt::NoBrush ? usualText : qGray(own.color().rgb());
        // Light text was meant for the dark ground that has been taken away. A third of its
        // brightness keeps the hue, so that yellow becomes a dark yellow. Text without a colour
        // never gets here, as usualText is below 128.
        if (m_isDarkPage && behind >= 128 && text >= 128)
            return own.color().darker(300);
        if (std::abs(text - behind) < leastContrast)
            return behind < 128 ? Qt::white : Qt::black;
        return {};
    }

    // Positions in the document. They hold until the end of Paint, which changes formats but no
    // text.
    struct TPiece
    {
        int start;
        int end;
        QColor color;
    };
    bool m_isDarkPage = false;
    QList<TPiece> m_pieces;
    QList<TPiece> m_numbers;  // of lists
};

void TPainter::Paint(QTextDocument& document) const
{
    QTextCursor cursor(&document);
    QTextCharFormat format;
    // The format has nothing but a foreground, so merging it leaves font and size as they are.
    for (const auto& [start, end, color] : m_pieces) {
        cursor.setPosition(start);
        cursor.setPosition(end, QTextCursor::KeepAnchor);
        format.setForeground(color);
        cursor.mergeCharFormat(format);
    }
    for (const auto& [start, end, color] : m_numbers) {
        // Qt draws the number of an item in the character format of its block, so there is nothing
        // to select.
        cursor.setPosition(start);
        format.setForeground(color);
        cursor.mergeBlockCharFormat(format);
    }
}

}  // namespace

void KeepTextLegible(QTextDocument& document)
{
    TPainter painter;
    painter.VisitPage(*document.rootFrame());
    painter.Paint(document);
}
