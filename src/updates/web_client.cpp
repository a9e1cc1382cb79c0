#include "updates/web_client.h"

#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "updates/transfer_dialog.h"
#include "updates/update_list.h"

#include <QScopeGuard>

namespace {

int PortOf(const QString& text, int defaultPort)
{
    bool isNumber = false;
    const int port = text.toUShort(&isNumber);
    return isNumber ? port : defaultPort;
}

// People type addresses as they stand in letters: with the list's name, without "http://", or a server with
// "ftp://".
QString FolderOf(const QString& typed)
{
    QString folder = BackslashesToSlashes(ExcludeTrailingSlash(typed.trimmed()));
    if (folder.endsWith(u'/' + updateListFile))
        folder.chop(updateListFile.size() + 1);
    return folder;
}

// People choose the medium itself, where a catalogue has its updates in a folder of their own.
QString FindUpdatesIn(const QString& folder)
{
    const QString own = folder + "/Updates";
    const auto hasList = [](const QString& place) { return SafeFileExists(place + u'/' + updateListFile); };
    return !hasList(folder) && hasList(own) ? own : folder;
}

QString WebAddressOf(const QString& typed)
{
    const QString address = FolderOf(typed);
    return address.contains("://") ? address : "http://" + address;
}

QString ServerOf(const QString& typed)
{
    return BackslashesToSlashes(ExcludeTrailingSlash(typed.trimmed())).section("://", -1);
}

// "maker.example:2121/updates": the port and the folder are settings of their own.
QUrl FtpAddressOf(const QString& typed) { return QUrl("ftp://" + ServerOf(typed)); }

QString FtpFolderOf(const TConnectionConfig& source)
{
    const QString path = FtpAddressOf(source.FtpServer).path().mid(1);
    return FolderOf(path.isEmpty() ? source.FtpFolder : path + u'/' + source.FtpFolder);
}

QString MessageOf(int code, const QString& message)
{
    switch (code) {
    case 0:
        return TranslateText("!!Keine FTP Verbindung möglich");
    case 2:
        return TranslateText("!!Datei wurde nicht gefunden:") + u' ' + message;
    case 401:
        return TranslateText("!!Zufriff verweigert!");
    case 403:
        return TranslateText("!!Zugriff verboten!");
    case 404:
        return TranslateText("!!Datei/URL nicht gefunden!");
    default:
        return TranslateText(message);
    }
}

}  // namespace

QString TransferErrorText(int code, const QString& message)
{
    return TranslateText("!!Fehler-Statuscode: ") + QString::number(code) + u' ' + message;
}

TNqWebClientBase::TNqWebClientBase(TArvForm* owner) : m_owner(owner) {}

TNqWebClientBase::~TNqWebClientBase() = default;

TNqWebCopyItem TNqWebClientBase::MakeItem(const TNqCopyJobItem& job) const
{
    const TConnectionConfig& source = ConnectionConfig;
    return {.URL = job.URL,
            .TargetDir = job.TargetDir,
            .TargetFilename = job.TargetFilename,
            .Protocol = Protocol,
            .ConnectionConfigType = source.Direction(),
            .Cookies = Cookies,
            .HttpUserID = source.HttpUserId,
            .HttpPass = source.HttpPassword,
            .WithHttpProxy = source.HttpWithProxy,
            .HttpProxyHost = ServerOf(source.HttpProxyHost),
            .HttpProxyPort = PortOf(source.HttpProxyPort, 80),
            .FTPHost = job.FTPHost,
            .FTPPort = job.FTPPort,
            .FTPUserID = source.FtpUserId,
            .FTPPassword = source.FtpPassword,
            .FTPFolder = FtpFolderOf(source),
            .WithFtpProxy = source.FtpWithProxy,
            .FtpProxyHost = ServerOf(source.FtpProxyHost),
            .FtpProxyPort = PortOf(source.FtpProxyPort, 21)};
}

void TNqWebClientBase::Execute()
{
    if (isRunning())
        return;
    m_hasError = false;
    if (Items.empty())
        return;
    TNqWebCopy engine;
    for (const TNqCopyJobItem& job : Items)
        engine.Items.push_back(MakeItem(job));
    std::unique_ptr<TNqInternetCopyDlg> dialog;
    if (WithProgressDlg && m_owner) {
        dialog = std::make_unique<TNqInternetCopyDlg>(*m_owner);
        dialog->OnCancelClick = [this] {
            m_hasError = true;
            if (OnCancelClick)
                OnCancelClick();
            Cancel();
        };
        dialog->ShowNow();
    }
    Run(engine, dialog.get());
}

