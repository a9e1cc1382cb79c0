// Enters the classes of this library's print layouts, so that stored layouts can name them.
#pragma once

void RegisterPrints();
