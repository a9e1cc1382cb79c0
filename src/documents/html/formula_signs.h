// Formulas in a line of text: "(a+b)/4" for a fraction. Powers and indices are raised and lowered by styles.
#pragma once

#include "documents/html/page_elements.h"

struct TFormulaSigns
{
    QString before;
    QString behind;
};

TFormulaSigns FormulaSignsOf(const TPageElement& element);
