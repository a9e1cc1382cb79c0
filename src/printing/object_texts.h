// The objects of a print document as lines of text, with tabs between their fields.
#pragma once

#include "printing/document_objects.h"

// A picture's file is copied into the folder, and the line names the copy. What fails is an NqException.
QString SaveToText(const TVPEObject& object, const QString& folder);

// The object is of the kind that the line was written for. False when the line lacks a field, or has one that
// cannot be read; the object is then as it was.
bool LoadFromText(TVPEObject& object, const QString& folder, const QString& line);
