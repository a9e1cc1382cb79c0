/*
 * Sends one mail over SMTP with libcurl in a second thread, while the caller's thread asks for a
 * cancel and then turns curl's result into true, false or an exception. The constructor of
 * TDelivery composes the message and sets the options, so a wrong address or an unreadable file
 * fails before there is a connection. While Run works, the threads share the atomic m_isCancelled;
 * what the callbacks have collected is read after the future is ready.
 */
#include "exchange/mail_server.h"

#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QBuffer>
#include <QScopeGuard>
#include <QUrl>
#include <atomic>
#include <curl/curl.h>
#include <future>

using namespace std::chrono_literals;

namespace {

QUrl AddressOf(const TMailServer& server)
{
    // StrictMode leaves the host empty when the text isn't a valid one, which is what IsMailHost
    // tests. "smtps" encrypts from the start; "smtp" begins in the clear, and CURLOPT_USE_SSL
    // decides whether it must switch.
    QUrl url;
    url.setScheme(server.encryption == TMailEncryption::Tls ? QString("smtps") : QString("smtp"));
    url.setHost(server.host, QUrl::StrictMode);
    url.setPort(server.port);
    return url;
}

QString ReasonOf(CURLcode code)
{
    switch (code) {
    case CURLE_COULDNT_RESOLVE_HOST:
    case CURLE_COULDNT_CONNECT:
        return "!!Der E-Mail-Server %s ist nicht erreichbar.";
    case CURLE_OPERATION_TIMEDOUT:
        return "!!Der E-Mail-Server %s antwortet nicht.";
    case CURLE_LOGIN_DENIED:
        return "!!Der E-Mail-Server %s hat Benutzer oder Passwort abgelehnt.";
    case CURLE_PEER_FAILED_VERIFICATION:
        return "!!Das Zertifikat des E-Mail-Servers %s ist nicht vertrauenswürdig.";
    case CURLE_USE_SSL_FAILED:
    case CURLE_SSL_CONNECT_ERROR:
        return "!!Der E-Mail-Server %s bietet die gewählte Verschlüsselung nicht an.";
    default:
        return "!!Der E-Mail-Server %s hat die Nachricht nicht angenommen.";
    }
}

// TDelivery: sends one mail. Run blocks, and may be called in another thread.
class TDelivery
{
public:
    TDelivery(const TMail& mail, const TMailServer& server);

    CURLcode Run() { return curl_easy_perform(m_curl.get()); }
    void Cancel() { m_isCancelled = true; }
    // curl has fetched the whole message, and no answer with 4 or 5 has come. This holds after a
    // success as well, so the result of Run must be looked at first.
    bool IsLeftUnanswered() const { return m_message.atEnd() && m_refusal.isEmpty(); }  // after a failure
    QString Details() const;  // the server's own words, where it has refused something

private:
    // curl_easy_setopt is variadic and knows no parameter types: a number must already be a long
    // or a curl_off_t, as the option wants.
    template <typename TValue>
    void Set(CURLoption option, TValue value)
    {
        curl_easy_setopt(m_curl.get(), option, value);
    }
    // libcurl copies strings, so the temporary may go. It doesn't copy the list of recipients,
    // which m_recipients must keep alive during Run.
    void SetText(CURLoption option, const QString& text) { Set(option, text.toUtf8().constData()); }
    void SetServer(const TMailServer& server);

    static size_t Read(char* bytes, size_t size, size_t count, TDelivery* self);
    static size_t Hear(char* line, size_t size, size_t count, TDelivery* self);
    static int GoOn(TDelivery* self, curl_off_t, curl_off_t, curl_off_t, curl_off_t);

