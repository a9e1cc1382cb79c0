// The small windows of the viewer, on a catalogue that has just enough for them.
#include "gallery.h"

#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "database/catalogue_database.h"
#include "database/database_keys.h"
#include "dialogs/filter_dialog.h"
#include "dialogs/filter_value_dialogs.h"
#include "dialogs/language_dialog.h"
#include "dialogs/password_dialog.h"
#include "dialogs/stored_login_dialog.h"
#include "dialogs/variant_dialogs.h"
#include "drivers/drivers.h"
#include "foundation/text/language_libraries.h"
#include "frame/frame_keys.h"
#include "viewer/about_box.h"
#include "viewer/background_form.h"
#include "viewer/help_window.h"
#include "viewer/library_notices.h"
#include "viewer/start_screen.h"
#include "viewer/start_selection.h"
#include "viewer/user_settings_reset.h"

#include <QTemporaryDir>

namespace {

// A small catalogue in a temporary folder, with the form that the windows take as their owner. As
// a child of the application it is destroyed with it, and QTemporaryDir then removes the folder.
class TSample : public QObject
{
public:
    // The order of the steps counts. Drivers are registered before the database is created, the
    // project file is opened before anything is written to the configuration, and the database is
    // connected before nodes are inserted. The filters are loaded last, when their sections are
    // complete.
    TSample() : QObject(QCoreApplication::instance())
    {
        RegisterDrivers();
        languages.LoadPlugins();
        config.OpenProjectFile(folder.filePath("Arv.nqk"));
        config.Write(keys::ViewerLanguages, {"DE", "EN", "FR", "US"});
        config.Write(keys::DatabaseLanguages, {"DE", "EN", "ES", "FR", "IT", "PL"});
        config.Write(keys::DocumentLanguages, {"DE", "EN"});
        config.SetViewerLanguage(CurrentLanguage());
        config.WriteString(keys::ProgramName, "Ersatzteile für Kreiselpumpen");
        config.AddVariant("Werkstatt");
        config.AddVariant("Vertrieb");
        dbs.CreateDataBase(41);
        dbs.SetConnected(true);
        // A node is found by its name, so a parent must be given exactly as it was added. "0" is
        // the root; below it stand "Pumpen", then "Kreiselpumpen", then "Mustra K 80-250".
        AddNode("0", "Pumpen", "G");
        AddNode("Pumpen", "Kreiselpumpen", "G");
        AddNode("Kreiselpumpen", "Mustra K 80-250", "B");
        AddNode("Pumpen", "Tauchpumpe Mustra T 40", "B");
        AddFilter("Seriennummer", TFilterKind::Number, {});
        AddFilter("Baujahr", TFilterKind::Date, "FilterComboLookup");
        AddFilter("Werkstoff", TFilterKind::Text, "FilterCombo");
        AddFilter("Nur Verschleißteile", TFilterKind::Boolean, {});
        // Filter0 is the first one added, "Seriennummer". It is switched on before Load, so that
        // the loaded filter has one active entry and three others.
        config.WriteBool(filterStateSection + "\\Filter0\\FilterAktiv", true);
        dbs.GetFilter().Load(config, nullptr);
    }

    // Members are built in this order and destroyed in reverse. The database needs the
    // configuration, and the form holds pointers to configuration, database and languages, so the
    // form comes last. The folder comes first and outlives what works with files in it.
    QTemporaryDir folder;
    TArvConfig config;
    TArvDbs dbs = TArvDbs(config);
    TNqLPluginManager languages;
    TArvForm form = TArvForm({.config = &config, .dbs = &dbs, .languages = &languages}, nullptr);

private:
    // Inserts a node and its German text. The name serves as key and as text at once, so two nodes
    // with the same name would share their text. The running number counts through the whole tree,
    // 1 to 4 here, and does not start again below another parent.
    void AddNode(const QString& parent, const QString& name, const QString& type)
    {
        TArvRecord row;
        row.SetValue(STRUKT::S_KNOTEN, parent);
        row.SetInt64(STRUKT::S_LFDNR, ++m_nodeCount);
        row.SetValue(STRUKT::S_VKNOTEN, name);
        row.SetValue(STRUKT::S_TEXT, name);
        row.SetValue(STRUKT::S_TYP, type);
        dbs.InsertRecord(STRUKT, row);
        TArvMultiSprache texts;
        texts.SetText("DE", name);
        dbs.WriteTexts(STRUKT + '.' + STRUKT::S_TEXT, name, texts);
    }

