// TDemo: the owner of all windows in the gallery that need a catalogue. It opens a copy of the demo
// catalogue.
#pragma once

#include "fields/user_settings.h"
#include "fields/vis_object.h"
#include "foundation/text/language_libraries.h"
#include "frame/arv_form.h"
#include "gallery.h"
#include "support/demo_copy.h"
#include "support/test_page_host.h"

struct TDemoSession : TOpenDemo
{
    TVisObject vis;
    TArvUserSettings userSettings;
    TNqLPluginManager languages;
    TTestHost host;  // the main window, without other pages to go to
};

// The session is its first base, so that it outlives the forms.
class TDemo : public TDemoSession, public TArvForm
{
public:
    TDemo();

    void SetLanguage(const QString& code);  // of the windows and of the catalogue
    QString GetDatabaseLanguage() const override;
};
