// The flag that a language library brings: it may be one that we don't have.
#pragma once

#include <QIcon>

class TNqLPluginManager;

QIcon FlagOfLibrary(const TNqLPluginManager& languages, const QString& code, double pixelRatio);
