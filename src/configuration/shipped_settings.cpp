/*
 * Mirrors a branch of the configuration below USER\CDORG: the old copy is deleted, then the key
 * and each path below it are written with raw value and attributes.
 */
#include "configuration/shipped_settings.h"

#include "configuration/key_tree.h"

QString GetCdOrgKey(const QString& key) { return ChildKey("USER\\CDORG", key); }

void BackupConfigKeyToCdOrg(IArvConfigNat& config, const QString& key)
{
    const QString top = key.mid(key.startsWith(u'\\') ? 1 : 0);
    TUpdateGuard update(config);
    config.DeleteKey(GetCdOrgKey(top));
    QStringList sources = {top};
    for (const QString& path : config.ReadSubKeyPaths(top))
        sources += ChildKey(top, path);
    for (const QString& source : std::as_const(sources)) {
        const QString copy = GetCdOrgKey(source);
        // A key may have only attributes or children; its copy then gets no value either.
        if (const auto raw = config.FindRaw(source))
            config.WriteRaw(copy, *raw);
        for (const TAttribute& attribute : config.ReadAttributes(source))
            config.WriteAttribute(copy, attribute.name, attribute.value);
    }
    update.Commit();
}
