#include "exchange/web_copy.h"

#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QCryptographicHash>
#include <QElapsedTimer>
#include <QScopeGuard>
#include <QSslCertificate>
#include <QSslKey>
#include <QUrl>
#include <algorithm>
#include <curl/curl.h>

namespace {

constexpr long patience = 180;  // seconds, with a server that says nothing
constexpr long patienceToConnect = 30;
constexpr int reportInterval = 40;  // milliseconds
constexpr int maximumMoves = 5;     // of one file

bool HasControlCharacter(const QString& text)
{
    return std::ranges::any_of(text, [](QChar c) { return c.category() == QChar::Other_Control; });
}

qint64 PercentOf(qint64 done, qint64 total)
{
    return total > 0 ? qRound64(100.0 * double(done) / double(total)) : 0;
}

QString EncodeSegments(const QString& path)
{
    QStringList segments;
    for (const QString& segment : BackslashesToSlashes(path).split(u'/', Qt::SkipEmptyParts))
        segments += QString::fromLatin1(QUrl::toPercentEncoding(segment));
    return segments.join(u'/');
}

// In an address, the folder is relative to that of the login, unless it begins with an escaped "/".
QString AddressOfFtpFile(const TNqWebCopyItem& item, const QString& name)
{
    const bool isAbsolute = BackslashesToSlashes(item.FTPFolder).startsWith(u'/');
    QString folder = EncodeSegments(item.FTPFolder);
    if (isAbsolute)
        folder.prepend("%2F");
    return QString("ftp://%1:%2/%3")
               .arg(item.FTPHost)
               .arg(item.FTPPort)
               .arg(folder.isEmpty() ? folder : folder + u'/') +
           EncodeSegments(name);
}

QString TargetNameOf(const TNqWebCopyItem& item)
{
    const QString name = item.TargetFilename.isEmpty() ? LastPartOfUrl(item.URL) : item.TargetFilename;
    if (!IsPlainFileName(name))
        throw NqException(WideFormat(TranslateText("!!Der Dateiname %s ist nicht zulässig."), {name}));
    return name;
}

QString LocalFile(const TNqWebCopyItem& item, const QString& name)
{
    return ExcludeTrailingSlash(item.TargetDir) + u'/' + name;
}

QStringList PartsOfName(const QString& distinguishedName)
{
    QStringList parts = distinguishedName.split(u',');
    for (QString& part : parts)
        part = part.trimmed();
    return parts;
}

}  // namespace

void TNqWebCookies::Add(const QString& name, const QString& value)
{
    const auto old = std::ranges::find(m_cookies, name, &TNqWebCookie::Name);
    if (old != m_cookies.end())
        old->Value = value;
    else
        m_cookies.push_back({name, value});
}

const TNqWebCookie* TNqWebCookies::GetItem(int index) const
{
    return index >= 0 && index < Count() ? &m_cookies[size_t(index)] : nullptr;
}

const TNqWebCookie* TNqWebCookies::Find(const QString& name) const
{
    const auto cookie = std::ranges::find(m_cookies, name, &TNqWebCookie::Name);
    return cookie != m_cookies.end() ? &*cookie : nullptr;
}

bool IsPlainFileName(const QString& name)
{
    return !name.isEmpty() && name != "." && name != ".." && !name.contains(u'/') && !name.contains(u'\\') &&
           !HasControlCharacter(name);
}

QString LastPartOfUrl(const QString& url) { return BackslashesToSlashes(url).section(u'/', -1); }

// TTransfer: one request, which runs step by step in the caller's thread.
class TNqWebCopy::TTransfer
{
public:
    TTransfer(const QString& address, const char* protocols);

    template <typename TValue>
    void Set(CURLoption option, TValue value)
    {
        curl_easy_setopt(m_curl.get(), option, value);
    }
    void SetText(CURLoption option, const QString& text) { Set(option, text.toUtf8().constData()); }
    void SetLogin(const QString& user, const QString& password);
    void SetProxy(const QString& host, int port);
    void SetCookies(const TNqWebCookies& cookies);
    void TrustAnyServer();
    void Receive(const std::function<void(QByteArrayView bytes)>& receive) { m_receive = receive; }
    void Send(QFile& file);
    void SendAsForm(const QString& fileName);

