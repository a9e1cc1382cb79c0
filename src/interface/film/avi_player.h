// TDCAVIPlay: plays an AVI file within a window. What is below shows through where its pictures have the
// colour of their lower left corner.
#pragma once

#include "interface/film/audio_play.h"

#include <QTimer>
#include <QWidget>

class TDCAVIPlay : public QWidget
{
    Q_OBJECT

public:
    explicit TDCAVIPlay(QWidget* parent = nullptr);
    ~TDCAVIPlay() override;

    // A file that can't be shown leaves the player closed, without a message. Opening sets the range of
    // frames to all of the film.
    void SetFileName(const QString& fileName);
    const QString& FileName() const { return m_fileName; }
    void Open();
    void Close();
    bool IsOpen() const { return m_film != nullptr; }

    void Play(int from, int to, int count);  // so many times; without end when the count is not above 0
    void Stop();
    void SetActive(bool active);
    bool Active() const { return m_isActive; }
    int CurrentFrame() const { return m_currentFrame; }

    void SetStartFrame(int frame) { m_startFrame = ValidFrame(frame); }
    int StartFrame() const { return m_startFrame; }
    void SetStopFrame(int frame) { m_stopFrame = ValidFrame(frame); }
    int StopFrame() const { return m_stopFrame; }
    int Repetitions = 0;  // counts from the next start on

    void SetAutoSize(bool autoSize);  // the window takes the size of the frames
    void SetCenter(bool center);
    void SetStretch(bool stretch);
    void SetTransparent(bool transparent);
    void SetPlaySound(bool playSound);
    bool AutoSize() const { return m_autoSize; }
    bool Center() const { return m_center; }
    bool Stretch() const { return m_stretch; }
    bool Transparent() const { return m_transparent; }
    bool PlaySound() const { return m_playSound; }

    TAudioPlay& Audio() { return m_audio; }
    QSize sizeHint() const override { return {100, 50}; }

signals:
    void OnOpen();
    void OnClose();
    void OnStart();
    void OnStop();
    void OnClick();

protected:
    void paintEvent(QPaintEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;

private:
    int ValidFrame(int frame) const;
    void AdjustSize();
    QRect CalcLayout() const;
    QImage PictureOf(const QSize& size);
    void ShowNextFrame();
    void StartSound(int from, int to);

    QString m_fileName;
    std::unique_ptr<TAviFile> m_film;
    TAudioPlay m_audio;  // reads from the film
    QTimer m_frameTimer;
    bool m_isActive = false;
    int m_startFrame = 1;
    int m_stopFrame = 0;
    int m_currentFrame = 0;
    int m_repeatsLeft = 0;
    bool m_autoSize = true;
    bool m_center = true;
    bool m_stretch = false;
    bool m_transparent = true;
    bool m_playSound = true;
};
