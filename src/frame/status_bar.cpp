/*
 * Builds the bar from permanent widgets and reaches their texts by panel number. The list of
 * labels gets one item for each panel, null for a control, so that a panel's number is its index
 * there. Text for the stretching panel passes through TStretchingText, which keeps it in full,
 * shows a cut that is made anew at each change of size, and gives the full text back to PanelText.
 */
#include "frame/status_bar.h"

#include <QLabel>
#include <QTextDocument>
#include <QTextLayout>

// TStretchingText: shows two lines of its text at most. What is cut off stands in the hint.
class TStretchingText : public QLabel
{
public:
    TStretchingText()
    {
        // With Ignored the layout disregards the width of the text, so a long one can't widen the
        // window.
        setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
        setWordWrap(true);
    }

    const QString& Text() const { return m_text; }
    void SetText(const QString& text)
    {
        m_text = text;
        Fit();
    }

protected:
    void resizeEvent(QResizeEvent* event) override
    {
        QLabel::resizeEvent(event);
        Fit();
    }

private:
    void Fit()
    {
        // A text may come while the mouse is pressed on a button above, which must not move then.
        setFixedHeight(2 * fontMetrics().lineSpacing());
        // Only plain text is cut, since a cut through rich text could split a tag.
        const QString cut = textFormat() == Qt::PlainText ? CutText() : QString();
        setText(cut.isEmpty() ? m_text : cut);
        setToolTip(cut.isEmpty() ? QString() : Qt::convertFromPlainText(m_text, Qt::WhiteSpaceNormal));
    }

    QString CutText() const  // empty when there is room for all
    {
        // Line breaks become spaces, because the layout below treats the text as a single
        // paragraph.
        const QString text = m_text.simplified();
        const int room = contentsRect().width();
        QTextLayout layout(text, font());
        layout.beginLayout();
        for (int line = 0; line < 2; ++line)
            if (QTextLine next = layout.createLine(); next.isValid())
                next.setLineWidth(room);
        // If a third line can still be made, two weren't enough.
        const bool isWhole = !layout.createLine().isValid();
        layout.endLayout();
        if (isWhole || room <= 0)
            return {};
        // If "alpha beta gamma delta" breaks after "beta", the second line starts at 11: "alpha
        // beta" stays whole and all of "gamma delta" is elided to the width.
        const int second = layout.lineAt(1).textStart();
        return text.left(second).trimmed() + u'\n' +
               fontMetrics().elidedText(text.mid(second), Qt::ElideRight, room);
    }

    QString m_text;
};

TStatusBar::TStatusBar() { setSizeGripEnabled(false); }

// Permanent widgets, because the others hide behind every hint of a menu.
void TStatusBar::AddTextPanel(Qt::Alignment alignment, bool stretches)
{
    if (stretches)
        m_stretching = new TStretchingText;
    QLabel* label = stretches ? m_stretching : new QLabel;
    label->setAlignment(alignment | Qt::AlignVCenter);
    label->setForegroundRole(QPalette::PlaceholderText);
    label->setContentsMargins(fontMetrics().averageCharWidth(), 0, 0, 0);
    addPermanentWidget(label, stretches);
    m_labels += label;
}

void TStatusBar::AddControlPanel(QWidget* control)
{
    addPermanentWidget(control);
    // The null keeps the numbers of later panels in step with the list.
    m_labels += nullptr;
}

int TStatusBar::FirstTextPanel() const
{
    for (int panel = 0; panel < m_labels.size(); ++panel)
        if (m_labels[panel])
            return panel;
    return -1;
}

void TStatusBar::SetPanelText(int panel, const QString& text, bool isHtml)
{
    // value() gives null for a number out of range too, so that such a call does nothing, as for a
    // control.
    if (QLabel* label = m_labels.value(panel)) {
        // The format comes first, because Fit() reads it to decide whether to cut.
        label->setTextFormat(isHtml ? Qt::RichText : Qt::PlainText);
        if (label == m_stretching)
            m_stretching->SetText(text);
        else
            label->setText(text);
    }
}

QString TStatusBar::PanelText(int panel) const
{
    const QLabel* label = m_labels.value(panel);
    if (label && label == m_stretching)
        return m_stretching->Text();
    return label ? label->text() : QString();
}