    CURLcode Run(TNqWebCopy& copy);  // which gets the progress and may stop the transfer
    CURLcode RunFtp(TNqWebCopy& copy);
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
    static size_t Write(char* bytes, size_t size, size_t count, TTransfer* self);
    static size_t Read(char* bytes, size_t size, size_t count, QFile* file);
    static size_t Hear(char* line, size_t size, size_t count, TTransfer* self);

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

TNqWebCopy::TTransfer::TTransfer(const QString& address, const char* protocols) : m_address(address)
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

void TNqWebCopy::TTransfer::SetLogin(const QString& user, const QString& password)
{
    if (user.isEmpty() && password.isEmpty())
        return;
    SetText(CURLOPT_USERNAME, user);
    SetText(CURLOPT_PASSWORD, password);
}

void TNqWebCopy::TTransfer::SetProxy(const QString& host, int port)
{
    m_proxy = QString("http://%1:%2").arg(host).arg(port);
    SetText(CURLOPT_PROXY, m_proxy);
}

void TNqWebCopy::TTransfer::SetCookies(const TNqWebCookies& cookies)
{
    QStringList texts;
    for (int i = 0; i < cookies.Count(); ++i) {
        const TNqWebCookie& cookie = *cookies.GetItem(i);
        if (HasControlCharacter(cookie.Name + cookie.Value))
            throw NqException(
                WideFormat(TranslateText("!!Das Cookie %s ist nicht zulässig."), {cookie.Name}));
        texts += cookie.Name.isEmpty() ? cookie.Value : cookie.Name + u'=' + cookie.Value;
    }
    if (!texts.isEmpty())
        SetText(CURLOPT_COOKIE, texts.join("; "));
}

void TNqWebCopy::TTransfer::TrustAnyServer()
{
    Set(CURLOPT_SSL_VERIFYPEER, 0L);
    Set(CURLOPT_SSL_VERIFYHOST, 0L);
}

void TNqWebCopy::TTransfer::Send(QFile& file)
{
    m_isUpload = true;
    Set(CURLOPT_UPLOAD, 1L);
    Set(CURLOPT_INFILESIZE_LARGE, curl_off_t(file.size()));
    Set(CURLOPT_READFUNCTION, &Read);
    Set(CURLOPT_READDATA, &file);
}

void TNqWebCopy::TTransfer::SendAsForm(const QString& fileName)
{
    m_isUpload = true;
    m_form.reset(curl_mime_init(m_curl.get()));
    curl_mimepart* part = curl_mime_addpart(m_form.get());
    curl_mime_name(part, "UploadFile");
    curl_mime_filedata(part, QFile::encodeName(ToDiskPath(fileName)).constData());
    Set(CURLOPT_MIMEPOST, m_form.get());
}

size_t TNqWebCopy::TTransfer::Write(char* bytes, size_t size, size_t count, TTransfer* self)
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

size_t TNqWebCopy::TTransfer::Read(char* bytes, size_t size, size_t count, QFile* file)
{
    const qint64 length = file->read(bytes, qint64(size * count));
    return length < 0 ? size_t(CURL_READFUNC_ABORT) : size_t(length);
}

size_t TNqWebCopy::TTransfer::Hear(char* line, size_t size, size_t count, TTransfer* self)
{
    const QByteArray header(line, qsizetype(size * count));
    if (header.startsWith("HTTP/"))
        self->m_reason = QString::fromUtf8(header).simplified().section(u' ', 2);
    return size * count;
}

QString TNqWebCopy::TTransfer::NewAddress() const
{
    const auto* address = Info<const char*>(CURLINFO_REDIRECT_URL);
    return QUrl(QString::fromUtf8(address)).toString(QUrl::RemoveUserInfo | QUrl::FullyEncoded);
}

// Another server doesn't get the login and the cookies.
bool TNqWebCopy::TTransfer::FollowToNewAddress()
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

QString TNqWebCopy::TTransfer::Error() const { return QString::fromUtf8(m_error.data()).simplified(); }

// The proxy of the office doesn't answer at home, and says nothing about the server.
QString TNqWebCopy::TTransfer::Explain(CURLcode code) const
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

CURLcode TNqWebCopy::TTransfer::Run(TNqWebCopy& copy)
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
        if (!(m_isUpload ? copy.Report(PercentOf(done, total), 100)
                         : copy.Report(done, std::max<qint64>(total, 0))))
            return CURLE_ABORTED_BY_CALLBACK;
    }
    if (m_failure)
        std::rethrow_exception(m_failure);
    int waiting = 0;
    const CURLMsg* message = curl_multi_info_read(run.get(), &waiting);
    return message ? message->data.result : CURLE_FAILED_INIT;
}

