// The tab key in windows whose forms hand the focus on to one of their controls.
#pragma once

class TArvForm;

// For focusNextPrevChild. Qt would stop at such a form too, which leads back to the same control again and
// again. False when the window has no control that takes the focus.
bool FocusNextControl(TArvForm& window, bool forward);
