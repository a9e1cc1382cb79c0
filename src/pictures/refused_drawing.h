// How every reader of drawings gives up.
#pragma once

#include "foundation/errors.h"
#include "foundation/translation.h"

[[noreturn]] inline void RefuseDrawing()
{
    throw NqException(TranslateText("!!Die Zeichnung ist leer oder beschädigt"));
}
