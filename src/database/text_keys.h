// Where in the table SPRACHE a text stands.
#pragma once

#include "sql/record.h"

class TArvConfig;

TArvKey KeyOfTexts(const TArvConfig& config, const QString& tableField, const QString& textNumber);
TArvKey WithLanguage(TArvKey textKey, const QString& language);
