// Enters the editors of print layouts, so that their properties and nodes can open them. No command of the
// viewer leads there.
#pragma once

void RegisterLayoutEditors();
