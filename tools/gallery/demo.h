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

// The texts of the viewer and of the installer.
class TAllTexts : public TTextSource
{
public:
    TAllTexts();

    int FindTextId(const QString& keyText) const override;
    QString GetText(const QString& languageCode, int id) const override;

    TNqLPluginManager viewer;
    TNqLPluginManager installer;
};

struct TDemoSession : TOpenDemo
{
    TVisObject vis;
    TArvUserSettings userSettings;
    TAllTexts texts;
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
