/*
 * Draws progress bars, also for work without a known end, and runs the window that shows during
 * such work. The work calls Start, sets message, maximum and position as it goes, and asks
 * CheckCancelled again and again: that call lets events through, brings up a delayed window and
 * returns what Cancel has noted. Nothing here interrupts the work. Deleting the dialog hides it
 * and gives the cursor back.
 */
#include "interface/forms/progress.h"

#include "foundation/system/message_pump.h"
#include "foundation/text/translation.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/message_text.h"
#include "interface/forms/waiting.h"
#include "interface/style/looks.h"

#include <QApplication>
#include <QBoxLayout>
#include <QCloseEvent>
#include <QLabel>
#include <QPushButton>
#include <QStackedWidget>
#include <QStyleOptionProgressBar>

void TNqProgressBar::SetPosition(int position)
{
    setValue(std::clamp(position, minimum(), std::max(minimum(), maximum())));
}

QString TNqProgressBar::text() const
{
    const double range = double(maximum()) - minimum();
    // A new or reset QProgressBar has a value one below its minimum: with 0 to 100 that is -1 %,
    // shown as 0. In double, the differences of a wide range can't overflow.
    const int percent = range > 0 ? qRound((double(value()) - minimum()) / range * 100) : 0;
    return QString("%1 %").arg(std::max(0, percent));
}

// Qt would show a bar without a range as one that runs on and on.
void TNqProgressBar::initStyleOption(QStyleOptionProgressBar* option) const
{
    QProgressBar::initStyleOption(option);
    if (option->maximum <= option->minimum) {
        option->maximum = option->minimum + 1;
        option->progress = option->minimum;
    }
}

TNqBiAutoProgress::TNqBiAutoProgress()
{
    setTextVisible(false);
    SetEnableAnimation(false);
}

void TNqBiAutoProgress::SetProgressColor(const QColor& color)
{
    QPalette colors = palette();
    colors.setColor(QPalette::Link, color);
    setPalette(colors);
}

// Qt shows the range 0 to 0 as busy; 0 to 1 is a plain bar that stands still.
void TNqBiAutoProgress::SetEnableAnimation(bool enable) { setRange(0, enable ? 0 : 1); }

TNqFortDLG::TNqFortDLG()
    : m_title(new QLabel),
      m_image(new QLabel),
      m_message(new TMessageText),
      m_bar(new TNqProgressBar),
      m_barWithoutEnd(new TNqBiAutoProgress),
      m_bars(new QStackedWidget),
      m_cancel(new QPushButton("!!Abbruch"))
{
    const int width = Scaled(440);
    SetTextKind(*m_title, TTextKind::Name);
    m_title->setWordWrap(true);
    m_title->setFixedWidth(width);
    m_title->setObjectName("LabelTitle");
    m_image->setContentsMargins(0, 0, Scaled(8), 0);
    m_image->hide();
    m_image->setObjectName("Image1");
    m_message->setFixedSize(width, 3 * fontMetrics().lineSpacing());  // the dialog keeps its size
    m_message->setObjectName("LabelText");
    m_bar->setObjectName("ProgressBar");
    m_barWithoutEnd->SetEnableAnimation(true);
    m_bars->addWidget(m_bar);
    m_bars->addWidget(m_barWithoutEnd);
    KeepFromLateKeys(*m_cancel);
    m_cancel->setObjectName("ButtonCancel");
    connect(m_cancel, &QPushButton::clicked, this, &TNqFortDLG::Cancel);

    auto* middle = new QHBoxLayout;
    middle->addWidget(m_image, 0, Qt::AlignTop);
    middle->addWidget(m_message);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(Scaled(24), Scaled(20), Scaled(24), Scaled(20));
    layout->addWidget(m_title);
    layout->addLayout(middle);
    layout->addWidget(m_bars);
    layout->addWidget(m_cancel, 0, Qt::AlignRight);
    layout->setSizeConstraint(QLayout::SetFixedSize);
}

TNqFortDLG::~TNqFortDLG()
{
    if (!isVisible())
        return;
    // Hidden here, while this is still a TNqFortDLG: from the destructor of a base class, the
    // hideEvent below would no longer be reached, and the override cursor would stay.
    hide();
    PaintUncoveredWindows();
}

void TNqFortDLG::Start(const QString& title, const TProgressOptions& options)
{
    m_started.start();
    m_isDelayed = options.isDelayed;
    m_isCancelled = false;
    SetCaption(GetMessageTitle());
    SetResultOfClosing(options.canBeCancelled ? ModalCancel : ModalNone);
    m_title->setText(TranslateText(title));
    m_message->hide();
    m_cancel->setVisible(options.canBeCancelled);
    m_cancel->setEnabled(true);
    m_bars->setVisible(options.hasBar);
    // The maximum goes first, because a position is cut to the range: 50, set while the maximum is
    // 0, becomes 0. Until the work gives a maximum, the bar without end is in front.
    SetProgressMax(0);
    SetProgressPosition(0);
    if (!options.isDelayed || isVisible())
        ShowNow();
}

void TNqFortDLG::SetMessage(const QString& text)
{
    m_message->setPlainText(TranslateText(text));
    m_message->show();
    // The work may not return to the event loop for long, so the text is laid out and painted
    // here.
    layout()->activate();
    m_message->repaint();
}

void TNqFortDLG::SetImage(const QPixmap& image)
{
    m_image->setPixmap(image);
    m_image->setVisible(!image.isNull());
}

void TNqFortDLG::SetProgressVisible(bool visible)
{
    m_bars->setVisible(visible);
    UpdateComponentTree(*this);
}

void TNqFortDLG::SetProgressMax(int maximum)
{
    m_bar->SetMax(maximum);
    m_bars->setCurrentWidget(maximum > 0 ? static_cast<QWidget*>(m_bar) : m_barWithoutEnd);
}

void TNqFortDLG::SetProgressPosition(int position) { m_bar->SetPosition(position); }

bool TNqFortDLG::CheckCancelled()
{
    // A delayed window appears only within a call: work that asks after 900 and 2500 ms shows it
    // at 2500.
    if (isVisible())
        LetMessagesThrough();
    else if (m_isDelayed && m_started.hasExpired(1000))
        ShowNow();
    return m_isCancelled;
}

void TNqFortDLG::ShowNow()
{
    BecomeModalWindow();
    // Override cursors form a stack. The flag keeps this dialog to one entry, also when Start is
    // called while it shows.
    if (!std::exchange(m_hasCursor, true))
        QApplication::setOverrideCursor(Qt::ArrowCursor);
    ShowAtOnce(*this);
}

void TNqFortDLG::Cancel()
{
    // Without a visible button, closing the window cancels nothing. After a cancel the button is
    // disabled but still visible, so closing again keeps the flag.
    m_isCancelled = m_cancel->isVisible();
    m_cancel->setEnabled(!m_isCancelled);
}

// The work goes on until it sees that it was cancelled.
void TNqFortDLG::closeEvent(QCloseEvent* event)
{
    Cancel();
    event->ignore();
}

void TNqFortDLG::hideEvent(QHideEvent* event)
{
    // A spontaneous event comes from the window system, as when the window is minimised: the
    // dialog is still in use then and keeps its cursor.
    if (!event->spontaneous() && std::exchange(m_hasCursor, false))
        QApplication::restoreOverrideCursor();
    TNqForm::hideEvent(event);
}
