// TSvgPainterProcess: one running svg_painter, the program in which librsvg does the work of TSvgPicture.
#pragma once

#include "pictures/svg/svg_painter_messages.h"

#include <QByteArray>
#include <chrono>
#include <memory>
#include <optional>

// Not a QProcess, which belongs to one thread. Any thread may use this, one at a time.
class TSvgPainterProcess
{
public:
    // These give a running process that holds no drawing. An NqException when it cannot be started.
    static std::unique_ptr<TSvgPainterProcess> Start();
    static std::unique_ptr<TSvgPainterProcess> Take();  // may have held other drawings
    // Keeps the process for the next drawing, which then need not wait for libraries and fonts.
    static void GiveBack(std::unique_ptr<TSvgPainterProcess> process);

    ~TSvgPainterProcess();
    Q_DISABLE_COPY_MOVE(TSvgPainterProcess)

    bool HasEnded() const;  // the user, or a system short of memory, may end it at any time

    // None, or false, when the process has ended: it has crashed, or run out of memory or of the time.
    std::optional<TSvgAnswer> Ask(const TSvgRequest& request, const QByteArray& bytes,
                                  std::chrono::milliseconds time);
    bool Receive(void* bytes, qint64 count) { return ReceiveBytes(m_socket, bytes, count); }
    bool ReadPixels(uchar* pixels, qint64 byteCount);  // of what was painted last

private:
    TSvgPainterProcess();

    bool Send(TSvgRequest request, const QByteArray& bytes, std::chrono::milliseconds time);

    pid_t m_id = 0;
    int m_socket = -1;
    int m_pixelFile = -1;
};
