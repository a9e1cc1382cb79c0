// Prints the drawings and the parts list of an assembly: shows them in the preview, from which the user
// prints.
#pragma once

class TArvForm;
struct TPartsListPrintJob;

void PrintAssemblyPartsList(TArvForm& asker, const TPartsListPrintJob& job);
