// What a catalogue page needs of the viewer: its owner with an open catalogue, and a host.
#pragma once

#include "../../tests/support/test_page_host.h"
#include "drivers/open_catalogue.h"
#include "fields/user_settings.h"
#include "fields/vis_object.h"

struct TPageOwner
{
    explicit TPageOwner(TOpenCatalogue& catalogue)
        : form({&catalogue.config, &catalogue.dbs, &vis, &settings}, nullptr)
    {
        vis.Setup(catalogue.config, catalogue.dbs);
    }

    TVisObject vis;
    TArvUserSettings settings;
    TTestHost host;
    TArvForm form;
};
