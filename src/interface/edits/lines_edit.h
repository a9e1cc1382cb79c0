// TLinesEdit: the edit for a plain text of several lines.
#pragma once

#include <QPlainTextEdit>

class TLinesEdit : public QPlainTextEdit
{
public:
    explicit TLinesEdit(const QString& text = {});

    QString StoredLines() const;  // toPlainText would lose no-break spaces

protected:
    void insertFromMimeData(const QMimeData* source) override;
};

// In edits, lines end with LF, in stored texts with CR LF. Pasted text may bring either into an edit.
QString ToStoredLines(QString text);
