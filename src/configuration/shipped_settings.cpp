#include "configuration/shipped_settings.h"

#include "configuration/key_tree.h"

QString GetCdOrgKey(const QString& key) { return "USER\\CDORG\\" + key.mid(key.startsWith(u'\\') ? 1 : 0); }

void BackupConfigKeyToCdOrg(IArvConfigNat& config, const QString& key)
{
    TUpdateGuard update(config);
    config.DeleteKey(GetCdOrgKey(key));
    QStringList sources = {key};
    for (const QString& path : config.ReadSubKeyPaths(key))
        sources += ChildKey(key, path);
    for (const QString& source : std::as_const(sources)) {
        const QString copy = GetCdOrgKey(source);
        if (const auto raw = config.FindRaw(source))
            config.WriteRaw(copy, *raw);
        for (const TAttribute& attribute : config.ReadAttributes(source))
            config.WriteAttribute(copy, attribute.name, attribute.value);
    }
    update.Commit();
}
