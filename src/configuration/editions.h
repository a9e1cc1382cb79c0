// Tells whether two catalogues are editions of one, by the names that their maker gives them.
#pragma once

#include <QString>

struct TCatalogueName
{
    QString name;
    QString identifier;  // the default one, or none, where the maker has chosen none
};

// The same identifier is enough. Else the names have to be the same without dates and versions, and the
// identifiers alike: many makers call their catalogue "Spare parts".
bool AreEditionsOfOne(const TCatalogueName& one, const TCatalogueName& other);
