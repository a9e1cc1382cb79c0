// TOrderArvConfig and TOrderArvDbs: the quotation system's own configuration, an ".ovo" file, and the
// database that it describes.
#pragma once

#include "database/catalogue_database.h"

class TOrderArvConfig : public TArvConfig
{
public:
    const TArvConfig* MainConfig = nullptr;  // the catalogue's, whose language the user has chosen; not owned

    QString GetViewerLanguage() const override;  // empty without a catalogue

protected:
    TArvDataBaseDescription DeclareBuiltInTables(int dataVersion) const override;
};

class TOrderArvDbs : public TArvDbs
{
public:
    explicit TOrderArvDbs(TOrderArvConfig& config) : TArvDbs(config) {}
};

// On the server of the catalogue, the login that the user has just typed for that may do.
void UseLoginOfCatalogue(TArvDbs& quotation, const TArvDbs& catalogue);
