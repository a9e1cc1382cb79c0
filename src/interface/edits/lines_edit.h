// TLinesEdit: the edit for a plain text of several lines.
#pragma once

#include <QPlainTextEdit>
#include <functional>

class TLinesEdit : public QPlainTextEdit
{
public:
    explicit TLinesEdit(const QString& text = {});

    QString StoredLines() const;  // toPlainText would lose no-break spaces

    // For a text that has to fit somewhere: cuts it. What is too much isn't entered, since "Undo" would bring
    // back what is removed afterwards.
    std::function<QString(const QString& text)> OnCut;
    std::function<void()> OnFull;  // something wasn't entered
    // Gets what is pasted or dropped. True when it takes that: files, for example, are no text.
    std::function<bool(const QMimeData& data)> OnData;

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;
    bool canInsertFromMimeData(const QMimeData* source) const override;
    void insertFromMimeData(const QMimeData* source) override;
    void dropEvent(QDropEvent* event) override;

private:
    QString FittingPart(const QString& entered) const;
};

// In edits, lines end with LF, in stored texts with CR LF. Pasted text may bring either into an edit.
QString ToStoredLines(QString text);