void TNqWebClientBase::Request(const QString& url)
{
    if (isRunning() || Protocol != wpHttp)
        return;
    m_hasError = false;
    TNqWebCopy engine;
    engine.Items.push_back(MakeItem({.URL = url, .TargetDir = {}}));
    engine.Items.back().ConnectionConfigType = umDownload;
    const QString lastUrl = m_url;
    Run(engine, nullptr);
    m_url = lastUrl;
}

void TNqWebClientBase::Run(TNqWebCopy& engine, TNqInternetCopyDlg* dialog)
{
    engine.WithCert = ConnectionConfig.GetWithCert();
    engine.AcceptedCertificate = m_acceptedCertificate;
    engine.OnError = [&](int code, const QString& message) {
        m_url = engine.ActUrl();
        TellError(code, message);
    };
    QString uploaded;  // the file's name, as the address is that of the page that takes uploads
    engine.OnStart = [&](int index) {
        const TNqWebCopyItem& item = engine.Items[size_t(index)];
        const bool isWebUpload = item.Protocol == wpHttp && item.ConnectionConfigType == umUpload;
        uploaded = isWebUpload ? u'/' + LastPartOfUrl(item.URL) : QString();
        if (dialog && item.Protocol != wpFile)
            dialog->StartFile(item.ConnectionConfigType);
    };
    engine.OnFileDone = [this](int index) {
        if (!m_hasError && OnFileDone)
            OnFileDone(index);
    };
    engine.OnProgress = [&](bool& cancel, qint64 position, qint64 maximum, const QString& text) {
        if (dialog) {
            dialog->SetFileName(text + uploaded);
            dialog->ReportProgress(position, maximum);
        }
        if (OnProgress)
            OnProgress(cancel, position, maximum, text);
    };
    engine.OnResponse = OnResponse;
    engine.OnSSLAuthentication = OnSSLAuth;
    m_running = &engine;
    const auto end = qScopeGuard([&] {
        m_running = nullptr;
        m_acceptedCertificate = engine.AcceptedCertificate;
        m_url = engine.ActUrl();
        m_isCancelled = engine.IsCancelled;
    });
    engine.Execute();
}

void TNqWebClientBase::TellError(int code, const QString& message)
{
    m_hasError = true;
    if (OnError)
        OnError(code, MessageOf(code, message));
}

void TNqWebClientBase::Cancel()
{
    if (m_running)
        m_running->Cancel();
}

void TNqWebClient::AddJob(const QString& fileName, const QString& targetFileName)
{
    TNqCopyJobItem job = {
        .URL = {}, .TargetDir = ExcludeTrailingSlash(TargetFolder) + u'/', .TargetFilename = targetFileName};
    const TConnectionConfig& source = ConnectionConfig;
    if (Protocol == wpHttp && !source.HttpUrl.isEmpty()) {
        job.URL = WebAddressOf(source.HttpUrl) + u'/' + fileName;
    } else if (Protocol == wpFtp) {
        const QUrl server = FtpAddressOf(source.FtpServer);
        job.FTPHost = server.host();
        job.FTPPort = server.port(PortOf(source.FtpPort, 21));
        job.URL = fileName;  // its folder is that of the settings
    } else if (Protocol == wpFile && !source.FileFolder.isEmpty()) {
        const QString folder = FolderOf(ToNativePath(ExcludeTrailingSlash(source.FileFolder, true)));
        job.URL = (source.Direction() == umDownload ? FindUpdatesIn(folder) : folder) + u'/' + fileName;
    }
    Items.push_back(job);
}

void TNqWebClient::LoadSettings(TArvConfig& config, const QString& section, TConnectionConfigType direction,
                                bool fromCdOriginal, const QString& alternativeSection)
{
    if (fromCdOriginal)
        ConnectionConfig.LoadWithCdOriginal(config, section, direction, alternativeSection);
    else
        ConnectionConfig.Load(config, section, direction);
    Protocol = ConnectionConfig.Protocol;
}
