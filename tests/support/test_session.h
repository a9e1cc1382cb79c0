// TTestSession: the small catalogue with the form that hands it to the windows under test.
#pragma once

#include "fields/user_settings.h"
#include "fields/vis_object.h"
#include "foundation/text/language_libraries.h"
#include "frame/arv_form.h"
#include "support/test_catalogue.h"

#include <QAbstractButton>

// The form is handed the addresses of config, dbs and the three members above it, so it has to
// stay the last member: it is built after them and destroyed before them.
struct TTestSession : TTestCatalogue
{
    using TTestCatalogue::TTestCatalogue;

    TVisObject vis;
    TArvUserSettings userSettings;
    TNqLPluginManager languages;  // without libraries
    TArvForm form = TArvForm({&config, &dbs, &vis, &userSettings, &languages}, nullptr);
};

template <typename TControl>
TControl& ControlOf(const QWidget& window, const QString& name = {})
{
    // Without a name, the first child of that type is taken, whatever it is called.
    auto* control = window.findChild<TControl*>(name);
    if (!control)
        throw std::logic_error("no control " + name.toStdString());
    return *control;
}

inline void Click(const QWidget& window, const QString& name)
{
    ControlOf<QAbstractButton>(window, name).click();
}
