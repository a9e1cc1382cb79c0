// How every reader of drawings gives up.
#pragma once

#include "foundation/system/errors.h"
#include "foundation/text/translation.h"

[[noreturn]] inline void RefuseDrawing()
{
    throw NqException(TranslateText("!!Die Zeichnung ist leer oder beschädigt"));
}
