/*
 * Takes hidden text out of a loaded document, where a word spacing of -9999 marks it. Table rows
 * that are hidden in all their cells go first, and then the marked pieces in the blocks that are
 * left. Both passes run from the end to the beginning, so that a removal doesn't shift what is
 * still to be visited.
 */
#include "documents/hidden_text.h"

#include <QTextBlock>
#include <QTextCursor>
#include <QTextTable>

namespace {

bool IsHidden(const QTextCharFormat& format) { return format.fontWordSpacing() == -9999; }

// The first block of a cell speaks for the whole cell.
bool IsHidden(const QTextTable& table, int row)
{
    for (int column = 0; column < table.columns(); ++column)
        if (!IsHidden(table.cellAt(row, column).firstCursorPosition().blockCharFormat()))
            return false;
    return true;
}

void RemoveHiddenRows(QTextFrame& frame)
{
    // Inner tables come before the one around them. childFrames() returns a list of its own, so a
    // child that vanishes doesn't disturb the loop.
    for (QTextFrame* child : frame.childFrames())
        RemoveHiddenRows(*child);
    auto* table = qobject_cast<QTextTable*>(&frame);
    // Many at once, because the table is measured anew after each change.
    for (int first = table ? table->rows() : 0, end = first; end > 0; end = --first) {
        // With rows 1 and 2 of 0 to 4 hidden, "first" stops at 1 while "end" is 3, and both go in
        // one call. The next round starts below row 0, which has just been found visible.
        while (first > 0 && IsHidden(*table, first - 1))
            --first;
        // Has to be worked out before the removal, as the table may be gone afterwards.
        const bool isWhole = end - first == table->rows();
        if (first < end)
            table->removeRows(first, end - first);
        if (isWhole)
            return;  // the table went with them
    }
}

// Neighbouring cells share the frame of their table, so the cells have to be compared as well.
bool AreInOnePlace(const QTextCursor& one, const QTextCursor& other)
{
    const QTextTable* table = one.currentTable();
    return one.currentFrame() == other.currentFrame() &&
           (!table || table->cellAt(one) == table->cellAt(other));
}

void RemoveHidden(const QTextBlock& block)
{
    QTextCursor cursor(block);
    QList<QPair<int, int>> hidden;
    // The pieces are gathered first, since a removal would invalidate the iterator, and the last
    // comes first in the list: removing 8 to 10 leaves 3 to 5 where it was.
    for (QTextBlock::iterator piece = block.begin(); !piece.atEnd(); ++piece)
        if (const QTextFragment fragment = piece.fragment(); IsHidden(fragment.charFormat()))
            hidden.prepend({fragment.position(), fragment.position() + fragment.length()});
    for (const auto& [start, end] : std::as_const(hidden)) {
        cursor.setPosition(start);
        cursor.setPosition(end, QTextCursor::KeepAnchor);
        cursor.removeSelectedText();
    }
    // A length of 1 is the block's separator alone. A block emptied here is joined to the one
    // before it, but not across the border of a cell or frame; blocks that were empty before stay.
    const QTextBlock before = cursor.block().previous();
    if (!hidden.isEmpty() && cursor.block().length() == 1 && before.isValid() &&
        AreInOnePlace(cursor, QTextCursor(before)))
        cursor.deletePreviousChar();
}

}  // namespace

void RemoveHidden(QTextDocument& document)
{
    RemoveHiddenRows(*document.rootFrame());
    // The blocks are counted after the rows have gone.
    for (int number = document.blockCount() - 1; number >= 0; --number)
        RemoveHidden(document.findBlockByNumber(number));
}
