// TFilmDecoder: one running film_reader, the program that decodes the pictures of films.
#pragma once

#include <QImage>
#include <QProcess>
#include <memory>

// Each message to the program has its length before it, in four bytes: first the stream's format, then the
// pictures in their order; an empty one begins anew, and is not answered. An answer is one byte, 1 for
// success, and after a picture its pixels.
class TFilmDecoder
{
public:
    // None when no decoder knows the format.
    static std::unique_ptr<TFilmDecoder> Open(const QByteArray& format, QSize size);

    ~TFilmDecoder();
    Q_DISABLE_COPY_MOVE(TFilmDecoder)

    QImage Decode(const QByteArray& picture);  // a null image when it fails
    void BeginAnew() { Send({}); }

private:
    TFilmDecoder() = default;

    void Send(const QByteArray& message);
    QByteArray Receive(qint64 count);  // fewer bytes when the program has ended

    QProcess m_reader;
    QSize m_size;
};
