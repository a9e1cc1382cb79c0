// Pictures that a project names by their files.
#pragma once

#include <QIcon>

class TArvConfig;
struct TPathKey;

QPixmap ReadPicture(const TArvConfig& config, const TPathKey& key);  // null without a readable file
QIcon ReadButtonPicture(const TArvConfig& config, const TPathKey& key, const QString& builtInName);
