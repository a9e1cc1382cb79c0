// TPrintRequest: which pages go where, and how often.
#pragma once

#include "printing/printers.h"

struct TPrintRequest
{
    TPrinterChoice printer = {};  // the default printer in place of one that is not installed
    QString outputFile = {};      // a PDF file in place of paper
    bool allPages = true;
    int firstPage = 1;
    int lastPage = 1;
    int copies = 1;
    bool collate = false;
    bool isConfidential = false;  // no temporary file may hold the pages
};
