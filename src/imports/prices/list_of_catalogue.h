// The price list that a catalogue brings as a file, beside its prices. These may be older: then they are back
// with the next edition, and whoever had loaded the list needs the new one.
#pragma once

#include "imports/prices/price_files.h"

// The files with its prices; none when the user may have written his own into it. What an archive has is
// unpacked into the folder.
QStringList ReadListOfCatalogue(TArvDbs& catalogue, const QString& folder,
                                const TUnpackProgress& onProgress = {});

void NoteLoadedListOfCatalogue(TArvConfig& catalogue);
// For the start of the viewer: tells a user who had loaded the list of the edition before that this one has
// other prices in its list than those that are in effect.
void TellOfNewListOfCatalogue(TArvDbs& catalogue);
