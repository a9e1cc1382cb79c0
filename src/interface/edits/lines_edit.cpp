#include "interface/edits/lines_edit.h"

#include <QMimeData>

TLinesEdit::TLinesEdit(const QString& text) : QPlainTextEdit(text) { setTabChangesFocus(true); }

QString TLinesEdit::StoredLines() const { return ToStoredLines(document()->toRawText()); }

// Qt crashes on a clipboard without formats: an empty one, or one whose program has ended or hangs. It also
// takes the marks out of texts that are offered as Markdown.
void TLinesEdit::insertFromMimeData(const QMimeData* source)
{
    QMimeData plain;
    plain.setText(source->text());
    if (!plain.text().isEmpty())
        QPlainTextEdit::insertFromMimeData(&plain);
}

QString ToStoredLines(QString text)
{
    text.replace("\r\n", "\n").replace(QChar::ParagraphSeparator, u'\n').replace(QChar::LineSeparator, u'\n');
    return text.replace("\n", "\r\n");
}
