#include "exchange/web_transfer.h"

#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QElapsedTimer>
#include <QScopeGuard>
#include <QUrl>
#include <algorithm>

namespace {

constexpr long patience = 180;  // seconds, with a server that says nothing
constexpr long patienceToConnect = 30;
constexpr int maximumMoves = 5;  // of one file

qint64 PercentOf(qint64 done, qint64 total)
{
    return total > 0 ? qRound64(100.0 * double(done) / double(total)) : 0;
}

}  // namespace

TWebTransfer::TWebTransfer(const QString& address, const char* protocols) : m_address(address)
{
    if (!m_curl)
        throw std::bad_alloc();
    SetText(CURLOPT_URL, address);
    Set(CURLOPT_PROTOCOLS_STR, protocols);
    // Some servers refuse a program without a name.
    SetText(CURLOPT_USERAGENT, "Orvane/" + GetFileVersion({}));
    SetText(CURLOPT_PROXY, {});  // only the proxy of the settings counts
    Set(CURLOPT_HTTPHEADER, m_fields.get());
    Set(CURLOPT_NOSIGNAL, 1L);
    Set(CURLOPT_ERRORBUFFER, m_error.data());
    Set(CURLOPT_BUFFERSIZE, 512L * 1024);
    Set(CURLOPT_WRITEFUNCTION, &Write);
    Set(CURLOPT_WRITEDATA, this);
    Set(CURLOPT_HEADERFUNCTION, &Hear);
    Set(CURLOPT_HEADERDATA, this);
    Set(CURLOPT_LOW_SPEED_LIMIT, 1L);
    Set(CURLOPT_CONNECTTIMEOUT, patienceToConnect);
    for (const CURLoption wait : {CURLOPT_SERVER_RESPONSE_TIMEOUT, CURLOPT_LOW_SPEED_TIME})
        Set(wait, patience);
}

void TWebTransfer::SetLogin(const QString& user, const QString& password)
{
    if (user.isEmpty() && password.isEmpty())
        return;
    SetText(CURLOPT_USERNAME, user);
    SetText(CURLOPT_PASSWORD, password);
}

void TWebTransfer::SetProxy(const QString& host, int port)
{
    m_proxy = QString("http://%1:%2").arg(host).arg(port);
    SetText(CURLOPT_PROXY, m_proxy);
}

void TWebTransfer::TrustAnyServer()
{
    Set(CURLOPT_SSL_VERIFYPEER, 0L);
    Set(CURLOPT_SSL_VERIFYHOST, 0L);
}

void TWebTransfer::Send(QFile& file)
{
    m_isUpload = true;
    Set(CURLOPT_UPLOAD, 1L);
    Set(CURLOPT_INFILESIZE_LARGE, curl_off_t(file.size()));
    Set(CURLOPT_READFUNCTION, &Read);
    Set(CURLOPT_READDATA, &file);
}

void TWebTransfer::SendAsForm(const QString& fileName)
{
    m_isUpload = true;
    m_form.reset(curl_mime_init(m_curl.get()));
    curl_mimepart* part = curl_mime_addpart(m_form.get());
    curl_mime_name(part, "UploadFile");
    curl_mime_filedata(part, QFile::encodeName(ToDiskPath(fileName)).constData());
    Set(CURLOPT_MIMEPOST, m_form.get());
}

size_t TWebTransfer::Write(char* bytes, size_t size, size_t count, TWebTransfer* self)
{
    // The page that comes with an error is not the file.
    const bool isWeb = self->m_address.startsWith("http", Qt::CaseInsensitive);
    if (!self->m_receive || (isWeb && self->Info<long>(CURLINFO_RESPONSE_CODE) != 200))
        return size * count;
    try {
        self->m_receive({bytes, qsizetype(size * count)});
        return size * count;
    } catch (...) {
        self->m_failure = std::current_exception();
        return 0;
    }
}

size_t TWebTransfer::Read(char* bytes, size_t size, size_t count, QFile* file)
{
    const qint64 length = file->read(bytes, qint64(size * count));
    return length < 0 ? size_t(CURL_READFUNC_ABORT) : size_t(length);
}

