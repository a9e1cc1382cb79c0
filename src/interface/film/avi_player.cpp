/*
 * Shows a film's frames by a timer, with the sound running beside it. Play sets the range and the
 * number of passes, the timer calls ShowNextFrame, and each step only asks for a repaint;
 * paintEvent then reads and scales the current frame. Picture and sound are matched when a pass
 * begins, not at each frame. The audio reads from m_film, so playing has to stop before the film
 * is deleted.
 */
#include "interface/film/avi_player.h"

#include <QMouseEvent>
#include <QPainter>

TDCAVIPlay::TDCAVIPlay(QWidget* parent) : QWidget(parent)
{
    resize(sizeHint());
    m_frameTimer.setTimerType(Qt::PreciseTimer);
    connect(&m_frameTimer, &QTimer::timeout, this, &TDCAVIPlay::ShowNextFrame);
}

TDCAVIPlay::~TDCAVIPlay()
{
    // Close would otherwise emit OnStop and OnClose from an object that is being destroyed.
    const QSignalBlocker nobodyListens(this);
    Close();
}

void TDCAVIPlay::SetFileName(const QString& fileName)
{
    if (fileName == m_fileName)
        return;
    m_fileName = fileName;
    // Read before Close, which stops the player and clears the flag.
    const bool wasActive = m_isActive;
    Close();
    Open();
    update();
    if (wasActive)
        SetActive(true);
}

void TDCAVIPlay::Open()
{
    auto film = std::make_unique<TAviFile>();
    if (m_fileName.isEmpty() || IsOpen() || !film->Open(m_fileName))
        return;
    m_film = std::move(film);
    m_stopFrame = m_film->FrameCount() - 1;
    // ValidFrame needs m_film to be set; it brings a start frame from the file's header into the
    // range of the film.
    m_startFrame = m_currentFrame = ValidFrame(m_film->StartFrame());
    AdjustSize();
    update();
    emit OnOpen();
}

void TDCAVIPlay::Close()
{
    if (!IsOpen())
        return;
    Stop();
    m_film.reset();
    update();
    emit OnClose();
}

void TDCAVIPlay::Play(int from, int to, int count)
{
    Stop();
    if (!IsOpen())
        return;
    SetStartFrame(from);
    SetStopFrame(to);
    m_currentFrame = m_startFrame;
    m_repeatsLeft = count;
    m_isActive = true;
    emit OnStart();
    StartSound(m_currentFrame, m_stopFrame);
    m_frameTimer.start(m_film->FrameInterval());
    update();
}

void TDCAVIPlay::Stop()
{
    m_frameTimer.stop();
    if (!m_isActive)
        return;
    m_audio.Stop();
    // Cleared before the signal, so that a listener finds the player stopped.
    m_isActive = false;
    emit OnStop();
    update();
}

void TDCAVIPlay::SetActive(bool active)
{
    if (active == m_isActive)
        return;
    if (active)
        Play(m_startFrame, m_stopFrame, Repetitions);
    else
        Stop();
}

// After the last pass, the last frame stays.
void TDCAVIPlay::ShowNextFrame()
{
    // With a count of 2, the end of the first pass leaves 1 and starts over, and the end of the
    // second leaves 0 and stops. A count of 0 or less fails the test for m_repeatsLeft > 0 and
    // repeats without end.
    if (m_currentFrame < m_stopFrame) {
        ++m_currentFrame;
    } else if (m_repeatsLeft > 0 && --m_repeatsLeft == 0) {
        Stop();
    } else {
        m_currentFrame = m_startFrame;
        StartSound(m_startFrame, m_stopFrame);
    }
    update();
}

void TDCAVIPlay::StartSound(int from, int to)
{
    if (m_playSound && m_film->HasSound())
        m_audio.Play(*m_film, m_film->SampleAtFrame(from), m_film->SampleAtFrame(to));
}

int TDCAVIPlay::ValidFrame(int frame) const
{
    return IsOpen() ? std::clamp(frame, 0, m_film->FrameCount() - 1) : frame;
}

void TDCAVIPlay::SetAutoSize(bool autoSize)
{
    m_autoSize = autoSize;
    AdjustSize();
}

void TDCAVIPlay::SetCenter(bool center)
{
    m_center = center;
    update();
}

void TDCAVIPlay::SetStretch(bool stretch)
{
    m_stretch = stretch;
    update();
}

void TDCAVIPlay::SetTransparent(bool transparent)
{
    m_transparent = transparent;
    update();
}

void TDCAVIPlay::SetPlaySound(bool playSound)
{
    m_playSound = playSound;
    // Sound that is turned on during a pass joins in at the current frame.
    if (!playSound)
        m_audio.Stop();
    else if (m_isActive)
        StartSound(m_currentFrame, m_stopFrame);
}

void TDCAVIPlay::AdjustSize()
{
    if (m_autoSize && IsOpen())
        resize(m_film->FrameSize());
}

QRect TDCAVIPlay::CalcLayout() const
{
    if (m_stretch || !IsOpen())
        return rect();
    const QSize frame = m_film->FrameSize();
    // A frame larger than the window gets a negative corner and is cut on both sides: 160 pixels
    // in a width of 100 begin at -30.
    return m_center ? QRect({(width() - frame.width()) / 2, (height() - frame.height()) / 2}, frame)
                    : QRect({}, frame);
}

QImage TDCAVIPlay::PictureOf(const QSize& size)
{
    // This format has the alpha that the key colour needs to become transparent, and the four
    // bytes per pixel that QRgb stands for.
    QImage picture = m_film->ReadFrame(m_currentFrame).convertToFormat(QImage::Format_ARGB32);
    if (picture.isNull())
        return picture;
    picture = picture.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    if (!m_transparent)
        return picture;
    // Only pixels of exactly this colour vanish; those that the smooth scaling has blended into
    // another one stay.
    const QRgb key = picture.pixel(0, picture.height() - 1);
    for (int y = 0; y < picture.height(); ++y) {
        auto* line = reinterpret_cast<QRgb*>(picture.scanLine(y));
        std::replace(line, line + picture.width(), key, QRgb(0));
    }
    return picture;
}

void TDCAVIPlay::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    if (!m_transparent)
        painter.fillRect(rect(), palette().window());
    if (!IsOpen())
        return;
    const QRect place = CalcLayout();
    painter.drawImage(place.topLeft(), PictureOf(place.size()));
}

void TDCAVIPlay::mouseReleaseEvent(QMouseEvent* event)
{
    if (rect().contains(event->position().toPoint()))
        emit OnClick();
    // Lets the parent widget have the release as well.
    event->ignore();
}