    // Appends a filter with one item on the table STRUKT. The stored count is the next free index:
    // the first call reads 0, writes to Filter0 and sets the count to 1. An editor is a flag named
    // after it, written only if one is given.
    void AddFilter(const QString& name, TFilterKind kind, const QString& editor)
    {
        const int index = config.ReadAttributeInt(keys::FilterSection, "Count");
        const QString key = keys::FilterSection + "\\Filter" + QString::number(index);
        config.WriteAttributeInt(keys::FilterSection, "Count", index + 1);
        config.WriteString(key + "\\Filtername", name);
        config.WriteAttributeInt(key, "Art", int(kind));
        config.WriteAttributeInt(key + "\\Filteritems", "Count", 1);
        config.WriteAttribute(key + "\\Filteritems\\Item0", "Tabelle", STRUKT);
        if (!editor.isEmpty())
            config.WriteBool(ChildKey(key, editor), true);
    }

    int m_nodeCount = 0;
};

// Created at the first call and not as a global object, because TSample needs the application as
// its parent. The windows below share this one form and so its configuration and database.
TArvForm* Owner()
{
    static auto* sample = new TSample;
    return &sample->form;
}

// The selection is loaded from the key "0", the root under which the sample's nodes hang; without
// Load it would not have been given a starting node.
QWidget* MakeSelectionPage()
{
    auto* selection = new TFormDlgEinstieg(Owner());
    selection->Load({"0"});
    return MakePageOfForms({selection, new TFormPasswort(Owner(), {})});
}

QWidget* MakeOptionsPage()
{
    // The documentation languages are switched on explicitly; the sample has DE and EN for them.
    auto* languages = new TFormStdSpracheSelect(Owner());
    languages->SetDocumentationVisible(true);
    return MakePageOfForms({languages, new TFromUpdateUserCfg(Owner())});
}

QWidget* MakeFilterValuesPage()
{
    auto* values = new TFormEdFilter(Owner());
    // The value 4711 is also in the list of choices, and the kind is passed along so that the
    // dialog treats the entries as numbers.
    values->SetValues("4711", {"4711", "4712", "815"}, TFilterKind::Number);
    return MakePageOfForms({values, new TfEditFilterDate});
}

QWidget* MakeConfigurationPage()
{
    // The first dialog has the two variants "Werkstatt" and "Vertrieb" to offer; the second takes
    // the configuration itself and not the form.
    return MakePageOfForms(
        {new TFormDlgSelectKonfig(Owner()), new TDialogLoginInfos("MySQLNative", Owner()->GetConfig())});
}

// These page objects are built before main, when there is no application yet. Owner() is therefore
// called inside the functions and not passed as an argument here.
const TGalleryPage startPage("start-screen", [] { return MakePageOfForms({new TArvStartBild(Owner())}); });
const TGalleryPage aboutPage("about", [] { return MakePageOfForms({new TProtoAboutBox(Owner())}); });
const TGalleryPage noticesPage("library-notices",
                               [] { return MakePageOfForms({new TfrmAboutLizenz(Owner())}); });
// Background and help are returned as they are, without MakePageOfForms, so the window itself is
// the page.
const TGalleryPage backgroundPage("background", [] { return new TFormBackground(Owner()); });
const TGalleryPage helpPage("help", [] { return new THelpWindow(Owner()); });
const TGalleryPage selectionPage("start-selection", MakeSelectionPage);
const TGalleryPage optionsPage("languages", MakeOptionsPage);
const TGalleryPage filterPage("filter", [] { return MakePageOfForms({new TFormSetViewerFilter(Owner())}); });
const TGalleryPage filterValuesPage("filter-values", MakeFilterValuesPage);
const TGalleryPage configurationPage("configurations", MakeConfigurationPage);

}  // namespace