size_t TWebTransfer::Hear(char* line, size_t size, size_t count, TWebTransfer* self)
{
    const QByteArray header(line, qsizetype(size * count));
    if (header.startsWith("HTTP/"))
        self->m_reason = QString::fromUtf8(header).simplified().section(u' ', 2);
    return size * count;
}

QString TWebTransfer::NewAddress() const
{
    const auto* address = Info<const char*>(CURLINFO_REDIRECT_URL);
    return QUrl(QString::fromUtf8(address)).toString(QUrl::RemoveUserInfo | QUrl::FullyEncoded);
}

// Another server doesn't get the login and the cookies.
bool TWebTransfer::FollowToNewAddress()
{
    const QUrl target(NewAddress());
    const QUrl source(m_address);
    const bool isSameHost = target.host() == source.host();
    const bool isSafe = target.scheme() == "https" || (isSameHost && target.scheme() == source.scheme());
    if (!isSafe || m_isUpload || ++m_moves > maximumMoves)
        return false;
    if (!isSameHost)
        for (const CURLoption secret : {CURLOPT_USERNAME, CURLOPT_PASSWORD, CURLOPT_COOKIE})
            Set(secret, static_cast<const char*>(nullptr));
    m_address = target.toString(QUrl::FullyEncoded);
    SetText(CURLOPT_URL, m_address);
    return true;
}

QString TWebTransfer::Error() const { return QString::fromUtf8(m_error.data()).simplified(); }

// The proxy of the office doesn't answer at home, and says nothing about the server.
QString TWebTransfer::Explain(CURLcode code) const
{
    const bool isOfProxy = !m_proxy.isEmpty() && Info<curl_off_t>(CURLINFO_CONNECT_TIME_T) == 0;
    const auto sentence = [&]() -> QString {
        if (isOfProxy)
            return "!!Der Proxyserver %s ist nicht erreichbar. Bitte prüfen Sie die Proxyeinstellungen.";
        switch (code) {
        case CURLE_COULDNT_RESOLVE_PROXY:
        case CURLE_COULDNT_RESOLVE_HOST:
        case CURLE_COULDNT_CONNECT:
            return "!!Der Server %s ist nicht erreichbar.";
        case CURLE_OPERATION_TIMEDOUT:
            return "!!Der Server %s antwortet nicht.";
        case CURLE_PEER_FAILED_VERIFICATION:
            return "!!Das Zertifikat des Servers %s ist nicht vertrauenswürdig.";
        default:
            return "!!Die Übertragung ist fehlgeschlagen. Server: %s";
        }
    };
    const QString host = QUrl(isOfProxy ? m_proxy : m_address).host();
    return WideFormat(TranslateText(sentence()), {host}) + "\r\n(" + Error() + u')';
}

CURLcode TWebTransfer::Run(const TTransferReport& report)
{
    const std::unique_ptr<CURLM, decltype(&curl_multi_cleanup)> run(curl_multi_init(), curl_multi_cleanup);
    curl_multi_add_handle(run.get(), m_curl.get());
    const auto end = qScopeGuard([&] { curl_multi_remove_handle(run.get(), m_curl.get()); });
    QElapsedTimer sinceReport;
    sinceReport.start();
    for (int running = 1; running > 0;) {
        if (curl_multi_perform(run.get(), &running) != CURLM_OK)
            return CURLE_FAILED_INIT;
        if (running > 0)
            curl_multi_poll(run.get(), nullptr, 0, reportInterval, nullptr);
        if (running > 0 && sinceReport.elapsed() < reportInterval)
            continue;
        sinceReport.restart();
        const auto done = Info<curl_off_t>(m_isUpload ? CURLINFO_SIZE_UPLOAD_T : CURLINFO_SIZE_DOWNLOAD_T);
        const auto total = Info<curl_off_t>(m_isUpload ? CURLINFO_CONTENT_LENGTH_UPLOAD_T
                                                       : CURLINFO_CONTENT_LENGTH_DOWNLOAD_T);
        if (!(m_isUpload ? report(PercentOf(done, total), 100) : report(done, std::max<qint64>(total, 0))))
            return CURLE_ABORTED_BY_CALLBACK;
    }
    if (m_failure)
        std::rethrow_exception(m_failure);
    int waiting = 0;
    const CURLMsg* message = curl_multi_info_read(run.get(), &waiting);
    return message ? message->data.result : CURLE_FAILED_INIT;
}
