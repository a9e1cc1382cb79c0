// The store behind the registry: texts and 32-bit numbers by root, path and name. Paths and names are the
// same in any letter case; a leading "\" of a path makes no difference. The value without a name is the key's
// default value. Each root is a file below the user's configuration folder (XDG_CONFIG_HOME), which all
// threads and processes may use at the same time.
#pragma once

#include <QStringList>
#include <optional>
#include <variant>

enum class TRegistryRoot
{
    ClassesRoot = 0,
    CurrentConfig = 1,
    CurrentUser = 2,
    DynData = 3,
    LocalMachine = 4,
    Users = 5
};

using TRegistryValue = std::variant<QString, quint32>;

bool RegistryKeyExistsWide(TRegistryRoot root, const QString& path);  // with values, without, or above others
QStringList ListRegistryKeys(TRegistryRoot root, const QString& path);    // the names of those right below it
QStringList ListRegistryValues(TRegistryRoot root, const QString& path);  // the names of its own
std::optional<TRegistryValue> ReadRegistryValue(TRegistryRoot root, const QString& path, const QString& name);

// False when the file cannot be written. Writing a value makes its key.
bool CreateRegistryKey(TRegistryRoot root, const QString& path);
bool WriteRegistryValue(TRegistryRoot root, const QString& path, const QString& name,
                        const TRegistryValue& value);
bool RemoveRegistryValue(TRegistryRoot root, const QString& path, const QString& name);
