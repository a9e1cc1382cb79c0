#include "updates/connection_config.h"

#include "configuration/config.h"
#include "configuration/shipped_settings.h"
#include "foundation/files/paths.h"
#include "foundation/text/text.h"

namespace {

constexpr int cipherScheme = 0;

void ConvertFileUrl(TArvConfig& config, const QString& key)
{
    const QString url = SlashesToBackslashes(config.ReadString(key + "\\Http\\URL"));
    const qsizetype start = url.indexOf("file:\\\\", 0, Qt::CaseInsensitive);
    if (start < 0)
        return;
    TUpdateGuard batch(config);
    config.WriteInteger(key + "\\Protocol", wpFile);
    config.WriteString(key + "\\Http\\URL", {});
    config.WriteString(key + "\\File\\Folder",
                       ToStoredPath(ToNativePath(ExcludeTrailingSlash(QString(url).remove(start, 7)))));
    batch.Commit();
}

}  // namespace

void TConnectionConfig::SetDirection(TConnectionConfigType direction)
{
    m_direction = direction;
    if (direction != umNoDef)
        m_suffix = direction == umDownload ? QString("\\Download") : QString("\\Upload");
}

void TConnectionConfig::Load(TArvConfig& config, const QString& section, TConnectionConfigType direction)
{
    SetDirection(direction);
    m_section = section;
    ConvertFileUrl(config, section + m_suffix);
    ReadFields(config, section + m_suffix);
}

void TConnectionConfig::LoadWithCdOriginal(const TArvConfig& config, const QString& section,
                                           TConnectionConfigType direction, const QString& alternativeSection)
{
    SetDirection(direction);
    m_section = alternativeSection;
    const QString shipped = section + m_suffix;
    const bool isUnchanged = config.SameKeyContent(shipped, GetCdOrgKey(shipped));
    ReadFields(config, isUnchanged ? alternativeSection + m_suffix : shipped);
}

void TConnectionConfig::ReadFields(const TArvConfig& config, const QString& key)
{
    const auto text = [&](const QString& name, const QString& defaultValue = {}) {
        return config.ReadString(key + name, defaultValue);
    };
    Protocol = TNqWebCopyProtocol(qBound(0, config.ReadInteger(key + "\\Protocol"), int(wpFile)));
    HttpUrl = text("\\Http\\URL");
    HttpUserId = text("\\Http\\UserId");
    HttpPassword = config.ReadEncryptedString(key + "\\Http\\Password");
    HttpWithCert = config.ReadBool(key + "\\Http\\WithCert", true);
    HttpWithProxy = config.ReadBool(key + "\\Http\\WithProxy");
    HttpProxyHost = text("\\Http\\ProxyHost");
    HttpProxyPort = text("\\Http\\ProxyPort");
    FtpServer = text("\\Ftp\\Server");
    FtpUserId = text("\\Ftp\\UserId", "anonymous");
    FtpPassword = config.ReadEncryptedString(key + "\\Ftp\\Password");
    FtpPort = text("\\Ftp\\Port", "21");
    FtpFolder = text("\\Ftp\\Folder");
    FileFolder = text("\\File\\Folder");
    if (!FileFolder.isEmpty() && !IsAbsolutePath(FileFolder) && !FileFolder.contains(u'%'))
        FileFolder = config.ExpandProjectPath(FileFolder);  // a catalogue may bring its updates along
    FtpWithProxy = config.ReadBool(key + "\\Ftp\\WithProxy");
    FtpProxyHost = text("\\Ftp\\ProxyHost");
    FtpProxyPort = text("\\Ftp\\ProxyPort");
    m_isLoaded = true;
}

void TConnectionConfig::Save(TArvConfig& config, const QString& section, TConnectionConfigType direction)
{
    SetDirection(direction);
    m_section = section;
    const QString key = section + m_suffix;
    TUpdateGuard batch(config);
    config.WriteInteger(key + "\\Protocol", Protocol);
    config.WriteString(key + "\\Http\\URL", HttpUrl);
    config.WriteString(key + "\\Http\\UserId", HttpUserId);
    config.WriteEncryptedString(key + "\\Http\\Password", HttpPassword, cipherScheme);
    config.WriteString(key + "\\Http\\ProxyHost", HttpProxyHost);
    config.WriteString(key + "\\Http\\ProxyPort", HttpProxyPort);
    config.WriteBool(key + "\\Http\\WithCert", HttpWithCert);
    config.WriteBool(key + "\\Http\\WithProxy", HttpWithProxy);
    config.WriteString(key + "\\Ftp\\Server", FtpServer);
    config.WriteString(key + "\\Ftp\\UserId", FtpUserId);
    config.WriteEncryptedString(key + "\\Ftp\\Password", FtpPassword, cipherScheme);
    config.WriteString(key + "\\Ftp\\Port", FtpPort);
    config.WriteString(key + "\\Ftp\\Folder", FtpFolder);
    config.WriteString(key + "\\File\\Folder", FileFolder);
    config.WriteBool(key + "\\Ftp\\WithProxy", FtpWithProxy);
    config.WriteString(key + "\\Ftp\\ProxyHost", FtpProxyHost);
    config.WriteString(key + "\\Ftp\\ProxyPort", FtpProxyPort);
    batch.Commit();
}

void TConnectionConfig::SaveAsCdOriginal(TArvConfig& config, const QString& section,
                                         TConnectionConfigType direction, const QString& alternativeSection)
{
    SetDirection(direction);
    BackupConfigKeyToCdOrg(config, section + m_suffix);
    Save(config, alternativeSection, direction);
}
