// The dialogs in which the engines of earlier catalogues are set up.
#include "gallery.h"

#include "installer/network/apollo_dialog.h"
#include "old_drivers/apollo_engine.h"

#include <QCoreApplication>
#include <QTemporaryDir>

namespace {

// Shows the Apollo dialog on a database whose project file lies in a temporary folder, with the
// Apollo folders written to its configuration first.
QWidget* MakeApolloPage()
{
    struct TSample : QObject
    {
        // With the application as parent, the sample is deleted at its end, and the temporary
        // folder goes with it.
        TSample() : QObject(QCoreApplication::instance())
        {
            config.OpenProjectFile(folder.filePath("Arv.nqk"));
            TApolloFolders{"/srv/pumpen/DATA", "/srv/pumpen/LOCAL"}.Write(config);
        }

        QTemporaryDir folder;
        TArvConfig config;
        // Must stay below config, which its initializer uses.
        TArvDbsNat database = TArvDbsNat(config);
    };
    static auto* sample = new TSample;
    return MakePageOfForms({new TDialogApolloConfig(sample->database, nullptr)});
}

const TGalleryPage apolloPage("database-apollo", MakeApolloPage);

}  // namespace
