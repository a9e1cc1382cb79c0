/*
 * Shows a read-only text and sets off its first sentence or line as a headline. Each change of the
 * text renews the size hint, which is measured on a copy of the document and limited by the
 * screen.
 */
#include "interface/forms/message_text.h"

#include "interface/style/looks.h"

#include <QRegularExpression>
#include <QScreen>
#include <QScrollBar>

TMessageText::TMessageText()
{
    setReadOnly(true);
    setFrameShape(QFrame::NoFrame);
    viewport()->setAutoFillBackground(false);
    document()->setDocumentMargin(0);
    setWordWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);  // long paths have no blanks
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Preferred);
    setFocusPolicy(Qt::ClickFocus);
    connect(verticalScrollBar(), &QScrollBar::rangeChanged, this, [this](int, int maximum) {
        setFocusPolicy(maximum > 0 ? Qt::StrongFocus : Qt::ClickFocus);  // scrolled by keyboard, too
    });
    connect(this, &QTextEdit::textChanged, this, &TMessageText::updateGeometry);
}

void TMessageText::SetMessage(const QString& text)
{
    // A full stop ends a sentence behind a word, not behind "z. B." or "Pos."
    static const QRegularExpression headline("^.{1,160}?(?:(?<=\\p{Ll}{4}\\.|[!?])(?= \\p{Lu})|(?=\\n)|$)");
    // setPlainText keeps the format at the start of the text, and that may still be the one of the
    // headline before.
    setCurrentCharFormat({});
    setPlainText(text);
    // In "File not found. Try again?" the match is 15 characters long: the blank behind it goes,
    // and "Try" begins a paragraph. An empty text, or a first line over 160 characters without
    // such an end, gives 0 and stays plain.
    const int length = int(headline.match(toPlainText()).capturedLength());
    if (length == 0)
        return;
    QTextCursor cursor(document());
    cursor.setPosition(length);
    if (!cursor.atBlockEnd()) {  // the next sentence begins a line
        cursor.deleteChar();
        cursor.insertBlock();
    }
    cursor.setPosition(0);
    cursor.setPosition(length, QTextCursor::KeepAnchor);
    QTextCharFormat letters;
    letters.setFont(FontOf(TTextKind::Headline));
    cursor.setCharFormat(letters);
    QTextBlockFormat paragraph;
    paragraph.setBottomMargin(cursor.atEnd() ? 0 : Scaled(6));
    cursor.mergeBlockFormat(paragraph);
}

QSize TMessageText::sizeHint() const
{
    ensurePolished();
    const std::unique_ptr<QTextDocument> text(document()->clone());
    text->setTextWidth(Scaled(440));
    const QSize size(int(text->idealWidth()) + fontMetrics().averageCharWidth(),
                     qCeil(text->size().height()));
    // With 900 pixels of available height the limit is 600; beyond it, the scroll bar needs a
    // width of its own.
    const int highest = screen()->availableGeometry().height() * 2 / 3;
    if (size.height() <= highest)
        return size;
    return {size.width() + verticalScrollBar()->sizeHint().width(), highest};
}
