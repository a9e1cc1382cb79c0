// What a catalogue came with, kept for the user before he or an update overwrites it.
#pragma once

#include <QString>

class IArvConfigNat;

QString GetCdOrgKey(const QString& key);  // where the copy of the key stands
// Replaces that copy: value, attributes and all keys below.
void BackupConfigKeyToCdOrg(IArvConfigNat& config, const QString& key);
