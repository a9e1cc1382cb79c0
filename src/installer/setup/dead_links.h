// Menu entries that lead nowhere, because somebody has deleted an installation without its uninstaller.
#pragma once

// From the menus of this user and of all users, as far as he may change them, and from his desktop.
void RemoveDeadLinks();
