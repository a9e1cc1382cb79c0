// Where the documentation of a catalogue begins.
#pragma once

#include "database/places.h"

class TArvConfig;

TDocumentKey GetDocumentRootNode(const TArvConfig& config, const QString& language);
