// Tells whether two catalogues are editions of one, by the names and identifiers that their maker gives them.
#pragma once

#include <QString>

// The name without dates and versions. Any other number may be that of a machine.
QString WithoutEdition(const QString& name);
// "TK0127" and "TK0727" are, and so are "PUMPA" and "PUMPB". The names alone don't tell: many makers call
// theirs "Spare parts". Who has no identifier of his own has the default one.
bool AreOfOneCatalogue(const QString& identifier, const QString& other);
