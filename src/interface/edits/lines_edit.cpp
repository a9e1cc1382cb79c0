/*
 * Keeps a text of several lines within what OnCut allows by cutting new text before it is entered.
 * Typing, input methods and pasting or dropping each ask FittingPart how much still fits, and call
 * OnFull if that is less than what came. OnFull is called without a check, so whoever sets OnCut
 * must set it too. Without OnCut everything fits.
 */
#include "interface/edits/lines_edit.h"

#include "foundation/text/text.h"

#include <QDropEvent>
#include <QKeyEvent>
#include <QMimeData>

// Tab goes to the next control instead of entering a tab.
TLinesEdit::TLinesEdit(const QString& text) : QPlainTextEdit(text) { setTabChangesFocus(true); }

QString TLinesEdit::StoredLines() const { return ToStoredLines(document()->toRawText()); }

QString TLinesEdit::FittingPart(const QString& entered) const
{
    const QString text = toPlainText();
    const QTextCursor cursor = textCursor();
    const QString before = text.first(cursor.selectionStart());
    const QString after = text.sliced(cursor.selectionEnd());
    QString part = entered;
    // The selection is left out of the count, as the new text replaces it. With "abc" before, "de"
    // after and room for 8, "wxyz" makes 9, so one character goes and "wxy" is left. It repeats
    // because OnCut need not cut by length alone; each round shortens the part, so it ends.
    while (OnCut && !part.isEmpty()) {
        const QString whole = before + part + after;
        const qsizetype excess = whole.size() - OnCut(whole).size();
        if (excess <= 0)
            break;
        // The excess can be larger than the part if the text was already too long.
        part.chop(std::min(excess, part.size()));
        // Half of a surrogate pair is no character, so its first half goes too.
        if (!part.isEmpty() && part.back().isHighSurrogate())
            part.chop(1);
    }
    return part;
}

void TLinesEdit::keyPressEvent(QKeyEvent* event)
{
    const bool isNewLine = event->matches(QKeySequence::InsertParagraphSeparator) ||
                           event->matches(QKeySequence::InsertLineSeparator);
    // The key's own text for Enter is a CR, which would not count as printable below.
    const QString entered = isNewLine ? "\n" : event->text();
    const bool isText = isNewLine || (!entered.isEmpty() && entered[0].isPrint());
    if (isText && FittingPart(entered) != entered)
        OnFull();
    else
        QPlainTextEdit::keyPressEvent(event);
}

// Accents that are typed before their letter, and other writing systems
void TLinesEdit::inputMethodEvent(QInputMethodEvent* event)
{
    const QString entered = event->commitString();
    const QString part = FittingPart(entered);
    // The event is passed on even when nothing fits, since it also ends or updates the composition
    // on screen.
    event->setCommitString(part, event->replacementStart(), event->replacementLength());
    QPlainTextEdit::inputMethodEvent(event);
    if (part != entered)
        OnFull();
}

bool TLinesEdit::canInsertFromMimeData(const QMimeData* source) const
{
    // Qt refuses pictures in a plain text, and OnData would never be asked about them.
    return QPlainTextEdit::canInsertFromMimeData(source) || (OnData && source->hasImage());
}

// Qt crashes on a clipboard without formats: an empty one, or one whose program has ended or hangs. It also
// takes the marks out of texts that are offered as Markdown.
void TLinesEdit::insertFromMimeData(const QMimeData* source)
{
    if (OnData && OnData(*source))
        return;
    QMimeData plain;
    // Done before the fitting, so that a line end counts as one character, as it does in the edit.
    const QString text = ReplaceAll(source->text(), "\r\n", "\n");
    plain.setText(FittingPart(text));
    if (!plain.text().isEmpty())
        QPlainTextEdit::insertFromMimeData(&plain);
    if (plain.text() != text)
        OnFull();
}

void TLinesEdit::dropEvent(QDropEvent* event)
{
    QPlainTextEdit::dropEvent(event);
    if (event->isAccepted() && event->mimeData()->hasUrls())
        event->setDropAction(Qt::CopyAction);  // the source may delete files that were moved
}

QString ToStoredLines(QString text)
{
    // All line ends become LF first. Otherwise a CR LF would turn into CR CR LF; this way, text
    // that is already in stored form comes out unchanged.
    text.replace("\r\n", "\n").replace(QChar::ParagraphSeparator, u'\n').replace(QChar::LineSeparator, u'\n');
    return text.replace("\n", "\r\n");
}
