/*
 * Removes the text that hiddenStyle has marked from a loaded document, recognising it by the word
 * spacing of its character format. A line that is emptied by this goes, too.
 */
#include "documents/html/hidden_text.h"

#include <QTextBlock>
#include <QTextCursor>
#include <QTextTable>

namespace {

bool IsHidden(const QTextCharFormat& format) { return format.fontWordSpacing() == -9999; }

bool AreInOnePlace(const QTextCursor& one, const QTextCursor& other)
{
    // All cells of a table lie in one frame, so the cells have to be compared as well.
    const QTextTable* table = one.currentTable();
    return one.currentFrame() == other.currentFrame() &&
           (!table || table->cellAt(one) == table->cellAt(other));
}

void RemoveHidden(const QTextBlock& block)
{
    QTextCursor cursor(block);
    QList<QPair<int, int>> hidden;
    // Prepended, so that the last piece is removed first and the positions of the others stay
    // right.
    for (QTextBlock::iterator piece = block.begin(); !piece.atEnd(); ++piece)
        if (const QTextFragment fragment = piece.fragment(); IsHidden(fragment.charFormat()))
            hidden.prepend({fragment.position(), fragment.position() + fragment.length()});
    for (const auto& [start, end] : std::as_const(hidden)) {
        cursor.setPosition(start);
        cursor.setPosition(end, QTextCursor::KeepAnchor);
        cursor.removeSelectedText();
    }
    const QTextBlock before = cursor.block().previous();
    // A length of 1 is the block's end alone. Lines that were empty from the start stay.
    if (!hidden.isEmpty() && cursor.block().length() == 1 && before.isValid() &&
        AreInOnePlace(cursor, QTextCursor(before)))
        cursor.deletePreviousChar();
}

}  // namespace

void RemoveHidden(QTextDocument& document)
{
    // Backwards, since removing a line renumbers only the blocks behind it.
    for (int number = document.blockCount() - 1; number >= 0; --number)
        RemoveHidden(document.findBlockByNumber(number));
}
