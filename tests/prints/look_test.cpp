/*
 * Prints the parts list of one demo assembly in German and French, each with and without its
 * sheets. It compares nothing: page counts, problems and page texts go to the log and the pages to
 * PDF files, to be looked at. For each run the data object is set before the default layout is
 * built, and the document is opened before printing.
 */
#include "foundation/files/paths.h"
#include "foundation/text/language_libraries.h"
#include "foundation/text/translation.h"
#include "prints/parts_list/parts_list_data.h"
#include "prints/parts_list/parts_list_layout.h"
#include "prints/test_prints.h"
#include "support/demo_copy.h"
#include "support/test_runner.h"
class TLookTest : public QObject
{
    Q_OBJECT
private slots:
    void PartsList()
    {
        TOpenDemo demo;
        TVisObject vis;
        vis.Setup(demo.config, demo.dbs);
        RegisterPrintClasses();
        RegisterPrints();
        TNqLPluginManager languages;
        for (const QString& code : QStringList{"de", "en", "fr"})
            languages.AddPlugin(GetProgramDir() + "/../programs/locale_" + code + ".so");
        for (const QString& code : QStringList{"DE", "FR"}) {
            SetCurrentLanguage(code);
            demo.config.SetViewerLanguage(code);
            // True prints all sheets with the list and matches rows to them; false prints the list
            // alone.
            for (const bool matches : {true, false}) {
                TPartsListPrintJob job{.assembly = {"4110-0000", "A"},
                                       .scope = matches ? TPrintScope::AllSheetsAndPartsList
                                                        : TPrintScope::PartsList,
                                       .matchesRowsToSheets = matches,
                                       .viewerLanguage = code,
                                       .databaseLanguage = code};
                // Data, layout and document are new in each round, so nothing carries over. The
                // data object is given addresses of objects that outlive the loop.
                TPrintDataObjectStkListe data({&demo.config, &demo.dbs, &vis}, job);
                TPrintConfigStkListe layout;
                layout.SetDataObject(data);
                layout.BuildDefault();
                TNqVPEngine document;
                document.OpenDocument();
                layout.SetEngine(document);
                layout.Print();
                qDebug() << code << matches << document.GetPageCount() << data.GetProblems();
                for (const QString& page : PagesOf(document))
                    qDebug().noquote() << page.left(300);
                // The bool becomes 1 or 0 in the name, as in list-DE-1.pdf, so the four runs don't
                // overwrite each other.
                document.WritePdf(QString("/work/tmp/prints/list-%1-%2.pdf").arg(code).arg(matches));
            }
        }
    }
};
ORVANE_TEST(TLookTest)
#include "look_test.moc"
