// TNqInternetCopyDlg: shows how far a transfer is, and lets the user cancel it.
#pragma once

#include "exchange/web_copy.h"
#include "frame/arv_form.h"

#include <QElapsedTimer>
#include <QTimer>

class QStackedWidget;
class TNqBiAutoProgress;
class TNqProgressBar;

class TNqInternetCopyDlg : public TArvForm
{
    Q_OBJECT

public:
    explicit TNqInternetCopyDlg(TArvForm& owner);

    std::function<void()> OnCancelClick;

    void ShowNow();  // above the window that waits for it

    // Not called for copies between folders, which show only the bar
    void StartFile(TConnectionConfigType mode);
    void SetFileName(const QString& address);
    // Computes the speed, and lets messages through.
    void ReportProgress(qint64 done, qint64 total);
    using TArvForm::ShowProgress;
    // Done and total are bytes, or per cent for uploads; the rate is bytes per second.
    void ShowProgress(qint64 done, qint64 total, qint64 rate);

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    void UpdateLabels();

    TConnectionConfigType m_mode = umNoDef;
    qint64 m_lastDone = 0;  // the amount at the last measurement of the speed
    QElapsedTimer m_lastMeasure;
    qint64 m_rateNow = 0;
    QString m_rateLine;
    QString m_sizeLine;

    QLabel* m_heading = nullptr;
    QLabel* m_fileName;
    TNqProgressBar* m_bar;
    TNqBiAutoProgress* m_barWithoutEnd;
    QStackedWidget* m_bars;
    QLabel* m_size;
    QLabel* m_rateCaption;
    QLabel* m_rate;
    QTimer m_update;
};
