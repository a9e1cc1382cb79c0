/*
 * Swaps two pointers in a copied session, so the owner's own session stays as it was.
 */
#include "quotation/baskets/order_grid_form.h"

#include "database/catalogue_database.h"

TArvSession MakeQuotationSession(const TArvForm& owner)
{
    TArvSession session = owner.GetSession();
    session.config = &owner.GetQuotationConfig();
    session.dbs = &owner.GetQuotationDbs();
    return session;
}
