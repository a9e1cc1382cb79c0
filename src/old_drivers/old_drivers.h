// The database engines of earlier catalogues. Programs that read those register them after the current ones.
#pragma once

void RegisterOldDrivers();