// In active mode, the server connects to us for the data. Many refuse that, or a firewall keeps them out; the
// copy then goes on in passive mode, the only one that works through a proxy.
CURLcode TNqWebCopy::TTransfer::RunFtp(TNqWebCopy& copy)
{
    if (copy.m_isPassive || !m_proxy.isEmpty())
        return Run(copy);
    Set(CURLOPT_FTPPORT, "-");
    Set(CURLOPT_ACCEPTTIMEOUT_MS, 10'000L);
    const CURLcode code = Run(copy);
    const bool hasNoData = code != CURLE_OK && Info<long>(CURLINFO_RESPONSE_CODE) == 425;
    copy.m_isPassive = hasNoData || code == CURLE_FTP_PORT_FAILED || code == CURLE_FTP_ACCEPT_FAILED ||
                       code == CURLE_FTP_ACCEPT_TIMEOUT;
    Set(CURLOPT_FTPPORT, static_cast<const char*>(nullptr));
    return copy.m_isPassive ? Run(copy) : code;
}

void TNqWebCopy::Execute()
{
    for (size_t i = 0; i < Items.size() && !IsCancelled; ++i) {
        const TNqWebCopyItem& item = Items[i];
        if (OnStart && item.ConnectionConfigType != umNoDef)
            OnStart(int(i));
        try {
            RunItem(item);
        } catch (const NqException& error) {
            const bool isMissing = item.Protocol == wpFile && !SafeFileExists(m_actUrl);
            Fail(isMissing ? 2 : -1, isMissing ? m_actUrl : error.Text());
        }
        if (!IsCancelled && OnFileDone)
            OnFileDone(int(i));
    }
}

void TNqWebCopy::Fail(int code, const QString& message) const
{
    if (OnError)
        OnError(code, message);
}

bool TNqWebCopy::Report(qint64 position, qint64 maximum)
{
    if (OnProgress)
        OnProgress(IsCancelled, position, maximum, m_actUrl);
    return !IsCancelled;
}

void TNqWebCopy::RunItem(const TNqWebCopyItem& item)
{
    const bool isDownload = item.ConnectionConfigType == umDownload;
    if (item.ConnectionConfigType == umNoDef)
        return;
    if (item.Protocol == wpHttp)
        return isDownload ? DownloadByHttp(item) : UploadByHttp(item);
    if (item.Protocol == wpFtp)
        return CopyByFtp(item);
    m_actUrl = item.URL;
    const QString name = TargetNameOf(item);
    if (isDownload) {
        CopyFile(item.URL, LocalFile(item, name));
    } else {
        m_actUrl = LocalFile(item, LastPartOfUrl(item.URL));
        CopyFile(m_actUrl, ToNativePath(item.URL).section(u'/', 0, -2) + u'/' + name);
    }
}

void TNqWebCopy::CopyFile(const QString& source, const QString& target)
{
    const QFileInfo original(ToDiskPath(source));
    if (original.exists() && original == QFileInfo(ToDiskPath(target)))
        return;
    QFile::remove(ToDiskPath(target));  // or it would pass for the new one
    TSourceFile input(source);
    TTargetFile output(target);
    qint64 done = 0;
    QElapsedTimer sinceReport;
    sinceReport.start();
    for (QByteArray block; input.ReadBlock(block);) {
        output.Write(block);
        done += block.size();
        if (sinceReport.elapsed() < reportInterval && done < input.size())
            continue;
        sinceReport.restart();
        if (!Report(done, input.size()))
            return;
    }
    output.SetFileDate(input.FileDate());
    output.Commit();
}

// True when the server has answered with the file. When the server's certificate can't be verified, the user
// decides, and then only a server with that same key gets the login.
bool TNqWebCopy::RunHttp(TTransfer& transfer)
{
    if (!WithCert)
        transfer.TrustAnyServer();
    CURLcode code = transfer.Run(*this);
    if (code == CURLE_PEER_FAILED_VERIFICATION) {
        if (!AcceptCertificate(transfer)) {
            Fail(-1, transfer.Explain(code));
            return false;
        }
        transfer.TrustAnyServer();
        transfer.SetText(CURLOPT_PINNEDPUBLICKEY,
                         "sha256//" + QString::fromLatin1(AcceptedCertificate.toBase64()));
        code = transfer.Run(*this);
    }
    if (code == CURLE_ABORTED_BY_CALLBACK)
        return false;
    if (code == CURLE_OK && transfer.FollowToNewAddress())
        return RunHttp(transfer);
    const long status = transfer.Info<long>(CURLINFO_RESPONSE_CODE);
    if (code != CURLE_OK)
        Fail(-1, transfer.Explain(code));
    else if (const QString address = transfer.NewAddress(); !address.isEmpty())
        Fail(int(status),
             WideFormat(TranslateText("!!Der Server verweist auf eine andere Adresse: %s"), {address}));
    else if (status != 200)
        Fail(int(status), transfer.Reason());
    return code == CURLE_OK && status == 200;
}

// Asks the server for its certificate, and for nothing else.
bool TNqWebCopy::AcceptCertificate(const TTransfer& refused)
{
    TTransfer visit(refused.Address(), "https");
    visit.TrustAnyServer();
    visit.SetText(CURLOPT_PROXY, refused.Proxy());
    visit.Set(CURLOPT_CONNECT_ONLY, 1L);
    visit.Set(CURLOPT_CERTINFO, 1L);
    if (visit.Run(*this) != CURLE_OK)
        return false;
    const auto* chain = visit.Info<curl_certinfo*>(CURLINFO_CERTINFO);
    QHash<QString, QString> fields;
    if (chain && chain->num_of_certs > 0)
        for (const curl_slist* field = chain->certinfo[0]; field; field = field->next)
            fields.insert(QString::fromUtf8(field->data).section(u':', 0, 0),
                          QString::fromUtf8(field->data).section(u':', 1));
    const QByteArray key = QSslCertificate(fields.value("Cert").toUtf8()).publicKey().toDer();
    if (key.isEmpty())
        return false;
    const QByteArray hash = QCryptographicHash::hash(key, QCryptographicHash::Sha256);
    if (hash != AcceptedCertificate &&
        !(OnSSLAuthentication && OnSSLAuthentication(PartsOfName(fields.value("Subject")),
                                                     PartsOfName(fields.value("Issuer")), refused.Error())))
        return false;
    AcceptedCertificate = hash;
    return true;
}

namespace {

struct TWebAddress
{
    explicit TWebAddress(const QString& url)
    {
        // The name is one of a file, in which "#", "?" and "%" mean nothing.
        const QString name = LastPartOfUrl(url);
        QUrl folder(url.left(url.size() - name.size()));
        user = folder.userName();
        password = folder.password();
        folder.setUserInfo({});
        if (HasControlCharacter(url) || folder.host().isEmpty())
            throw NqException("!!Datei/URL nicht gefunden!");
        shown = folder.toString() + name;
        request = QString::fromLatin1(folder.toEncoded() + QUrl::toPercentEncoding(name));
        folderOfRequest = QString::fromLatin1(folder.toEncoded(QUrl::StripTrailingSlash));
    }

    QString request;
    QString folderOfRequest;
    QString shown;
    QString user;
    QString password;
};

}  // namespace

static void SetUpHttp(auto& transfer, const TNqWebCopyItem& item, const TWebAddress& address)
{
    const bool hasLogin = !item.HttpUserID.isEmpty() || !item.HttpPass.isEmpty();
    transfer.SetLogin(hasLogin ? item.HttpUserID : address.user, hasLogin ? item.HttpPass : address.password);
    if (item.WithHttpProxy)
        transfer.SetProxy(item.HttpProxyHost, item.HttpProxyPort);
    transfer.SetCookies(item.Cookies);
}

void TNqWebCopy::DownloadByHttp(const TNqWebCopyItem& item)
{
    const TWebAddress address(item.URL);
    m_actUrl = address.shown;
    TTransfer transfer(address.request, "http,https");
    SetUpHttp(transfer, item, address);
    if (item.TargetDir.isEmpty()) {
        QByteArray answer;
        transfer.Receive([&](QByteArrayView bytes) { answer += bytes; });
        if (RunHttp(transfer) && OnResponse && !answer.isEmpty())
            OnResponse(m_actUrl, answer);
        return;
    }
    const QString fileName = LocalFile(item, TargetNameOf(item));
    QFile::remove(ToDiskPath(fileName));  // or it would pass for the new one
    TTargetFile file(fileName);
    transfer.Receive([&](QByteArrayView bytes) { file.Write(bytes); });
    if (RunHttp(transfer))
        file.Commit();
}

void TNqWebCopy::UploadByHttp(const TNqWebCopyItem& item)
{
    const TWebAddress address(item.URL);
    m_actUrl = address.folderOfRequest;
    const QString fileName = LocalFile(item, TargetNameOf(item));
    if (!QFileInfo(ToDiskPath(fileName)).isFile())
        return;
    TTransfer transfer(address.folderOfRequest, "http,https");
    SetUpHttp(transfer, item, address);
    transfer.SendAsForm(fileName);
    QByteArray answer;
    transfer.Receive([&](QByteArrayView bytes) { answer += bytes; });
    if (RunHttp(transfer) && OnResponse && !answer.isEmpty())
        OnResponse(m_actUrl, answer);
}

void TNqWebCopy::CopyByFtp(const TNqWebCopyItem& item)
{
    const bool isDownload = item.ConnectionConfigType == umDownload;
    // To the folder of the settings. A whole path or address names that folder itself.
    const bool isRelative = isDownload && !item.URL.startsWith(u'/') && !item.URL.contains("://");
    const QString name = isRelative ? BackslashesToSlashes(item.URL) : LastPartOfUrl(item.URL);
    const QString targetName = TargetNameOf(item);
    const QString folder = BackslashesToSlashes(item.FTPFolder).split(u'/', Qt::SkipEmptyParts).join(u'/');
    m_actUrl = "ftp://" + item.FTPHost + u'/' + (folder.isEmpty() ? folder : folder + u'/') + name;
    if (!std::ranges::all_of(name.split(u'/'), &IsPlainFileName) || HasControlCharacter(item.FTPFolder) ||
        item.FTPHost.isEmpty() || QUrl("ftp://" + item.FTPHost).host().isEmpty())
        return Fail(0, {});
    TTransfer transfer(AddressOfFtpFile(item, isDownload ? name : targetName), "ftp");
    transfer.SetLogin(item.FTPUserID, item.FTPPassword);
    transfer.Set(CURLOPT_HTTPPROXYTUNNEL, 1L);
    if (item.WithFtpProxy)
        transfer.SetProxy(item.FtpProxyHost, item.FtpProxyPort);
    std::unique_ptr<TTargetFile> target;
    std::unique_ptr<TSourceFile> source;
    if (isDownload) {
        QFile::remove(ToDiskPath(LocalFile(item, targetName)));
        target = std::make_unique<TTargetFile>(LocalFile(item, targetName));
        transfer.Receive([&](QByteArrayView bytes) { target->Write(bytes); });
    } else {
        source = std::make_unique<TSourceFile>(LocalFile(item, name));
        transfer.Send(*source);
    }
    const CURLcode code = transfer.RunFtp(*this);
    if (code == CURLE_OK && target)
        target->Commit();
    else if (code == CURLE_COULDNT_RESOLVE_HOST || code == CURLE_COULDNT_CONNECT)
        Fail(0, transfer.Error());
    else if (code == CURLE_LOGIN_DENIED)
        Fail(401, transfer.Error());
    else if (code == CURLE_REMOTE_FILE_NOT_FOUND)
        Fail(2, m_actUrl);
    else if (code != CURLE_OK && code != CURLE_ABORTED_BY_CALLBACK)
        Fail(-1, transfer.Explain(code));
}