    QBuffer m_message;
    QByteArray m_refusal;
    std::array<char, CURL_ERROR_SIZE> m_error = {};
    std::atomic<bool> m_isCancelled = false;
    std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> m_recipients = {nullptr, curl_slist_free_all};
    // Members are destroyed from the last to the first: the handle goes while the buffers and the
    // list to which it points still exist.
    std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> m_curl = {curl_easy_init(), curl_easy_cleanup};
};

TDelivery::TDelivery(const TMail& mail, const TMailServer& server)
{
    if (!m_curl)
        throw std::bad_alloc();
    m_message.setData(ComposeMail(mail));
    m_message.open(QIODevice::ReadOnly);
    for (const QString& address : GetRecipients(mail))
        m_recipients.reset(curl_slist_append(m_recipients.release(), address.toLatin1().constData()));
    SetServer(server);
    SetText(CURLOPT_MAIL_FROM, WithAsciiDomain(mail.from));
    Set(CURLOPT_MAIL_RCPT, m_recipients.get());
    Set(CURLOPT_UPLOAD, 1L);
    Set(CURLOPT_INFILESIZE_LARGE, curl_off_t(m_message.size()));
    Set(CURLOPT_READFUNCTION, &Read);
    Set(CURLOPT_READDATA, this);
    Set(CURLOPT_HEADERFUNCTION, &Hear);
    Set(CURLOPT_HEADERDATA, this);
    Set(CURLOPT_XFERINFOFUNCTION, &GoOn);
    Set(CURLOPT_XFERINFODATA, this);
    // Without this, curl wouldn't call GoOn, and Cancel would have no effect.
    Set(CURLOPT_NOPROGRESS, 0L);
    // Run works in a second thread, where curl must not use signals for its timeouts.
    Set(CURLOPT_NOSIGNAL, 1L);
    Set(CURLOPT_ERRORBUFFER, m_error.data());
    Set(CURLOPT_FORBID_REUSE, 1L);  // so that saying goodbye is part of Run
}

void TDelivery::SetServer(const TMailServer& server)
{
    SetText(CURLOPT_URL, AddressOf(server).toString(QUrl::FullyEncoded));
    SetText(CURLOPT_PROXY, {});  // proxies that the environment names are for the web
    Set(CURLOPT_USE_SSL, long(server.encryption == TMailEncryption::None ? CURLUSESSL_NONE : CURLUSESSL_ALL));
    if (!server.trustedCertificates.isEmpty())
        SetText(CURLOPT_CAINFO, server.trustedCertificates);
    if (!server.user.isEmpty()) {
        SetText(CURLOPT_USERNAME, server.user);
        SetText(CURLOPT_PASSWORD, server.password);
    }
    // The patience is for connecting, for an answer and for a standstill, not for the whole: a big
    // attachment may take longer while at least a byte a second moves.
    for (const CURLoption wait :
         {CURLOPT_CONNECTTIMEOUT, CURLOPT_SERVER_RESPONSE_TIMEOUT, CURLOPT_LOW_SPEED_TIME})
        Set(wait, long(server.patience.count()));
    Set(CURLOPT_LOW_SPEED_LIMIT, 1L);
}

QString TDelivery::Details() const
{
    return QString::fromUtf8(m_refusal.isEmpty() ? QByteArray(m_error.data()) : m_refusal).simplified();
}

size_t TDelivery::Read(char* bytes, size_t size, size_t count, TDelivery* self)
{
    return size_t(self->m_message.read(bytes, qint64(size * count)));
}

size_t TDelivery::Hear(char* line, size_t size, size_t count, TDelivery* self)
{
    const QByteArray answer(line, qsizetype(size * count));
    // SMTP refuses with codes that begin with 4 or 5. The size is checked before adding, so the
    // last line may go past 300 bytes.
    if ((answer.startsWith('4') || answer.startsWith('5')) && self->m_refusal.size() < 300)
        self->m_refusal += answer;
    // A smaller number would make curl abort the transfer.
    return size * count;
}

int TDelivery::GoOn(TDelivery* self, curl_off_t, curl_off_t, curl_off_t, curl_off_t)
{
    // Anything but 0 makes curl stop with CURLE_ABORTED_BY_CALLBACK.
    return self->m_isCancelled;
}

}  // namespace

int GetUsualPort(TMailEncryption encryption)
{
    return encryption == TMailEncryption::None ? 25 : encryption == TMailEncryption::Tls ? 465 : 587;
}

bool IsMailHost(const QString& text) { return !AddressOf({text}).host().isEmpty(); }

bool SendMailByServer(const TMail& mail, const TMailServer& server, const std::function<bool()>& isCancelled)
{
    const auto failure = [&](CURLcode code) {
        return WideFormat(TranslateText(ReasonOf(code)), {server.host});
    };
    if (!IsMailHost(server.host))
        throw NqException(failure(CURLE_COULDNT_RESOLVE_HOST));

    TDelivery delivery(mail, server);
    std::future<CURLcode> running = std::async(std::launch::async, [&] { return delivery.Run(); });
    // When isCancelled throws, the order of these three objects matters: the guard cancels first,
    // then the future waits for the thread, then delivery is destroyed. Without the guard, that
    // wait could last as long as the sending.
    const auto stop = qScopeGuard([&] { delivery.Cancel(); });
    while (running.wait_for(20ms) != std::future_status::ready)
        if (isCancelled())
            delivery.Cancel();

    const CURLcode code = running.get();
    // This comes before the test for a cancel: once curl has read the last byte, even a cancelled
    // mail may arrive, and returning false would hide that.
    if (code != CURLE_OK && delivery.IsLeftUnanswered())
        throw TMailUnconfirmed(
            WideFormat(TranslateText("!!Es ist ungewiss, ob die E-Mail gesendet wurde.") + "\n\n" +
                           TranslateText("!!Der E-Mail-Server %s hat ihren Empfang nicht bestätigt. Bitte "
                                         "fragen Sie beim Empfänger nach, bevor Sie sie noch einmal senden."),
                       {server.host}));
    if (code != CURLE_OK && code != CURLE_ABORTED_BY_CALLBACK)
        throw NqException(failure(code) + "\n\n" + delivery.Details());
    return code == CURLE_OK;
}
