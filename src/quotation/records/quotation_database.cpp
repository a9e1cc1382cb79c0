#include "quotation/records/quotation_database.h"

#include "quotation/records/quotation_tables.h"

TArvDataBaseDescription TOrderArvConfig::DeclareBuiltInTables(int) const
{
    TArvDataBaseDescription description;
    DeclareQuotationTables(description);
    return description;
}

QString TOrderArvConfig::GetViewerLanguage() const
{
    return MainConfig ? MainConfig->GetViewerLanguage() : QString();
}
