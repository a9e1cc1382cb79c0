// TNqMemoEdit and TDlgMultilineEditForm: a text of several lines, edited in one line and in a window.
#pragma once

#include "interface/forms/form.h"

#include <QLineEdit>

class QLabel;
class TLinesEdit;

// TNqMemoEdit: an edit whose button opens the text in a window. In its one line, line ends show as blanks.
class TNqMemoEdit : public QLineEdit
{
    Q_OBJECT

public:
    explicit TNqMemoEdit(QWidget* parent = nullptr);

    // Lines end with CR LF here, and with LF in QLineEdit::text.
    QString GetText() const;
    void SetText(const QString& text);

    void OpenDialog();

protected:
    bool event(QEvent* event) override;

private:
    QAction* m_open;
};

// TDlgMultilineEditForm: the window. A read-only text can be read and copied in it.
class TDlgMultilineEditForm : public TNqForm
{
    Q_OBJECT

public:
    TDlgMultilineEditForm(const QString& text, bool isReadOnly);

    QString Text() const;  // lines end with CR LF

protected:
    void RefreshTexts() override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    TLinesEdit* m_edit;
    QLabel* m_lineCount;
};

// The whole text as the hint of an edit that may be too small for it.
void SetHintToText(QWidget& edit, const QString& text);
