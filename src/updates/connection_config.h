// TConnectionConfig: how an update source is reached. The settings are stored below a section of the
// configuration: one set for downloads, one for uploads.
#pragma once

#include "exchange/web_copy.h"

class TArvConfig;

class TConnectionConfig
{
public:
    TNqWebCopyProtocol Protocol = wpHttp;

    QString HttpUrl;
    QString HttpUserId;
    QString HttpPassword;
    bool HttpWithCert = true;  // the server must prove who it is
    bool HttpWithProxy = false;
    QString HttpProxyHost;
    QString HttpProxyPort;

    QString FtpServer;
    QString FtpUserId;
    QString FtpPassword;
    QString FtpPort;
    QString FtpFolder;
    bool FtpWithProxy = false;
    QString FtpProxyHost;
    QString FtpProxyPort;

    QString FileFolder;

    void SetDirection(TConnectionConfigType direction);
    TConnectionConfigType Direction() const { return m_direction; }
    const QString& Section() const { return m_section; }
    const QString& SectionSuffix() const { return m_suffix; }
    bool Loaded() const { return m_isLoaded; }

    // An address such as "file:///updates" becomes a folder, in the configuration too.
    void Load(TArvConfig& config, const QString& section, TConnectionConfigType direction);
    void Save(TArvConfig& config, const QString& section, TConnectionConfigType direction);
    // The user's own settings are stored below the alternative section, beside the catalogue's. They apply
    // until a new catalogue brings other settings.
    void LoadWithCdOriginal(const TArvConfig& config, const QString& section, TConnectionConfigType direction,
                            const QString& alternativeSection);
    void SaveAsCdOriginal(TArvConfig& config, const QString& section, TConnectionConfigType direction,
                          const QString& alternativeSection);

    const QString& GetHttpUser() const { return HttpUserId; }
    const QString& GetHttpPassword() const { return HttpPassword; }
    bool GetWithCert() const { return HttpWithCert; }

private:
    void MoveLoginsFromAddresses();
    void ReadFields(const TArvConfig& config, const QString& key);

    TConnectionConfigType m_direction = umNoDef;
    QString m_suffix;
    QString m_section;
    bool m_isLoaded = false;
};
