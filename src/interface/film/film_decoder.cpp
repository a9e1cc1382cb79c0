/*
 * Hands pictures to a helper process and reads their pixels back through its standard streams.
 * Open starts the process and sends the format; each Decode then sends one picture and waits for
 * the answer.
 */
#include "interface/film/film_decoder.h"

#include "foundation/system/helper_programs.h"

std::unique_ptr<TFilmDecoder> TFilmDecoder::Open(const QByteArray& format, QSize size)
{
    std::unique_ptr<TFilmDecoder> decoder(new TFilmDecoder);
    decoder->m_size = size;
    QProcess& reader = decoder->m_reader;
    reader.setStandardErrorFile(QProcess::nullDevice());
    reader.start(FindHelperProgram("film_reader"), QStringList());
    decoder->Send(format);
    // A program that fails to start or ends early gives no byte, and so no decoder.
    return decoder->Receive(1) == "\1" ? std::move(decoder) : nullptr;
}

TFilmDecoder::~TFilmDecoder()
{
    // A QProcess should not be destroyed while its program runs, hence the wait.
    m_reader.kill();
    m_reader.waitForFinished();
}

QImage TFilmDecoder::Decode(const QByteArray& picture)
{
    if (picture.isEmpty())  // would not be answered
        return {};
    Send(picture);
    if (Receive(1) != "\1")
        return {};
    // Four bytes per pixel: 320 x 240 needs 307200.
    QImage decoded(m_size, QImage::Format_RGB32);
    const QByteArray pixels = Receive(decoded.sizeInBytes());
    if (pixels.size() < decoded.sizeInBytes())
        return {};
    std::ranges::copy(pixels, decoded.bits());
    return decoded;
}

void TFilmDecoder::Send(const QByteArray& message)
{
    const auto length = quint32(message.size());
    m_reader.write(reinterpret_cast<const char*>(&length), sizeof length);
    m_reader.write(message);
}

// The program ends by itself when a picture takes too long.
QByteArray TFilmDecoder::Receive(qint64 count)
{
    // An answer can come in parts; waiting also sends what is still to be written.
    while (m_reader.bytesAvailable() < count && m_reader.waitForReadyRead()) {
    }
    return m_reader.read(count);
}
