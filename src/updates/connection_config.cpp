#include "updates/connection_config.h"

#include "configuration/config.h"
#include "configuration/shipped_settings.h"
#include "foundation/files/paths.h"
#include "foundation/text/text.h"

#include <QRegularExpression>
#include <QUrl>

namespace {

constexpr int cipherScheme = 0;
const QString folderName = "\\File\\Folder";
const QString anonymous = "anonymous";

struct TTextSetting
{
    QString name;
    QString TConnectionConfig::*value;
    QString defaultValue = {};
};

const TTextSetting texts[] = {
    {"\\Http\\URL", &TConnectionConfig::HttpUrl},
    {"\\Http\\UserId", &TConnectionConfig::HttpUserId},
    {"\\Http\\ProxyHost", &TConnectionConfig::HttpProxyHost},
    {"\\Http\\ProxyPort", &TConnectionConfig::HttpProxyPort},
    {"\\Ftp\\Server", &TConnectionConfig::FtpServer},
    {"\\Ftp\\UserId", &TConnectionConfig::FtpUserId, anonymous},
    {"\\Ftp\\Port", &TConnectionConfig::FtpPort, "21"},
    {"\\Ftp\\Folder", &TConnectionConfig::FtpFolder},
    {"\\Ftp\\ProxyHost", &TConnectionConfig::FtpProxyHost},
    {"\\Ftp\\ProxyPort", &TConnectionConfig::FtpProxyPort},
};

const TTextSetting passwords[] = {
    {"\\Http\\Password", &TConnectionConfig::HttpPassword},
    {"\\Ftp\\Password", &TConnectionConfig::FtpPassword},
};

struct TSwitchSetting
{
    QString name;
    bool TConnectionConfig::*value;
    bool defaultValue = false;
};

const TSwitchSetting switches[] = {
    {"\\Http\\WithCert", &TConnectionConfig::HttpWithCert, true},
    {"\\Http\\WithProxy", &TConnectionConfig::HttpWithProxy},
    {"\\Ftp\\WithProxy", &TConnectionConfig::FtpWithProxy},
};

void ConvertFileUrl(TArvConfig& config, const QString& key)
{
    const QString url = SlashesToBackslashes(config.ReadString(key + "\\Http\\URL"));
    const qsizetype start = url.indexOf("file:\\\\", 0, Qt::CaseInsensitive);
    if (start < 0)
        return;
    TUpdateGuard batch(config);
    config.WriteInteger(key + "\\Protocol", wpFile);
    config.WriteString(key + "\\Http\\URL", {});
    config.WriteString(key + folderName,
                       ToStoredPath(ToNativePath(ExcludeTrailingSlash(QString(url).remove(start, 7)))));
    batch.Commit();
}

// "ftp://user:password@server/folder": addresses are shown, and stored as they are.
void MoveLogin(QString& address, QString& user, QString& password, const QString& anybody = {})
{
    static const QRegularExpression login(R"(^\s*(\w+://)?([^/\\:]*)(:([^/\\]*))?@)");
    const QRegularExpressionMatch found = login.match(address);
    if (!found.hasMatch())
        return;
    if ((user.isEmpty() || user == anybody) && password.isEmpty()) {
        user = QUrl::fromPercentEncoding(found.captured(2).toUtf8());
        password = QUrl::fromPercentEncoding(found.captured(4).toUtf8());
    }
    address = found.captured(1) + address.mid(found.capturedEnd());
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

void TConnectionConfig::MoveLoginsFromAddresses()
{
    MoveLogin(HttpUrl, HttpUserId, HttpPassword);
    MoveLogin(FtpServer, FtpUserId, FtpPassword, anonymous);
}

void TConnectionConfig::ReadFields(const TArvConfig& config, const QString& key)
{
    Protocol = TNqWebCopyProtocol(qBound(0, config.ReadInteger(key + "\\Protocol"), int(wpFile)));
    for (const TTextSetting& text : texts)
        this->*text.value = config.ReadString(key + text.name, text.defaultValue);
    for (const TTextSetting& password : passwords)
        this->*password.value = config.ReadEncryptedString(key + password.name);
    for (const TSwitchSetting& setting : switches)
        this->*setting.value = config.ReadBool(key + setting.name, setting.defaultValue);
    FileFolder = config.ReadString(key + folderName);
    if (!FileFolder.isEmpty() && !FileFolder.contains(u'%'))  // a catalogue may bring its updates along
        FileFolder = IsAbsolutePath(FileFolder) ? config.ReadPath(key + folderName)
                                                : config.ExpandProjectPath(FileFolder);
    MoveLoginsFromAddresses();
    m_isLoaded = true;
}

// Defaults that nobody has typed aren't stored: the next edition may give the user a server of its own.
void TConnectionConfig::Save(TArvConfig& config, const QString& section, TConnectionConfigType direction)
{
    MoveLoginsFromAddresses();
    SetDirection(direction);
    m_section = section;
    const QString key = section + m_suffix;
    TUpdateGuard batch(config);
    config.WriteInteger(key + "\\Protocol", Protocol);
    for (const TTextSetting& text : texts)
        if (this->*text.value != text.defaultValue || config.KeyExists(key + text.name))
            config.WriteString(key + text.name, this->*text.value);
    for (const TTextSetting& password : passwords)
        config.WriteEncryptedString(key + password.name, this->*password.value, cipherScheme);
    for (const TSwitchSetting& setting : switches)
        if (this->*setting.value != setting.defaultValue || config.KeyExists(key + setting.name))
            config.WriteBool(key + setting.name, this->*setting.value);
    config.WriteString(key + folderName, config.MakeRelativePath({}, FileFolder));
    batch.Commit();
}

void TConnectionConfig::SaveAsCdOriginal(TArvConfig& config, const QString& section,
                                         TConnectionConfigType direction, const QString& alternativeSection)
{
    SetDirection(direction);
    BackupConfigKeyToCdOrg(config, section + m_suffix);
    Save(config, alternativeSection, direction);
}
