// Printer setup files: one printer and its settings. Layouts carry such a file as Base64 text.
// What cannot be read or written is an NqException.
#pragma once

#include "printing/printers.h"

void SavePrinterSetupFile(const TPrinterChoice& printer, const QString& fileName);
// None for a missing file, and for one that is neither XML nor of the old binary form.
std::optional<TPrinterChoice> LoadPrinterSetupFile(const QString& fileName);
TPrinterChoice LoadPrinterSetupXml(const QString& fileName);
std::optional<TPrinterChoice> LoadPrinterSetupDevNames(const QString& fileName);

QString ReadFileAsBase64(const QString& fileName);                     // empty for a missing file
void WriteBase64ToFile(const QString& text, const QString& fileName);  // nothing when either is empty
