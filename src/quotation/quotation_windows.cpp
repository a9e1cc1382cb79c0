/*
 * Enters the report, export and conversion windows in the shared QuotationParts(), through which
 * other code opens them without including their headers.
 */
#include "quotation/quotation_windows.h"

#include "quotation/conversion/conversion_window.h"
#include "quotation/exports/export_dialog.h"
#include "quotation/quotation_parts.h"
#include "quotation/records/quotation_tables.h"
#include "quotation/reports/report_dialog.h"

void RegisterQuotationWindows()
{
    TQuotationParts& parts = QuotationParts();
    parts.ShowReports = ShowQuoteReportDialog;
    parts.ShowExport = RunQuoteExportDialog;
    // The caller's onImport is passed on, and the target is quotationDataVersion.
    parts.ConvertDatabase = [](TArvForm& owner, const TQuotationParts::TOnImport& onImport) {
        return RunConversionDialog(
            owner, {.targetVersion = quotationDataVersion, .isOfQuotations = true, .onImport = onImport});
    };
}
