/*
 * Shows how a transfer proceeds, and passes on the wish to cancel it. ReportProgress measures the
 * speed and hands it to ShowProgress, which moves the bar at once but only keeps the texts; a
 * timer brings them into the labels through UpdateLabels. StartFile has to come before
 * SetFileName, because m_mode chooses the wording, and no texts are set while it is umNoDef.
 */
#include "updates/transfer_dialog.h"

#include "foundation/system/message_pump.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "interface/forms/progress.h"
#include "interface/forms/waiting.h"
#include "interface/style/looks.h"

#include <QCloseEvent>
#include <QFormLayout>
#include <QStackedWidget>

namespace {

constexpr int labelInterval = 500;  // milliseconds; quicker changes can't be read
constexpr int barRange = 1000;

// 2048 is "2.05 kB".
QString Amount(qint64 value, const QStringList& units)
{
    double scaled = double(value);
    int unit = 0;
    // Up to 1024 a value keeps its unit: 1500000 becomes 1500, is still above that, and ends as
    // "1.50 MB". MB is the last unit, however large the value.
    for (; scaled > 1024 && unit < 2; ++unit)
        scaled /= 1000;
    return WideFormat("%.2f %s", {scaled, units[unit]}, QLocale::c());
}

// Amount picks the entry by its number of divisions, 0 to 2, so each list needs three.
const QStringList byteUnits = {"Byte", "kB", "MB"};
const QStringList rateUnits = {"Byte/sec", "kB/sec", "MB/sec"};
const QStringList percentUnits = {"Prozent", "Prozent", "Prozent"};

}  // namespace

TNqInternetCopyDlg::TNqInternetCopyDlg(TArvForm& owner)
    : TArvForm(&owner),
      m_fileName(Named("LabelFileName", new QLabel)),
      m_bar(Named("ProgressCtrl", new TNqProgressBar)),
      m_barWithoutEnd(Named("Bar2", new TNqBiAutoProgress)),
      m_bars(new QStackedWidget),
      m_size(Named("SizeLabel", new QLabel)),
      m_rateCaption(Named("RateText", new QLabel("!!Geschwindigkeit:"))),
      m_rate(Named("RateLabel", new QLabel))
{
    auto* layout = new TDialogLayout(*this, "!!Download...");
    m_heading = &layout->Heading();
    m_bar->SetMax(barRange);
    m_bars->addWidget(m_bar);
    m_bars->addWidget(m_barWithoutEnd);
    m_fileName->setMinimumWidth(Scaled(400));
    auto* rows = new QFormLayout;
    rows->addRow("!!Datei:", m_fileName);
    rows->addRow("!!Fortschritt:", m_bars);
    rows->addRow(QString(), m_size);
    rows->addRow(m_rateCaption, m_rate);
    layout->Fields().addLayout(rows);
    QPushButton* cancel = layout->AddButton("!!Abbrechen", ModalCancel);
    cancel->setObjectName("btnCancel");
    KeepFromLateKeys(*cancel);
    // Cuts the button's connections to the dialog, so that a click takes the same way as closing
    // the window: through closeEvent, which leaves the dialog open.
    disconnect(cancel, nullptr, this, nullptr);
    connect(cancel, &QPushButton::clicked, this, &QWidget::close);
    connect(&m_update, &QTimer::timeout, this, &TNqInternetCopyDlg::UpdateLabels);
    m_update.start(labelInterval);
    // Also for transfers that report without StartFile: elapsed means nothing on a timer that was
    // never started.
    m_lastMeasure.start();
}

void TNqInternetCopyDlg::ShowNow()
{
    BecomeModalWindow();
    ShowAtOnce(*this);
}

void TNqInternetCopyDlg::StartFile(TConnectionConfigType mode)
{
    m_mode = mode;
    m_lastDone = m_rateNow = 0;
    m_lastMeasure.start();
    const QString caption = TranslateText(mode == umUpload ? QString("!!Upload...") : "!!Download...");
    SetCaption(caption);
    m_heading->setText(caption);
    m_rateCaption->setVisible(mode != umUpload);
    m_rate->setVisible(mode != umUpload);
}

void TNqInternetCopyDlg::SetFileName(const QString& address)
{
    if (m_mode == umNoDef)
        return;
    const QString name = LastPartOfUrl(address);
    // The server is what stands between "://" and the next slash. An address without "://" gives
    // none.
    const QString server =
        address.contains("://") ? address.section("://", 1).section(u'/', 0, 0) : QString();
    const QString way = m_mode == umUpload ? QString("!!wird gesendet an") : QString("!!wird geladen von");
    m_fileName->setText(name + u' ' + TranslateText(way) + u' ' + server);
}

void TNqInternetCopyDlg::ReportProgress(qint64 done, qint64 total)
{
    if (m_lastMeasure.elapsed() >= labelInterval) {  // between two reports, often nothing has arrived
        // 300000 bytes in 600 ms give 500000 per second. The divisor is at least labelInterval, so
        // never 0, and an amount that has fallen gives 0 instead of a negative speed.
        m_rateNow = std::max<qint64>(0, done - m_lastDone) * 1000 / m_lastMeasure.restart();
        m_lastDone = done;
    }
    ShowProgress(done, total, m_rateNow);
    // Lets a click on the cancel button be handled during the transfer, so OnCancelClick may run
    // within this call.
    LetMessagesThrough();
}

void TNqInternetCopyDlg::ShowProgress(qint64 done, qint64 total, qint64 rate)
{
    m_barWithoutEnd->SetEnableAnimation(total <= 0);
    m_bars->setCurrentWidget(total > 0 ? static_cast<QWidget*>(m_bar) : m_barWithoutEnd);
    // Multiplied first, as done / total alone would be 0 until the end: 3000000 of 12000000 gives
    // position 250 of 1000.
    if (total > 0)
        m_bar->SetPosition(int(done * barRange / total));
    if (m_mode == umNoDef)
        return;
    const QStringList& units = m_mode == umUpload ? percentUnits : byteUnits;
    m_rateLine = Amount(rate, rateUnits);  // hidden for uploads
    m_sizeLine = Amount(done, units);
    if (total > 0)
        m_sizeLine += u' ' + TranslateText("!!von") + u' ' + Amount(total, units);
    // The first amount shows at once; later ones wait for the timer.
    if (m_size->text().isEmpty())
        UpdateLabels();
}

void TNqInternetCopyDlg::UpdateLabels()
{
    m_rate->setText(m_rateLine);
    m_size->setText(m_sizeLine);
}

// Closing the dialog only cancels the transfer; the dialog is deleted when that has ended.
void TNqInternetCopyDlg::closeEvent(QCloseEvent* event)
{
    event->ignore();
    // A copy, so that the function outlasts its own call even if OnCancelClick is changed
    // meanwhile.
    if (const auto cancel = OnCancelClick)
        cancel();
}
