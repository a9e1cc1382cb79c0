// What the installer asks the system: versions, rights, folders.
#pragma once

#include <QStringList>

// 1 to 11 are the versions that a requirement can name; empty for any other code.
QString WindowsVersionName(int code);
int WindowsVersionCode();      // of this system, which counts as the newest of them
QString WindowsVersionText();  // of this system: major and minor number
int WindowsLanguageId();       // 1031 for German
bool IsAdminMember();
void ShutdownWindows();  // asks the user to restart the computer: the installer has no right to do it

QString JavaRuntimeVersion();  // empty when there is none
QStringList ListDotNetVersions();
QString GetHighestDotNetVersion();
QString TakeVersionParts(const QString& version, int count);  // "3.0.4506", 2: "3.0"

// Native, without trailing slash.
QString ProgramFilesFolder();
QString CommonFilesFolder();
QString SystemFolder();
QString WindowsFolder();

// The folder of the user's own data, as the viewer looks it up. An empty folder removes the record.
void WritePersonalDir(const QString& folder);
void SetPersonalDirIfChanged(const QString& folder, bool force);
