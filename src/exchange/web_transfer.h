// TWebTransfer: one request to a web or FTP server, which runs step by step in the caller's thread.
#pragma once

#include <QFile>
#include <array>
#include <curl/curl.h>
#include <exception>
#include <functional>
#include <memory>

constexpr int reportInterval = 40;  // milliseconds
// The maximum is 0 while the size is unknown; an upload is told in per cent. False stops the transfer.
using TTransferReport = std::function<bool(qint64 position, qint64 maximum)>;

class TWebTransfer
{
public:
    TWebTransfer(const QString& address, const char* protocols);

    template <typename TValue>
    void Set(CURLoption option, TValue value)
    {
        curl_easy_setopt(m_curl.get(), option, value);
    }
    void SetText(CURLoption option, const QString& text) { Set(option, text.toUtf8().constData()); }
    void SetLogin(const QString& user, const QString& password);
    void SetProxy(const QString& host, int port);
    void TrustAnyServer();
    void Receive(const std::function<void(QByteArrayView bytes)>& receive) { m_receive = receive; }
    void Send(QFile& file);
    void SendAsForm(const QString& fileName);

    CURLcode Run(const TTransferReport& report);
    template <typename TValue>
    TValue Info(CURLINFO info) const
    {
        TValue value = {};
        curl_easy_getinfo(m_curl.get(), info, &value);
        return value;
    }
    QString NewAddress() const;  // that the server refers to, without a login
    bool FollowToNewAddress();   // false when that isn't safe, or there is none
    QString Error() const;       // in the words of the network library
    QString Explain(CURLcode code) const;
    const QString& Reason() const { return m_reason; }  // the server's words beside its status
    const QString& Address() const { return m_address; }
    const QString& Proxy() const { return m_proxy; }

private:
    static size_t Write(char* bytes, size_t size, size_t count, TWebTransfer* self);
    static size_t Read(char* bytes, size_t size, size_t count, QFile* file);
    static size_t Hear(char* line, size_t size, size_t count, TWebTransfer* self);

    QString m_address;
    QString m_proxy;
    QString m_reason;
    std::array<char, CURL_ERROR_SIZE> m_error = {};
    std::function<void(QByteArrayView bytes)> m_receive;
    std::exception_ptr m_failure;  // of the receiver
    bool m_isUpload = false;
    int m_moves = 0;
    std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> m_curl = {curl_easy_init(), curl_easy_cleanup};
    // A proxy that keeps copies asks the server first whether they are still the same.
    std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> m_fields = {
        curl_slist_append(nullptr, "Cache-Control: max-age=0"), curl_slist_free_all};
    std::unique_ptr<curl_mime, decltype(&curl_mime_free)> m_form = {nullptr, curl_mime_free};
};
