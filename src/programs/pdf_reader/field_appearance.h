// What a field of a PDF form looks like, where the program that has filled it in left that to the viewer.
#pragma once

class QPDF;

// Gives each field an appearance that has none, and adds the field's text to an outdated one without text.
void CompleteAppearances(QPDF& pdf);
