/*
 * Fills the status bar with text panels, a progress area and a language button, and keeps the
 * clock running. The busy sign and the progress bar share one area: both start hidden, and showing
 * one hides the other. Callers switch between them through ShowProgress and ShowProgressPosition.
 */
#include "viewer/main_status_bar.h"

#include "interface/forms/form_building.h"
#include "interface/forms/progress.h"
#include "interface/style/looks.h"

#include <QBoxLayout>
#include <QDateTime>
#include <QTimer>
#include <QToolButton>

TMainStatusBar::TMainStatusBar()
    : m_busySign(new TNqBiAutoProgress),
      m_progressBar(new TNqProgressBar),
      m_languageButton(MakeLanguageButton())
{
    // The panels are addressed by their TPanel number, so they must be added in the order of the
    // enum: 0 to 2 here, then 3 for the text.
    for (int panel = TimePanel; panel < TextPanel; ++panel)
        AddTextPanel();
    AddTextPanel(Qt::AlignHCenter, true);
    AddControlPanel(MakeProgress());
    AddControlPanel(m_languageButton);

    auto* clock = new QTimer(this);
    clock->callOnTimeout(this, &TMainStatusBar::ShowClock);
    // A coarse timer may be some percent off, and the seconds would visibly jump.
    clock->setTimerType(Qt::PreciseTimer);
    clock->start(1000);
    ShowClock();
}

QWidget* TMainStatusBar::MakeProgress()
{
    auto* progress = new QWidget;  // as wide as the clock, so that the text stands in the middle
    progress->setFixedWidth(Scaled(120));
    m_progressBar->setTextVisible(false);
    auto* bars = MakeTightLayout<QHBoxLayout>(progress, styleSpacing);
    for (QWidget* bar : QList<QWidget*>{m_busySign, m_progressBar}) {
        bars->addWidget(bar);
        bar->hide();
    }
    return progress;
}

QToolButton* TMainStatusBar::MakeLanguageButton()
{
    auto* button = Named("Flag", new QToolButton);
    button->setAutoRaise(true);
    button->setFocusPolicy(Qt::NoFocus);  // the keyboard has the menu
    button->setToolTip("!!Sprache...");
    button->setIconSize({Scaled(24), Scaled(15)});
    button->setFixedSize(Scaled(40), Scaled(24));
    connect(button, &QToolButton::clicked, this, &TMainStatusBar::LanguageClicked);
    return button;
}

void TMainStatusBar::ShowClock()
{
    const QDateTime now = QDateTime::currentDateTime();
    SetPanelText(TimePanel, now.toString("hh:mm:ss"));
    SetPanelText(DatePanel, now.toString("yyyy-MM-dd"));
}

void TMainStatusBar::ShowLanguage(const QString& code, const QIcon& flag)
{
    // A tool button that shows icons only falls back to its text when the icon is null, so without
    // a flag the code appears.
    m_languageButton->setIcon(flag);
    m_languageButton->setText(code);
}

void TMainStatusBar::ShowProgress(bool isBusy)
{
    // Ending the busy state leaves the progress bar as it is; ShowProgressPosition relies on this.
    if (isBusy)
        m_progressBar->hide();
    m_busySign->setVisible(isBusy);
    m_busySign->SetEnableAnimation(isBusy);
}

void TMainStatusBar::ShowProgressPosition(int position, int maximum)
{
    m_progressBar->setVisible(maximum > 0);
    // A maximum of 0 ends the progress and leaves the busy sign alone. With position 3 of 10, the
    // bar shows and the busy sign goes.
    if (maximum <= 0)
        return;
    ShowProgress(false);
    m_progressBar->SetMax(maximum);
    m_progressBar->SetPosition(position);
}
