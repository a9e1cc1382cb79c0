// Changing the password of a local catalogue. The user's own tables never have one.
#pragma once

#include <QString>
#include <functional>

// Writes the catalogue anew beside the old file and then replaces that: whatever happens, one of the two is
// there, whole. An empty password is none. Nothing is done when the folder has no catalogue, or one with the
// new password. It is an NqException when a connection has the catalogue open, one of this program too.
void ChangeTablePassword(const QString& dataFolder, const QString& oldPassword, const QString& newPassword,
                         const std::function<void(const QString& table)>& beforeTable = {});
