// What a field of a PDF form looks like, where the program that has filled it in left that to the viewer.
#pragma once

class QPDF;
class QPDFAnnotationObjectHelper;
class QPDFFormFieldObjectHelper;

// Gives the field an appearance when it has none, and adds the field's text to an outdated one without text.
void CompleteAppearance(QPDF& pdf, QPDFFormFieldObjectHelper& field, QPDFAnnotationObjectHelper& widget,
                        bool isOutdated);
