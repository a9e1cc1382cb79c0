#include "exchange/web_copy.h"

#include "exchange/web_transfer.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QCryptographicHash>
#include <QElapsedTimer>
#include <QSslCertificate>
#include <QSslKey>
#include <QUrl>
#include <algorithm>

namespace {

bool HasControlCharacter(const QString& text)
{
    return std::ranges::any_of(text, [](QChar c) { return c.category() == QChar::Other_Control; });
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
bool TNqWebCopy::RunHttp(TWebTransfer& transfer)
{
    if (!WithCert)
        transfer.TrustAnyServer();
    CURLcode code = transfer.Run(std::bind_front(&TNqWebCopy::Report, this));
    if (code == CURLE_PEER_FAILED_VERIFICATION) {
        if (!AcceptCertificate(transfer)) {
            Fail(-1, transfer.Explain(code));
            return false;
        }
        transfer.TrustAnyServer();
        transfer.SetText(CURLOPT_PINNEDPUBLICKEY,
                         "sha256//" + QString::fromLatin1(AcceptedCertificate.toBase64()));
        code = transfer.Run(std::bind_front(&TNqWebCopy::Report, this));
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
bool TNqWebCopy::AcceptCertificate(const TWebTransfer& refused)
{
    TWebTransfer visit(refused.Address(), "https");
    visit.TrustAnyServer();
    visit.SetText(CURLOPT_PROXY, refused.Proxy());
    visit.Set(CURLOPT_CONNECT_ONLY, 1L);
    visit.Set(CURLOPT_CERTINFO, 1L);
    if (visit.Run(std::bind_front(&TNqWebCopy::Report, this)) != CURLE_OK)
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

static QString TextOfCookies(const TNqWebCookies& cookies)
{
    QStringList texts;
    for (int i = 0; i < cookies.Count(); ++i) {
        const TNqWebCookie& cookie = *cookies.GetItem(i);
        if (HasControlCharacter(cookie.Name + cookie.Value))
            throw NqException(
                WideFormat(TranslateText("!!Das Cookie %s ist nicht zulässig."), {cookie.Name}));
        texts += cookie.Name.isEmpty() ? cookie.Value : cookie.Name + u'=' + cookie.Value;
    }
    return texts.join("; ");
}

static void SetUpHttp(TWebTransfer& transfer, const TNqWebCopyItem& item, const TWebAddress& address)
{
    const bool hasLogin = !item.HttpUserID.isEmpty() || !item.HttpPass.isEmpty();
    transfer.SetLogin(hasLogin ? item.HttpUserID : address.user, hasLogin ? item.HttpPass : address.password);
    if (item.WithHttpProxy)
        transfer.SetProxy(item.HttpProxyHost, item.HttpProxyPort);
    if (item.Cookies.Count() > 0)
        transfer.SetText(CURLOPT_COOKIE, TextOfCookies(item.Cookies));
}

void TNqWebCopy::DownloadByHttp(const TNqWebCopyItem& item)
{
    const TWebAddress address(item.URL);
    m_actUrl = address.shown;
    TWebTransfer transfer(address.request, "http,https");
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
    TWebTransfer transfer(address.folderOfRequest, "http,https");
    SetUpHttp(transfer, item, address);
    transfer.SendAsForm(fileName);
    QByteArray answer;
    transfer.Receive([&](QByteArrayView bytes) { answer += bytes; });
    if (RunHttp(transfer) && OnResponse && !answer.isEmpty())
        OnResponse(m_actUrl, answer);
}

// In active mode, the server connects to us for the data. Many refuse that, or a firewall keeps them out; the
// copy then goes on in passive mode, the only one that works through a proxy.
static CURLcode RunFtp(TWebTransfer& transfer, const TTransferReport& report, bool& isPassive)
{
    if (isPassive || !transfer.Proxy().isEmpty())
        return transfer.Run(report);
    transfer.Set(CURLOPT_FTPPORT, "-");
    transfer.Set(CURLOPT_ACCEPTTIMEOUT_MS, 10'000L);
    const CURLcode code = transfer.Run(report);
    const bool hasNoData = code != CURLE_OK && transfer.Info<long>(CURLINFO_RESPONSE_CODE) == 425;
    isPassive = hasNoData || code == CURLE_FTP_PORT_FAILED || code == CURLE_FTP_ACCEPT_FAILED ||
                code == CURLE_FTP_ACCEPT_TIMEOUT;
    transfer.Set(CURLOPT_FTPPORT, static_cast<const char*>(nullptr));
    return isPassive ? transfer.Run(report) : code;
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
    TWebTransfer transfer(AddressOfFtpFile(item, isDownload ? name : targetName), "ftp");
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
    const CURLcode code = RunFtp(transfer, std::bind_front(&TNqWebCopy::Report, this), m_isPassive);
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
