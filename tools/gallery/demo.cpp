/*
 * Starts the demo session that the gallery's forms share, and joins the texts of the viewer and
 * the installer into one source with one range of ids. The constructor sets the text source before
 * the language, and the language before the fields and user settings are loaded.
 */
#include "demo.h"

#include "foundation/text/translation.h"
#include "interface/forms/component_translation.h"
#include "viewer/viewer_parts.h"

namespace {
constexpr int firstOfInstaller = 1'000'000;  // its texts have numbers of their own
}

TAllTexts::TAllTexts()
{
    installer.FileName = "Install_";
    viewer.LoadPlugins();
    installer.LoadPlugins();
}

int TAllTexts::FindTextId(const QString& keyText) const
{
    const int id = viewer.FindTextId(keyText);
    const int installerId = id < 0 ? installer.FindTextId(keyText) : -1;
    // Installer text 5 gets id 1000005, and GetText subtracts the million again. A text that
    // neither has keeps the viewer's negative id.
    return installerId < 0 ? id : firstOfInstaller + installerId;
}

QString TAllTexts::GetText(const QString& languageCode, int id) const
{
    return id < firstOfInstaller ? viewer.GetText(languageCode, id)
                                 : installer.GetText(languageCode, id - firstOfInstaller);
}

TDemo::TDemo() : TArvForm({&config, &dbs, &vis, &userSettings, &texts.viewer}, nullptr)
{
    static const TPageRegistry parts = RegisterViewerParts();  // what pages find by name, such as layouts
    host.hasEverything = false;
    SetTextSource(&texts);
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
