// Progress bars, and the dialog that shows the progress of long work and lets the user cancel it.
#pragma once

#include "interface/forms/form.h"

#include <QElapsedTimer>
#include <QProgressBar>
#include <algorithm>

class QLabel;
class QPushButton;
class QStackedWidget;
class TMessageText;

// TNqProgressBar: shows how many per cent are done; without a range that is 0.
class TNqProgressBar : public QProgressBar
{
    Q_OBJECT

public:
    int Step = 10;

    void SetMax(int maximum) { setMaximum(maximum); }
    void SetPosition(int position);  // as far as the range goes, and painted at once
    void StepIt() { SetPosition(value() + Step); }

    QString text() const override;

protected:
    void initStyleOption(QStyleOptionProgressBar* option) const override;
};

// TNqBiAutoProgress: shows that something is going on, when nobody knows how long it takes. A block runs
// through the bar in so many steps.
class TNqBiAutoProgress : public QProgressBar
{
    Q_OBJECT
    // TStyle paints the block as these say.
    Q_PROPERTY(int PercentFill READ GetPercentFill WRITE SetPercentFill)
    Q_PROPERTY(int Steps READ GetSteps WRITE SetSteps)
    Q_PROPERTY(int StepTime READ GetStepTime WRITE SetStepTime)

public:
    TNqBiAutoProgress();

    void SetEnableAnimation(bool enable);

    int GetPercentFill() const { return m_percentFill; }
    void SetPercentFill(int percent) { m_percentFill = std::clamp(percent, 1, 99); }  // the block's length
    int GetSteps() const { return m_steps; }
    void SetSteps(int steps) { m_steps = std::max(1, steps); }
    int GetStepTime() const { return m_stepTime; }
    void SetStepTime(int milliseconds) { m_stepTime = std::max(1, milliseconds); }
    void SetProgressColor(const QColor& color);  // of the block

private:
    int m_percentFill = 20;
    int m_steps = 40;
    int m_stepTime = 25;
};

struct TProgressOptions
{
    bool canBeCancelled = true;
    bool hasBar = true;
    bool isDelayed = true;  // shown after a second, so that short work shows nothing
};

// TNqFortDLG: while it shows, the user can do nothing else. It lives on being polled by the work, which
// deletes it at the end.
class TNqFortDLG : public TNqForm
{
    Q_OBJECT

public:
    TNqFortDLG();
    ~TNqFortDLG() override;

    void Start(const QString& title, const TProgressOptions& options = {});
    void SetMessage(const QString& text);
    void SetImage(const QPixmap& image);
    void SetProgressVisible(bool visible);
    void SetProgressMax(int maximum);  // 0: nobody knows how long it takes
    void SetProgressPosition(int position);

    bool CheckCancelled();  // lets messages through
    bool IsCancelled() { return CheckCancelled(); }

    bool MayKeepFocus() const override { return true; }

protected:
    void closeEvent(QCloseEvent* event) override;
    void hideEvent(QHideEvent* event) override;

private:
    void Cancel();
    void ShowNow();

    QLabel* m_title;
    QLabel* m_image;
    TMessageText* m_message;
    TNqProgressBar* m_bar;
    TNqBiAutoProgress* m_barWithoutEnd;
    QStackedWidget* m_bars;  // one of the two
    QPushButton* m_cancel;
    QElapsedTimer m_started;
    bool m_isDelayed = false;
    bool m_isCancelled = false;
    bool m_hasCursor = false;
};
