// TMessageEndpoint: an address under which programs of one user send each other blocks of data. It stands for
// a window that takes WM_COPYDATA.
#pragma once

#include "foundation/system/process_endpoint.h"

#include <memory>

struct TDataMessage
{
    quint32 sender = 0;
    quint32 word = 0;  // tells what the data are
    QByteArray data;
};

class TMessageEndpoint
{
public:
    explicit TMessageEndpoint(const QString& caption = {});  // by which others find it

    quint32 Address() const { return m_address; }  // never 0

    // Find and Send wait for the other side, and let messages through meanwhile: the receiver may send back
    // before it has finished.
    static quint32 Find(const QString& caption, std::chrono::milliseconds timeout);  // 0 when there is none
    // True when the receiver has dealt with the message in time.
    bool Send(quint32 target, quint32 word, const QByteArray& data, std::chrono::milliseconds timeout) const;

    std::function<void(const TDataMessage& message)> OnMessage;

private:
    const quint32 m_address;
    TProcessListener m_listener;
    std::unique_ptr<TProcessListener> m_captionListener;
};
