#include "demo.h"

#include "foundation/text/translation.h"
#include "interface/forms/component_translation.h"
#include "viewer/viewer_parts.h"

TDemo::TDemo() : TArvForm({&config, &dbs, &vis, &userSettings, &languages}, nullptr)
{
    static const TPageRegistry parts = RegisterViewerParts();  // what pages find by name, such as layouts
    host.hasEverything = false;
    ActivateLanguageLibraries(languages);
    SetLanguage("DE");
    vis.Setup(config, dbs);
    userSettings.Load(config, false);
    PassOnDatabaseChanges();
}

void TDemo::SetLanguage(const QString& code)
{
    config.SetViewerLanguage(code);
    ChangeInterfaceLanguage(code);
}

QString TDemo::GetDatabaseLanguage() const { return CurrentLanguage(); }
