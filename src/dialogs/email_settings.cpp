#include "dialogs/email_settings.h"

#include "configuration/config.h"
#include "dialogs/dialogs_keys.h"

bool TEmailSettings::AreStored(const TArvConfig& config) { return config.Read(keys::EmailSystem) >= 0; }

TEmailSettings TEmailSettings::Load(const TArvConfig& config, TNqEmailSystem defaultSystem)
{
    const int encryption = config.Read(keys::EmailEncryption);
    TMailServer server = {.host = config.Read(keys::EmailServer),
                          .port = config.Read(keys::EmailPort),
                          .user = config.Read(keys::EmailUser),
                          .password = config.ReadEncryptedString(keys::EmailPassword)};
    if (encryption >= 0 && encryption <= int(TMailEncryption::Tls))
        server.encryption = TMailEncryption(encryption);
    if (server.port <= 0)
        server.port = GetUsualPort(server.encryption);
    const TNqEmailSystem stored = config.Read(keys::EmailSystem) == nqdSmtp ? nqdSmtp : nqdMapi;
    return {AreStored(config) ? stored : defaultSystem, server, config.Read(keys::EmailSender),
            config.Read(keys::EmailAttachesXml)};
}

void TEmailSettings::Save(TArvConfig& config) const
{
    TUpdateGuard update(config);
    config.Write(keys::EmailServer, server.host);
    config.Write(keys::EmailPort, server.port);
    config.Write(keys::EmailEncryption, int(server.encryption));
    config.Write(keys::EmailUser, server.user);
    config.WriteEncryptedString(keys::EmailPassword, server.password, 1);
    config.Write(keys::EmailSender, sender);
    config.Write(keys::EmailAttachesXml, attachesXml);
    config.Write(keys::EmailSystem, int(system));
    update.Commit();
}
