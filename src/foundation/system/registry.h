// The registry: settings that belong to the user or to the machine, not to a catalogue.
#pragma once

#include "foundation/system/registry_store.h"

// Empty when the value is missing; an NqException when it is a number.
QString ReadRegistryWideString(TRegistryRoot root, const QString& path, const QString& name);
// Gives the default when the value is missing or a number.
QString ReadRegistryStringDefault(TRegistryRoot root, const QString& path, const QString& name,
                                  const QString& defaultValue);
// Nothing when the value is missing or a text.
std::optional<quint32> ReadRegistryDword(TRegistryRoot root, const QString& path, const QString& name);
bool RegistryValueExistsWide(TRegistryRoot root, const QString& path, const QString& name);

// Writing makes a missing key, and throws an NqException when the registry cannot be written.
void WriteRegistryWideString(TRegistryRoot root, const QString& path, const QString& name,
                             const QString& text);
void WriteRegistryDword(TRegistryRoot root, const QString& path, const QString& name, quint32 number);
void CreateRegistryKeyWide(TRegistryRoot root, const QString& path, const QString& defaultValue);

// TNqInstRegistry: an open key, from which relative paths go on. At first that is the current user's root.
class TNqInstRegistry
{
public:
    TRegistryRoot RootKey() const { return m_root; }
    void SetRootKey(TRegistryRoot root);  // closes the open key
    const QString& CurrentPath() const { return m_currentPath; }

    static bool IsRelativeKey(const QString& path) { return !path.startsWith(u'\\'); }
    // The key's path from the root, when the key exists.
    std::optional<QString> GetKeyReadOnly(const QString& path) const;
    bool KeyExists(const QString& path) const { return GetKeyReadOnly(path).has_value(); }
    bool OpenKey(const QString& path, bool canCreate);

private:
    QString PathFromRoot(const QString& path) const;

    TRegistryRoot m_root = TRegistryRoot::CurrentUser;
    QString m_currentPath;
};

void SetRegistryRootByNumber(TNqInstRegistry& registry, int number);  // an unknown number changes nothing
