/*
 * Shows a picture, with an animation if one is configured, and holds the start in an event loop of
 * its own until the user or the timer lets it go on. SetReady and closeEvent each set a flag and
 * then end the loop; WaitUntilReady goes by the flags, so it doesn't matter whether they come
 * before or during the waiting.
 */
#include "viewer/start_screen.h"

#include "configuration/config.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/text/translation.h"
#include "interface/film/avi_player.h"
#include "interface/forms/form_building.h"
#include "interface/style/enter_key.h"
#include "interface/style/looks.h"
#include "viewer/configured_pictures.h"
#include "viewer/window_keys.h"

#include <QBoxLayout>
#include <QKeyEvent>
#include <QMovie>
#include <QTimer>
#include <QWindow>

TArvStartBild::TArvStartBild(TArvForm* owner) : TPictureForm(owner)
{
    setWindowFlag(Qt::WindowStaysOnTopHint);
    // A catalogue's own picture gets no bottom line. m_hint then stays null, and RefreshTexts puts
    // the hint into the tooltip.
    if (const QPixmap own = ReadPicture(GetConfig(), keys::StartPicture); !own.isNull()) {
        SetPicture(own);
    } else {
        SetBuiltInPicture();
        AddBottomLine();
    }
    StartAnimation();
    // One day is 86,400,000 milliseconds, well below the limit of 2,147,483,647. With zero or less
    // no timer is started and the screen waits for the user.
    constexpr int longestTime = 24 * 60 * 60;  // a timer counts milliseconds in 32 bits
    if (const int seconds = GetConfig().Read(keys::StartScreenSeconds); seconds > 0)
        QTimer::singleShot(std::chrono::seconds(std::min(seconds, longestTime)), this,
                           &TArvStartBild::SetReady);
}

void TArvStartBild::AddBottomLine()
{
    m_hint = new QLabel;
    m_hint->setObjectName("Label1");
    auto* version = new QLabel(GetFileVersion({}));
    SetTextKind(*version, TTextKind::Second);
    auto* line = new QHBoxLayout(this);
    line->setContentsMargins(margin, margin, margin, 28);
    line->addWidget(m_hint, 1, Qt::AlignBottom);
    line->addWidget(version, 0, Qt::AlignBottom);
}

void TArvStartBild::StartAnimation()
{
    const TArvConfig& config = GetConfig();
    const QString file = ToDiskPath(config.Read(keys::StartAnimation));
    const QPoint place(config.Read(keys::StartAnimationX), config.Read(keys::StartAnimationY));
    if (!SafeFileExists(file))
        return;
    // A file of another kind is passed over without a message.
    if (file.endsWith(".gif", Qt::CaseInsensitive)) {
        auto* animation = Named("GIFAnimator", new QLabel(this));
        auto* film = new QMovie(file, {}, animation);
        animation->setMovie(film);
        // Started before the size is asked for: the film knows its frame only after it has read
        // one.
        film->start();
        animation->setGeometry({place, film->frameRect().size()});
    } else if (file.endsWith(".avi", Qt::CaseInsensitive)) {
        auto* film = Named("AVIPlayer", new TDCAVIPlay(this));
        film->SetStretch(true);
        film->SetFileName(file);
        film->move(place);
        film->SetActive(true);
    }
}

void TArvStartBild::SetReady()
{
    m_isReady = true;
    RefreshTexts();
    // Paints at once. An ordinary update would wait for the event loop, and the work that follows
    // may not return to it soon.
    repaint();
    m_waiting.quit();
}

bool TArvStartBild::WaitUntilReady()
{
    // Ending a loop that isn't running has no effect on a later one, so without this test an
    // earlier click would be lost.
    if (!m_isReady && !m_isClosed) {
        activateWindow();  // for Enter
        m_waiting.exec();
    }
    // Closing wins, even if the screen was ready before.
    return m_isReady && !m_isClosed;
}

void TArvStartBild::RefreshTexts()
{
    const QString hint = m_isReady ? TranslateText("!!Katalog wird geladen...")
                                   : TranslateText("!!weiter mit Mausklick oder Eingabe");
    if (m_hint)
        m_hint->setText(hint);
    else
        setToolTip(hint);
}

// While a modal window is open, the start screen doesn't stay on top: it must not cover a message or the
// question for a password.
bool TArvStartBild::event(QEvent* event)
{
    const bool isBlocked = event->type() == QEvent::WindowBlocked;
    // The flag is changed on the native window, which doesn't exist before the first showing.
    // Changing it on the widget would hide the screen.
    if (windowHandle() && (isBlocked || event->type() == QEvent::WindowUnblocked))
        windowHandle()->setFlag(Qt::WindowStaysOnTopHint, !isBlocked);
    return TPictureForm::event(event);
}

void TArvStartBild::closeEvent(QCloseEvent* event)
{
    m_isClosed = true;
    // Otherwise WaitUntilReady would go on waiting for a window that is gone.
    m_waiting.quit();
    TPictureForm::closeEvent(event);
}

void TArvStartBild::keyPressEvent(QKeyEvent* event)
{
    if (IsEnter(event->key()))
        SetReady();
    else
        TPictureForm::keyPressEvent(event);
}
