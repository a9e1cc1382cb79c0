// TNqWebClient: fetches files from an update source, or brings them there, with the settings of that source.
#pragma once

#include "frame/arv_form.h"
#include "updates/connection_config.h"

#include <memory>

class TNqInternetCopyDlg;

struct TNqCopyJobItem
{
    QString URL;
    QString TargetDir;
    QString TargetFilename = {};
    QString FTPHost = {};
    int FTPPort = 21;
};

class TNqWebClientBase
{
public:
    // The owner is that of the progress dialog. Without one there is none.
    explicit TNqWebClientBase(TArvForm* owner = nullptr);
    virtual ~TNqWebClientBase();
    TNqWebClientBase(const TNqWebClientBase&) = delete;
    TNqWebClientBase& operator=(const TNqWebClientBase&) = delete;

    TNqWebCopyProtocol Protocol = wpHttp;
    bool IsFileCon() const { return Protocol == wpFile; }
    TConnectionConfig ConnectionConfig;
    std::vector<TNqCopyJobItem> Items;
    TNqWebCookies Cookies;
    bool WithProgressDlg = true;

    virtual void Execute();
    // Asks a web server for a page, which OnResponse gets.
    virtual void Request(const QString& url);
    virtual void Cancel();
    bool isRunning() const { return m_running != nullptr; }
    bool HasError() const { return m_hasError; }
    bool IsCancelled() const { return m_isCancelled; }  // the last transfer
    const QString& Url() const { return m_url; }        // of the last transfer, or the one that has failed

    std::function<void(int code, const QString& message)> OnError;
    std::function<void(int index)> OnFileDone;  // not called after an error
    std::function<void()> OnCancelClick;        // in the progress dialog
    std::function<void(bool& cancel, qint64 position, qint64 maximum, const QString& text)> OnProgress;
    std::function<void(const QString& url, const QByteArray& data)> OnResponse;
    std::function<bool(const QStringList& subject, const QStringList& issuer, const QString& status)>
        OnSSLAuth;

private:
    TNqWebCopyItem MakeItem(const TNqCopyJobItem& job) const;
    void Run(TNqWebCopy& engine, TNqInternetCopyDlg* dialog);
    void TellError(int code, const QString& message);

    TArvForm* m_owner;
    TNqWebCopy* m_running = nullptr;
    QByteArray m_acceptedCertificate;
    bool m_hasError = false;
    bool m_isCancelled = false;
    QString m_url;
};

// The text for the user about an error that OnError reports
QString TransferErrorText(int code, const QString& message);

class TNqWebClient : public TNqWebClientBase
{
public:
    using TNqWebClientBase::TNqWebClientBase;

    QString TargetFolder;  // the local one

    void AddJob(const QString& fileName, const QString& targetFileName = {});
    void LoadSettings(TArvConfig& config, const QString& section, TConnectionConfigType direction,
                      bool fromCdOriginal = false, const QString& alternativeSection = {});
};
