/*
 * Builds the key names of the settings that quotes and orders have apart, each set below its own
 * section, and hands out the set for a mode.
 */
#include "quotation/quotation_keys.h"

namespace keys {

// Members are initialised as declared, so discount has to stay declared before discounts, which is
// built from it.
TOrderModeKeys::TOrderModeKeys(const QString& section)
    : basketFields(section + "\\BasketItemFields"),
      roundsToPackages{section + "\\PackagRounding"},
      discountType{section + "\\DiscountTypeCalc", "dtcPosPrice"},
      priceFields{section + "\\AvailPriceFields"},
      packSizeField{section + "\\PackagingSize"},
      categoryField{section + "\\MatCategoryField"},
      packagePriceType{section + "\\PackagePriceType", "ptSingle"},
      priceField{section + "\\SelectedPriceField"},
      discount(section + "\\Discount"),
      discounts(discount + "\\Discounts")
{}

const TOrderModeKeys& KeysOf(TOrderMode mode)
{
    static const TOrderModeKeys quote("QUOTATION\\Quote");
    static const TOrderModeKeys order("QUOTATION\\Order");
    return mode == TOrderMode::Quote ? quote : order;
}

}  // namespace keys
