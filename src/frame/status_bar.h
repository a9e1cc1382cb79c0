// TStatusBar: a status bar of numbered panels, each with a text or a control.
#pragma once

#include <QStatusBar>

class QLabel;

class TStatusBar : public QStatusBar
{
    Q_OBJECT

public:
    TStatusBar();

    // Panels are numbered in the order in which they are added. A stretching one takes the room that is left
    // and never widens the window: a longer text has two lines, and a hint. The others are as wide as what
    // they hold.
    void AddTextPanel(Qt::Alignment alignment = Qt::AlignLeft, bool stretches = false);
    void AddControlPanel(QWidget* control);

    bool HasPanel(int panel) const { return panel >= 0 && panel < m_labels.size(); }
    int FirstTextPanel() const;  // -1 when each holds a control
    void SetPanelText(int panel, const QString& text, bool isHtml = false);
    QString PanelText(int panel) const;

private:
    QList<QLabel*> m_labels;  // none where a control stands
    class TStretchingText* m_stretching = nullptr;
};
