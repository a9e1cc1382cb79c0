// Catalogues with the same folder of settings share the user's file: his own addresses, mail and languages.
// What an edition gives, and what the user chooses for one catalogue only, is that of the first one there,
// with its editions. Each other catalogue has a file of its own for it, beside that one.
#pragma once

class TArvConfigNat;

void MountSeparateSettings(TArvConfigNat& storage);  // after the user's file
