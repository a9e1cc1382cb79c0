// Prints the drawings and the parts list of an assembly: shows them in the preview, from which the user
// prints.
#pragma once

class TArvForm;
class TNqVPEngine;
struct TPartsListPrintJob;

void PrintAssemblyPartsList(TArvForm& asker, const TPartsListPrintJob& job);
