/*
 * Shows a text of several lines in a one-line edit and opens it in a modal window on request. The
 * window gets a copy with CR LF line ends, and only its OK brings the text back through SetText.
 * GetText and SetText convert the line ends on the way, so callers should use them instead of text
 * and setText.
 */
#include "interface/edits/memo_edit.h"

#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/edits/lines_edit.h"
#include "interface/style/enter_key.h"
#include "interface/style/named_pictures.h"

#include <QAction>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>
#include <climits>

TNqMemoEdit::TNqMemoEdit(QWidget* parent) : QLineEdit(parent), m_open(new QAction(this))
{
    // Qt's default limit of 32767 characters would cut long texts.
    setMaxLength(INT_MAX);
    m_open->setIcon(GetNamedPicture("imgSmallEdit"));
    m_open->setText("!!Mehrzeiligen Text bearbeiten");
    m_open->setShortcut(Qt::ALT | Qt::Key_Down);
    // Only the edit with the focus reacts. With a wider context, several of these edits in one
    // window would compete for the same keys.
    m_open->setShortcutContext(Qt::WidgetShortcut);
    addAction(m_open, TrailingPosition);
    connect(m_open, &QAction::triggered, this, &TNqMemoEdit::OpenDialog);
    // Fires for typing as well as for SetText, so the hint follows both.
    connect(this, &QLineEdit::textChanged, this, [this](const QString& text) { SetHintToText(*this, text); });
}

QString TNqMemoEdit::GetText() const { return ToStoredLines(text()); }

void TNqMemoEdit::SetText(const QString& text) { setText(ReplaceAll(text, "\r\n", "\n")); }

void TNqMemoEdit::OpenDialog()
{
    TDlgMultilineEditForm dialog(GetText(), isReadOnly());
    dialog.CenterAtCursor();
    // The window of a read-only text has an OK button too, which then only closes it.
    if (dialog.ShowModal() == ModalOk && !isReadOnly())
        SetText(dialog.Text());
}

bool TNqMemoEdit::event(QEvent* event)
{
    // setReadOnly isn't virtual, but it sends this event, so the picture changes with it.
    if (event->type() == QEvent::ReadOnlyChange)
        m_open->setIcon(GetNamedPicture(isReadOnly() ? QString("ImgMemoReadOnly") : "imgSmallEdit"));
    return QLineEdit::event(event);
}

TDlgMultilineEditForm::TDlgMultilineEditForm(const QString& text, bool isReadOnly)
    : m_edit(new TLinesEdit(text)),
      m_lineCount(new QLabel)
{
    SetCaption("!!Mehrzeiligen Text bearbeiten");
    m_edit->setReadOnly(isReadOnly);
    connect(m_edit, &QPlainTextEdit::blockCountChanged, this, &TDlgMultilineEditForm::RefreshTexts);

    auto* ok = new QPushButton("!!&OK");
    ok->setDefault(true);
    connect(ok, &QPushButton::clicked, this, [this] { SetModalResult(ModalOk); });

    auto* bottom = new QHBoxLayout;
    bottom->addWidget(m_lineCount, 1);
    // In a read-only text there is nothing to discard, so OK alone is enough.
    if (!isReadOnly) {
        auto* cancel = new QPushButton("!!&Abbrechen");
        connect(cancel, &QPushButton::clicked, this, [this] { SetModalResult(ModalCancel); });
        bottom->addWidget(cancel);
    }
    bottom->addWidget(ok);
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(m_edit);
    layout->addLayout(bottom);
    m_edit->setFocus();
    setMinimumSize(ScaleForDpi(200), ScaleForDpi(150));
    // Measured in the font, about 75 characters by 16 lines, so that it grows with larger fonts.
    resize(fontMetrics().averageCharWidth() * 75, fontMetrics().height() * 16);
}

QString TDlgMultilineEditForm::Text() const { return m_edit->StoredLines(); }

void TDlgMultilineEditForm::RefreshTexts()
{
    // Counts the paragraphs and not the rows that wrapping makes of them. A single line shows no
    // count.
    const int lines = m_edit->blockCount();
    m_lineCount->setText(lines > 1 ? WideFormat(TranslateText("!!%d Zeilen"), {lines}) : QString());
}

// Enter alone begins a new line.
void TDlgMultilineEditForm::keyPressEvent(QKeyEvent* event)
{
    // The edit uses plain Enter itself; keys it leaves alone arrive here.
    if (IsEnter(event->key()) && event->modifiers() & Qt::ControlModifier)
        SetModalResult(ModalOk);
    else
        TNqForm::keyPressEvent(event);
}

void SetHintToText(QWidget& edit, const QString& text)
{
    // Converted to rich text, which wraps long lines and shows characters such as < as they are.
    // An empty text removes the hint.
    edit.setToolTip(text.isEmpty() ? QString() : Qt::convertFromPlainText(text, Qt::WhiteSpaceNormal));
}
