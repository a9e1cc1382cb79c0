// The price files of catalogues before data version 3.1: text, a price a line, with tabs between material,
// version, currency and price. The catalogue's own fields of PREISE follow.
#pragma once

#include <QStringList>
#include <functional>

class TArvDbs;
struct TPriceImportReport;
struct TPriceOrigin;

// All prices are replaced by those of the files. Of two with one key the first counts. The user is asked when
// parts lose theirs. False when he doesn't want that, and when it was stopped by the progress, an NqException
// for a line that is too short and for files without any price; the prices are then as before.
bool ImportLegacyPrices(TArvDbs& dbs, const QStringList& fileNames, const TPriceOrigin& origin,
                        TPriceImportReport& report,
                        const std::function<bool(int position, int maximum)>& onProgress);

QString NoPricesFoundText();  // translated
