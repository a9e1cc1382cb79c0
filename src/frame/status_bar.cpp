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
    if (stretches)
        label->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    addPermanentWidget(label, stretches);
    m_labels += label;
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
