/*
 * Gives typed access to the registry store and adds a cursor for an open key. The free functions
 * take a root and a full path, check the type of the stored value and turn a failed write into an
 * exception. TNqInstRegistry holds a root and a current path; its methods first resolve a path
 * against these and then ask the store.
 */
#include "foundation/system/registry.h"

#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"

namespace {

void Write(TRegistryRoot root, const QString& path, const QString& name, const TRegistryValue& value)
{
    if (!WriteRegistryValue(root, path, name, value))
        throw NqException(WideFormat("Unable to open key \"%s\" for write", {path}));
}

}  // namespace

QString ReadRegistryWideString(TRegistryRoot root, const QString& path, const QString& name)
{
    const auto value = ReadRegistryValue(root, path, name);
    // Only a value of the wrong type is an error; a missing one falls through to the empty string.
    if (value && !std::holds_alternative<QString>(*value))
        throw NqException(WideFormat("Unable to open key \"%s\" and access value \"%s\"", {path, name}));
    return value ? std::get<QString>(*value) : QString();
}

QString ReadRegistryStringDefault(TRegistryRoot root, const QString& path, const QString& name,
                                  const QString& defaultValue)
{
    const auto value = ReadRegistryValue(root, path, name);
    return value && std::holds_alternative<QString>(*value) ? std::get<QString>(*value) : defaultValue;
}

std::optional<quint32> ReadRegistryDword(TRegistryRoot root, const QString& path, const QString& name)
{
    const auto value = ReadRegistryValue(root, path, name);
    return value && std::holds_alternative<quint32>(*value) ? std::optional(std::get<quint32>(*value))
                                                            : std::nullopt;
}

bool RegistryValueExistsWide(TRegistryRoot root, const QString& path, const QString& name)
{
    return ReadRegistryValue(root, path, name).has_value();
}

void WriteRegistryWideString(TRegistryRoot root, const QString& path, const QString& name,
                             const QString& text)
{
    Write(root, path, name, text);
}

void WriteRegistryDword(TRegistryRoot root, const QString& path, const QString& name, quint32 number)
{
    Write(root, path, name, number);
}

void CreateRegistryKeyWide(TRegistryRoot root, const QString& path, const QString& defaultValue)
{
    // The default value of a key is the one with the empty name, and writing it is what makes the
    // key.
    Write(root, path, {}, defaultValue);
}

void TNqInstRegistry::SetRootKey(TRegistryRoot root)
{
    m_root = root;
    // The path belonged to the old root and need not exist under the new one.
    m_currentPath.clear();
}

std::optional<QString> TNqInstRegistry::GetKeyReadOnly(const QString& path) const
{
    const QString fromRoot = PathFromRoot(path);
    return RegistryKeyExistsWide(m_root, fromRoot) ? std::optional(fromRoot) : std::nullopt;
}

bool TNqInstRegistry::OpenKey(const QString& path, bool canCreate)
{
    const QString fromRoot = PathFromRoot(path);
    // Creation is tried only when the key is missing and canCreate allows it. On failure the key
    // that was open before stays open.
    if (!KeyExists(path) && !(canCreate && CreateRegistryKey(m_root, fromRoot)))
        return false;
    m_currentPath = fromRoot;
    return true;
}

QString TNqInstRegistry::PathFromRoot(const QString& path) const
{
    // With "A\B" open, "C" leads to "A\B\C", while "\C" starts at the root and leads to "C".
    return IsRelativeKey(path) ? AddTrailingBackslash(m_currentPath) + path : path.mid(1);
}

void SetRegistryRootByNumber(TNqInstRegistry& registry, int number)
{
    // The range is checked before the cast, so that no number outside the enumeration becomes a
    // root.
    if (number >= int(TRegistryRoot::ClassesRoot) && number <= int(TRegistryRoot::Users))
        registry.SetRootKey(TRegistryRoot(number));
}
