// TMainStatusBar: the clock, the text of the current page, the progress and the interface language.
#pragma once

#include "frame/status_bar.h"

class QToolButton;
class TNqBiAutoProgress;
class TNqProgressBar;

class TMainStatusBar : public TStatusBar
{
    Q_OBJECT

public:
    enum TPanel
    {
        TimePanel,
        DatePanel,
        SparePanel,
        TextPanel,
    };

    TMainStatusBar();

    void ShowLanguage(const QString& code, const QIcon& flag);
    void ShowProgress(bool isBusy);
    void ShowProgressPosition(int position, int maximum);

signals:
    void LanguageClicked();

private:
    QWidget* MakeProgress();
    QToolButton* MakeLanguageButton();
    void ShowClock();

    TNqBiAutoProgress* m_busySign;
    TNqProgressBar* m_progressBar;
    QToolButton* m_languageButton;
};
