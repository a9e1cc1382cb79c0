// What plug-ins add to the popup menu of a part, a drawing or a chapter.
#pragma once

class QMenu;
class TArvForm;
struct TItemInfoSubject;

// In place of those that were added when the menu was opened before
void ShowPluginMenuEntries(QMenu& menu, TArvForm& form, const TItemInfoSubject& subject);
