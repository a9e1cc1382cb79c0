#include "frame/status_bar.h"

#include <QLabel>

TStatusBar::TStatusBar() { setSizeGripEnabled(false); }

// Permanent widgets, because the others hide behind every hint of a menu.
void TStatusBar::AddTextPanel(Qt::Alignment alignment, bool stretches)
{
    auto* label = new QLabel;
    label->setAlignment(alignment | Qt::AlignVCenter);
    label->setForegroundRole(QPalette::PlaceholderText);
    label->setContentsMargins(fontMetrics().averageCharWidth(), 0, 0, 0);
    if (stretches) {
        label->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
        label->setWordWrap(true);
        m_stretching = label;
    }
    addPermanentWidget(label, stretches);
    m_labels += label;
}

// A text may come while the mouse is pressed on a button above, which must not move then: a narrow bar has
// room for two lines at once.
void TStatusBar::resizeEvent(QResizeEvent* event)
{
    QStatusBar::resizeEvent(event);
    constexpr int narrow = 130;  // characters
    if (m_stretching)
        m_stretching->setMinimumHeight(
            width() < narrow * fontMetrics().averageCharWidth() ? 2 * fontMetrics().lineSpacing() : 0);
}

void TStatusBar::AddControlPanel(QWidget* control)
{
    addPermanentWidget(control);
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
    if (QLabel* label = m_labels.value(panel)) {
        label->setTextFormat(isHtml ? Qt::RichText : Qt::PlainText);
        label->setText(text);
    }
}

QString TStatusBar::PanelText(int panel) const
{
    const QLabel* label = m_labels.value(panel);
    return label ? label->text() : QString();
}
