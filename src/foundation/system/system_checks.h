// Facts about this machine, and about what Orvane's own viewers can do.
#pragma once

#include <QStringList>

class QObject;

qint64 GetTotalPhysicalMemory();               // in bytes
int GetMaxReservableMegabytes(int megabytes);  // as many of them as fit into the address space, at most 4031

// The members of an object that scripts can call (functions) or read (variables), in the order of
// declaration; with its number before each name when asked for. Members that every object has are left out.
QStringList ListDispatchMembers(const QObject* object, bool functions, bool withIdentifiers = false);
bool HasDispatchFunction(const QObject* object, const QString& name);

// Orvane shows pages and documents itself and asks no program of another maker, so these answers are fixed.
constexpr bool IsUnicodePlatform() { return true; }
inline QString GetIEVersion() { return "9.11"; }  // the one whose pages Orvane's viewer shows
inline bool IsIEVersionAtLeast(const QString& version) { return GetIEVersion() >= version; }
constexpr void DeleteUrlFromBrowserCache(const QString&) {}  // nothing is cached
constexpr bool CanCreatePdfControl() { return true; }
constexpr bool CheckAdobeBrowserIntegration(const QString&, bool&) { return false; }  // the flag stays
constexpr bool IsActiveMovieVersionAtLeast(const QString&) { return false; }          // films open outside
constexpr int GetOfficeAppVersion(const QString&) { return 0; }                       // none is used
