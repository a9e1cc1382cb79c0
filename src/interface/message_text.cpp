/*
 * Shows a read-only text that asks for just the room it needs: each change of the text makes the
 * layout query the size hint again, which is measured from the text and limited by the screen.
 */
#include "interface/message_text.h"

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

QSize TMessageText::sizeHint() const
{
    ensurePolished();
    // Measured on a copy, since a new text width would lay out the shown document again.
    const std::unique_ptr<QTextDocument> text(document()->clone());
    text->setTextWidth(fontMetrics().averageCharWidth() * 75);
    const QSize size(int(text->idealWidth()) + fontMetrics().averageCharWidth(),
                     qCeil(text->size().height()));
    const int highest = screen()->availableGeometry().height() * 2 / 3;
    if (size.height() <= highest)
        return size;
    // On 1080 available pixels the limit is 720; the scroll bar is added so it takes no width from
    // the text.
    return {size.width() + verticalScrollBar()->sizeHint().width(), highest};
}
