// TOrderArvGridForm: the base of the grids that list rows of the quotation database.
#pragma once

#include "editing/grid_form.h"

// The owner's session, but with the configuration and the database of the quotation system
TArvSession MakeQuotationSession(const TArvForm& owner);

class TOrderArvGridForm : public TArvGridForm
{
    Q_OBJECT

public:
    explicit TOrderArvGridForm(TArvForm& owner) : TArvGridForm(MakeQuotationSession(owner), &owner) {}

    TArvConfig& GetViewerConfig() const { return OwnerForm()->GetConfig(); }  // the catalogue's
    void RefreshData() override { Refresh(); }

protected:
    bool IsGridReady() const override { return true; }  // baskets are looked for before the page is shown
};
