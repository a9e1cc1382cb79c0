// TNqWebCopy: moves files between a local folder and an update source: a web server, an FTP server or another
// folder.
#pragma once

#include <QStringList>
#include <functional>
#include <vector>

enum TNqWebCopyProtocol : quint8
{
    wpHttp,
    wpFtp,
    wpFile
};

enum TConnectionConfigType : quint8
{
    umNoDef,  // such a transfer is left out
    umDownload,
    umUpload
};

class TWebTransfer;

struct TNqWebCookie
{
    QString Name;
    QString Value;
};

class TNqWebCookies
{
public:
    void Add(const QString& name, const QString& value);  // replaces the one of that name
    void Clear() { m_cookies.clear(); }
    int Count() const { return int(m_cookies.size()); }
    const TNqWebCookie* GetItem(int index) const;  // none for a wrong index
    const TNqWebCookie* Find(const QString& name) const;
    bool Contains(const QString& name) const { return Find(name) != nullptr; }

private:
    std::vector<TNqWebCookie> m_cookies;
};

struct TNqWebCopyItem
{
    // The file at the other end: an address, or a path. Of an FTP file only the name counts; see FTPFolder.
    QString URL = {};
    QString TargetDir = {};       // the local folder; a web page without one goes to OnResponse
    QString TargetFilename = {};  // of the copy; when empty, that of the original
    TNqWebCopyProtocol Protocol = wpHttp;
    TConnectionConfigType ConnectionConfigType = umDownload;
    TNqWebCookies Cookies = {};

    QString HttpUserID = {};
    QString HttpPass = {};
    bool WithHttpProxy = false;
    QString HttpProxyHost = {};
    int HttpProxyPort = 80;

    QString FTPHost = {};
    int FTPPort = 21;
    QString FTPUserID = {};
    QString FTPPassword = {};
    QString FTPFolder = {};
    bool WithFtpProxy = false;
    QString FtpProxyHost = {};
    int FtpProxyPort = 21;
};

// A download replaces the local file only when it has come whole. The functions below are called in the
// caller's thread, OnProgress many times a second, so that it can let messages through.
class TNqWebCopy
{
public:
    std::vector<TNqWebCopyItem> Items;
    // A server whose certificate can't be verified is used only if OnSSLAuthentication accepts that one.
    bool WithCert = true;
    QByteArray AcceptedCertificate;  // the hash of its public key
    bool IsCancelled = false;

    void Execute();
    void Cancel() { IsCancelled = true; }
    const QString& ActUrl() const { return m_actUrl; }  // of the current or last transfer, without a login

    // The code is the status of a web server, 0 for an FTP server that can't be reached, 2 for a file that is
    // missing (the text is then its path), or -1.
    std::function<void(int code, const QString& message)> OnError;
    std::function<void(int index)> OnStart;
    std::function<void(int index)> OnFileDone;  // also after an error
    // Position and maximum are bytes, or per cent for network uploads. A maximum of 0 means that it is
    // unknown.
    std::function<void(bool& cancel, qint64 position, qint64 maximum, const QString& text)> OnProgress;
    std::function<void(const QString& url, const QByteArray& data)> OnResponse;
    std::function<bool(const QStringList& subject, const QStringList& issuer, const QString& status)>
        OnSSLAuthentication;

private:
    void RunItem(const TNqWebCopyItem& item);
    void DownloadByHttp(const TNqWebCopyItem& item);
    void UploadByHttp(const TNqWebCopyItem& item);
    void CopyByFtp(const TNqWebCopyItem& item);
    void CopyFile(const QString& source, const QString& target);
    bool RunHttp(TWebTransfer& transfer);
    bool AcceptCertificate(const TWebTransfer& refused);
    bool Report(qint64 position, qint64 maximum);
    void Fail(int code, const QString& message) const;

    QString m_actUrl;
    bool m_isPassive = false;  // since the FTP server couldn't connect back
};

// A name that means a file in the very folder it is put into, and can stand in an address or a log.
bool IsPlainFileName(const QString& name);
QString LastPartOfUrl(const QString& url);  // behind the last "/" or "\"
