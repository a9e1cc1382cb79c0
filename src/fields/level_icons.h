// The icons that a catalogue gives the levels of its assemblies, for trees, parts lists and searches.
#pragma once

#include <QString>

class TArvConfig;

QString GetLevelIconFile(const TArvConfig& config, const QString& level);  // empty when there is no such file
bool IsLevelIconTransparent(const TArvConfig& config, const QString& level);
