// The database engines of this library, for the programs that use them.
#pragma once

void RegisterDrivers();
