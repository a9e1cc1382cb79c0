#include "builder/steps.h"

void WriteDocuments(const TSamples&, TArvDbs&) {}
