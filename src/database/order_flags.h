// What the catalogue says about whether a position can be ordered.
#pragma once

class TArvRecord;

// By the flags of its rows of KATALOG and MAT. That of the position counts only where the catalogue wants it.
bool HasOrderFlags(const TArvRecord& position, const TArvRecord& material, int dataVersion,
                   bool usesFlagOfPosition);
