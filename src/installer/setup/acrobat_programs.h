// The Acrobat programs of this machine, found by what they have registered.
#pragma once

#include "foundation/system/registry_store.h"

QString ReadRegistrySz(TRegistryRoot root, const QString& path, const QString& name);  // empty when missing
QString GetComServerPath(const QString& progId, const QString& serverKey);             // as it is registered
QString GetComServerFolder(const QString& progId, const QString& serverKey);
QString GetComServerFileName(const QString& progId, const QString& serverKey);

void CopyIfNewer(const QString& source, const QString& target);  // NqException when the copy fails
// Copies a plug-in beside the installer into the folders of the programs. False when it is missing, or when a
// copy has failed.
bool InstallAcrobatPlugIn(const QString& mediumFolder, const QString& fileName);
bool InstallArvLinkPlugIn(const QString& mediumFolder);

QString GetAcrobatVersion();  // empty when there is none
QString GetReaderVersion();
int AcrobatMajorVersion();  // -1 when there is none
int ReaderMajorVersion();
