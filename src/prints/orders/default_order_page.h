// The page of the default layout for orders: who and what, the positions, the charges and the sums.
#pragma once

class TPrintDataObjectBestell;
class TPrintOrderSection;

void AddDefaultOrderPage(TPrintOrderSection& section, const TPrintDataObjectBestell& data);
