// Copies of the settings that a catalogue came with, made before the user or an update overwrites them.
#pragma once

#include <QString>

class IArvConfigNat;

QString GetCdOrgKey(const QString& key);  // where the copy of the key stands
// Replaces that copy: value, attributes and all keys below.
void BackupConfigKeyToCdOrg(IArvConfigNat& config, const QString& key);
