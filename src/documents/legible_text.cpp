/*
 * Makes text black or white where it is hardly lighter or darker than what lies behind it.
 * TPainter goes down through frames, tables, cells and blocks and hands each the nearest colour
 * below it. It only notes the pieces on this way, and Paint colours them afterwards, so that the
 * document doesn't change under the iterators.
 */
#include "documents/legible_text.h"

#include <QTextBlock>
#include <QTextCursor>
#include <QTextTable>

namespace {

constexpr int leastContrast = 35;  // of 255; yellow on white has a little more
constexpr int usualText = 32;      // how light it is

// TPainter: goes through a document with the colour that lies below each place.
class TPainter
{
public:
    void VisitPage(const QTextFrame& page) { Visit(page.begin(), GroundOf(page.frameFormat(), Qt::white)); }

    void Paint(QTextDocument& document) const;

private:
    void Visit(QTextFrame::iterator place, const QColor& ground)
    {
        for (; !place.atEnd(); ++place)
            if (auto* table = qobject_cast<QTextTable*>(place.currentFrame()))
                VisitCells(*table, table->format().borderCollapse()  // Qt then leaves the table's own out
                                       ? ground
                                       : GroundOf(table->format(), ground));
            else if (const QTextFrame* frame = place.currentFrame())
                Visit(frame->begin(), GroundOf(frame->frameFormat(), ground));
            else
                Visit(place.currentBlock(), GroundOf(place.currentBlock().blockFormat(), ground));
    }

    static QColor GroundOf(const QTextFormat& format, const QColor& below)
    {
        // A background that is less than half opaque counts as none, and the colour below shows
        // through.
        const QBrush brush = format.background();
        return brush.style() == Qt::NoBrush || brush.color().alpha() < 128 ? below : brush.color();
    }

    void VisitCells(const QTextTable& table, const QColor& ground)
    {
        // A cell that spans several places is returned for each of them. It is visited only at its
        // first row and column, or its text would be noted repeatedly.
        for (int row = 0; row < table.rows(); ++row)
            for (int column = 0; column < table.columns(); ++column)
                if (const QTextTableCell cell = table.cellAt(row, column);
                    cell.row() == row && cell.column() == column)
                    Visit(cell.begin(), GroundOf(cell.format(), ground));
    }

    void Visit(const QTextBlock& block, const QColor& ground)
    {
        for (QTextBlock::iterator piece = block.begin(); !piece.atEnd(); ++piece) {
            const QTextFragment fragment = piece.fragment();
            const QTextCharFormat format = fragment.charFormat();
            // A background of the fragment itself lies above that of its block.
            const int behind = qGray(GroundOf(format, ground).rgb());
            const QBrush own = format.foreground();
            // Text without a colour is taken as dark: on a ground of 50 it differs by 18 and
            // becomes white.
            const int text = own.style() == Qt::NoBrush ? usualText : qGray(own.color().rgb());
            // Yellow is 215 and white 255, so with a difference of 40 it stays. A grey of 221 on
            // white differs by 34 and becomes black. The new colour is at least 128 away from the
            // ground.
            if (std::abs(text - behind) < leastContrast)
                m_pieces += {fragment.position(), fragment.position() + fragment.length(),
                             behind < 128 ? Qt::white : Qt::black};
        }
    }

    struct TPiece
    {
        int start;
        int end;
        QColor color;
    };
    QList<TPiece> m_pieces;
};

// Merging changes the colour alone and leaves the other formats and the length of the text, so the
// noted places stay right in any order.
void TPainter::Paint(QTextDocument& document) const
{
    QTextCursor cursor(&document);
    for (const auto& [start, end, color] : m_pieces) {
        cursor.setPosition(start);
        cursor.setPosition(end, QTextCursor::KeepAnchor);
        QTextCharFormat format;
        format.setForeground(color);
        cursor.mergeCharFormat(format);
    }
}

}  // namespace

void KeepTextLegible(QTextDocument& document)
{
    TPainter painter;
    painter.VisitPage(*document.rootFrame());
    painter.Paint(document);
}
