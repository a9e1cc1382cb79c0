// The windows of the quotation system that stand beside its page and its wizards.
#pragma once

void RegisterQuotationWindows();  // reports, exports, and the conversion of the database
